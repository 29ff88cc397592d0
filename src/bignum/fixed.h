#pragma once

#include "bignum/limbs.h"

/// Unrolled arithmetic on numbers of n limbs, n known at compile time, for the sizes of curves (3 to 12
/// limbs). Results may alias operands unless stated; time does not depend on the values.
namespace velkor {

/// Computes x here rather than inside a carry chain that uses it, which an instruction between would cut in
/// two.
[[gnu::always_inline]] inline void settle(Limb& x) { asm("" : "+r"(x)); }

/// r = a + b; returns the carry.
template <std::size_t n>
[[gnu::always_inline]] inline Limb add(Limb* r, const Limb* a, const Limb* b) {
    Limb carry = 0;
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i)
        r[i] = addCarry(a[i], b[i], carry);
    return carry;
}

/// r = a - b; returns the borrow.
template <std::size_t n>
[[gnu::always_inline]] inline Limb sub(Limb* r, const Limb* a, const Limb* b) {
    Limb borrow = 0;
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i)
        r[i] = subBorrow(a[i], b[i], borrow);
    return borrow;
}

/// r = mask ? a : b for a mask of all ones or zero.
template <std::size_t n>
[[gnu::always_inline]] inline void select(Limb* r, const Limb* a, const Limb* b, Limb mask) {
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i)
        r[i] = b[i] ^ (mask & (a[i] ^ b[i]));
}

/// r = t - p if top 2^(64n) + t >= p, else t.
template <std::size_t n>
[[gnu::always_inline]] inline void reduceOnce(Limb* r, const Limb* t, Limb top, const Limb* p) {
    Limb difference[n];
    Limb borrow = sub<n>(difference, t, p);
    subBorrow(top, 0, borrow);
    select<n>(r, t, difference, maskOf(borrow));
}

/// r[0..2n) = a * b. r must not overlap the operands.
template <std::size_t n>
[[gnu::always_inline]] inline void mul(Limb* r, const Limb* a, const Limb* b) {
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i) {
        Limb carry = 0;
#pragma GCC unroll 16
        for (std::size_t j = 0; j < n; ++j)
            r[i + j] = mulAdd(a[j], b[i], i ? r[i + j] : 0, carry);
        r[i + n] = carry;
    }
}

/// r[0..2) = 2 r + a^2, the step from limb to limb that ends a squaring.
[[gnu::always_inline]] inline void addSquare(Limb* r, Limb a, Limb& carry, Limb& shifted) {
    const DoubleLimb square = DoubleLimb(a) * a;
    const Limb low = r[0], high = r[1];
    r[0] = addCarry(low << 1 | shifted, Limb(square), carry);
    r[1] = addCarry(high << 1 | low >> 63, Limb(square >> limbBits), carry);
    shifted = high >> 63;
}

/// r[0..2n) = a * a. r must not overlap a.
template <std::size_t n>
[[gnu::always_inline]] inline void sqr(Limb* r, const Limb* a) {
    // The products a_i a_j with i < j, then twice their sum with the squares.
    r[0] = 0;
#pragma GCC unroll 16
    for (std::size_t i = 0; i + 1 < n; ++i) {
        Limb carry = 0;
#pragma GCC unroll 16
        for (std::size_t j = i + 1; j < n; ++j)
            r[i + j] = mulAdd(a[j], a[i], i ? r[i + j] : 0, carry);
        r[i + n] = carry;
    }
    r[2 * n - 1] = 0;
    Limb carry = 0, shifted = 0;
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i)
        addSquare(r + 2 * i, a[i], carry, shifted);
}

/// r = t / 2^(64n) mod p for t < 2^(64n) p, destroying t; k = -1/p mod 2^64.
template <std::size_t n>
[[gnu::always_inline]] inline void montgomeryReduce(Limb* r, Limb* t, const Limb* p, Limb k) {
    Limb top = 0;
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i) {
        const Limb m = t[i] * k;
        Limb carry = 0;
#pragma GCC unroll 16
        for (std::size_t j = 0; j < n; ++j)
            t[i + j] = mulAdd(p[j], m, t[i + j], carry);
        t[i + n] = addCarry(t[i + n], carry, top);
    }
    reduceOnce<n>(r, t + n, top, p);
}

} // namespace velkor
