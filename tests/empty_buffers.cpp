/*
 * Checks that a null pointer with length 0 gives the same result as a real address with length 0,
 * for parameters, secrets, keys and messages. The maker overloads wrap the library's factories
 * into callables that return a fresh object, and expectSame runs one call with both kinds of
 * pointer and compares what comes back. Where a length is not 0, or output has a size of its own,
 * null must instead end in a failed assertion, which the death tests look for.
 */
#include <gtest/gtest.h>

#include <utility>

#include <velkor/velkor.h>

#include "generator.h"
#include "handle.h"

using namespace velkor;

// An empty std::vector has no address. A call does with it what it does with any other empty buffer.

namespace {

// Call takes the pointer and returns whatever is to be compared, a code or a pair of code and
// output. The two calls run in no fixed order, so neither may depend on what the other leaves
// behind. The buffer is uninitialised and one byte long, hence good only for length 0.
template <class Call>
void expectSame(Call call) {
    char buffer;
    EXPECT_EQ(call(nullptr), call(&buffer));
}

// Objects keep using it after the factory returns, so it has static storage and outlives those
// made in the tests.
TestGenerator rng;

/// Makes objects of one kind.
template <class Object>
auto maker(int (*factory)(unsigned, Object**), unsigned algId) {
    // Captures by copy, because the callable is used after maker has returned.
    return [=] {
        Handle<Object> object;
        EXPECT_EQ(factory(algId, object.out()), Ok);
        return object;
    };
}
// For factories that also take a generator and a size; the type of the factory pointer selects the
// overload.
template <class Key>
auto maker(int (*factory)(unsigned, IRNG*, std::size_t, bool, unsigned, Key**), unsigned algId,
           std::size_t bits) {
    return [=] {
        Handle<Key> key;
        EXPECT_EQ(factory(algId, &rng, bits, false, 0, key.out()), Ok);
        return key;
    };
}

// Takes makers rather than objects, since a parameter set on one object could change how it
// answers the next call.
void expectSameParameters(auto... makers) {
    const auto check = [](auto make) {
        SCOPED_TRACE(testing::Message() << std::hex << make()->GetAlgId());
        // The lambda makes a new object on each call, so the null pointer and the real address
        // both meet untouched state.
        for (unsigned n = 0; n < make()->GetSpecParamCount(); ++n)
            expectSame([&](void* p) { return make()->SetSpecParam(n, p, 0, 0); });
        // Null stands for an empty buffer only with length 0. With length 1 the assertion must
        // fire, and its text is matched against what the dying process prints.
        EXPECT_DEATH(make()->SetSpecParam(0, nullptr, 1, 0), "pParam != nullptr");
    };
    (check(makers), ...);
}

} // namespace

