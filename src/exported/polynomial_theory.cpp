/*
 * Solves quadratic and cubic equations in binary fields of odd degree through the operations of
 * the field given at construction. The quadratic takes a candidate from the half-trace and tests
 * it, while the cubic is a single power with a fixed exponent.
 */
#include "exported/polynomial_theory.h"

template <std::size_t m>
bool TPolynomialTheory<m, TBigPoly<m>>::sqe(const Reg& beta, Reg& z) const {
    Reg root, sum;
    // For odd m the half-trace h satisfies h^2 + h = beta + Tr(beta). With trace 0 it is a root;
    // with trace 1 the sum is beta + 1, and the comparison below fails.
    field_->halfTrace(beta, root);
    field_->modSqr(root, sum);
    field_->modSelfAdd(root, sum);
    if (!std::equal(sum.limb, sum.limb + Reg::value, beta.limb))
        return false;
    // z is written only now, so it keeps its contents on failure and may be the same register as
    // beta.
    std::copy_n(root.limb, Reg::width, z.limb);
    return true;
}

template <std::size_t m>
bool TPolynomialTheory<m, TBigPoly<m>>::cubeRoot(const Reg& a, Reg& r) const {
    // 3e = 2^(m+1) - 1 = 1 (mod 2^m - 1), the order of the multiplicative group.
    Reg e{};
    // Sets the even bits 0 to m - 1. For m = 5 that is e = 10101b = 21, and 3 * 21 = 63 = 2 * 31 +
    // 1, so cubing a^21 gives a back. For a = 0 the power is 0, also right.
    for (std::size_t i = 0; i < m; i += 2)
        e[i / velkor::limbBits] |= velkor::Limb(1) << i % velkor::limbBits;
    field_->modPow(a, e, r);
    return true;
}

// The header has no extern declarations for these, so the export mark stands here, and a new
// degree needs a line of its own.
template class VELKOR_API TPolynomialTheory<163, TBigPoly<163>>;
template class VELKOR_API TPolynomialTheory<167, TBigPoly<167>>;
template class VELKOR_API TPolynomialTheory<173, TBigPoly<173>>;
template class VELKOR_API TPolynomialTheory<179, TBigPoly<179>>;
template class VELKOR_API TPolynomialTheory<191, TBigPoly<191>>;
template class VELKOR_API TPolynomialTheory<233, TBigPoly<233>>;
template class VELKOR_API TPolynomialTheory<257, TBigPoly<257>>;
template class VELKOR_API TPolynomialTheory<283, TBigPoly<283>>;
template class VELKOR_API TPolynomialTheory<307, TBigPoly<307>>;
template class VELKOR_API TPolynomialTheory<367, TBigPoly<367>>;
template class VELKOR_API TPolynomialTheory<409, TBigPoly<409>>;
template class VELKOR_API TPolynomialTheory<431, TBigPoly<431>>;
template class VELKOR_API TPolynomialTheory<571, TBigPoly<571>>;
