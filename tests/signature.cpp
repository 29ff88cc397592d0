/*
 * Tests digital signatures on elliptic curves: DSTU 4145, ECDSA and EC-GDSA on named and on custom
 * curves, with EdDSA in a few places. A private key comes from a factory, gets its number through
 * Generate or Load, and then gives the public key and the signature objects; Sign fills a
 * signature and Verify reads it. checkVector compares this path with the results of other tools,
 * while the Schemes fixture repeats its tests for one curve of each kind. The remaining tests look
 * at single rules: ranges, digest lengths, factories and curve parameters. Saved keys and
 * signatures have the lowest byte first.
 */
#include <thread>
#include <typeinfo>

#include "curve_values.h"
#include "keys.h"

using namespace velkor;

namespace {

using Private = Handle<IDSPrivateKey>;
using Public = Handle<IDSPublicKey>;
using Signature = Handle<ISignature>;

// After a failure the handle is empty, as ASSERT can't be used in a function that returns a value.
// Callers that go on with a doubtful key test it first.
Private createKey(unsigned algId, std::size_t bits, IRNG* rng = nullptr, unsigned parallelType = 0,
                  bool precompute = false) {
    Private key;
    EXPECT_EQ(createDigitalSignatureCtx(algId, rng, bits, precompute, parallelType, key.out()), Ok) << algId;
    return key;
}

Private createKey(unsigned algId, ICommonSystemParams* params, IRNG* rng) {
    Private key;
    EXPECT_EQ(createDigitalSignatureCtxEx(algId, rng, params, key.out()), Ok) << algId;
    return key;
}

// Serves private and public keys alike, since both can create a signature of their own size.
template <class Key>
Signature newSignature(Key& key) {
    return made(key, &Key::CreateSignature);
}

// Rounds up: 256 bits take 32 bytes, 257 take 33.
std::size_t bytesFor(std::size_t bits) { return (bits + 7) / 8; }

/// Signs with the secret number of the vector and verifies; both directions against other tools.
void checkVector(const Vector& vector, unsigned parallelType, bool custom) {
    SCOPED_TRACE(vector.where + " " + std::to_string(parallelType) + (custom ? " custom" : ""));
    const unsigned algId = unsigned(vector.number("alg"));
    std::size_t bits = vector.number("bits");
    // The generator must hand out k in the length the library asks for. For this curve 225 bits
    // count, not 224, which makes 29 bytes and not 28.
    const Bytes k = little(vector, "k", bytesFor(algId >> 16 == 0x0427 && bits == 224 ? 225 : bits));
    auto rng = fixedData(Bytes(k.size(), 0xff) + k); // the first, above the order, is no k
    Private key;
    if (custom) {
        auto params = describe(algId, bits);
        // A vector with a base point of its own replaces that of the curve. Parameters in format 0
        // have the highest byte first, unlike keys and signatures in their format 0, so these
        // bytes are not reversed.
        if (vector.has("Gx")) {
            const Bytes G = vector.bytes("Gx") + vector.bytes("Gy");
            ASSERT_EQ(params->SetSpecParam(2, G.data(), G.size(), 0), Ok);
        }
        params->SetParallelType(parallelType);
        key = createKey(algId, params.get(), rng.get());
    } else {
        key = createKey(algId, bits, rng.get(), parallelType);
    }
    // Stops here, because a failed creation was just noted and the handle would be empty below.
    ASSERT_TRUE(key);
    // Taken from the key and not from the vector, since the order can be longer than the name of
    // the curve says.
    const std::size_t n = bytesFor(key->GetBitSize());
    const Bytes d = little(vector, "d", n);
    ASSERT_EQ(key->Load(d.data(), d.size()), Ok);
    const Public verifier = publicKey(*key);
    EXPECT_EQ(save(*verifier, 0), little(vector, "x", n) + little(vector, "y", n));

    const bool national = (algId & 0xff) == alg::DSTU4145;
    // A DSTU 4145 digest goes in as it stands; the others are read as a number with the lowest
    // byte first, so the usual order of a hash has to be turned round.
    Bytes digest = national ? vector.bytes("digest") : reversed(vector.bytes("digest"));
    const Signature signature = newSignature(*key);
    ASSERT_EQ(key->Sign(digest.data(), digest.size(), *signature), Ok);
    // With k fixed by the generator the signature is determined, so it can be compared byte by
    // byte and not just verified.
    EXPECT_EQ(save(*signature, 0), little(vector, "r", n) + little(vector, "s", n));
    EXPECT_EQ(verifier->Verify(digest.data(), digest.size(), *signature), Ok);
    // A second signature for the same digest and key, which has to verify though this code would
    // not produce it with the k above.
    if (vector.has("r2")) {
        const Bytes other = little(vector, "r2", n) + little(vector, "s2", n);
        ASSERT_EQ(signature->Load(other.data(), other.size(), 0u), Ok);
        EXPECT_EQ(verifier->Verify(digest.data(), digest.size(), *signature), Ok);
    }
    // The top byte counts in every scheme; so does the lowest of a national digest.
    (national ? digest.front() : digest.back()) ^= 0x80;
    EXPECT_EQ(verifier->Verify(digest.data(), digest.size(), *signature), ErrVerification);
}

class Vectors : public testing::TestWithParam<const char*> {};

} // namespace

