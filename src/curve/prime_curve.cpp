/*
 * Supplies what depends on the equation y^2 = x^3 + a x + b over a prime field: negation,
 * compression, recovery of y, random points and the curve check. Coordinates come as plain
 * integers in registers and are loaded into field elements for arithmetic. Recovery and random
 * points both go through solve, which finds one root and leaves the choice of sign to its caller.
 * makePrimeCurve picks the field for p, and PrimeCurveCore does the group arithmetic.
 */
#include "curve/prime_curve.h"

#include "bignum/random.h"
#include "curve/curve.h"
#include "curve/prime_core.h"
#include "field/fips_fields.h"
#include "field/montgomery_field.h"

namespace velkor {
namespace {

template <std::size_t N, class Field>
class PrimeCurve final : public Curve<WeierstrassCurve<N>, PrimeCurveCore<Field>> {
    using Base = Curve<WeierstrassCurve<N>, PrimeCurveCore<Field>>;
    using Element = typename Field::Element;

public:
    using typename Base::Affine;
    using typename Base::Reg;

    PrimeCurve(const Field& field, const Reg& a, const Reg& b, bool team)
        : Base(PrimeCurveCore<Field>(field, a.limb), team) {
        // These stay the coefficients as given even where the core rescales its own coordinates to
        // reach a = -3, so rightSide takes unscaled x.
        field.load(a_, a.limb);
        field.load(b_, b.limb);
    }

    void neg(Affine& P) const override { negate(P.y); }
    unsigned char compress(const Affine& P, Reg& out, bool prefixed) const override;
    int restore(const Reg& in, Affine& R, unsigned kind) const override;
    int randPoint(IRNG* rng, Affine& R) const override;
    int check(const Affine& P) const override;
    bool isCoordinate(const Reg& x) const override {
        const auto& p = field().modulus();
        // isLess compares only as many limbs as p has, so a bit in the register's next limb has to
        // be caught apart.
        return isLess(x.limb, p.data(), p.size()) && x[p.size()] == 0;
    }
    void mulCoordinates(const Reg& x, const Reg& y, Reg& r) const override {
        Element a, b;
        field().load(a, x.limb);
        field().load(b, y.limb);
        field().mul(a, a, b);
        r = {};
        field().store(r.limb, a);
    }

private:
    const Field& field() const { return this->core_.field(); }
    /// y = -y.
    void negate(Reg& y) const {
        const auto& p = field().modulus();
        // Zero must stay zero, as p - 0 = p would fail isCoordinate. With p = 23, y = 10 becomes
        // 13.
        if (!isZero(y.limb, p.size()))
            sub(y.limb, p.data(), y.limb, p.size());
    }
    /// r = x^3 + a x + b; r is not x.
    void rightSide(Element& r, const Element& x) const {
        field().sqr(r, x);
        field().add(r, r, a_);
        field().mul(r, r, x);
        field().add(r, r, b_);
    }
    /// R = a point with this x. False if there is none; R is then as it was.
    bool solve(const Reg& x, Affine& R) const {
        Element e, y;
        // x = 0 counts as having no point whatever b is, in step with compress, which writes it as
        // zero without a y bit.
        if (isZero(x.limb, Reg::width) || !isCoordinate(x))
            return false;
        field().load(e, x.limb);
        rightSide(y, e);
        if (!squareRoot(field(), y, y))
            return false;
        R.x = x;
        R.y = {};
        field().store(R.y.limb, y);
        return true;
    }

