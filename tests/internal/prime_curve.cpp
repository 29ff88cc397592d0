/*
 * Checks arithmetic, compression, validation and random points on prime curves read from a vector
 * file. forEachCurve picks the template size that matches a vector's bits, builds a Sample with
 * curve, order and base point, and hands both to the test. Results are compared as text, in which
 * the neutral element is "0 0". Two further tests look for points with x = 0 and of order three,
 * which formulas and tables can easily mistake for the neutral element or run into it.
 */
#include <gtest/gtest.h>

#include "curve/group.h"
#include "curve/prime_curve.h"
#include "field/number_theory.h"
#include "registers.h"
#include "rng/fixed_data.h"
#include "vectors.h"

using namespace velkor;

namespace {

template <std::size_t N>
struct Sample {
    using Reg = TBigReg<N>;
    using Point = WeierstrassPoint<N>;

    // p and n are declared before curve because members are initialised in this order and
    // makePrimeCurve reads p.
    const Reg p, n;
    const std::shared_ptr<const WeierstrassCurve<N>> curve;
    const Point G;

    explicit Sample(const Vector& v)
        : p(number<N>(v.text("p"))), n(number<N>(v.text("n"))),
          curve(makePrimeCurve(p, number<N>(v.text("a")), number<N>(v.text("b")))),
          G(point(v.text("x"), v.text("y"))) {}

    static Point point(const std::string& x, const std::string& y) {
        Point P;
        P.x = number<N>(x);
        P.y = number<N>(y);
        return P;
    }
};

/// Calls test(curve, vector) for each curve of the standards.
template <class Test>
void forEachCurve(Test test) {
    for (const Vector& v : readVectors("prime_curve.vec")) {
        SCOPED_TRACE(v.where);
        // The fold compares bits with each size and runs the test for the one that matches; the
        // comma makes that term true, which ends the fold. A size not in the list gives false and
        // fails the expectation below, so no vector is skipped silently.
        auto run = [&]<std::size_t... N>(std::index_sequence<N...>) {
            return ((v.number("bits") == N && (test(Sample<N>(v), v), true)) || ...);
        };
        EXPECT_TRUE(run(std::index_sequence<160, 192, 224, 225, 256, 320, 384, 512, 521>()));
    }
}

} // namespace

TEST(PrimeCurve, Multiples) {
    forEachCurve([]<std::size_t N>(const Sample<N>& c, const Vector& v) {
        using Reg = TBigReg<N>;
        const Reg n = c.n;
        const TAdditiveGroup<N, typename Sample<N>::Point> comb(c.G, n, c.curve, 1, true, nullptr);
        auto minusG = c.G, twice = c.G;
        c.curve->neg(minusG);
        c.curve->add(c.G, c.G, twice);
        // Only the lowest limb changes, without carry or borrow, so that limb of n must be neither
        // zero nor all ones.
        Reg last = n, next = n;
        --last[0];
        ++next[0];
        const std::pair<Reg, std::string> multiples[] = {
            {number<N>(v.text("k")), v.text("kx") + " " + v.text("ky")},
            {Reg{}, "0 0"},
            {number<N>("1"), text(c.G)},
            {number<N>("2"), text(twice)},
            {last, text(minusG)},
            {n, "0 0"},
            {next, text(c.G)},
        };
        for (const auto& [k, expected] : multiples) {
            SCOPED_TRACE(hex(k));
            // P serves as input and output of mul, so that the two may be the same object is
            // tested as well.
            auto P = c.G;
            c.curve->mul(P, k, P);
            EXPECT_EQ(text(P), expected);
            comb.mul(k, P);
            EXPECT_EQ(text(P), expected);
            // (n - 1) G + (n + 1) G = 2n G, the neutral element, though both scalars differ from 0
            // and n.
            comb.mulAddPublic(last, c.G, next, P); // -G + G
            EXPECT_EQ(text(P), "0 0");
            // n times 2G vanishes, so only k G remains. The call on the curve below does the same
            // with the two terms swapped.
            comb.mulAddPublic(k, twice, n, P);
            EXPECT_EQ(text(P), expected);
            c.curve->mulAddPublic(twice, n, c.G, k, P);
            EXPECT_EQ(text(P), expected);
        }
        EXPECT_TRUE(comb.isGroupElement(twice));
    });
}

TEST(PrimeCurve, CompressedPoints) {
    forEachCurve([]<std::size_t N>(const Sample<N>& c, const Vector&) {
        // G and -G have the same x and y of opposite parity, as p is odd, so both values of the
        // compression bit are tried.
        auto minusG = c.G;
        c.curve->neg(minusG);
        for (const auto& P : {c.G, minusG})
            for (bool prefixed : {true, false}) {
                auto R = c.G;
                const unsigned prefix = c.curve->compress(P, R.x, prefixed);
                // The prefix is 2 for even y and 3 for odd y; without a prefix the bit goes into x
                // and 0 is returned.
                EXPECT_EQ(prefix, prefixed ? 2 + P.y[0] % 2 : 0);
                R.form = static_cast<unsigned char>(prefix);
                // R is both the source of x and the target, so restore must cope with its input
                // being overwritten.
                EXPECT_EQ(c.curve->restore(R.x, R, prefix), Ok);
                EXPECT_EQ(text(R), text(P));
                EXPECT_EQ(R.form, 4);
            }
        // An x without a point follows within a few steps.
        auto P = c.G, Q = P;
        int code = Ok;
        // About half of all x belong to a point, so 64 steps in a row without a miss would be a
        // chance of 2^-64.
        for (int i = 0; i < 64 && code == Ok; ++i) {
            ++P.x[0];
            code = c.curve->restore(P.x, Q, 2);
        }
        EXPECT_EQ(code, ErrNoSuchPoint);
        // x = 0 is refused on each curve, even where y^2 = b can be solved. With prefix 0 the
        // value is x doubled plus a bit, so 1 again means x = 0.
        EXPECT_EQ(c.curve->restore(TBigReg<N>{}, P, 2), ErrNoSuchPoint);
        EXPECT_EQ(c.curve->restore(number<N>("1"), P, 0), ErrNoSuchPoint);
        // The neutral element compresses to nothing.
        P.Infinity();
        // Starts out as G.x, so that the zero read below must have been written by compress.
        auto out = c.G.x;
        EXPECT_EQ(c.curve->compress(P, out, true), 0);
        EXPECT_EQ(hex(out), "0");
    });
}

