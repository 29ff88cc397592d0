/*
 * Holds curves over GF(2^m) to the values in binary_curve.vec and to the group law: multiples,
 * subgroup membership, compression, point checks and random draws. forEachCurve reads the vectors,
 * picks the instantiation for a vector's bit size and hands the test a Curve built from it, so one
 * generic lambda serves the different widths. Results are compared as text, in which the neutral
 * element reads "0 0". The last two tests call makeBinaryCurve directly, once with a polynomial
 * outside the standards and then with parameters it has to refuse.
 */
#include <gtest/gtest.h>

#include "curve/binary_curve.h"
#include "curve/group.h"
#include "exported/binary_field.h"
#include "generator.h"
#include "registers.h"
#include "rng/fixed_data.h"
#include "vectors.h"

using namespace velkor;

namespace {

// One vector turned into a field, a curve, the order n and the base point G. base lets the tests
// do field arithmetic of their own to derive special points; curve is a shared_ptr because the
// groups built from it take one.
template <std::size_t m>
struct Curve {
    using Reg = TBigReg<m>;
    using Point = WeierstrassPoint<m>;
    using Group = TAdditiveGroup<m, Point>;

    using Base = TF2mField<m, TPolynomialReducer<m, fromCaller>, TBigPoly<m>>;

    // Members are initialised in the order declared here, whatever the constructor lists: curve
    // reads form, a and base, so these three must stay above it.
    const BinaryCurveForm form;
    const bool a;
    const std::shared_ptr<IField<m>> base;
    const std::shared_ptr<const WeierstrassCurve<m>> curve;
    const Reg n;
    const Point G;

    // A standard other than DSTU4145 is taken as IEEE1363. The curve gets its polynomial from
    // base->getModule(), which ties it to the same field that the tests calculate in.
    explicit Curve(const Vector& v)
        : form(v.text("standard") == "DSTU4145" ? BinaryCurveForm::DSTU4145 : BinaryCurveForm::IEEE1363),
          a(v.number("a")), base(std::make_shared<Base>(number<m>(v.text("f")))),
          curve(makeBinaryCurve<m>(form, base->getModule(), a, number<m>(v.text("b")))),
          n(number<m>(v.text("n"))), G(point(number<m>(v.text("x")), number<m>(v.text("y")))) {}

    static Point point(const Reg& x, const Reg& y) {
        Point P;
        P.x = x;
        P.y = y;
        return P;
    }
    // On y^2 + xy = x^3 + ax^2 + b, x = 0 leaves the one root y = sqrt(b). The negative of (x, y)
    // is (x, x + y), so this point is its own negative and has order two. EXPECT is used because
    // ASSERT cannot leave a function that returns a value.
    Point orderTwo() const {
        Point T;
        T.form = 0;
        T.x = T.y = {};
        EXPECT_EQ(curve->restore(T.x, T, 0), Ok);
        return T;
    }
    Point sum(const Point& P, const Point& Q) const {
        Point R;
        curve->add(P, Q, R);
        return R;
    }
};

/// Calls test(curve, vector) for each curve of the standards.
template <class Test>
void forEachCurve(Test test) {
    for (const Vector& v : readVectors("binary_curve.vec")) {
        SCOPED_TRACE(v.where);
        // The fold stops at the first width equal to the vector's bits; the comma turns the void
        // call into true. A size missing from the list below gives false, so a vector cannot be
        // skipped unnoticed.
        auto run = [&]<std::size_t... m>(std::index_sequence<m...>) {
            return ((v.number("bits") == m && (test(Curve<m>(v), v), true)) || ...);
        };
        EXPECT_TRUE(
            run(std::index_sequence<163, 167, 173, 179, 191, 233, 257, 283, 307, 367, 409, 431, 571>()));
    }
}

/// All ways to a multiple of P, which is G for those with a table.
template <std::size_t m>
void expectMultiple(const Curve<m>& c, const typename Curve<m>::Point& P, const TBigReg<m>& k,
                    const std::string& expected) {
    SCOPED_TRACE("k = " + hex(k));
    // R is both input and output of mul, so this also covers a result that overwrites its operand.
    // mulAddPublic then forms k P + 0 P, which must agree.
    auto R = P;
    c.curve->mul(R, k, R);
    EXPECT_EQ(text(R), expected);
    c.curve->mulAddPublic(P, k, P, {}, R);
    EXPECT_EQ(text(R), expected);
}

} // namespace

