// Encrypts the contents of a file under a password: PBKDF2 makes the key, AES-256-GCM encrypts and protects.

#include <cstdio>
#include <string>
#include <vector>

#include <velkor/velkor.h>

#include "must.h"

using namespace velkor;

namespace {

using Bytes = std::vector<unsigned char>;
// The salt starts at byte 0, the IV at 16 and the ciphertext at 28, with the tag last. That adds
// 44 bytes, so a 17-byte message is stored in 61.
constexpr std::size_t saltSize = 16, ivSize = 12, tagSize = 16;

/// AES-256-GCM under the key that password and salt give. encrypt: its direction.
ISymCipher* makeCipher(const std::string& password, const unsigned char* salt, bool encrypt) {
    IKDF* kdf = nullptr;
    must(createKDFCtx(kdfId(alg::PBKDF2, alg::SHA256), &kdf), "createKDFCtx");
    // The count is not stored with the file, so changing it makes files sealed earlier impossible
    // to open.
    const unsigned iterations = 600000; // what makes guessing slow
    must(kdf->SetSpecParam(2, salt, saltSize, 0), "SetSpecParam");
    must(kdf->SetSpecParam(3, &iterations, sizeof iterations, 0), "SetSpecParam");
    unsigned char key[32];
    must(kdf->DeriveKey(password.data(), password.size(), key, sizeof key), "DeriveKey");
    kdf->Destroy();

    ISymCipher* cipher = nullptr;
    must(createSymCipherCtx(aeadId(alg::AES_256, mode::GCM), 0, &cipher), "createSymCipherCtx");
    // SetKey counts in bits: 32 bytes are 256. The caller owns the cipher and still has to give it
    // the IV through Init.
    must(cipher->SetKey(key, 8 * sizeof key, encrypt), "SetKey");
    return cipher;
}

/// What to store: salt, IV, ciphertext and tag.
Bytes seal(const std::string& password, const Bytes& message) {
    Bytes file(saltSize + ivSize);
    IRNG* rng = nullptr;
    must(createPRNGCtx(rngId(alg::HASH_DRBG, alg::SHA256), &rng), "createPRNGCtx");
    must(rng->Init(), "Init");
    // One draw fills both salt and IV. They must be new for each file, since GCM must not use an
    // IV twice under the same key.
    must(rng->GetBuf(file.data(), file.size()), "GetBuf");
    rng->Destroy();

    // Resizing may move the buffer, so it comes before pointers into it are taken; salt and IV
    // keep their values.
    file.resize(file.size() + message.size() + tagSize);
    ISymCipher* cipher = makeCipher(password, file.data(), true);
    must(cipher->Init(file.data() + saltSize, ivSize), "Init");
    std::size_t len = 0;
    must(cipher->FinalBytes(file.data() + saltSize + ivSize, len, message.data(), message.size()),
         "FinalBytes");
    cipher->Destroy();
    // len covers ciphertext and tag, here 17 + 16 = 33.
    file.resize(saltSize + ivSize + len);
    return file;
}

/// -15 if the password is wrong or the file was changed.
int open(const std::string& password, const Bytes& file, Bytes& message) {
    // Also keeps the subtraction below from wrapping around. Exactly 44 bytes is an empty message.
    if (file.size() < saltSize + ivSize + tagSize)
        return ErrVerification;
    ISymCipher* cipher = makeCipher(password, file.data(), false);
    must(cipher->Init(file.data() + saltSize, ivSize), "Init");
    const std::size_t start = saltSize + ivSize;
    message.resize(file.size() - start);
    std::size_t len = 0;
    // The code is returned rather than given to must, because a wrong password is an ordinary
    // outcome.
    const int code = cipher->FinalBytes(message.data(), len, file.data() + start, file.size() - start);
    cipher->Destroy();
    // After a failure nothing that was decrypted without a valid tag reaches the caller.
    message.resize(code == Ok ? len : 0);
    return code;
}

} // namespace

int main() {
    const std::string text = "To be kept secret";
    const Bytes file = seal("correct horse", Bytes(text.begin(), text.end()));
    Bytes message;
    must(open("correct horse", file, message), "open");
    std::printf("decrypted: %s\n", std::string(message.begin(), message.end()).c_str());
    std::printf("another password: %d\n", open("battery staple", file, message));
}
