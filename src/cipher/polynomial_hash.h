#pragma once

#include <cstddef>

#include "bignum/polynomial_reducer.h"

namespace velkor {

/// The field of DSTU 7624:2014 for a block size: bit i of a little-endian block is the coefficient of x^i.
template <std::size_t blockSize>
constexpr SparsePolynomial blockField = standardPolynomial(fromDSTU7624, 8 * blockSize + 1);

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
    static constexpr std::size_t nb = blockSize / 8;

    /// value = (value + first) * a + second * b.
    void step(const void* first, const Limb* a, const void* second, const Limb* b);

    Limb m_point[nb], m_square[nb], m_value[nb];
};

extern template class PolynomialHash<16>;
extern template class PolynomialHash<32>;
extern template class PolynomialHash<64>;

} // namespace velkor
