#pragma once

#include "bignum/inverse.h"
#include "bignum/montgomery.h"
#include "common/memory.h"
#include "field/reduced_field.h"
#include "field/sparse_reduction.h"

namespace velkor {

/// GF(p) for the coordinates of curves, in Montgomery form: x is held as x 2^(64n) mod p.
template <std::size_t n>
class MontgomeryField : public ReducedField<n> {
public:
    using typename ReducedField<n>::Element;

    explicit MontgomeryField(const Limb* modulus);

    const Element& one() const { return one_; }

    [[gnu::noinline]] void mul(Element& r, const Element& a, const Element& b) const {
        Limb t[2 * n];
        velkor::mul<n>(t, a.data(), b.data());
        reduce(r, t);
    }

    [[gnu::noinline]] void sqr(Element& r, const Element& a) const {
        Limb t[2 * n];
        velkor::sqr<n>(t, a.data());
        reduce(r, t);
    }

    /// r = a / 2.
    void half(Element& r, const Element& a) const {
        Limb sum[n + 1];
#pragma GCC unroll 16
        for (std::size_t i = 0; i < n; ++i) {
            sum[i] = p_[i] & maskOf(a[0] & 1);
            settle(sum[i]);
        }
        sum[n] = velkor::add<n>(sum, sum, a.data());
#pragma GCC unroll 16
        for (std::size_t i = 0; i < n; ++i) {
            Limb shifted = sum[i] >> 1 | sum[i + 1] << 63;
            settle(shifted);
            r[i] = shifted;
        }
    }

    /// r = x for a number x below p, and back.
    void load(Element& r, const Limb* x) const {
        Element t;
        std::copy_n(x, n, t.begin());
        mul(r, t, square_);
    }
    void store(Limb* x, const Element& a) const {
        Limb t[2 * n] = {};
        std::copy_n(a.begin(), n, t);
        Element plain;
        reduce(plain, t);
        std::copy_n(plain.begin(), n, x);
    }

    /// r = 1/a, 0 for 0.
    void invert(Element& r, const Element& a) const {
        Limb x[n];
        store(x, a);
        inverse(x, x, p_.data(), n);
        load(r, x);
        wipe(x);
    }

private:
    [[gnu::always_inline]] void reduce(Element& r, Limb* t) const {
        if constexpr (n == 4)
            if (sparse_) {
                Limb u[5];
                reduceP256(u, t);
                return reduceOnce<4>(r.data(), u, u[4], p_.data());
            }
        if constexpr (n == 9)
            if (sparse_) {
                Limb u[9];
                reduceP521(u, t);
                return reduceOnce<9>(r.data(), u, 0, p_.data());
            }
        montgomeryReduce<n>(r.data(), t, p_.data(), k_);
    }

    using ReducedField<n>::p_;

    Element one_, square_; // 2^(64n) and 2^(128n) mod p
    Limb k_;               // -1/p mod 2^64
    bool sparse_ = false;  // P-256 or P-521
};

template <std::size_t n>
MontgomeryField<n>::MontgomeryField(const Limb* modulus) : ReducedField<n>(modulus) {
    k_ = montgomeryFactor(p_[0]);
    if constexpr (n == 4)
        sparse_ = p_ == fipsPrime<256>;
    if constexpr (n == 9)
        sparse_ = p_ == fipsPrime<521>;
    montgomerySquare(square_.data(), p_.data(), n);
    Element plain{1};
    mul(one_, plain, square_);
}

} // namespace velkor
