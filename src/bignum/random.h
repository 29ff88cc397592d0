#pragma once

#include "bignum/inverse.h"
#include "common/draw.h"

namespace velkor {

/// Cuts r to the length of m and, if it is still not below m, takes m off.
inline void cutBelow(Limb* r, const Limb* m, std::size_t n) {
    truncate(r, n, bitLength(m, n));
    const Limb mask = maskOf(1 ^ isLess(r, m, n));
    Limb borrow = 0;
    for (std::size_t i = 0; i < n; ++i)
        r[i] = subBorrow(r[i], m[i] & mask, borrow);
}

/// r = a random number below m, both of n limbs: one draw of as many bytes as m has, little-endian, cut as
/// above. On failure r is 0 and the generator's code comes back.
inline int drawBelow(IRNG* rng, Limb* r, const Limb* m, std::size_t n) {
    memset(r, 0, n * sizeof(Limb));
    const int code = draw(rng, r, (bitLength(m, n) + 7) / 8);
    cutBelow(r, m, n);
    return code;
}

/// r = 1/k modulo the odd m for a random k below m; never 0. On failure r is 0.
inline int drawInverse(IRNG* rng, Limb* r, const Limb* m, std::size_t n) {
    for (int i = 0; i < maxDraws; ++i) {
        const int code = drawBelow(rng, r, m, n);
        if (inverse(r, r, m, n) || code != Ok)
            return code;
    }
    return ErrNotInitialised;
}

} // namespace velkor
