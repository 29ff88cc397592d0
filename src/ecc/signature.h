#pragma once

#include <velkor/algorithm.h>
#include <velkor/signature.h>

#include "bignum/register.h"
#include "common/memory.h"

namespace velkor {

/// Bytes of r and of s at full width. Ed448 signatures have halves of 57 bytes.
constexpr std::size_t signatureHalf(std::size_t nb) { return nb == 448 ? 57 : (nb + 7) / 8; }

/// The byte conversions of ISignature for a pair of TBigReg<nb> registers.
int loadSignature(std::size_t nb, Limb* r, Limb* s, const void* data, std::size_t len, bool sFirst,
                  bool bigEndian);
int loadSignature(std::size_t nb, Limb* r, Limb* s, const void* data, std::size_t len, unsigned format);
/// trimmed: both halves have as many bytes as the larger number needs.
int saveSignature(std::size_t nb, const Limb* r, const Limb* s, void* out, std::size_t& len, bool sFirst,
                  bool bigEndian, bool trimmed);
int saveSignature(std::size_t nb, const Limb* r, const Limb* s, void* out, std::size_t& len, unsigned format);

} // namespace velkor

/// The signature value of all elliptic-curve schemes of one size. Schemes read and write r and s directly.
template <std::size_t Nb>
class VELKOR_API TECSignature final : public ISignature, public TMemAligner<16> {
public:
    explicit TECSignature(unsigned algId) : m_r(), m_s(), m_uAlgId(algId) {}

    int Destroy() override {
        delete this;
        return velkor::Ok;
    }
    int Load(const void* data, std::size_t len, bool sFirst, bool bigEndian) override {
        return velkor::loadSignature(Nb, m_r.limb, m_s.limb, data, len, sFirst, bigEndian);
    }
    int Load(const void* data, std::size_t len, unsigned format) override {
        return velkor::loadSignature(Nb, m_r.limb, m_s.limb, data, len, format);
    }
    int Save(void* out, std::size_t& len, bool sFirst, bool bigEndian) const override {
        const bool trimmed = m_uAlgId == velkor::signatureId(velkor::alg::DSTU4145, velkor::curves::DSTU4145);
        return velkor::saveSignature(Nb, m_r.limb, m_s.limb, out, len, sFirst, bigEndian, trimmed);
    }
    int Save(void* out, std::size_t& len, unsigned format) const override {
        return velkor::saveSignature(Nb, m_r.limb, m_s.limb, out, len, format);
    }
    std::size_t GetByteSize() const override { return 2 * velkor::signatureHalf(Nb); }

    TBigReg<Nb> m_r;
    TBigReg<Nb> m_s;
    const unsigned m_uAlgId; ///< identifier of the key that made the object
};

extern template class TECSignature<160>;
extern template class TECSignature<163>;
extern template class TECSignature<167>;
extern template class TECSignature<173>;
extern template class TECSignature<179>;
extern template class TECSignature<191>;
extern template class TECSignature<192>;
extern template class TECSignature<224>;
extern template class TECSignature<225>;
extern template class TECSignature<233>;
extern template class TECSignature<255>;
extern template class TECSignature<256>;
extern template class TECSignature<257>;
extern template class TECSignature<283>;
extern template class TECSignature<307>;
extern template class TECSignature<320>;
extern template class TECSignature<367>;
extern template class TECSignature<384>;
extern template class TECSignature<409>;
extern template class TECSignature<431>;
extern template class TECSignature<448>;
extern template class TECSignature<512>;
extern template class TECSignature<521>;
extern template class TECSignature<571>;
