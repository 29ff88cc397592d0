/*
 * Wraps a message as 00 02, padding, zeros, message, and stores the block in reverse, least
 * significant byte first. The padding is a parameter that has to be set before Encode. Decode and
 * Verify turn the block round again and share the search for the end of the padding.
 */
#include "encoding/eme1.h"

#include <algorithm>

#include "common/check.h"

namespace velkor {
namespace {

bool isZero(unsigned char byte) { return byte == 0; }

/// What follows the padding of an encoded message; null if there is none.
const unsigned char* afterPadding(const SecureBuffer& em) {
    const unsigned char* const end = em.data() + em.size();
    if (em.size() < 3 || em.data()[0] != 0x00 || em.data()[1] != 0x02)
        return nullptr;
    // The first zero ends the padding, so the padding itself must contain none. If that zero is
    // the last byte, the result is the end of the block and not null.
    const unsigned char* const separator = std::find(em.data() + 2, end, 0);
    return separator == end ? nullptr : separator + 1;
}

} // namespace

int CEME1::Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst, std::size_t& dstLen) {
    pSrc = checkBuffer(pSrc, srcLen, "pSrc != nullptr");
    pDst = checkBuffer(pDst, bits, "pDst != nullptr");
    if (!has(Parameter::Padding))
        return ErrMissingParam;
    const SecureBuffer& padding = value(Parameter::Padding);
    // The 3 are 00, 02 and one separating zero. With 2048 bits and 8 bytes of padding, 256 - 11 =
    // 245 bytes are left for the message. Testing head first keeps the subtraction from wrapping.
    const std::size_t head = padding.size() + 3;
    if (bits / 8 < head || bits / 8 - head < srcLen)
        return ErrBadKeySize;
    SecureBuffer em(bytesFor(bits));
    em.data()[1] = 0x02;
    std::copy_n(padding.data(), padding.size(), em.data() + 2);
    // The message goes to the end; what lies between it and the padding stays zero and holds the
    // separator.
    std::copy_n(static_cast<const unsigned char*>(pSrc), srcLen, em.data() + em.size() - srcLen);
    std::reverse_copy(em.data(), em.data() + em.size(), static_cast<unsigned char*>(pDst));
    dstLen = em.size();
    return Ok;
}

int CEME1::Decode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst, std::size_t& dstLen) {
    pSrc = checkBuffer(pSrc, srcLen, "pSrc != nullptr");
    pDst = checkBuffer(pDst, srcLen, "pDst != nullptr");
    if (bits / 8 < srcLen)
        return ErrBadLength;
    const SecureBuffer em = turned(pSrc, srcLen);
    const unsigned char *from = afterPadding(em), *const end = em.data() + srcLen;
    if (!from)
        return ErrVerification;
    // Filling and leading zeros of the message look alike, so both go: a message 00 05 comes back
    // as 05. An empty message or one of zeros alone cannot be recovered and gives ErrOutOfRange.
    from = std::find_if_not(from, end, isZero);
    if (from == end)
        return ErrOutOfRange;
    std::copy(from, end, static_cast<unsigned char*>(pDst));
    dstLen = std::size_t(end - from);
    return Ok;
}

int CEME1::Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
                  std::size_t bits) {
    pMsg = checkBuffer(pMsg, msgLen, "pMsg != nullptr");
    pEMsg = checkBuffer(pEMsg, emLen, "pEMsg != nullptr");
    if (bits / 8 < msgLen || bits / 8 < emLen)
        return ErrBadLength;
    const SecureBuffer em = turned(pEMsg, emLen);
    const unsigned char *const from = afterPadding(em), *const end = em.data() + emLen;
    // The message may begin with zeros as the filling does.
    return from && std::size_t(end - from) >= msgLen && std::all_of(from, end - msgLen, isZero) &&
                   equalConstantTime(end - msgLen, pMsg, msgLen)
               ? Ok
               : ErrVerification;
}

} // namespace velkor