TEST(BinaryCurve, Multiples) {
    forEachCurve([]<std::size_t m>(const Curve<m>& c, const Vector& v) {
        using Reg = TBigReg<m>;
        // The fifth argument switches the table on, so comb takes another way to the multiples of
        // G than the curve's own mul.
        const typename Curve<m>::Group comb(c.G, c.n, c.curve, 2, true, nullptr);
        auto minusG = c.G;
        c.curve->neg(minusG);
        // n - 1 and n + 1 are made in the lowest limb alone, without carrying: n is odd, so the
        // decrement cannot borrow.
        Reg last = c.n, next = c.n;
        --last[0];
        ++next[0];
        const Reg k = number<m>(v.text("k")), l = number<m>(v.text("l"));
        // Besides the vector's k these are the edges of the range: 0 and n give the neutral
        // element, n - 1 gives -G, and n + 1 wraps round to G.
        const std::pair<Reg, std::string> multiples[] = {
            {k, v.text("kx") + " " + v.text("ky")},
            {Reg{}, "0 0"},
            {number<m>("1"), text(c.G)},
            {number<m>("2"), text(c.sum(c.G, c.G))},
            {last, text(minusG)},
            {c.n, "0 0"},
            {next, text(c.G)},
        };
        for (const auto& [factor, expected] : multiples) {
            expectMultiple(c, c.G, factor, expected);
            auto R = c.G;
            comb.mul(factor, R);
            EXPECT_EQ(text(R), expected);
        }
        // The vector's s is l G + k G. It is reached once in a single call with factor 1 for kG,
        // and once as l G with factor 0 followed by a plain addition, both with and without the
        // table.
        const auto kG = Curve<m>::point(number<m>(v.text("kx")), number<m>(v.text("ky")));
        auto R = kG;
        for (const bool table : {false, true}) {
            const typename Curve<m>::Group group(c.G, c.n, c.curve, 2, table, nullptr);
            group.mulAddPublic(l, kG, number<m>("1"), R);
            EXPECT_EQ(text(R), v.text("sx") + " " + v.text("sy"));
            group.mulAddPublic(l, kG, Reg{}, R);
            c.curve->add(R, kG, R);
            EXPECT_EQ(text(R), v.text("sx") + " " + v.text("sy"));
        }
    });
}

