#pragma once

#include "common/memory.h"
#include "field/field.h"

namespace velkor {

/// Jacobi symbol (a/n): 1, 0 or -1; 2 when a > n or n is even. Destroys a and n. Variable time.
int jacobiSymbol(Limb* a, Limb* n, std::size_t limbs);

} // namespace velkor

/// Number theory on registers of N bits; Lucas sequences run in the field given at construction.
template <std::size_t N, class Num>
class TNumberTheory : public TMemAligner<16> {
public:
    using Reg = TBigReg<N>;

    explicit TNumberTheory(IField<N>* field) : m_pField(field) {}

    /// V = V_k(P, Q) and U = U_k(P, Q), where X_(i+1) = P X_i - Q X_(i-1), V_0 = 2, V_1 = P, U_0 = 0, U_1
    /// = 1. V and U must not be operands. Variable time.
    void lucas(const Reg& P, const Reg& Q, const Reg& k, Reg& V, Reg& U);

    static int jacobiSymbol(const Reg& a, const Reg& n) {
        Reg x = a, y = n;
        return velkor::jacobiSymbol(x.limb, y.limb, Reg::width);
    }

private:
    IField<N>* m_pField;
};

template <std::size_t N, class Num>
void TNumberTheory<N, Num>::lucas(const Reg& P, const Reg& Q, const Reg& k, Reg& V, Reg& U) {
    IField<N>& field = *m_pField;
    Reg half, D, power, t;
    field.modShr(field.getModule(), half);
    field.modSelfAdd(1, half);
    field.modSqr(P, D);
    field.modShl(Q, 2, t);
    field.modSelfSub(t, D);

    // j runs over the leading bits of k, power = Q^j. From j to 2j: U' = U V, V' = V^2 - 2 Q^j.
    // From j to j + 1: U' = (P U + V) / 2, V' = (D U + P V) / 2 with D = P^2 - 4 Q.
    field.modPow(P, 0, power);
    field.modShl(power, V);
    field.modSub(power, power, U);
    for (std::size_t bit = velkor::bitLength(k.limb, Reg::width); bit-- > 0;) {
        field.modMul(U, V, U);
        field.modSqr(V, V);
        field.modShl(power, t);
        field.modSelfSub(t, V);
        field.modSqr(power, power);
        if (k[bit / velkor::limbBits] >> bit % velkor::limbBits & 1) {
            field.modMul(P, U, t);
            field.modSelfAdd(V, t);
            field.modMul(D, U, U);
            field.modMul(P, V, V);
            field.modSelfAdd(U, V);
            field.modMul(V, half, V);
            field.modMul(t, half, U);
            field.modMul(power, Q, power);
        }
    }
}
