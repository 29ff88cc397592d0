#pragma once

#include <emmintrin.h>

#include "bignum/limbs.h"

/// Products of polynomials over GF(2), without the processor's instruction for them.
namespace velkor {

/// r = a b and s = c d, two products in one go, for factors of so many 32-bit words; results have as many
/// limbs. Works on all values alike: no look-ups, no branches.
template <std::size_t words>
void multiplyTwo(Limb* r, Limb* s, const Limb* a, const Limb* b, const Limb* c, const Limb* d);

/// r = a^2, of 2n limbs. r must not overlap a.
template <std::size_t n>
[[gnu::always_inline]] inline void square(Limb* r, const Limb* a) {
#pragma GCC unroll 16
    for (std::size_t i = 0; i < n; ++i) {
        // Zeros enter between bytes, between halves of bytes, between pairs of bits and between bits.
        __m128i x = _mm_unpacklo_epi8(_mm_cvtsi64_si128(long(a[i])), __m128i{});
        x = _mm_and_si128(_mm_or_si128(x, _mm_slli_epi64(x, 4)), _mm_set1_epi8(0x0f));
        x = _mm_and_si128(_mm_or_si128(x, _mm_slli_epi64(x, 2)), _mm_set1_epi8(0x33));
        x = _mm_and_si128(_mm_or_si128(x, _mm_slli_epi64(x, 1)), _mm_set1_epi8(0x55));
        _mm_storeu_si128(reinterpret_cast<__m128i*>(r + 2 * i), x);
    }
}

/// The multiples of a polynomial of n limbs by the 16 polynomials of degree below 4, for products with it
/// that are looked up (Lopez and Dahab's comb). The cache tells the other factor: public values only.
template <std::size_t n>
class PolynomialMultiples {
public:
    /// The three top bits of b are zero if n is even.
    explicit PolynomialMultiples(const Limb* b);

    /// r = a b, of 2n limbs. r must not overlap a.
    void multiply(Limb* r, const Limb* a) const;

private:
    static constexpr std::size_t width = (n + 1) / 2;

    __m128i table_[width][16];
};

} // namespace velkor
