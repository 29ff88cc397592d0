/*
 * Lays a digest out as the number that a signature is made over, in three formats. The base class
 * runs the hash, asks length() for the size and hands build() a buffer of that size with the
 * finished digest. A length of 0 ends the work before build(), so the pointer arithmetic there
 * needs no tests of its own.
 */
#include "encoding/emsa.h"

#include <algorithm>

#include <velkor/algorithm.h>

namespace velkor {

const HashName* hashName(unsigned hash) {
    // The truncated SHA-512 and GOST 34.311-95 borrow the numbers of SHA-512 and SHA-256.
    static constexpr HashName names[] = {
        {alg::SHA1, 0x33, "\x2B\x0E\x03\x02\x1A"},
        {alg::SHA224, 0x38, "\x60\x86\x48\x01\x65\x03\x04\x02\x04"},
        {alg::SHA256, 0x34, "\x60\x86\x48\x01\x65\x03\x04\x02\x01"},
        {alg::SHA384, 0x36, "\x60\x86\x48\x01\x65\x03\x04\x02\x02"},
        {alg::SHA512, 0x35, "\x60\x86\x48\x01\x65\x03\x04\x02\x03"},
        {alg::SHA512_224, 0x35, "\x60\x86\x48\x01\x65\x03\x04\x02\x05"},
        {alg::SHA512_256, 0x35, "\x60\x86\x48\x01\x65\x03\x04\x02\x06"},
        {alg::GOST34311, 0x34, ""},
    };
    const auto found = std::find_if(std::begin(names), std::end(names),
                                    [=](const HashName& name) { return name.hash == hash; });
    // The table is static, so an encoding can keep a reference to its entry.
    return found == std::end(names) ? nullptr : found;
}

int CEMSA1::Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
                   std::size_t bits) {
    const auto em = static_cast<const unsigned char*>(pEMsg);
    // The caller's last byte is the top one. For 160 bits a 128-byte number can lose 108 zeros
    // here; stopping at length(bits) keeps zeros that belong to the digest.
    while (em && emLen > length(bits) && em[emLen - 1] == 0)
        --emLen;
    return DigestEncoding::Verify(pMsg, msgLen, pEMsg, emLen, bits);
}

void CEMSA1::build(unsigned char* em, std::size_t emLen, std::size_t bits, const unsigned char* digest) {
    if (emLen > m_nDigest) {
        memcpy(em + emLen - m_nDigest, digest, m_nDigest);
        return;
    }
    // The distance from bits up to a whole byte: 163 bits give 5, so 21 bytes of a longer digest
    // move right by 5 and its top 163 bits remain.
    const unsigned shift = -bits % 8;
    for (std::size_t i = 0; i < emLen; ++i)
        em[i] = static_cast<unsigned char>(((i ? digest[i - 1] : 0) << 8 | digest[i]) >> shift);
}

int CEMSA2::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) {
    const int code = Encoding::SetSpecParam(nParam, pParam, size, flags);
    // Without tables in the hash the base class has changed nothing for parameter 1; only its code
    // is replaced.
    return nParam == 1 && m_hash->GetSpecParamCount() == 0 ? ErrUnknownParam : code;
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
    memset(em, 0xBB, emLen);
    em[0] = m_bEmpty ? 0x4B : 0x6B;
    // length() leaves at least two bytes before BA. SHA-1 in 1024 bits: BB fills 1 to 104, BA is
    // at 105, the digest starts at 106, then come 33 and CC.
    unsigned char* const end = em + emLen - m_nDigest - 2;
    end[-1] = 0xBA;
    memcpy(end, digest, m_nDigest);
    end[m_nDigest] = m_name.number;
    end[m_nDigest + 1] = 0xCC;
}

// DigestInfo up to the digest: SEQUENCE { SEQUENCE { hash, NULL }, OCTET STRING }.
static SecureBuffer digestInfo(std::string_view oid, std::size_t digestSize) {
    // One byte is enough for each length, as they stay below 128. For SHA-256, inner is 9 + 4 = 13
    // and the outer length 13 + 32 + 4 = 49.
    const auto inner = static_cast<unsigned char>(oid.size() + 4),
               size = static_cast<unsigned char>(digestSize);
    const unsigned char front[] = {0x30, static_cast<unsigned char>(inner + size + 4), 0x30, inner,
                                   0x06, static_cast<unsigned char>(oid.size())};
    const unsigned char back[] = {0x05, 0x00, 0x04, size};
    SecureBuffer der(sizeof front + oid.size() + sizeof back);
    memcpy(der.data(), front, sizeof front);
    memcpy(der.data() + sizeof front, oid.data(), oid.size());
    memcpy(der.data() + sizeof front + oid.size(), back, sizeof back);
    return der;
}

std::size_t CEMSA3::length(std::size_t bits) const {
    const std::size_t tail = m_name.oid.size() + 10 + m_nDigest;
    // The 11 bytes are 00 01, at least eight FF and 00. SHA-256 has a tail of 9 + 10 + 32 = 51, so
    // it needs 62 bytes.
    return bytesFor(bits) < tail + 11 ? 0 : bytesFor(bits);
}

void CEMSA3::build(unsigned char* em, std::size_t emLen, std::size_t, const unsigned char* digest) {
    const SecureBuffer info = digestInfo(m_name.oid, m_nDigest);
    unsigned char* const end = em + emLen - m_nDigest - info.size();
    memset(em, 0xFF, emLen);
    em[0] = 0x00;
    em[1] = 0x01;
    end[-1] = 0x00;
    memcpy(end, info.data(), info.size());
    memcpy(end + info.size(), digest, m_nDigest);
}

} // namespace velkor
