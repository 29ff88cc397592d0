/*
 * Runs RSA keys through loading, saving, signing, verifying, encrypting and decrypting, and
 * compares bytes and error codes with vectors and with hand-made edge cases. The helpers create
 * objects through the factories and lay a vector out in the little-endian fields that Load takes;
 * signatures come back big-endian, so several tests reverse bytes before they compare. Several
 * tests also give bad input to an object that already holds a key and then use it again, because
 * such a refusal must leave the old key in force. The creating helpers share one generator, while
 * FailedGenerations brings its own to make it fail.
 */
#include <thread>
#include <typeinfo>

#include "keys.h"

using namespace velkor;

namespace {

using Signer = Handle<IDSPrivateKey>;
using Decryptor = Handle<IEPrivateKey>;

// Objects go on drawing from the generator they were created with, as FailedGenerations shows, so
// this one has static lifetime and outlives the handles of the tests.
TestGenerator g_rng;

// A scheme of 1 picks the RSA1S factory and any other value RSA2S. The object may be larger than
// bits asks for: 2000 becomes 4096 in the first scheme and 2048 in the second, as Factories
// checks. A failed creation is reported by EXPECT_EQ, since the ASSERT macros cannot be used in a
// function that returns a value, and the handle is still returned.
template <int scheme>
Signer makeSigner(std::size_t bits, unsigned parallelType = 0) {
    const auto factory = scheme == 1 ? createDigitalSignatureCtxRSA1S : createDigitalSignatureCtxRSA2S;
    Signer key;
    EXPECT_EQ(factory(signatureId(scheme == 1 ? alg::RSA1S : alg::RSA2S, 0), &g_rng, bits, false,
                      parallelType, key.out()),
              Ok);
    return key;
}

// Encryption counterpart of makeSigner, with the same shared generator and the same way of
// reporting a failure.
Decryptor makeDecryptor(std::size_t bits, unsigned parallelType = 0) {
    Decryptor key;
    EXPECT_EQ(
        createAimedEncryptionCtxRSA(encryptionId(alg::RSAE, 0), &g_rng, bits, false, parallelType, key.out()),
        Ok);
    return key;
}

/// The private key of a vector file with fields of size bytes.
Bytes privateKey(const Vector& vector, std::size_t size, unsigned format) {
    // Format 0 is n and d, so 128 bytes for size 64. Format 1 is n, e, d, p, q, dP, dQ, qInv in
    // this order, where e has 4 bytes whatever the size: 7 * 64 + 4 = 452 bytes. The offsets in
    // the tests below depend on this order.
    Bytes key;
    for (const char* name : {"n", "e", "d", "p", "q", "dP", "dQ", "qInv"}) {
        const bool isExponent = *name == 'e';
        if (format == 0 && *name != 'n' && *name != 'd')
            continue;
        // dP and dQ begin with d too, so the test of the first letter lets them through and the
        // second letter has to rule them out.
        if (format == 0 && name[1] != 0)
            continue;
        key = key + little(vector, name, isExponent ? 4 : size);
    }
    return key;
}

// Unlike in a private key of format 1, e takes a full field here, so the result is 2 * size bytes
// and e starts at offset size.
Bytes publicNumbers(const Vector& vector, std::size_t size) {
    return little(vector, "n", size) + little(vector, "e", size);
}

// Calls Encrypt or Decrypt through a member pointer with all of out as room, then cuts out to the
// length the call reports. A caller can thus see a wrong length as a wrong size of out, and on a
// refusal can check that the old contents are still there.
template <class Key>
int transform(int (Key::*operation)(const void*, std::size_t, void*, std::size_t&), Key& key, const Bytes& in,
              Bytes& out) {
    std::size_t len = out.size();
    const int code = (key.*operation)(in.data(), in.size(), out.data(), len);
    out.resize(len);
    return code;
}

// The file is read once, and the static vector keeps the reference valid for the whole run. The
// tests that use it work with 64-byte fields, so the first key of the file has to be one of 512
// bits.
const Vector& someKey() {
    static const Vector key = readVectors("rsa.vec").front();
    return key;
}

} // namespace