TEST_P(Vectors, SignAndVerifyAsOtherToolsDo) {
    for (const Vector& vector : readVectors(GetParam())) {
        // The library has no named curves for EC-GDSA over binary fields, so these vectors run on
        // custom parameters alone. The same holds for vectors with their own base point, which a
        // named curve would not use.
        const bool binary = vector.number("alg") == signatureId(alg::ECGDSA, curves::FIPS186_F2M);
        if (!binary && !vector.has("Gx"))
            checkVector(vector, 0, false);
        checkVector(vector, 0, true);
    }
}
INSTANTIATE_TEST_SUITE_P(Signature, Vectors, testing::Values("dstu4145.vec", "ecdsa.vec", "ecgdsa.vec"));

namespace {

struct Curve {
    unsigned algId;
    std::size_t bits;
};

// gtest prints the parameter of a failed test with this operator. It has to stay in the namespace
// of Curve to be found.
std::ostream& operator<<(std::ostream& out, const Curve& curve) {
    return out << std::hex << curve.algId << std::dec << "/" << curve.bits;
}

/// One curve of each kind, with a key pair and a signature.
class Schemes : public testing::TestWithParam<Curve> {
protected:
    // gtest makes a new fixture for each test, so a test may spoil the key or the signature
    // without harm to the next. A failed ASSERT here keeps the test body from running.
    void SetUp() override {
        key = createKey(GetParam().algId, GetParam().bits, &rng);
        ASSERT_EQ(key->Generate(), Ok);
        verifier = publicKey(*key);
        signature = newSignature(*key);
        ASSERT_EQ(key->Sign(digest.data(), digest.size(), *signature), Ok);
        n = bytesFor(key->GetBitSize());
    }
    // Overwrites the signature of the fixture. Load takes numbers out of range without complaint;
    // it is Verify that checks them, and so its code is the one returned.
    int verify(const Bytes& value, unsigned format = 0) {
        EXPECT_EQ(signature->Load(value.data(), value.size(), format), Ok);
        return verifier->Verify(digest.data(), digest.size(), *signature);
    }
    /// The order of the base point in n bytes.
    Bytes order() const {
        const auto params = describe(GetParam().algId, GetParam().bits);
        // One spare byte above the order, cut off afterwards. With the lowest byte first the cut
        // leaves the number as it is.
        Bytes value(n + 1);
        std::size_t size = value.size();
        unsigned format = 0;
        EXPECT_EQ(params->GetSpecParam(1, value.data(), size, format), Ok);
        value.resize(n);
        return value;
    }

    // Declared before the keys, so it is destroyed after them: they hold on to the generator they
    // were created with.
    TestGenerator rng;
    // The two parts differ, so a digest cut short or read from the other end is another number.
    const Bytes digest = Bytes(20, 0x5a) + Bytes(12, 0xc3);
    std::size_t n = 0;
    Private key;
    Public verifier;
    Signature signature;
};

} // namespace

TEST_P(Schemes, RefuseForgedSignatures) {
    const Bytes good = save(*signature, 0);
    EXPECT_EQ(verify(good), Ok);
    const Bytes r(good.begin(), good.begin() + long(n));
    const Bytes s(good.begin() + long(n), good.end());
    const Bytes zero(n);
    // Two places in r and two in s, at the lowest byte and in the middle. The top bytes are left
    // alone: a change there could lift the number above the order and give another code.
    for (std::size_t i : {std::size_t(0), n / 2, n, n + n / 2}) {
        Bytes forged = good;
        forged[i] ^= 1;
        EXPECT_EQ(verify(forged), ErrVerification) << i;
    }
    // Both numbers must lie between 1 and the order minus 1. The next lines try both ends for r
    // and for s, and the code differs from that of a signature that simply does not fit.
    EXPECT_EQ(verify(zero + s), ErrBadLength);
    EXPECT_EQ(verify(r + zero), ErrBadLength);
    EXPECT_EQ(verify(order() + s), ErrBadLength);
    EXPECT_EQ(verify(r + order()), ErrBadLength);
    // r + 2^(8n) with the right low bytes.
    EXPECT_EQ(verify(r + Bytes{1} + s + Bytes{0}), ErrBadLength);
    // The same with the highest bytes that a signature takes.
    const Bytes rest((GetParam().bits + 3) / 4 - n - 1);
    EXPECT_EQ(verify(r + rest + Bytes{1} + s + rest + Bytes{0}), ErrBadLength);
    // The exact code depends on the numbers, since r or s cut or exchanged may or may not be in
    // range. What matters is that neither is accepted.
    EXPECT_NE(verify(s + r), Ok);
    EXPECT_NE(verify(Bytes(good.begin(), good.end() - 2)), Ok);
    // The verifier has to be unharmed by the refused signatures.
    EXPECT_EQ(verify(good), Ok);
}

TEST_P(Schemes, PublicKeysComeBackInEveryFormat) {
    // Knows the curve of the key, but has no point yet.
    const Public copy = emptyPublicKey(*key);
    EXPECT_EQ(copy->Verify(digest.data(), digest.size(), *signature), ErrNoKey);
    for (unsigned format = 0; format < 4; ++format) {
        const Bytes bytes = save(*verifier, format);
        std::size_t len = 0;
        // Asks for the length alone. The code differs between the formats, but len is set in all
        // of them.
        EXPECT_EQ(verifier->Save(nullptr, len, format), format < 2 ? ErrBadLength : ErrNullPointer);
        EXPECT_EQ(len, bytes.size());
        // The odd formats begin with a byte that tells the form of the point, as the 4 in
        // TheBasePointIsForInformation; the last argument says that it is there.
        ASSERT_EQ(copy->Load(bytes.data(), bytes.size(), true, format % 2 == 1), Ok) << format;
        EXPECT_EQ(save(*copy, 0), save(*verifier, 0)) << format;
        EXPECT_EQ(copy->Verify(digest.data(), digest.size(), *signature), Ok);
        EXPECT_EQ(copy->Verify(digest.data(), digest.size() / 2, *signature), ErrVerification);
    }
    std::size_t len = 0;
    EXPECT_EQ(verifier->Save(nullptr, len, 4), ErrBadFormat);
}

