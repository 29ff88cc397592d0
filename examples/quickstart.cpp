// Signs a message with DSTU 4145 on the 257-bit curve and verifies the signature.

#include <cstdio>
#include <cstring>

#include <velkor/velkor.h>

#include "must.h"

using namespace velkor;

int main() {
    const char message[] = "To be signed";

    IHash* hash = nullptr;
    must(createHashCtx(hashId(alg::DSTU7564_256), &hash), "createHashCtx");
    unsigned char digest[32];
    must(hash->Init(), "Init");
    // strlen leaves out the terminating zero, so 12 bytes are hashed.
    must(hash->Update(message, std::strlen(message)), "Update");
    must(hash->Finish(), "Finish");
    must(hash->GetDigest(digest, sizeof digest), "GetDigest");

    IRNG* rng = nullptr;
    must(createPRNGCtx(rngId(alg::HASH_DRBG, alg::SHA256), &rng), "createPRNGCtx");
    must(rng->Init(), "Init");

    IDSPrivateKey* key = nullptr;
    // The key keeps needing the generator, for its own number and for the fresh one in each
    // signature, so rng is destroyed after it.
    must(createDigitalSignatureCtx(signatureId(alg::DSTU4145, curves::DSTU4145), rng, 257, true, 0, &key),
         "createDigitalSignatureCtx");
    must(key->Generate(), "Generate");

    ISignature* signature = nullptr;
    must(key->CreateSignature(&signature), "CreateSignature");
    // Signs the digest, not the text, so a verifier has to hash the message with the same
    // function.
    must(key->Sign(digest, sizeof digest, *signature), "Sign");

    IDSPublicKey* publicKey = nullptr;
    must(key->GeneratePublicKey(&publicKey), "GeneratePublicKey");
    must(publicKey->Verify(digest, sizeof digest, *signature), "Verify");
    std::printf("\"%s\": the signature is valid\n", message);

    // Flipping one bit stands for a changed message. Verify is expected to fail here, so its code
    // is printed; must would end the program.
    digest[0] ^= 1;
    std::printf("another message: %d\n", publicKey->Verify(digest, sizeof digest, *signature));

    publicKey->Destroy();
    signature->Destroy();
    key->Destroy();
    rng->Destroy();
    hash->Destroy();
}
