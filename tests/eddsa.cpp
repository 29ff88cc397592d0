/*
 * Tests Ed25519 (255 bits) and Ed448 (448 bits) signatures through the library's key objects, with
 * published-style vectors, malformed keys and signatures, and the limits of each variant. Most
 * tests work on a Keys object: its constructor makes the signer, load gives that a private key and
 * derives the verifier from it, and set hands variant and context to whichever key it gets. The
 * verifier is empty until load has run, so load comes before verifying. Expected failures are
 * checked by their exact code, which tells a refused encoding from a signature that merely does
 * not match.
 */
#include "keys.h"

using namespace velkor;

namespace {

// One id serves both curves; the bit size given at creation, 255 or 448, picks between them.
constexpr unsigned eddsa = signatureId(alg::EDDSA, curves::RFC8032);

/// A private key with its variant and context, and the public key for it.
struct Keys {
    Handle<IDSPrivateKey> signer;
    // Empty until load, and made anew by each load, so a pointer to the old key must not be kept
    // across one.
    Handle<IDSPublicKey> verifier;

    // The generator may stay null as long as Generate is not called, since signing here needs no
    // random input. The body uses EXPECT because ASSERT returns from the function, which a
    // constructor does not allow.
    Keys(std::size_t bits, unsigned variant, const Bytes& context = {}, IRNG* rng = nullptr)
        : variant_(variant), context_(context) {
        EXPECT_EQ(createDigitalSignatureCtxRFC8032(eddsa, rng, bits, false, 0, signer.out()), Ok);
        set(*signer);
    }
    // Loading the private key alone is not enough to sign: GeneratePublicKey also leaves the
    // public key in the signer. A failed ASSERT leaves only this function, so the calling test
    // goes on.
    void load(const Bytes& key) {
        ASSERT_EQ(signer->Load(key.data(), key.size()), Ok);
        verifier = {};
        ASSERT_EQ(signer->GeneratePublicKey(verifier.out()), Ok);
        set(*verifier);
    }
    // A template, so that it takes private and public keys alike, including ones made outside this
    // struct such as a received key or a clone.
    template <class Key>
    void set(Key& key) const {
        // Expects Ok even for a variant that the curve does not have; such a value is refused
        // later, when signing or verifying.
        EXPECT_EQ(key.SetSpecParam(1, &variant_, sizeof variant_, 0), Ok);
        // An empty vector may have a null address, so one byte stands in for it. That temporary
        // lives until the end of the full expression, which covers the call.
        EXPECT_EQ(
            key.SetSpecParam(2, context_.data() ? context_.data() : Bytes(1).data(), context_.size(), 0), Ok);
    }

private:
    unsigned variant_;
    Bytes context_;
};

} // namespace

TEST(EdDSA, Rfc8032) {
    for (const Vector& vector : readVectors("eddsa.vec")) {
        SCOPED_TRACE(vector.where);
        const Bytes message = vector.bytes("message"), expected = vector.bytes("signature");
        Keys keys(vector.number("bits"), unsigned(vector.number("variant")), vector.bytes("context"));
        keys.load(vector.bytes("key"));
        EXPECT_EQ(toHex(save(*keys.verifier, 2)), vector.text("public"));
        // Whole bytes of y plus room for the sign bit of x: 255 / 8 + 1 = 32 and 448 / 8 + 1 = 57.
        std::size_t len = vector.number("bits") / 8 + 1;
        // Filled with 0xEE so that bytes the call leaves unwritten show up in the comparison.
        Bytes shown(len, 0xEE);
        EXPECT_EQ(keys.signer->GetSpecParam(3, shown.data(), len, 2), Ok);
        EXPECT_EQ(toHex(shown), vector.text("public"));
        EXPECT_EQ(toHex(sign(*keys.signer, message)), toHex(expected));

        // Verifies with a key built from the published encoding alone, as a receiver would have
        // it. Variant and context are not part of the encoding and are set separately.
        const auto received = emptyPublicKey(*keys.signer);
        const Bytes encoding = vector.bytes("public");
        ASSERT_EQ(received->Load(encoding.data(), encoding.size()), Ok);
        keys.set(*received);
        EXPECT_EQ(verify(*received, message, expected), Ok);

        Bytes changed = message;
        // An empty message has no bit to flip. This also skips the context check below for that
        // vector.
        if (changed.empty())
            continue;
        changed.back() ^= 1;
        EXPECT_EQ(verify(*received, changed, expected), ErrVerification);
        EXPECT_EQ(received->SetSpecParam(2, "other", 5, 0), Ok);
        // Plain Ed25519, 255 bits with variant 2, has no context in its hash, so a changed context
        // still verifies. In the other combinations the context is hashed and the signature must
        // fail.
        const bool hashesContext = vector.number("bits") == 448 || vector.number("variant") != 2;
        EXPECT_EQ(verify(*received, message, expected), hashesContext ? ErrVerification : Ok);
    }
}

