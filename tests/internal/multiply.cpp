/*
 * Checks the generic scalar multiplications and the comb against repeated addition or against each
 * other. SmallCurve supplies the operations these templates ask of a curve, written with affine
 * formulas and explicit case distinctions, so that its add is right for neutral, equal and
 * opposite points. On a curve over 103 elements each point and a range of scalars can be tried,
 * which brings up the exceptional cases; the comb gets a curve over 2^61 - 1 instead, where
 * scalars are long.
 */
#include <gtest/gtest.h>

#include <vector>

#include "curve/comb.h"

using namespace velkor;

namespace {

/// y^2 = x^3 + ax + b over a prime below 2^62, by the textbook: small enough to try everything, and with
/// points of every small order.
class SmallCurve {
public:
    struct Flat {
        Limb x, y;
    };
    struct Point {
        Limb X, Y, Z; ///< Z is 0 or 1
    };

    SmallCurve(Limb p, Limb a, Limb b) : p_(p), a_(a), b_(b) {}

    // Tries all p^2 pairs, so it is only for tiny primes. The neutral element comes first.
    std::vector<Point> points() const {
        std::vector<Point> all = {{0, 0, 0}};
        for (Limb x = 0; x < p_; ++x)
            for (Limb y = 0; y < p_; ++y)
                if (mul(y, y) == (mul(x, mul(x, x) + a_) + b_) % p_)
                    all.push_back({x, y, 1});
        return all;
    }

    void load(Flat& f, const Limb* x, const Limb* y) const { f = {*x, *y}; }
    void store(Limb* x, Limb* y, const Flat& f) const { *x = f.x, *y = f.y; }
    void neutral(Point& r) const { r = {0, 0, 0}; }
    bool isNeutral(const Point& p) const { return p.Z == 0; }
    void lift(Point& r, const Flat& q) const { r = {q.x, q.y, 1}; }
    void dbl(Point& r, const Point& p) const { add(r, p, p); }
    void addFlat(Point& r, const Point& p, const Flat& q) const { add(r, p, {q.x, q.y, 1}); }
    // Without branches: a mask of all ones replaces Y by p - Y, a mask of 0 leaves it. The last %
    // p_ keeps 0 at 0, where p - 0 would be out of range.
    void negate(Point& r, Limb mask) const { r.Y ^= mask & (r.Y ^ (p_ - r.Y) % p_); }
    void negate(Flat& r, Limb mask) const { r.y ^= mask & (r.y ^ (p_ - r.y) % p_); }
    // As Z is 0 or 1, X and Y are affine already and nothing has to be inverted. The neutral
    // element becomes (0, 0).
    void flatten(Flat* r, const Point* p, std::size_t count) const {
        for (std::size_t i = 0; i < count; ++i)
            r[i] = {p[i].X, p[i].Y};
    }
    // r may be the same object as p or q, because it is written only after the last read of them.
    void add(Point& r, const Point& p, const Point& q) const {
        if (p.Z == 0 || q.Z == 0) {
            r = p.Z == 0 ? q : p;
            return;
        }
        // Opposite points, among them a point with Y = 0 added to itself. The slope below would
        // have a zero denominator here.
        if (p.X == q.X && (p.Y + q.Y) % p_ == 0)
            return neutral(r);
        // Equal x now means equal points: the tangent (3x^2 + a) / 2y, otherwise the chord. 3 *
        // mul(...) + a_ stays below 4p, which is why p must be below 2^62.
        const Limb slope = p.X == q.X ? mul(3 * mul(p.X, p.X) + a_, inverse(2 * p.Y % p_))
                                      : mul(p.Y + p_ - q.Y, inverse((p.X + p_ - q.X) % p_));
        const Limb x = (mul(slope, slope) + 2 * p_ - p.X - q.X) % p_;
        r = {x, (mul(slope, p.X + p_ - x) + p_ - p.Y) % p_, 1};
    }

private:
    Limb mul(Limb a, Limb b) const { return Limb(DoubleLimb(a) * b % p_); }
    // Fermat: a^(p - 2) by squaring and multiplying, for prime p. Zero gives zero.
    Limb inverse(Limb a) const {
        Limb r = 1;
        for (Limb e = p_ - 2; e != 0; e /= 2, a = mul(a, a))
            if (e % 2 != 0)
                r = mul(r, a);
        return r;
    }
    Limb p_, a_, b_;
};

// All forms of the neutral element are equal, whatever X and Y hold.
bool operator==(const SmallCurve::Point& p, const SmallCurve::Point& q) {
    return p.Z == q.Z && (p.Z == 0 || (p.X == q.X && p.Y == q.Y));
}

} // namespace