/// Outside the group a curve has points of order two and, with a = 0, four.
TEST(BinaryCurve, IsRightOutsideTheGroup) {
    forEachCurve([]<std::size_t m>(const Curve<m>& c, const Vector&) {
        // G has odd order n and T has order two, so H = G + T has order 2n and lies outside the
        // group.
        const auto T = c.orderTwo(), H = c.sum(c.G, T);
        EXPECT_EQ(hex(T.x), "0");
        EXPECT_EQ(c.curve->check(T), Ok);
        EXPECT_EQ(c.curve->check(H), Ok);
        EXPECT_EQ(text(c.sum(T, T)), "0 0");
        EXPECT_EQ(text(c.sum(T, H)), text(c.G));
        EXPECT_EQ(text(c.sum(H, T)), text(c.G));
        expectMultiple(c, T, number<m>("2"), "0 0");
        expectMultiple(c, T, number<m>("3"), text(T));
        // n H = n G + n T = T, because n is odd. A multiplication that first reduced its factor
        // modulo n would give the neutral element here.
        expectMultiple(c, H, c.n, text(T));
        // 3 H = 3 G + 3 T = 3 G + T, built by additions alone.
        expectMultiple(c, H, number<m>("3"), text(c.sum(T, c.sum(c.G, c.sum(c.G, c.G)))));
        if (!c.a) {
            // 2P = T where x^4 = b, and then y = x^2 or x^2 + x.
            auto P = T;
            // T.y squared is b, so the root of T.y is the x with x^4 = b; squaring it gives the
            // first of the two possible y.
            c.base->modSqrt(T.y, P.x);
            c.base->modSqr(P.x, P.y);
            EXPECT_EQ(c.curve->check(P), Ok);
            EXPECT_EQ(text(c.sum(P, P)), text(T));
            expectMultiple(c, P, number<m>("2"), text(T));
            expectMultiple(c, P, number<m>("4"), "0 0");
            expectMultiple(c, P, number<m>("5"), text(P));
            // n G vanishes and leaves n P, where P has order four. For n = 1 mod 4 that is P; for
            // n = 3 mod 4 it is 3 P = P + 2 P = P + T.
            expectMultiple(c, c.sum(P, c.G), c.n, text(c.n[0] % 4 == 1 ? P : c.sum(P, T)));
        }
        // The neutral element works as an operand on either side of an addition, yet check does
        // not accept it as a point.
        auto O = T;
        O.Infinity();
        expectMultiple(c, O, c.n, "0 0");
        EXPECT_EQ(text(c.sum(O, H)), text(H));
        EXPECT_EQ(text(c.sum(H, O)), text(H));
        EXPECT_NE(c.curve->check(O), Ok);
    });
}

TEST(BinaryCurve, KnowsTheSubgroup) {
    TestGenerator rng;
    forEachCurve([&]<std::size_t m>(const Curve<m>& c, const Vector&) {
        int inside = 0;
        // Compares isInSubgroup with the definition: P is in the subgroup exactly if n P is
        // neutral. The second argument is the cofactor, 2 for a = 1 and 4 for a = 0.
        const auto expectAgreement = [&](const typename Curve<m>::Point& P) {
            auto R = P;
            c.curve->mulAddPublic(P, c.n, P, {}, R);
            EXPECT_EQ(c.curve->isInSubgroup(P, c.a ? 2 : 4), R.IsInfinity()) << text(P);
            inside += R.IsInfinity();
        };
        const auto T = c.orderTwo();
        auto Q = T; // of order four where there is one
        if (!c.a) {
            c.base->modSqrt(T.y, Q.x);
            c.base->modSqr(Q.x, Q.y);
        }
        auto P = T;
        for (int i = 0; i < 16; ++i) {
            ASSERT_EQ(c.curve->randPoint(&rng, P), Ok);
            expectAgreement(P);
            expectAgreement(c.sum(P, Q));
            expectAgreement(c.sum(P, T));
            expectAgreement(c.sum(P, c.sum(Q, T)));
        }
        // The count does not depend on the draws. With a = 0 the four sums are P plus 0, Q, 2Q and
        // 3Q, one of which is inside: 16 * 1. With a = 1, Q is T, so the sums are P, P + T, P + T
        // and P, two of which are inside: 16 * 2 = 32.
        EXPECT_EQ(inside, c.a ? 32 : 16);
        expectAgreement(Q);
        expectAgreement(T);
        expectAgreement(c.G);
        expectAgreement(c.sum(c.G, Q));
        // A cofactor of 0 means that it is not known, and then even G is not confirmed as a
        // member.
        EXPECT_FALSE(c.curve->isInSubgroup(c.G, 0)) << "unknown";
    });
}