TEST(EdDSA, BadPublicKeysAreRefused) {
    // Builds an encoding of len bytes from its first and last hex digits. For ("ec", 'f', 32,
    // "7f") it resizes to 64 - 2 = 62 digits and appends "7f", which gives p - 1, as the bytes are
    // little-endian.
    const auto padded = [](const char* start, char fill, std::size_t len, const char* end) {
        std::string hex = start;
        hex.resize(2 * len - std::string(end).size(), fill);
        return fromHex(hex + end);
    };
    // ErrNoSuchPoint stands for encodings that give no point: no x for that y, a y that is not
    // below p, or a sign bit on x = 0. ErrNotInGroup stands for real points outside the
    // prime-order subgroup, including a sum of the base point and a point of small order.
    const struct {
        const char* what;
        std::size_t bits;
        Bytes encoding;
        int code;
    } cases[] = {
        {"neutral", 255, padded("01", '0', 32, ""), ErrNotInGroup},
        {"order 2", 255, padded("ec", 'f', 32, "7f"), ErrNotInGroup},
        {"order 4", 255, padded("", '0', 32, "80"), ErrNotInGroup},
        {"order 8", 255, fromHex("c7176a703d4dd84fba3c0b760d10670f2a2053fa2c39ccc64ec7fd7792ac037a"),
         ErrNotInGroup},
        {"base point + order 8", 255,
         fromHex("98519eadf35b995233b51b5cd23e9cc5a28b639b5a4af0ec903cb960d81b7819"), ErrNotInGroup},
        {"no such x", 255, padded("02", '0', 32, ""), ErrNoSuchPoint},
        {"x = 0, negative", 255, padded("01", '0', 32, "80"), ErrNoSuchPoint},
        {"y = p", 255, padded("ed", 'f', 32, "7f"), ErrNoSuchPoint},
        {"y = p + 1", 255, padded("ee", 'f', 32, "7f"), ErrNoSuchPoint},
        {"neutral", 448, padded("01", '0', 57, ""), ErrNotInGroup},
        {"order 4", 448, padded("", '0', 57, "80"), ErrNotInGroup},
        {"base point + order 4", 448,
         fromHex("5ec00cc72ba826268e93008be1803b431165b62af71aae1264a4d3a324e36dea67170f477065149eda36bf22a61"
                 "51d22ed0d"
                 "ed6bc670194f80"),
         ErrNotInGroup},
        {"no such x", 448, padded("02", '0', 57, ""), ErrNoSuchPoint},
        {"y = 2^448 + 1", 448, padded("01", '0', 57, "01"), ErrNoSuchPoint},
        {"y = 2^448 - 1", 448, padded("", 'f', 57, "00"), ErrNoSuchPoint},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::Message() << test.what << ", " << test.bits << " bits");
        Keys keys(test.bits, 0);
        keys.load(Bytes(32, 1)); // a good key, which does not stay
        EXPECT_EQ(keys.verifier->Load(test.encoding.data(), test.encoding.size()), test.code);
        // The refused Load must also have dropped the good key from before, otherwise Save and
        // verify would quietly go on with it.
        std::size_t len = 0;
        EXPECT_EQ(keys.verifier->Save(nullptr, len, 2), ErrNoKey);
        // The signature has the right size, 64 or 114 bytes, so the absent key is what gets
        // reported.
        EXPECT_EQ(verify(*keys.verifier, {}, Bytes(2 * (test.bits / 8 + 1), 1)), ErrNoKey);
    }
}

