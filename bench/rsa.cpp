/*
 * Times RSA signing, verifying and key generation at sizes from 1024 to 16384 bits and for several
 * parallel types. registered binds size, type and operation to rsa, which prepares generator, key,
 * signature and verifier and then loops over the chosen operation. makeKey keeps the private
 * numbers between benchmarks.
 */
#include <benchmark/benchmark.h>
#include <map>
#include <string>
#include <vector>

#include <velkor/velkor.h>

using namespace velkor;

namespace {

/// Gives the key its numbers, which are searched once for each size.
int makeKey(IDSPrivateKey& key) {
    // Lives as long as the program and is indexed by size alone, so keys of different parallel
    // types share their numbers.
    static std::map<std::size_t, std::vector<unsigned char>> made;
    std::vector<unsigned char>& saved = made[key.GetBitSize()];
    if (!saved.empty())
        return key.Load(saved.data(), saved.size(), true, 1);
    // For 1024 bits this is 7 * 128 + 4 = 900 bytes of room; the resize below cuts it to the
    // length Save reports in len.
    std::size_t len = 7 * key.GetBitSize() / 8 + 4;
    saved.resize(len);
    int code = key.Generate();
    if (code == Ok)
        code = key.Save(saved.data(), len, 1);
    saved.resize(len);
    return code;
}

/// type: the parallel type; e is 65537.
void rsa(benchmark::State& state, std::size_t bits, unsigned type, const std::string& what) {
    IRNG* rng = nullptr;
    IDSPrivateKey* key = nullptr;
    if (createPRNGCtx(rngId(alg::HASH_DRBG, alg::SHA256), &rng) != Ok || rng->Init() != Ok ||
        createDigitalSignatureCtx(signatureId(alg::RSA1S, 0), rng, bits, false, type, &key) != Ok)
        return state.SkipWithError("no such key");
    // These bytes read as 65537 in either byte order. The exponent is set before makeKey, because
    // generation depends on it.
    const unsigned char exponent[] = {1, 0, 1};
    key->SetSpecParam(0, exponent, sizeof exponent, 0);
    // One byte shorter than the modulus, 127 bytes for 1024 bits, so that as a number it stays
    // below it.
    const std::string message(bits / 8 - 1, 'a');
    ISignature* signature = nullptr;
    IDSPublicKey* verifier = nullptr;
    // The order matters: the key needs its numbers before the public key and the signature, and
    // verifying needs a signature already made.
    if (makeKey(*key) != Ok || key->GeneratePublicKey(&verifier) != Ok ||
        key->CreateSignature(&signature) != Ok || key->Sign(message.data(), message.size(), *signature) != Ok)
        return state.SkipWithError("no key");
    for (auto _ : state)
        if ((what == "sign"     ? key->Sign(message.data(), message.size(), *signature)
             : what == "verify" ? verifier->Verify(message.data(), message.size(), *signature)
                                : key->Generate()) != Ok)
            state.SkipWithError("failed");
    signature->Destroy();
    verifier->Destroy();
    key->Destroy();
    rng->Destroy();
}

const bool registered = [] {
    const auto add = [](std::size_t bits, unsigned type, const std::string& what) {
        // Type 0 gives RSA-2048/sign, type 2 gives RSA-2048-type-2/sign.
        const std::string suffix = type == 0 ? "/" : "-type-" + std::to_string(type) + "/";
        return benchmark::RegisterBenchmark(("RSA-" + std::to_string(bits) + suffix + what).c_str(), rsa,
                                            bits, type, what);
    };
    for (const std::size_t bits : {1024, 2048, 3072, 4096}) {
        for (const unsigned type : {0, 2})
            for (const std::string what : {"sign", "verify"})
                add(bits, type, what);
        // How long a search for primes takes is chance: one run is the mean of many.
        for (const unsigned type : {0, 1, 2, 3})
            add(bits, type, "generate")->Iterations(bits > 2048 ? 30 : 100);
    }
    // Signing only, yet the first benchmark to run at each size still searches for primes in its
    // preparation.
    for (const std::size_t bits : {8192, 16384})
        for (const unsigned type : {0, 2, 3})
            add(bits, type, "sign");
    return true;
}();

} // namespace
