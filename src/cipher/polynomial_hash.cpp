/*
 * Evaluates a polynomial over a binary field whose coefficients are the blocks absorbed. start
 * sets the point and its square, absorb takes blocks in pairs through step, and the running value
 * stays in m_value until copyValue.
 */
#include "cipher/polynomial_hash.h"

#include <string.h>

#include "common/bytes.h"
#include "common/stack.h"
#include "field/binary_product.h"

namespace velkor {

// Sets the value to (value ^ first) * a ^ second * b.
template <std::size_t blockSize>
void PolynomialHash<blockSize>::step(const void* first, const Limb* a, const void* second, const Limb* b) {
    Limb x[nb], y[nb];
    TwoLimbs t[2 * nb];
    markStack();
    xorBytes(x, m_value, first, blockSize);
    memcpy(y, second, blockSize);
    multiplyTwo<2 * nb>(t, x, a, y, b);
    // The two products are added before the reduction, so one reduction serves both.
    for (TwoLimbs& products : t)
        products ^= upper(products, products);
    FixedPolynomial<blockField<blockSize>>::reduce(t);
    for (std::size_t i = 0; i < nb; ++i)
        m_value[i] = t[i][0];
}

template <std::size_t blockSize>
void PolynomialHash<blockSize>::start(const void* point) {
    memcpy(m_point, point, blockSize);
    memset(m_value, 0, blockSize);
    // From a value of 0, absorbing the point multiplies it by itself. m_point has to be set by
    // then.
    absorb(point, 1);
    memcpy(m_square, m_value, blockSize);
    memset(m_value, 0, blockSize);
}

template <std::size_t blockSize>
void PolynomialHash<blockSize>::absorb(const void* blocks, std::size_t nBlocks) {
    sealed<leafRoom>([&] {
        auto from = static_cast<const unsigned char*>(blocks);
        // With H the point, (v ^ b1) * H^2 ^ b2 * H equals two single steps, ((v ^ b1) * H ^ b2) *
        // H.
        for (; nBlocks >= 2; nBlocks -= 2, from += 2 * blockSize)
            step(from, m_square, from + blockSize, m_point);
        if (nBlocks > 0) {
            const unsigned char zeros[blockSize] = {};
            // An odd block is multiplied by the point once; the zero block adds nothing.
            step(from, m_point, zeros, m_point);
        }
    });
}

template <std::size_t blockSize>
void PolynomialHash<blockSize>::add(const void* block) {
    // Adds without multiplying, unlike absorb.
    xorBytes(m_value, m_value, block, blockSize);
}

template <std::size_t blockSize>
void PolynomialHash<blockSize>::copyValue(void* out) const {
    memcpy(out, m_value, blockSize);
}

template class PolynomialHash<16>;
template class PolynomialHash<32>;
template class PolynomialHash<64>;

} // namespace velkor
