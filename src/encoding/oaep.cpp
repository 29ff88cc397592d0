/*
 * Pads a message for encryption and takes the padding off again. Encode lays out seed and data
 * block and masks them; open() undoes this for both Decode and Verify. Past the length test,
 * open() gathers the result of each check in one value and branches on it once, so that timing
 * doesn't tell which check failed.
 */
#include "encoding/oaep.h"

#include <algorithm>

#include "bignum/limbs.h"
#include "common/check.h"

namespace velkor {

int CEME2::Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst, std::size_t& dstLen) {
    pSrc = checkBuffer(pSrc, srcLen, "pSrc != nullptr");
    pDst = checkBuffer(pDst, bits, "pDst != nullptr");
    if (!has(Parameter::Seed))
        return ErrMissingParam;
    const std::size_t least = 2 * m_nDigest + 2;
    // With SHA-1 the fixed parts take 42 bytes, so 1024 bits carry up to 86. The first test keeps
    // the subtraction from wrapping.
    if (bits / 8 < least || bits / 8 - least < srcLen)
        return ErrBadKeySize;
    // The leading 00 and the zeros before 01 are not written below; they are what the new buffer
    // holds.
    SecureBuffer em(bytesFor(bits));
    unsigned char *const seed = em.data() + 1, *const block = seed + m_nDigest,
                         *const end = em.data() + em.size();
    std::copy_n(value(Parameter::Seed).data(), m_nDigest, seed);
    digest(block, m_nDigest, {value(Parameter::Label)});
    std::copy_n(static_cast<const unsigned char*>(pSrc), srcLen, end - srcLen);
    end[-1 - std::ptrdiff_t(srcLen)] = 0x01;
    const std::size_t blockLen = std::size_t(end - block);
    mask(block, blockLen, {seed, m_nDigest});
    // The mask comes from the block as already masked, so open() has to unmask the seed first.
    mask(seed, m_nDigest, {block, blockLen});
    std::reverse_copy(em.data(), end, static_cast<unsigned char*>(pDst));
    dstLen = em.size();
    return Ok;
}

int CEME2::open(SecureBuffer& message, const void* pEMsg, std::size_t emLen) {
    if (emLen < 2 * m_nDigest + 2)
        return ErrVerification;
    SecureBuffer em = turned(pEMsg, emLen);
    unsigned char *const seed = em.data() + 1, *const block = seed + m_nDigest;
    const std::size_t blockLen = emLen - 1 - m_nDigest;
    mask(seed, m_nDigest, {block, blockLen});
    mask(block, blockLen, {seed, m_nDigest});
    unsigned char label[maxDigest];
    digest(label, m_nDigest, {value(Parameter::Label)});

    // All ones while nothing but zeros was seen after the digest of the label.
    Limb before = ~Limb(0), wrong = em.data()[0], start = 0;
    for (std::size_t i = 0; i < m_nDigest; ++i)
        wrong |= label[i] ^ block[i];
    for (std::size_t i = m_nDigest; i < blockLen; ++i) {
        // (0 + 255) >> 8 is 0, while bytes from 1 to 255 give 1, so no branch depends on the byte.
        const Limb notZero = maskOf((Limb(block[i]) + 0xFF) >> 8);
        wrong |= before & notZero & (block[i] ^ 0x01);
        // Only the first nonzero byte counts, since before is 0 after it. If 00 00 01 follows a
        // 20-byte digest, i is 22 and the message starts at 23.
        start |= before & notZero & (i + 1);
        before &= ~notZero;
    }
    // before is still set if the block had no nonzero byte after the digest.
    if (declassify((wrong | before) != 0))
        return ErrVerification;
    start = declassify(start);
    message = SecureBuffer(block + start, blockLen - start);
    return Ok;
}

int CEME2::Decode(const void* pSrc, std::size_t srcLen, std::size_t, void* pDst, std::size_t& dstLen) {
    pSrc = checkBuffer(pSrc, srcLen, "pSrc != nullptr");
    pDst = checkBuffer(pDst, srcLen, "pDst != nullptr");
    SecureBuffer message;
    if (const int code = open(message, pSrc, srcLen))
        return code;
    std::copy_n(message.data(), message.size(), static_cast<unsigned char*>(pDst));
    dstLen = message.size();
    // An empty message passes open() but is reported as ErrOutOfRange, with dstLen 0.
    return message.empty() ? ErrOutOfRange : Ok;
}

int CEME2::Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen, std::size_t) {
    pMsg = checkBuffer(pMsg, msgLen, "pMsg != nullptr");
    pEMsg = checkBuffer(pEMsg, emLen, "pEMsg != nullptr");
    SecureBuffer message;
    if (const int code = open(message, pEMsg, emLen))
        return code;
    // The comparison below takes one length for both sides.
    if (message.size() != msgLen)
        return ErrOutOfRange;
    return equalConstantTime(message.data(), pMsg, msgLen) ? Ok : ErrVerification;
}

} // namespace velkor
