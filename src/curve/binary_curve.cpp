#include "curve/binary_curve.h"

#include <velkor/export.h>

#include "common/draw.h"
#include "curve/binary_core.h"
#include "curve/curve.h"

using namespace velkor;

template <std::size_t m>
bool TF2mEllipticCurveEquationW<m, TBigPoly<m>>::isReduced(const Reg& x) {
    return bitLength(x.limb, Reg::width) <= m;
}

template <std::size_t m>
auto TF2mEllipticCurveEquationW<m, TBigPoly<m>>::quotient(const Affine& P) const -> Reg {
    Reg z;
    this->getBaseField()->modInverse(P.x, z);
    this->getBaseField()->modMul(z, P.y, z);
    return z;
}

template <std::size_t m>
bool TF2mEllipticCurveEquationW<m, TBigPoly<m>>::solve(const Reg& x, Reg& z) const {
    IField<m>* const field = this->getBaseField();
    Reg beta;
    field->modInverse(x, beta);
    field->modSqr(beta, beta);
    field->modMul(beta, m_b, beta);
    field->modSelfAdd(x, beta);
    beta[0] ^= m_a;
    if (field->trace(beta) != 0)
        return false;
    field->halfTrace(beta, z);
    return true;
}

template <std::size_t m>
void TF2mEllipticCurveEquationW<m, TBigPoly<m>>::complete(const Reg& x, const Reg& z, Affine& R) const {
    Reg y{};
    if (isZero(x.limb, Reg::value))
        this->getBaseField()->modSqrt(m_b, y);
    else
        this->getBaseField()->modMul(x, z, y);
    R.x = x;
    R.y = y;
    R.SetRestored();
}

template <std::size_t m>
unsigned char TF2mEllipticCurveEquationW<m, TBigPoly<m>>::compress(const Affine& P, Reg& out,
                                                                   bool prefixed) const {
    if (isZero(P.x.limb, Reg::value)) {
        out = {};
        return 0;
    }
    const Limb bit = quotient(P)[0] & 1;
    out = P.x;
    if (prefixed)
        return static_cast<unsigned char>(2 | bit);
    add(out.limb, out.limb, out.limb, Reg::width);
    out[0] |= bit;
    return 0;
}

template <std::size_t m>
int TF2mEllipticCurveEquationW<m, TBigPoly<m>>::restore(const Reg& in, Affine& R, unsigned kind) const {
    const Limb bit = (kind ? kind : in[0]) & 1;
    Reg x{}, z{};
    this->getBaseField()->modShr(in, kind ? 0 : 1, x);
    if (!isReduced(x) || (!isZero(x.limb, Reg::value) && !solve(x, z)))
        return ErrNoSuchPoint;
    z[0] = (z[0] & ~Limb(1)) | bit;
    complete(x, z, R);
    return Ok;
}

template <std::size_t m>
int TF2mEllipticCurveEquationW<m, TBigPoly<m>>::draw(IRNG* rng, Affine& R, bool either) const {
    R.Infinity();
    // Every second x belongs to two points.
    for (int i = 0; i < maxDraws; ++i) {
        Reg x{}, z{};
        if (const int code = this->getBaseField()->rand(rng, x))
            return code;
        if (!isZero(x.limb, Reg::value) && !solve(x, z))
            continue;
        if (either && !isZero(z.limb, Reg::value))
            z[0] ^= Limb(rng->GetBit());
        complete(x, z, R);
        return Ok;
    }
    return ErrBadGroupElement;
}

template <std::size_t m>
int TF2mEllipticCurveEquationW<m, TBigPoly<m>>::randPoint(IRNG* rng, Affine& R) const {
    return draw(rng, R, true);
}

template <std::size_t m>
int TF2mEllipticCurveEquationW<m, TBigPoly<m>>::check(const Affine& P) const {
    if (!isReduced(P.x) || !isReduced(P.y))
        return ErrNoSuchPoint;
    // y (x + y) = x^2 (x + a) + b.
    IField<m>* const field = this->getBaseField();
    Reg left, right, t;
    field->modAdd(P.x, P.y, left);
    field->modMul(left, P.y, left);
    field->modSqr(P.x, t);
    field->modAdd(P.x, Limb(m_a), right);
    field->modMul(right, t, right);
    field->modSelfAdd(m_b, right);
    field->modSelfAdd(left, right);
    return isZero(right.limb, Reg::value) ? Ok : ErrNoSuchPoint;
}

template <std::size_t m>
void TF2mEllipticCurveEquationW<m, TBigPoly<m>>::phi(const Affine& P, Reg& out) const {
    Reg x{};
    std::copy_n(P.x.limb, Reg::value, x.limb);
    this->getOrderField()->modReduce(x, out);
}

