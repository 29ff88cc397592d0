/*
 * A generator without a mechanism of its own: each request goes to a new CRdSeedRandomize, whose
 * status is passed on.
 */
#pragma once

#include "rng/entropy.h"
#include "rng/source.h"

/// Every byte comes straight from the random device: no mechanism, no state, nothing to lock.
class CDeviceRand final : public velkor::RandomSource {
public:
    using RandomSource::RandomSource;

    std::size_t GetBlockSize() const override { return 16; }
    std::size_t GetKeySize() const override { return 128; }
    std::size_t GetSpecParamCount() const override { return 0; }
    int SetSpecParam(unsigned, const void*, std::size_t, unsigned) override {
        velkor::check(false, "nParam < drbg_t::SPEC_PARAMS_COUNT");
        return velkor::ErrUnknownParam;
    }

private:
    // The caller's data is ignored. Drawing eight bytes, one word of the device, shows whether it
    // delivers, and that result decides the seeding.
    int seed(const void*, std::size_t) override {
        unsigned char probe[8];
        return draw(probe, sizeof probe);
    }
    int draw(unsigned char* out, std::size_t len) override { return CRdSeedRandomize().Randomize(out, len); }
};
