/*
 * Tests DSTU 9041 encryption from the factories to the ciphertext: recorded vectors, changed
 * ciphertexts, buffer lengths, key formats, bad keys and failing generators. makeKey() creates a
 * private key object that is still empty; after Generate or Load the public key is derived from
 * it, and encrypt() and decrypt() take both through a round. A ciphertext is one coordinate of a
 * point, bits / 8 bytes long, followed by the wrapped message, and most expected lengths and error
 * codes follow from that split. The generator passed in is used again later by keys and
 * encryptors, so it has to outlive them.
 */
#include "keys.h"

#include <array>

using namespace velkor;

namespace {

constexpr std::size_t allBits[] = {256, 384, 512, 768};

// Takes the cipher with 256-bit blocks for keys of 256 and 384 bits and the one with 512-bit
// blocks above. blockSize() makes the same split in bytes, so the two must change together.
constexpr unsigned wrapFor(std::size_t bits) {
    return bits < 512 ? alg::DSTU7624_256_256 : alg::DSTU7624_512_512;
}
/// Bytes of the wrapped message and of a cipher block.
constexpr std::size_t wrappedSize(std::size_t bits) { return bits == 256 ? 64 : bits == 768 ? 256 : 128; }
constexpr std::size_t blockSize(std::size_t bits) { return bits < 512 ? 32 : 64; }

/// set: 1 to 5.
Handle<IEPrivateKey> makeKey(std::size_t bits, unsigned set, IRNG& rng, bool precompute = false,
                             unsigned parallelType = 0) {
    // The same index chooses the factory and the identifier, so the array has to keep the order of
    // the scheme numbers. The index isn't checked: a set outside 1 to 5 would read past the array.
    const auto factory = std::array{createAimedEncryptionCtxDSTU9041, createAimedEncryptionCtxDSTU9041_1,
                                    createAimedEncryptionCtxDSTU9041_2, createAimedEncryptionCtxDSTU9041_3,
                                    createAimedEncryptionCtxDSTU9041_4}[set - 1];
    Handle<IEPrivateKey> key;
    EXPECT_EQ(factory(encryptionId(alg::DSTU9041_SET1 + set - 1, wrapFor(bits)), &rng, bits, precompute,
                      parallelType, key.out()),
              Ok);
    return key;
}

// Asks for the length first: with a null buffer the call fails with ErrNullPointer but stores the
// needed size in len.
int encrypt(IEPublicKey& key, const Bytes& message, Bytes& out) {
    std::size_t len = 0;
    EXPECT_EQ(key.Encrypt(message.data(), message.size(), nullptr, len), ErrNullPointer);
    out.resize(len);
    return key.Encrypt(message.data(), message.size(), out.data(), len);
}

// After a failure out stays as long as the ciphertext and filled with 0xEE, unless something was
// written; ChangedCiphertextsAreRefused checks just that.
int decrypt(IEPrivateKey& key, const Bytes& ciphertext, Bytes& out) {
    out.assign(ciphertext.size(), 0xEE);
    std::size_t len = out.size();
    const int code = key.Decrypt(ciphertext.data(), ciphertext.size(), out.data(), len);
    if (code == Ok)
        out.resize(len);
    return code;
}

} // namespace

TEST(Dstu9041, Vectors) {
    for (const Vector& vector : readVectors("dstu9041.vec")) {
        SCOPED_TRACE(vector.where);
        const Bytes random = vector.bytes("random"), secret = vector.bytes("key");
        const auto rng = fixedData(random);
        // Precomputed tables and parallel type 4 may change the speed but not a single byte, so
        // both rounds are compared with the same vector.
        for (const bool precompute : {false, true}) {
            const auto key = makeKey(vector.number("bits"), unsigned(vector.number("set")), *rng, precompute,
                                     precompute ? 4 : 0);
            ASSERT_EQ(key->Load(secret.data(), secret.size()), Ok);
            const auto encryptor = publicKey(*key);
            EXPECT_EQ(toHex(save(*encryptor, 0)), vector.text("public"));
            // Both rounds share the generator, so it gets the recorded bytes again before each
            // encryption; otherwise the ciphertext couldn't match the vector.
            ASSERT_EQ(rng->Init(random.data(), random.size()), Ok);
            Bytes ciphertext, message;
            ASSERT_EQ(encrypt(*encryptor, vector.bytes("message"), ciphertext), Ok);
            EXPECT_EQ(toHex(ciphertext), vector.text("ciphertext"));
            ASSERT_EQ(decrypt(*key, ciphertext, message), Ok);
            EXPECT_EQ(toHex(message), vector.text("message"));
        }
    }
}