TEST(Rsa, KeysOfOpensslSign) {
    for (const Vector& vector : readVectors("rsa.vec")) {
        // Fields are as wide as the key size the library rounds up to, not as the modulus itself:
        // a modulus of 500 bits would still need the 64 bytes of a 512-bit object.
        const std::size_t size = selectRSABitLength(vector.number("bits")) / 8;
        const Bytes message = little(vector, "message", size);
        // Checks one signer against one expected signature, both ways. The public key is loaded
        // from the vector and not derived from the signer, because a signer loaded from format 0
        // knows no e.
        const auto check = [&](const Signer& key, const char* expected) {
            Bytes signature = little(vector, expected, size);
            std::reverse(signature.begin(), signature.end());
            EXPECT_EQ(toHex(sign(*key, message)), toHex(signature));
            const auto verifier = emptyPublicKey(*key);
            const Bytes bytes = publicNumbers(vector, size);
            ASSERT_EQ(verifier->Load(bytes.data(), bytes.size()), Ok);
            EXPECT_EQ(verify(*verifier, message, signature), Ok);
            EXPECT_EQ(toHex(save(*verifier, 0)), toHex(bytes));
            // One flipped bit in the middle must turn the same signature into ErrVerification,
            // which shows that the Ok above depends on the signature's value.
            signature[size / 2] ^= 1;
            EXPECT_EQ(verify(*verifier, message, signature), ErrVerification);
        };
        // Neither the parallel type nor the format may show in the signature: format 0 leaves the
        // signer only n and d, format 1 also gives it the primes, and both must end in the same
        // bytes.
        for (const unsigned parallelType : {0, 2, 3})
            for (const unsigned format : {0, 1}) {
                SCOPED_TRACE(testing::Message()
                             << vector.where << ", type " << parallelType << ", format " << format);
                const Bytes bytes = privateKey(vector, size, format);
                const auto one = makeSigner<1>(8 * size, parallelType),
                           two = makeSigner<2>(8 * size, parallelType);
                ASSERT_EQ(one->Load(bytes.data(), bytes.size(), true, format), Ok);
                ASSERT_EQ(two->Load(bytes.data(), bytes.size(), true, format), Ok);
                EXPECT_EQ(toHex(save(*one, format)), toHex(bytes));
                check(one, "signature");
                check(two, "signature2");
            }
    }
}

TEST(Rsa, KeysOfOpensslDecrypt) {
    for (const Vector& vector : readVectors("rsa.vec")) {
        SCOPED_TRACE(vector.where);
        // As in KeysOfOpensslSign, the rounded key size sets the width of the fields, here also of
        // message and ciphertext.
        const std::size_t size = selectRSABitLength(vector.number("bits")) / 8;
        const Bytes message = little(vector, "message", size),
                    ciphertext = little(vector, "ciphertext", size);
        const Bytes bytes = privateKey(vector, size, 1);
        auto key = makeDecryptor(8 * size);
        ASSERT_EQ(key->Load(bytes.data(), bytes.size(), true, 1), Ok);
        auto encryptor = publicKey(*key);
        EXPECT_EQ(toHex(save(*encryptor, 0)), toHex(publicNumbers(vector, size)));
        // Copies live on without what they come from.
        Decryptor copy;
        Handle<IEPublicKey> publicCopy;
        ASSERT_EQ(key->Clone(copy.out()), Ok);
        ASSERT_EQ(encryptor->Clone(publicCopy.out()), Ok);
        // Releasing both sources before the copies are used makes a copy that still leans on its
        // source show up here.
        key = {};
        encryptor = {};
        EXPECT_EQ(toHex(save(*copy, 1)), toHex(bytes));
        // One byte more than needed: the call has to report size and not the room it was given, or
        // the comparison of out fails on the extra byte.
        Bytes out(size + 1, 0xEE);
        EXPECT_EQ(transform(&IEPublicKey::Encrypt, *publicCopy, message, out), Ok);
        EXPECT_EQ(toHex(out), toHex(ciphertext));
        EXPECT_EQ(transform(&IEPrivateKey::Decrypt, *copy, ciphertext, out), Ok);
        EXPECT_EQ(toHex(out), toHex(message));
    }
}

// One wrong half of a signature tells the primes to whoever sees it.
TEST(Rsa, WrongNumbersOfAKeyReachNoSignature) {
    const Vector& vector = someKey();
    const std::size_t size = 64;
    const Bytes message = little(vector, "message", size), good = privateKey(vector, size, 1);
    const auto key = makeSigner<1>(8 * size);
    ASSERT_EQ(key->Load(good.data(), good.size(), true, 1), Ok);
    // Reference for the loop: it is compared with the signatures of the old key after each refused
    // load, and with those of the unchecked keys.
    const Bytes signature = sign(*key, message);
    // Fields 0 = n, 1 = d, 2 to 6 = p, q, dP, dQ, qInv, after 4 bytes of e.
    for (std::size_t field = 1; field < 7; ++field)
        for (const std::uint8_t change : {2, 128}) {
            SCOPED_TRACE(testing::Message() << "field " << field << ", change " << int(change));
            Bytes bad = good;
            // Field 1 starts at 4 + 64 = 68, right after n and the 4 bytes of e. The formula does
            // not hold for n, which lies before e, so the loop starts at 1. The changes 2 and 128
            // flip bit 1 or bit 7 of the lowest byte and leave the number odd or even as it was.
            bad[4 + field * size] ^= change;
            // A checked load has to notice any single wrong number. It must also fail before it
            // replaces anything, which the next two lines verify by signing and saving with the
            // key loaded earlier.
            EXPECT_EQ(key->Load(bad.data(), bad.size(), true, 1), ErrBadPrivateKey);
            EXPECT_EQ(sign(*key, message), signature) << "the old key is gone";
            EXPECT_EQ(save(*key, 1), good);
            const auto unchecked = makeSigner<1>(8 * size);
            ASSERT_EQ(unchecked->Load(bad.data(), bad.size(), false, 1), Ok);
            // Without the check the load succeeds, and signing has to cope. A wrong p, q, dP, dQ
            // or qInv must still give the right signature, which n and d alone determine; with a
            // wrong d the right signature cannot be expected.
            EXPECT_EQ(sign(*unchecked, message) == signature, field != 1);
        }
}

