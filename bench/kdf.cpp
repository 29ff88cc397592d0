/*
 * Times PBKDF2 with HMAC over SHA-256 and GOST 34.311, with the object and its parameters prepared
 * before the loop.
 */
#include <benchmark/benchmark.h>

#include <velkor/velkor.h>

using namespace velkor;

/// Items are iterations of the derivation.
static void pbkdf2(benchmark::State& state, unsigned hash) {
    IKDF* object = nullptr;
    if (createKDFCtx(kdfId(alg::PBKDF2, hash), &object) != Ok)
        return state.SkipWithError("no such derivation");
    const unsigned count = 10000;
    object->SetSpecParam(2, "salt", 4, 0);
    object->SetSpecParam(3, &count, sizeof count, 0);
    unsigned char key[32];
    for (auto _ : state)
        object->DeriveKey("password", 8, key, 20);
    // Three passes count as 30000 items. The 20 bytes asked for fit into one 32-byte hash output,
    // so the iterations run once per key.
    state.SetItemsProcessed(std::int64_t(state.iterations() * count));
    object->Destroy();
}

BENCHMARK_CAPTURE(pbkdf2, SHA256, alg::SHA256)->Name("PBKDF2-HMAC-SHA-256");
BENCHMARK_CAPTURE(pbkdf2, GOST34311, alg::GOST34311)->Name("PBKDF2-HMAC-GOST34311");