TEST(Dstu9041, ChangedCiphertextsAreRefused) {
    for (const std::size_t bits : allBits) {
        TestGenerator rng;
        const auto key = makeKey(bits, 1, rng);
        ASSERT_EQ(key->Generate(), Ok);
        const auto encryptor = publicKey(*key);
        Bytes ciphertext, message;
        ASSERT_EQ(encrypt(*encryptor, Bytes(bits / 8, 1), ciphertext), Ok);
        ASSERT_EQ(ciphertext.size(), bits / 8 + wrappedSize(bits));
        for (std::size_t i = 0; i < ciphertext.size(); ++i) {
            SCOPED_TRACE(testing::Message() << bits << " bits, byte " << i);
            // The bit moves with the byte, so all eight positions come up. The same XOR at the end
            // of the round restores the ciphertext.
            ciphertext[i] ^= std::uint8_t(1 << i % 8);
            const int code = decrypt(*key, ciphertext, message);
            // A change in the first bits / 8 bytes alters the coordinate, which may then belong to
            // no usable point and give ErrOutOfRange. Behind them only the wrapped message is hit,
            // and its check has to notice.
            EXPECT_TRUE(code == ErrVerification || (i < bits / 8 && code == ErrOutOfRange)) << code;
            EXPECT_EQ(message, Bytes(message.size(), 0xEE)) << "written before the checks";
            ciphertext[i] ^= std::uint8_t(1 << i % 8);
        }

        // The opposite coordinate belongs to the same point and the one of order 2.
        const auto& row = g_aDSTU9041EdCSystemParams[bits == 768 ? 15 : (bits / 128 - 2) * 5];
        Bytes other = ciphertext;
        int borrow = 0;
        // Computes p - x byte by byte. The prime has its lowest byte first and the ciphertext its
        // highest, so one index runs backwards. For 5 - 7 = -2 the byte is 0xFE, and the shift
        // leaves -1 as the borrow for the next byte.
        for (std::size_t i = 0; i < bits / 8; ++i) {
            borrow += row.pPrimeModule[i] - ciphertext[bits / 8 - 1 - i];
            other[bits / 8 - 1 - i] = std::uint8_t(borrow);
            borrow >>= 8;
        }
        EXPECT_EQ(decrypt(*key, other, message), ErrOutOfRange);
        // Makes the coordinates 0, 1 and, with 255, a number of nothing but ones, which is above
        // the prime.
        for (const int x : {0, 1, 255}) {
            std::fill_n(other.begin(), bits / 8, std::uint8_t(x == 255 ? x : 0));
            other[bits / 8 - 1] = std::uint8_t(x);
            EXPECT_EQ(decrypt(*key, other, message), ErrOutOfRange) << "x = " << x;
        }
        ASSERT_EQ(key->Generate(), Ok);
        EXPECT_EQ(decrypt(*key, ciphertext, message), ErrVerification);
    }
}

