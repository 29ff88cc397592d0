/*
 * Flips single bits of the modulus inside a finished 512-bit key and expects decryption and both
 * signers to refuse with ErrBadPrivateKey, leaving zeros as output. Once the bit is restored,
 * signing must work again.
 */
#include <gtest/gtest.h>

#include "generator.h"
#include "rsa/encryption.h"
#include "rsa/signature.h"

using namespace velkor;

// Memory that fails under a key must not give the key away.
TEST(RsaFaults, NoResultModuloAnotherNumber) {
    TestGenerator rng;
    RsaPrivateKey key(512);
    ASSERT_EQ(key.generate(&rng, 0), Ok);
    CRSADecryptor decryptor(0, nullptr, 0, key);
    TRSASigner<1> signer(0, nullptr, 0, key);
    TRSASigner<2> second(0, nullptr, 0, key);
    CIFSignature signature(512);
    const std::vector<unsigned char> message(60, 12);
    for (const std::size_t bit : {0, 1, 100, 500}) {
        // Bit 100 is bit 36 of limb 1. The decryptor and signers were built before the change, so
        // they have to notice it at the time of use.
        Limb& limb = const_cast<Limb&>(key.modulus()[bit / 64]);
        limb ^= Limb(1) << bit % 64;
        std::vector<unsigned char> out(64);
        std::size_t len = out.size();
        EXPECT_EQ(decryptor.Decrypt(message.data(), message.size(), out.data(), len), ErrBadPrivateKey);
        EXPECT_EQ(out, std::vector<unsigned char>(64));
        EXPECT_EQ(signer.Sign(message.data(), message.size(), signature), ErrBadPrivateKey);
        EXPECT_EQ(second.Sign(message.data(), message.size(), signature), ErrBadPrivateKey);
        EXPECT_TRUE(isZero(signature.m_s, signature.m_s.size()));
        limb ^= Limb(1) << bit % 64;
        EXPECT_EQ(signer.Sign(message.data(), message.size(), signature), Ok);
        // An empty signature again, or the zero check of the next round would meet this valid one.
        signature = CIFSignature(512);
    }
}
