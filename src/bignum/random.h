#pragma once

#include "bignum/limbs.h"
#include "common/draw.h"

namespace velkor {

/// r = a random number below m, both of n limbs: one draw of as many bytes as m has, little-endian, cut to the
/// length of m, which is taken off once if needed. On failure r is 0 and the generator's code comes back.
inline int drawBelow(IRNG* rng, Limb* r, const Limb* m, std::size_t n) {
    const std::size_t bits = bitLength(m, n);
    memset(r, 0, n * sizeof(Limb));
    const int code = draw(rng, r, (bits + 7) / 8);
    if (bits % limbBits != 0)
        r[bits / limbBits] &= (Limb(1) << bits % limbBits) - 1;
    const Limb mask = maskOf(1 ^ isLess(r, m, n));
    Limb borrow = 0;
    for (std::size_t i = 0; i < n; ++i)
        r[i] = subBorrow(r[i], m[i] & mask, borrow);
    return code;
}

} // namespace velkor
