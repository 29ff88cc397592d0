#pragma once

#include <cstdint>

#include "bignum/limbs.h"

namespace velkor {

/// Products of polynomials over GF(2) by integer multiplication, in constant time. Each factor is cut into
/// four with the coefficients four bits apart: up to 15 terms that meet in one place then stay apart from the
/// next place, and the lowest bit of their sum is the coefficient.
struct CarrylessFactor {
    static constexpr std::uint64_t spread = 0x1111111111111111;

    std::uint64_t whole = 0, part[4] = {};

    CarrylessFactor() = default;
    explicit CarrylessFactor(std::uint64_t b)
        : whole(b), part{b & spread, b & spread << 1, b & spread << 2, b & spread << 3} {}
};

/// a * b, of degree 126.
inline DoubleLimb multiplyCarryless(std::uint64_t a, const CarrylessFactor& b) {
    constexpr std::uint64_t m = CarrylessFactor::spread;
    // With the four top coefficients left out, 15 stay in each part of a.
    const std::uint64_t a0 = a & m >> 4, a1 = a & m >> 4 << 1, a2 = a & m >> 4 << 2, a3 = a & m >> 4 << 3;
    const DoubleLimb r0 = DoubleLimb(a0) * b.part[0] ^ DoubleLimb(a1) * b.part[3] ^
                          DoubleLimb(a2) * b.part[2] ^ DoubleLimb(a3) * b.part[1];
    const DoubleLimb r1 = DoubleLimb(a0) * b.part[1] ^ DoubleLimb(a1) * b.part[0] ^
                          DoubleLimb(a2) * b.part[3] ^ DoubleLimb(a3) * b.part[2];
    const DoubleLimb r2 = DoubleLimb(a0) * b.part[2] ^ DoubleLimb(a1) * b.part[1] ^
                          DoubleLimb(a2) * b.part[0] ^ DoubleLimb(a3) * b.part[3];
    const DoubleLimb r3 = DoubleLimb(a0) * b.part[3] ^ DoubleLimb(a1) * b.part[2] ^
                          DoubleLimb(a2) * b.part[1] ^ DoubleLimb(a3) * b.part[0];
    constexpr DoubleLimb wide = DoubleLimb(m) << 64 | m;
    DoubleLimb top = 0;
#pragma GCC unroll 4
    for (int i = 0; i < 4; ++i)
        top ^= DoubleLimb(b.whole & maskOf(a >> (60 + i) & 1)) << i;
    return ((r0 & wide) | (r1 & wide << 1) | (r2 & wide << 2) | (r3 & wide << 3)) ^ top << 60;
}

} // namespace velkor
