#pragma once

#include "bignum/limbs.h"

/// Montgomery arithmetic for n limbs, n up to maxLimbs: x is held as x R mod m with R = 2^(64n), for an odd
/// m. bignum/fixed.h has the unrolled reduction for curves.
namespace velkor {

/// -1/m mod 2^64 for an odd m.
constexpr Limb montgomeryFactor(Limb m) {
    // An odd number is its own inverse modulo 8; each step of Newton's iteration doubles the right bits.
    Limb inverse = m;
    for (int bits = 3; bits < 64; bits *= 2)
        inverse *= 2 - inverse * m;
    return -inverse;
}

/// r = R^2 mod m, which a product takes into Montgomery form.
void montgomerySquare(Limb* r, const Limb* m, std::size_t n);

/// r = t / R mod m for t < R m of 2n limbs, destroying t; k = montgomeryFactor(m[0]).
void montgomeryReduce(Limb* r, Limb* t, const Limb* m, Limb k, std::size_t n);

/// r = a b / R mod m.
void montgomeryMul(Limb* r, const Limb* a, const Limb* b, const Limb* m, Limb k, std::size_t n);
void montgomerySqr(Limb* r, const Limb* a, const Limb* m, Limb k, std::size_t n);

/// r = a^e for a and r in Montgomery form, with one = R mod m. a^0 = one.
void montgomeryPower(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* one,
                     const Limb* m, Limb k, std::size_t n);
/// The same in a time that depends on e.
void montgomeryPowerPublic(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* one,
                           const Limb* m, Limb k, std::size_t n);

/// r = a^e mod m for plain numbers a < m and e, e of eLimbs limbs. Time depends on the lengths alone when
/// eLimbs > 1; an exponent of one limb is taken to be public.
void power(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* m, std::size_t n);

} // namespace velkor