    Element a_, b_;
};

template <std::size_t N, class Field>
unsigned char PrimeCurve<N, Field>::compress(const Affine& P, Reg& out, bool prefixed) const {
    // As p is odd, y and p - y differ in parity, so one bit tells them apart. x = 3 with y = 13
    // gives 3 and prefix 3, or 2 * 3 + 1 = 7 without prefix.
    const Limb odd = P.y[0] & 1, some = isZero(P.x.limb, Reg::width) ^ 1;
    shiftLeft(out.limb, P.x.limb, prefixed ? 0 : 1, Reg::width);
    if (prefixed)
        return static_cast<unsigned char>(some * (2 | odd));
    out[0] |= some & odd;
    return 0;
}

template <std::size_t N, class Field>
int PrimeCurve<N, Field>::restore(const Reg& in, Affine& R, unsigned kind) const {
    // A nonzero kind has the parity in its low bit and x unshifted; with kind 0 a register of 7
    // means x = 3 and an odd y.
    const Limb odd = (kind ? kind : in[0]) & 1;
    Reg x{};
    shiftRight(x.limb, in.limb, kind ? 0 : 1, Reg::width);
    if (!solve(x, R))
        return ErrNoSuchPoint;
    if ((R.y[0] & 1) != odd)
        negate(R.y);
    R.SetRestored();
    return Ok;
}

template <std::size_t N, class Field>
int PrimeCurve<N, Field>::randPoint(IRNG* rng, Affine& R) const {
    // Every failure below thus leaves the neutral element in R, not an old point.
    R.Infinity();
    // Every second x belongs to a point.
    for (int i = 0; i < maxDraws; ++i) {
        Reg x{};
        if (const int code = draw(rng, x.limb, (N + 7) / 8))
            return code;
        cutBelow(x.limb, field().modulus().data(), field().modulus().size());
        if (!solve(x, R))
            continue;
        // solve gives whichever root squareRoot finds, so a drawn bit picks the sign; y = 0 has no
        // second root to choose.
        if (!isZero(R.y.limb, Reg::width) && drawBit(rng))
            negate(R.y);
        return Ok;
    }
    return ErrBadGroupElement;
}

template <std::size_t N, class Field>
int PrimeCurve<N, Field>::check(const Affine& P) const {
    // Tests the range and the equation, not the order of the point. The neutral (0, 0) fails
    // unless b is 0.
    if (!isCoordinate(P.x) || !isCoordinate(P.y))
        return ErrNoSuchPoint;
    Element x, y, right;
    field().load(x, P.x.limb);
    field().load(y, P.y.limb);
    rightSide(right, x);
    field().sqr(y, y);
    field().sub(y, y, right);
    return field().isZero(y) ? Ok : ErrNoSuchPoint;
}

} // namespace

template <std::size_t N>
std::shared_ptr<const WeierstrassCurve<N>> makePrimeCurve(const TBigReg<N>& p, const TBigReg<N>& a,
                                                          const TBigReg<N>& b, bool team) {
    if constexpr (N == 224 || N == 256 || N == 384 || N == 521) {
        using Field = std::conditional_t<
            (N < 256), FieldP224,
            std::conditional_t<N == 256, FieldP256, std::conditional_t<N == 384, FieldP384, FieldP521>>>;
        // The size does not settle the field: another prime of the same size fails the comparison
        // and goes on to the Montgomery field.
        const Field field;
        // So fast a field leaves a second thread too little to do.
        if (std::equal(field.modulus().begin(), field.modulus().end(), p.limb))
            return std::make_shared<PrimeCurve<N, Field>>(field, a, b, false);
    }
    using Field = MontgomeryField<limbsFor(N)>;
    return std::make_shared<PrimeCurve<N, Field>>(Field(p.limb), a, b, team);
}

#define VELKOR_PRIME_CURVE(N)                                                                                \
    template std::shared_ptr<const WeierstrassCurve<N>> makePrimeCurve(const TBigReg<N>&, const TBigReg<N>&, \
                                                                       const TBigReg<N>&, bool);
VELKOR_PRIME_CURVE(160)
VELKOR_PRIME_CURVE(192)
VELKOR_PRIME_CURVE(224)
VELKOR_PRIME_CURVE(225)
VELKOR_PRIME_CURVE(256)
VELKOR_PRIME_CURVE(320)
VELKOR_PRIME_CURVE(384)
VELKOR_PRIME_CURVE(512)
VELKOR_PRIME_CURVE(521)

} // namespace velkor
