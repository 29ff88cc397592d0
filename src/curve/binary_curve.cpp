/*
 * Provides the point operations of one curve over GF(2^m), from multiplication to compression and
 * membership tests. makeBinaryCurve checks the parameters, then make picks the field reduction and
 * builds the object. restore and randPoint share one path: solve turns x into a root z, which
 * solveQuadratic verifies, and complete turns x and z into a point. That path treats x = 0 apart,
 * because z = y/x does not exist there.
 */
#include "curve/binary_curve.h"

#include "common/draw.h"
#include "curve/binary_core.h"
#include "curve/curve.h"

namespace velkor {
namespace {

template <std::size_t m, BinaryCurveForm form, class Modulus>
class BinaryCurve final : public Curve<WeierstrassCurve<m>, BinaryCurveCore<BinaryField<Modulus>>> {
    using Field = BinaryField<Modulus>;
    using Core = BinaryCurveCore<Field>;
    using Base = Curve<WeierstrassCurve<m>, Core>;
    using Element = typename Field::Element;

public:
    using typename Base::Affine;
    using typename Base::Reg;

    BinaryCurve(const Field& field, bool a, const Reg& b, bool team)
        : Base(Core(field, a, b.limb), team), a_(a) {
        field.load(b_, b.limb);
    }

    // The negative of (x, y) is (x, x + y), and addition in the field is XOR. A point with x = 0
    // is its own negative and stays as it is.
    void neg(Affine& P) const override {
        for (std::size_t i = 0; i < Reg::width; ++i)
            P.y[i] ^= P.x[i];
    }
    void mul(const Affine& P, const Reg& k, Affine& R) const override;
    unsigned char compress(const Affine& P, Reg& out, bool prefixed) const override;
    int restore(const Reg& in, Affine& R, unsigned kind) const override;
    int randPoint(IRNG* rng, Affine& R) const override;
    int check(const Affine& P) const override;
    bool isCoordinate(const Reg& x) const override { return bitLength(x.limb, Reg::width) <= m; }
    void mulCoordinates(const Reg& x, const Reg& y, Reg& r) const override {
        Element product;
        field().mul(product, element(x), element(y));
        // The product is finished before r is cleared, so r may be the same register as x or y.
        r = {};
        field().store(r.limb, product);
    }
    std::optional<bool> isInSubgroup(const Affine& P, unsigned h) const override;

private:
    static constexpr bool isPacked = form == BinaryCurveForm::DSTU4145;

    const Field& field() const { return this->core_.field(); }
    static Element element(const Reg& x) {
        Element e;
        Field::load(e, x.limb);
        return e;
    }
    /// z^2 + z = c. False if there is no root.
    bool solveQuadratic(const Element& c, Element& z) const;
    /// With y = xz the equation is z^2 + z = x + a + b/x^2: z is its half-trace. False if it has no root.
    bool solve(const Element& x, Element& z) const;
    /// R = (x, xz), or the point with x = 0.
    void complete(const Element& x, const Element& z, Affine& R) const;