template <std::size_t m>
unsigned char TUAF2mEllipticCurveEquationW<m, TBigPoly<m>>::compress(const Affine& P, Reg& out,
                                                                     bool prefixed) const {
    if (prefixed || isZero(P.x.limb, Reg::value))
        return Base::compress(P, out, prefixed);
    const Limb bit = Limb(this->getBaseField()->trace(this->quotient(P)));
    out = P.x;
    out[0] = (out[0] & ~Limb(1)) | bit;
    return 0;
}

template <std::size_t m>
int TUAF2mEllipticCurveEquationW<m, TBigPoly<m>>::restore(const Reg& in, Affine& R, unsigned kind) const {
    if (kind != 0 || isZero(in.limb, Reg::width))
        return Base::restore(in, R, kind);
    IField<m>* const field = this->getBaseField();
    const int bit = in[0] & 1;
    Reg x{}, z;
    std::copy_n(in.limb, Reg::width, x.limb);
    if (!this->isReduced(x))
        return ErrNoSuchPoint;
    // In the group x has the trace of a, and 1 has trace 1.
    x[0] &= ~Limb(1);
    x[0] |= Limb(field->trace(x) != int(this->m_a));
    if (isZero(x.limb, Reg::value) || !this->solve(x, z))
        return ErrNoSuchPoint;
    z[0] ^= Limb(field->trace(z) != bit);
    this->complete(x, z, R);
    return Ok;
}

template class VELKOR_API TF2mEllipticCurveEquationW<163, TBigPoly<163>>;
template class VELKOR_API TF2mEllipticCurveEquationW<167, TBigPoly<167>>;
template class VELKOR_API TF2mEllipticCurveEquationW<173, TBigPoly<173>>;
template class VELKOR_API TF2mEllipticCurveEquationW<179, TBigPoly<179>>;
template class VELKOR_API TF2mEllipticCurveEquationW<191, TBigPoly<191>>;
template class VELKOR_API TF2mEllipticCurveEquationW<233, TBigPoly<233>>;
template class VELKOR_API TF2mEllipticCurveEquationW<257, TBigPoly<257>>;
template class VELKOR_API TF2mEllipticCurveEquationW<283, TBigPoly<283>>;
template class VELKOR_API TF2mEllipticCurveEquationW<307, TBigPoly<307>>;
template class VELKOR_API TF2mEllipticCurveEquationW<367, TBigPoly<367>>;
template class VELKOR_API TF2mEllipticCurveEquationW<409, TBigPoly<409>>;
template class VELKOR_API TF2mEllipticCurveEquationW<431, TBigPoly<431>>;
template class VELKOR_API TF2mEllipticCurveEquationW<571, TBigPoly<571>>;

template class VELKOR_API TUAF2mEllipticCurveEquationW<163, TBigPoly<163>>;
template class VELKOR_API TUAF2mEllipticCurveEquationW<167, TBigPoly<167>>;
template class VELKOR_API TUAF2mEllipticCurveEquationW<173, TBigPoly<173>>;
template class VELKOR_API TUAF2mEllipticCurveEquationW<179, TBigPoly<179>>;
template class VELKOR_API TUAF2mEllipticCurveEquationW<191, TBigPoly<191>>;
template class VELKOR_API TUAF2mEllipticCurveEquationW<233, TBigPoly<233>>;
template class VELKOR_API TUAF2mEllipticCurveEquationW<257, TBigPoly<257>>;
template class VELKOR_API TUAF2mEllipticCurveEquationW<307, TBigPoly<307>>;
template class VELKOR_API TUAF2mEllipticCurveEquationW<367, TBigPoly<367>>;
template class VELKOR_API TUAF2mEllipticCurveEquationW<431, TBigPoly<431>>;

namespace velkor {
namespace {

template <class Form, class Modulus>
class BinaryCurve final : public Curve<Form, BinaryCurveCore<BinaryField<Modulus>>> {
    using Core = BinaryCurveCore<BinaryField<Modulus>>;
    using Base = Curve<Form, Core>;

public:
    using typename Base::Affine;
    using typename Base::Reg;

    BinaryCurve(bool a, const Reg& b, IField<Base::bits>* baseField, IField<Base::bits>* orderField)
        : Base(Core(BinaryField<Modulus>(Modulus(baseField->getModule().limb)), a, b.limb), a, b, baseField,
               orderField) {}

