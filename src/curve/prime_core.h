#pragma once

#include <algorithm>

#include "curve/core.h"
#include "field/square_root.h"

namespace velkor {

/// y^2 = x^3 + a x + b over GF(p) in Jacobian coordinates: x = X/Z^2 and y = Y/Z^3. Every point with Z = 0 is
/// neutral.
template <class BaseField>
class PrimeCurveCore {
public:
    using Field = BaseField;
    using Element = typename Field::Element;
    // Where their copies cross cache lines, the formulas take up to 4 per cent longer.
    struct alignas(16) Flat {
        Element x, y;
    };
    struct alignas(16) Point {
        Element X, Y, Z;
    };

    /// a is below p.
    PrimeCurveCore(const Field& field, const Limb* a);

    const Field& field() const { return field_; }

    /// Coordinates below p, and back.
    void load(Flat& r, const Limb* x, const Limb* y) const {
        field_.load(r.x, x);
        field_.load(r.y, y);
        if (scaled_)
            scale(r, r, scale_);
    }
    void store(Limb* x, Limb* y, const Flat& q) const {
        Flat unscaled = q;
        if (scaled_)
            scale(unscaled, q, inverseScale_);
        field_.store(x, unscaled.x);
        field_.store(y, unscaled.y);
    }

    void neutral(Point& r) const { r = {field_.one(), field_.one(), Element{}}; }
    bool isNeutral(const Point& p) const { return isZero(field_, p.Z); }
    void lift(Point& r, const Flat& q) const { r = {q.x, q.y, field_.one()}; }
    void negate(Point& r, Limb mask) const { field_.negate(r.Y, mask); }
    void negate(Flat& r, Limb mask) const { field_.negate(r.y, mask); }

    /// M = (3 X^2 + a Z^4) / 2, S = X Y^2, X' = M^2 - 2 S, Y' = M (S - X') - Y^4, Z' = Y Z.
    // Stays out of join, which seldom calls it and would be twice as long.
    [[gnu::flatten, gnu::noinline]] void dbl(Point& r, const Point& p) const;
    void add(Point& r, const Point& p, const Point& q) const;
    void addFlat(Point& r, const Point& p, const Flat& q) const;

    /// Brings points to Z = 1, which makes them cheaper to add as q. With a neutral point among them they
    /// stay as they are.
    template <std::size_t count>
    void simplify(Point (&points)[count]) const {
        if (std::any_of(points, points + count, [this](const Point& p) { return isNeutral(p); }))
            return;
        Flat flat[count];
        flatten(flat, points, count);
        for (std::size_t i = 0; i < count; ++i)
            lift(points[i], flat[i]);
    }
    void flatten(Flat* r, const Point* p, std::size_t count) const {
        flattenTogether(field_, r, p, count, [this](Flat& f, const Point& q, const Element& inverse) {
            Element t;
            field_.sqr(t, inverse);
            field_.mul(f.x, q.X, t);
            field_.mul(t, t, inverse);
            field_.mul(f.y, q.Y, t);
        });
    }

private:
    /// No secret: all multiples in a table have Z = 1, or none has.
    bool isOne(const Element& a) const {
        Limb difference = 0;
        for (std::size_t i = 0; i < a.size(); ++i)
            difference |= a[i] ^ field_.one()[i];
        return declassify(difference == 0);
    }
    /// r = P + Q for finite P and Q = (x : y : Z2), given u = X1 Z2^2, s = Y1 Z2^3 and z = Z1 Z2:
    /// H = x Z1^2 - u, R = y Z1^3 - s, X' = R^2 - H^3 - 2 u H^2, Y' = R (u H^2 - X') - s H^3, Z' = z H.
    [[gnu::flatten]] void join(Point& r, const Point& p, const Element& u, const Element& s, const Element& z,
                               const Element& x, const Element& y) const;

    void scale(Flat& r, const Flat& q, const Flat& factor) const {
        field_.mul(r.x, q.x, factor.x);
        field_.mul(r.y, q.y, factor.y);
    }

    enum class A { minusThree, zero, any };

