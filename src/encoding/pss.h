#pragma once

#include "encoding/encoding.h"

namespace velkor {

/// PSS (RFC 8017, 9.1) with a salt as long as the digest. The encoded message is
///
///     ((0 ... 0  01  inside  salt) xor MGF1(H))  H  BC,     H = hash(length of inside, inside, digest, salt)
///
/// where PSS has nothing inside. It is as long as the modulus, but in the RFC a byte shorter for moduli of
/// 8k + 1 bits.
class CEMSA4 : public DigestEncoding {
public:
    CEMSA4(unsigned algId, Owned<IHash> hash, Owned<IKDF> mask)
        : CEMSA4(algId, parameters, std::move(hash), std::move(mask)) {}
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) override;
    int Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
               std::size_t bits) override;

protected:
    static constexpr int notEncoded = ErrWeakKey; ///< what has not the form above

    CEMSA4(unsigned algId, std::span<const Parameter> layout, Owned<IHash> hash, Owned<IKDF> mask)
        : DigestEncoding(algId, layout, std::move(hash), std::move(mask)) {}

    bool fits(std::size_t bits, std::size_t insideLen) const {
        return bits / 8 >= 2 * m_nDigest + 2 + insideLen;
    }
    /// The part inside an encoded message. -15 tells that the message does not belong to it.
    int open(SecureBuffer& inside, Piece message, const void* pEMsg, std::size_t emLen, std::size_t bits);

private:
    static constexpr Parameter parameters[] = {Parameter::Start, Parameter::Salt, Parameter::SBoxes,
                                               Parameter::Matrix};

    std::size_t length(std::size_t bits) const override {
        return fits(bits, value(Parameter::Inside).size()) ? bytesFor(bits) : 0;
    }
    void build(unsigned char* em, std::size_t emLen, std::size_t bits, const unsigned char* digest) override;
    bool ready() const override { return has(Parameter::Salt); }
    /// H for the digest of the message.
    void bind(unsigned char* H, Piece inside, const unsigned char* digest, const unsigned char* salt);
};

/// PSS with a part of the message inside, which Decode gives back.
class CEMSR3 : public CEMSA4 {
public:
    CEMSR3(unsigned algId, Owned<IHash> hash, Owned<IKDF> mask)
        : CEMSA4(algId, parameters, std::move(hash), std::move(mask)) {}
    int SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) override {
        return Encoding::SetSpecParam(nParam, pParam, size, flags);
    }
    int Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override;
    int Decode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override;
    int Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
               std::size_t bits) override;

private:
    static constexpr Parameter parameters[] = {Parameter::Start,  Parameter::Salt,   Parameter::Inside,
                                               Parameter::Beside, Parameter::SBoxes, Parameter::Matrix};
};

} // namespace velkor
