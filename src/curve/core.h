#pragma once

#include <concepts>
#include <cstddef>
#include <type_traits>

#include "bignum/limbs.h"

namespace velkor {

/// What scalar multiplication asks of a curve: point formulas on a number format of the curve's own, chosen
/// for speed. Point is a projective point, Flat a finite affine one; both hold limbs and nothing else, so
/// that a masked table read can treat them as arrays. Every operation is right for every operand (equal,
/// opposite and neutral points included), results may be operands, and time depends on the values only in the
/// cases that a secret scalar meets with negligible probability.
template <class C>
concept CurveCore = std::is_trivially_copyable_v<typename C::Point> &&
    std::is_trivially_copyable_v<typename C::Flat> &&
    requires(const C& c, typename C::Point& r, const typename C::Point& p, typename C::Flat& f,
             const typename C::Flat& q, Limb* x, const Limb* a, Limb mask, std::size_t count) {
    c.load(f, a, a);                          // f = (x, y), reduced numbers of the field's length
    c.store(x, x, q);                         // and back
    c.neutral(r);                             // r = 0
    { c.isNeutral(p) } -> std::same_as<bool>; // p = 0?
    c.lift(r, q);                             // r = q
    c.dbl(r, p);                              // r = 2p
    c.add(r, p, p);                           // r = p + p'
    c.addFlat(r, p, q);                       // r = p + q
    c.negate(r, mask);                        // r = -r where mask is all ones, r where it is zero
    c.negate(f, mask);                        // the same for an affine point
    c.flatten(&f, &p, count);                 // affine forms of count finite points
};

/// A core whose affine form takes a division loads projective points, so that many can share one.
template <class C>
concept LoadsPoints = requires(const C& c, typename C::Point& r, const Limb* a) {
    c.load(r, a, a);
};

/// The core to use where all values are public: the same, unless it has a faster one for them.
template <CurveCore Core>
decltype(auto) forPublicValues(const Core& core) {
    if constexpr (requires { core.forPublicValues(); })
        return core.forPublicValues();
    else
        return (core);
}

/// Whether a coordinate is 0. No secret scalar leads there but by an unlikely chance, so formulas may branch.
template <class Field>
bool isZero(const Field& field, const typename Field::Element& a) {
    return declassify(field.isZero(a));
}

/// Affine forms of count points with one inversion for all: calls finish(r[i], p[i], 1/Z of p[i]) for each.
template <class Field, class Flat, class Point, class Finish>
void flattenTogether(const Field& field, Flat* r, const Point* p, std::size_t count, Finish finish) {
    typename Field::Element product = field.one(), inverse;
    for (std::size_t i = 0; i < count; ++i) {
        r[i].x = product;
        field.mul(product, product, p[i].Z);
    }
    field.invert(product, product);
    while (count-- > 0) {
        field.mul(inverse, product, r[count].x);
        field.mul(product, product, p[count].Z);
        finish(r[count], p[count], inverse);
    }
}

} // namespace velkor