TEST(BinaryCurve, CompressesAndRestores) {
    forEachCurve([]<std::size_t m>(const Curve<m>& c, const Vector& v) {
        auto minusG = c.G;
        c.curve->neg(minusG);
        for (const auto& P : {c.G, minusG})
            for (const bool prefixed : {false, true}) {
                auto Q = P;
                // Clearing y makes sure that the y compared below comes from restore and is not
                // left over from P.
                Q.y = {};
                Q.form = c.curve->compress(P, Q.x, prefixed);
                // Without a prefix the form is 0 and the bit for y has to travel inside x; with
                // one it is in the form. A restored point carries form 4 either way.
                EXPECT_EQ(Q.form == 0, !prefixed);
                EXPECT_EQ(c.curve->restore(Q.x, Q, Q.form), Ok);
                EXPECT_EQ(text(Q), text(P));
                EXPECT_EQ(Q.form, 4);
            }
        if (v.has("packed")) {
            typename Curve<m>::Reg packed;
            c.curve->compress(c.G, packed, false);
            EXPECT_EQ(hex(packed), v.text("packed"));
        }
        // No point has this x, or it has more than m bits.
        auto R = c.G;
        typename Curve<m>::Reg x{}, value;
        int refused = 0;
        // Tries the 32 values from 2 to 33. Roughly half of all x belong to no point, so the
        // bounds are wide and catch a restore that refuses nearly everything or nearly nothing.
        for (x[0] = 2; x[0] < 34; ++x[0])
            refused += c.curve->restore(x, R, 2) == ErrNoSuchPoint;
        EXPECT_GT(refused, 5);
        EXPECT_LT(refused, 27);
        // The loop may have left another point in R. Starting from G again shows that a refused
        // restore does not touch its output.
        R = c.G;
        x = {};
        // Sets bit m, one above the highest of a reduced element: with limbs of 64 bits, m = 163
        // gives bit 35 of limb 2.
        x[m / limbBits] = Limb(1) << m % limbBits;
        EXPECT_EQ(c.curve->restore(x, R, 2), ErrNoSuchPoint);
        EXPECT_EQ(text(R), text(c.G));
        // Points with x = 0.
        EXPECT_EQ(c.curve->compress(c.orderTwo(), value, true), 0);
        EXPECT_EQ(hex(value), "0");
        if (c.form != BinaryCurveForm::DSTU4145 || !c.a) {
            EXPECT_EQ(c.curve->restore(number<m>("1"), R, 0),
                      c.form == BinaryCurveForm::DSTU4145 ? ErrNoSuchPoint : Ok)
                << "x = 0 with a bit";
        }
    });
}

TEST(BinaryCurve, ChecksPoints) {
    forEachCurve([]<std::size_t m>(const Curve<m>& c, const Vector&) {
        EXPECT_EQ(c.curve->check(c.G), Ok);
        auto P = c.G;
        // For one x the two roots are y and y + x, so y + 1 is on the curve only if x = 1.
        P.y[0] ^= 1;
        EXPECT_EQ(c.curve->check(P), ErrNoSuchPoint);
        P = c.G;
        // The sum stands for the same residue as G's x but has bit m set; check must not accept a
        // second encoding of one point.
        c.base->modAdd(P.x, c.base->getModule(), P.x);
        EXPECT_EQ(c.curve->check(P), ErrNoSuchPoint) << "not reduced";
    });
}

