/*
 * Times encryption with block, stream and authenticated ciphers on messages of 64 and 16384 bytes.
 * registered enters each pairing of cipher and size, and encrypt handles one whole message in each
 * timed pass. The key is set once outside the loop while Init is inside it, so the short message
 * shows the cost of starting and the long one the throughput.
 */
#include <benchmark/benchmark.h>
#include <vector>

#include <velkor/velkor.h>

using namespace velkor;

static void encrypt(benchmark::State& state, unsigned algId, std::size_t size) {
    ISymCipher* object = nullptr;
    if (createSymCipherCtx(algId, 0, &object) != Ok)
        return state.SkipWithError("no such cipher");
    const std::vector<unsigned char> key(256, 1), iv(256, 2), message(size);
    // The 256 bytes beyond the message leave room for what a mode adds, such as padding or a tag.
    std::vector<unsigned char> out(size + 256);
    std::size_t bits, max, step, n;
    object->GetKeyBitLens(&bits, &max, &step);
    // Tries the longest key first, or 128 bits if the maximum is above 512, and goes down by step
    // until SetKey accepts. A maximum of 256 with a step of 64 would give 256, 192, 128.
    for (bits = max > 512 ? 128 : max; object->SetKey(key.data(), bits, true) != Ok; bits -= step)
        ;
    if (object->GetSpecParamCount() == 9) { // what CCM over DSTU 7624 needs
        const unsigned long width = 32;
        object->SetSpecParam(8, &width, sizeof width, 0);
    }
    // AES-GCM is told from the other GCM ciphers by its parameter count. It gets a 12-byte IV, the
    // length from which GCM forms its first counter block without hashing.
    const bool aesGcm = object->GetMode() == mode::GCM && object->GetSpecParamCount() == 5;
    for (auto _ : state) {
        if (object->Init(iv.data(), aesGcm ? 12 : object->GetIVSize()) != Ok)
            return state.SkipWithError("Init failed");
        object->FinalBytes(out.data(), n, message.data(), size);
    }
    state.SetBytesProcessed(std::int64_t(state.iterations() * size));
    object->Destroy();
}

static const bool registered = [] {
    const std::pair<const char*, unsigned> ciphers[] = {
        {"AES-128-CBC", cipherId(alg::AES_128, mode::CBC)},
        {"AES-128-CTR", cipherId(alg::AES_128, mode::CTR)},
        {"AES-128-GCM", aeadId(alg::AES_128, mode::GCM)},
        {"AES-256-GCM", aeadId(alg::AES_256, mode::GCM)},
        {"ChaCha20", cipherId(alg::CHACHA20, mode::STREAM)},
        {"ChaCha20-Poly1305", aeadId(alg::CHACHA20, mode::CHACHA20_POLY1305)},
        {"3DES-CBC", cipherId(alg::TRIPLE_DES, mode::CBC)},
        {"RC4", cipherId(alg::RC4, mode::STREAM)},
        {"RC2-CBC", cipherId(alg::RC2, mode::CBC)},
        {"RC5-32-CBC", cipherId(alg::RC5_32, mode::CBC)},
        {"GOST28147-ECB", cipherId(alg::GOST28147, mode::ECB)},
        {"GOST28147-CTR", cipherId(alg::GOST28147, mode::CTR)},
        {"GOST28147-CFB", cipherId(alg::GOST28147, mode::CFB)},
        {"DSTU7624-128-ECB", cipherId(alg::DSTU7624_128_128, mode::ECB)},
        {"DSTU7624-128-CBC", cipherId(alg::DSTU7624_128_128, mode::CBC)},
        {"DSTU7624-128-CTR", cipherId(alg::DSTU7624_128_128, mode::CTR)},
        {"DSTU7624-256-CTR", cipherId(alg::DSTU7624_256_256, mode::CTR)},
        {"DSTU7624-512-CTR", cipherId(alg::DSTU7624_512_512, mode::CTR)},
        {"DSTU7624-128-GCM", aeadId(alg::DSTU7624_128_128, mode::GCM)},
        {"DSTU7624-512-GCM", aeadId(alg::DSTU7624_512_512, mode::GCM)},
        {"DSTU7624-128-CCM", aeadId(alg::DSTU7624_128_128, mode::CCM)},
        {"DSTU8845-256", cipherId(alg::DSTU8845_256, mode::STREAM)},
    };
    // The 22 ciphers at two sizes make 44 benchmarks, named like RC4/64 and RC4/16384.
    for (const auto& [name, algId] : ciphers)
        for (std::size_t size : {64, 16384})
            benchmark::RegisterBenchmark((std::string(name) + "/" + std::to_string(size)).c_str(), encrypt,
                                         algId, size);
    return true;
}();