TEST(EmptyBuffers, AsParameters) {
    expectSameParameters(
        maker(createPRNGCtx, rngId(alg::HASH_DRBG, alg::SHA256)),
        maker(createPRNGCtx, rngId(alg::HMAC_DRBG, alg::GOST34311)),
        maker(createPRNGCtx, rngId(alg::DSTU4145_RNG, alg::GOST28147)),
        maker(createKDFCtx, kdfId(alg::KDF1, alg::DSTU7564_256)),
        maker(createKDFCtx, kdfId(alg::PBKDF1, alg::GOST34311)),
        maker(createKDFCtx, kdfId(alg::PBKDF2, alg::SHA256)),
        maker(createKDFCtx, kdfId(alg::PBKDF_PFX, alg::SHA256)),
        maker(createKDFCtx, kdfId(alg::PBKDF_UA_PFX, alg::GOST34311)),
        maker(createPBESCtx, pbesId(alg::GOST28147, alg::GOST34311)),
        maker(createPBKeyedDigestCtx, pbmacId(alg::PBKDF2, alg::GOST34311)),
        maker(createMEMCtx, encodingId(alg::EMSA2, alg::SHA256)),
        maker(createMEMCtx, encodingId(alg::EMSR1, alg::DSTU7564_256)),
        maker(createMEMCtx, encodingId(alg::OAEP, alg::GOST34311)),
        maker(createMEMCtx, encodingId(alg::EME1, 0)),
        maker(createDigitalSignatureCtx, signatureId(alg::ECDSA, curves::FIPS186_FP), 256),
        maker(createDigitalSignatureCtx, signatureId(alg::RSA1S, 0), 1024),
        maker(createKASCtx, agreementId(alg::ECKAS_DH2, curves::FIPS186_FP), 256),
        maker(createKASCtx, agreementId(alg::XDH, curves::RFC7748), 255),
        maker(createAimedEncryptionCtx, encryptionId(alg::DSTU9041_SET1, alg::DSTU7624_256_256), 256),
        maker(createAimedEncryptionCtx, encryptionId(alg::RSAE, 0), 1024));

    // Fits the three-argument factory to the two that maker passes. A lambda does not take part in
    // deducing Object from a function pointer, so the next line names ISymCipher explicitly.
    const auto cipher = [](unsigned algId, ISymCipher** out) { return createSymCipherCtx(algId, 0, out); };
    expectSameParameters(maker<ISymCipher>(cipher, aeadId(alg::CHACHA20, mode::CHACHA20_POLY1305)));
    Handle<IDSPublicKey> eddsa;
    // The signer is a temporary and goes away after this statement, while the public key stays in
    // its own handle.
    ASSERT_EQ(maker(createDigitalSignatureCtx, signatureId(alg::EDDSA, curves::RFC8032), 255)()->GetPublicKey(
                  eddsa.out()),
              Ok);
    // Unlike above, both calls go to the same object.
    for (unsigned n = 0; n < 4; ++n)
        expectSame([&](void* p) { return eddsa->SetSpecParam(n, p, 0, 0); });

    const auto gost = maker(createHashCtx, hashId(alg::GOST34311))();
    for (unsigned n = 0; n < gost->GetSpecParamCount(); ++n)
        expectSame([&](void* p) {
            // With room for 0 bytes nothing can be written to p. The reported length goes into the
            // result as a vector of that size, so differing lengths fail the comparison too.
            std::size_t len = 0;
            unsigned flags = 0;
            const int code = gost->GetSpecParam(n, p, len, flags);
            return std::pair(code, Bytes(len));
        });
}

TEST(EmptyBuffers, AsSecretsAndKeys) {
    const Bytes salt(16, 7);
    const std::uint32_t count = 1000, size = 32;
    for (const unsigned derivation : {alg::KDF1, alg::KDF2, alg::KDF3, alg::MGF1, alg::PBKDF1, alg::PBKDF2,
                                      alg::PBKDF_PFX, alg::PBKDF_UA_PFX}) {
        SCOPED_TRACE(derivation);
        const unsigned hash = derivation == alg::PBKDF_UA_PFX ? alg::GOST34311 : alg::SHA256;
        const auto kdf = maker(createKDFCtx, kdfId(derivation, hash))();
        // Number of the salt parameter, with the iteration count right after it: 1 and 2 for
        // PBKDF_PFX, 2 and 3 for the rest. The codes of the two calls below are not checked.
        const unsigned first = derivation == alg::PBKDF_PFX ? 1 : 2;
        kdf->SetSpecParam(first, salt.data(), salt.size(), 0);
        kdf->SetSpecParam(first + 1, &count, sizeof count, 0);
        // The derived key is compared along with the code, so an empty secret must give the same
        // 20 bytes either way.
        expectSame([&](void* p) {
            Bytes key(20);
            const int code = kdf->DeriveKey(p, 0, key.data(), key.size());
            return std::pair(code, key);
        });
        // Goes by the numeric order of the ids, so a new derivation falls on one side or the other
        // by its value.
        if (derivation >= alg::PBKDF2) // the others tell a null key by a code of its own
            expectSame([&](void* p) { return kdf->DeriveKey("key", 3, p, 0); });
    }

    const auto pbes = maker(createPBESCtx, pbesId(alg::AES_256, alg::SHA256))();
    // Parameters come first, then the password, then Init, so that Process below meets an object
    // that is ready to work.
    ASSERT_EQ(pbes->SetSpecParam(4, salt.data(), salt.size(), 0), Ok);
    ASSERT_EQ(pbes->SetSpecParam(5, &count, sizeof count, 0), Ok);
    ASSERT_EQ(pbes->SetSpecParam(6, &size, sizeof size, 0), Ok);
    ASSERT_EQ(pbes->SetPassword("word", 4, true), Ok);
    ASSERT_EQ(pbes->Init(salt.data(), salt.size()), Ok);
    expectSame([&](void* p) { return pbes->Process(p, p, 0); });

    // Init must succeed first, so that the comparison is about the empty request and not about a
    // generator that is not ready.
    const auto drbg = maker(createPRNGCtx, rngId(alg::HASH_DRBG, alg::SHA256))();
    ASSERT_EQ(drbg->Init(), Ok);
    expectSame([&](void* p) { return drbg->GetBuf(p, 0); });
    EXPECT_DEATH(drbg->GetBuf(nullptr, 1), "pBuffer != nullptr");
}

