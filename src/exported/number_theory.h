#pragma once

#include "common/memory.h"
#include "exported/field.h"
#include "exported/number.h"
#include "field/number_theory.h"

namespace velkor {

/// See bin2wNAF. Returns the number of digits.
std::size_t recode(std::size_t w, const Limb* k, std::size_t n, unsigned char* digits);

} // namespace velkor

/// Number theory on registers of N bits; Lucas sequences are those of the field given at construction.
template <std::size_t N, class Num>
class TNumberTheory : public TMemAligner<16> {
public:
    using Reg = TBigReg<N>;

    explicit TNumberTheory(IField<N>* field) : m_pField(field) {}

    /// V = V_k(P, Q) and U = U_k(P, Q).
    void lucas(const Reg& P, const Reg& Q, const Reg& k, Reg& V, Reg& U) const {
        velkor::lucas(V.limb, U.limb, P.limb, Q.limb, k.limb, Reg::width, m_pField->getModule().limb,
                      Reg::value);
        V[Reg::value] = U[Reg::value] = 0;
    }
    void lucas(const Reg& P, const Reg& Q, const Reg& k, Reg& V, Reg& U) { // as programs link to it
        std::as_const(*this).lucas(P, Q, k, V, U);
    }
    /// Recodes k into digits from the lowest, each 0 or odd and from -2^(w-1) to 2^(w-1), of which no w in a
    /// row hold two that are not 0. w is at most 8; there may be one digit more than k has bits.
    static void bin2wNAF(unsigned long w, const Reg& k, unsigned char* digits, unsigned long& count) {
        count = velkor::recode(w, k.limb, Reg::width, digits);
    }
    static int jacobiSymbol(const Reg& a, const Reg& n) {
        return velkor::jacobiSymbol(a.limb, n.limb, Reg::width);
    }

private:
    IField<N>* m_pField;
};

#define VELKOR_NUMBER_THEORY(N) extern template class VELKOR_API TNumberTheory<N, TBigNum<N>>;
#define VELKOR_RECODING(N, kind)                                                                             \
    extern template VELKOR_API void TNumberTheory<N, TLargeNum##kind<N>>::bin2wNAF(                          \
        unsigned long, const TBigReg<N>&, unsigned char*, unsigned long&);
#define VELKOR_RECODINGS(N) VELKOR_RECODING(N, ) VELKOR_RECODING(N, 2x) VELKOR_RECODING(N, Mx)
VELKOR_PRIME_FIELD_SIZES(VELKOR_NUMBER_THEORY)
VELKOR_RSA_SIZES(VELKOR_RECODINGS)
#undef VELKOR_RECODING
#undef VELKOR_NUMBER_THEORY
