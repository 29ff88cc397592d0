#pragma once

#include "common/memory.h"
#include "exported/field.h"
#include "exported/number.h"
#include "field/number_theory.h"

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
    static int jacobiSymbol(const Reg& a, const Reg& n) {
        return velkor::jacobiSymbol(a.limb, n.limb, Reg::width);
    }

private:
    IField<N>* m_pField;
};

#define VELKOR_NUMBER_THEORY(N) extern template class VELKOR_API TNumberTheory<N, TBigNum<N>>;
VELKOR_CURVE_SIZES(VELKOR_NUMBER_THEORY)
#undef VELKOR_NUMBER_THEORY
