#include "curve/prime_curve.h"

#include <algorithm>

using namespace velkor;

template <std::size_t N, class F>
unsigned char TFpEllipticCurveEquationW<N, F>::compress(const Affine& P, Reg& out, bool prefixed) const {
    const Limb odd = P.y[0] & 1, some = isZero(P.x.limb, Reg::width) ^ 1;
    shiftLeft(out.limb, P.x.limb, prefixed ? 0 : 1, Reg::width);
    if (prefixed)
        return static_cast<unsigned char>(some * (2 | odd));
    out[0] |= some & odd;
    return 0;
}

template <std::size_t N, class F>
int TFpEllipticCurveEquationW<N, F>::restore(const Reg& in, Affine& R, unsigned kind) const {
    Field* const field = this->getBaseField();
    const Limb odd = (kind ? kind : in[0]) & 1;
    Reg x{}, y{};
    shiftRight(x.limb, in.limb, kind ? 0 : 1, Reg::width);
    if (isZero(x.limb, Reg::width) || !isLess(x.limb, field->getModule().limb, Reg::width) || !solve(x, y))
        return ErrNoSuchPoint;
    if ((y[0] & 1) != odd)
        field->modNeg(y);
    R.x = x;
    R.y = y;
    R.SetRestored();
    return Ok;
}

template <std::size_t N, class F>
int TFpEllipticCurveEquationW<N, F>::randPoint(IRNG* rng, Affine& R) const {
    R.Infinity();
    // Every second x belongs to a point.
    for (int draw = 0; draw < 256; ++draw) {
        Reg x{}, y{};
        if (const int code = this->getBaseField()->rand(rng, x))
            return code;
        if (isZero(x.limb, Reg::width) || !solve(x, y))
            continue;
        if (!isZero(y.limb, Reg::width) && rng->GetBit())
            this->getBaseField()->modNeg(y);
        R.x = x;
        R.y = y;
        return Ok;
    }
    return ErrBadGroupElement;
}

template <std::size_t N, class F>
int TFpEllipticCurveEquationW<N, F>::check(const Affine& P) const {
    if (!P.IsReduced(this->getBaseField()->getModule()))
        return ErrNoSuchPoint;
    typename Core::Flat flat;
    this->core_.load(flat, P.x.limb, P.y.limb);
    return this->core_.contains(flat) ? Ok : ErrNoSuchPoint;
}

template <std::size_t N, class F>
void TFpEllipticCurveEquationW<N, F>::phi(const Affine& P, Reg& out) const {
    Reg x{};
    std::copy_n(P.x.limb, Reg::value, x.limb);
    this->getOrderField()->modReduce(x, out);
}

template <std::size_t N, class F>
bool TFpEllipticCurveEquationW<N, F>::solve(const Reg& x, Reg& r) const {
    typename Core::Element element;
    this->core_.field().load(element, x.limb);
    this->core_.rightSide(element, element);
    this->core_.field().store(r.limb, element);
    return this->getBaseField()->modSqrt(r, r);
}

template class TFpEllipticCurveEquationW<160, TBigNum<160>>;
template class TFpEllipticCurveEquationW<192, TBigNum<192>>;
template class TFpEllipticCurveEquationW<224, TBigNum<224>>;
template class TFpEllipticCurveEquationW<225, TBigNum<225>>;
template class TFpEllipticCurveEquationW<256, TBigNum<256>>;
template class TFpEllipticCurveEquationW<320, TBigNum<320>>;
template class TFpEllipticCurveEquationW<384, TBigNum<384>>;
template class TFpEllipticCurveEquationW<512, TBigNum<512>>;
template class TFpEllipticCurveEquationW<521, TBigNum<521>>;