TEST_P(Schemes, RefuseBadPublicKeys) {
    const Bytes good = save(*verifier, 0);
    Bytes offCurve = good;
    // Changes y at both ends and keeps x. For one x at most two values of y lie on the curve, so
    // the new point is almost certainly on none.
    offCurve.back() ^= 1;
    offCurve[n] ^= 1;
    // Zero for both coordinates stands for the neutral element.
    const Bytes neutral(2 * n);
    // The largest number of so many bits: not below any prime, and too long with one bit more.
    const std::size_t bits = verifier->GetBitSize() / 2;
    Bytes unreduced(good);
    std::fill(unreduced.begin(), unreduced.begin() + long(n), 0xff);
    // Clears the bits above the length of a coordinate. With n = 66 and 521 bits the shift is 528
    // - 521 = 7, which leaves 0x01 as the top byte.
    unreduced[n - 1] = (unsigned char)(0xff >> (8 * n - bits));

    for (const Bytes& bad : {offCurve, neutral, unreduced}) {
        // Loaded anew for each case, so that the ErrNoKey below proves something: a refused point
        // must also remove the key that was there before.
        ASSERT_EQ(verifier->Load(good.data(), good.size(), true, false), Ok);
        EXPECT_EQ(verifier->Load(bad.data(), bad.size(), true, false), ErrNoSuchPoint) << toHex(bad);
        EXPECT_EQ(verifier->Verify(digest.data(), digest.size(), *signature), ErrNoKey);
    }
    ASSERT_EQ(verifier->Load(good.data(), good.size(), true, false), Ok);
    // A null pointer or a wrong length is noticed before the old key is touched, so the verifier
    // still works at the end of this block.
    EXPECT_EQ(verifier->Load(nullptr, 0, true, false), ErrNullPointer);
    EXPECT_EQ(verifier->Load(good.data(), 0, true, true), ErrBadLength);
    // Begins with 4, the mark of a point with both coordinates, but is one byte longer than such a
    // point.
    const Bytes tooLong(2 * n + 2, 4);
    EXPECT_EQ(verifier->Load(tooLong.data(), tooLong.size(), true, true), ErrBadLength);
    EXPECT_EQ(verifier->Verify(digest.data(), digest.size(), *signature), Ok);

    // The neutral element is taken without the check, but nobody signs for it.
    ASSERT_EQ(verifier->Load(neutral.data(), neutral.size(), false, false), Ok);
    EXPECT_EQ(verifier->Verify(digest.data(), digest.size(), *signature), ErrVerification);
}

TEST_P(Schemes, PrivateKeysAreSavedAndChecked) {
    std::size_t len = 0;
    EXPECT_EQ(key->Save(nullptr, len), ErrNullPointer);
    EXPECT_EQ(len, n);
    // A private key has one form: the clone saved with format 0 gives the same bytes further down.
    const Bytes d = save(*key, 7);
    ASSERT_EQ(d.size(), n);

    // Made while the key is still good. It must keep its own number when the original loses its
    // one below.
    Private clone;
    ASSERT_EQ(key->Clone(clone.out()), Ok);
    // The order itself is the smallest number above the permitted range. Refusing it also drops
    // the old number, so saving, signing and making a public key fail from here on.
    const Bytes bad = order();
    EXPECT_EQ(key->Load(bad.data(), bad.size()), ErrBadPrivateKey);
    len = n;
    Bytes buffer(n);
    EXPECT_EQ(key->Save(buffer.data(), len), ErrNoKey);
    EXPECT_EQ(key->Sign(digest.data(), digest.size(), *signature), ErrNoKey);
    IDSPublicKey* none = nullptr;
    EXPECT_EQ(key->GeneratePublicKey(&none), ErrNoKey);
    EXPECT_EQ(save(*clone, 0), d);
    EXPECT_EQ(save(*publicKey(*clone), 0), save(*verifier, 0));

    // Bits that a saved key would lose are refused even without the check; numbers from n on sign as their
    // rest.
    const Bytes wide = d + Bytes{1};
    EXPECT_EQ(key->Load(wide.data(), wide.size(), false), ErrBadPrivateKey);
    const Bytes padded = d + Bytes(3);
    EXPECT_EQ(key->Load(padded.data(), padded.size()), Ok);
    EXPECT_EQ(key->Load(Bytes(1000).data(), 1000), ErrBadLength);
    // Not below the order. Key pair and signature must agree with each other even then, hence the
    // public key is made from the same object.
    const Bytes ones(n, 0xff);
    ASSERT_EQ(key->Load(ones.data(), ones.size(), false), Ok);
    ASSERT_EQ(key->Sign(digest.data(), digest.size(), *signature), Ok);
    EXPECT_EQ(publicKey(*key)->Verify(digest.data(), digest.size(), *signature), Ok);
}

