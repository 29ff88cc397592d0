#pragma once

#include "bignum/polynomial_reducer.h"
#include "common/stack.h"
#include "field/binary_product.h"

namespace velkor {

template <class Modulus>
class PublicBinaryField;

/// GF(2^m) in polynomial basis. Modulus is a FixedPolynomial or AnyPolynomial. Elements are reduced, results
/// may be operands, and time does not depend on the values.
template <class Modulus>
class BinaryField {
public:
    /// The field to use for public values; rare polynomials do without one of their own.
    using Public = std::conditional_t<Modulus::isFixed, PublicBinaryField<Modulus>, BinaryField>;
    static constexpr std::size_t limbs = Modulus::limbs;

    struct Element {
        Limb limb[limbs];

        friend bool operator==(const Element&, const Element&) = default;
    };

    explicit BinaryField(const Modulus& modulus) : modulus_(modulus) {}

    const Modulus& modulus() const { return modulus_; }
    std::size_t degree() const { return modulus_.degree(); }

    static Element one() { return {{1}}; }
    static void load(Element& r, const Limb* x) { std::copy_n(x, limbs, r.limb); }
    static void store(Limb* x, const Element& a) { std::copy_n(a.limb, limbs, x); }
    static bool isZero(const Element& a) { return velkor::isZero(a.limb, limbs); }
    static void add(Element& r, const Element& a, const Element& b) {
#pragma GCC unroll 16
        for (std::size_t i = 0; i < limbs; ++i)
            r.limb[i] = a.limb[i] ^ b.limb[i];
    }

    /// r = a b and s = c d, at the price of one product.
    [[gnu::noinline]] void mulTwo(Element& r, const Element& a, const Element& b, Element& s,
                                  const Element& c, const Element& d) const {
        TwoLimbs t[2 * limbs];
        if constexpr (Modulus::hasLoneTop) {
            // A word for the topmost coefficient alone would cost a third more.
            constexpr std::size_t top = limbs - 1;
            multiplyTwo<Modulus::words - 1>(t, a.limb, b.limb, c.limb, d.limb);
            const TwoLimbs x = {a.limb[top], c.limb[top]}, y = {b.limb[top], d.limb[top]};
            const TwoLimbs xMask = opaque(-x), yMask = opaque(-y);
#pragma GCC unroll 16
            for (std::size_t i = 0; i < top; ++i)
                t[top + i] ^=
                    (TwoLimbs{b.limb[i], d.limb[i]} & xMask) ^ (TwoLimbs{a.limb[i], c.limb[i]} & yMask);
            t[2 * top] = x & y;
            t[2 * top + 1] = TwoLimbs{};
        } else {
            multiplyTwo<Modulus::words>(t, a.limb, b.limb, c.limb, d.limb);
        }
        reduceTwo(r, s, t);
    }
    /// r = a c and s = b c.
    void mulBoth(Element& r, Element& s, const Element& a, const Element& b, const Element& c) const {
        mulTwo(r, a, c, s, b, c);
    }
    void mul(Element& r, const Element& a, const Element& b) const {
        Element unused;
        mulTwo(unused, a, b, r, a, b);
    }
    /// r = a^2 and s = b^2.
    [[gnu::noinline]] void sqrTwo(Element& r, const Element& a, Element& s, const Element& b) const {
        TwoLimbs t[2 * limbs];
#pragma GCC unroll 16
        for (std::size_t i = 0; i < limbs; ++i) {
            const TwoLimbs x = square(a.limb[i]), y = square(b.limb[i]);
            t[2 * i] = lower(x, y);
            t[2 * i + 1] = upper(x, y);
        }
        reduceTwo(r, s, t);
    }
    [[gnu::noinline]] void sqr(Element& r, const Element& a) const {
        // The lower limbs of the pairs are those of a^2, the upper ones don't matter: that beats plain limbs.
        TwoLimbs t[2 * limbs];
#pragma GCC unroll 16
        for (std::size_t i = 0; i < limbs; ++i) {
            t[2 * i] = square(a.limb[i]);
            t[2 * i + 1] = upper(t[2 * i], t[2 * i]);
        }
        modulus_.reduce(t);
#pragma GCC unroll 16
        for (std::size_t i = 0; i < limbs; ++i)
            r.limb[i] = t[i][0];
    }
    /// r = a^(2^times).
    [[gnu::noinline]] void sqr(Element& r, const Element& a, std::size_t times) const {
        r = a;
        while (times-- > 0)
            sqr(r, r);
    }
    /// r = 1/a; 0 for a = 0.
    void invert(Element& r, const Element& a) const;
    /// r^2 = a.
    void sqrt(Element& r, const Element& a) const { sqr(r, a, degree() - 1); }
    /// a + a^2 + a^4 + ... + a^(2^(m-1)), an element of GF(2).
    Limb trace(const Element& a) const {
        Element t = a;
        for (std::size_t i = 1; i < degree(); ++i) {
            sqr(t, t);
            add(t, t, a);
        }
        return t.limb[0] & 1;
    }
    /// r = a + a^4 + a^16 + ... + a^(4^floor(m/2)). In fields of odd degree r^2 + r = a if a has trace 0.
    void halfTrace(Element& r, const Element& a) const {
        Element t = a;
        for (std::size_t i = 0; i < degree() / 2; ++i) {
            sqr(t, t, 2);
            add(t, t, a);
        }
        r = t;
    }

protected:
    /// r = t mod f of the lower limbs, s of the upper ones.
    [[gnu::always_inline]] void reduceTwo(Element& r, Element& s, TwoLimbs* t) const {
        modulus_.reduce(t);
#pragma GCC unroll 16
        for (std::size_t i = 0; i < limbs; ++i) {
            r.limb[i] = t[i][0];
            s.limb[i] = t[i][1];
        }
    }

private:
    [[no_unique_address]] Modulus modulus_;
};

template <class Modulus>
void BinaryField<Modulus>::invert(Element& r, const Element& a) const {
    // a^(2^m - 2), by way of powers a^(2^k - 1) with k from the binary digits of m - 1 (Itoh and Tsujii).
    const std::size_t last = degree() - 1;
    Element power = a, t;
    for (std::size_t i = bitLength(&last, 1) - 1, k = 1; i-- > 0;) {
        sqr(t, power, k);
        mul(power, power, t);
        k *= 2;
        if (last >> i & 1) {
            sqr(power, power);
            mul(power, power, a);
            ++k;
        }
    }
    sqr(r, power);
}

/// The same field for public values alone: products are looked up, which is faster, and shows in the cache.
template <class Modulus>
class PublicBinaryField : public BinaryField<Modulus> {
    using Base = BinaryField<Modulus>;
    using Multiples = PolynomialMultiples<Modulus::limbs>;

public:
    using Base::Base;
    using typename Base::Element;
    explicit PublicBinaryField(const Base& field) : Base(field) {}

