#include "curve/prime_curve.h"

#include <algorithm>

#include "common/draw.h"
#include "curve/curve.h"
#include "curve/prime_core.h"
#include "field/fips_fields.h"
#include "field/montgomery_field.h"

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
    IField<N>* const field = this->getBaseField();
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
    for (int draw = 0; draw < maxDraws; ++draw) {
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
    Reg left, right;
    this->getBaseField()->modSqr(P.y, left);
    rightSide(P.x, right);
    return compare(left.limb, right.limb, Reg::width) == 0 ? Ok : ErrNoSuchPoint;
}

template <std::size_t N, class F>
void TFpEllipticCurveEquationW<N, F>::phi(const Affine& P, Reg& out) const {
    Reg x{};
    std::copy_n(P.x.limb, Reg::value, x.limb);
    this->getOrderField()->modReduce(x, out);
}

template <std::size_t N, class F>
void TFpEllipticCurveEquationW<N, F>::rightSide(const Reg& x, Reg& r) const {
    IField<N>* const field = this->getBaseField();
    field->modSqr(x, r);
    field->modSelfAdd(m_a, r);
    field->modMul(r, x, r);
    field->modSelfAdd(m_b, r);
}

template <std::size_t N, class F>
bool TFpEllipticCurveEquationW<N, F>::solve(const Reg& x, Reg& y) const {
    rightSide(x, y);
    return this->getBaseField()->modSqrt(y, y);
}

namespace velkor {
namespace {

template <std::size_t N, class Field>
class PrimeCurve final : public Curve<TFpEllipticCurveEquationW<N, TBigNum<N>>, PrimeCurveCore<Field>> {
public:
    PrimeCurve(const Field& field, const TBigReg<N>& a, const TBigReg<N>& b, IField<N>* baseField,
               IField<N>* orderField)
        : PrimeCurve::Curve(PrimeCurveCore<Field>(field, a.limb), a, b, baseField, orderField) {}
};

} // namespace

template <std::size_t N>
std::shared_ptr<const IEllipticCurveEquation<N, TBigNum<N>>>
makePrimeCurve(const TBigReg<N>& a, const TBigReg<N>& b, IField<N>* baseField, IField<N>* orderField) {
    const Limb* const p = baseField->getModule().limb;
    if constexpr (N == 256 || N == 384 || N == 521) {
        using Field =
            std::conditional_t<N == 256, FieldP256, std::conditional_t<N == 384, FieldP384, FieldP521>>;
        const Field field;
        if (std::equal(field.modulus().begin(), field.modulus().end(), p))
            return std::make_shared<PrimeCurve<N, Field>>(field, a, b, baseField, orderField);
    }
    using Field = MontgomeryField<limbsFor(N)>;
    return std::make_shared<PrimeCurve<N, Field>>(Field(p), a, b, baseField, orderField);
}

} // namespace velkor

#define VELKOR_PRIME_CURVE(N)                                                                                \
    template class VELKOR_API TFpEllipticCurveEquationW<N, TBigNum<N>>;                                      \
    template std::shared_ptr<const IEllipticCurveEquation<N, TBigNum<N>>> velkor::makePrimeCurve(            \
        const TBigReg<N>&, const TBigReg<N>&, IField<N>*, IField<N>*);
VELKOR_PRIME_CURVE(160)
VELKOR_PRIME_CURVE(192)
VELKOR_PRIME_CURVE(224)
VELKOR_PRIME_CURVE(225)
VELKOR_PRIME_CURVE(256)
VELKOR_PRIME_CURVE(320)
VELKOR_PRIME_CURVE(384)
VELKOR_PRIME_CURVE(512)
VELKOR_PRIME_CURVE(521)
