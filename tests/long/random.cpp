#include <gtest/gtest.h>

#include <bit>

#include <velkor/velkor.h>

#include "handle.h"
#include "vectors.h"

using namespace velkor;

/// The tests of FIPS 140-1 on 20,000 bits: monobit, poker, runs and the longest run.
static bool looksRandom(const Bytes& sample) {
    int ones = 0, nibbles[16] = {}, runs[2][7] = {};
    for (std::uint8_t byte : sample) {
        ones += std::popcount(byte);
        ++nibbles[byte & 15];
        ++nibbles[byte >> 4];
    }
    double squares = 0;
    for (int n : nibbles)
        squares += double(n) * n;
    const double poker = 16 * squares / 5000 - 5000;
    int longest = 0, length = 0;
    for (int i = 0; i < 20000; ++i) {
        const int bit = sample[i / 8] >> i % 8 & 1;
        ++length;
        if (i == 19999 || (sample[(i + 1) / 8] >> (i + 1) % 8 & 1) != bit) {
            longest = std::max(longest, length);
            ++runs[bit][std::min(length, 6)];
            length = 0;
        }
    }
    constexpr int least[] = {0, 2267, 1079, 502, 223, 90, 90}, most[] = {0, 2733, 1421, 748, 402, 223, 223};
    bool good = ones > 9653 && ones < 10347 && poker >= 1.03 && poker <= 57.4 && longest < 34;
    for (int i = 1; i < 7; ++i)
        for (int bit = 0; bit < 2; ++bit)
            good = good && runs[bit][i] >= least[i] && runs[bit][i] <= most[i];
    return good;
}

TEST(LongRandom, OutputPassesTheStatisticalTests) {
    for (unsigned id :
         {rngId(alg::HASH_DRBG, alg::SHA256), rngId(alg::HMAC_DRBG, alg::SHA512),
          rngId(alg::HASH_CHAIN_RNG, alg::DSTU7564_256), rngId(alg::DSTU4145_RNG, alg::AES_128)}) {
        Handle<IRNG> rng;
        ASSERT_EQ(createPRNGCtx(id, rng.out()), Ok);
        ASSERT_EQ(rng->Init(), Ok);
        // 100 MB, of the generator that is slow by design 2 MB. The limits refuse less than one good sample
        // in 1000.
        const int samples = id == rngId(alg::DSTU4145_RNG, alg::AES_128) ? 800 : 40000;
        int failed = 0;
        Bytes sample(2500);
        for (int i = 0; i < samples; ++i) {
            ASSERT_EQ(rng->GetBuf(sample.data(), sample.size()), Ok);
            failed += !looksRandom(sample);
        }
        EXPECT_LE(failed, samples / 1000 + 2) << std::hex << id;
        RecordProperty(std::to_string(id), failed);
    }
}
