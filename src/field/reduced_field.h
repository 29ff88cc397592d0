#pragma once

#include <algorithm>
#include <array>

#include "bignum/fixed.h"
#include "bignum/inverse.h"
#include "common/memory.h"

namespace velkor {

/// GF(p) for the coordinates of curves: n limbs, known at compile time, always below p. Reduction is the way
/// back from a product:
///
///     reduce(r, t)   r = t / f mod p for t < 2^(64n) p, destroying t, with a constant f of the reduction
///     p              the modulus, an odd number
///     square         f^2 mod p
///
/// An element x is held as x f mod p. Time does not depend on the values.
template <std::size_t n, class Reduction>
class ReducedField {
public:
    using Element = std::array<Limb, n>;
    static constexpr std::size_t limbs = n;

    explicit ReducedField(const Reduction& reduction = {}) : reduction_(reduction) {
        load(one_, Element{1}.data());
    }

    const Element& modulus() const { return reduction_.p; }
    const Element& one() const { return one_; }
    static bool isZero(const Element& a) { return velkor::isZero(a.data(), n); }

    /// r = x for a number x below p, and back.
    void load(Element& r, const Limb* x) const {
        Element plain;
        std::copy_n(x, n, plain.begin());
        mul(r, plain, reduction_.square);
    }
    void store(Limb* x, const Element& a) const {
        Element plain;
        mul(plain, a, Element{1});
        std::copy_n(plain.begin(), n, x);
    }

    void mul(Element& r, const Element& a, const Element& b) const {
        reduce(
            r, [&](Limb * t) __attribute__((always_inline)) { velkor::mul<n>(t, a.data(), b.data()); });
    }
    void sqr(Element& r, const Element& a) const {
        reduce(
            r, [&](Limb * t) __attribute__((always_inline)) { velkor::sqr<n>(t, a.data()); });
    }
    /// r = a b - c d and r = a b - c^2, with one reduction for both products.
    void mulSub(Element& r, const Element& a, const Element& b, const Element& c, const Element& d) const {
        reduce(
            r, [&](Limb * t) __attribute__((always_inline)) {
                Limb u[2 * n];
                velkor::mul<n>(t, a.data(), b.data());
                velkor::mul<n>(u, c.data(), d.data());
                subtract(t, u);
            });
    }
    void mulSubSquare(Element& r, const Element& a, const Element& b, const Element& c) const {
        reduce(
            r, [&](Limb * t) __attribute__((always_inline)) {
                Limb u[2 * n];
                velkor::mul<n>(t, a.data(), b.data());
                velkor::sqr<n>(u, c.data());
                subtract(t, u);
            });
    }
    void add(Element& r, const Element& a, const Element& b) const {
        Limb sum[n];
        const Limb carry = velkor::add<n>(sum, a.data(), b.data());
        reduceOnce<n>(r.data(), sum, carry, modulus().data());
    }
    void sub(Element& r, const Element& a, const Element& b) const {
        Limb difference[n], back[n];
        const Limb borrow = velkor::sub<n>(difference, a.data(), b.data());
        masked(back, maskOf(borrow));
        velkor::add<n>(r.data(), difference, back);
    }
    /// r = a / 2.
    void half(Element& r, const Element& a) const {
        Limb sum[n + 1];
        masked(sum, maskOf(a[0] & 1));
        sum[n] = velkor::add<n>(sum, sum, a.data());
#pragma GCC unroll 16
        for (std::size_t i = 0; i < n; ++i) {
            Limb shifted = sum[i] >> 1 | sum[i + 1] << 63;
            settle(shifted);
            r[i] = shifted;
        }
    }
    /// r = -r where mask is all ones, r where it is zero.
    void negate(Element& r, Limb mask) const {
        Element negative;
        sub(negative, Element{}, r);
        select<n>(r.data(), negative.data(), r.data(), mask);
    }
    /// r = 1/a, 0 for 0.
    void invert(Element& r, const Element& a) const {
        Limb x[n];
        store(x, a);
        inverse(x, x, modulus().data(), n);
        load(r, x);
        wipe(x);
    }

private:
    /// r = t / f mod p for the t that product computes. Up to four limbs the formulas of curves have their
    /// products inlined, which saves a tenth; longer ones would crowd each other out of the cache.
    template <class Product>
    [[gnu::always_inline]] void reduce(Element& r, Product product) const {
        Limb t[2 * n];
        product(t);
        reduction_.reduce(r.data(), t);
    }
    template <class Product>
    [[gnu::noinline]] void reduce(Element& r, Product product) const requires(n > 4) {
        Limb t[2 * n];
        product(t);
        reduction_.reduce(r.data(), t);
    }

    /// r = p where mask is all ones, 0 where it is zero.
    [[gnu::always_inline]] void masked(Limb* r, Limb mask) const {
#pragma GCC unroll 16
        for (std::size_t i = 0; i < n; ++i) {
            r[i] = modulus()[i] & mask;
            settle(r[i]);
        }
    }
    /// t -= u modulo 2^(64n) p.
    [[gnu::always_inline]] void subtract(Limb* t, const Limb* u) const {
        Limb borrow = 0, carry = 0, back[n];
#pragma GCC unroll 24
        for (std::size_t i = 0; i < 2 * n; ++i)
            t[i] = subBorrow(t[i], u[i], borrow);
        masked(back, maskOf(borrow));
#pragma GCC unroll 12
        for (std::size_t i = 0; i < n; ++i)
            t[n + i] = addCarry(t[n + i], back[i], carry);
    }

    const Reduction reduction_;
    Element one_ = {};
};

} // namespace velkor
