/*
 * Times random generators by the bytes they deliver per call. Each BENCHMARK_CAPTURE binds an
 * algorithm and a length to draw, which creates and seeds the generator before the loop.
 */
#include <benchmark/benchmark.h>
#include <vector>

#include <velkor/velkor.h>

using namespace velkor;

static void draw(benchmark::State& state, unsigned algId, std::size_t size) {
    IRNG* object = nullptr;
    // Init is reached only if creation succeeded, so object is not used after a failed call.
    if (createPRNGCtx(algId, &object) != Ok || object->Init() != Ok)
        return state.SkipWithError("no such generator");
    std::vector<unsigned char> out(size);
    for (auto _ : state)
        object->GetBuf(out.data(), size);
    state.SetBytesProcessed(std::int64_t(state.iterations() * size));
    object->Destroy();
}

// 32 bytes are one SHA-256 output; the 16384 below are 512 of them.
BENCHMARK_CAPTURE(draw, hash32, rngId(alg::HASH_DRBG, alg::SHA256), 32)->Name("Hash_DRBG-SHA-256/32");
BENCHMARK_CAPTURE(draw, hash, rngId(alg::HASH_DRBG, alg::SHA256), 16384)->Name("Hash_DRBG-SHA-256/16384");
BENCHMARK_CAPTURE(draw, hmac32, rngId(alg::HMAC_DRBG, alg::SHA256), 32)->Name("HMAC_DRBG-SHA-256/32");
BENCHMARK_CAPTURE(draw, chain32, rngId(alg::HASH_CHAIN_RNG, alg::GOST34311), 32)
    ->Name("HashChain-GOST34311/32");
BENCHMARK_CAPTURE(draw, cipher32, rngId(alg::DSTU4145_RNG, alg::AES_256), 32)->Name("DSTU4145-AES-256/32");