TEST(EmptyBuffers, AsMessages) {
    const struct {
        unsigned method, hash, mode;
        std::size_t bits;
        int salt; ///< parameter that Encode needs
    } rows[] = {
        {alg::EMSA1, alg::SHA256, 0, 2048, -1},
        {alg::EMSA2, alg::SHA256, 0, 2048, -1},
        {alg::EMSA3, alg::SHA256, 0, 2048, -1},
        {alg::EMSA4, alg::SHA256, 0, 2048, 1},
        {alg::EMSR1, alg::SHA256, 0, 2048, -1},
        {alg::EMSR3, alg::SHA256, 0, 2048, 1},
        {alg::EME1, 0, 0, 2048, 0},
        {alg::OAEP, alg::SHA256, 0, 2048, 1},
        {alg::DSTU9041_ENCODING, alg::DSTU7564_256, mode::DSTU9041_256, 256, -1},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(row.method);
        const auto encoding = maker(createMEMCtx, encodingId(row.method, row.hash, row.mode))();
        // A row's salt is a parameter number, not a length: -1 sets nothing, parameter 0 gets 253
        // bytes and parameter 1 gets 32.
        const Bytes salt(row.salt == 0 ? 253 : 32, 7);
        if (row.salt >= 0) {
            ASSERT_EQ(encoding->SetSpecParam(unsigned(row.salt), salt.data(), salt.size(), 0), Ok);
        }
        Bytes encoded(row.bits / 8);
        std::size_t len;
        // The assignment yields len itself, so the argument passes the capacity in and takes the
        // written size back. The later calls use the same form to reset len each time.
        ASSERT_EQ(encoding->Encode("", 0, row.bits, encoded.data(), len = encoded.size()), Ok);
        if (row.method > alg::EMSA4) // the others tell a null message by a code of its own
            expectSame([&](void* p) {
                // A buffer of its own for each call, so that leftovers of one cannot hide a
                // difference in the other.
                Bytes again(row.bits / 8);
                const int code = encoding->Encode(p, 0, row.bits, again.data(), len = again.size());
                return std::pair(code, again);
            });
        // The encoding was made from "" and must also verify against a null message. len is what
        // the last Encode left.
        EXPECT_EQ(encoding->Verify(nullptr, 0, encoded.data(), len, row.bits), Ok);
        expectSame([&](void* p) { return encoding->Verify("message", 7, p, 0, row.bits); });
        // Source and destination are both empty here, so p serves as both.
        expectSame([&](void* p) { return encoding->Decode(p, 0, row.bits, p, len = 0); });
        if (row.method != alg::DSTU9041_ENCODING) // which writes as much for 0 bits
            expectSame([&](void* p) { return encoding->Encode("", 0, 0, p, len = 0); });
        expectSame([&](void* p) { return encoding->EncodeFinish(0, p, len = 0); });
        // What is written has a size of its own, whatever len says.
        EXPECT_DEATH(encoding->Encode("", 0, row.bits, nullptr, len = 0), "pDst != nullptr");
        if (row.method > alg::EMSA4 && row.method != alg::EMSR3) {
            // The source is a full encoding this time, so a null destination is no longer an empty
            // buffer to pass over, even with len = 0.
            EXPECT_DEATH(encoding->Decode(encoded.data(), encoded.size(), row.bits, nullptr, len = 0),
                         "pDst != nullptr");
        }
    }
}
