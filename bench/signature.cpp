/*
 * Times signing, verifying and public key loading on prime and binary curves. registered enters
 * four operations for each curve; signature prepares a key pair, one signature and the saved
 * public key, then repeats the operation named by what. FastGenerator stands in for a real random
 * generator and must outlive the key that points to it.
 */
#include <benchmark/benchmark.h>
#include <random>
#include <string>

#include <velkor/velkor.h>

using namespace velkor;

namespace {

/// Costs next to nothing, so that the schemes alone are measured.
class FastGenerator : public IRNG {
public:
    int Init(const void*, std::size_t) override { return Ok; }
    int IsInit() override { return Ok; }
    // Frees nothing, since the object lives on the stack of signature.
    int Destroy() override { return Ok; }
    bool GetBit() override { return engine() & 1; }
    // Keeps the low eight bits of one engine step.
    unsigned char GetByte() override { return (unsigned char)engine(); }
    int GetBuf(void* out, std::size_t len) override {
        for (std::size_t i = 0; i < len; ++i)
            static_cast<unsigned char*>(out)[i] = GetByte();
        return Ok;
    }
    unsigned GetAlgId() const override { return 0; }
    std::size_t GetBlockSize() const override { return 0; }
    std::size_t GetKeySize() const override { return 0; }
    std::size_t GetSpecParamCount() const override { return 0; }
    int SetSpecParam(unsigned, const void*, std::size_t, unsigned) override { return Ok; }

private:
    // Default seeding gives each new object the same sequence, so runs draw equal numbers.
    std::minstd_rand engine;
};

/// sign; verify with a key that was read as a receiver reads it; load such a key; do both with a new one.
void signature(benchmark::State& state, unsigned algId, std::size_t bits, const std::string& what) {
    FastGenerator rng;
    IDSPrivateKey* key = nullptr;
    if (createDigitalSignatureCtx(algId, &rng, bits, true, 0, &key) != Ok)
        return state.SkipWithError("no such key");
    // The same 32 bytes are signed on all curves, whatever their size.
    const unsigned char digest[32] = {1, 2, 3};
    ISignature* value = nullptr;
    IDSPublicKey* verifier = nullptr;
    key->Generate();
    key->GeneratePublicKey(&verifier);
    key->CreateSignature(&value);
    key->Sign(digest, sizeof digest, *value);
    unsigned char saved[256];
    std::size_t len = sizeof saved;
    // len goes in as the room and comes back as the length written; the loop reads these bytes
    // again for load-key and verify-once.
    verifier->Save(saved, len);
    verifier->Load(saved, len);
    // sign sets neither flag, verify sets only verify, load-key sets only load, and verify-once
    // sets both.
    const bool load = what != "sign" && what != "verify", verify = what != "sign" && what != "load-key";
    // Within a pass loading comes before verifying, so verify-once pays for a freshly read key
    // each time.
    for (auto _ : state)
        if ((what == "sign" && key->Sign(digest, sizeof digest, *value) != Ok) ||
            (load && verifier->Load(saved, len) != Ok) ||
            (verify && verifier->Verify(digest, sizeof digest, *value) != Ok))
            state.SkipWithError("failed");
    value->Destroy();
    verifier->Destroy();
    key->Destroy();
}

const bool registered = [] {
    const struct {
        const char* name;
        unsigned scheme, family;
        std::initializer_list<std::size_t> sizes;
    } families[] = {
        {"DSTU4145-", alg::DSTU4145, curves::DSTU4145, {163, 167, 173, 179, 191, 233, 257, 307, 367, 431}},
        {"P-", alg::ECDSA, curves::FIPS186_FP, {192, 224, 256, 384, 521}},
        {"B-", alg::ECDSA, curves::FIPS186_F2M, {163, 233, 283, 409, 571}},
        {"BrainpoolR-", alg::ECDSA, curves::RFC5639_R1, {160, 192, 224, 256, 320, 384, 512}},
        {"BrainpoolT-", alg::ECDSA, curves::RFC5639_T1, {160, 192, 224, 256, 320, 384, 512}},
        {"Koblitz-", alg::ECDSA, curves::SEC2_KOBLITZ, {192, 224, 256}},
    };
    // 37 curves with four operations each make 148 benchmarks, named like P-256/verify-once.
    for (const auto& family : families)
        for (std::size_t bits : family.sizes)
            for (std::string what : {"sign", "verify", "load-key", "verify-once"})
                benchmark::RegisterBenchmark((family.name + std::to_string(bits) + '/' + what).c_str(),
                                             signature, signatureId(family.scheme, family.family), bits,
                                             what);
    return true;
}();

} // namespace
