/*
 * Ties two parts of a message together in one hash and carries only the inside part along with it.
 * Encode takes that part from a parameter and the other as its source. Decode returns the inside
 * part and checks it with the parameter Beside, Verify with its argument; both recompute H through
 * the bind() that Encode uses.
 */
#include "encoding/emsr1.h"

#include <algorithm>
#include <cstdint>

#include "common/bytes.h"
#include "common/check.h"

namespace velkor {

std::size_t CEMSR1::hashLength(Parameter which) const {
    // SetSpecParam admits only four bytes holding at most m_nDigest, so the load and the uses of H
    // stay in bounds.
    return has(which) ? load<std::uint32_t>(value(which).data()) : m_nDigest;
}

void CEMSR1::bind(unsigned char* H, Piece inside, Piece beside) {
    unsigned char sizes[16];
    // With the lengths in front, the parts ab, c and a, bc are hashed differently.
    store<std::uint64_t>(sizes, inside.len);
    store<std::uint64_t>(sizes + 8, beside.len);
    digest(H, m_nDigest, {sizes, inside, beside, value(Parameter::Extra)});
}

int CEMSR1::compare(const SecureBuffer& em, std::size_t h, Piece beside) {
    unsigned char H[maxDigest];
    // Callers must have made sure that em has at least h bytes, or the subtraction wraps.
    bind(H, {em.data() + h, em.size() - h}, beside);
    return memcmp(H, em.data(), h) == 0 ? Ok : ErrVerification;
}

int CEMSR1::Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst, std::size_t& dstLen) {
    pDst = checkBuffer(pDst, bits, "pDst != nullptr");
    if (!pSrc && srcLen > 0)
        return ErrNullPointer;
    const SecureBuffer& inside = value(Parameter::Inside);
    const std::size_t h =
        hashLength(has(Parameter::Inside) ? Parameter::FirstLength : Parameter::SecondLength);
    if (bits / 8 < h)
        return ErrBadKeySize;
    // With room for 32 bytes and h = 20, inside may have 12.
    if (bits / 8 - h < inside.size())
        return ErrBadParamValue;
    unsigned char H[maxDigest];
    bind(H, inside, {pSrc, srcLen});
    const auto out = static_cast<unsigned char*>(pDst);
    // H leads the encoded message, so it ends up last in the caller's order: H = 1 2 and inside =
    // 3 4 are written as 4 3 2 1.
    std::reverse_copy(inside.data(), inside.data() + inside.size(), out);
    std::reverse_copy(H, H + h, out + inside.size());
    dstLen = inside.size() + h;
    return Ok;
}

int CEMSR1::Decode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst, std::size_t& dstLen) {
    pSrc = checkBuffer(pSrc, srcLen, "pSrc != nullptr");
    pDst = checkBuffer(pDst, srcLen, "pDst != nullptr");
    const std::size_t h =
        hashLength(has(Parameter::Beside) ? Parameter::SecondLength : Parameter::FirstLength);
    if (bits / 8 < h)
        return ErrBadKeySize;
    if (h == 0 || srcLen < h) // nothing to compare would pass for any message
        return ErrVerification;
    const SecureBuffer em = turned(pSrc, srcLen);
    // This precedes the comparison, so pDst and dstLen are filled even when the result is
    // ErrVerification.
    std::copy(em.data() + h, em.data() + srcLen, static_cast<unsigned char*>(pDst));
    dstLen = srcLen - h;
    return compare(em, h, value(Parameter::Beside));
}

int CEMSR1::Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
                   std::size_t bits) {
    pMsg = checkBuffer(pMsg, msgLen, "pMsg != nullptr");
    pEMsg = checkBuffer(pEMsg, emLen, "pEMsg != nullptr");
    const std::size_t h = hashLength(Parameter::FirstLength);
    if (bits / 8 < h)
        return ErrBadKeySize;
    return h == 0 || emLen < h ? ErrVerification : compare(turned(pEMsg, emLen), h, {pMsg, msgLen});
}

} // namespace velkor
