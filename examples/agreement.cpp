// Two parties agree on keys for AES-256 with X25519, one for each direction.

#include <cstdio>
#include <cstring>

#include <velkor/velkor.h>

#include "must.h"

using namespace velkor;

namespace {

struct Party {
    IKASPrivateKey* key = nullptr;
    unsigned char sent[32]; ///< the public key, as it goes over the line
    std::size_t sentLen = sizeof sent;
    unsigned char aesKeys[2][32]; ///< for what Alice sends and for what Bob sends

    explicit Party(IRNG* rng) {
        must(createKASCtx(agreementId(alg::XDH, curves::RFC7748), rng, 255, false, 0, &key), "createKASCtx");
        must(key->Generate(), "Generate");
        IKASPublicKey* own = nullptr;
        must(key->GeneratePublicKey(&own), "GeneratePublicKey");
        must(own->Save(sent, sentLen), "Save");
        own->Destroy();
    }
    ~Party() { key->Destroy(); }

    void agree(const Party& with) {
        IKASPublicKey* other = nullptr;
        must(key->GetPublicKey(&other), "GetPublicKey");
        must(other->Load(with.sent, with.sentLen), "Load");
        must(key->DeriveSecret(other), "DeriveSecret"); // refuses keys that give everybody the same secret
        other->Destroy();

        unsigned char secret[32];
        std::size_t len = sizeof secret;
        must(key->GetSecret(0, secret, len), "GetSecret");
        IKDF* kdf = nullptr;
        must(createKDFCtx(kdfId(alg::KDF2, alg::SHA256), &kdf), "createKDFCtx");
        must(kdf->DeriveKey(secret, len, aesKeys, sizeof aesKeys), "DeriveKey"); // both in one call
        kdf->Destroy();
    }
};

} // namespace

int main() {
    IRNG* rng = nullptr;
    must(createPRNGCtx(rngId(alg::HASH_DRBG, alg::SHA256), &rng), "createPRNGCtx");
    must(rng->Init(), "Init");
    {
        Party alice(rng), bob(rng);
        alice.agree(bob);
        bob.agree(alice);
        must(std::memcmp(alice.aesKeys, bob.aesKeys, sizeof alice.aesKeys), "the keys differ");
        std::printf("both have the same keys\n");
    }
    rng->Destroy();
}