    // Not inlined: the multiples take much stack.
    [[gnu::noinline]] void mul(Element& r, const Element& a, const Element& b) const {
        Element unused;
        TwoLimbs t[Base::limbs];
        Multiples(b.limb).multiply(t, a.limb);
        reduce(r, unused, t, t);
    }
    [[gnu::noinline]] void mulTwo(Element& r, const Element& a, const Element& b, Element& s,
                                  const Element& c, const Element& d) const {
        TwoLimbs t[Base::limbs], u[Base::limbs];
        Multiples(b.limb).multiply(t, a.limb);
        Multiples(d.limb).multiply(u, c.limb);
        reduce(r, s, t, u);
    }
    [[gnu::noinline]] void mulBoth(Element& r, Element& s, const Element& a, const Element& b,
                                   const Element& c) const {
        const Multiples multiples(c.limb);
        TwoLimbs t[Base::limbs], u[Base::limbs];
        multiples.multiply(t, a.limb);
        multiples.multiply(u, b.limb);
        reduce(r, s, t, u);
    }

private:
    [[gnu::noinline]] void reduce(Element& r, Element& s, const TwoLimbs* t, const TwoLimbs* u) const {
        markStack();
        TwoLimbs both[2 * Base::limbs];
#pragma GCC unroll 16
        for (std::size_t i = 0; i < Base::limbs; ++i) {
            both[2 * i] = lower(t[i], u[i]);
            both[2 * i + 1] = upper(t[i], u[i]);
        }
        this->reduceTwo(r, s, both);
    }
};

} // namespace velkor