TEST(Dstu9041, LengthsOfMessageAndCiphertext) {
    for (const std::size_t bits : allBits) {
        SCOPED_TRACE(bits);
        TestGenerator rng;
        const std::size_t size = bits / 8, total = size + wrappedSize(bits);
        const auto key = makeKey(bits, 2, rng);
        Handle<IEPublicKey> encryptor;
        Bytes message(size + 5), out(total + 200);
        std::size_t len = out.size();
        EXPECT_EQ(key->Decrypt(out.data(), total, out.data(), len), ErrNoKey);
        // The public key object can be had before there is a key, but it is empty, and encrypting
        // with it gives ErrNoKey. A new one is fetched after Generate.
        ASSERT_EQ(key->GetPublicKey(encryptor.out()), Ok);
        EXPECT_EQ(encryptor->Encrypt(message.data(), size, out.data(), len), ErrNoKey);
        ASSERT_EQ(key->Generate(), Ok);
        encryptor = publicKey(*key);

        len = 7;
        // A message that is too short is refused without touching len, whereas a missing or short
        // output buffer stores the needed size there.
        EXPECT_EQ(encryptor->Encrypt(message.data(), size - 1, out.data(), len), ErrBadLength);
        EXPECT_EQ(len, 7u);
        EXPECT_EQ(encryptor->Encrypt(message.data(), size, nullptr, len), ErrNullPointer);
        EXPECT_EQ(len, total);
        len = total - 1;
        EXPECT_EQ(encryptor->Encrypt(message.data(), size, out.data(), len), ErrBadLength);
        EXPECT_EQ(len, total);
        // In place; what follows the message is not read.
        for (std::size_t i = 0; i < message.size(); ++i)
            out[i] = message[i] = std::uint8_t(i);
        // The message is five bytes longer than bits / 8. Just the first bits / 8 are encrypted,
        // and decryption below returns that many.
        ASSERT_EQ(encryptor->Encrypt(out.data(), message.size(), out.data(), len), Ok);
        EXPECT_EQ(len, total);

        len = wrappedSize(bits) - 1;
        Bytes text(len + 1);
        // Decryption needs room for the whole wrapped message, although the result is shorter: for
        // 256 bits 64 bytes for a message of 32. With a null buffer, len tells the size of the
        // message itself.
        EXPECT_EQ(key->Decrypt(out.data(), total, text.data(), len), ErrBadLength);
        EXPECT_EQ(len, text.size());
        EXPECT_EQ(key->Decrypt(out.data(), total, nullptr, len), ErrNullPointer);
        EXPECT_EQ(len, size);
        // The coordinate and as many cipher blocks as the message alone would fill. For 384 bits,
        // 48 bytes need two blocks of 32, so 48 + 64 = 112. One byte less is an error of length;
        // at 112 the data is looked at and fails the check.
        const std::size_t least = size + (size > blockSize(bits) ? 2 : 1) * blockSize(bits);
        len = text.size();
        EXPECT_EQ(key->Decrypt(out.data(), least - 1, text.data(), len), ErrBadLength);
        EXPECT_EQ(key->Decrypt(out.data(), least, text.data(), len), ErrVerification);
        // Extra bytes that don't make up a full block are ignored.
        ASSERT_EQ(key->Decrypt(out.data(), total + blockSize(bits) - 1, text.data(), len), Ok);
        message.resize(len);
        text.resize(len);
        EXPECT_EQ(len, size);
        EXPECT_EQ(text, message);
    }
}

TEST(Dstu9041, KeysComeBackInEveryFormat) {
    for (const std::size_t bits : allBits) {
        TestGenerator rng;
        const auto key = makeKey(bits, 3, rng);
        const std::size_t size = bits / 8;
        for (int round = 0; round < 4; ++round) { // both lowest bits of y, and x with and without its top bit
            ASSERT_EQ(key->Generate(), Ok);
            const auto encryptor = publicKey(*key);
            for (const unsigned format : {0, 1, 2, 3}) {
                SCOPED_TRACE(testing::Message() << bits << " bits, format " << format);
                const Bytes bytes = save(*encryptor, format);
                // Both coordinates, the same with a prefix byte, and two short forms of one
                // coordinate and a byte. For 256 bits that is 64, 65, 33 and 33 bytes.
                EXPECT_EQ(bytes.size(), (std::array{2 * size, 2 * size + 1, size + 1, size + 1}[format]));
                Handle<IEPublicKey> loaded, copy;
                ASSERT_EQ(key->GetPublicKey(loaded.out()), Ok);
                // The odd formats are those with a prefix, which Load must be told, as the length
                // alone doesn't settle it: formats 2 and 3 are equally long.
                ASSERT_EQ(loaded->Load(bytes.data(), bytes.size(), true, format % 2 == 1), Ok);
                ASSERT_EQ(loaded->Clone(copy.out()), Ok);
                EXPECT_EQ(save(*copy, 0), save(*encryptor, 0));
            }
        }
        const Bytes secret = save(*key, 0);
        Handle<IEPrivateKey> copy;
        ASSERT_EQ(key->Clone(copy.out()), Ok);
        EXPECT_EQ(save(*copy, 0), secret);
    }
}