TEST(EdDSA, BadSignaturesAreRefused) {
    for (const std::size_t bits : {255, 448}) {
        SCOPED_TRACE(bits);
        const std::size_t half = bits / 8 + 1;
        const Bytes message(100, 7);
        // These variants take an empty context and a message of any length.
        Keys keys(bits, bits == 255 ? 2 : 0);
        keys.load(Bytes(half, 9));
        Bytes signature = sign(*keys.signer, message);
        ASSERT_EQ(verify(*keys.verifier, message, signature), Ok);

        // The comparison serves as the index: row 0 is for 255 bits, row 1 for 448.
        const auto& row = g_aRFC8032EdCSystemParams[bits == 448];
        Bytes order(row.pNumModule, row.pNumModule + row.nNumModuleSize), other = signature;
        unsigned carry = 0;
        // Adds byte by byte from the low end: 0xF0 + 0x20 = 0x110 stores 0x10 and carries 1. As s
        // is below n, the sum is below 2n and still fits its half, so no carry is lost at the end.
        for (std::size_t i = 0; i < order.size(); ++i) { // s + n verifies too, if nobody looks
            carry += signature[half + i] + order[i];
            other[half + i] = std::uint8_t(carry);
            carry >>= 8;
        }
        EXPECT_EQ(verify(*keys.verifier, message, other), ErrBadLength);
        // s = n is the smallest value out of range, so this pins the bound itself. A scalar out of
        // range is reported as ErrBadLength.
        std::copy(order.begin(), order.end(), other.begin() + long(half));
        EXPECT_EQ(verify(*keys.verifier, message, other), ErrBadLength);
        std::fill(other.begin() + long(half), other.end(), 0);
        // s = 1 is in range, so the refusal now comes from the signature equation.
        other[half] = 1;
        EXPECT_EQ(verify(*keys.verifier, message, other), ErrVerification);

        other = signature;
        std::fill_n(other.begin(), half, 0);
        other[0] = 2; // no point has y = 2
        EXPECT_EQ(verify(*keys.verifier, message, other), ErrNoSuchPoint);
        other = signature;
        // Changes s by one and leaves R as it was.
        other[half] ^= 1;
        EXPECT_EQ(verify(*keys.verifier, message, other), ErrVerification);

        // Same message and signature, but the public key of another private key.
        keys.load(Bytes(half, 8));
        EXPECT_EQ(verify(*keys.verifier, message, signature), ErrVerification);
    }
}