TEST_P(Schemes, ReportBrokenGenerators) {
    // A code that the library must pass on unchanged. The failed Generate keeps the old key: Sign
    // then reports the generator and not a missing key.
    rng.failure = -16;
    EXPECT_EQ(key->Generate(), -16);
    const Bytes before = save(*signature, 0);
    EXPECT_EQ(key->Sign(digest.data(), digest.size(), *signature), -16);
    rng.failure = 0;
    // The generator now reports success but delivers zeros, which are no usable secret number. The
    // library has to give up with an error of its own.
    rng.zeros = true;
    EXPECT_EQ(key->Generate(), ErrNotInitialised);
    EXPECT_EQ(key->Sign(digest.data(), digest.size(), *signature), ErrNotInitialised);
    // Neither of the failed calls to Sign may have written half a result.
    EXPECT_EQ(save(*signature, 0), before);
    EXPECT_NE(key->GenerateSpecParam(0), Ok);
    EXPECT_EQ(verifier->Verify(digest.data(), digest.size(), *signature), Ok);

    // Has no generator at all. The calls to Sign below show the order of the checks: first the
    // key, then the pointer to the digest, and at last the generator.
    const Private without = createKey(GetParam().algId, GetParam().bits);
    EXPECT_EQ(without->Generate(), ErrNotInitialised);
    EXPECT_EQ(without->GenerateSpecParam(0), ErrNotInitialised);
    const Bytes d = save(*key, 0);
    EXPECT_EQ(without->Sign(digest.data(), digest.size(), *signature), ErrNoKey);
    ASSERT_EQ(without->Load(d.data(), d.size()), Ok);
    EXPECT_EQ(without->Sign(nullptr, 0, *signature), ErrNullPointer);
    EXPECT_EQ(without->Sign(digest.data(), digest.size(), *signature), ErrNotInitialised);
}

TEST_P(Schemes, TakeSignaturesOfTheirSizeAlone) {
    // Picks a size that differs from that of the tested curve in each case: 192 bits for the
    // curves above 256, otherwise 384.
    const bool large = GetParam().bits > 256;
    const Private other = createKey(signatureId(alg::ECDSA, curves::FIPS186_FP), large ? 192 : 384);
    const Signature wrong = newSignature(*other);
    // The signature is passed as the common interface and cast to the class for the size of the
    // key. A cast of a reference that does not fit throws, so this is an exception and not a code.
    EXPECT_THROW(key->Sign(digest.data(), digest.size(), *wrong), std::bad_cast);
    EXPECT_THROW(verifier->Verify(digest.data(), digest.size(), *wrong), std::bad_cast);
    // A new signature has no numbers yet and is refused like one that is out of range.
    const Signature fresh = newSignature(*verifier);
    EXPECT_EQ(verifier->Verify(digest.data(), digest.size(), *fresh), ErrBadLength);
}

// One object may serve several threads; every variant computes the same.
TEST_P(Schemes, ParallelVariantsAgree) {
    const Bytes d = save(*key, 0);
    const Bytes good = save(*signature, 0);
    // The values that the factories accept; 2 and 3 are refused in other tests. The last argument
    // of createKey also turns on the precomputed tables.
    for (unsigned parallelType : {0u, 1u, 4u}) {
        const Private other = createKey(GetParam().algId, GetParam().bits, &rng, parallelType, true);
        ASSERT_EQ(other->Load(d.data(), d.size()), Ok);
        const Public otherKey = publicKey(*other);
        const Bytes Q = save(*verifier, 0);
        EXPECT_EQ(save(*otherKey, 0), Q);
        ASSERT_EQ(otherKey->Load(Q.data(), Q.size()), Ok); // a loaded key makes its table under way
        int failures = 0;
        // Each thread has a signature object of its own; what they share is the public key. Its
        // table is first needed inside Verify, so both may arrive there at the same time.
        auto work = [&] {
            const Signature value = newSignature(*otherKey);
            for (int i = 0; i < 5; ++i) {
                value->Load(good.data(), good.size(), 0u);
                // Counts atomically, since both threads write. After the two joins a plain read is
                // enough.
                if (otherKey->Verify(digest.data(), digest.size(), *value) != Ok)
                    __atomic_fetch_add(&failures, 1, __ATOMIC_RELAXED);
            }
        };
        std::thread first(work);
        std::thread second(work);
        first.join();
        second.join();
        EXPECT_EQ(failures, 0) << parallelType;
        // The other direction: what this variant signs must verify with the key from the fixture.
        ASSERT_EQ(other->Sign(digest.data(), digest.size(), *signature), Ok);
        EXPECT_EQ(verifier->Verify(digest.data(), digest.size(), *signature), Ok);
    }
}

TEST_P(Schemes, TheBasePointIsForInformation) {
    Bytes G(2 * n + 1);
    std::size_t len = 0;
    // Without a buffer the call sets len to 2n + 1, one byte for the form and two coordinates.
    EXPECT_EQ(key->GetSpecParam(0, nullptr, len, 1), ErrBadLength);
    ASSERT_EQ(len, G.size());
    ASSERT_EQ(key->GetSpecParam(0, G.data(), len, 1), Ok);
    EXPECT_EQ(G[0], 4);
    EXPECT_EQ(key->GetSpecParam(1, G.data(), len, 1), ErrUnknownParam);
    EXPECT_EQ(key->GetSpecParam(0, G.data(), len, 2), ErrBadFormat);
    // Sets another base point, which a second read shows.
    EXPECT_EQ(key->GenerateSpecParam(0), Ok);
    Bytes other(2 * n + 1);
    ASSERT_EQ(key->GetSpecParam(0, other.data(), len, 1), Ok);
    EXPECT_NE(other, G);
    // The new point lies in the group, so it could be a public key.
    EXPECT_EQ(emptyPublicKey(*key)->Load(other.data(), other.size(), true, true), Ok);
    // The old public key still verifies, so signing goes on with the point the key pair was made
    // with and not with the new one.
    ASSERT_EQ(key->Sign(digest.data(), digest.size(), *signature), Ok);
    EXPECT_EQ(verifier->Verify(digest.data(), digest.size(), *signature), Ok);
    const bool fixed = (GetParam().algId & 0xff) == alg::ECGDSA;
    EXPECT_EQ(key->SetSpecParam(0, G.data(), G.size(), 1), fixed ? ErrNotSupported : Ok);
    // The format is checked first: EC-GDSA gives this code too, although it does not take a base
    // point at all.
    EXPECT_EQ(key->SetSpecParam(0, G.data(), G.size(), 2), ErrZeroValue);
}