TEST(Rsa, UnfitPrivateKeysAreRefused) {
    const Bytes good = privateKey(someKey(), 64, 1);
    const auto key = makeSigner<2>(512);
    // Loads the good key with one number replaced by a small value: the field is zeroed and its
    // lowest byte set. The check is off, so what is refused here is refused even for unchecked
    // keys.
    const auto load = [&](std::size_t from, std::size_t len, std::uint8_t value, unsigned format) {
        Bytes bytes = good;
        // Dropping the 4 bytes of e moves d from 68 to 64, and the resize below then cuts off the
        // primes, which leaves the 128 bytes of format 0.
        if (format == 0)
            bytes.erase(bytes.begin() + 64, bytes.begin() + 68);
        std::fill(bytes.begin() + long(from), bytes.begin() + long(from + len), std::uint8_t(0));
        bytes[from] = value;
        bytes.resize(format == 0 ? 128 : bytes.size());
        return key->Load(bytes.data(), bytes.size(), false, format);
    };
    for (const unsigned format : {0, 1})
        for (const std::uint8_t value : {0, 1, 2}) {
            EXPECT_EQ(load(0, 64, value, format), ErrBadPrivateKey) << "n = " << int(value);
            // An exponent of 0 or 2 is refused but 1 is accepted, as it is odd and nothing
            // compares it with the other numbers when the check is off.
            EXPECT_EQ(load(format == 0 ? 64 : 68, 64, value, format), value == 1 ? Ok : ErrBadPrivateKey)
                << "d = " << int(value);
        }

    // With e = d = 1 every message would be its own signature.
    Bytes plain = good;
    // The offsets are those of e, d, dP and dQ: 4 * 64 + 4 = 260 is field 4 and 5 * 64 + 4 = 324
    // is field 5. Setting all four to 1 keeps the key consistent, since 1 * 1 = 1 modulo anything,
    // so a check of the relations alone would let it pass.
    for (const std::size_t field : {64, 68, 4 * 64 + 4, 5 * 64 + 4}) {
        std::fill_n(plain.begin() + long(field), field == 64 ? 4 : 64, std::uint8_t(0));
        plain[field] = 1;
    }
    EXPECT_EQ(key->Load(plain.data(), plain.size(), true, 1), ErrBadPrivateKey);

    // Both the pointer and the format are bad here, and the pointer is reported first.
    EXPECT_EQ(key->Load(nullptr, 0, true, 2), ErrNullPointer);
    EXPECT_EQ(key->Load(good.data(), good.size(), true, 2), ErrBadFormat);
    // The size of a field follows from the length. 129 bytes do not divide into two fields, 3
    // bytes do not even hold e, and 453 - 4 = 449 bytes do not divide into seven.
    EXPECT_EQ(key->Load(good.data(), 129, true, 0), ErrBadLength);
    EXPECT_EQ(key->Load(good.data(), 3, true, 1), ErrBadLength);
    Bytes longer = good;
    longer.push_back(0);
    EXPECT_EQ(key->Load(longer.data(), longer.size(), true, 1), ErrBadLength);
}

// 512 bits in the fields of a 512-bit key, in an object for 1024.
TEST(Rsa, ShortFieldsMakeTheSameKey) {
    const Bytes bytes = privateKey(someKey(), 64, 1);
    const auto key = makeSigner<1>(1024);
    ASSERT_EQ(key->Load(bytes.data(), bytes.size(), true, 1), Ok);
    // Saving uses the width of the object and not that of the loaded fields, so the result equals
    // the same key laid out with 128-byte fields.
    EXPECT_EQ(toHex(save(*key, 1)), toHex(privateKey(someKey(), 128, 1)));
    // The signature has 128 bytes, big-endian, so a 512-bit value follows 64 zero bytes, which are
    // 128 hex digits.
    EXPECT_EQ(toHex(sign(*key, little(someKey(), "message", 64))),
              std::string(128, '0') + someKey().text("signature"));
    // n = 4093 * 4099 has three bytes, and each prime two.
    const Bytes odd = fromHex("f7ffff11000000911114fd0f00031000950600110f00530d00");
    // The 25 bytes are 4 for e = 17 and seven fields of 3 bytes, a width that is no multiple of a
    // machine word. The numbers fit together: 17 * 1685 = 7 * 4092 + 1 for dP and 17 * 3857 = 16 *
    // 4098 + 1 for dQ.
    EXPECT_EQ(key->Load(odd.data(), odd.size(), true, 1), Ok);
}

