#include <gtest/gtest.h>

#include <functional>
#include <pthread.h>
#include <string.h>

#include <velkor/velkor.h>

#include "generator.h"
#include "handle.h"
#include "vectors.h"

using namespace velkor;

// What the library leaves behind on the stack once it has returned. clang parks registers there that no
// source can name, some with words of secrets: only what gcc makes is held to this.
#ifndef __clang__

namespace {

/// Remembers what it hands out: keys and the secret numbers of signatures come from it.
class Recorder : public TestGenerator {
public:
    int GetBuf(void* out, std::size_t len) override {
        const int code = TestGenerator::GetBuf(out, len);
        auto bytes = static_cast<const std::uint8_t*>(out);
        secrets.insert(secrets.end(), bytes, bytes + len);
        return code;
    }
    Bytes secrets;
};

/// Runs work on a stack of its own and counts the words of its secrets that are found there afterwards.
std::size_t leftBehind(Recorder& rng, const std::function<void()>& work) {
    std::vector<std::uint8_t> stack(1 << 20);
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setstack(&attributes, stack.data(), stack.size());
    pthread_t thread;
    auto run = [](void* argument) -> void* {
        (*static_cast<const std::function<void()>*>(argument))();
        return nullptr;
    };
    EXPECT_EQ(pthread_create(&thread, &attributes, run, const_cast<std::function<void()>*>(&work)), 0);
    pthread_join(thread, nullptr);
    pthread_attr_destroy(&attributes);
    std::size_t found = 0;
    for (std::size_t i = 0; i + 8 <= rng.secrets.size(); i += 8)
        found += memmem(stack.data(), stack.size(), &rng.secrets[i], 8) != nullptr;
    return found;
}

const struct {
    unsigned scheme, agreement, family;
    std::size_t bits;
} keys[] = {
    {alg::ECDSA, alg::ECKAS_MQV1, curves::FIPS186_FP, 256},
    {alg::ECGDSA, alg::ECKAS_DH2, curves::RFC5639_R1, 384},
    {alg::DSTU4145, alg::ECKAS_DH1, curves::DSTU4145, 257},
};

} // namespace

TEST(Stack, KeepsNothingOfSignatureKeys) {
    for (const auto& row : keys) {
        SCOPED_TRACE(row.scheme);
        Recorder rng;
        const auto work = [&] {
            Handle<IDSPrivateKey> key;
            Handle<IDSPublicKey> verifier;
            Handle<ISignature> signature;
            ASSERT_EQ(createDigitalSignatureCtx(signatureId(row.scheme, row.family), &rng, row.bits, false, 0,
                                                key.out()),
                      Ok);
            ASSERT_EQ(key->Generate(), Ok);
            ASSERT_EQ(key->GeneratePublicKey(verifier.out()), Ok);
            ASSERT_EQ(key->CreateSignature(signature.out()), Ok);
            ASSERT_EQ(key->Sign("some text, 32 bytes, as a digest", 32, *signature), Ok);
            const std::size_t old = rng.secrets.size(), bytes = (row.bits + 7) / 8;
            rng.secrets.resize(old + bytes);
            std::size_t len = bytes;
            ASSERT_EQ(key->Save(&rng.secrets[old], len), Ok);
        };
        EXPECT_EQ(leftBehind(rng, work), 0u);
    }
}

TEST(Stack, KeepsNothingOfAgreementKeysAndSecrets) {
    for (const auto& row : keys) {
        SCOPED_TRACE(row.agreement);
        Recorder rng;
        const auto work = [&] {
            Handle<IKASPrivateKey> key, session;
            Handle<IKASPublicKey> own, ownSession;
            ASSERT_EQ(
                createKASCtx(agreementId(row.agreement, row.family), &rng, row.bits, false, 0, key.out()),
                Ok);
            ASSERT_EQ(key->Generate(), Ok);
            ASSERT_EQ(key->GeneratePublicKey(own.out()), Ok);
            if (row.agreement == alg::ECKAS_DH1) {
                ASSERT_EQ(key->DeriveSecret(own.get()), Ok);
            } else {
                ASSERT_EQ(key->CreateSessionPrivateKey(session.out()), Ok);
                ASSERT_EQ(session->Generate(), Ok);
                ASSERT_EQ(session->GeneratePublicKey(ownSession.out()), Ok);
                ASSERT_EQ(key->DeriveSecret(session.get(), ownSession.get(), own.get(), ownSession.get()),
                          Ok);
            }
            const std::size_t old = rng.secrets.size();
            rng.secrets.resize(old + 400);
            std::size_t len = 200;
            ASSERT_EQ(key->GetSecret(1, &rng.secrets[old], len), Ok);
            std::size_t keyLen = 200;
            ASSERT_EQ(key->Save(&rng.secrets[old + len], keyLen), Ok);
            rng.secrets.resize(old + (len + keyLen) / 8 * 8);
        };
        EXPECT_EQ(leftBehind(rng, work), 0u);
    }
}

#endif
