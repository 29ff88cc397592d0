/*
 * Times nine hash functions on messages of 64 and 16384 bytes. registered enters each pairing, and
 * hash takes a single object through Init, Update, Finish and GetDigest in each pass, so creating
 * the object is not counted but starting and finishing a digest is.
 */
#include <benchmark/benchmark.h>
#include <vector>

#include <velkor/velkor.h>

using namespace velkor;

static void hash(benchmark::State& state, unsigned kind, std::size_t size) {
    IHash* object = nullptr;
    if (createHashCtx(hashId(kind), &object) != Ok)
        return state.SkipWithError("no such hash");
    const std::vector<unsigned char> message(size);
    // 64 bytes are 512 bits, the longest fixed digest length in the table below.
    unsigned char digest[64];
    for (auto _ : state) {
        object->Init();
        object->Update(message.data(), size);
        object->Finish();
        object->GetDigest(digest, sizeof digest);
    }
    state.SetBytesProcessed(std::int64_t(state.iterations() * size));
    object->Destroy();
}

static const bool registered = [] {
    const std::pair<const char*, unsigned> kinds[] = {
        {"SHA-1", alg::SHA1},
        {"SHA-256", alg::SHA256},
        {"SHA-512", alg::SHA512},
        {"SHA3-256", alg::SHA3_256},
        {"SHA3-512", alg::SHA3_512},
        {"SHAKE128", alg::SHAKE128},
        {"DSTU7564-256", alg::DSTU7564_256},
        {"DSTU7564-512", alg::DSTU7564_512},
        {"GOST34311", alg::GOST34311},
    };
    for (const auto& [name, kind] : kinds)
        for (std::size_t size : {64, 16384})
            benchmark::RegisterBenchmark((std::string(name) + "/" + std::to_string(size)).c_str(), hash, kind,
                                         size);
    return true;
}();