TEST(EdDSA, VariantsAndTheirLimits) {
    const Bytes context = {1}, long_(33);
    // For 255 bits, variant 0 needs a context, variant 1 takes exactly 64 bytes of message,
    // variant 2 takes any length and 3 does not exist. For 448 bits, variant 0 takes any length,
    // variant 1 exactly 64 bytes, and 2 does not exist.
    const struct {
        std::size_t bits;
        unsigned variant;
        bool context;
        std::size_t length;
        int code;
    } cases[] = {
        {255, 0, false, 10, ErrBadParamValue},
        {255, 0, true, 10, Ok},
        {255, 1, false, 63, ErrBadLength},
        {255, 1, false, 65, ErrBadLength},
        {255, 1, false, 64, Ok},
        {255, 2, false, 0, Ok},
        {255, 3, false, 64, ErrBadParamValue},
        {448, 0, false, 0, Ok},
        {448, 1, true, 64, Ok},
        {448, 1, true, 63, ErrBadLength},
        {448, 2, true, 64, ErrBadParamValue},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::Message()
                     << test.bits << " bits, variant " << test.variant << ", " << test.length);
        Keys keys(test.bits, test.variant, test.context ? context : Bytes());
        keys.load(Bytes(32, 3));
        const Bytes message(test.length, 1);
        Bytes signature = sign(*keys.signer, message, test.code);
        if (test.code != Ok) { // a point for R and a small s, so that only the variant is at fault
            signature = save(*keys.verifier, 2);
            // Doubling the size appends zeros for s behind the public key, which serves as R; the
            // next line makes s = 1.
            signature.resize(2 * signature.size());
            signature[signature.size() / 2] = 1;
        }
        EXPECT_EQ(verify(*keys.verifier, message, signature), test.code);
        // 33 bytes are too long for either parameter of the signer. The verifier refuses the same
        // context with a different code, and 32 bytes are still accepted.
        EXPECT_EQ(keys.signer->SetSpecParam(1, long_.data(), long_.size(), 0), ErrBadLength);
        EXPECT_EQ(keys.signer->SetSpecParam(2, long_.data(), long_.size(), 0), ErrBadLength);
        EXPECT_EQ(keys.verifier->SetSpecParam(2, long_.data(), long_.size(), 0), ErrBadParamValue);
        EXPECT_EQ(keys.signer->SetSpecParam(2, long_.data(), 32, 0), Ok);
    }
}

// The public key goes into the hash that s depends on, so a signature made with a foreign one
// would not verify. The signer therefore compares its two halves before it signs.
TEST(EdDSA, SignsOnlyForItsOwnPublicKey) {
    for (const std::size_t bits : {255, 448}) {
        SCOPED_TRACE(bits);
        const Bytes message(5, 1), first(32, 1), second(32, 2);
        Keys keys(bits, bits == 255 ? 2 : 0);
        sign(*keys.signer, message, ErrNoKey);
        EXPECT_EQ(keys.signer->GeneratePublicKey(keys.verifier.out()), ErrNoKey);
        ASSERT_EQ(keys.signer->Load(first.data(), first.size()), Ok);
        // A private key is loaded but no public key yet, which still counts as having no key.
        sign(*keys.signer, message, ErrNoKey);
        keys.load(first);
        const Bytes own = save(*keys.verifier, 2);
        const Bytes signature = sign(*keys.signer, message);
        keys.load(second);
        const Bytes other = save(*keys.verifier, 2);
        // Load replaces only the private key. The public key of second is still in place, so the
        // halves do not match.
        ASSERT_EQ(keys.signer->Load(first.data(), first.size()), Ok);
        sign(*keys.signer, message, ErrBadPrivateKey);
        // Parameter 3 sets the public key directly. Signing is deterministic, so the signature
        // must equal the earlier one.
        ASSERT_EQ(keys.signer->SetSpecParam(3, own.data(), own.size(), 2), Ok);
        EXPECT_EQ(sign(*keys.signer, message), signature);
        ASSERT_EQ(keys.signer->SetSpecParam(3, other.data(), other.size(), 0), Ok);
        sign(*keys.signer, message, ErrBadPrivateKey);
    }
}