TEST(Multiply, EveryPointByEveryScalar) {
    for (Limb b : {1, 2, 3, 4, 5, 6, 7}) {
        const SmallCurve curve(103, 2, b);
        const auto points = curve.points();
        for (const auto& P : points) {
            SmallCurve::Point expected = {0, 0, 0}, R;
            // By Hasse's bound these curves have at most 124 points, so 300 scalars take each
            // point round its whole cycle more than twice. expected grows by P with each step.
            for (Limb k = 0; k < 300; ++k, curve.add(expected, expected, P)) {
                const Limb scalar[2] = {k, 0};
                mulSecret(curve, P, scalar, 2, 8, R);
                ASSERT_EQ(R, expected) << k << " secret, b = " << b;
                mulPublic(curve, P, scalar, 2, R);
                ASSERT_EQ(R, expected) << k << " public, b = " << b;
            }
        }
    }
}

TEST(Multiply, SumOfTwoMultiples) {
    const SmallCurve curve(103, 2, 4);
    const auto points = curve.points();
    for (std::size_t i = 0; i < points.size(); ++i) {
        // Q runs through points in another order, so that equal, opposite and neutral partners
        // come up among the unrelated ones.
        const auto &P = points[i], &Q = points[i * 7 % points.size()];
        for (Limb u = 0; u < 40; ++u)
            for (Limb v = 0; v < 40; v += 3) {
                const Limb a[1] = {u}, c[1] = {v};
                SmallCurve::Point R, S, sum;
                mulPublic(curve, P, a, 1, R);
                mulPublic(curve, Q, c, 1, S);
                curve.add(S, R, S);
                mulAddPublic(curve, P, a, Q, c, 1, sum);
                ASSERT_EQ(sum, S);
            }
    }
}

TEST(Multiply, Comb) {
    const Limb order = 2305843007452117603;
    const SmallCurve curve((Limb(1) << 61) - 1, 1, 84);
    const SmallCurve::Point G = {14324340637006629, 1646799139467757051, 1}, Q = G;
    const Comb<SmallCurve> comb(curve, 61, G, TableSize::Large), small(curve, 61, Q, TableSize::Small);
    // Values next to 0 and to order, then ones well above it up to the full limb; the rest follow
    // from a fixed recurrence modulo 2^64 and are the same in each run.
    std::vector<Limb> scalars = {0, 1, 2, 3, order - 2, order - 1, order, order + 1, ~Limb(0), Limb(1) << 63};
    for (Limb k = 1; scalars.size() < 200;)
        scalars.push_back(k = k * 6364136223846793005 + 1442695040888963407);
    for (const Limb k : scalars) {
        const Limb scalar[2] = {k, 0}, other[2] = {~k, 0};
        SmallCurve::Point R, expected;
        mulPublic(curve, G, scalar, 2, expected);
        comb.mul(scalar, 2, R);
        EXPECT_EQ(R, expected) << k;
        small.mul(scalar, 2, R);
        EXPECT_EQ(R, expected) << k;
        // Q equals G and k + ~k = 2^64 - 1, so each of these sums is (2^64 - 1) G, reached by a
        // different split.
        comb.mulAddPublic(scalar, Q, other, 2, R);
        mulAddPublic(curve, G, scalar, Q, other, 2, expected);
        EXPECT_EQ(R, expected) << k;
        comb.mulAddPublic(scalar, small, other, 2, R);
        EXPECT_EQ(R, expected) << k;
    }
}
