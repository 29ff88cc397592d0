#include "encoding/emsa.h"

#include <algorithm>

#include <velkor/algorithm.h>

namespace velkor {

int CEMSA1::Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
                   std::size_t bits) {
    const auto em = static_cast<const unsigned char*>(pEMsg);
    while (em && emLen > length(bits) && em[emLen - 1] == 0)
        --emLen;
    return DigestEncoding::Verify(pMsg, msgLen, pEMsg, emLen, bits);
}

void CEMSA1::build(unsigned char* em, std::size_t emLen, std::size_t bits, const unsigned char* digest) {
    if (emLen > m_nDigest) {
        memcpy(em + emLen - m_nDigest, digest, m_nDigest);
        return;
    }
    const unsigned shift = -bits % 8;
    for (std::size_t i = 0; i < emLen; ++i)
        em[i] = static_cast<unsigned char>(((i ? digest[i - 1] : 0) << 8 | digest[i]) >> shift);
}

int CEMSA2::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) {
    const bool sha = m_hash->GetSpecParamCount() == 0;
    return nParam == 1 && pParam && sha ? ErrUnknownParam
                                        : Encoding::SetSpecParam(nParam, pParam, size, flags);
}

int CEMSA2::checkRoom(std::size_t bits, std::size_t& dstLen) const {
    const std::size_t size = length(bits);
    // 0 is what callers pass who don't state the size of their buffer.
    if (size == 0 || dstLen == 0 || dstLen >= size)
        return size ? Ok : ErrBadKeySize;
    dstLen = size;
    return ErrBadLength;
}

void CEMSA2::build(unsigned char* em, std::size_t emLen, std::size_t, const unsigned char* digest) {
    // ISO/IEC 10118 numbers; the truncated SHA-512 and GOST 34.311-95 borrow those of SHA-512 and SHA-256.
    static constexpr unsigned char ofSha[] = {0x33, 0x38, 0x34, 0x36, 0x35, 0x35, 0x35};
    const unsigned hash = m_hash->GetAlgId();
    memset(em, 0xBB, emLen);
    em[0] = m_bEmpty ? 0x4B : 0x6B;
    unsigned char* const end = em + emLen - m_nDigest - 2;
    end[-1] = 0xBA;
    memcpy(end, digest, m_nDigest);
    end[m_nDigest] = hash == hashId(alg::GOST34311) ? 0x34 : ofSha[hash - hashId(alg::SHA1)];
    end[m_nDigest + 1] = 0xCC;
}

// DigestInfo up to the digest: SEQUENCE { SEQUENCE { hash, NULL }, OCTET STRING }.
static SecureBuffer digestInfo(unsigned hash, std::size_t digestSize) {
    const auto size = static_cast<unsigned char>(digestSize);
    if (hash == hashId(alg::SHA1)) {
        const unsigned char der[] = {0x30, 0x21, 0x30, 0x09, 0x06, 0x05, 0x2B, 0x0E,
                                     0x03, 0x02, 0x1A, 0x05, 0x00, 0x04, 0x14};
        return SecureBuffer(der, sizeof der);
    }
    // The last arcs of 2.16.840.1.101.3.4.2 from SHA-224 to SHA-512/256.
    static constexpr unsigned char arcs[] = {4, 1, 2, 3, 5, 6};
    const unsigned char der[] = {0x30,
                                 static_cast<unsigned char>(17 + size),
                                 0x30,
                                 0x0D,
                                 0x06,
                                 0x09,
                                 0x60,
                                 0x86,
                                 0x48,
                                 0x01,
                                 0x65,
                                 0x03,
                                 0x04,
                                 0x02,
                                 arcs[hash - hashId(alg::SHA224)],
                                 0x05,
                                 0x00,
                                 0x04,
                                 size};
    return SecureBuffer(der, sizeof der);
}

std::size_t CEMSA3::length(std::size_t bits) const {
    const std::size_t tail = (m_hash->GetAlgId() == hashId(alg::SHA1) ? 15 : 19) + m_nDigest;
    return bytesFor(bits) < tail + 11 ? 0 : bytesFor(bits);
}

void CEMSA3::build(unsigned char* em, std::size_t emLen, std::size_t, const unsigned char* digest) {
    const SecureBuffer info = digestInfo(m_hash->GetAlgId(), m_nDigest);
    unsigned char* const end = em + emLen - m_nDigest - info.size();
    memset(em, 0xFF, emLen);
    em[0] = 0x00;
    em[1] = 0x01;
    end[-1] = 0x00;
    memcpy(end, info.data(), info.size());
    memcpy(end + info.size(), digest, m_nDigest);
}

} // namespace velkor