// Two binary curves and four over prime fields. Most lengths are no multiple of 8, so the top byte
// is partly used, and the last curve has an order one bit longer than its name says.
INSTANTIATE_TEST_SUITE_P(Signature, Schemes,
                         testing::Values(Curve{signatureId(alg::DSTU4145, curves::DSTU4145), 257},
                                         Curve{signatureId(alg::ECDSA, curves::FIPS186_FP), 521},
                                         Curve{signatureId(alg::ECDSA, curves::FIPS186_F2M), 283},
                                         Curve{signatureId(alg::ECGDSA, curves::RFC5639_R1), 320},
                                         Curve{signatureId(alg::ECDSA, curves::RFC5639_T1), 160},
                                         Curve{signatureId(alg::ECDSA, curves::SEC2_KOBLITZ), 224}));

TEST(Signature, PointsOutsideTheGroupAreNoKeys) {
    // The compressed form 0 is the point of order two, which every binary curve has.
    for (const Curve& curve : {Curve{signatureId(alg::DSTU4145, curves::DSTU4145), 163},
                               Curve{signatureId(alg::ECDSA, curves::FIPS186_F2M), 233}}) {
        // Checks that the code differs from that for a point off the curve: this one is on it, but
        // not in the group the base point generates.
        TestGenerator rng;
        const Private key = createKey(curve.algId, curve.bits, &rng);
        const Public verifier = emptyPublicKey(*key);
        const unsigned char zero = 0;
        EXPECT_EQ(verifier->Load(&zero, 1, true, false), ErrNotInGroup);
        const Signature signature = newSignature(*key);
        ASSERT_EQ(verifier->Load(&zero, 1, false, false), Ok);
        // Split in halves, r = 1 and s = 1, both in range. So the refusal comes from the
        // computation with the bad point and not from the check of the numbers.
        const unsigned char ones[2] = {1, 1};
        ASSERT_EQ(signature->Load(ones, 2, 0u), Ok);
        EXPECT_EQ(verifier->Verify(&zero, 1, *signature), ErrVerification);
    }
}

// Zero passes without the check alone: ECDSA signs with it, EC-GDSA has no signature for it.
TEST(Signature, KeysOfZero) {
    const unsigned char zero = 0, digest = 1;
    // The column zero is the code of a checked Load of 0. The other two hold for the same number
    // loaded without the check. EC-GDSA multiplies by the secret at the end, so s would be 0; in
    // ECDSA the digest is still left.
    const struct {
        unsigned algId;
        std::size_t bits;
        int zero, sign, verify;
    } cases[] = {
        {signatureId(alg::ECDSA, curves::FIPS186_FP), 256, ErrBadPrivateKey, Ok, ErrVerification},
        {signatureId(alg::ECGDSA, curves::FIPS186_FP), 256, ErrBadPrivateKey, ErrBadPrivateKey, ErrBadLength},
        {signatureId(alg::DSTU4145, curves::DSTU4145), 257, ErrBadPrivateKey, Ok, ErrVerification},
        {signatureId(alg::EDDSA, curves::RFC8032), 448, Ok, Ok, Ok},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.algId);
        TestGenerator rng;
        const Private key = createKey(c.algId, c.bits, &rng);
        const Signature signature = newSignature(*key);
        // A valid key first, and a public key made from it, so that anything kept from the number
        // 1 would show in the results for 0.
        ASSERT_EQ(key->Load(&digest, 1), Ok);
        publicKey(*key);
        // An empty number is refused with and without the check, and the number 1 is gone after
        // it.
        for (const bool check : {true, false}) {
            EXPECT_EQ(key->Load(&digest, 0, check), ErrBadPrivateKey);
            EXPECT_EQ(key->Sign(&digest, 1, *signature), ErrNoKey);
        }
        EXPECT_EQ(key->Load(&zero, 1), c.zero);
        ASSERT_EQ(key->Load(&zero, 1, false), Ok);
        const Public verifier = publicKey(*key);
        EXPECT_EQ(key->Sign(&digest, 1, *signature), c.sign);
        // For EC-GDSA nothing was signed, so Verify sees a new signature and refuses it for its
        // numbers.
        EXPECT_EQ(verifier->Verify(&digest, 1, *signature), c.verify);
    }
}

TEST(Signature, DigestsOfAnyLength) {
    TestGenerator rng;
    const Private ecdsa = createKey(signatureId(alg::ECDSA, curves::FIPS186_FP), 256, &rng);
    const Private ecgdsa = createKey(signatureId(alg::ECGDSA, curves::FIPS186_FP), 256, &rng);
    const Private dstu = createKey(signatureId(alg::DSTU4145, curves::DSTU4145), 163, &rng);
    // One byte more than the longest digest that EC-GDSA takes on this curve.
    Bytes digest(65, 0x77);
    for (const Private* key : {&ecdsa, &ecgdsa, &dstu}) {
        ASSERT_EQ((*key)->Generate(), Ok);
        const Public verifier = publicKey(**key);
        const Signature signature = newSignature(**key);
        // The signature for 64 bytes is made last, and the check below goes on with it.
        for (std::size_t len : {0, 1, 64}) {
            ASSERT_EQ((*key)->Sign(digest.data(), len, *signature), Ok);
            EXPECT_EQ(verifier->Verify(digest.data(), len, *signature), Ok) << len;
        }
        // ECDSA takes the last bytes, EC-GDSA all, DSTU 4145 the first ones.
        digest[31] ^= 1;
        EXPECT_EQ(verifier->Verify(digest.data(), 64, *signature), key == &ecgdsa ? ErrVerification : Ok);
        digest[31] ^= 1;
        EXPECT_EQ((*key)->Sign(digest.data(), 65, *signature), key == &ecgdsa ? ErrBadLength : Ok);
    }
}