TEST(Rsa, UnfitPublicKeys) {
    const auto signer = makeSigner<1>(512);
    const auto decryptor = makeDecryptor(512);
    const auto verifier = emptyPublicKey(*signer);
    const auto encryptor = emptyPublicKey(*decryptor);
    const Bytes good = publicNumbers(someKey(), 64), one{1};
    Bytes out(64);
    // Without a key the two public objects answer differently: the verifier finds the length bad,
    // while the encryptor says that it has no key.
    EXPECT_EQ(verify(*verifier, one, one), ErrBadLength);
    EXPECT_EQ(transform(&IEPublicKey::Encrypt, *encryptor, one, out), ErrNoKey);
    std::size_t len = 128;
    EXPECT_EQ(encryptor->Save(out.data(), len), ErrNoKey);

    ASSERT_EQ(verifier->Load(good.data(), good.size()), Ok);
    // Two bytes make two fields of one byte, so n is tried as 0, 1 and 4 with e = 3. Zero, one and
    // an even modulus are all out of range.
    for (const std::uint8_t n : {0, 1, 4}) {
        const Bytes bytes{n, 3};
        EXPECT_EQ(verifier->Load(bytes.data(), bytes.size()), ErrOutOfRange) << int(n);
    }
    EXPECT_EQ(verifier->Load(nullptr, 2), ErrNullPointer);
    EXPECT_EQ(verifier->Load(Bytes(129).data(), 129), ErrBadLength);
    // None of the refused loads above may have touched the key loaded before them.
    EXPECT_EQ(save(*verifier, 0), good);

    // 1 is its own power, so that it would pass for a signature.
    for (const std::uint8_t e : {0, 1, 2}) {
        Bytes bytes = good;
        std::fill(bytes.begin() + 64, bytes.end(), std::uint8_t(0));
        bytes[64] = e;
        // A poor exponent is no reason to refuse the load, and Save gives it back unchanged. It is
        // refused on use instead: verification fails and encryption returns ErrOutOfRange.
        ASSERT_EQ(verifier->Load(bytes.data(), bytes.size()), Ok);
        ASSERT_EQ(encryptor->Load(bytes.data(), bytes.size()), Ok);
        EXPECT_EQ(save(*verifier, 0), bytes);
        EXPECT_EQ(verify(*verifier, one, one), ErrVerification) << int(e);
        EXPECT_EQ(transform(&IEPublicKey::Encrypt, *encryptor, one, out), ErrOutOfRange) << int(e);
    }
    // Nor does an exponent count for its low 64 bits.
    Bytes bytes = good;
    std::fill(bytes.begin() + 64, bytes.end(), std::uint8_t(0));
    // Byte 72 is byte 8 of e, so e = 2^64 + 1. If only the low 64 bits counted, e would be 1 and
    // the message 2 would pass as its own signature.
    bytes[64] = bytes[72] = 1;
    const Bytes two{2};
    ASSERT_EQ(verifier->Load(bytes.data(), bytes.size()), Ok);
    EXPECT_EQ(verify(*verifier, two, two), ErrVerification);
}

TEST(Rsa, NumbersMustBeBelowTheModulus) {
    const Vector& vector = someKey();
    const Bytes bytes = privateKey(vector, 64, 1), n = little(vector, "n", 64);
    Bytes below = n, above = n;
    // n is odd, so its lowest byte is at least 1 and the subtraction needs no borrow.
    below[0] -= 1;
    above[0] += 2;
    const auto signer = makeSigner<1>(512);
    const auto decryptor = makeDecryptor(512);
    Handle<ISignature> signature;
    ASSERT_EQ(signer->CreateSignature(signature.out()), Ok);
    Bytes out(64);
    // n is also too large as a message, but a missing key is reported first.
    EXPECT_EQ(signer->Sign(n.data(), 64, *signature), ErrNoKey);
    EXPECT_EQ(transform(&IEPrivateKey::Decrypt, *decryptor, n, out), ErrNoKey);
    ASSERT_EQ(signer->Load(bytes.data(), bytes.size(), true, 1), Ok);
    ASSERT_EQ(decryptor->Load(bytes.data(), bytes.size(), true, 1), Ok);
    const auto verifier = publicKey(*signer);
    const auto encryptor = publicKey(*decryptor);

    // -1 is its own odd power, as are 0 and 1.
    for (const Bytes& x : {Bytes{0}, Bytes{1}, below}) {
        Bytes same = x;
        same.resize(64);
        EXPECT_EQ(transform(&IEPrivateKey::Decrypt, *decryptor, x, out), Ok);
        EXPECT_EQ(out, same);
        EXPECT_EQ(transform(&IEPublicKey::Encrypt, *encryptor, x, out), Ok);
        EXPECT_EQ(out, same);
        std::reverse(same.begin(), same.end());
        EXPECT_EQ(sign(*signer, x), same);
    }
    // Bytes(65) is the number zero in one byte too many, so it is the length that is refused
    // there, not the value.
    for (const Bytes& x : {n, above, Bytes(65)}) {
        const bool isLong = x.size() == 65;
        out.assign(64, 0xEE);
        EXPECT_EQ(transform(&IEPrivateKey::Decrypt, *decryptor, x, out), ErrBadLength);
        EXPECT_EQ(transform(&IEPublicKey::Encrypt, *encryptor, x, out), ErrBadLength);
        // A refused operation must not have written to the buffer, not even part of a result.
        EXPECT_EQ(out, Bytes(64, 0xEE));
        EXPECT_EQ(sign(*signer, x, isLong ? ErrBadLength : ErrOutOfRange), Bytes(64));
        // The verifier is a little more lenient than the signer: a message equal to n gets as far
        // as the comparison and fails there, and only a larger one is out of range.
        EXPECT_EQ(verify(*verifier, x, Bytes{2}), isLong   ? ErrBadLength
                                                  : x == n ? ErrVerification
                                                           : ErrOutOfRange);
    }
    Bytes bigEndian = n;
    std::reverse(bigEndian.begin(), bigEndian.end());
    // As signatures, n itself, zero and 128 bytes are turned down with ErrBadLength, even where
    // the number of bytes is right and the value is not.
    for (const Bytes& s : {bigEndian, Bytes{0}, Bytes(128, 1)})
        EXPECT_EQ(verify(*verifier, Bytes{2}, s), ErrBadLength);

    // A buffer too small or missing is refused, with different codes, but both calls put the
    // needed 64 into len so that the caller can try again.
    std::size_t len = 63;
    EXPECT_EQ(decryptor->Decrypt(n.data(), 1, out.data(), len), ErrBadLength);
    EXPECT_EQ(len, 64u);
    EXPECT_EQ(encryptor->Encrypt(n.data(), 1, nullptr, len = 0), ErrNullPointer);
    EXPECT_EQ(len, 64u);
}