    const Field field_;
    Element halfA_;
    A kind_;
    bool scaled_ = false;
    Flat scale_, inverseScale_;
};

template <class Field>
PrimeCurveCore<Field>::PrimeCurveCore(const Field& field, const Limb* a) : field_(field) {
    Element coefficient, three, t;
    field_.load(coefficient, a);
    field_.half(halfA_, coefficient);
    field_.add(three, field_.one(), field_.one());
    field_.add(three, three, field_.one());
    field_.add(t, three, coefficient);
    kind_ = field_.isZero(t) ? A::minusThree : field_.isZero(coefficient) ? A::zero : A::any;
    if (kind_ != A::any)
        return;

    // (x, y) -> (z^2 x, z^3 y) leads to the curve with z^4 a for a. On the curves of RFC 5639 there is a z
    // that makes this -3, which saves a fifth of a doubling.
    Element z;
    field_.invert(t, coefficient);
    field_.mul(t, t, three);
    field_.negate(t, ~Limb(0));
    if (!squareRoot(field_, t, t))
        return;
    if (!squareRoot(field_, z, t)) {
        field_.negate(t, ~Limb(0));
        if (!squareRoot(field_, z, t))
            return;
    }
    kind_ = A::minusThree;
    scaled_ = true;
    for (Flat* factor : {&scale_, &inverseScale_}) {
        field_.sqr(factor->x, z);
        field_.mul(factor->y, factor->x, z);
        field_.invert(z, z);
    }
}

template <class Field>
void PrimeCurveCore<Field>::dbl(Point& r, const Point& p) const {
    // Steps that do not wait for each other stand side by side: the processor works on them at once.
    Element m, s, t, v;
    field_.sqr(t, kind_ == A::minusThree ? p.Z : p.X);
    field_.sqr(v, p.Y);
    if (kind_ == A::minusThree) { // X^2 - Z^4 = (X - Z^2) (X + Z^2)
        field_.sub(s, p.X, t);
        field_.add(t, p.X, t);
        field_.mul(t, t, s);
    }
    field_.mul(s, v, p.X);
    field_.half(m, t);
    field_.add(m, m, t);
    if (kind_ == A::any) {
        field_.sqr(t, p.Z);
        field_.sqr(t, t);
        field_.mul(t, t, halfA_);
        field_.add(m, m, t);
    }
    field_.sqr(r.X, m);
    field_.mul(r.Z, p.Y, p.Z);
    field_.sub(r.X, r.X, s);
    field_.sub(r.X, r.X, s);
    field_.sub(s, s, r.X);
    field_.mulSubSquare(r.Y, s, m, v);
}

template <class Field>
void PrimeCurveCore<Field>::add(Point& r, const Point& p, const Point& q) const {
    if (isNeutral(p)) {
        r = q;
    } else if (isNeutral(q)) {
        r = p;
    } else if (isOne(q.Z)) {
        join(r, p, p.X, p.Y, p.Z, q.X, q.Y);
    } else {
        Element u, s, z;
        field_.sqr(z, q.Z);
        field_.mul(u, p.X, z);
        field_.mul(z, z, q.Z);
        field_.mul(s, p.Y, z);
        field_.mul(z, p.Z, q.Z);
        join(r, p, u, s, z, q.X, q.Y);
    }
}

template <class Field>
void PrimeCurveCore<Field>::addFlat(Point& r, const Point& p, const Flat& q) const {
    if (isNeutral(p))
        lift(r, q);
    else
        join(r, p, p.X, p.Y, p.Z, q.x, q.y);
}

template <class Field>
void PrimeCurveCore<Field>::join(Point& r, const Point& p, const Element& u, const Element& s,
                                 const Element& z, const Element& x, const Element& y) const {
    Element h, slope, t, v;
    field_.sqr(t, p.Z);
    field_.mul(h, x, t);
    field_.sub(h, h, u);
    field_.mul(t, t, p.Z);
    field_.mul(slope, y, t);
    field_.sub(slope, slope, s);
    if (isZero(field_, h)) {
        if (isZero(field_, slope))
            dbl(r, p);
        else
            neutral(r);
        return;
    }
    field_.sqr(t, h);
    field_.mul(v, u, t);
    field_.mul(t, t, h);
    field_.mul(r.Z, z, h);
    field_.sqr(r.X, slope);
    field_.sub(r.X, r.X, t);
    field_.sub(r.X, r.X, v);
    field_.sub(r.X, r.X, v);
    field_.sub(v, v, r.X);
    field_.mulSub(r.Y, v, slope, s, t);
}

} // namespace velkor
