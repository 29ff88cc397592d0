#pragma once

#include "encoding/encoding.h"

namespace velkor {

/// 00 02, the caller's padding, 00, zeros that fill the modulus, and the message. With padding that fills it,
/// this is the encryption of PKCS #1 v1.5.
class CEME1 : public Encoding {
public:
    explicit CEME1(unsigned algId) : Encoding(algId, parameters) {}
    int Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override;
    int Decode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override;
    int Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
               std::size_t bits) override;

private:
    static constexpr Parameter parameters[] = {Parameter::Padding};
};

} // namespace velkor
