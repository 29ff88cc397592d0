/*
 * Fits the library's curve arithmetic to the exported curve interfaces. Each class keeps its
 * coefficients and two borrowed field pointers, and its curve() builds the arithmetic object from
 * them and the modulus of the base field. The text of curve_members.inc is included in each class
 * body, where it finds that class's own Affine, Projective, Reg and curve(). The classes differ in
 * how they hold the coefficients, in which form of curve they ask for and in whether phi reduces
 * x.
 */
#pragma once

#include "curve/binary_curve.h"
#include "curve/edwards_group.h"
#include "curve/prime_curve.h"
#include "exported/curve_interface.h"

/// Curves on exported points. The fields, of the coordinates and of the integers modulo the order of the base
/// point, have to outlive them. phi gives the integer that signature schemes take from a point.

namespace velkor {

/// The value alone, as programs may leave anything above it.
template <std::size_t N>
TBigReg<N> valueOf(const TBigReg<N>& x) {
    TBigReg<N> r{};
    std::copy_n(x.limb, x.value, r.limb);
    return r;
}

/// The x of a point modulo the order.
template <std::size_t N, class Affine>
void reduceX(const Affine& P, IField<N>& order, TBigReg<N>& out) {
    // modReduce takes the register's full 2N bits as the number, so anything left above the value
    // of x would change the result; valueOf clears it.
    order.modReduce(valueOf(P.x), out);
}

// Gives x = X / Z^powerX and y = Y / Z^powerY. With powerX = 2, for example, the loop multiplies X
// by 1/Z twice.
template <std::size_t N, class Projective, class Affine>
void toAffine(IField<N>& field, const Projective& P, Affine& R) {
    // This has to come first: modInverse returns nothing that would tell of an element without
    // inverse.
    if (P.IsInfinity())
        return R.Infinity();
    R.x = P.X;
    R.y = P.Y;
    // Stays 1 when Z is 1, which saves the inversion, by far the dearest step here; the
    // multiplications below then change nothing.
    TBigReg<N> inverse = {{1}};
    if (P.Z[0] != 1 || !isZero(P.Z.limb + 1, P.Z.value - 1)) // results have Z = 1
        field.modInverse(P.Z, inverse);
    for (int i = 0; i < P.powerX; ++i)
        field.modMul(R.x, inverse, R.x);
    for (int i = 0; i < P.powerY; ++i)
        field.modMul(R.y, inverse, R.y);
}
template <class Affine, class Projective>
void toProjective(const Affine& P, Projective& R) {
    // R is set in full before P is looked at, so a neutral P leaves a proper neutral R and no old
    // coordinates.
    R.Infinity();
    if (!P.IsInfinity()) {
        R.X = P.x;
        R.Y = P.y;
        R.Z = {{1}};
    }
}

} // namespace velkor

/// y^2 = x^3 + a x + b over GF(p).
template <std::size_t N, class F>
class TFpBrEllipticCurveEquationW final : public IEllipticCurveEquation<N, F>, public TMemAligner<16> {
public:
    using Affine = TAffineECPoint<N, F>;
    using Projective = TPrjECPoint<N, F>;
    using Reg = TBigReg<N>;

    // The fields are only pointed to, and the destructor does not free them. The coefficients are
    // copied.
    TFpBrEllipticCurveEquationW(const Reg& a, const Reg& b, IField<N>* baseField, IField<N>* orderField)
        : m_a(a), m_b(b), m_pBaseField(baseField), m_pOrderField(orderField) {}
    ~TFpBrEllipticCurveEquationW() override {}

#include "exported/curve_members.inc"
    void phi(const Affine& P, Reg& out) override { velkor::reduceX(P, *m_pOrderField, out); }

private:
    // Built anew at each call and not kept, so the base field is asked for its modulus each time
    // and must still be alive.
    auto curve() const { return velkor::makePrimeCurve(m_pBaseField->getModule(), m_a, m_b); }

    alignas(16) Reg m_a, m_b;
    IField<N>* m_pBaseField;
    IField<N>* m_pOrderField;
};

/// The same with a small a.
template <std::size_t N, class F>
class TFpEllipticCurveEquationW final : public IEllipticCurveEquation<N, F>, public TMemAligner<16> {
public:
    using Affine = TAffineECPoint<N, F>;
    using Projective = TPrjECPoint<N, F>;
    using Reg = TBigReg<N>;

    // a comes as an int and is kept as a long, so where long is the wider type, element can negate
    // even the smallest int without overflow.
    TFpEllipticCurveEquationW(int a, const Reg& b, IField<N>* baseField, IField<N>* orderField)
        : m_nA(a), m_rB(b), m_pBaseField(baseField), m_pOrderField(orderField) {}
    ~TFpEllipticCurveEquationW() override {}

#include "exported/curve_members.inc"
    void phi(const Affine& P, Reg& out) override { velkor::reduceX(P, *m_pOrderField, out); }

private:
    // The register has no sign, so the magnitude is loaded and then negated in the field: a = -3
    // becomes 3 and then p - 3. Zero and positive values are taken as they are.
    static Reg element(long a, IField<N>& field) {
        Reg r{{velkor::Limb(a < 0 ? -a : a)}};
        if (a < 0)
            field.modNeg(r);
        return r;
    }
    auto curve() const {
        // The field element for a is worked out at each call, because only the small signed number
        // is stored.
        return velkor::makePrimeCurve(m_pBaseField->getModule(), element(m_nA, *m_pBaseField), m_rB);
    }

