#pragma once

#include <memory>

#include <velkor/export.h>

#include "bignum/number.h"
#include "curve/equation.h"

/// y^2 = x^3 + a x + b over GF(p).
template <std::size_t N, class F>
class TFpEllipticCurveEquationW : public IEllipticCurveEquation<N, F> {
public:
    using typename IEllipticCurveEquation<N, F>::Reg;
    using typename IEllipticCurveEquation<N, F>::Affine;

    unsigned char compress(const Affine& P, Reg& out, bool prefixed) const override;
    int restore(const Reg& in, Affine& R, unsigned kind) const override;
    int randPoint(IRNG* rng, Affine& R) const override;
    int check(const Affine& P) const override;
    void phi(const Affine& P, Reg& out) const override;

protected:
    TFpEllipticCurveEquationW(const Reg& a, const Reg& b, IField<N>* baseField, IField<N>* orderField)
        : IEllipticCurveEquation<N, F>(baseField, orderField), m_a(a), m_b(b) {}

private:
    /// r = x^3 + a x + b.
    void rightSide(const Reg& x, Reg& r) const;
    /// y^2 = x^3 + a x + b. False if there is no such y.
    bool solve(const Reg& x, Reg& y) const;

    const Reg m_a, m_b;
};

namespace velkor {

/// A curve over a field of makePrimeField, for a and b below its modulus. The fields have to outlive it.
template <std::size_t N>
std::shared_ptr<const IEllipticCurveEquation<N, TBigNum<N>>>
makePrimeCurve(const TBigReg<N>& a, const TBigReg<N>& b, IField<N>* baseField, IField<N>* orderField);

} // namespace velkor
