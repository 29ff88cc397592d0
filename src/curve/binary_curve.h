#pragma once

#include "bignum/polynomial_reducer.h"
#include "curve/equation.h"

template <std::size_t m, class F>
class TF2mEllipticCurveEquationW;
template <std::size_t m, class F>
class TUAF2mEllipticCurveEquationW;

/// y^2 + xy = x^3 + a x^2 + b over GF(2^m) with the compressed points of IEEE 1363.
template <std::size_t m>
class TF2mEllipticCurveEquationW<m, TBigPoly<m>> : public IEllipticCurveEquation<m, TBigPoly<m>> {
public:
    using typename IEllipticCurveEquation<m, TBigPoly<m>>::Reg;
    using typename IEllipticCurveEquation<m, TBigPoly<m>>::Affine;

    unsigned char compress(const Affine& P, Reg& out, bool prefixed) const override;
    int restore(const Reg& in, Affine& R, unsigned kind) const override;
    int randPoint(IRNG* rng, Affine& R) const override;
    int check(const Affine& P) const override;
    void phi(const Affine& P, Reg& out) const override;

protected:
    TF2mEllipticCurveEquationW(bool a, const Reg& b, IField<m>* baseField, IField<m>* orderField)
        : IEllipticCurveEquation<m, TBigPoly<m>>(baseField, orderField), m_a(a), m_b(b) {}

    static bool isReduced(const Reg& x);
    /// y/x, which tells the two points with x apart: the other has one more.
    Reg quotient(const Affine& P) const;
    /// With y = xz the equation is z^2 + z = x + a + b/x^2: z is its half-trace. False if it has no root.
    bool solve(const Reg& x, Reg& z) const;
    /// R = (x, xz), or the point with x = 0.
    void complete(const Reg& x, const Reg& z, Affine& R) const;
    /// Draws x until there is a point with it, z being the half-trace or, if either may come, drawn last.
    int draw(IRNG* rng, Affine& R, bool either) const;

    const bool m_a;
    const Reg m_b;
};

/// The same curve with the points of DSTU 4145-2002: compressed, they have the trace of y/x in place of the
/// lowest bit of x, which follows from the trace of x.
template <std::size_t m>
class TUAF2mEllipticCurveEquationW<m, TBigPoly<m>> : public TF2mEllipticCurveEquationW<m, TBigPoly<m>> {
    using Base = TF2mEllipticCurveEquationW<m, TBigPoly<m>>;

public:
    using typename Base::Affine;
    using typename Base::Reg;

    unsigned char compress(const Affine& P, Reg& out, bool prefixed) const override;
    int restore(const Reg& in, Affine& R, unsigned kind) const override;
    int randPoint(IRNG* rng, Affine& R) const override { return this->draw(rng, R, false); }
    /// x itself, not reduced modulo the order.
    void phi(const Affine& P, Reg& out) const override { out = P.x; }

protected:
    using Base::Base;
};

namespace velkor {

enum class BinaryCurveForm { IEEE1363, DSTU4145 };

/// A curve over a field of makeBinaryField; a stands for 1 if it is true. The fields have to outlive it. Null
/// unless b is an element other than 0 and m a degree of DSTU 4145 or, for the form of IEEE 1363, of FIPS
/// 186.
template <std::size_t m>
std::shared_ptr<const IEllipticCurveEquation<m, TBigPoly<m>>>
makeBinaryCurve(BinaryCurveForm form, bool a, const TBigReg<m>& b, IField<m>* baseField,
                IField<m>* orderField);

} // namespace velkor