TEST(Dstu9041, BadKeysAreRefused) {
    TestGenerator rng;
    const auto key = makeKey(256, 1, rng);
    const auto load = [&](const Bytes& bytes, bool check) {
        return key->Load(bytes.data(), bytes.size(), check);
    };
    Bytes number(32);
    // Zero is refused just when the check is on, but a key of no bytes is refused even without it.
    EXPECT_EQ(load(number, true), ErrBadPrivateKey);
    EXPECT_EQ(load(number, false), Ok);
    EXPECT_EQ(key->Load(number.data(), 0, false), ErrBadPrivateKey);
    number[31] = 0x40; // as long as the order
    EXPECT_EQ(load(number, true), ErrBadPrivateKey);
    number[31] = 0x3F;
    EXPECT_EQ(load(number, true), Ok);
    // Zeros at the high end don't change the number, so a key of 64 bytes is accepted; 65 bytes
    // are too many.
    number.resize(64);
    EXPECT_EQ(load(number, true), Ok);
    EXPECT_EQ(load(Bytes(65, 1), false), ErrBadLength);

    const auto encryptor = publicKey(*key);
    // After each attempt Save tells whether a key is present. A failed Load must leave the object
    // empty, so that nobody goes on encrypting to the former key.
    const auto loadPublic = [&](Bytes bytes, bool check, bool prefixed) {
        const int code = encryptor->Load(bytes.data(), bytes.size(), check, prefixed);
        std::size_t len = 0;
        EXPECT_EQ(encryptor->Save(nullptr, len, 0) == ErrNoKey, code != Ok) << "the key before";
        return code;
    };
    Bytes point(64), out;
    point[0] = 1;
    EXPECT_EQ(loadPublic(point, false, false), Ok);
    EXPECT_EQ(encrypt(*encryptor, Bytes(32), out), ErrPointAtInfinity) << "anybody could decrypt";
    EXPECT_EQ(loadPublic(point, true, false), ErrNotInGroup) << "neutral";
    // The point (1, 1) isn't on the curve. That is found with the check on, while without it the
    // point is taken as it is.
    point[32] = 1;
    EXPECT_EQ(loadPublic(point, true, false), ErrNoSuchPoint);
    EXPECT_EQ(loadPublic(point, false, false), Ok);
    const auto& row = g_aDSTU9041EdCSystemParams[0];
    std::copy_n(row.pPrimeModule, 32, point.begin());
    // Gives p - 1, that is x = -1 with y = 0. The prime is odd, so no borrow goes to the next
    // byte. Adding the one again makes x = p, which is out of range and refused even without the
    // check.
    --point[0];
    point[32] = 0;
    EXPECT_EQ(loadPublic(point, true, false), ErrNotInGroup) << "order 2";
    ++point[0];
    EXPECT_EQ(loadPublic(point, false, false), ErrNoSuchPoint) << "x = p";
    Bytes prefixed(33);
    prefixed[0] = 2;
    EXPECT_EQ(loadPublic(prefixed, true, true), ErrNoSuchPoint) << "x = 0";
    EXPECT_EQ(loadPublic(Bytes(67, 4), false, true), ErrBadLength);
}

TEST(Dstu9041, Generators) {
    TestGenerator rng;
    const auto key = makeKey(256, 1, rng);
    // An arbitrary code that the library has to hand through unchanged, both when generating a key
    // and when encrypting.
    rng.failure = -77;
    std::size_t len = 32;
    Bytes out(96);
    EXPECT_EQ(key->Generate(), -77);
    // A failed generation leaves no key, so neither saving nor deriving the public key may
    // succeed.
    EXPECT_EQ(key->Save(out.data(), len), ErrNoKey);
    Handle<IEPublicKey> none;
    EXPECT_EQ(key->GeneratePublicKey(none.out()), ErrNoKey);
    rng.failure = 0;
    ASSERT_EQ(key->Generate(), Ok);
    auto encryptor = publicKey(*key);
    rng.failure = -77;
    len = out.size();
    EXPECT_EQ(encryptor->Encrypt(Bytes(32).data(), 32, out.data(), len), -77);
    EXPECT_EQ(out, Bytes(96));
    rng.failure = 0;
    // A generator that delivers nothing but zeros has to lead to an error; otherwise its output
    // would end up as a secret number.
    rng.zeros = true;
    EXPECT_EQ(encryptor->Encrypt(Bytes(32).data(), 32, out.data(), len), ErrNotInitialised);
    EXPECT_EQ(key->Generate(), ErrNotInitialised);

    // The new base point is for information: public keys stay what they were.
    rng.zeros = false;
    const Bytes before = save(*encryptor, 0);
    ASSERT_EQ(key->GenerateSpecParam(0), Ok);
    Bytes point(64);
    len = point.size();
    ASSERT_EQ(key->GetSpecParam(0, point.data(), len, 0), Ok);
    EXPECT_EQ(encryptor->Load(point.data(), len), Ok) << "a point of the group";
    encryptor = publicKey(*key);
    EXPECT_EQ(save(*encryptor, 0), before);
}

