/*
 * Computes a Poly1305 tag: SetKey splits the key into r and s, blocks are added to h and
 * multiplied by r, and FinishBits takes in the rest, reduces h fully and adds s. digest copies the
 * result, so it has to follow FinishBits. Between blocks h is reduced only in part.
 */
#include "cipher/poly1305.h"

#include <algorithm>

#include "bignum/limbs.h"
#include "common/bytes.h"
#include "common/stack.h"

using namespace velkor;

namespace {

constexpr std::uint64_t low44 = (std::uint64_t(1) << 44) - 1, low42 = (std::uint64_t(1) << 42) - 1;

/// A 128-bit number in three limbs.
inline void split(std::uint64_t (&limbs)[3], std::uint64_t low, std::uint64_t high) {
    // The limbs get bits 0 to 43, 44 to 87 and 88 to 127. The middle one joins 20 bits of low to
    // 24 bits of high.
    limbs[0] = low & low44;
    limbs[1] = (low >> 44 | high << 20) & low44;
    limbs[2] = high >> 24;
}

} // namespace

CPoly1305::~CPoly1305() {
    wipe(m_r);
    wipe(m_h);
    wipe(m_s);
    wipe(m_tag);
}

int CPoly1305::SetKey(const void* key, std::size_t bits) {
    if (bits != 256)
        return ErrBadPoly1305Key;
    auto bytes = static_cast<const unsigned char*>(key);
    // The masks clear the bits of r that Poly1305 requires to be 0; r is below 2^124 afterwards.
    split(m_r, load<std::uint64_t>(bytes) & 0x0ffffffc0fffffff,
          load<std::uint64_t>(bytes + 8) & 0x0ffffffc0ffffffc);
    m_s[0] = load<std::uint64_t>(bytes + 16);
    m_s[1] = load<std::uint64_t>(bytes + 24);
    return Ok;
}

void CPoly1305::Reset() {
    std::fill(m_h, m_h + 3, 0);
    m_nFill = 0;
}

void CPoly1305::absorb(const unsigned char* blocks, std::size_t count, std::uint64_t top) {
    sealed<leafRoom>([&] { multiply(blocks, count, top); });
}

void CPoly1305::multiply(const unsigned char* blocks, std::size_t count, std::uint64_t top) {
    markStack();
    const std::uint64_t r0 = m_r[0], r1 = m_r[1], r2 = m_r[2];
    // What passes 2^132 comes back times 4 * 5, since 2^130 = 5.
    const std::uint64_t q1 = 20 * r1, q2 = 20 * r2;
    std::uint64_t h0 = m_h[0], h1 = m_h[1], h2 = m_h[2];
    for (; count > 0; --count, blocks += 16) {
        std::uint64_t b[3];
        split(b, load<std::uint64_t>(blocks), load<std::uint64_t>(blocks + 8));
        h0 += b[0];
        h1 += b[1];
        // The third limb starts at bit 88, so its bit 40 is 2^128, the bit just above a block of
        // 16 bytes.
        h2 += b[2] | top << 40;
        const DoubleLimb d0 = DoubleLimb(h0) * r0 + DoubleLimb(h1) * q2 + DoubleLimb(h2) * q1;
        DoubleLimb d1 = DoubleLimb(h0) * r1 + DoubleLimb(h1) * r0 + DoubleLimb(h2) * q2;
        DoubleLimb d2 = DoubleLimb(h0) * r2 + DoubleLimb(h1) * r1 + DoubleLimb(h2) * r0;
        d1 += std::uint64_t(d0 >> 44);
        d2 += std::uint64_t(d1 >> 44);
        // What passes bit 42 of the third limb counts multiples of 2^130 and returns to the lowest
        // limb times 5.
        h0 = (std::uint64_t(d0) & low44) + 5 * std::uint64_t(d2 >> 42);
        // h1 is not masked again and may slightly exceed 44 bits. The sums of the next round have
        // room for that, and FinishBits carries it on.
        h1 = (std::uint64_t(d1) & low44) + (h0 >> 44);
        h2 = std::uint64_t(d2) & low42;
        h0 &= low44;
    }
    m_h[0] = h0;
    m_h[1] = h1;
    m_h[2] = h2;
}

int CPoly1305::FinishBits(unsigned char lastByte, std::size_t nBits) {
    if (nBits > 7)
        return ErrBadLength;
    if (nBits > 0) {
        // The shift binds before the and: for nBits 3 the mask is 0x1fe0, which keeps the top
        // three bits of the byte.
        const auto last = static_cast<unsigned char>(lastByte & 0xff00 >> nBits);
        Update(&last, 1);
    }
    if (m_nFill > 0) {
        // A short block carries its top bit right behind its data, hence top 0 in absorb. After 5
        // bytes the mark is worth 2^40. m_nFill must be below 16 here.
        m_block[m_nFill] = 1;
        std::fill(m_block + m_nFill + 1, m_block + blockSize, 0);
        absorb(m_block, 1, 0);
        m_nFill = 0;
    }

    // Carry through, then subtract 2^130 - 5 if h is not below it: if h + 5 reaches 2^130.
    std::uint64_t h0 = m_h[0], h1 = m_h[1], h2 = m_h[2];
    // A carry out of h2 comes back into h0 and can overflow it again, so one pass is not enough.
    for (int i = 0; i < 2; ++i) {
        h1 += h0 >> 44;
        h0 &= low44;
        h2 += h1 >> 44;
        h1 &= low44;
        h0 += 5 * (h2 >> 42);
        h2 &= low42;
    }
    const std::uint64_t g0 = h0 + 5, g1 = h1 + (g0 >> 44), g2 = h2 + (g1 >> 44);
    // g2 reaches bit 42 just when h + 5 reaches 2^130. For h = 2^130 - 5 the low bits of g are 0,
    // which is the reduced value. The mask selects h or g without a branch on secret data.
    const std::uint64_t mask = maskOf(g2 >> 42);
    h0 = (h0 & ~mask) | (g0 & low44 & mask);
    h1 = (h1 & ~mask) | (g1 & low44 & mask);
    h2 = (h2 & ~mask) | (g2 & low42 & mask);

    // The limbs are packed into two 64-bit words. Bits of h from 2^128 up fall away, as does the
    // carry out of the upper word: the tag is a sum modulo 2^128.
    const DoubleLimb sum = DoubleLimb(h0 | h1 << 44) + m_s[0];
    m_tag[0] = std::uint64_t(sum);
    m_tag[1] = (h1 >> 20 | h2 << 24) + m_s[1] + std::uint64_t(sum >> 64);
    return Ok;
}

void CPoly1305::digest(void* out, std::size_t len) const { memcpy(out, m_tag, len); }