TEST(EdDSA, KeysComeBackInEveryFormat) {
    for (const std::size_t bits : {255, 448}) {
        TestGenerator rng;
        Keys keys(bits, bits == 255 ? 2 : 0, {}, &rng);
        ASSERT_EQ(keys.signer->Generate(), Ok);
        const Bytes secret = save(*keys.signer, 2), message(3, 3);
        keys.load(secret);
        const Bytes signature = sign(*keys.signer, message);
        for (const unsigned format : {0, 1, 2, 3}) {
            SCOPED_TRACE(testing::Message() << bits << " bits, format " << format);
            const Bytes bytes = save(*keys.verifier, format);
            const std::size_t coordinate = (bits + 7) / 8, encoding = bits / 8 + 1;
            // Formats 0 and 1 hold both coordinates, 2 and 3 the short encoding, and the odd ones
            // add one byte. That makes 64, 65, 32 and 33 bytes for 255 bits, and 112, 113, 57 and
            // 58 for 448.
            EXPECT_EQ(bytes.size(), (format < 2 ? 2 * coordinate : encoding) + format % 2);
            const auto key = emptyPublicKey(*keys.signer);
            ASSERT_EQ(key->Load(bytes.data(), bytes.size(), true, format % 2 == 1), Ok);
            keys.set(*key);
            EXPECT_EQ(verify(*key, message, signature), Ok);
        }
        // The clone signs without a GeneratePublicKey of its own, so it must have taken over both
        // halves.
        Handle<IDSPrivateKey> copy;
        ASSERT_EQ(keys.signer->Clone(copy.out()), Ok);
        keys.set(*copy);
        EXPECT_EQ(sign(*copy, message), signature);
    }
}

TEST(EdDSA, Generate) {
    TestGenerator rng;
    Keys keys(255, 2, {}, &rng), without(448, 0);
    EXPECT_EQ(without.signer->Generate(), ErrNotInitialised);
    rng.failure = -77;
    // The generator's own error code comes through unchanged, and no key is left behind.
    EXPECT_EQ(keys.signer->Generate(), -77);
    std::size_t len = 32;
    Bytes seed(len);
    EXPECT_EQ(keys.signer->Save(seed.data(), len), ErrNoKey);
    rng.failure = 0;
    rng.zeros = true;
    EXPECT_EQ(keys.signer->Generate(), ErrNotInitialised);

    // Ed25519 draws 32 bytes, cuts them to the 253 bits of the order and takes that off once.
    const struct {
        const char *drawn, *seed;
    } cases[] = {
        {"ffffffffffffffffffffffffffffffffffffffffffffffffffffffffffffffff",
         "122c0aa3e59ceda72963085d210621ebffffffffffffffffffffffffffffff0f"},
        {"00000000000000000000000000000000000000000000000000000000000000e5",
         "0000000000000000000000000000000000000000000000000000000000000005"},
    };
    for (const auto& test : cases) {
        const auto fixed = fixedData(fromHex(test.drawn));
        Keys key(255, 2, {}, fixed.get());
        ASSERT_EQ(key.signer->Generate(), Ok);
        ASSERT_EQ(key.signer->Save(seed.data(), len), Ok);
        EXPECT_EQ(toHex(seed), test.seed);
    }
}

TEST(EdDSA, Factory) {
    // The size is checked before the algorithm: 0x04201621 gives ErrBadKeySize with 256 bits, but
    // ErrUnknownAlgorithm with 255.
    const struct {
        unsigned algId;
        std::size_t bits;
        unsigned parallelType;
        int code;
    } cases[] = {
        {0x0420162A, 255, 0, Ok},
        {0x0420162A, 448, 4, Ok},
        {0x0411162A, 255, 0, ErrUnsupportedMode},
        {0x0420162A, 256, 0, ErrBadKeySize},
        {0x04201621, 255, 0, ErrUnknownAlgorithm},
        {0x04201621, 256, 0, ErrBadKeySize},
        {0x0420162A, 255, 2, ErrUnsupportedMode},
    };
    for (const auto& test : cases) {
        Handle<IDSPrivateKey> key;
        EXPECT_EQ(createDigitalSignatureCtxRFC8032(test.algId, nullptr, test.bits, true, test.parallelType,
                                                   key.out()),
                  test.code);
        // A failed call must leave the handle empty.
        ASSERT_EQ(bool(key), test.code == Ok);
        if (key) {
            EXPECT_EQ(key->GetAlgId(), test.algId);
            EXPECT_EQ(key->GetBitSize(), test.bits);
            EXPECT_EQ(key->GetSpecParamCount(), 4u);
        }
    }
}