    long m_nA;
    alignas(16) Reg m_rB;
    IField<N>* m_pBaseField;
    IField<N>* m_pOrderField;
};

/// The same with a = 0 and a b of one word.
template <std::size_t N, class F>
class TFpKoblitzCurveEquation final : public virtual IKoblitzCurveEquation<N, F>, public TMemAligner<16> {
public:
    using Affine = TAffineECPoint<N, F>;
    using Projective = TPrjECPoint<N, F>;
    using Reg = TBigReg<N>;

    // b is a plain word here; the other constructor accepts a register and delegates to this one.
    TFpKoblitzCurveEquation(unsigned long b, IField<N>* baseField, IField<N>* orderField)
        : m_nB(b), m_pBaseField(baseField), m_pOrderField(orderField) {}
    TFpKoblitzCurveEquation(const Reg& b, IField<N>* baseField, IField<N>* orderField)
        : TFpKoblitzCurveEquation(b[0], baseField, orderField) {
        // Runs after the delegated constructor has taken b[0] alone. It demands that the other
        // limbs of the value are zero, as a longer b would otherwise be cut to a different curve.
        velkor::check(velkor::isZero(b.limb + 1, b.value - 1), "b < 2^64");
    }
    ~TFpKoblitzCurveEquation() override {}

#include "exported/curve_members.inc"
    void phi(const Affine& P, Reg& out) override { velkor::reduceX(P, *m_pOrderField, out); }

private:
    // An empty register is the a = 0 of these curves, and the single word widens to a full b.
    auto curve() const { return velkor::makePrimeCurve(m_pBaseField->getModule(), Reg{}, Reg{{m_nB}}); }

    unsigned long m_nB;
    IField<N>* m_pBaseField;
    IField<N>* m_pOrderField;
};

/// y^2 + xy = x^3 + a x^2 + b over GF(2^N).
template <std::size_t N, class F>
class TF2mEllipticCurveEquationW : public IEllipticCurveEquation<N, F>, public TMemAligner<16> {
public:
    using Affine = TAffineECPoint<N, F>;
    using Projective = TPrjECPoint<N, F>;
    using Reg = TBigReg<N>;

    TF2mEllipticCurveEquationW(bool a, const Reg& b, IField<N>* baseField, IField<N>* orderField)
        : m_b(b), m_pBaseField(baseField), m_pOrderField(orderField), m_a(a) {}
    ~TF2mEllipticCurveEquationW() override {}

#include "exported/curve_members.inc"
    void phi(const Affine& P, Reg& out) override { velkor::reduceX(P, *m_pOrderField, out); }

protected:
    // The form is a parameter so that the derived class can ask for its own. Modulus and b go
    // through valueOf, so what programs left above the value does not reach the arithmetic.
    auto curve(velkor::BinaryCurveForm form) const {
        return velkor::makeBinaryCurve(form, velkor::valueOf(m_pBaseField->getModule()), m_a,
                                       velkor::valueOf(m_b));
    }
    auto curve() const {
        // Of degrees that FIPS 186 does not have, all curves are of DSTU 4145.
        constexpr bool isFips = velkor::standardPolynomial(velkor::fromFIPS186, N).degree != 0;
        // N = 163 and N = 233 occur in both standards and are taken as IEEE1363 here; the derived
        // class below is the way to the other form. N = 167 has no FIPS polynomial and gives
        // DSTU4145.
        return curve(isFips ? velkor::BinaryCurveForm::IEEE1363 : velkor::BinaryCurveForm::DSTU4145);
    }

    alignas(16) Reg m_b;
    IField<N>* m_pBaseField;
    IField<N>* m_pOrderField;
    long m_a; ///< Programs may set it themselves: all but 0 stands for 1.
};

/// The same with the points of DSTU 4145-2002.
template <std::size_t N, class F>
class TUAF2mEllipticCurveEquationW final : public TF2mEllipticCurveEquationW<N, F> {
    using Base = TF2mEllipticCurveEquationW<N, F>;
    using Base::m_pBaseField, Base::m_pOrderField;

public:
    using typename Base::Affine;
    using typename Base::Projective;
    using typename Base::Reg;