    void neg(Affine& P) const override { this->getBaseField()->modSelfAdd(P.x, P.y); }
    void mul(const Affine& P, const Reg& k, Affine& R) const override {
        typename Core::Point product;
        WipeAtExit wipeProduct(product);
        const bool longer = exceeds(k.limb, Reg::width, Base::orderBits);
        if (P.IsInfinity())
            this->core_.neutral(product);
        else
            this->core_.ladder(product, P.x.limb, P.y.limb, k.limb,
                               longer ? Reg::width * limbBits : Base::orderBits);
        this->flatten(product, R);
    }
};

} // namespace

template <std::size_t m>
std::shared_ptr<const IEllipticCurveEquation<m, TBigPoly<m>>>
makeBinaryCurve(BinaryCurveForm form, bool a, const TBigReg<m>& b, IField<m>* baseField,
                IField<m>* orderField) {
    const std::size_t length = bitLength(b.limb, TBigReg<m>::width);
    if (length == 0 || length > m)
        return nullptr;
    const auto make = [&]<template <std::size_t, class> class Form>(auto source) {
        using Made = BinaryCurve<Form<m, TBigPoly<m>>, typename TPolynomialReducer<m, source>::Modulus>;
        return std::shared_ptr<const IEllipticCurveEquation<m, TBigPoly<m>>>(
            std::make_shared<Made>(a, b, baseField, orderField));
    };
    const TBigReg<m>& f = baseField->getModule();
    if constexpr (standardPolynomial(fromDSTU4145, m).degree != 0)
        if (form == BinaryCurveForm::DSTU4145)
            return withSourceOf<fromDSTU4145>(f, [&](auto source) {
                return make.template operator()<TUAF2mEllipticCurveEquationW>(source);
            });
    if constexpr (standardPolynomial(fromFIPS186, m).degree != 0)
        if (form == BinaryCurveForm::IEEE1363)
            return withSourceOf<fromFIPS186>(
                f, [&](auto source) { return make.template operator()<TF2mEllipticCurveEquationW>(source); });
    return nullptr;
}

template std::shared_ptr<const IEllipticCurveEquation<163, TBigPoly<163>>>
makeBinaryCurve<163>(BinaryCurveForm, bool, const TBigReg<163>&, IField<163>*, IField<163>*);
template std::shared_ptr<const IEllipticCurveEquation<167, TBigPoly<167>>>
makeBinaryCurve<167>(BinaryCurveForm, bool, const TBigReg<167>&, IField<167>*, IField<167>*);
template std::shared_ptr<const IEllipticCurveEquation<173, TBigPoly<173>>>
makeBinaryCurve<173>(BinaryCurveForm, bool, const TBigReg<173>&, IField<173>*, IField<173>*);
template std::shared_ptr<const IEllipticCurveEquation<179, TBigPoly<179>>>
makeBinaryCurve<179>(BinaryCurveForm, bool, const TBigReg<179>&, IField<179>*, IField<179>*);
template std::shared_ptr<const IEllipticCurveEquation<191, TBigPoly<191>>>
makeBinaryCurve<191>(BinaryCurveForm, bool, const TBigReg<191>&, IField<191>*, IField<191>*);
template std::shared_ptr<const IEllipticCurveEquation<233, TBigPoly<233>>>
makeBinaryCurve<233>(BinaryCurveForm, bool, const TBigReg<233>&, IField<233>*, IField<233>*);
template std::shared_ptr<const IEllipticCurveEquation<257, TBigPoly<257>>>
makeBinaryCurve<257>(BinaryCurveForm, bool, const TBigReg<257>&, IField<257>*, IField<257>*);
template std::shared_ptr<const IEllipticCurveEquation<283, TBigPoly<283>>>
makeBinaryCurve<283>(BinaryCurveForm, bool, const TBigReg<283>&, IField<283>*, IField<283>*);
template std::shared_ptr<const IEllipticCurveEquation<307, TBigPoly<307>>>
makeBinaryCurve<307>(BinaryCurveForm, bool, const TBigReg<307>&, IField<307>*, IField<307>*);
template std::shared_ptr<const IEllipticCurveEquation<367, TBigPoly<367>>>
makeBinaryCurve<367>(BinaryCurveForm, bool, const TBigReg<367>&, IField<367>*, IField<367>*);
template std::shared_ptr<const IEllipticCurveEquation<409, TBigPoly<409>>>
makeBinaryCurve<409>(BinaryCurveForm, bool, const TBigReg<409>&, IField<409>*, IField<409>*);
template std::shared_ptr<const IEllipticCurveEquation<431, TBigPoly<431>>>
makeBinaryCurve<431>(BinaryCurveForm, bool, const TBigReg<431>&, IField<431>*, IField<431>*);
template std::shared_ptr<const IEllipticCurveEquation<571, TBigPoly<571>>>
makeBinaryCurve<571>(BinaryCurveForm, bool, const TBigReg<571>&, IField<571>*, IField<571>*);

} // namespace velkor
