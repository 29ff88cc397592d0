#pragma once

#include <array>

#include "bignum/fixed.h"
#include "bignum/inverse.h"
#include "common/memory.h"

namespace velkor {

/// What GF(2^255 - 19), GF(2^448 - 2^224 - 1) and GF(2^521 - 1) have in common: elements of n limbs of b
/// bits, with room above them that saves most carries. Field adds the modulus and the products.
///
/// Let u be 2^b and a little. The limbs of a product are below u, those of a sum below the sum of the
/// operands' bounds, those of a difference below the minuend's bound plus 4u. Products take operands below
/// 8u. A subtrahend is the sum of at most three products, or a negated product. Time does not depend on the
/// values.
template <class Field, std::size_t n, std::size_t b>
class LazyField {
public:
    using Element = std::array<Limb, n>;
    static constexpr std::size_t limbs = limbsFor(n * b); ///< of a number below the modulus

    static constexpr Element one() { return {1}; }
    static constexpr const std::array<Limb, limbs>& modulus() { return Field::p; }

    /// r = x for a number x of nb bits, and back to a number below the modulus.
    static constexpr void load(Element& r, const Limb* x) {
        for (std::size_t i = 0; i < n; ++i) {
            const std::size_t at = i * b / limbBits, shift = i * b % limbBits;
            r[i] = x[at] >> shift;
            if (shift + b > limbBits)
                r[i] |= x[at + 1] << (limbBits - shift);
            r[i] &= mask;
        }
    }
    static void store(Limb* x, const Element& a) {
        Element product;
        Field::mul(product, a, one());
        DoubleLimb rest = 0;
        std::size_t to = 0;
        for (std::size_t i = 0, filled = 0; i < n; ++i) {
            rest += DoubleLimb(product[i]) << filled;
            filled += b;
            if (filled >= limbBits) {
                x[to++] = Limb(rest);
                rest >>= limbBits;
                filled -= limbBits;
            }
        }
        if (to < limbs) {
            x[to] = Limb(rest);
            rest >>= limbBits;
        }
        reduceOnce<limbs>(x, x, Limb(rest), Field::p.data());
    }

    static bool isZero(const Element& a) {
        Limb x[limbs];
        store(x, a);
        return velkor::isZero(x, limbs);
    }

    static void add(Element& r, const Element& x, const Element& y) {
#pragma GCC unroll 8
        for (std::size_t i = 0; i < n; ++i)
            r[i] = x[i] + y[i];
    }
    static void sub(Element& r, const Element& x, const Element& y) {
        constexpr Element p = [] {
            Element modulus;
            load(modulus, Field::p.data());
            return modulus;
        }();
#pragma GCC unroll 8
        for (std::size_t i = 0; i < n; ++i)
            r[i] = x[i] + 4 * p[i] - y[i];
    }
    /// r = -r where m is all ones, r where it is zero.
    static void negate(Element& r, Limb m) {
        Element negative;
        Field::sub(negative, {}, r);
        select<n>(r.data(), negative.data(), r.data(), m);
    }

    /// r = 1/a, 0 for 0.
    static void invert(Element& r, const Element& a) {
        Limb x[limbs];
        store(x, a);
        inverse(x, x, Field::p.data(), limbs);
        load(r, x);
        wipe(x);
    }

protected:
    static constexpr Limb mask = (Limb(1) << b) - 1;

    static DoubleLimb wide(Limb x, Limb y) { return DoubleLimb(x) * y; }

    /// Takes the columns of a product from the lowest on and cuts each to a limb.
    struct Carry {
        DoubleLimb rest = 0;

        Limb operator()(DoubleLimb column) {
            rest += column;
            const Limb limb = Limb(rest) & mask;
            rest >>= b;
            return limb;
        }
    };
};

} // namespace velkor
