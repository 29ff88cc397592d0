/*
 * Times the derivation of a shared secret by Diffie-Hellman, MQV and XDH over several curve
 * families. The initializer of registered runs before main and enters each pairing of curve and
 * scheme with the benchmark library, which later calls agree with the stored arguments. agree
 * makes its keys before the timed loop, so DeriveSecret alone is measured.
 */
#include <benchmark/benchmark.h>
#include <string>

#include <velkor/velkor.h>

using namespace velkor;

namespace {

/// Derives a secret with a public key that was loaded before.
void agree(benchmark::State& state, unsigned scheme, unsigned family, std::size_t bits) {
    IRNG* rng = nullptr;
    IKASPrivateKey *key = nullptr, *session = nullptr;
    IKASPublicKey *peer = nullptr, *peerSession = nullptr;
    createPRNGCtx(rngId(alg::HASH_DRBG, alg::SHA256), &rng);
    rng->Init();
    if (createKASCtx(agreementId(scheme, family), rng, bits, false, 0, &key) != Ok)
        return state.SkipWithError("no such key");
    key->Generate();
    key->GeneratePublicKey(&peer);
    // Whether session is null from here on decides which form of DeriveSecret is timed and what
    // gets destroyed at the end.
    if (key->CreateSessionPrivateKey(&session) == Ok) {
        session->Generate();
        session->GeneratePublicKey(&peerSession);
    }
    // One key pair plays both sides: the peer's public keys are the ones computed from key and
    // session themselves.
    for (auto _ : state)
        if ((session ? key->DeriveSecret(session, peerSession, peer, peerSession)
                     : key->DeriveSecret(peer)) != Ok)
            state.SkipWithError("failed");
    if (session) {
        peerSession->Destroy();
        session->Destroy();
    }
    // The generator goes last, because the keys were created with a pointer to it.
    peer->Destroy();
    key->Destroy();
    rng->Destroy();
}

const bool registered = [] {
    const struct {
        const char* name;
        unsigned family;
        std::initializer_list<std::size_t> sizes;
    } families[] = {
        {"DSTU4145-", curves::DSTU4145, {163, 167, 173, 179, 191, 233, 257, 307, 367, 431}},
        {"P-", curves::FIPS186_FP, {192, 224, 256, 384, 521}},
        {"B-", curves::FIPS186_F2M, {163, 233, 283, 409, 571}},
        {"BrainpoolR-", curves::RFC5639_R1, {256, 384, 512}},
        {"BrainpoolT-", curves::RFC5639_T1, {256, 384, 512}},
    };
    // Name and size are joined, so "P-" and 256 give P-256/agree and P-256/mqv. The table holds 26
    // curves, which makes 52 benchmarks.
    for (const auto& family : families)
        for (std::size_t bits : family.sizes) {
            const std::string name = family.name + std::to_string(bits);
            benchmark::RegisterBenchmark((name + "/agree").c_str(), agree, alg::ECKAS_DH1, family.family,
                                         bits);
            benchmark::RegisterBenchmark((name + "/mqv").c_str(), agree, alg::ECKAS_MQV1, family.family,
                                         bits);
        }
    benchmark::RegisterBenchmark("X25519", agree, alg::XDH, curves::RFC7748, 255);
    benchmark::RegisterBenchmark("X448", agree, alg::XDH, curves::RFC7748, 448);
    return true;
}();

} // namespace
