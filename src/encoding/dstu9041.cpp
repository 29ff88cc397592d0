/*
 * Packs a short message into a block of fixed size with a digest over its length, filling and
 * bytes, and unpacks it again. Decode recomputes the digest before it hands out anything, and
 * Verify decodes and compares.
 */
#include "encoding/dstu9041.h"

#include <algorithm>
#include <cstdint>

#include "common/bytes.h"
#include "common/check.h"

namespace velkor {

int CEMEDSTU9041::Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
                         std::size_t& dstLen) {
    pSrc = checkBuffer(pSrc, srcLen, "pSrc != nullptr");
    check(pDst != nullptr, "pDst != nullptr");
    // For the 32-byte block the longest message has 32 - 4 - 3 = 25 bytes.
    if (bits > 8 * m_size || srcLen > longest())
        return ErrBadLength;
    // Nothing below writes the filling, so it relies on a new buffer holding zeros.
    SecureBuffer em(m_size);
    unsigned char* const hashed = em.data() + 1 + m_nCheck;
    em.data()[0] = 0x01;
    // 25 bytes are stored as 200. Length and message must be in place before the digest is taken
    // over them.
    storeBig(hashed, std::uint16_t(8 * srcLen));
    std::copy_n(static_cast<const unsigned char*>(pSrc), srcLen, em.data() + m_size - srcLen);
    digest(em.data() + 1, m_nCheck, {{hashed, longest() + 2}});
    // dstLen is not read, so pDst must have room for the whole block.
    std::copy_n(em.data(), m_size, static_cast<unsigned char*>(pDst));
    dstLen = m_size;
    return Ok;
}

int CEMEDSTU9041::Decode(const void* pSrc, std::size_t srcLen, std::size_t, void* pDst, std::size_t& dstLen) {
    pSrc = checkBuffer(pSrc, srcLen, "pSrc != nullptr");
    pDst = checkBuffer(pDst, srcLen, "pDst != nullptr");
    if (srcLen != m_size)
        return ErrBadLength;
    const auto em = static_cast<const unsigned char*>(pSrc), hashed = em + 1 + m_nCheck;
    if (em[0] != 0x01)
        return ErrUnknownAlgorithm;
    unsigned char expected[maxDigest];
    digest(expected, m_nCheck, {{hashed, longest() + 2}});
    const std::size_t len = loadBig<std::uint16_t>(hashed) / 8;
    // The length must be tested before the copy: its 16 bits could name up to 8191 bytes, far
    // beyond the block.
    if (!equalConstantTime(em + 1, expected, m_nCheck) || len > longest())
        return ErrVerification;
    memmove(pDst, em + m_size - len, len);
    dstLen = len;
    return Ok;
}

int CEMEDSTU9041::Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
                         std::size_t bits) {
    pMsg = checkBuffer(pMsg, msgLen, "pMsg != nullptr");
    pEMsg = checkBuffer(pEMsg, emLen, "pEMsg != nullptr");
    SecureBuffer message(longest());
    std::size_t len = 0;
    // Any failure of Decode becomes ErrVerification. The lengths are compared first, so that no
    // more than msgLen bytes of pMsg are read.
    return Decode(pEMsg, emLen, bits, message.data(), len) == Ok && len == msgLen &&
                   equalConstantTime(message.data(), pMsg, len)
               ? Ok
               : ErrVerification;
}

} // namespace velkor
