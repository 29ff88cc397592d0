#include <benchmark/benchmark.h>
#include <vector>

#include <velkor/velkor.h>

using namespace velkor;

static void encrypt(benchmark::State& state, unsigned algId, std::size_t size) {
    ISymCipher* object = nullptr;
    if (createSymCipherCtx(algId, 0, &object) != Ok)
        return state.SkipWithError("no such cipher");
    const std::vector<unsigned char> key(256, 1), iv(256, 2), message(size);
    std::vector<unsigned char> out(size + 64);
    std::size_t bits, max, step, n;
    object->GetKeyBitLens(&bits, &max, &step);
    object->SetKey(key.data(), max > 512 ? 128 : max, true);
    for (auto _ : state) {
        if (object->Init(iv.data(), object->GetMode() == mode::GCM ? 12 : object->GetIVSize()) != Ok)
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
    };
    for (const auto& [name, algId] : ciphers)
        for (std::size_t size : {64, 16384})
            benchmark::RegisterBenchmark((std::string(name) + "/" + std::to_string(size)).c_str(), encrypt,
                                         algId, size);
    return true;
}();
