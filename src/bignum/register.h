#pragma once

#include "bignum/limbs.h"

/// Operand of all multi-precision arithmetic: wide enough for a double-width product of N-bit numbers and a carry
/// limb. A single-width value uses the low N/64 limbs (rounded up) and one more for carries. Never initialised.
template <std::size_t N>
struct alignas(16) TBigReg {
    /// Limbs of a value of N bits, without and with the carry limb.
    static constexpr std::size_t value = velkor::limbsFor(N);
    static constexpr std::size_t width = value + 1;
    static constexpr std::size_t size = 4 * ((N + 127) / 128) + 2;

    velkor::Limb limb[size];

    velkor::Limb& operator[](std::size_t i) { return limb[i]; }
    const velkor::Limb& operator[](std::size_t i) const { return limb[i]; }
};
