/*
 * Draws 1000 samples from each generator that can be created and allows at most one to fail the
 * statistical self-test.
 */
#include <gtest/gtest.h>

#include <velkor/velkor.h>

#include "handle.h"
#include "vectors.h"

using namespace velkor;

TEST(LongRandom, OutputPassesTheStatisticalTests) {
    for (unsigned kind :
         {alg::HASH_CHAIN_RNG, alg::DSTU4145_RNG, alg::SIMPLE_RNG, alg::HASH_DRBG, alg::HMAC_DRBG})
        for (unsigned algorithm = 0; algorithm < 256; ++algorithm) {
            const unsigned id = rngId(kind, algorithm);
            Handle<IRNG> rng;
            // Numbers that give no generator of this kind are skipped, so the loop needs no list
            // of valid algorithms.
            if (createPRNGCtx(id, rng.out()) != Ok)
                continue;
            ASSERT_EQ(rng->Init(), Ok);
            int failed = 0;
            for (int i = 0; i < 1000; ++i)
                failed += selfTest(rng.get()) != Ok;
            EXPECT_LE(failed, 1) << std::hex << id; // about one sample in 200,000 fails
            if (kind == alg::SIMPLE_RNG)            // runs on no algorithm
                break;
        }
}