// IEEE P1363: the signed number is the one of t and n - t that is 12 modulo 16.
TEST(Rsa, Rsa2TakesNumbersThatAre12Modulo16) {
    const Vector& vector = someKey();
    const Bytes bytes = privateKey(vector, 64, 1), n = little(vector, "n", 64);
    const auto key = makeSigner<2>(512);
    ASSERT_EQ(key->Load(bytes.data(), bytes.size(), true, 1), Ok);
    const auto verifier = publicKey(*key);
    Bytes message = little(vector, "message", 64);
    for (std::uint8_t rest = 0; rest < 16; ++rest) {
        // Only the low four bits change, so the message is rest modulo 16 and keeps its size.
        message[0] = std::uint8_t((message[0] & 0xF0) | rest);
        // Signing accepts 6, the half of 12, as well as 12, but only a message of 12 verifies
        // afterwards. The other rests are refused, so the verifier gets no real signature for them
        // and answers ErrBadLength.
        const Bytes signature = sign(*key, message, rest == 6 || rest == 12 ? Ok : ErrOutOfRange);
        EXPECT_EQ(verify(*verifier, message, signature), rest == 12  ? Ok
                                                         : rest == 6 ? ErrVerification
                                                                     : ErrBadLength);
        if (rest != 12)
            continue;
        Bytes other(64); // n - s, big-endian
        int borrow = 0;
        for (std::size_t i = 0; i < 64; ++i) {
            // Schoolbook subtraction from the lowest byte up, where n is read forwards and the
            // signature backwards. For 5 - 9 the sum is -4: the byte stored is 252, and the shift
            // by 8 leaves -1 to take from the next byte.
            borrow += n[i] - signature[63 - i];
            other[63 - i] = std::uint8_t(borrow);
            borrow >>= 8;
        }
        // The signer returns the smaller of s and n - s. Both have 64 big-endian bytes, so
        // comparing them byte by byte compares the numbers.
        EXPECT_LT(signature, other);
        // With an odd exponent n - s gives n - t where s gives t, and the verifier takes whichever
        // of the two is 12 modulo 16, so both must pass.
        EXPECT_EQ(verify(*verifier, message, other), Ok);
    }
}

