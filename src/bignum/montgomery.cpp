/*
 * Multiplies and raises to powers modulo m by adding multiples of m until the lower n limbs vanish
 * and keeping the upper ones. The function power converts the base with R^2 mod m, picks the
 * windowed or the plain square-and-multiply method by the exponent's length, and converts the
 * result back.
 */
#include "bignum/montgomery.h"

#include <algorithm>

#include "bignum/division.h"
#include "bignum/panel.h"
#include "bignum/window_power.h"
#include "common/memory.h"

namespace velkor {
namespace {

/// Adds to t, of 2n limbs, the multiple of m that makes the lower half zero; returns the carry.
Limb clearLower(Limb* t, const Limb* m, Limb k, std::size_t n) {
    Limb top = 0;
    std::size_t i = 0;
    for (; i + 4 <= n; i += 4)
        clearFour(t + i, m, k, top, n);
    for (; i < n; ++i)
        t[i + n] = addCarry(t[i + n], addMul(t + i, m, t[i] * k, n), top);
    return top;
}

} // namespace

void montgomerySquare(Limb* r, const Limb* m, std::size_t n) {
    Limb square[2 * n];
    // R mod m first, as R^2 itself has one limb too many.
    std::fill_n(square, n, 0);
    square[n] = 1;
    divide(nullptr, square + n, square, n + 1, m, n);
    // The remainder went above n zero limbs, so square now reads (R mod m) R, which leaves R^2 mod
    // m.
    divide(nullptr, r, square, 2 * n, m, n);
}

void montgomeryReduce(Limb* r, Limb* t, const Limb* m, Limb k, std::size_t n) {
    const Limb top = clearLower(t, m, k, n);
    const Limb borrow = sub(r, t + n, m, n);
    // The sum is below 2m, so one subtraction is enough. The unsubtracted half stays only if there
    // was a borrow and no carry to cover it.
    select(r, t + n, r, maskOf(top < borrow), n);
}

void montgomeryMul(Limb* r, const Limb* a, const Limb* b, const Limb* m, Limb k, std::size_t n) {
    Limb t[2 * n];
    mul(t, a, b, n);
    montgomeryReduce(r, t, m, k, n);
    wipe(t, sizeof t);
}

void montgomerySqr(Limb* r, const Limb* a, const Limb* m, Limb k, std::size_t n) {
    Limb t[2 * n];
    sqr(t, a, n);
    montgomeryReduce(r, t, m, k, n);
    wipe(t, sizeof t);
}

void montgomeryPower(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* one,
                     const Limb* m, Limb k, std::size_t n) {
    // Between the products numbers only stay below R, which spares comparing them with m.
    Limb multiple[n];
    const auto reduce = [&](Limb* to, Limb* from) {
        // The sum is below R + m, so taking m off once on a carry brings it back below R.
        const Limb mask = maskOf(clearLower(from, m, k, n));
        for (std::size_t i = 0; i < n; ++i)
            multiple[i] = m[i] & mask;
        sub(to, from + n, multiple, n);
    };

    Limb x[n], t[2 * n], table[windowEntries * n + 1];
    windowPower(x, a, e, eLimbs, one, n, table, [&](Limb* to, const Limb* y, const Limb* z) {
        y == z ? sqr(t, y, n) : mul(t, y, z, n);
        reduce(to, t);
    });
    // x may still be m or more. A product with R mod m keeps its value and meets the bound
    // montgomeryReduce needs.
    mul(t, x, one, n);
    montgomeryReduce(r, t, m, k, n);
    wipe(multiple, sizeof multiple);
    wipe(x, sizeof x);
    wipe(t, sizeof t);
}

void montgomeryPowerPublic(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* one,
                           const Limb* m, Limb k, std::size_t n) {
    Limb x[n];
    std::size_t bits = bitLength(e, eLimbs);
    std::copy_n(bits == 0 ? one : a, n, x);
    // The copy accounts for the top bit. For e = 5 the loop squares to a^2, squares to a^4 and
    // multiplies to a^5.
    while (bits-- > 1) {
        montgomerySqr(x, x, m, k, n);
        if (e[(bits - 1) / limbBits] >> (bits - 1) % limbBits & 1)
            montgomeryMul(x, x, a, m, k, n);
    }
    std::copy_n(x, n, r);
}

void power(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* m, std::size_t n) {
    const Limb k = montgomeryFactor(m[0]);
    Limb one[n], base[n], t[2 * n];
    montgomerySquare(base, m, n);
    std::copy_n(base, n, t);
    std::fill_n(t + n, n, 0);
    montgomeryReduce(one, t, m, k, n);
    montgomeryMul(base, a, base, m, k, n);
    if (eLimbs > 1)
        montgomeryPower(t, base, e, eLimbs, one, m, k, n);
    else
        montgomeryPowerPublic(t, base, e, eLimbs, one, m, k, n);
    // The upper half holds leftovers and must be zero, so that the reduction divides just the
    // result by R.
    std::fill_n(t + n, n, 0);
    montgomeryReduce(r, t, m, k, n);
    wipe(base, sizeof base);
    wipe(t, sizeof t);
}

} // namespace velkor
