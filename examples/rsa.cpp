// Signs a message with RSA-PSS and encrypts one with RSA-OAEP, each with a key of its own.

#include <cstdio>
#include <string>
#include <vector>

#include <velkor/velkor.h>

#include "must.h"

using namespace velkor;

namespace {

using Bytes = std::vector<unsigned char>;
constexpr std::size_t bits = 2048, size = bits / 8;

IRNG* rng = nullptr;

/// An encoding over SHA-256 whose salt or seed is new.
IMEM* makeEncoding(unsigned method) {
    IMEM* encoding = nullptr;
    must(createMEMCtx(encodingId(method, alg::SHA256), &encoding), "createMEMCtx");
    unsigned char random[32];
    must(rng->GetBuf(random, sizeof random), "GetBuf");
    must(encoding->SetSpecParam(1, random, sizeof random, 0), "SetSpecParam");
    return encoding;
}

/// A private key with the public exponent 65537.
template <class Key>
Key* generate(int (*factory)(unsigned, IRNG*, std::size_t, bool, unsigned, Key**), unsigned algId) {
    Key* key = nullptr;
    must(factory(algId, rng, bits, false, 1, &key), "factory");
    const unsigned char exponent[] = {1, 0, 1, 0};
    must(key->SetSpecParam(0, exponent, sizeof exponent, 1), "SetSpecParam");
    must(key->Generate(), "Generate");
    return key;
}

/// What a signer sends: the public key and the signature.
void sign(const std::string& message, Bytes& publicBytes, Bytes& signatureBytes) {
    IDSPrivateKey* key = generate(createDigitalSignatureCtxRSA1S, signatureId(alg::RSA1S, 0));
    IDSPublicKey* publicKey = nullptr;
    must(key->GeneratePublicKey(&publicKey), "GeneratePublicKey");
    std::size_t len = publicBytes.size();
    must(publicKey->Save(publicBytes.data(), len), "Save");

    IMEM* pss = makeEncoding(alg::EMSA4);
    Bytes encoded(size);
    must(pss->Encode(message.data(), message.size(), bits, encoded.data(), len), "Encode");
    ISignature* signature = nullptr;
    must(key->CreateSignature(&signature), "CreateSignature");
    must(key->Sign(encoded.data(), len, *signature), "Sign");
    len = signatureBytes.size();
    must(signature->Save(signatureBytes.data(), len, 6), "Save"); // little-endian; 5 is the form of PKCS #1

    signature->Destroy();
    pss->Destroy();
    publicKey->Destroy();
    key->Destroy();
}

/// The public operation opens the signature, and the encoding judges what comes out.
int verify(const std::string& message, const Bytes& publicBytes, const Bytes& signatureBytes) {
    IEPrivateKey* empty = nullptr;
    must(createAimedEncryptionCtxRSA(encryptionId(alg::RSAE, 0), rng, bits, false, 0, &empty), "factory");
    IEPublicKey* publicKey = nullptr;
    must(empty->GetPublicKey(&publicKey), "GetPublicKey");
    must(publicKey->Load(publicBytes.data(), publicBytes.size()), "Load");
    Bytes encoded(size);
    std::size_t len = encoded.size();
    // This refuses a number that is not below the modulus, which anybody can send.
    int code = publicKey->Encrypt(signatureBytes.data(), signatureBytes.size(), encoded.data(), len);
    IMEM* pss = makeEncoding(alg::EMSA4);
    if (code == Ok)
        code = pss->Verify(message.data(), message.size(), encoded.data(), len, bits);

    pss->Destroy();
    publicKey->Destroy();
    empty->Destroy();
    return code;
}

void encrypt(const std::string& message) {
    IEPrivateKey* key = generate(createAimedEncryptionCtxRSA, encryptionId(alg::RSAE, 0));
    IEPublicKey* publicKey = nullptr;
    must(key->GeneratePublicKey(&publicKey), "GeneratePublicKey");

    IMEM* oaep = makeEncoding(alg::OAEP);
    Bytes encoded(size), ciphertext(size), opened(size);
    std::size_t len = 0;
    must(oaep->Encode(message.data(), message.size(), bits, encoded.data(), len), "Encode");
    std::size_t ciphertextLen = ciphertext.size();
    must(publicKey->Encrypt(encoded.data(), len, ciphertext.data(), ciphertextLen), "Encrypt");

    len = encoded.size();
    must(key->Decrypt(ciphertext.data(), ciphertextLen, encoded.data(), len), "Decrypt");
    const int code = oaep->Decode(encoded.data(), len, bits, opened.data(), len);
    must(code == ErrOutOfRange ? Ok : code, "Decode"); // -20 is an empty message
    std::printf("decrypted: %.*s\n", int(len), reinterpret_cast<const char*>(opened.data()));

    oaep->Destroy();
    publicKey->Destroy();
    key->Destroy();
}

} // namespace

int main() {
    must(createPRNGCtx(rngId(alg::HASH_DRBG, alg::SHA256), &rng), "createPRNGCtx");
    must(rng->Init(), "Init");

    std::string message = "hello"; // which has an address even if it is empty, as PSS wants it
    Bytes publicBytes(2 * size), signatureBytes(size);
    sign(message, publicBytes, signatureBytes);
    must(verify(message, publicBytes, signatureBytes), "verify");
    encrypt(message);
    std::printf("forged signature: %d\n", verify(message, publicBytes, Bytes(size, 0xff)));
    message += '!';
    std::printf("another message: %d\n", verify(message, publicBytes, signatureBytes));

    rng->Destroy();
}