TEST(BinaryCurve, DrawsPoints) {
    forEachCurve([]<std::size_t m>(const Curve<m>& c, const Vector&) {
        // An x without a point, G's x, and the bit that chooses its y.
        constexpr std::size_t bytes = (m + 7) / 8;
        const bool either = c.form == BinaryCurveForm::IEEE1363;
        // For m = 163 these are 21 + 21 + 1 = 43 bytes. The first x is refused, so randPoint has
        // to draw again and must consume exactly one further element.
        std::vector<unsigned char> data(2 * bytes + 1);
        auto R = c.G;
        typename Curve<m>::Reg x{};
        do
            ++x[0];
        while (c.curve->restore(x, R, 2) == Ok);
        memcpy(data.data(), x.limb, bytes);
        memcpy(data.data() + bytes, c.G.x.limb, bytes);
        std::string drawn[2];
        for (unsigned char bit : {0, 1}) {
            data.back() = bit;
            CTestRand rng(0);
            rng.Init(data.data(), data.size());
            EXPECT_EQ(c.curve->randPoint(&rng, R), Ok);
            EXPECT_EQ(c.curve->check(R), Ok);
            EXPECT_EQ(hex(R.x), hex(c.G.x));
            // In the IEEE form the bit has been used up and the read fails. In the DSTU form it is
            // still there, and the read puts it into data[0].
            EXPECT_EQ(rng.GetBuf(data.data(), 1) == Ok, !either) << "the bit is left over";
            drawn[bit] = text(R);
            // Repairs the first byte, which the read above may have overwritten, before the second
            // round uses the data.
            data[0] = static_cast<unsigned char>(x[0]);
        }
        EXPECT_EQ(drawn[0] != drawn[1], either);
        EXPECT_EQ(c.curve->randPoint(nullptr, R), ErrNotInitialised);
        EXPECT_TRUE(R.IsInfinity());
    });
}

/// A field and a curve that no standard has.
TEST(BinaryCurve, TakesAnyPolynomial) {
    // The bits 167, 161 and 0 stand for x^167 + x^161 + 1.
    const auto curve = makeBinaryCurve<167>(BinaryCurveForm::DSTU4145,
                                            number<167>("820000000000000000000000000000000000000001"), true,
                                            number<167>("b"));
    WeierstrassPoint<167> P, Q, R;
    CTestRand rng(0);
    const std::string bytes =
        "any bytes that are long enough for a few draws of an element of 167 bits, one of "
        "which belongs to a point of the curve";
    rng.Init(bytes.data(), bytes.size());
    ASSERT_EQ(curve->randPoint(&rng, P), Ok);
    EXPECT_EQ(curve->check(P), Ok);
    // 1000 P = 1024 P - 16 P - 8 P.
    const auto k = number<167>("3e8");
    auto expected = P;
    // After i = 2 the point is 8 P and after i = 3 it is 16 P, so Q becomes 24 P; ten doublings
    // end at 1024 P. Negating Q and adding it leaves 1000 P, and 3e8 is 1000.
    for (int i = 0; i < 10; ++i) {
        curve->add(expected, expected, expected);
        if (i == 2)
            Q = expected;
        if (i == 3)
            curve->add(Q, expected, Q);
    }
    curve->neg(Q);
    curve->add(expected, Q, expected);
    EXPECT_EQ(curve->check(expected), Ok);
    curve->mul(P, k, R);
    EXPECT_EQ(text(R), text(expected));
    curve->mulAddPublic(P, k, P, {}, R);
    EXPECT_EQ(text(R), text(expected));
}

TEST(BinaryCurve, RefusesWhatIsNoCurve) {
    const std::string f = "800000000000000000000000000000000000000041",
                      top = "800000000000000000000000000000000000000000";
    const auto isCurve = [](const std::string& polynomial, const std::string& b) {
        return makeBinaryCurve<167>(BinaryCurveForm::DSTU4145, number<167>(polynomial), true,
                                    number<167>(b)) != nullptr;
    };
    EXPECT_TRUE(isCurve(f, "1"));
    // b = 0 makes the curve singular. In the next line b has bit 167 set and is no reduced
    // element.
    EXPECT_FALSE(isCurve(f, "0"));
    EXPECT_FALSE(isCurve(f, top));
    // x^6 + 1 has too low a degree for 167 bits; the digit put before f in the last case raises
    // the degree to 168.
    EXPECT_FALSE(isCurve("41", "1"));
    EXPECT_FALSE(isCurve(top, "1")) << "divisible by x";
    EXPECT_FALSE(isCurve("1" + f, "1"));
}
