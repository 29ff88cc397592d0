#pragma once

#include <velkor/export.h>

#include "bignum/number.h"
#include "curve/curve.h"
#include "curve/prime_core.h"

/// y^2 = x^3 + a x + b over GF(p): the curves of FIPS 186, SEC 2 and RFC 5639, and those of callers.
template <std::size_t N, class F>
class TFpEllipticCurveEquationW final
    : public velkor::Curve<IEllipticCurveEquation<N, F>, velkor::PrimeCurveCore<velkor::limbsFor(N)>> {
    using Core = velkor::PrimeCurveCore<velkor::limbsFor(N)>;
    using Base = velkor::Curve<IEllipticCurveEquation<N, F>, Core>;

public:
    using typename Base::Affine;
    using typename Base::Field;
    using typename Base::Reg;

    /// a and b are below the modulus p of the base field, which has at most N bits.
    TFpEllipticCurveEquationW(const Reg& a, const Reg& b, Field* baseField, Field* orderField)
        : Base(Core(baseField->getModule().limb, a.limb, b.limb), baseField, orderField) {}

    unsigned char compress(const Affine& P, Reg& out, bool prefixed) const override;
    int restore(const Reg& in, Affine& R, unsigned kind) const override;
    int randPoint(IRNG* rng, Affine& R) const override;
    int check(const Affine& P) const override;
    void phi(const Affine& P, Reg& out) const override;

private:
    /// r = a root of x^3 + a x + b, if there is one.
    bool solve(const Reg& x, Reg& r) const;
};

extern template class VELKOR_API TFpEllipticCurveEquationW<160, TBigNum<160>>;
extern template class VELKOR_API TFpEllipticCurveEquationW<192, TBigNum<192>>;
extern template class VELKOR_API TFpEllipticCurveEquationW<224, TBigNum<224>>;
extern template class VELKOR_API TFpEllipticCurveEquationW<225, TBigNum<225>>;
extern template class VELKOR_API TFpEllipticCurveEquationW<256, TBigNum<256>>;
extern template class VELKOR_API TFpEllipticCurveEquationW<320, TBigNum<320>>;
extern template class VELKOR_API TFpEllipticCurveEquationW<384, TBigNum<384>>;
extern template class VELKOR_API TFpEllipticCurveEquationW<512, TBigNum<512>>;
extern template class VELKOR_API TFpEllipticCurveEquationW<521, TBigNum<521>>;
