/*
 * Times message authentication codes on messages of 64 and 16384 bytes. registered enters seven
 * algorithms at both sizes, and mac computes one complete tag in each pass with a single object.
 */
#include <benchmark/benchmark.h>
#include <vector>

#include <velkor/velkor.h>

using namespace velkor;

static void mac(benchmark::State& state, unsigned algId, std::size_t size) {
    IKeyedDigest* object = nullptr;
    if (createKeyedDigestCtx(algId, &object) != Ok)
        return state.SkipWithError("no such MAC");
    const std::vector<unsigned char> key(64, 1), message(size);
    unsigned char tag[64];
    std::size_t bits;
    // Takes the first length reported and passes null for the two values it does not need. The key
    // buffer of 64 bytes covers lengths up to 512 bits.
    object->GetKeyBitLens(&bits, nullptr, nullptr);
    object->SetKey(key.data(), bits);
    for (auto _ : state) {
        // Starts a new message under the key set before the loop, so the cost of SetKey stays out
        // of the result.
        object->Init();
        object->Update(message.data(), size);
        object->Finish();
        object->GetDigest(tag, sizeof tag);
    }
    state.SetBytesProcessed(std::int64_t(state.iterations() * size));
    object->Destroy();
}

static const bool registered = [] {
    const std::pair<const char*, unsigned> macs[] = {
        {"HMAC-SHA-256", macId(alg::SHA256, mode::HMAC)},
        {"HMAC-GOST34311", macId(alg::GOST34311, mode::HMAC)},
        {"KMAC-DSTU7564-256", macId(alg::DSTU7564_256, mode::KMAC)},
        {"MAC-DSTU7624-128", macId(alg::DSTU7624_128_128, mode::CBC_MAC)},
        {"GMAC-DSTU7624-128", macId(alg::DSTU7624_128_128, mode::GMAC)},
        {"MAC-GOST28147", macId(alg::GOST28147, mode::CBC_MAC)},
        {"Poly1305", macId(alg::POLY1305, mode::HMAC)},
    };
    for (const auto& [name, algId] : macs)
        for (std::size_t size : {64, 16384})
            benchmark::RegisterBenchmark((std::string(name) + "/" + std::to_string(size)).c_str(), mac, algId,
                                         size);
    return true;
}();
