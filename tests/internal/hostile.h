#pragma once

#include <random>
#include <vector>

#include "bignum/limbs.h"

using Limbs = std::vector<velkor::Limb>;

/// Numbers that break arithmetic: all ones, single bits, runs of ones, limbs at either end of their range;
/// and plain random ones. The same sequence in every run.
class Hostile {
public:
    std::size_t below(std::size_t n) { return random_() % n; }

    Limbs operator()(std::size_t n) {
        const std::size_t bits = n * velkor::limbBits;
        switch (below(5)) {
        case 0:
            return run(n, 0, below(bits) + 1);
        case 1:
            return run(n, below(bits), 1);
        case 2: {
            const std::size_t from = below(bits);
            return run(n, from, below(bits - from) + 1);
        }
        case 3: {
            Limbs x(n);
            const velkor::Limb ends[] = {
                0, 1, ~velkor::Limb(0), ~velkor::Limb(1), velkor::Limb(1) << 63, random_()};
            for (velkor::Limb& limb : x)
                limb = ends[below(6)];
            return x;
        }
        default: {
            Limbs x(n);
            for (velkor::Limb& limb : x)
                limb = random_();
            return x;
        }
        }
    }

private:
    /// (2^count - 1) 2^from.
    static Limbs run(std::size_t n, std::size_t from, std::size_t count) {
        Limbs x(n);
        for (std::size_t i = from; i < from + count; ++i)
            x[i / 64] |= velkor::Limb(1) << i % 64;
        return x;
    }

    std::mt19937_64 random_{1};
};
