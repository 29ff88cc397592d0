#pragma once

#include "curve/core.h"
#include "curve/multiply.h"
#include "field/binary_field.h"

namespace velkor {

template <class Element>
struct BinaryFlat {
    Element x, l; ///< x = 0 is the point of order two, whatever l
};
template <class Element>
struct BinaryPoint {
    Element X, L, Z;
};

/// y^2 + xy = x^3 + a x^2 + b over GF(2^m), a = 0 or 1, by way of l = x + y/x (Oliveira, Lopez, Aranha and
/// Rodriguez-Henriquez, Two is the fastest prime): x = X/Z and l = L/Z. With Z = 0 the point is neutral, or
/// has order two and x = 0 if X = 0, too.
template <class Field>
class BinaryCurveCore {
public:
    using Element = typename Field::Element;
    using Flat = BinaryFlat<Element>;
    using Point = BinaryPoint<Element>;

    BinaryCurveCore(const Field& field, bool a, const Limb* b) : field_(field), a_(a) {
        field_.sqrt(rootB_, element(b));
    }

    template <class Other>
    explicit BinaryCurveCore(const BinaryCurveCore<Other>& core)
        : field_(core.field_), a_(core.a_), rootB_(core.rootB_) {}

    const Field& field() const { return field_; }
    auto forPublicValues() const { return BinaryCurveCore<typename Field::Public>(*this); }

    /// r = (x, y).
    void load(Point& r, const Limb* x, const Limb* y) const {
        const Element X = element(x);
        field_.sqr(r.X, X);
        field_.add(r.L, r.X, element(y));
        r.Z = X;
    }
    void load(Flat& r, const Limb* x, const Limb* y) const {
        Point P;
        load(P, x, y);
        flatten(&r, &P, 1);
    }
    void store(Limb* x, Limb* y, const Flat& q) const {
        Element Y = rootB_;
        if (!isZero(field_, q.x)) {
            field_.add(Y, q.x, q.l);
            field_.mul(Y, Y, q.x);
        }
        field_.store(x, q.x);
        field_.store(y, Y);
    }

    void neutral(Point& r) const { r = {Field::one(), Field::one(), {}}; }
    bool isNeutral(const Point& p) const { return isZero(field_, p.Z) && !isZero(field_, p.X); }
    void lift(Point& r, const Flat& q) const {
        r = {q.x, q.l, Field::one()};
        if (isZero(field_, q.x))
            r = {{}, Field::one(), {}};
    }
    void negate(Point& r, Limb mask) const {
        for (std::size_t i = 0; i < Field::limbs; ++i)
            r.L.limb[i] ^= r.Z.limb[i] & mask;
    }
    void negate(Flat& r, Limb mask) const { r.l.limb[0] ^= mask & 1; }

    /// T = L^2 + L Z + a Z^2, X' = T^2, Z' = T Z^2, L' = (X Z)^2 + X' + T L Z + Z'.
    void dbl(Point& r, const Point& p) const;
    void add(Point& r, const Point& p, const Point& q) const;
    void addFlat(Point& r, const Point& p, const Flat& q) const;

    /// f[i] = p[i] for points that are not neutral.
    void flatten(Flat* f, const Point* p, std::size_t count) const;

    /// r = k (x, y) for the low bits of k, by Lopez and Dahab's ladder. The schedule does not depend on k.
    void ladder(Point& r, const Limb* x, const Limb* y, const Limb* k, std::size_t bits) const;

private:
    template <class Other>
    friend class BinaryCurveCore;

    static Element element(const Limb* limbs) {
        Element r;
        Field::load(r, limbs);
        return r;
    }
    /// r = P + Q from A = L1 Z2 + L2 Z1, u = X1 Z2, v = X2 Z1 and Z2, if that is not one: with B = (u + v)^2
    /// and D = A B Z2, X' = A u A v, L' = (A v + B)^2 + D (L1 + Z1), Z' = D Z1. False if that does not hold:
    /// for equal or opposite points and where Z = 0 goes in or comes out.
    bool join(Point& r, const Point& p, const Element& A, const Element& u, const Element& v,
              const Element* z2) const;
    /// r = p + q by chord and tangent.
    [[gnu::cold]] void addRare(Point& r, const Point& p, const Point& q) const;

