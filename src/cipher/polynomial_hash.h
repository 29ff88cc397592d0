#pragma once

#include <cstddef>

#include "common/carryless.h"

namespace velkor {

/// The field GF(2^(64 nb)) of DSTU 7624:2014: bit i of a little-endian block is the coefficient of x^i. This
/// is what x^(64 nb) reduces to.
template <int nb>
constexpr unsigned long fieldTail = nb == 2   ? 0x87
                                    : nb == 4 ? 0x425
                                              : 0x125;

/// A factor of n words for many products by Karatsuba's method.
template <int n>
struct WideFactor {
    WideFactor<n / 2> low, high, sum;
};

template <>
struct WideFactor<1> {
    CarrylessFactor word;
};

/// Authenticates blocks by evaluating them as a polynomial at a secret point of the field: GCM and GMAC.
/// Time depends on the number of blocks alone.
template <std::size_t blockSize>
class PolynomialHash {
public:
    /// Sets the point and starts again.
    void start(const void* point);
    /// value = (value + block) * point for each block.
    void absorb(const void* blocks, std::size_t nBlocks);
    /// value = value + block.
    void add(const void* block);
    void copyValue(void* out) const;

private:
    static constexpr int nb = blockSize / 8;

    WideFactor<nb> m_point, m_square;
    unsigned long m_value[nb];
};

extern template class PolynomialHash<16>;
extern template class PolynomialHash<32>;
extern template class PolynomialHash<64>;

} // namespace velkor
