#pragma once

#include "common/stack.h"
#include "curve/core.h"
#include "field/square_root.h"

namespace velkor {

/// The twisted Edwards curve a x^2 + y^2 = 1 + d x^2 y^2 with a = -1, 1 or 2, with d not a square.
///
/// Extended coordinates (Hisil, Wong, Carter and Dawson): x = X/Z, y = Y/Z and xy = T/Z. T is kept as the two
/// factors of its last product, E and H, because a doubling does not read it.
///
/// If a is a square, the formulas hold for all points. Otherwise two points of order 4 have no affine form,
/// and p + q comes out as 0 : 0 : 0 where p - q is one of them. In the group of odd order that never happens.
template <class BaseField, int a>
class EdwardsCore {
public:
    using Field = BaseField;
    using Element = typename Field::Element;
    struct Flat {
        Element x, y, t; ///< t = k xy, where k = d, or 2d if a = -1
    };
    struct Point {
        Element X, Y, Z, E, H;
    };

    /// d is below the modulus.
    EdwardsCore(const Field& field, const Limb* d) : field_(field), a_(field.one()) {
        field_.load(d_, d);
        k_ = d_;
        if constexpr (a == -1) {
            field_.negate(a_, ~Limb(0));
            field_.add(k_, d_, d_);
        }
        if constexpr (a == 2)
            field_.add(a_, a_, a_);
    }

    const Field& field() const { return field_; }

    void load(Flat& r, const Limb* x, const Limb* y) const {
        field_.load(r.x, x);
        field_.load(r.y, y);
        complete(r);
    }
    void store(Limb* x, Limb* y, const Flat& q) const {
        field_.store(x, q.x);
        field_.store(y, q.y);
    }

    void neutral(Point& r) const { r = {{}, field_.one(), field_.one(), {}, field_.one()}; }
    bool isNeutral(const Point& p) const {
        Element difference;
        field_.sub(difference, p.Y, p.Z);
        return isZero(field_, p.X) && isZero(field_, difference) && !isZero(field_, p.Z);
    }
    void lift(Point& r, const Flat& q) const { r = {q.x, q.y, field_.one(), q.x, q.y}; }
    /// (-X : Y : Z : -T) = (X : -Y : -Z : T). In a lazy field this may leave Z too long for the p of addFlat,
    /// which would then give a point off the curve. No call does that.
    void negate(Point& r, Limb mask) const {
        field_.negate(r.Y, mask);
        field_.negate(r.Z, mask);
    }
    void negate(Flat& r, Limb mask) const {
        field_.negate(r.x, mask);
        field_.negate(r.t, mask);
    }

    /// With A = X^2 and B = Y^2: E = 2XY, G = B + aA, H = B - aA, F = 2Z^2 - G.
    [[gnu::flatten]] void dbl(Point& r, const Point& p) const {
        Element A, B, C, F, G;
        markStack();
        field_.add(C, p.X, p.Y);
        field_.sqr(A, p.X);
        field_.sqr(B, p.Y);
        field_.sqr(F, p.Z);
        field_.sqr(r.E, C);
        field_.add(C, A, B);
        field_.sub(r.E, r.E, C);
        field_.add(F, F, F);
        if constexpr (a == -1) {
            r.H = C;
            field_.sub(G, B, A);
            field_.add(F, F, A);
            field_.sub(F, F, B);
        } else {
            if constexpr (a == 2)
                field_.add(A, A, A);
            field_.add(G, B, A);
            field_.sub(r.H, B, A);
            field_.sub(F, F, G);
        }
        finish(r, F, G);
    }
    void add(Point& r, const Point& p, const Point& q) const {
        Element C, D;
        field_.mul(C, q.E, q.H);
        field_.mul(C, C, k_);
        field_.mul(D, p.Z, q.Z);
        join(r, p, q.X, q.Y, C, D);
    }
    void addFlat(Point& r, const Point& p, const Flat& q) const { join(r, p, q.x, q.y, q.t, p.Z); }

    void flatten(Flat* r, const Point* p, std::size_t count) const {
        flattenTogether(field_, r, p, count, [this](Flat& flat, const Point& point, const Element& inverse) {
            field_.mul(flat.x, point.X, inverse);
            field_.mul(flat.y, point.Y, inverse);
            complete(flat);
        });
    }

    bool contains(const Flat& q) const {
        Element A, B, C;
        field_.sqr(A, q.x);
        field_.sqr(B, q.y);
        field_.mul(C, A, B);
        field_.mul(C, C, d_);
        field_.mul(A, A, a_);
        field_.add(A, A, B);
        field_.sub(A, A, field_.one());
        field_.sub(A, A, C);
        return field_.isZero(A);
    }
    /// One of the two x that belong to y, or y to x. False if there is no such point. Variable time.
    bool findX(Element& x, const Element& y) const { return solve(x, y, a_, field_.one()); }
    bool findY(Element& y, const Element& x) const { return solve(y, x, field_.one(), a_); }

private:
    /// b r^2 + c s^2 = 1 + d r^2 s^2 for r.
    bool solve(Element& r, const Element& s, const Element& b, const Element& c) const {
        Element t, u, v;
        field_.sqr(t, s);
        field_.mul(u, t, c);
        field_.mul(v, t, d_);
        field_.sub(u, field_.one(), u);
        field_.sub(v, b, v);
        field_.invert(v, v);
        field_.mul(u, u, v);
        return !field_.isZero(v) && squareRoot(field_, r, u);
    }

    void complete(Flat& r) const {
        field_.mul(r.t, r.x, r.y);
        field_.mul(r.t, r.t, k_);
    }

    /// r = p + (x : y : ...), given t = k xy and z = Z1 Z2: E = X1 y + Y1 x, H = Y1 y - a X1 x, F = z - T1 t,
    /// G = z + T1 t. If a = -1, all four are doubled, which saves a product.
    [[gnu::flatten]] void join(Point& r, const Point& p, const Element& x, const Element& y, const Element& t,
                               const Element& z) const {
        Element A, B, C, D, F, G;
        markStack();
        field_.mul(C, p.E, p.H);
        field_.mul(C, C, t);
        if constexpr (a == -1) {
            field_.sub(A, p.Y, p.X);
            field_.sub(B, y, x);
            field_.mul(A, A, B);
            field_.add(B, p.Y, p.X);
            field_.add(D, y, x);
            field_.mul(B, B, D);
            field_.add(D, z, z);
            field_.sub(r.E, B, A);
            field_.add(r.H, B, A);
        } else {
            field_.mul(A, p.X, x);
            field_.mul(B, p.Y, y);
            field_.add(F, p.X, p.Y);
            field_.add(G, x, y);
            field_.mul(F, F, G);
            field_.add(G, A, B);
            field_.sub(r.E, F, G);
            if constexpr (a == 2)
                field_.add(A, A, A);
            field_.sub(r.H, B, A);
            D = z;
        }
        field_.sub(F, D, C);
        field_.add(G, D, C);
        finish(r, F, G);
    }

    void finish(Point& r, const Element& F, const Element& G) const {
        field_.mul(r.X, r.E, F);
        field_.mul(r.Y, G, r.H);
        field_.mul(r.Z, F, G);
    }

    Field field_;
    Element a_, d_, k_;
};

} // namespace velkor