    TUAF2mEllipticCurveEquationW(bool a, const Reg& b, IField<N>* baseField, IField<N>* orderField)
        : Base(a, b, baseField, orderField) {}
    ~TUAF2mEllipticCurveEquationW() override {}

#include "exported/curve_members.inc"
    /// x itself, not reduced modulo the order. Programs link to it with and without const.
    void phi(const Affine& P, Reg& out) const { out = P.x; }
    // Fills the place in the virtual table. The const twin above has another signature, so it
    // overrides nothing and is reached only by direct calls on const objects. The result may be
    // larger than the order, so callers who need a residue have to reduce it.
    void phi(const Affine& P, Reg& out) override { out = P.x; }

private:
    // Hides the curve() of the base class, but is not virtual: inherited members that call curve()
    // would still get the base's choice. That is why the shared members are included again in this
    // class.
    auto curve() const { return Base::curve(velkor::BinaryCurveForm::DSTU4145); }
};

/// x^2 + a y^2 = 1 + d x^2 y^2 over GF(2^N - c), for DSTU 9041. a is 2.
template <std::size_t N, class F>
class TFpDSTU9041EllipticCurveEquationE final : public virtual IFpDSTU9041EdwardsCurveEquation<N, F>,
                                                public TMemAligner<16> {
public:
    using Affine = TDSTU9041AffineEdCFpPoint<N, F>;
    using Projective = TDSTU9041PrjEdCFpPoint<N, F>;
    using Reg = TBigReg<N>;

    TFpDSTU9041EllipticCurveEquationE(long a, long d, long c, IField<N>* baseField, IField<N>* orderField)
        : m_nA(a), m_nD(d), m_nC(c), m_pBaseField(baseField), m_pOrderField(orderField) {
        // curve() passes on d and the modulus but no a, so with any other a the results would
        // belong to a different curve than the caller asked for.
        velkor::check(a == 2, "a == 2");
    }
    ~TFpDSTU9041EllipticCurveEquationE() override {}

#include "exported/curve_members.inc"
    void sub(const Projective& P, const Projective& Q, Projective& R) override {
        // P - Q is computed as P + (-Q). neg works in place, so it gets a copy and the caller's Q
        // stays as it was.
        Projective negative = Q;
        neg(negative);
        add(P, negative, R);
    }
    /// x itself, not reduced modulo the order.
    void phi(const Affine& P, Reg& out) override { out = P.x; }

private:
    // The modulus comes ready from the base field, so c is not needed to build the curve.
    auto curve() const { return velkor::makeDstu9041Curve(m_pBaseField->getModule(), velkor::Limb(m_nD)); }

    long m_nA, m_nD, m_nC;
    IField<N>* m_pBaseField;
    IField<N>* m_pOrderField;
};

// clang-format off
#define VELKOR_CURVES(X) \
    X(FpBr, 160, Num) X(FpBr, 192, Num) X(FpBr, 224, Num) X(FpBr, 256, Num) X(FpBr, 320, Num) \
    X(FpBr, 384, Num) X(FpBr, 512, Num) \
    X(Fp, 160, Num) X(Fp, 192, Num) X(Fp, 224, Num) X(Fp, 256, Num) X(Fp, 320, Num) \
    X(Fp, 384, Num) X(Fp, 512, Num) X(Fp, 521, Num) \
    X(F2m, 163, Poly) X(F2m, 167, Poly) X(F2m, 173, Poly) X(F2m, 179, Poly) X(F2m, 191, Poly) \
    X(F2m, 233, Poly) X(F2m, 257, Poly) X(F2m, 283, Poly) X(F2m, 307, Poly) X(F2m, 367, Poly) \
    X(F2m, 409, Poly) X(F2m, 431, Poly) X(F2m, 571, Poly) \
    X(UAF2m, 163, Poly) X(UAF2m, 167, Poly) X(UAF2m, 173, Poly) X(UAF2m, 179, Poly) \
    X(UAF2m, 191, Poly) X(UAF2m, 233, Poly) X(UAF2m, 257, Poly) X(UAF2m, 307, Poly) \
    X(UAF2m, 367, Poly) X(UAF2m, 431, Poly)
// The numbers are sizes N of the register type, and each must have a matching field type for the
// coordinates and the order.
#define VELKOR_KOBLITZ_CURVES(X) X(192) X(224) X(225) X(256)
// clang-format on
#define VELKOR_CURVE(kind, N, number)                                                                        \
    extern template class VELKOR_API T##kind##EllipticCurveEquationW<N, TBig##number<N>>;
#define VELKOR_KOBLITZ_CURVE(N) extern template class VELKOR_API TFpKoblitzCurveEquation<N, TBigNum<N>>;
#define VELKOR_EDWARDS_CURVE(N)                                                                              \
    extern template class VELKOR_API TFpDSTU9041EllipticCurveEquationE<N, TBigNum<N>>;
VELKOR_CURVES(VELKOR_CURVE)
VELKOR_KOBLITZ_CURVES(VELKOR_KOBLITZ_CURVE)
VELKOR_EDWARDS_POINTS(VELKOR_EDWARDS_CURVE)
#undef VELKOR_CURVE
#undef VELKOR_KOBLITZ_CURVE
#undef VELKOR_EDWARDS_CURVE
