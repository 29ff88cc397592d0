#pragma once

#include "curve/binary_curve.h"
#include "curve/prime_curve.h"
#include "exported/field.h"
#include "exported/point.h"

namespace velkor {

/// A Weierstrass curve on exported points. The fields, of the coordinates and of the integers modulo the
/// order of the base point, have to outlive it.
template <std::size_t N, class F>
class ExportedCurve : public TMemAligner<16> {
public:
    using Affine = TAffineECPoint<N, F>;
    using Reg = TBigReg<N>;

    IField<N>* getBaseField() const { return baseField_; }
    IField<N>* getOrderField() const { return orderField_; }

    void add(const Affine& P, const Affine& Q, Affine& R) const { curve_->add(P, Q, R); }
    void dbl(const Affine& P, Affine& R) const { curve_->add(P, P, R); }
    void neg(Affine& P) const { curve_->neg(P); }
    unsigned char compress(const Affine& P, Reg& out, bool prefixed) const {
        return curve_->compress(P, out, prefixed);
    }
    int restore(const Reg& in, Affine& R, unsigned kind) const { return curve_->restore(in, R, kind); }
    int randPoint(IRNG* rng, Affine& R) const { return curve_->randPoint(rng, R); }
    int check(const Affine& P) const { return curve_->check(P); }
    /// The integer that signature schemes take from a point: x modulo the order.
    void phi(const Affine& P, Reg& out) const {
        Reg x{};
        std::copy_n(P.x.limb, Reg::value, x.limb);
        orderField_->modReduce(x, out);
    }
    void mul(const Affine& P, const Reg& k, Affine& R) const { curve_->mul(P, k, R); }
    /// For a public k.
    void mul(const Affine& P, unsigned long k, Affine& R) const {
        curve_->mulAddPublic(P, Reg{{k}}, P, Reg{}, R);
    }

protected:
    ExportedCurve(std::shared_ptr<const WeierstrassCurve<N>> curve, IField<N>* baseField,
                  IField<N>* orderField)
        : curve_(std::move(curve)), baseField_(baseField), orderField_(orderField) {}

private:
    const std::shared_ptr<const WeierstrassCurve<N>> curve_;
    IField<N>* const baseField_;
    IField<N>* const orderField_;
};

} // namespace velkor

/// y^2 = x^3 + a x + b over GF(p).
template <std::size_t N, class F>
class TFpBrEllipticCurveEquationW : public velkor::ExportedCurve<N, F> {
public:
    using Reg = TBigReg<N>;

    TFpBrEllipticCurveEquationW(const Reg& a, const Reg& b, IField<N>* baseField, IField<N>* orderField)
        : TFpBrEllipticCurveEquationW::ExportedCurve(velkor::makePrimeCurve(baseField->getModule(), a, b),
                                                     baseField, orderField) {}
};

/// The same with a small a.
template <std::size_t N, class F>
class TFpEllipticCurveEquationW final : public TFpBrEllipticCurveEquationW<N, F> {
public:
    using Reg = TBigReg<N>;

    TFpEllipticCurveEquationW(int a, const Reg& b, IField<N>* baseField, IField<N>* orderField)
        : TFpEllipticCurveEquationW::TFpBrEllipticCurveEquationW(element(a, *baseField), b, baseField,
                                                                 orderField) {}

private:
    static Reg element(long a, IField<N>& field) {
        Reg r{{velkor::Limb(a < 0 ? -a : a)}};
        if (a < 0)
            field.modNeg(r);
        return r;
    }
};

/// The same with a = 0.
template <std::size_t N, class F>
class TFpKoblitzCurveEquation final : public TFpBrEllipticCurveEquationW<N, F> {
public:
    using Reg = TBigReg<N>;

    TFpKoblitzCurveEquation(const Reg& b, IField<N>* baseField, IField<N>* orderField)
        : TFpKoblitzCurveEquation::TFpBrEllipticCurveEquationW(Reg{}, b, baseField, orderField) {}
};

/// y^2 + xy = x^3 + a x^2 + b over GF(2^m).
template <std::size_t m, class F>
class TF2mEllipticCurveEquationW final : public velkor::ExportedCurve<m, F> {
public:
    TF2mEllipticCurveEquationW(bool a, const TBigReg<m>& b, IField<m>* baseField, IField<m>* orderField)
        : TF2mEllipticCurveEquationW::ExportedCurve(
              velkor::makeBinaryCurve(velkor::BinaryCurveForm::IEEE1363, baseField->getModule(), a, b),
              baseField, orderField) {}
};

/// The same with the points of DSTU 4145-2002.
template <std::size_t m, class F>
class TUAF2mEllipticCurveEquationW final : public velkor::ExportedCurve<m, F> {
public:
    TUAF2mEllipticCurveEquationW(bool a, const TBigReg<m>& b, IField<m>* baseField, IField<m>* orderField)
        : TUAF2mEllipticCurveEquationW::ExportedCurve(
              velkor::makeBinaryCurve(velkor::BinaryCurveForm::DSTU4145, baseField->getModule(), a, b),
              baseField, orderField) {}

    /// x itself, not reduced modulo the order.
    void phi(const TAffineECPoint<m, F>& P, TBigReg<m>& out) const { out = P.x; }
};

// clang-format off
#define VELKOR_CURVES(X) \
    X(FpBr, 160, Num) X(FpBr, 192, Num) X(FpBr, 224, Num) X(FpBr, 256, Num) X(FpBr, 320, Num) \
    X(FpBr, 384, Num) X(FpBr, 512, Num) \
    X(Fp, 160, Num) X(Fp, 192, Num) X(Fp, 224, Num) X(Fp, 256, Num) X(Fp, 320, Num) \
    X(Fp, 384, Num) X(Fp, 512, Num) X(Fp, 521, Num) \
    X(F2m, 163, Poly) X(F2m, 233, Poly) X(F2m, 283, Poly) X(F2m, 409, Poly) X(F2m, 571, Poly) \
    X(UAF2m, 163, Poly) X(UAF2m, 167, Poly) X(UAF2m, 173, Poly) X(UAF2m, 179, Poly) \
    X(UAF2m, 191, Poly) X(UAF2m, 233, Poly) X(UAF2m, 257, Poly) X(UAF2m, 307, Poly) \
    X(UAF2m, 367, Poly) X(UAF2m, 431, Poly)
#define VELKOR_KOBLITZ_CURVES(X) X(192) X(224) X(225) X(256)
// clang-format on
#define VELKOR_CURVE(kind, N, number)                                                                        \
    extern template class VELKOR_API T##kind##EllipticCurveEquationW<N, TBig##number<N>>;
#define VELKOR_KOBLITZ_CURVE(N) extern template class VELKOR_API TFpKoblitzCurveEquation<N, TBigNum<N>>;
VELKOR_CURVES(VELKOR_CURVE)
VELKOR_KOBLITZ_CURVES(VELKOR_KOBLITZ_CURVE)
#undef VELKOR_CURVE
#undef VELKOR_KOBLITZ_CURVE
