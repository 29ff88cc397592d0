// Hashes a text and prints the digest.
#include <iostream>
#include <string>

#include <velkor/velkor.h>

int main() {
    const std::string text = "hello";
    IHash* hash = nullptr;
    if (createHashCtx(velkor::hashId(velkor::alg::SHA256), &hash) != velkor::Ok)
        return 1;
    hash->Init();
    hash->Update(text.data(), text.size());
    hash->Finish();
    unsigned char digest[32];
    hash->GetDigest(digest, sizeof digest);
    hash->Destroy();

    std::string hex;
    byte2hexStr(digest, sizeof digest, hex, false, false, 0);
    std::cout << "SHA-256(" << text << ") = " << hex << "\n";
}
