#pragma once

#include "encoding/encoding.h"

namespace velkor {

/// The first bytes of H and the message part that travels inside, with
/// H = hash(length of inside, length of beside, inside, beside, extra).
class CEMSR1 : public Encoding {
public:
    CEMSR1(unsigned algId, Owned<IHash> hash) : Encoding(algId, parameters, std::move(hash)) {}
    int Encode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override;
    int Decode(const void* pSrc, std::size_t srcLen, std::size_t bits, void* pDst,
               std::size_t& dstLen) override;
    int Verify(const void* pMsg, std::size_t msgLen, const void* pEMsg, std::size_t emLen,
               std::size_t bits) override;

private:
    static constexpr Parameter parameters[] = {
        Parameter::Start,        Parameter::Inside, Parameter::Beside, Parameter::FirstLength,
        Parameter::SecondLength, Parameter::Extra,  Parameter::SBoxes, Parameter::Matrix};

    /// How many bytes of H are in use.
    std::size_t hashLength(Parameter which) const;
    void bind(unsigned char* H, Piece inside, Piece beside);
    /// 0 if the encoded message em begins with h bytes of H for its rest and the part beside, else -15.
    int compare(const SecureBuffer& em, std::size_t h, Piece beside);
};

} // namespace velkor