TEST(Signature, FactoriesRefuseWhatTheyDoNotOffer) {
    const unsigned dstu = signatureId(alg::DSTU4145, curves::DSTU4145);
    // The two ECDSA cases on the curves of DSTU 4145 differ by one bit in length: an unknown size
    // is reported before a scheme that the curve does not have.
    const struct {
        unsigned algId;
        std::size_t bits;
        unsigned parallelType;
        int code;
    } cases[] = {
        {signatureId(alg::DSTU4145, 23), 257, 0, ErrUnsupportedMode},
        {signatureId(alg::DSTU4145, curves::DSTU4145_CUSTOM), 257, 0, ErrUnsupportedMode},
        {dstu, 256, 0, ErrBadKeySize},
        {dstu, 257, 2, ErrUnsupportedMode},
        {signatureId(alg::ECDSA, curves::DSTU4145), 164, 0, ErrBadKeySize},
        {signatureId(alg::ECDSA, curves::DSTU4145), 163, 0, ErrUnknownAlgorithm},
        {signatureId(alg::ECGDSA, curves::FIPS186_F2M), 163, 0, ErrUnknownAlgorithm},
        {signatureId(alg::ECGDSA, curves::SEC2_KOBLITZ), 256, 0, ErrUnknownAlgorithm},
        {signatureId(41, 0), 2048, 0, ErrUnknownAlgorithm},
    };
    for (const auto& c : cases) {
        // A value that can't come from the factory, so the null below proves that it was
        // overwritten.
        IDSPrivateKey* key = reinterpret_cast<IDSPrivateKey*>(1);
        EXPECT_EQ(createDigitalSignatureCtx(c.algId, nullptr, c.bits, false, c.parallelType, &key), c.code)
            << c.algId;
        EXPECT_EQ(key, nullptr);
    }
    IDSPrivateKey* key = nullptr;
    // Another class of algorithms altogether gives a code of its own.
    EXPECT_EQ(createDigitalSignatureCtx(hashId(alg::SHA256), nullptr, 256, false, 0, &key), ErrNotOffered);
    // The factory of one family leaves the class to the dispatcher.
    Private direct;
    ASSERT_EQ(createDigitalSignatureCtxDSTU4145(0x05110020, nullptr, 163, false, 0, direct.out()), Ok);
    EXPECT_EQ(direct->GetAlgId(), 0x05110020u);
    const unsigned koblitz = signatureId(alg::ECDSA, curves::SEC2_KOBLITZ);
    // 224 and 225 name the same curve, whose order has 225 bits.
    EXPECT_EQ(createKey(koblitz, 224)->GetBitSize(), 225u);
    EXPECT_EQ(createKey(koblitz, 225)->GetBitSize(), 225u);

    // decltype gives the types of two of the functions. That the others fit the table shows at
    // compile time that all of them take the same arguments.
    const struct {
        decltype(createDigitalSignatureCtxSEC2)* make;
        decltype(createDigitalSignatureCtxExSEC2)* makeEx;
        unsigned algId;
        std::size_t bits;
    } factories[] = {
        {createDigitalSignatureCtxDSTU4145, createDigitalSignatureCtxExDSTU4145, dstu, 163},
        {createDigitalSignatureCtxFIPS186_F2m, createDigitalSignatureCtxExFIPS186_F2m,
         signatureId(alg::ECDSA, curves::FIPS186_F2M), 163},
        {createDigitalSignatureCtxFIPS186_Fp, createDigitalSignatureCtxExFIPS186_Fp,
         signatureId(alg::ECDSA, curves::FIPS186_FP), 192},
        {createDigitalSignatureCtxRFC5639_Fp_R, createDigitalSignatureCtxExRFC5639_R,
         signatureId(alg::ECDSA, curves::RFC5639_R1), 192},
        {createDigitalSignatureCtxRFC5639_Fp_T, createDigitalSignatureCtxExRFC5639_T,
         signatureId(alg::ECDSA, curves::RFC5639_T1), 192},
        {createDigitalSignatureCtxSEC2, createDigitalSignatureCtxExSEC2, koblitz, 192},
    };
    for (const auto& [make, makeEx, algId, bits] : factories) {
        Private named, custom;
        EXPECT_EQ(make(algId, nullptr, bits, false, 0, named.out()), Ok) << algId;
        // The temporary parameters live until the end of the whole expression, so they outlast the
        // call.
        EXPECT_EQ(makeEx(algId, nullptr, describe(algId, bits).get(), custom.out()), Ok) << algId;
    }
}

