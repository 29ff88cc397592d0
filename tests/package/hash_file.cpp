// Prints the SHA-256 digest of a file.
#include <cstdio>
#include <fstream>

#include <velkor/velkor.h>

int main(int argc, char** argv) {
    IHash* hash = nullptr;
    if (argc != 2 || createHashCtx(velkor::hashId(velkor::alg::SHA256), &hash) != velkor::Ok)
        return 1;
    std::ifstream file(argv[1], std::ios::binary);
    hash->Init();
    char buffer[4096];
    // A short last read sets the stream's failure state yet still delivers bytes, so the loop goes
    // by gcount. A file of 5000 bytes gives 4096, then 904, then 0, which ends it.
    while (file.read(buffer, sizeof buffer), file.gcount() > 0)
        hash->Update(buffer, static_cast<std::size_t>(file.gcount()));
    hash->Finish();
    unsigned char digest[32];
    hash->GetDigest(digest, sizeof digest);
    hash->Destroy();
    for (unsigned char byte : digest)
        std::printf("%02x", byte);
    std::printf("\n");
}