TEST(Rsa, SignatureBytes) {
    const auto key = makeSigner<1>(512), other = makeSigner<1>(1024);
    Handle<ISignature> signature, wrong;
    ASSERT_EQ(key->CreateSignature(signature.out()), Ok);
    ASSERT_EQ(other->CreateSignature(wrong.out()), Ok);
    EXPECT_EQ(signature->GetByteSize(), 64u);
    const Bytes bytes{1, 2, 3};
    Bytes out(65, 0xEE);
    std::size_t len = 65;
    // The flags read the bytes as big-endian, 0x010203, and the Save after it writes
    // little-endian, 03 02 01 and zeros. Formats 6 and 5 below do the reverse trip, little-endian
    // in and big-endian out. The 65th byte must stay 0xEE throughout.
    ASSERT_EQ(signature->Load(bytes.data(), 3, false, true), Ok);
    ASSERT_EQ(signature->Save(out.data(), len, true, false), Ok);
    EXPECT_EQ(len, 64u);
    EXPECT_EQ(toHex(out), "030201" + std::string(122, '0') + "ee");
    ASSERT_EQ(signature->Load(out.data(), 64, 6), Ok);
    ASSERT_EQ(signature->Save(out.data(), len, 5), Ok);
    EXPECT_EQ(toHex(out), std::string(122, '0') + "010203ee");

    // Format 7 is bad in all three loads, which shows the order of the checks: first the pointer,
    // then the length, and the format last.
    EXPECT_EQ(signature->Load(nullptr, 0, 7), ErrNullPointer);
    EXPECT_EQ(signature->Load(Bytes(129).data(), 129, 7), ErrBadLength);
    EXPECT_EQ(signature->Load(bytes.data(), 3, 7), ErrBadFormat);
    EXPECT_EQ(signature->Save(nullptr, len = 0, 5), ErrBadLength);
    EXPECT_EQ(len, 64u);
    EXPECT_EQ(signature->Save(out.data(), len = 63, 5), ErrBadLength);
    EXPECT_EQ(signature->Save(out.data(), len, 7), ErrBadFormat);

    const Bytes secret = privateKey(someKey(), 64, 1);
    ASSERT_EQ(key->Load(secret.data(), secret.size(), true, 1), Ok);
    // A signature object is tied to the size of the key that created it. The key is loaded first,
    // so that the failure comes from the 1024-bit signature object and not from a missing key.
    EXPECT_THROW(key->Sign(bytes.data(), 3, *wrong), std::bad_cast);
}

TEST(Rsa, PublicExponent) {
    const auto signer = makeSigner<1>(512), second = makeSigner<2>(512);
    const auto set = [](const Signer& key, unsigned e, std::size_t len = 4) {
        return key->SetSpecParam(0, &e, len, 0);
    };
    const auto get = [](const Signer& key) {
        unsigned e = 0;
        std::size_t len = 4;
        EXPECT_EQ(key->GetSpecParam(0, &e, len, 0), Ok);
        EXPECT_EQ(len, 4u);
        return e;
    };
    EXPECT_EQ(get(signer), 3u);
    // Zero is accepted too and reads back as zero until a key is generated; RandomPublicExponent
    // shows what it leads to.
    for (const unsigned e : {0, 3, 5, 17, 31, 47, 257, 65537}) {
        EXPECT_EQ(set(signer, e), Ok);
        EXPECT_EQ(get(signer), e);
    }
    // 65537 is 0x010001, so its three low bytes are enough and the length may be less than 4.
    EXPECT_EQ(set(signer, 65537, 3), Ok);
    for (const unsigned e : {1u, 2u, 7u, 65536u, 65539u, ~0u}) {
        // The two schemes refuse the same values with different codes, and the get below shows
        // that the last good value stays.
        EXPECT_EQ(set(signer, e), ErrBadParamValue);
        EXPECT_EQ(set(second, e), ErrOutOfRange);
    }
    EXPECT_EQ(set(signer, 0, 0), ErrBadParamValue);
    EXPECT_EQ(get(signer), 65537u);
    EXPECT_EQ(signer->GenerateSpecParam(0), ErrNotSupported);

    // Format 0 says nothing of e and of the primes.
    const Bytes bytes = privateKey(someKey(), 64, 0), message = little(someKey(), "message", 64);
    ASSERT_EQ(signer->Load(bytes.data(), bytes.size(), true, 0), Ok);
    Handle<IDSPublicKey> verifier;
    EXPECT_EQ(signer->GeneratePublicKey(verifier.out()), ErrPointAtInfinity);
    Bytes out(452, 0xEE);
    std::size_t len = out.size();
    // Format 1 has a field for e, and the loaded key has none to put there. The save must fail
    // before it writes, so the buffer of 7 * 64 + 4 = 452 bytes is compared as a whole.
    EXPECT_EQ(signer->Save(out.data(), len, 1), ErrZeroValue);
    EXPECT_EQ(out, Bytes(452, 0xEE));
    // Setting e completes n to a public key, so what failed above now succeeds without another
    // load.
    ASSERT_EQ(set(signer, 65537), Ok);
    ASSERT_EQ(signer->GeneratePublicKey(verifier.out()), Ok);
    const Bytes signature = sign(*signer, message);
    EXPECT_EQ(verify(*verifier, message, signature), Ok);

    // An exponent set later goes to the public key and changes no signature.
    const Bytes whole = privateKey(someKey(), 64, 1);
    ASSERT_EQ(signer->Load(whole.data(), whole.size(), true, 1), Ok);
    ASSERT_EQ(set(signer, 17), Ok);
    EXPECT_EQ(sign(*signer, message), signature);
    // Byte 64 is the lowest byte of e, right after n.
    EXPECT_EQ(save(*publicKey(*signer), 0)[64], 17);
}