TEST(Signature, CustomCurvesOfEveryKind) {
    TestGenerator rng;
    const Bytes digest(32, 9);
    // The number of bits is what the finished key must report. An ASSERT in the lambda leaves just
    // the lambda, so the other curves are still tried.
    auto check = [&](unsigned algId, ICommonSystemParams& params, std::size_t bits) {
        SCOPED_TRACE(algId);
        const Private key = createKey(algId, &params, &rng);
        ASSERT_TRUE(key);
        EXPECT_EQ(key->GetBitSize(), bits);
        ASSERT_EQ(key->Generate(), Ok);
        const Signature signature = newSignature(*key);
        ASSERT_EQ(key->Sign(digest.data(), digest.size(), *signature), Ok);
        EXPECT_EQ(publicKey(*key)->Verify(digest.data(), digest.size(), *signature), Ok);
    };
    // Other primes and polynomials than those of the standard, under both of its numbers.
    const unsigned twisted = signatureId(alg::ECDSA, curves::RFC5639_T1);
    const unsigned national = signatureId(alg::DSTU4145, curves::DSTU4145);
    // The identifier chooses the kind of arithmetic and the scheme, the parameters the curve: here
    // the prime of another standard under a FIPS identifier.
    for (unsigned family : {curves::FIPS186_FP, curves::FIPS186_FP_CUSTOM})
        check(signatureId(alg::ECGDSA, family), *describe(twisted, 256), 256);
    for (unsigned family : {curves::FIPS186_F2M, curves::FIPS186_F2M_CUSTOM})
        check(signatureId(alg::ECGDSA, family), *describe(national, 233), 233);
    const auto fips = describe(signatureId(alg::ECDSA, curves::FIPS186_F2M), 233);
    check(signatureId(alg::DSTU4145, curves::DSTU4145_CUSTOM), *fips, 233);
    const unsigned koblitz = signatureId(alg::ECDSA, curves::SEC2_KOBLITZ);
    // The same parameters give 225 bits under the named family and 224 under the custom one.
    check(koblitz, *describe(koblitz, 224), 225);
    check(signatureId(alg::ECDSA, curves::SEC2_KOBLITZ_CUSTOM), *describe(koblitz, 224), 224);
}

/// Its order has a bit more than its coordinates. Key pair: SEC 1 test vectors, GEC 2, 2.1.2.
TEST(Signature, Secp160r1) {
    const unsigned algId = signatureId(alg::ECDSA, curves::RFC5639_T1);
    TestGenerator rng;
    Handle<ICommonSystemParams> params;
    // Starts with empty parameters, unlike describe, because no value of a named curve is to be
    // used.
    ASSERT_EQ(createCommonSystemParams(algId, 160, params.out()), Ok);
    // Format 0 lets the values stand as they are printed, with the highest byte first.
    const auto set = [&](unsigned nParam, const char* value, unsigned format) {
        const Bytes bytes = fromHex(value);
        EXPECT_EQ(params->SetSpecParam(nParam, bytes.data(), bytes.size(), format), Ok);
    };
    // A small negative coefficient is passed as an int of 4 bytes, not as a number modulo the
    // prime.
    const int a = -3;
    params->SetSpecParam(4, &a, 4, 0);
    set(0, "ffffffffffffffffffffffffffffffff7fffffff", 0);
    set(1, "0100000000000000000001f4c8f927aed3ca752257", 0);
    set(2, "4a96b5688ef573284664698968c38bb913cbfc8223a628553168947d59dcc912042351377ac5fb32", 0);
    set(5, "1c97befc54bd7a8b65acf89f81d4d4adc565fa45", 0);
    const Private key = createKey(algId, params.get(), &rng);
    ASSERT_TRUE(key);
    // Keys take the lowest byte first, so the printed number is reversed.
    const Bytes d = reversed(fromHex("aa374ffc3ce144e6b073307972cb6d57b2a4e982")), digest(20, 7);
    ASSERT_EQ(key->Load(d.data(), d.size()), Ok);
    const Public verifier = publicKey(*key);
    // Each coordinate has 20 bytes, though the order needs 21: the length of a saved point follows
    // the field.
    EXPECT_EQ(save(*verifier, 0), reversed(fromHex("51b4496fecc406ed0e75a24a3c03206251419dc0")) +
                                      reversed(fromHex("c28dcb4b73a514b468d793894f381ccc1756aa6c")));
    const Signature signature = newSignature(*key);
    ASSERT_EQ(key->Sign(digest.data(), digest.size(), *signature), Ok);
    EXPECT_EQ(verifier->Verify(digest.data(), digest.size(), *signature), Ok);
}

TEST(Signature, CustomBasePointsInEveryForm) {
    const unsigned algId = signatureId(alg::ECDSA, curves::FIPS186_F2M);
    TestGenerator rng;
    const Private named = createKey(algId, 283, &rng);
    ASSERT_EQ(named->Generate(), Ok);
    // Key and public key of the named curve, kept as the reference for the custom ones before
    // another number is loaded.
    const Bytes d = save(*named, 0);
    const Bytes Q = save(*publicKey(*named), 0);
    // The public key of 1 is the base point, in all formats.
    const unsigned char one = 1;
    ASSERT_EQ(named->Load(&one, 1), Ok);
    const Public G = publicKey(*named);
    // Pairs the format in which a point is saved with the one under which it is accepted as
    // parameter 2, which is higher by 7.
    for (const auto& [format, code] :
         {std::pair(0u, 7u), std::pair(1u, 8u), std::pair(2u, 9u), std::pair(3u, 10u)}) {
        const auto params = describe(algId, 283);
        const Bytes point = save(*G, format);
        ASSERT_EQ(params->SetSpecParam(2, point.data(), point.size(), code), Ok);
        const Private key = createKey(algId, params.get(), &rng);
        ASSERT_TRUE(key) << format;
        // Read after the key was made, since creating it under this identifier can change the
        // parameters, as the end of RefusesUnusableCurves shows.
        EXPECT_TRUE(params->IsPrecompute());
        ASSERT_EQ(key->Load(d.data(), d.size()), Ok);
        EXPECT_EQ(save(*publicKey(*key), 0), Q) << format;
    }
    // -G = (x, x + y) is another base point, though x is the same.
    const auto params = describe(algId, 283);
    Bytes opposite = save(*G, 0);
    // Over a binary field addition is an exclusive or, so x is added to y byte by byte and x stays
    // in the first half.
    for (std::size_t i = 0, half = opposite.size() / 2; i < half; ++i)
        opposite[half + i] ^= opposite[i];
    ASSERT_EQ(params->SetSpecParam(2, opposite.data(), opposite.size(), 7), Ok);
    const Private key = createKey(algId, params.get(), &rng);
    // The public key of 1 is the base point in use, which shows that the sign of the given point
    // was not lost.
    ASSERT_EQ(key->Load(&one, 1), Ok);
    EXPECT_EQ(save(*publicKey(*key), 0), opposite);
}

