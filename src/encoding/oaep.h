#pragma once

#include "encoding/encoding.h"

namespace velkor {

/// OAEP (RFC 8017, 7.1): 00, the seed and a data block, each masked by the other. The data block is the
/// digest of the label, zeros, 01 and the message.
class CEME2 : public Encoding {
public:
    CEME2(unsigned algId, Owned<IHash> hash, Owned<IKDF> mask)
        : Encoding(algId, parameters, std::move(hash), std::move(mask)) {}
    int Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override;
    int Decode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override;
    int Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
               std::size_t bits) override;

private:
    static constexpr Parameter parameters[] = {Parameter::Start, Parameter::Seed, Parameter::Label,
                                               Parameter::SBoxes, Parameter::Matrix};

    /// The message in an encoded message. Every refusal is -15, after a time that depends on lengths alone.
    int open(SecureBuffer& message, const void* pEMsg, std::size_t emLen);
};

} // namespace velkor
