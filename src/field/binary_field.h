#pragma once

#include "bignum/polynomial_reducer.h"
#include "field/binary_product.h"

namespace velkor {

template <class Modulus>
class PublicBinaryField;

/// GF(2^m) in polynomial basis. Modulus is a FixedPolynomial or AnyPolynomial. Elements are reduced, results
/// may be operands, and time does not depend on the values.
template <class Modulus>
class BinaryField {
public:
    using Public = PublicBinaryField<Modulus>;
    static constexpr std::size_t limbs = Modulus::limbs;

    struct Element {
        Limb limb[limbs];

        friend bool operator==(const Element&, const Element&) = default;
    };

    explicit BinaryField(const Modulus& modulus) : modulus_(modulus) {}

    const Modulus& modulus() const { return modulus_; }
    std::size_t degree() const { return modulus_.degree(); }

    static Element one() { return {{1}}; }
    static bool isZero(const Element& a) { return velkor::isZero(a.limb, limbs); }
    static void add(Element& r, const Element& a, const Element& b) {
#pragma GCC unroll 16
        for (std::size_t i = 0; i < limbs; ++i)
            r.limb[i] = a.limb[i] ^ b.limb[i];
    }

    /// r = a b and s = c d, at the price of one product.
    [[gnu::noinline]] void mulTwo(Element& r, const Element& a, const Element& b, Element& s,
                                  const Element& c, const Element& d) const {
        Limb t[2 * limbs], u[2 * limbs];
        multiplyTwo<Modulus::words>(t, u, a.limb, b.limb, c.limb, d.limb);
        modulus_.reduce(r.limb, t);
        modulus_.reduce(s.limb, u);
    }
    /// r = a c and s = b c.
    void mulBoth(Element& r, Element& s, const Element& a, const Element& b, const Element& c) const {
        mulTwo(r, a, c, s, b, c);
    }
    void mul(Element& r, const Element& a, const Element& b) const {
        Element unused;
        mulTwo(unused, a, b, r, a, b);
    }
    [[gnu::noinline]] void sqr(Element& r, const Element& a) const {
        Limb t[2 * limbs];
        square<limbs>(t, a.limb);
        modulus_.reduce(r.limb, t);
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

    void mul(Element& r, const Element& a, const Element& b) const { mul(r, a, Multiples(b.limb)); }
    void mulTwo(Element& r, const Element& a, const Element& b, Element& s, const Element& c,
                const Element& d) const {
        Element first;
        mul(first, a, b);
        mul(s, c, d);
        r = first;
    }
    void mulBoth(Element& r, Element& s, const Element& a, const Element& b, const Element& c) const {
        const Multiples multiples(c.limb);
        Element first;
        mul(first, a, multiples);
        mul(s, b, multiples);
        r = first;
    }

private:
    void mul(Element& r, const Element& a, const Multiples& multiples) const {
        Limb t[2 * Modulus::limbs];
        multiples.multiply(t, a.limb);
        this->modulus().reduce(r.limb, t);
    }
};

} // namespace velkor
