#pragma once

#include "bignum/fixed.h"
#include "field/fips_primes.h"

/// Montgomery reduction for two primes whose multiples need almost no multiplication. The results are those
/// of the general reduction, so code above needs no second number format.
namespace velkor {

/// t / 2^256 mod p in five limbs r, not yet below p, for t < 2^256 p.
/// -1/p = 1 (mod 2^64): adding m p, with m the lowest limb, clears that limb, and
/// m p = m (2^64 - 2^32 + 1) 2^192 + m 2^96 - m.
[[gnu::always_inline]] inline void reduceP256(Limb* r, const Limb* t) {
    Limb u[8];
    for (std::size_t i = 0; i < 8; ++i)
        u[i] = t[i];
    Limb over = 0;
#pragma GCC unroll 4
    for (std::size_t i = 0; i < 4; ++i) {
        const Limb m = u[i];
        const DoubleLimb top = DoubleLimb(m) * fipsPrime<256>[3] + (DoubleLimb(over) << limbBits);
        Limb low = m << 32, high = m >> 32, carry = 0;
        settle(low);
        settle(high);
        u[i + 1] = addCarry(u[i + 1], low, carry);
        u[i + 2] = addCarry(u[i + 2], high, carry);
        u[i + 3] = addCarry(u[i + 3], Limb(top), carry);
        u[i + 4] = addCarry(u[i + 4], Limb(top >> limbBits), carry);
        over = carry;
    }
    for (std::size_t i = 0; i < 4; ++i)
        r[i] = u[i + 4];
    r[4] = over;
}

/// t / 2^576 mod p in nine limbs r, not yet below p, for t < p^2.
/// 2^521 = 1, so this divides by 2^55, a rotation: bits 55 to 575 move down, the 466 bits above them fold in
/// at bit 0 and the lowest 55 bits at bit 466.
[[gnu::always_inline]] inline void reduceP521(Limb* r, const Limb* t) {
    const Limb low = t[0] << 9 >> 9;
    Limb carry = 0;
#pragma GCC unroll 9
    for (std::size_t i = 0; i < 9; ++i) {
        const Limb moved = t[i] >> 55 | (i < 8 ? t[i + 1] << 9 : 0);
        const Limb folded = i < 7 ? t[i + 9] : i == 7 ? t[16] | low << 18 : low >> 46;
        r[i] = addCarry(moved, folded, carry);
    }
}

} // namespace velkor
