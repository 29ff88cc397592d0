#pragma once

#include <mutex>

#include "bignum/limbs.h"
#include "common/draw.h"

namespace velkor {

/// The caller's generator for two searches at a time: one draw after the other, and none once one has failed.
class SharedDraws {
public:
    explicit SharedDraws(IRNG* rng) : rng_(rng) {}

    int operator()(void* out, std::size_t len) {
        const std::lock_guard lock(mutex_);
        if (code_ == Ok)
            code_ = draw(rng_, out, len);
        return code_;
    }

private:
    IRNG* const rng_;
    std::mutex mutex_;
    int code_ = Ok;
};

/// p = a probable prime of n limbs with its top bit set, for which p - 1 has no factor in common with the odd
/// e; or the code of a failed draw, -16 for a generator that is stuck.
///
/// Every draw has as many bytes as p: one start value after another until one has its top bit set; then, for
/// each odd number from there on that neither e nor the first 256 primes rule out, a base for each
/// Miller-Rabin round that it comes to, 50 for the result.
int searchPrime(SharedDraws& draws, Limb e, Limb* p, std::size_t n);

} // namespace velkor
