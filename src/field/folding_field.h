#pragma once

#include "bignum/inverse.h"
#include "common/memory.h"
#include "field/reduced_field.h"

namespace velkor {

/// GF(p) for p = 2^(64n) - c with a c of one limb: the upper half of a product counts c times.
template <std::size_t n>
class FoldingField : public ReducedField<n> {
public:
    using typename ReducedField<n>::Element;

    explicit FoldingField(const Limb* modulus) : ReducedField<n>(modulus) {}

    static constexpr Element one() { return {1}; }

    [[gnu::noinline]] void mul(Element& r, const Element& a, const Element& b) const {
        Limb t[2 * n];
        velkor::mul<n>(t, a.data(), b.data());
        fold(r, t);
    }
    [[gnu::noinline]] void sqr(Element& r, const Element& a) const {
        Limb t[2 * n];
        velkor::sqr<n>(t, a.data());
        fold(r, t);
    }

    static void load(Element& r, const Limb* x) { std::copy_n(x, n, r.begin()); }
    static void store(Limb* x, const Element& a) { std::copy_n(a.begin(), n, x); }

    /// r = 1/a, 0 for 0.
    void invert(Element& r, const Element& a) const { inverse(r.data(), a.data(), this->p_.data(), n); }

private:
    [[gnu::always_inline]] void fold(Element& r, const Limb* t) const {
        const Limb c = -this->p_[0];
        Limb u[n], top = 0, carry = 0;
#pragma GCC unroll 16
        for (std::size_t i = 0; i < n; ++i)
            u[i] = mulAdd(t[n + i], c, t[i], top);
        // c is short enough for its product with top to fit a limb.
        u[0] = addCarry(u[0], top * c, carry);
#pragma GCC unroll 16
        for (std::size_t i = 1; i < n; ++i)
            u[i] = addCarry(u[i], 0, carry);
        reduceOnce<n>(r.data(), u, carry, this->p_.data());
    }
};

} // namespace velkor
