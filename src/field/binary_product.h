#pragma once

#include <emmintrin.h>

#include "bignum/limbs.h"

/// Products of polynomials over GF(2), without the processor's instruction for them.
namespace velkor {

inline TwoLimbs lower(TwoLimbs a, TwoLimbs b) { return __builtin_shufflevector(a, b, 0, 2); }
inline TwoLimbs upper(TwoLimbs a, TwoLimbs b) { return __builtin_shufflevector(a, b, 1, 3); }

/// t = a b below and c d above, two products in one go, for factors of so many 32-bit words; t has as many
/// limbs. Works on all values alike: no look-ups, no branches.
template <std::size_t words>
void multiplyTwo(TwoLimbs* t, const Limb* a, const Limb* b, const Limb* c, const Limb* d);

/// a^2: zeros enter between bytes, between halves of bytes, between pairs of bits and between bits.
inline TwoLimbs square(Limb a) {
    auto x = TwoLimbs(_mm_unpacklo_epi8(_mm_cvtsi64_si128(long(a)), __m128i{}));
    x = (x | x << 4) & 0x0f0f0f0f0f0f0f0f;
    x = (x | x << 2) & 0x3333333333333333;
    return (x | x << 1) & 0x5555555555555555;
}

/// The multiples of a polynomial of n limbs by the polynomials of degree below 8 whose upper or lower half is
/// zero, for products with it that are looked up (Lopez and Dahab's comb). The cache tells the other factor:
/// public values only.
template <std::size_t n>
class PolynomialMultiples {
public:
    /// The seven top bits of b are zero if n is even.
    explicit PolynomialMultiples(const Limb* b);

    /// r = a b, of 2n limbs, two by two.
    void multiply(TwoLimbs* r, const Limb* a) const;

private:
    static constexpr std::size_t width = (n + 1) / 2;

    const TwoLimbs& entry(std::size_t half, std::size_t i, std::size_t offset) const {
        return *reinterpret_cast<const TwoLimbs*>(reinterpret_cast<const char*>(table_[half][i]) + offset);
    }

    /// 17 for 16, so that parts of an entry lie in different banks of the cache.
    TwoLimbs table_[2][width][17];
};

} // namespace velkor