// Long powers are shared by threads, unless a caller's own threads are at work. Without primes any odd n will
// do.
TEST(Rsa, ParallelTypesAgreeOnLongKeys) {
    constexpr std::size_t size = 960;
    // Format 0 needs just n and d of 960 bytes, 7680 bits. The message is one byte shorter than n,
    // whose top bit is set below, so it is smaller than the modulus.
    Bytes secret(2 * size), message(size - 1);
    ASSERT_EQ(TestGenerator().GetBuf(secret.data(), secret.size()), Ok);
    std::copy_n(secret.begin() + 7, message.size(), message.begin());
    // Random bytes are made into an acceptable key: n gets its lowest bit for being odd and its
    // highest for full length, and d is made odd because an even one is refused.
    secret[0] |= 1;
    secret[size - 1] |= 0x80;
    secret[size] |= 1;
    std::vector<Signer> keys;
    for (const unsigned type : {0, 2, 3, 4}) {
        keys.push_back(makeSigner<1>(8 * size, type));
        ASSERT_EQ(keys.back()->Load(secret.data(), secret.size(), true, 0), Ok);
    }
    const Bytes expected = sign(*keys[0], message);
    Bytes results[4];
    const auto signAll = [&] {
        for (std::size_t i = 1; i < 4; ++i)
            EXPECT_EQ(sign(*keys[i], message), expected);
    };
    signAll();
#pragma omp parallel for num_threads(3)
    // Signs from inside a parallel region, where the library meets the caller's own OpenMP
    // threads. Each iteration writes only its own element of results, so the loop needs no lock.
    for (std::size_t i = 1; i < 4; ++i)
        results[i] = sign(*keys[i], message);
    // The same key objects now sign in two threads at once, so Sign must not keep intermediate
    // values in the key.
    std::thread other(signAll);
    signAll();
    other.join();
    for (std::size_t i = 1; i < 4; ++i)
        EXPECT_EQ(results[i], expected);
}

TEST(Rsa, NewKeys) {
    // 60 bytes stay below a 512-bit modulus, and the lowest byte 12 satisfies the rule of the
    // second scheme, so one message serves all three objects.
    const Bytes message(60, 12);
    for (const unsigned parallelType : {0, 1, 2, 3}) {
        SCOPED_TRACE(parallelType);
        const auto signer = makeSigner<1>(512, parallelType), second = makeSigner<2>(512, parallelType);
        const auto decryptor = makeDecryptor(512, parallelType);
        ASSERT_EQ(signer->Generate(), Ok);
        ASSERT_EQ(second->Generate(), Ok);
        ASSERT_EQ(decryptor->Generate(), Ok);
        const auto encryptor = publicKey(*decryptor);
        EXPECT_EQ(verify(*publicKey(*signer), message, sign(*signer, message)), Ok);
        EXPECT_EQ(verify(*publicKey(*second), message, sign(*second, message)), Ok);
        Bytes ciphertext(64), out(64);
        EXPECT_EQ(transform(&IEPublicKey::Encrypt, *encryptor, message, ciphertext), Ok);
        EXPECT_EQ(transform(&IEPrivateKey::Decrypt, *decryptor, ciphertext, out), Ok);
        // Decryption fills all 64 bytes; the four cut off are the high ones, which the message did
        // not have.
        out.resize(message.size());
        EXPECT_EQ(out, message);

        const Bytes saved = save(*signer, 1);
        EXPECT_EQ(second->Load(saved.data(), saved.size(), true, 1), Ok);
    }
}

// A random exponent may be too wide for format 1 and for the 4 bytes of its parameter.
TEST(Rsa, RandomPublicExponent) {
    const auto key = makeSigner<1>(512);
    unsigned long e = 0, again = 0;
    // An exponent of zero asks Generate to draw one. The variable has 8 bytes because the drawn
    // value is read back in that width below.
    ASSERT_EQ(key->SetSpecParam(0, &e, 4, 0), Ok);
    ASSERT_EQ(key->Generate(), Ok);
    Bytes out(452);
    std::size_t len = 4;
    EXPECT_EQ(key->GetSpecParam(0, &e, len, 0), ErrBadLength);
    len = 8;
    ASSERT_EQ(key->GetSpecParam(0, &e, len, 0), Ok);
    EXPECT_EQ(len, 8u);
    EXPECT_EQ(e & 1, 1u);
    // 452 bytes are room enough for the whole format, but e does not fit into its 4-byte field.
    EXPECT_EQ(key->Save(out.data(), len = out.size(), 1), ErrBadLength);
    ASSERT_EQ(key->Generate(), Ok);
    ASSERT_EQ(key->GetSpecParam(0, &again, len = 8, 0), Ok);
    // The drawn exponent takes the place of the zero, so a second Generate makes new primes for
    // the same e.
    EXPECT_EQ(again, e) << "drawn anew";

    const auto verifier = publicKey(*key);
    const Bytes message{1, 2, 3};
    EXPECT_EQ(verify(*verifier, message, sign(*key, message)), Ok);
}

