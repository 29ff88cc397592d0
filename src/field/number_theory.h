#pragma once

#include <velkor/export.h>

#include "bignum/number.h"
#include "common/memory.h"
#include "field/field.h"

namespace velkor {

/// Jacobi symbol (a/b): 1, 0 or -1; 2 when a > b or b is even. Variable time.
int jacobiSymbol(const Limb* a, const Limb* b, std::size_t n);

/// Square root and Lucas sequences (see field/square_root.h) modulo an odd prime p of n limbs, for numbers
/// below p. Variable time.
bool squareRoot(Limb* r, const Limb* a, const Limb* p, std::size_t n);
void lucas(Limb* V, Limb* U, const Limb* P, const Limb* Q, const Limb* k, std::size_t kLimbs, const Limb* p,
           std::size_t n);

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
    static int jacobiSymbol(const Reg& a, const Reg& n) {
        return velkor::jacobiSymbol(a.limb, n.limb, Reg::width);
    }

private:
    IField<N>* m_pField;
};

#define VELKOR_NUMBER_THEORY(N) extern template class VELKOR_API TNumberTheory<N, TBigNum<N>>;
VELKOR_CURVE_SIZES(VELKOR_NUMBER_THEORY)
#undef VELKOR_NUMBER_THEORY
