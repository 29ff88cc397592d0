/*
 * Checks key derivation from passwords, and the encryption (PBES) and MAC (PBMAC) objects that
 * rest on it, against stored vectors, against the same result put together from simpler objects,
 * and against expected error codes. Derived keys are fetched through derive, which also watches
 * the byte behind the output. The PBES and PBMAC tests derive the key separately, hand it to a
 * plain cipher or MAC, and demand that the combined object agrees. Those objects need their
 * parameters and then a password before Init succeeds, and the tests walk through that order one
 * missing piece at a time.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <malloc.h>

#include <velkor/velkor.h>

#include "handle.h"
#include "vectors.h"

using namespace velkor;

namespace {

// Allocates one byte more than asked and fills it with 0xee, so a derivation that writes past len
// is noticed. The extra byte is dropped before returning, so callers compare exactly len bytes.
Bytes derive(IKDF* kdf, const Bytes& secret, std::size_t len) {
    Bytes key(len + 1, 0xee);
    EXPECT_EQ(kdf->DeriveKey(secret.data(), secret.size(), key.data(), len), Ok);
    EXPECT_EQ(key.back(), 0xee);
    key.pop_back();
    return key;
}

template <class Object>
void set(Object& object, unsigned param, std::uint32_t value) {
    // ASSERT_EQ returns from this helper alone: after a refused value the failure is recorded, but
    // the calling test goes on.
    ASSERT_EQ(object->SetSpecParam(param, &value, 4, 0), Ok);
}

/// Whether the start of a secret stands in the memory of an object.
bool holds(void* object, const Bytes& secret) {
    // Sixteen bytes are enough to recognise a secret. Below eight a chance match is too likely, so
    // a short one such as the four bytes of password counts as not found.
    const std::size_t n = std::min<std::size_t>(secret.size(), 16);
    // malloc_usable_size needs the very pointer that the allocator returned, so object must be the
    // start of its own heap block. Memory that it merely points to is not searched.
    return n >= 8 && memmem(object, malloc_usable_size(object), secret.data(), n);
}

// The reference derivation for the PBES and PBMAC tests: parameter 2 takes the salt and parameter
// 3 the iteration count, both before derive runs.
Bytes pbkdf2(unsigned hash, const Bytes& password, const Bytes& salt, std::uint32_t count, std::size_t len) {
    Handle<IKDF> kdf;
    EXPECT_EQ(createKDFCtx(kdfId(alg::PBKDF2, hash), kdf.out()), Ok);
    EXPECT_EQ(kdf->SetSpecParam(2, salt.data(), salt.size(), 0), Ok);
    set(kdf, 3, count);
    return derive(kdf.get(), password, len);
}

// The parentheses make the salt sixteen bytes of value 4; braces would make it the two bytes 16
// and 4.
const Bytes password = {'p', 'a', 's', 's'}, salt(16, 4);

} // namespace

TEST(Kdf, MatchesKnownAnswers) {
    for (const Vector& v : readVectors("kdf.vec")) {
        SCOPED_TRACE(v.where);
        const unsigned id = unsigned(std::stoul(v.text("alg"), nullptr, 16));
        Handle<IKDF> kdf;
        ASSERT_EQ(createKDFCtx(id, kdf.out()), Ok);
        EXPECT_EQ(kdf->GetAlgId(), id);
        // A salt of zero bytes must be accepted here. If the vector also has param2, the loop
        // below sets the parameter again.
        if (v.has("salted")) {
            ASSERT_EQ(kdf->SetSpecParam(2, "", 0, 0), Ok);
        }
        // The object says how many parameters it has, so a paramN of the vector at or above that
        // count is not read.
        for (unsigned n = 0; n < kdf->GetSpecParamCount(); ++n)
            if (const std::string param = "param" + std::to_string(n); v.has(param)) {
                const Bytes value = v.bytes(param);
                ASSERT_EQ(kdf->SetSpecParam(n, value.data(), value.size(), 0), Ok);
            }
        const Bytes key = v.bytes("key");
        // The second derivation from the same object shows that the first left nothing behind that
        // changes the result.
        for (int i = 0; i < 2; ++i)
            EXPECT_EQ(toHex(derive(kdf.get(), v.bytes("secret"), key.size())), toHex(key));
        for (const Bytes& hidden : {v.bytes("secret"), key}) {
            EXPECT_FALSE(holds(kdf.get(), hidden));
        }
    }
}

TEST(Kdf, TakesAStartVectorOverGost) {
    const Bytes start(32, 7);
    Bytes expected(32);
    Handle<IKDF> kdf;
    ASSERT_EQ(createKDFCtx(kdfId(alg::KDF2, alg::GOST34311), kdf.out()), Ok);
    ASSERT_EQ(kdf->SetSpecParam(1, start.data(), start.size(), 0), Ok);
    Handle<IHash> hash;
    ASSERT_EQ(createHashCtx(hashId(alg::GOST34311), hash.out()), Ok);
    hash->Init(start.data(), start.size());
    // The secret is followed by the counter 1 as four big-endian bytes. The length 8 has to be
    // given because the literal contains zero bytes. One digest of 32 bytes covers the whole key,
    // so no counter 2 is needed.
    hash->Update("pass\0\0\0\1", 8);
    hash->Finish();
    hash->GetDigest(expected.data(), expected.size());
    EXPECT_EQ(derive(kdf.get(), password, 32), expected);
}

TEST(Kdf, AsksForWhatItNeeds) {
    Handle<IKDF> pbkdf2, national, pbkdf1;
    unsigned char key[64];
    ASSERT_EQ(createKDFCtx(kdfId(alg::PBKDF2, alg::SHA256), pbkdf2.out()), Ok);
    // Neither salt nor count is set yet, but the empty secret is reported first.
    EXPECT_EQ(pbkdf2->DeriveKey("", 0, key, 32), ErrBadLength);
    EXPECT_EQ(pbkdf2->DeriveKey("p", 1, key, 32), ErrMissingParam);
    ASSERT_EQ(pbkdf2->SetSpecParam(2, "salt", 4, 0), Ok);
    // The salt alone is not enough: the iteration count is still missing.
    EXPECT_EQ(pbkdf2->DeriveKey("p", 1, key, 32), ErrMissingParam);
    EXPECT_EQ(pbkdf2->SetSpecParam(0, key, 64, 0), ErrBadParamValue);
    EXPECT_EQ(pbkdf2->SetSpecParam(1, key, 31, 0), ErrBadLength);

    ASSERT_EQ(createKDFCtx(kdfId(alg::PBKDF_UA_PFX, alg::GOST34311), national.out()), Ok);
    // PBKDF_UA_PFX refuses the empty salt that the salted vectors above rely on.
    EXPECT_EQ(national->SetSpecParam(2, "", 0, 0), ErrBadParamValue);
    ASSERT_EQ(national->SetSpecParam(2, "salt", 4, 0), Ok);
    set(national, 3, 2);
    // Salt and count are both set, so the length is all that is left to refuse: 33 is one byte
    // more than the digest of GOST34311.
    EXPECT_EQ(national->DeriveKey("p", 1, key, 33), ErrBadKeySize);

    ASSERT_EQ(createKDFCtx(kdfId(alg::PBKDF1, alg::SHA1), pbkdf1.out()), Ok);
    // PBKDF1 cannot give more than one digest, which is 20 bytes for SHA-1. No parameter has been
    // set, so the checks of size and output pointer come before the one for missing parameters.
    EXPECT_EQ(pbkdf1->DeriveKey("p", 1, key, 21), ErrBadKeySize);
    EXPECT_EQ(pbkdf1->DeriveKey("p", 1, nullptr, 20), ErrNullPointer);
}

TEST(Kdf, ReportsAndRefusesByIdentifier) {
    const struct {
        unsigned id;
        int code;
        // What GetAlgId must return, which may differ from the identifier asked for: 0x0800127C
        // comes back as 0x08001278. It is not looked at where creation fails.
        unsigned reported;
    } cases[] = {
        {0x0800127C, Ok, 0x08001278},         {0x08001080, Ok, 0x082B1080},
        {0x08FF127F, Ok, 0x0800127F},         {0x0800117F, ErrUnsupportedMode, 0},
        {0x08009178, ErrUnsupportedMode, 0},  {0x08001280, ErrUnsupportedMode, 0},
        {0x08001081, ErrUnsupportedMode, 0},  {0x08001C81, ErrUnknownAlgorithm, 0},
        {0x0800127B, ErrUnknownAlgorithm, 0}, {0x0700127F, ErrNotOffered, 0},
    };
    for (const auto& c : cases) {
        Handle<IKDF> kdf;
        EXPECT_EQ(createKDFCtx(c.id, kdf.out()), c.code) << std::hex << c.id;
        if (c.code == Ok) {
            EXPECT_EQ(kdf->GetAlgId(), c.reported);
        }
    }
}

TEST(Pbes, EncryptsAsPbkdf2AndCfbInAnySplit) {
    const struct {
        unsigned cipher, hash;
        std::uint32_t keySize;
    } cases[] = {
        {alg::AES_128, alg::SHA1, 16}, {alg::AES_256, alg::SHA512, 32}, {alg::GOST28147, alg::GOST34311, 32}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.cipher);
        Handle<IPBES> pbes;
        ASSERT_EQ(createPBESCtx(pbesId(c.cipher, c.hash), pbes.out()), Ok);
        const Bytes message(100, 'm'), iv(pbes->GetBlockSize(), 3);
        // The 64 spare bytes leave room for what FinalBytes may write beyond the message; n then
        // cuts the buffer to the true length.
        Bytes expected(message.size() + 64), out(message.size());

        EXPECT_EQ(pbes->Process(out.data(), message.data(), 1), ErrNotInitialised);
        // With parameters and password both absent, the parameters are reported first. ErrNoKey
        // appears below, once all three are set.
        EXPECT_EQ(pbes->Init(iv.data(), iv.size()), ErrMissingParam);
        ASSERT_EQ(pbes->SetSpecParam(4, salt.data(), salt.size(), 0), Ok);
        set(pbes, 5, 1000);
        set(pbes, 6, c.keySize);
        EXPECT_EQ(pbes->Init(iv.data(), iv.size()), ErrNoKey);

        const Bytes key = pbkdf2(c.hash, password, salt, 1000, c.keySize);
        Handle<ISymCipher> cipher;
        ASSERT_EQ(createSymCipherCtx(cipherId(c.cipher, mode::CFB), 0, cipher.out()), Ok);
        // The length of a key is given in bits, hence the factor of 8.
        cipher->SetKey(key.data(), 8 * key.size(), true);
        cipher->Init(iv.data(), iv.size());
        std::size_t n;
        ASSERT_EQ(cipher->FinalBytes(expected.data(), n, message.data(), message.size()), Ok);
        expected.resize(n);

        // Encrypts and then decrypts, each in one piece and in pieces of 7. As 100 = 14 * 7 + 2,
        // the last piece has 2 bytes, and the cuts fall inside blocks, so the object has to carry
        // its position from call to call.
        for (bool encrypts : {true, false})
            for (std::size_t piece : {100, 7}) {
                const Bytes& in = encrypts ? message : expected;
                // The direction is chosen together with the password, so turning from encryption
                // to decryption needs a new SetPassword before Init.
                ASSERT_EQ(pbes->SetPassword(password.data(), password.size(), encrypts), Ok);
                ASSERT_EQ(pbes->Init(iv.data(), iv.size()), Ok);
                for (std::size_t at = 0; at < in.size(); at += piece)
                    ASSERT_EQ(pbes->Process(&out[at], &in[at], std::min(piece, in.size() - at)), Ok);
                EXPECT_EQ(toHex(out), toHex(encrypts ? expected : message));
            }

        // A refused value also takes away the one set before: after 999, Init misses the parameter
        // although 1000 had been accepted. The right value is put back so that the next round
        // lacks nothing but its own parameter.
        for (const auto& [param, right, wrong] : {std::array{5u, 1000u, 999u}, {6u, c.keySize, 8u}}) {
            EXPECT_EQ(pbes->SetSpecParam(param, &wrong, 4, 0), ErrBadParamValue);
            EXPECT_EQ(pbes->Init(iv.data(), iv.size()), ErrMissingParam);
            set(pbes, param, right);
        }
    }
}

TEST(Pbmac, AuthenticatesAsDerivationAndMac) {
    const struct {
        unsigned id, hash, mac;
        std::uint32_t keySize;
    } cases[] = {
        {0x0A7F0384, alg::GOST34311, 0x03070003, 32},    {0x0A7F0784, alg::GOST34311, 0x030C0007, 16},
        {0x0A7F0B84, alg::GOST34311, 0x030C000B, 64},    {0x0A7F1084, alg::GOST34311, 0x03080010, 32},
        {0x0A7F1A84, alg::DSTU7564_384, 0x0308001A, 48}, {0x0A800084, 0, 0x03080010, 32},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.id);
        Handle<IPBKeyedDigest> pbmac;
        ASSERT_EQ(createPBKeyedDigestCtx(c.id, pbmac.out()), Ok);
        ASSERT_EQ(pbmac->SetSpecParam(4, salt.data(), salt.size(), 0), Ok);
        set(pbmac, 5, 1000);
        set(pbmac, 6, c.keySize);
        EXPECT_EQ(pbmac->Init(), ErrNoKey);
        EXPECT_EQ(pbmac->Update("m", 1), ErrNotInitialised);
        ASSERT_EQ(pbmac->SetPassword(password.data(), password.size()), Ok);
        ASSERT_EQ(pbmac->Init(), Ok);
        ASSERT_EQ(pbmac->Update("message", 7), Ok);
        Bytes tag(pbmac->GetDigestSize());
        // The tag exists only after Finish. The short buffer two lines on is refused without
        // losing it, so the full read still succeeds.
        EXPECT_EQ(pbmac->GetDigest(tag.data(), tag.size()), ErrNotInitialised);
        ASSERT_EQ(pbmac->Finish(), Ok);
        EXPECT_EQ(pbmac->GetDigest(tag.data(), tag.size() - 1), ErrBadLength);
        ASSERT_EQ(pbmac->GetDigest(tag.data(), tag.size()), Ok);

        Bytes key;
        // Hash 0 marks the row whose key comes from PBKDF_UA_PFX instead of PBKDF2; the 32 bytes
        // derived there equal the keySize of that row.
        if (c.hash != 0) {
            key = pbkdf2(c.hash, password, salt, 1000, c.keySize);
        } else {
            Handle<IKDF> kdf;
            ASSERT_EQ(createKDFCtx(kdfId(alg::PBKDF_UA_PFX, alg::GOST34311), kdf.out()), Ok);
            ASSERT_EQ(kdf->SetSpecParam(2, salt.data(), salt.size(), 0), Ok);
            set(kdf, 3, 1000);
            key = derive(kdf.get(), password, 32);
        }
        Handle<IKeyedDigest> mac;
        ASSERT_EQ(createKeyedDigestCtx(c.mac, mac.out()), Ok);
        ASSERT_EQ(mac->SetKey(key.data(), 8 * key.size()), Ok);
        mac->Init();
        mac->Update("message", 7);
        mac->Finish();
        EXPECT_EQ(mac->Verify(tag.data(), tag.size()), Ok);

        // A refused Init leaves no tag of the message before.
        const std::uint32_t tooFew = 999;
        EXPECT_EQ(pbmac->SetSpecParam(5, &tooFew, 4, 0), ErrBadParamValue);
        EXPECT_EQ(pbmac->Init(), ErrMissingParam);
        EXPECT_EQ(pbmac->GetDigest(tag.data(), tag.size()), ErrNotInitialised);
        set(pbmac, 5, 1000);

        // A refused start value also ends the message before.
        ASSERT_EQ(pbmac->Init(), Ok);
        // Not every row has to take a start value, so the state is checked only where it is
        // refused: Update must no longer reach the message begun just before.
        if (pbmac->Init("start", 5) != Ok) {
            EXPECT_EQ(pbmac->Update("m", 1), ErrNotInitialised);
        }
    }
}

TEST(Pbmac, RefusesWhatItDoesNotOffer) {
    IPBES* pbes = nullptr;
    IPBKeyedDigest* mac = nullptr;
    EXPECT_EQ(createPBESCtx(0x09041084, &pbes), ErrUnsupportedMode);
    EXPECT_EQ(createPBESCtx(0x09041083, &pbes), ErrUnknownAlgorithm);
    // This identifier begins with 0x0A like those of the PBMAC objects, and the PBES factory
    // answers ErrNotOffered instead of judging its mode or algorithm.
    EXPECT_EQ(createPBESCtx(0x0A031083, &pbes), ErrNotOffered);
    EXPECT_EQ(createPBKeyedDigestCtx(0x0A7F0484, &mac), ErrUnknownAlgorithm);
    EXPECT_EQ(createPBKeyedDigestCtx(0x0A7E0384, &mac), ErrUnknownAlgorithm);
    EXPECT_EQ(createPBKeyedDigestCtx(0x0A7F0383, &mac), ErrUnsupportedMode);
}
