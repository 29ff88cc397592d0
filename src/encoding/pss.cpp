/*
 * Builds and opens salted signature encodings, which may carry part of the message inside. build()
 * hashes the inside part, the message digest and the salt into H, then masks what stands before H
 * with a stream made from H. open() reverses this, finds the inside part and recomputes H. CEMSA4
 * accepts only an empty inside part, while CEMSR3 can return it. open() tells a wrong layout,
 * notEncoded, from a hash that doesn't match, and Decode relies on the difference.
 */
#include "encoding/pss.h"

#include <algorithm>
#include <cstdint>

#include "common/bytes.h"
#include "common/check.h"

namespace velkor {

/// The bits of the first byte that stay: an encoded message is shorter than the modulus.
static constexpr unsigned char topMask(std::size_t bits) {
    // 1024 bits give 7F, 1023 give 3F, and 1025 give 00, where the whole first byte stays zero.
    return static_cast<unsigned char>(0xFF >> (-bits % 8 + 1));
}

int CEMSA4::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) {
    if (nParam >= GetSpecParamCount())
        return ErrUnknownParam;
    // Null is refused here even with size 0, so an empty value needs a pointer too.
    return pParam ? Encoding::SetSpecParam(nParam, pParam, size, flags) : ErrNullPointer;
}

void CEMSA4::bind(unsigned char* H, Piece inside, const unsigned char* digest, const unsigned char* salt) {
    unsigned char size[8];
    // With nothing inside these are eight zero bytes, just what PSS in PKCS #1 puts before the
    // digest.
    store<std::uint64_t>(size, inside.len);
    Encoding::digest(H, m_nDigest, {size, inside, {digest, m_nDigest}, {salt, m_nDigest}});
}

void CEMSA4::build(unsigned char* em, std::size_t emLen, std::size_t bits, const unsigned char* digest) {
    const SecureBuffer &inside = value(Parameter::Inside), &salt = value(Parameter::Salt);
    unsigned char* const H = em + emLen - 1 - m_nDigest;
    // Laid out from the back: BC, H, salt, inside, 01, and zeros up to the front. With SHA-1, 128
    // bytes and nothing inside, H starts at 107, the salt at 87, and 01 is at 86.
    unsigned char* const tail = H - m_nDigest - inside.size();
    tail[-1] = 0x01;
    std::copy_n(inside.data(), inside.size(), tail);
    std::copy_n(salt.data(), m_nDigest, H - m_nDigest);
    bind(H, inside, digest, salt.data());
    em[emLen - 1] = 0xBC;
    mask(em, std::size_t(H - em), {H, m_nDigest});
    // Has to follow the masking, which fills the top bits as well.
    em[0] &= topMask(bits);
}

int CEMSA4::open(SecureBuffer& inside, Piece message, const void* pEMsg, std::size_t emLen,
                 std::size_t bits) {
    SecureBuffer em = turned(pEMsg, emLen);
    unsigned char digest[maxDigest], expected[maxDigest];
    unsigned char* const H = em.data() + emLen - 1 - m_nDigest;
    unsigned char* const salt = H - m_nDigest;
    if (H[m_nDigest] != 0xBC)
        return notEncoded;
    mask(em.data(), std::size_t(H - em.data()), {H, m_nDigest});
    em.data()[0] &= topMask(bits);
    // The search stops at the salt, so a nonzero salt byte is never taken for the 01.
    const unsigned char* const one =
        std::find_if(em.data(), salt, [](unsigned char byte) { return byte != 0; });
    if (one == salt || *one != 0x01)
        return notEncoded;
    // Set before H is compared, so the caller has the inside part even when the result is
    // ErrVerification.
    inside = SecureBuffer(one + 1, std::size_t(salt - one - 1));
    Encoding::digest(digest, m_nDigest, {message});
    bind(expected, inside, digest, salt);
    return memcmp(H, expected, m_nDigest) == 0 ? Ok : ErrVerification;
}

int CEMSA4::Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
                   std::size_t bits) {
    pMsg = checkBuffer(pMsg, msgLen, "pMsg != nullptr");
    pEMsg = checkBuffer(pEMsg, emLen, "pEMsg != nullptr");
    if (!fits(bits, 0))
        return ErrBadKeySize;
    if (emLen != bytesFor(bits))
        return ErrBadLength;
    // The caller's first byte is the last of the encoded message. Only a wrong one here gives
    // notEncoded; what open() refuses later becomes ErrVerification.
    if (*static_cast<const unsigned char*>(pEMsg) != 0xBC)
        return notEncoded;
    SecureBuffer inside;
    return open(inside, {pMsg, msgLen}, pEMsg, emLen, bits) == Ok && inside.empty() ? Ok : ErrVerification;
}

int CEMSR3::Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst, std::size_t& dstLen) {
    pDst = checkBuffer(pDst, bits, "pDst != nullptr");
    if (!has(Parameter::Salt))
        return ErrMissingParam;
    // Null without a length stands for an empty message; null with a length is passed on as it is.
    return CEMSA4::Encode(pSrc || srcLen > 0 ? pSrc : "", srcLen, bits, pDst, dstLen);
}

int CEMSR3::Decode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst, std::size_t& dstLen) {
    pSrc = checkBuffer(pSrc, srcLen, "pSrc != nullptr");
    pDst = checkBuffer(pDst, dstLen, "pDst != nullptr");
    if (!fits(bits, 0))
        return ErrBadKeySize;
    if (srcLen != bytesFor(bits))
        return ErrBadLength;
    SecureBuffer inside;
    const int code = open(inside, value(Parameter::Beside), pSrc, srcLen, bits);
    // A hash that doesn't match goes on: the inside part is still copied out and the code returned
    // with it.
    if (code == notEncoded)
        return code;
    // dstLen is the room on entry and the size needed on return, even if the room was too small.
    const bool room = dstLen >= inside.size();
    dstLen = inside.size();
    if (!room)
        return notEncoded;
    std::copy_n(inside.data(), inside.size(), static_cast<unsigned char*>(pDst));
    return code;
}

int CEMSR3::Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
                   std::size_t bits) {
    pMsg = checkBuffer(pMsg, msgLen, "pMsg != nullptr");
    pEMsg = checkBuffer(pEMsg, emLen, "pEMsg != nullptr");
    if (!fits(bits, 0))
        return ErrUnsupportedMode;
    if (emLen != bytesFor(bits))
        return ErrBadLength;
    SecureBuffer inside;
    // What was inside is dropped and doesn't affect the result, unlike in CEMSA4, where it must be
    // empty.
    return open(inside, {pMsg, msgLen}, pEMsg, emLen, bits);
}

} // namespace velkor