TEST(Signature, RefusesUnusableCurves) {
    const unsigned prime = signatureId(alg::ECDSA, curves::FIPS186_FP);
    const unsigned binary = signatureId(alg::DSTU4145, curves::DSTU4145);
    const unsigned koblitz = signatureId(alg::ECDSA, curves::SEC2_KOBLITZ);
    const std::string ones64(128, 'f');
    // Each case spoils one parameter of a good curve, the one with the number nParam. A wrong
    // coefficient within its range, such as 5 with the value 07, is noticed because the base point
    // no longer lies on the curve. 64 bytes of ff fit a point of 256 bits in length but not in
    // value; two bytes more are refused for the length.
    const struct {
        unsigned algId;
        std::size_t bits;
        unsigned nParam;
        std::string value; ///< empty: the parameter is never set
        int code;
    } cases[] = {
        {prime, 256, 0, "", ErrMissingParam},      {prime, 256, 1, "", ErrMissingParam},
        {prime, 256, 2, "", ErrMissingParam},      {prime, 256, 5, "", ErrMissingParam},
        {prime, 256, 0, "00", ErrBadParamValue},   {prime, 256, 1, "00", ErrBadParamValue},
        {prime, 256, 1, "1234", ErrBadParamValue}, {prime, 256, 0, ones64, ErrBadParamValue},
        {prime, 256, 1, ones64, ErrBadParamValue}, {prime, 256, 5, ones64, ErrBadParamValue},
        {prime, 256, 5, "00", ErrBadParamValue},   {prime, 256, 5, "07", ErrNoSuchPoint},
        {prime, 256, 2, ones64, ErrNoSuchPoint},   {prime, 256, 2, ones64 + "ffff", ErrBadParamValue},
        {binary, 257, 0, "", ErrMissingParam},     {binary, 257, 0, "07", ErrBadParamValue},
        {binary, 257, 1, "00", ErrBadParamValue},  {binary, 257, 5, "00", ErrBadParamValue},
        {binary, 257, 5, "07", ErrNoSuchPoint},    {koblitz, 192, 1, "", ErrMissingParam},
        {koblitz, 192, 4, "00", ErrBadParamValue}, {koblitz, 192, 4, "05", ErrNoSuchPoint},
    };
    for (const auto& c : cases) {
        const auto whole = describe(c.algId, c.bits);
        Handle<ICommonSystemParams> params;
        ASSERT_EQ(createCommonSystemParams(c.algId, c.bits, params.out()), Ok);
        // Copies the parameters one by one from the whole set, except the spoilt one. Some kinds
        // of curve have fewer than six.
        for (unsigned nParam = 0; nParam < 6 && nParam < whole->GetSpecParamCount(); ++nParam) {
            Bytes value = fromHex(c.value);
            // The form for the base point; GetSpecParam may replace it, and the copy is then
            // stored under what it returned.
            unsigned format = 7;
            if (nParam != c.nParam) {
                value.resize(200);
                std::size_t size = value.size();
                ASSERT_EQ(whole->GetSpecParam(nParam, value.data(), size, format), Ok);
                value.resize(size);
            }
            if (!value.empty()) {
                // Everything but the base point goes in with the lowest byte first, so the value
                // 1234 in the table is the number 0x3412.
                ASSERT_EQ(params->SetSpecParam(nParam, value.data(), value.size(), nParam == 2 ? format : 1),
                          Ok);
            }
        }
        IDSPrivateKey* key = reinterpret_cast<IDSPrivateKey*>(1);
        EXPECT_EQ(createDigitalSignatureCtxEx(c.algId, nullptr, params.get(), &key), c.code)
            << c.nParam << " " << c.value;
        EXPECT_EQ(key, nullptr);
    }

    const auto params = describe(prime, 256);
    IDSPrivateKey* key = nullptr;
    EXPECT_EQ(
        createDigitalSignatureCtxEx(signatureId(35, curves::FIPS186_FP_CUSTOM), nullptr, params.get(), &key),
        ErrUnknownAlgorithm);
    // The two calls differ in the family alone and both fail, yet the named one has switched
    // precomputation on in the caller's parameters.
    EXPECT_FALSE(params->IsPrecompute());
    EXPECT_EQ(createDigitalSignatureCtxEx(signatureId(35, curves::FIPS186_FP), nullptr, params.get(), &key),
              ErrUnknownAlgorithm);
    EXPECT_TRUE(params->IsPrecompute());
    // Stays set for the calls that follow, which have to fail for other reasons: the SEC2 factory
    // over the size, EdDSA because it takes no parameters of the caller.
    params->SetParallelType(3);
    EXPECT_EQ(createDigitalSignatureCtxEx(prime, nullptr, params.get(), &key), ErrUnsupportedMode);
    EXPECT_EQ(createDigitalSignatureCtxExSEC2(prime, nullptr, params.get(), &key), ErrBadKeySize);
    EXPECT_EQ(
        createDigitalSignatureCtxEx(signatureId(alg::EDDSA, curves::RFC8032), nullptr, params.get(), &key),
        ErrUnsupportedMode);
}
