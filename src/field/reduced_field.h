#pragma once

#include <algorithm>
#include <array>

#include "bignum/fixed.h"

namespace velkor {

/// What fields modulo an odd p do alike whose elements are always reduced: n limbs, known at compile time.
/// Time does not depend on the values.
template <std::size_t n>
class ReducedField {
public:
    using Element = std::array<Limb, n>;
    static constexpr std::size_t limbs = n;

    const Element& modulus() const { return p_; }

    static bool isZero(const Element& a) { return velkor::isZero(a.data(), n); }

    void add(Element& r, const Element& a, const Element& b) const {
        Limb sum[n];
        const Limb carry = velkor::add<n>(sum, a.data(), b.data());
        reduceOnce<n>(r.data(), sum, carry, p_.data());
    }

    void sub(Element& r, const Element& a, const Element& b) const {
        Limb difference[n], sum[n];
        const Limb borrow = velkor::sub<n>(difference, a.data(), b.data());
        velkor::add<n>(sum, difference, p_.data());
        velkor::select<n>(r.data(), sum, difference, maskOf(borrow));
    }

    /// r = -r where mask is all ones, r where it is zero.
    void negate(Element& r, Limb mask) const {
        Element negative;
        sub(negative, Element{}, r);
        velkor::select<n>(r.data(), negative.data(), r.data(), mask);
    }

protected:
    explicit ReducedField(const Limb* modulus) { std::copy_n(modulus, n, p_.begin()); }

    Element p_;
};

} // namespace velkor