TEST(Rsa, FailedGenerations) {
    TestGenerator rng;
    Signer key, without;
    const unsigned id = signatureId(alg::RSA1S, 0);
    ASSERT_EQ(createDigitalSignatureCtxRSA1S(id, &rng, 512, false, 0, key.out()), Ok);
    ASSERT_EQ(createDigitalSignatureCtxRSA1S(id, nullptr, 512, false, 0, without.out()), Ok);
    Bytes secret = privateKey(someKey(), 64, 1);
    const Bytes message{1, 2, 3};

    ASSERT_EQ(without->Load(secret.data(), secret.size(), true, 1), Ok);
    const Bytes signature = sign(*without, message);
    // A key can be loaded and used without a generator. Only Generate needs one, and it must
    // notice the lack before it gives up the old key.
    EXPECT_EQ(without->Generate(), ErrNotInitialised);
    EXPECT_EQ(sign(*without, message), signature) << "the old key is gone";

    // No prime goes with an even exponent, however long the search.
    secret[64] = 4;
    ASSERT_EQ(key->Load(secret.data(), secret.size(), false, 1), Ok);
    EXPECT_EQ(key->Generate(), ErrBadParamValue);
    EXPECT_EQ(sign(*key, message), signature) << "the old key is gone";

    secret[64] = 1;
    ASSERT_EQ(key->Load(secret.data(), secret.size(), false, 1), Ok);
    rng.failure = ErrBadLength;
    // The code of the generator comes through unchanged. Unlike the two refusals before it, this
    // failure strikes once the search has begun and costs the old key, hence ErrNoKey below.
    EXPECT_EQ(key->Generate(), ErrBadLength);
    EXPECT_EQ(sign(*key, message, ErrNoKey), Bytes(64));

    // From the same bytes again and again comes one prime for ever.
    struct : TestGenerator {
        int GetBuf(void* out, std::size_t len) override {
            std::fill_n(static_cast<unsigned char*>(out), len, 0x80);
            return Ok;
        }
    } stuck;
    Signer another;
    ASSERT_EQ(createDigitalSignatureCtxRSA1S(id, &stuck, 512, false, 0, another.out()), Ok);
    EXPECT_EQ(another->Generate(), ErrNotInitialised);
}

TEST(Rsa, Factories) {
    const unsigned rsa1 = signatureId(alg::RSA1S, 0), rsa = encryptionId(alg::RSAE, 0);
    // Sizes are rounded up to the next one the library has, zero gives the smallest, and a result
    // of 0 means that none is large enough. The first entry is written as std::pair because a list
    // of bare braces has no type to deduce.
    for (const auto& [bits, size] : {std::pair(0, 512),
                                     {512, 512},
                                     {513, 1024},
                                     {2000, 2048},
                                     {4097, 7168},
                                     {7169, 7680},
                                     {8193, 15360},
                                     {16384, 16384},
                                     {16385, 0}})
        EXPECT_EQ(selectRSABitLength(std::size_t(bits)), std::size_t(size));
    // The first signature scheme has no 2048-bit object and goes on to 4096, so its size can
    // differ from what selectRSABitLength says.
    EXPECT_EQ(makeSigner<1>(2000)->GetBitSize(), 4096u);
    EXPECT_EQ(makeSigner<2>(2000)->GetBitSize(), 2048u);
    EXPECT_EQ(makeDecryptor(2000)->GetBitSize(), 2048u);

    Signer signer;
    // Both the size and the parallel type 5 are bad here, and the size is reported first. With a
    // good size, 5 is refused and 4 is the highest type accepted in this test.
    EXPECT_EQ(createDigitalSignatureCtxRSA1S(rsa1, nullptr, 20000, true, 5, signer.out()), ErrBadKeySize);
    EXPECT_EQ(createDigitalSignatureCtxRSA1S(rsa1, nullptr, 512, true, 5, signer.out()), ErrUnsupportedMode);
    ASSERT_EQ(createDigitalSignatureCtxRSA1S(rsa1, nullptr, 512, true, 4, signer.out()), Ok);
    EXPECT_EQ(signer->GetAlgId(), rsa1);
    EXPECT_EQ(signer->Generate(), ErrNotInitialised);

    Decryptor decryptor;
    // An identifier of the wrong kind is known but not offered by this factory, while one that
    // belongs to nothing is unknown.
    EXPECT_EQ(createAimedEncryptionCtxRSA(rsa1, &g_rng, 512, true, 0, decryptor.out()), ErrNotOffered);
    EXPECT_EQ(createAimedEncryptionCtxRSA(rsa - 1, &g_rng, 512, true, 0, decryptor.out()),
              ErrUnknownAlgorithm);

    // Parameters of any scheme will do: their size and parallel type count.
    Handle<ICommonSystemParams> params;
    ASSERT_EQ(createCommonSystemParams(signatureId(alg::DSTU4145, curves::DSTU4145), 257, params.out()), Ok);
    Signer fromParams;
    ASSERT_EQ(
        createDigitalSignatureCtxExRSA2S(signatureId(alg::RSA2S, 0), &g_rng, params.get(), fromParams.out()),
        Ok);
    // The 257 bits of the parameters are rounded up like any other size.
    EXPECT_EQ(fromParams->GetBitSize(), 512u);
}
