#include "bignum/montgomery.h"

#include <algorithm>

#include "bignum/division.h"
#include "common/memory.h"

namespace velkor {
namespace {

/// r = a^e for a in Montgomery form and e > 0, one bit at a time.
void powerPublic(Limb* r, const Limb* a, Limb e, const Limb* m, Limb k, std::size_t n) {
    std::copy_n(a, n, r);
    for (int i = 62 - __builtin_clzl(e); i >= 0; --i) {
        montgomerySqr(r, r, m, k, n);
        if (e >> i & 1)
            montgomeryMul(r, r, a, m, k, n);
    }
}

/// The same for any e and a fixed window: four or five squarings for every product, and each product reads
/// the whole table.
void powerSecret(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* one, const Limb* m,
                 Limb k, std::size_t n) {
    constexpr std::size_t window = 5, entries = 1 << window;
    Limb table[entries * maxLimbs], factor[maxLimbs]; // a^i from limb n i on
    std::copy_n(one, n, table);
    for (std::size_t i = 1; i < entries; ++i)
        montgomeryMul(table + i * n, table + (i - 1) * n, a, m, k, n);

    std::copy_n(one, n, r);
    for (std::size_t digit = (eLimbs * limbBits + window - 1) / window; digit-- > 0;) {
        const std::size_t limb = digit * window / limbBits, shift = digit * window % limbBits;
        Limb index = e[limb] >> shift;
        if (shift > limbBits - window && limb + 1 < eLimbs)
            index |= e[limb + 1] << (limbBits - shift);
        index %= entries;
        std::fill_n(factor, n, 0);
        for (std::size_t i = 0; i < entries; ++i) {
            const Limb mask = maskOf(i == index);
            for (std::size_t j = 0; j < n; ++j)
                factor[j] |= table[i * n + j] & mask;
        }
        for (std::size_t i = 0; i < window; ++i)
            montgomerySqr(r, r, m, k, n);
        montgomeryMul(r, r, factor, m, k, n);
    }
    wipe(table, entries * n * sizeof(Limb));
    wipe(factor, n * sizeof(Limb));
}

} // namespace

void montgomerySquare(Limb* r, const Limb* m, std::size_t n) {
    Limb square[2 * maxLimbs];
    // R mod m first, as R^2 itself has one limb too many.
    std::fill_n(square, n, 0);
    square[n] = 1;
    divide(nullptr, square + n, square, n + 1, m, n);
    divide(nullptr, r, square, 2 * n, m, n);
}

void montgomeryReduce(Limb* r, Limb* t, const Limb* m, Limb k, std::size_t n) {
    Limb top = 0;
    for (std::size_t i = 0; i < n; ++i)
        t[i + n] = addCarry(t[i + n], addMul(t + i, m, t[i] * k, n), top);
    reduceOnce(r, t + n, top, m, n);
}

void montgomeryMul(Limb* r, const Limb* a, const Limb* b, const Limb* m, Limb k, std::size_t n) {
    Limb t[2 * maxLimbs];
    mul(t, a, b, n);
    montgomeryReduce(r, t, m, k, n);
}

void montgomerySqr(Limb* r, const Limb* a, const Limb* m, Limb k, std::size_t n) {
    Limb t[2 * maxLimbs];
    sqr(t, a, n);
    montgomeryReduce(r, t, m, k, n);
}

void power(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* m, std::size_t n) {
    const Limb k = montgomeryFactor(m[0]);
    Limb one[maxLimbs], base[maxLimbs], t[2 * maxLimbs];
    montgomerySquare(t, m, n);
    montgomeryMul(base, a, t, m, k, n);
    std::fill_n(t + n, n, 0);
    montgomeryReduce(one, t, m, k, n);

    if (eLimbs == 0 || (eLimbs == 1 && e[0] == 0))
        std::copy_n(one, n, t);
    else if (eLimbs == 1)
        powerPublic(t, base, e[0], m, k, n);
    else
        powerSecret(t, base, e, eLimbs, one, m, k, n);
    std::fill_n(t + n, n, 0);
    montgomeryReduce(r, t, m, k, n);
    wipe(base, n * sizeof(Limb));
    wipe(t, 2 * n * sizeof(Limb));
}

} // namespace velkor
