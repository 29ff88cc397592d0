#pragma once

#include <string.h>

#include <velkor/status.h>

#include "bignum/limbs.h"

namespace velkor {

constexpr std::size_t registerLimbs(std::size_t bits) { return 4 * ((bits + 127) / 128) + 2; }

} // namespace velkor

/// Operand of all multi-precision arithmetic: wide enough for a double-width product of N-bit numbers and a
/// carry limb. A single-width value uses the low N/64 limbs (rounded up) and one more for carries. Never
/// initialised.
template <std::size_t N>
struct TBigReg {
    /// Limbs of a value of N bits, without and with the carry limb, and of a product with it.
    static constexpr std::size_t value = velkor::limbsFor(N);
    static constexpr std::size_t width = value + 1;
    static constexpr std::size_t doubleWidth = 2 * value + 1;
    static constexpr std::size_t size = velkor::registerLimbs(N);

    velkor::Limb limb[size];

    velkor::Limb& operator[](std::size_t i) { return limb[i]; }
    const velkor::Limb& operator[](std::size_t i) const { return limb[i]; }
};

/// r = the little-endian number of len bytes, of up to double width. On failure r is unchanged.
template <std::size_t N>
int loadParamBytes(TBigReg<N>& r, const void* data, std::size_t len) {
    if (!data)
        return velkor::ErrNullPointer;
    if (len > 2 * sizeof(velkor::Limb) * TBigReg<N>::value)
        return velkor::ErrBadLength;
    memset(r.limb, 0, sizeof r.limb);
    memcpy(r.limb, data, len);
    return velkor::Ok;
}
