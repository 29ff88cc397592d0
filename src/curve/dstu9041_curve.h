/*
 * Encodes, decodes and draws points of the DSTU 9041 curves on top of the shared Edwards
 * arithmetic. An encoding keeps x and the lowest bit of y; decoding solves the equation for y and
 * picks the root with that bit. The finders passed to the base class go by the core's coordinate
 * names, which are swapped against the point's.
 */
#pragma once

#include <velkor/params.h>

#include "curve/edwards.h"
#include "curve/edwards_point.h"
#include "field/folding_field.h"

namespace velkor {

/// The core of x^2 + 2 y^2 = 1 + d x^2 y^2: its x is the point's y.
template <std::size_t N>
class Dstu9041Core : public EdwardsCore<FoldingField<limbsFor(N)>, 2> {
    using Base = EdwardsCore<FoldingField<limbsFor(N)>, 2>;

public:
    using Base::Base;

    // Since the core negates its own x, the swap makes negation change the point's y and keep x.
    void load(typename Base::Flat& r, const Limb* x, const Limb* y) const { Base::load(r, y, x); }
    void store(Limb* x, Limb* y, const typename Base::Flat& q) const { Base::store(y, x, q); }
};

} // namespace velkor

/// A curve of DSTU 9041:2020, N = 256, 384, 512 or 768.
template <std::size_t N>
class TFpDSTU9041EllipticCurveEquationE final
    : public velkor::EdwardsCurve<ICurveEquation<N, TDSTU9041AffineEdCFpPoint<N>>, velkor::Dstu9041Core<N>> {
public:
    using Core = velkor::Dstu9041Core<N>;
    using Affine = TDSTU9041AffineEdCFpPoint<N>;
    using Reg = TBigReg<N>;

    explicit TFpDSTU9041EllipticCurveEquationE(const SEdCDSTU9041CommonSystemParams& row)
        : TFpDSTU9041EllipticCurveEquationE::EdwardsCurve(
              Core(velkor::FoldingField<velkor::limbsFor(N)>(
                       velkor::tableNumber<N>(row.pPrimeModule, row.nPrimeModuleSize).limb),
                   Reg{{velkor::Limb(row.nD)}}.limb)) {}

    unsigned char compress(const Affine& P, Reg& out, bool prefixed) const override {
        out = {};
        if (velkor::isZero(P.y.limb, Reg::value)) // the neutral element and the point of order 2
            return 0;
        // The modulus p is odd, so of y and p - y just one is odd, and one bit tells them apart.
        const velkor::Limb odd = P.y[0] & 1;
        if (prefixed) {
            out = P.x;
            return static_cast<unsigned char>(2 + odd);
        }
        // With x = 5 and y odd this gives 2 * 5 + 1 = 11; the prefixed form gives 5 and returns 3.
        velkor::shiftLeft(out.limb, P.x.limb, 1, Reg::width);
        out[0] |= odd;
        return 0;
    }
    int restore(const Reg& in, Affine& R, unsigned kind) const override {
        Affine P;
        P.x = in;
        if (kind == 0)
            velkor::shiftRight(P.x.limb, P.x.limb, 1, Reg::width);
        // The shift has already dropped the bit from P.x, so it is read from in: 11 gives x = 5
        // and odd = 1. A prefix of 3 gives 1 as well.
        const velkor::Limb odd = (kind == 0 ? in[0] : kind) & 1;
        // The order matters: complete needs a reduced x, and IsInfinity needs the y that complete
        // finds. R is written only on success.
        if (!this->isReduced(P.x) || !this->complete(P.x, P.y, odd, &Core::findX) || P.IsInfinity())
            return velkor::ErrNoSuchPoint;
        R = P;
        return velkor::Ok;
    }
    int randPoint(IRNG* rng, Affine& R) const override {
        // The core's y is the point's x, so findY solves for R.x from the drawn R.y.
        return this->drawPoint(rng, R, R.y, R.x, &Core::findY);
    }
};

extern template class TFpDSTU9041EllipticCurveEquationE<256>;
extern template class TFpDSTU9041EllipticCurveEquationE<384>;
extern template class TFpDSTU9041EllipticCurveEquationE<512>;
extern template class TFpDSTU9041EllipticCurveEquationE<768>;