TEST(PrimeCurve, RefusesWhatIsNoPoint) {
    forEachCurve([]<std::size_t N>(const Sample<N>& c, const Vector&) {
        auto P = c.G;
        EXPECT_EQ(c.curve->check(P), Ok);
        // (y + 1)^2 equals y^2 only for 2y + 1 = 0 modulo p, so the point leaves the curve.
        ++P.y[0];
        EXPECT_EQ(c.curve->check(P), ErrNoSuchPoint);
        P.Infinity();
        EXPECT_EQ(c.curve->check(P), ErrNoSuchPoint);
        // The same residues, but not reduced.
        P = c.G;
        add(P.x.limb, P.x.limb, c.p.limb, P.x.width);
        EXPECT_EQ(c.curve->check(P), ErrNoSuchPoint);
        EXPECT_EQ(c.curve->restore(P.x, P, 2), ErrNoSuchPoint);
        P = c.G;
        add(P.y.limb, P.y.limb, c.p.limb, P.y.width);
        EXPECT_EQ(c.curve->check(P), ErrNoSuchPoint);
    });
}

// y^2 = b has a solution on some curves: a point like any other, though its x is that of the neutral element.
TEST(PrimeCurve, PointsWithXZero) {
    int found = 0;
    forEachCurve([&]<std::size_t N>(const Sample<N>& c, const Vector& v) {
        auto P = Sample<N>::point("0", "0"), Q = P, R = P;
        // Where b is no square the curve has no such point and is passed over.
        if (!squareRoot(P.y.limb, number<N>(v.text("b")).limb, c.p.limb, P.y.value))
            return;
        ++found;
        EXPECT_EQ(c.curve->check(P), Ok);
        // Adding P and then -P must lead back to G; an add that took x = 0 for the neutral element
        // would lose P on the way.
        c.curve->add(P, c.G, Q);
        c.curve->neg(P);
        c.curve->add(Q, P, R);
        EXPECT_EQ(text(R), text(c.G));
        c.curve->add(P, P, Q);
        c.curve->mul(P, number<N>("2"), R);
        EXPECT_EQ(text(R), text(Q));
        EXPECT_EQ(c.curve->check(R), Ok);
    });
    // Guards against the test passing because hardly any curve had such a point.
    EXPECT_GE(found, 4);
}

// On y^2 = x^3 + 4 the point (0, 2) has order 3, so that tables of its multiples meet the neutral element.
TEST(PrimeCurve, PointOfOrderThree) {
    const auto curve =
        makePrimeCurve(number<256>("ffffffff00000001000000000000000000000000ffffffffffffffffffffffff"),
                       number<256>("0"), number<256>("4"));
    // The tangent at x = 0 has slope 3 * 0^2 / (2 * 2) = 0, so doubling gives (0, -2), which is
    // -P, and 3P is neutral.
    const auto P = Sample<256>::point("0", "2");
    auto minusP = P, R = P;
    curve->neg(minusP);
    const std::string multiples[] = {"0 0", text(P), text(minusP)};
    for (TBigReg<256> k{}; k[0] < 100; ++k[0]) {
        curve->mul(P, k, R);
        EXPECT_EQ(text(R), multiples[k[0] % 3]);
        curve->mulAddPublic(P, k, minusP, number<256>("1"), R);
        // k P - P = (k - 1) P, and k + 2 is the same modulo 3 without going below zero: k = 0
        // gives index 2, that is -P.
        EXPECT_EQ(text(R), multiples[(k[0] + 2) % 3]);
    }
}

TEST(PrimeCurve, RandomPointsComeFromTheGenerator) {
    forEachCurve([]<std::size_t N>(const Sample<N>& c, const Vector&) {
        // 0 is no coordinate; that of G is, and the bit after it negates the root.
        const std::size_t size = (N + 7) / 8;
        const auto x = reinterpret_cast<const std::uint8_t*>(c.G.x.limb);
        // The generator's output in the order of use: a zero coordinate to be rejected, the x of
        // G, then one byte for the choice of root. For N = 521 that is 66 + 66 + 1 bytes.
        Bytes data = Bytes(size) + Bytes(x, x + size);
        std::string points[2];
        for (std::uint8_t bit : {0, 1}) {
            data.push_back(bit);
            CTestRand rng(0);
            rng.Init(data.data(), data.size());
            auto P = c.G;
            EXPECT_EQ(c.curve->randPoint(&rng, P), Ok);
            EXPECT_EQ(c.curve->check(P), Ok);
            EXPECT_EQ(hex(P.x), hex(c.G.x));
            points[bit] = text(P);
            data.pop_back();
            // The first call has used up the data, so this one runs dry: it must report that and
            // leave the neutral element, not the previous point.
            EXPECT_EQ(c.curve->randPoint(&rng, P), ErrBadLength);
            EXPECT_TRUE(P.IsInfinity());
        }
        // Both points have the x of G, so being different they are G and -G.
        EXPECT_NE(points[0], points[1]);
        auto P = c.G;
        EXPECT_EQ(c.curve->randPoint(nullptr, P), ErrNotInitialised);
    });
}