TEST(Dstu9041, Factory) {
    // The row with scheme 0x33 and 257 bits shows that the scheme is judged before the size. The
    // third byte from the right varies in the accepted rows, and GetAlgId must return it as given.
    const struct {
        unsigned algId;
        std::size_t bits;
        unsigned parallelType;
        int code;
    } cases[] = {
        {0x050D0932, 256, 0, Ok},
        {0x050E0932, 384, 1, Ok},
        {0x05000B32, 512, 4, Ok},
        {0x05FF0B32, 768, 0, Ok},
        {0x050D0932, 512, 0, ErrUnknownAlgorithm},
        {0x050D0B32, 256, 0, ErrUnknownAlgorithm},
        {0x050D0933, 256, 0, ErrUnknownAlgorithm},
        {0x050D0933, 257, 0, ErrUnknownAlgorithm},
        {0x050D0832, 257, 0, ErrBadKeySize},
        {0x050D0932, 256, 3, ErrUnsupportedMode},
        {0x040D0932, 256, 0, ErrNotOffered},
    };
    TestGenerator rng;
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::Message() << std::hex << test.algId << std::dec << ", " << test.bits);
        // A recognisable address that is compared but not dereferenced. It has to survive
        // ErrNotOffered, and the other errors replace it with null.
        IEPrivateKey* const untouched = reinterpret_cast<IEPrivateKey*>(&rng);
        IEPrivateKey* key = untouched;
        EXPECT_EQ(
            createAimedEncryptionCtxDSTU9041(test.algId, &rng, test.bits, false, test.parallelType, &key),
            test.code);
        EXPECT_EQ(key == untouched, test.code == ErrNotOffered);
        EXPECT_EQ(key == nullptr, test.code != Ok && test.code != ErrNotOffered);
        if (test.code == Ok) {
            EXPECT_EQ(key->GetAlgId(), test.algId);
            EXPECT_EQ(key->GetBitSize(), test.bits);
            // The object is held by a plain pointer here and not by a Handle, so it must be
            // released by hand.
            key->Destroy();
        }
    }
}

TEST(Encryption, OneFunctionFindsTheScheme) {
    TestGenerator rng;
    for (unsigned scheme = alg::DSTU9041_SET1; scheme <= alg::DSTU9041_SET5; ++scheme) {
        const unsigned algId = encryptionId(scheme, alg::DSTU7624_256_256);
        Handle<IEPrivateKey> key;
        ASSERT_EQ(createAimedEncryptionCtx(algId, &rng, 256, false, 0, key.out()), Ok);
        EXPECT_EQ(key->GetAlgId(), algId);
    }
    IEPrivateKey* key = reinterpret_cast<IEPrivateKey*>(&rng);
    // An identifier of another family leaves the pointer alone. The number 49 is one below the
    // first scheme, so the family fits but the scheme is unknown, and the pointer becomes null.
    EXPECT_EQ(createAimedEncryptionCtx(hashId(alg::SHA256), &rng, 256, false, 0, &key), ErrNotOffered);
    EXPECT_NE(key, nullptr);
    EXPECT_EQ(createAimedEncryptionCtx(encryptionId(49, 0), &rng, 256, false, 0, &key), ErrUnknownAlgorithm);
    EXPECT_EQ(key, nullptr);
}
