// Splits a key into five shares, loses two of them and restores it from the other three.

#include <cstdio>
#include <cstring>
#include <vector>

#include <velkor/velkor.h>

#include "must.h"

using namespace velkor;

int main() {
    IRNG* rng = nullptr;
    must(createPRNGCtx(rngId(alg::HASH_DRBG, alg::SHA256), &rng), "createPRNGCtx");
    must(rng->Init(), "Init");
    unsigned char key[32];
    must(rng->GetBuf(key, sizeof key), "GetBuf");

    // Any three of five shares will do.
    ISecretSharding* sharing = nullptr;
    must(createSecretShardingCtx(sharingId(alg::SHAMIR), rng, 256, &sharing), "createSecretShardingCtx");
    must(sharing->Init(5, 3), "Init");
    IChunks* shares = nullptr;
    must(sharing->CreateSecretChunks(&shares), "CreateSecretChunks");
    must(sharing->Split(key, sizeof key, shares), "Split");

    // Each holder gets one record.
    std::vector<std::vector<unsigned char>> records;
    for (std::size_t i = 0; i < shares->Count(); ++i) {
        std::size_t size = shares->GetChunkByteSize();
        std::vector<unsigned char> record(size);
        must(shares->Get(i, record.data(), size), "Get");
        records.push_back(record);
    }

    // The first and the fourth are lost.
    ISecretRecovery* recovery = nullptr;
    must(sharing->GetSecretRecovery(&recovery), "GetSecretRecovery");
    must(recovery->Init(5, 3), "Init");
    IChunks* found = nullptr;
    must(recovery->CreateSecretChunks(&found), "CreateSecretChunks");
    must(found->Set(0, records[4].data(), records[4].size()), "Set");
    must(found->Set(1, records[1].data(), records[1].size()), "Set");
    must(found->Set(2, records[2].data(), records[2].size()), "Set");

    // size becomes shorter if the key ends with zeros, but the buffer holds them.
    unsigned char restored[sizeof key];
    std::size_t size = sizeof restored;
    must(recovery->Recover(found, restored, size), "Recover");
    must(std::memcmp(key, restored, sizeof key), "the key is lost");
    std::printf("the key is restored\n");

    found->Destroy();
    recovery->Destroy();
    shares->Destroy();
    sharing->Destroy();
    rng->Destroy();
}
