/*
 * Supplies random generators for tests. TestGenerator draws from an engine with the default seed,
 * so each new object repeats the same sequence, and a test steers it through its public fields.
 * fixedData instead sets up a generator of the library with bytes chosen by the test.
 */
#pragma once

#include <random>

#include <gtest/gtest.h>

#include <velkor/algorithm.h>
#include <velkor/random.h>

#include "handle.h"
#include "vectors.h"

/// A generator for tests: reproducible numbers, or the failure it is told to report.
class TestGenerator : public IRNG {
public:
    int Init(const void*, std::size_t) override { return 0; }
    int IsInit() override { return 0; }
    int Destroy() override { return 0; }
    bool GetBit() override { return GetByte() & 1; }
    unsigned char GetByte() override { return (unsigned char)engine(); }
    int GetBuf(void* out, std::size_t len) override {
        // On failure out stays untouched. Only GetBuf heeds failure and zeros; GetByte and GetBit
        // go on drawing.
        if (failure)
            return failure;
        for (std::size_t i = 0; i < len; ++i)
            static_cast<unsigned char*>(out)[i] = zeros ? 0 : GetByte();
        return 0;
    }
    unsigned GetAlgId() const override { return 0; }
    std::size_t GetBlockSize() const override { return 0; }
    std::size_t GetKeySize() const override { return 0; }
    std::size_t GetSpecParamCount() const override { return 0; }
    int SetSpecParam(unsigned, const void*, std::size_t, unsigned) override { return 0; }

    int failure = 0;
    // Zeros are handed out without advancing the engine.
    bool zeros = false;
    std::mt19937 engine;
};

/// Hands out the given bytes.
inline Handle<IRNG> fixedData(const Bytes& bytes) {
    using namespace velkor;
    Handle<IRNG> rng;
    EXPECT_EQ(createPRNGCtx(rngId(alg::FIXED_DATA_RNG, 0), rng.out()), 0);
    EXPECT_EQ(rng->Init(bytes.data(), bytes.size()), 0);
    return rng;
}
