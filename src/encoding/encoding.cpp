/*
 * Keeps the parameters of an encoding, runs its hash and drives the encodings that need only a
 * digest. Values are checked when they are set and then stored, except tables, which go straight
 * to the hash and the mask. For a digest encoding, begin() starts the hash, updates feed it, and
 * finish() takes the digest and has build() lay out the result; Verify repeats this and compares.
 * One hash object serves all of it, so computing another digest ends a message under way.
 */
#include "encoding/encoding.h"

#include <algorithm>
#include <cstdint>

#include "common/bytes.h"
#include "common/check.h"

namespace velkor {

int Encoding::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) {
    check(nParam < m_parameters.size(), "nParam < SPEC_PARAMS_COUNT");
    pParam = checkBuffer(pParam, size, "pParam != nullptr");
    // nParam counts within the encoding's own list: 1 is SBoxes for CEMSA2 but Inside for CEMSR1.
    const Parameter parameter = m_parameters[nParam];
    bool good = true;
    switch (parameter) {
    case Parameter::Start:
        good = size == m_hash->GetMaxIVSize();
        break;
    case Parameter::Seed:
        // has() stays as it was, so an earlier seed remains in use and a missing one remains
        // missing.
        if (size == 0)
            return Ok;
        [[fallthrough]];
    case Parameter::Salt:
        good = size == m_nDigest;
        break;
    case Parameter::Padding:
        if (size == 0)
            return Ok;
        // A zero ends the padding, so one within it would cut it short.
        good = !memchr(pParam, 0, size);
        break;
    case Parameter::Label:
        good = size > 0;
        break;
    case Parameter::FirstLength:
    case Parameter::SecondLength:
        // The size is tested first, so that the load has its four bytes.
        good = size == 4 && load<std::uint32_t>(pParam) <= m_nDigest;
        break;
    case Parameter::SBoxes:
    case Parameter::Matrix:
        return setTable(parameter == Parameter::Matrix, pParam, size, flags);
    default:
        break;
    }
    if (!good)
        return ErrBadParamValue;
    // A value of no bytes still counts as set, and CEMSR1 picks its hash length by that.
    m_values[std::size_t(parameter)] = {true, SecureBuffer(pParam, size)};
    return Ok;
}

int Encoding::setTable(bool matrix, const void* pParam, std::size_t size, unsigned flags) {
    // DSTU 7564 has S-boxes and matrix, GOST 34.311-95 an S-box and its running state.
    const std::size_t tables = m_hash->GetSpecParamCount();
    if (size == 0 || tables == 0 || (matrix && tables != 2))
        return ErrBadParamValue;
    const int code = m_hash->SetSpecParam(matrix, pParam, size, flags);
    // The mask hashes too and needs the same tables; it gets them once the hash has accepted them.
    return code == Ok && m_mask ? m_mask->SetSpecParam(matrix ? 3 : 0, pParam, size, flags) : code;
}

SecureBuffer Encoding::turned(const void* bytes, std::size_t len) {
    SecureBuffer out(len);
    const auto from = static_cast<const unsigned char*>(bytes);
    std::reverse_copy(from, from + len, out.data());
    return out;
}

void Encoding::digest(unsigned char* out, std::size_t len, std::initializer_list<Piece> message) {
    // Starting over drops whatever the hash was fed before.
    startHash();
    for (const Piece& piece : message)
        m_hash->Update(piece.data, piece.len);
    m_hash->Finish();
    m_hash->GetDigest(out, len);
}

void Encoding::mask(unsigned char* data, std::size_t len, Piece seed) {
    SecureBuffer stream(len);
    // It ends after 2^32 digests.
    if (m_mask->DeriveKey(seed.data, seed.len, stream.data(), len) != Ok)
        throw std::bad_alloc();
    // Xor undoes itself, so the same call masks and unmasks.
    xorBytes(data, data, stream.data(), len);
}

void DigestEncoding::begin(const void* pSrc, std::size_t srcLen) {
    startHash();
    m_hash->Update(pSrc, srcLen);
    m_bEmpty = srcLen == 0;
}

SecureBuffer DigestEncoding::finish(std::size_t bits) {
    SecureBuffer em(length(bits));
    unsigned char digest[maxDigest];
    WipeAtExit guard(digest);
    m_hash->Finish();
    // The digest must be out before build(), which may use the hash again, as CEMSA4 does.
    m_hash->GetDigest(digest, m_nDigest);
    build(em.data(), em.size(), bits, digest);
    return em;
}

int DigestEncoding::checkRoom(std::size_t bits, std::size_t&) const {
    return length(bits) ? Ok : ErrBadKeySize;
}

int DigestEncoding::Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
                           std::size_t& dstLen) {
    pDst = checkBuffer(pDst, bits, "pDst != nullptr");
    if (!pSrc)
        return ErrNullPointer;
    // These refusals come before begin(), so they leave a message under way as it was.
    if (const int code = checkRoom(bits, dstLen))
        return code;
    if (!ready())
        return ErrMissingParam;
    begin(pSrc, srcLen);
    return EncodeFinish(bits, pDst, dstLen);
}

int DigestEncoding::EncodeInit(const void* pSrc, std::size_t srcLen) {
    if (!pSrc)
        return ErrNullPointer;
    if (!ready())
        return ErrMissingParam;
    begin(pSrc, srcLen);
    return Ok;
}

int DigestEncoding::EncodeUpdate(const void* pSrc, std::size_t srcLen) {
    if (!pSrc)
        return ErrNullPointer;
    // Stays true only while each piece is empty; CEMSA2 chooses its first byte by it.
    m_bEmpty = m_bEmpty && srcLen == 0;
    return m_hash->Update(pSrc, srcLen);
}

int DigestEncoding::EncodeFinish(std::size_t bits, void* pDst, std::size_t& dstLen) {
    pDst = checkBuffer(pDst, bits, "pDst != nullptr");
    if (const int code = m_hash->Update(nullptr, 0)) // no message under way
        return code;
    // Asked before finish(), so after a refusal the message is still open and the call can be
    // repeated with other arguments.
    if (const int code = checkRoom(bits, dstLen))
        return code;
    const SecureBuffer em = finish(bits);
    std::reverse_copy(em.data(), em.data() + em.size(), static_cast<unsigned char*>(pDst));
    dstLen = em.size();
    return Ok;
}

int DigestEncoding::Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
                           std::size_t bits) {
    pMsg = checkBuffer(pMsg, msgLen, "pMsg != nullptr");
    pEMsg = checkBuffer(pEMsg, emLen, "pEMsg != nullptr");
    if (length(bits) == 0)
        return ErrBadKeySize;
    // Equal lengths also keep the memcmp below within both buffers.
    if (emLen != length(bits))
        return ErrVerification;
    begin(pMsg, msgLen);
    return memcmp(finish(bits).data(), turned(pEMsg, emLen).data(), emLen) == 0 ? Ok : ErrVerification;
}

} // namespace velkor
