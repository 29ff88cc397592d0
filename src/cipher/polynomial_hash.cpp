#include "cipher/polynomial_hash.h"

#include <string.h>

#include "common/bytes.h"
#include "common/memory.h"

namespace velkor {

namespace {

using Word = unsigned long;

void set(WideFactor<1>& f, const Word* a) { f.word = CarrylessFactor(*a); }

template <int n>
void set(WideFactor<n>& f, const Word* a) {
    Word sum[n / 2];
    for (int i = 0; i < n / 2; ++i)
        sum[i] = a[i] ^ a[n / 2 + i];
    set(f.low, a);
    set(f.high, a + n / 2);
    set(f.sum, sum);
}

inline void multiply(Word* r, const WideFactor<1>& f, const Word* a) {
    const Wide product = multiplyCarryless(*a, f.word);
    r[0] = Word(product);
    r[1] = Word(product >> 64);
}

/// r[0..2n) = f * a. r must not overlap a.
template <int n>
inline void multiply(Word* r, const WideFactor<n>& f, const Word* a) {
    Word sum[n / 2], middle[n];
    for (int i = 0; i < n / 2; ++i)
        sum[i] = a[i] ^ a[n / 2 + i];
    multiply(r, f.low, a);
    multiply(r + n, f.high, a + n / 2);
    multiply(middle, f.sum, sum);
    for (int i = 0; i < n; ++i)
        middle[i] ^= r[i] ^ r[n + i];
    for (int i = 0; i < n; ++i)
        r[n / 2 + i] ^= middle[i];
}

/// r[0..nb) = r[0..2 nb) in the field.
template <int nb>
inline void reduce(Word* r) {
    constexpr Word tail = fieldTail<nb>;
    for (int i = 2 * nb - 1; i >= nb; --i) {
        Wide folded = 0;
        for (int bit = 0; bit < 11; ++bit)
            if (tail >> bit & 1)
                folded ^= Wide(r[i]) << bit;
        r[i - nb] ^= Word(folded);
        r[i - nb + 1] ^= Word(folded >> 64);
    }
}

} // namespace

template <std::size_t blockSize>
void PolynomialHash<blockSize>::start(const void* point) {
    Word a[nb], square[2 * nb];
    WipeAtExit wipedPoint(a), wipedSquare(square);
    memcpy(a, point, blockSize);
    set(m_point, a);
    multiply(square, m_point, a);
    reduce<nb>(square);
    set(m_square, square);
    memset(m_value, 0, blockSize);
}

template <std::size_t blockSize>
void PolynomialHash<blockSize>::absorb(const void* blocks, std::size_t nBlocks) {
    auto from = static_cast<const unsigned char*>(blocks);
    Word value[2 * nb] = {}, sum[nb], next[2 * nb];
    memcpy(value, m_value, blockSize);
    if (nBlocks % 2 != 0) {
        xorBytes(sum, value, from, blockSize);
        multiply(value, m_point, sum);
        reduce<nb>(value);
        from += blockSize;
    }
    // Two blocks at a time, whose products do not wait for each other: (value + first) point^2 + second
    // point.
    for (nBlocks /= 2; nBlocks > 0; --nBlocks, from += 2 * blockSize) {
        xorBytes(sum, value, from, blockSize);
        multiply(value, m_square, sum);
        memcpy(sum, from + blockSize, blockSize);
        multiply(next, m_point, sum);
        for (int i = 0; i < 2 * nb; ++i)
            value[i] ^= next[i];
        reduce<nb>(value);
    }
    memcpy(m_value, value, blockSize);
}

template <std::size_t blockSize>
void PolynomialHash<blockSize>::add(const void* block) {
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
