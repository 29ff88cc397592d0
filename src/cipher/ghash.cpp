/*
 * Absorbs data into a 128-bit accumulator, multiplying it by the hash key after each 16-byte
 * block. The start call must come first, as it splits the key into the three factors that the
 * multiplication reuses and zeroes the accumulator. Reading the value leaves the state unchanged.
 */
#include "cipher/ghash.h"

#include <string.h>

#include "common/bytes.h"
#include "common/stack.h"

namespace velkor {

void Ghash::start(const unsigned char* h) {
    const auto high = loadBig<std::uint64_t>(h), low = loadBig<std::uint64_t>(h + 8);
    m_hHigh = CarrylessFactor(high);
    m_hLow = CarrylessFactor(low);
    m_hSum = CarrylessFactor(high ^ low);
    m_low = m_high = 0;
}

void Ghash::multiply() {
    markStack();
    const DoubleLimb low = multiplyCarryless(m_low, m_hLow), high = multiplyCarryless(m_high, m_hHigh);
    // Three multiplications do the work of four: (low ^ high) * (hLow ^ hHigh), less the two outer
    // products, leaves the cross terms.
    const DoubleLimb middle = multiplyCarryless(m_low ^ m_high, m_hSum) ^ low ^ high;
    // Both factors and the product stand with their coefficients reversed: that is one place more.
    std::uint64_t w0 = std::uint64_t(low), w1 = std::uint64_t(low >> 64) ^ std::uint64_t(middle);
    std::uint64_t w2 = std::uint64_t(high) ^ std::uint64_t(middle >> 64), w3 = std::uint64_t(high >> 64);
    w3 = w3 << 1 | w2 >> 63;
    w2 = w2 << 1 | w1 >> 63;
    w1 = w1 << 1 | w0 >> 63;
    w0 <<= 1;
    // x^128 = x^7 + x^2 + x + 1.
    w2 ^= w0 ^ w0 >> 1 ^ w0 >> 2 ^ w0 >> 7;
    // These are the bits that the right shifts of w0 pushed out. They must reach w1 before w1
    // itself is folded below.
    w1 ^= w0 << 63 ^ w0 << 62 ^ w0 << 57;
    m_high = w3 ^ w1 ^ w1 >> 1 ^ w1 >> 2 ^ w1 >> 7;
    m_low = w2 ^ w1 << 63 ^ w1 << 62 ^ w1 << 57;
}

void Ghash::update(const void* data, std::size_t len) {
    auto from = static_cast<const unsigned char*>(data);
    for (; len >= 16; len -= 16, from += 16) {
        m_high ^= loadBig<std::uint64_t>(from);
        m_low ^= loadBig<std::uint64_t>(from + 8);
        multiply();
    }
    // Padding closes the block, so 5 bytes followed by 11 hash differently from 16 at once.
    if (len > 0) {
        unsigned char last[16] = {};
        memcpy(last, from, len);
        update(last, 16);
    }
}

void Ghash::updateLengths(std::uint64_t first, std::uint64_t second) {
    m_high ^= 8 * first;
    m_low ^= 8 * second;
    multiply();
}

void Ghash::value(unsigned char* out) const {
    storeBig(out, m_high);
    storeBig(out + 8, m_low);
}

} // namespace velkor