    [[no_unique_address]] Field field_;
    bool a_;
    Element rootB_;
};

template <class Field>
void BinaryCurveCore<Field>::dbl(Point& r, const Point& p) const {
    Element lz, xz, t, z2;
    field_.mulBoth(lz, xz, p.L, p.X, p.Z);
    field_.sqrTwo(t, p.L, z2, p.Z);
    field_.add(t, t, lz);
    if (a_)
        field_.add(t, t, z2);
    field_.mulBoth(r.Z, lz, z2, lz, t);
    field_.sqrTwo(r.X, t, xz, xz);
    field_.add(xz, xz, r.X);
    field_.add(lz, lz, r.Z);
    field_.add(r.L, xz, lz);
}

template <class Field>
void BinaryCurveCore<Field>::add(Point& r, const Point& p, const Point& q) const {
    Element A, B, u, v;
    field_.mulBoth(A, u, p.L, p.X, q.Z);
    field_.mulBoth(B, v, q.L, q.X, p.Z);
    field_.add(A, A, B);
    if (!join(r, p, A, u, v, &q.Z))
        addRare(r, p, q);
}

template <class Field>
void BinaryCurveCore<Field>::addFlat(Point& r, const Point& p, const Flat& q) const {
    Element A, v;
    field_.mulBoth(A, v, q.l, q.x, p.Z);
    field_.add(A, A, p.L);
    if (isZero(field_, q.x) || !join(r, p, A, p.X, v, nullptr)) {
        Point Q;
        lift(Q, q);
        addRare(r, p, Q);
    }
}

template <class Field>
bool BinaryCurveCore<Field>::join(Point& r, const Point& p, const Element& A, const Element& u,
                                  const Element& v, const Element* z2) const {
    Element B, Au, Av, D, X, L, Z;
    field_.add(B, u, v);
    field_.sqr(B, B);
    field_.mulBoth(Au, Av, u, v, A);
    field_.mulTwo(X, Au, Av, D, A, B);
    if (z2)
        field_.mul(D, D, *z2);
    field_.add(L, p.L, p.Z);
    field_.mulBoth(L, Z, L, p.Z, D);
    if (isZero(field_, Z))
        return false;
    field_.add(B, B, Av);
    field_.sqr(B, B);
    field_.add(r.L, L, B);
    r.X = X;
    r.Z = Z;
    return true;
}

template <class Field>
void BinaryCurveCore<Field>::addRare(Point& r, const Point& p, const Point& q) const {
    if (isNeutral(p) || isNeutral(q)) {
        r = isNeutral(p) ? q : p;
        return;
    }
    const auto affine = [this](const Point& point, Element& x, Element& y) {
        Flat flat;
        flatten(&flat, &point, 1);
        store(x.limb, y.limb, flat);
    };
    Element x1, y1, x2, y2;
    affine(p, x1, y1);
    affine(q, x2, y2);
    if (x1 == x2) {
        if (y1 == y2)
            dbl(r, p);
        else
            neutral(r);
        return;
    }
    // s = (y1 + y2) / (x1 + x2), x = s^2 + s + x1 + x2 + a, y = s (x1 + x) + x + y1.
    Element slope, x, y;
    field_.add(x, x1, x2);
    field_.add(y, y1, y2);
    field_.invert(slope, x);
    field_.mul(slope, slope, y);
    field_.sqr(y, slope);
    field_.add(x, x, slope);
    field_.add(x, x, y);
    x.limb[0] ^= a_;
    field_.add(y, x1, x);
    field_.mul(y, y, slope);
    field_.add(y, y, x);
    field_.add(y, y, y1);
    load(r, x.limb, y.limb);
}

template <class Field>
void BinaryCurveCore<Field>::flatten(Flat* f, const Point* p, std::size_t count) const {
    // f[i].x = Z_0 ... Z_(i-1); the inverse of the whole product is unwound from the top.
    const auto factor = [this, p](std::size_t i) { return isZero(field_, p[i].Z) ? Field::one() : p[i].Z; };
    Element product = Field::one(), inverse;
    for (std::size_t i = 0; i < count; ++i) {
        f[i].x = product;
        field_.mul(product, product, factor(i));
    }
    field_.invert(product, product);
    for (std::size_t i = count; i-- > 0;) {
        field_.mulBoth(inverse, product, f[i].x, factor(i), product);
        field_.mulBoth(f[i].x, f[i].l, p[i].X, p[i].L, inverse);
    }
}

template <class Field>
void BinaryCurveCore<Field>::ladder(Point& r, const Limb* x, const Limb* y, const Limb* k,
                                    std::size_t bits) const {
    // (X : Z) stand for x = X/Z of two points that differ by P = (x, y), at first 0 and P.
    struct Line {
        Element X, Z;
    } low = {Field::one(), {}}, high = {element(x), Field::one()};
    const WipeAtExit wipeLow(low), wipeHigh(high);
    const Element px = high.X, py = element(y);
    Element t, u;
    const auto swap = [&](Limb mask) {
        auto a = reinterpret_cast<Limb*>(&low), b = reinterpret_cast<Limb*>(&high);
        for (std::size_t i = 0; i < sizeof low / sizeof(Limb); ++i) {
            const Limb difference = (a[i] ^ b[i]) & mask;
            a[i] ^= difference;
            b[i] ^= difference;
        }
    };
    Limb swapped = 0;
    while (bits-- > 0) {
        const Limb bit = k[bits / limbBits] >> bits % limbBits & 1;
        swap(maskOf(swapped ^ bit));
        swapped = bit;
        // high = low + high: Z' = (X1 Z2 + X2 Z1)^2, X' = x Z' + X1 Z2 X2 Z1;
        // low = 2 low: Z' = X^2 Z^2, X' = X^4 + b Z^4 = (X^2 + sqrt(b) Z^2)^2.
        field_.mulTwo(t, low.X, high.Z, u, high.X, low.Z);
        field_.add(high.Z, t, u);
        field_.sqrTwo(low.X, low.X, low.Z, low.Z);
        field_.mulBoth(low.Z, high.X, low.X, rootB_, low.Z);
        field_.add(low.X, low.X, high.X);
        field_.sqrTwo(low.X, low.X, high.Z, high.Z);
        field_.mulTwo(t, t, u, u, high.Z, px);
        field_.add(high.X, t, u);
    }
    swap(maskOf(swapped));

    if (isZero(field_, low.Z)) {
        neutral(r);
    } else if (isZero(field_, high.Z)) { // (k + 1) P = 0
        load(r, x, y);
        negate(r, ~Limb(0));
    } else {
        // u = x Z1 + X1, v = x Z2 + X2, w = x Z1 Z2, N = u v + (x^2 + y) Z1 Z2: y of kP is u N / (w Z1) + y.
        Element v, w, xz1, xz2;
        field_.mulBoth(xz1, xz2, low.Z, high.Z, px);
        field_.add(u, xz1, low.X);
        field_.add(v, xz2, high.X);
        field_.mulTwo(v, u, v, w, low.Z, high.Z);
        field_.sqr(t, px);
        field_.add(t, t, py);
        field_.mulTwo(t, t, w, w, xz1, high.Z);
        field_.add(v, v, t);
        field_.mulTwo(u, u, v, t, low.Z, py);
        // X' = X1^2 x Z2, L' = X' + u N + y Z1 w, Z' = X1 w.
        field_.mulBoth(t, r.Z, t, low.X, w);
        field_.add(t, t, u);
        field_.sqr(low.X, low.X);
        field_.mul(r.X, low.X, xz2);
        field_.add(r.L, r.X, t);
    }
}

} // namespace velkor
