#pragma once

#include <string_view>

#include "encoding/encoding.h"

namespace velkor {

/// What stands for a hash in encoded messages.
struct HashName {
    unsigned hash;        ///< its number in velkor::alg
    unsigned char number; ///< that of ISO/IEC 10118
    std::string_view oid; ///< in DER without tag and length; empty if CEMSA3 is not for it
};

/// Null for a hash that has none.
const HashName* hashName(unsigned hash);

/// The leftmost bits of the digest (IEEE 1363, EMSA1).
class CEMSA1 : public DigestEncoding {
public:
    CEMSA1(unsigned algId, Owned<IHash> hash) : DigestEncoding(algId, parameters, std::move(hash)) {}
    /// Ignores zeros on top: RSA gives numbers as long as its modulus.
    int Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
               std::size_t bits) override;

private:
    static constexpr Parameter parameters[] = {Parameter::Start, Parameter::SBoxes, Parameter::Matrix};

    std::size_t length(std::size_t bits) const override { return bytesFor(bits); }
    void build(unsigned char* em, std::size_t emLen, std::size_t bits, const unsigned char* digest) override;
};

/// 6B BB ... BB BA, the digest, a byte for the hash and CC; an empty message begins with 4B (ANSI X9.31).
class CEMSA2 : public DigestEncoding {
public:
    CEMSA2(unsigned algId, const HashName& name, Owned<IHash> hash)
        : DigestEncoding(algId, parameters, std::move(hash)), m_name(name) {}
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) override;

private:
    static constexpr Parameter parameters[] = {Parameter::Start, Parameter::SBoxes};

    std::size_t length(std::size_t bits) const override {
        return bits / 8 < m_nDigest + 5 ? 0 : bits / 8 + (bits % 8 == 7);
    }
    void build(unsigned char* em, std::size_t emLen, std::size_t bits, const unsigned char* digest) override;
    int checkRoom(std::size_t bits, std::size_t& dstLen) const override;

    const HashName& m_name;
};

/// 00 01 FF ... FF 00 and the digest with its algorithm in DER (RFC 8017, 9.2).
class CEMSA3 : public DigestEncoding {
public:
    CEMSA3(unsigned algId, const HashName& name, Owned<IHash> hash)
        : DigestEncoding(algId, {}, std::move(hash)), m_name(name) {}

private:
    std::size_t length(std::size_t bits) const override;
    void build(unsigned char* em, std::size_t emLen, std::size_t bits, const unsigned char* digest) override;

    const HashName& m_name;
};

} // namespace velkor