    const bool a_;
    Element b_;
};

template <std::size_t m, BinaryCurveForm form, class Modulus>
void BinaryCurve<m, form, Modulus>::mul(const Affine& P, const Reg& k, Affine& R) const {
    typename Core::Point product;
    WipeAtExit wipeProduct(product);
    // Scalars that fit in orderBits run with one fixed ladder length, which therefore does not
    // depend on k. Longer ones take the full width of the register.
    const bool longer = exceeds(k.limb, Reg::width, Base::orderBits);
    if (P.IsInfinity())
        this->core_.neutral(product);
    else
        this->core_.ladder(product, P.x.limb, P.y.limb, k.limb,
                           longer ? Reg::width * limbBits : Base::orderBits);
    this->flatten(product, R);
}

// For odd m the half-trace H of c satisfies H^2 + H = c + Tr(c), so it is a root just when c has
// trace 0. Putting it back into the equation tells the cases apart. z is written even on failure;
// the other root is z + 1.
template <std::size_t m, BinaryCurveForm form, class Modulus>
bool BinaryCurve<m, form, Modulus>::solveQuadratic(const Element& c, Element& z) const {
    Element t;
    field().halfTrace(z, c);
    field().sqr(t, z);
    field().add(t, t, z);
    return t == c;
}

template <std::size_t m, BinaryCurveForm form, class Modulus>
bool BinaryCurve<m, form, Modulus>::solve(const Element& x, Element& z) const {
    // x must not be 0 here; both callers test for that first.
    Element beta;
    field().invert(beta, x);
    field().sqr(beta, beta);
    field().mul(beta, beta, b_);
    field().add(beta, beta, x);
    beta.limb[0] ^= a_;
    return solveQuadratic(beta, z);
}

// With x = 0 the equation shrinks to y^2 = b, so y is the square root of b and z is ignored.
template <std::size_t m, BinaryCurveForm form, class Modulus>
void BinaryCurve<m, form, Modulus>::complete(const Element& x, const Element& z, Affine& R) const {
    Element y;
    if (Field::isZero(x))
        field().sqrt(y, b_);
    else
        field().mul(y, x, z);
    R.x = R.y = {};
    field().store(R.x.limb, x);
    field().store(R.y.limb, y);
}

// If prefixed, returns 2 or 3 and leaves the whole x in out; otherwise returns 0 and folds the bit
// that selects the root into out. For x = 0 both ways return 0 with out zero.
template <std::size_t m, BinaryCurveForm form, class Modulus>
unsigned char BinaryCurve<m, form, Modulus>::compress(const Affine& P, Reg& out, bool prefixed) const {
    const Element x = element(P.x);
    out = {};
    if (Field::isZero(x))
        return 0;
    // The two points with x differ in z = y/x by one.
    Element z;
    field().invert(z, x);
    field().mul(z, z, element(P.y));
    field().store(out.limb, x);
    const Limb bit = z.limb[0] & 1;
    if (prefixed)
        return static_cast<unsigned char>(2 | bit);
    // As m is odd, adding one to z flips its trace, so the trace tells the roots apart. It may
    // overwrite the lowest bit of x because restore derives that bit from a.
    if constexpr (isPacked) {
        out[0] = (out[0] & ~Limb(1)) | field().trace(z);
    } else {
        // This takes m + 1 bits, as many as f has in the same register type. In binary, x = 1011
        // with bit 1 becomes 10111.
        shiftLeft(out.limb, out.limb, 1, Reg::width);
        out[0] |= bit;
    }
    return 0;
}

template <std::size_t m, BinaryCurveForm form, class Modulus>
int BinaryCurve<m, form, Modulus>::restore(const Reg& in, Affine& R, unsigned kind) const {
    // A kind other than 0 is the prefix: in is then the plain x, and the lowest bit of kind
    // selects the root. With kind 0 that bit is in[0]. Zero stands for the point with x = 0 and is
    // not unpacked.
    const bool packed = isPacked && kind == 0 && !isZero(in.limb, Reg::width);
    const Limb bit = (kind ? kind : in[0]) & 1;
    Reg value{};
    shiftRight(value.limb, in.limb, kind || packed ? 0 : 1, Reg::width);
    if (!isCoordinate(value))
        return ErrNoSuchPoint;
    Element x = element(value), z = {};
    if (packed) {
        // In the group x has the trace of a, and 1 has trace 1.
        x.limb[0] &= ~Limb(1);
        // If the rest of x has trace 0 and a is 1, the bit becomes 1 and raises the trace to 1. If
        // the trace equals a already, the bit stays 0.
        x.limb[0] |= field().trace(x) ^ a_;
    }
    // Unpacking in = 1 with a = 0 yields x = 0, which is refused because that point is packed as
    // zero. In the other formats x = 0 is valid but must bypass solve, which inverts x.
    if (Field::isZero(x) ? packed : !solve(x, z))
        return ErrNoSuchPoint;
    // Adding one switches to the other root, which is needed just when the mark of the root found,
    // its trace or lowest bit, differs from the wanted bit.
    z.limb[0] ^= (packed ? field().trace(z) : z.limb[0] & 1) ^ bit;
    complete(x, z, R);
    R.SetRestored();
    return Ok;
}

template <std::size_t m, BinaryCurveForm form, class Modulus>
int BinaryCurve<m, form, Modulus>::randPoint(IRNG* rng, Affine& R) const {
    // Stays the result if a draw fails or the tries run out.
    R.Infinity();
    // Every second x belongs to two points. DSTU 4145 takes the one with the half-trace.
    for (int i = 0; i < maxDraws; ++i) {
        Element x = {}, z = {};
        if (const int code = draw(rng, x.limb, (m + 7) / 8))
            return code;
        // Whole bytes bring surplus bits: for m = 163, 21 bytes hold 168 bits, of which the top
        // five are cleared.
        x.limb[m / limbBits] &= (Limb(1) << m % limbBits) - 1;
        if (!Field::isZero(x) && !solve(x, z))
            continue;
        if (!isPacked && !Field::isZero(z))
            z.limb[0] ^= Limb(drawBit(rng));
        complete(x, z, R);
        return Ok;
    }
    return ErrBadGroupElement;
}

template <std::size_t m, BinaryCurveForm form, class Modulus>
int BinaryCurve<m, form, Modulus>::check(const Affine& P) const {
    if (!isCoordinate(P.x) || !isCoordinate(P.y))
        return ErrNoSuchPoint;
    // y (x + y) = x^2 (x + a) + b.
    Element x = element(P.x), y = element(P.y), left, right;
    field().add(left, x, y);
    field().sqr(right, x);
    // Only now may a be added to x, since the sum and the square above need x alone.
    x.limb[0] ^= a_;
    field().mulTwo(left, left, y, right, right, x);
    field().add(right, right, b_);
    return left == right ? Ok : ErrNoSuchPoint;
}

template <std::size_t m, BinaryCurveForm form, class Modulus>
std::optional<bool> BinaryCurve<m, form, Modulus>::isInSubgroup(const Affine& P, unsigned h) const {
    if (h != 2 && h != 4)
        return std::nullopt;
    // P = 2Q with l = x_Q + y_Q / x_Q where l^2 + l = x + a, and then x_Q^2 = y + (l + 1) x. Q is a double,
    // too, if x_Q + a or, what is the same, x_Q^2 + a has trace 0. The other root stands for Q + 2T with T of
    // order four.
    const Element x = element(P.x);
    Element c = x, l;
    c.limb[0] ^= a_;
    if (!solveQuadratic(c, l))
        return false;
    // As b is not 0, there is a single point of order two, and the doubles are half of the group.
    // With cofactor 2 that half is the subgroup; with 4, P must be the double of a double.
    if (h == 2)
        return true;
    l.limb[0] ^= 1;
    field().mul(l, l, x);
    field().add(l, l, element(P.y));
    return field().trace(l) == a_;
}

template <BinaryCurveForm form, PolynomialSource standard, std::size_t m>
std::shared_ptr<const WeierstrassCurve<m>> make(const TBigReg<m>& f, bool a, const TBigReg<m>& b, bool team) {
    if constexpr (standardPolynomial(standard, m).degree == 0)
        return nullptr;
    else
        return withSourceOf<standard>(f, [&](auto source) -> std::shared_ptr<const WeierstrassCurve<m>> {
            // source is a compile-time value, so a known polynomial becomes part of the type.
            // Degree 0 selects the reduction that takes f at run time.
            constexpr SparsePolynomial known = standardPolynomial(source, m);
            using Modulus = std::conditional_t<known.degree != 0, FixedPolynomial<known>,
                                               AnyPolynomial<TBigReg<m>::value>>;
            return std::make_shared<BinaryCurve<m, form, Modulus>>(BinaryField<Modulus>(Modulus(f.limb)), a,
                                                                   b, team);
        });
}

} // namespace

template <std::size_t m>
std::shared_ptr<const WeierstrassCurve<m>> makeBinaryCurve(BinaryCurveForm form, const TBigReg<m>& f, bool a,
                                                           const TBigReg<m>& b, bool team) {
    const std::size_t length = bitLength(b.limb, TBigReg<m>::width);
    // For m = 163, f must have 164 bits with the lowest one set, and b from 1 to 163 bits. b = 0
    // would make the curve singular.
    if (bitLength(f.limb, TBigReg<m>::width) != m + 1 || f[0] % 2 == 0 || length == 0 || length > m)
        return nullptr;
    return form == BinaryCurveForm::DSTU4145 ? make<BinaryCurveForm::DSTU4145, fromDSTU4145>(f, a, b, team)
                                             : make<BinaryCurveForm::IEEE1363, fromFIPS186>(f, a, b, team);
}

#define VELKOR_BINARY_CURVE(m)                                                                               \
    template std::shared_ptr<const WeierstrassCurve<m>> makeBinaryCurve(BinaryCurveForm, const TBigReg<m>&,  \
                                                                        bool, const TBigReg<m>&, bool);
// The template is defined in this source file, so other files can link only the degrees
// instantiated here. A new degree must be odd, as the half-trace requires.
VELKOR_BINARY_CURVE(163)
VELKOR_BINARY_CURVE(167)
VELKOR_BINARY_CURVE(173)
VELKOR_BINARY_CURVE(179)
VELKOR_BINARY_CURVE(191)
VELKOR_BINARY_CURVE(233)
VELKOR_BINARY_CURVE(257)
VELKOR_BINARY_CURVE(283)
VELKOR_BINARY_CURVE(307)
VELKOR_BINARY_CURVE(367)
VELKOR_BINARY_CURVE(409)
VELKOR_BINARY_CURVE(431)
VELKOR_BINARY_CURVE(571)

} // namespace velkor
