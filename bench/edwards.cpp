/*
 * Times signing and verifying with Ed25519 and Ed448, and encrypting and decrypting with DSTU
 * 9041. The flag first in registered selects the direction. Both benchmark functions carry out the
 * forward operation once before the loop, so that verifying and decrypting have a valid input, and
 * then time only the chosen direction.
 */
#include <benchmark/benchmark.h>

#include <velkor/velkor.h>

using namespace velkor;

// What belongs to Edwards curves: EdDSA and DSTU 9041.
namespace {

// The caller owns the generator and destroys it after the key that was created with it.
IRNG* makeGenerator() {
    IRNG* rng = nullptr;
    createPRNGCtx(rngId(alg::HASH_DRBG, alg::SHA256), &rng);
    rng->Init();
    return rng;
}

void eddsa(benchmark::State& state, std::size_t bits, bool sign) {
    IDSPrivateKey* key;
    IDSPublicKey* verifier;
    ISignature* signature;
    // Signer and verifier get the same value, and they get it before the first signature is made.
    const unsigned variant = bits == 255 ? 2 : 0;
    const unsigned char message[32] = {1, 2, 3};
    // No generator is passed: the key is loaded rather than generated, and EdDSA derives its
    // per-signature number from key and message.
    createDigitalSignatureCtxRFC8032(signatureId(alg::EDDSA, curves::RFC8032), nullptr, bits, true, 0, &key);
    key->Load(message, sizeof message);
    key->GeneratePublicKey(&verifier);
    key->SetSpecParam(1, &variant, sizeof variant, 0);
    verifier->SetSpecParam(1, &variant, sizeof variant, 0);
    key->CreateSignature(&signature);
    key->Sign(message, sizeof message, *signature);
    for (auto _ : state)
        if ((sign ? key->Sign(message, sizeof message, *signature)
                  : verifier->Verify(message, sizeof message, *signature)) != Ok)
            state.SkipWithError("failed");
    signature->Destroy();
    verifier->Destroy();
    key->Destroy();
}

void dstu9041(benchmark::State& state, std::size_t bits, bool encrypt) {
    IRNG* rng = makeGenerator();
    IEPrivateKey* key;
    IEPublicKey* receiver;
    // Sizes 256 and 384 take the first cipher, 512 and 768 the second.
    const unsigned wrap = bits < 512 ? alg::DSTU7624_256_256 : alg::DSTU7624_512_512;
    createAimedEncryptionCtxDSTU9041(encryptionId(alg::DSTU9041_SET1, wrap), rng, bits, true, 0, &key);
    key->Generate();
    key->GeneratePublicKey(&receiver);
    unsigned char text[256] = {}, ciphertext[512];
    std::size_t size = sizeof ciphertext;
    receiver->Encrypt(text, bits / 8, ciphertext, size);
    for (auto _ : state) {
        // The call overwrites len, so each pass sets it to the available room again. For
        // encryption the length of the first ciphertext is enough, as the plaintext length stays
        // the same.
        std::size_t len = encrypt ? size : sizeof text;
        if ((encrypt ? receiver->Encrypt(text, bits / 8, ciphertext, len)
                     : key->Decrypt(ciphertext, size, text, len)) != Ok)
            state.SkipWithError("failed");
    }
    receiver->Destroy();
    key->Destroy();
    rng->Destroy();
}

const bool registered = [] {
    for (const bool first : {true, false}) {
        benchmark::RegisterBenchmark(first ? "Ed25519/sign" : "Ed25519/verify", eddsa, 255, first);
        benchmark::RegisterBenchmark(first ? "Ed448/sign" : "Ed448/verify", eddsa, 448, first);
        for (const std::size_t bits : {256, 384, 512, 768})
            benchmark::RegisterBenchmark(
                ("DSTU9041-" + std::to_string(bits) + (first ? "/encrypt" : "/decrypt")).c_str(), dstu9041,
                bits, first);
    }
    return true;
}();

} // namespace
