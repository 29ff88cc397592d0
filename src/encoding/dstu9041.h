#pragma once

#include "encoding/encoding.h"

namespace velkor {

/// The message encoding of DSTU 9041:2020: 01, the end of a digest, the length of the message in bits (2
/// bytes, most significant first), zeros, the message. The digest is that of all that follows it.
class CEMEDSTU9041 : public Encoding {
public:
    /// set: 0 to 3 for 256, 384, 512 and 768 bits.
    CEMEDSTU9041(unsigned algId, unsigned set, Owned<IHash> hash)
        : Encoding(algId, parameters, std::move(hash)), m_size(sizes[set].all), m_nCheck(sizes[set].check) {}
    int Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override;
    int Decode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override;
    int Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
               std::size_t bits) override;

private:
    static constexpr Parameter parameters[] = {Parameter::Start, Parameter::SBoxes, Parameter::Matrix};
    static constexpr struct { std::size_t all, check; } sizes[] = {{32, 4}, {48, 8}, {64, 8}, {96, 16}};

    std::size_t longest() const { return m_size - m_nCheck - 3; }

    const std::size_t m_size;   ///< of an encoded message in bytes
    const std::size_t m_nCheck; ///< bytes of the digest
};

} // namespace velkor
