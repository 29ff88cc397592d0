#pragma once

#include <cstdlib>

#include <velkor/export.h>

#include "bignum/division.h"
#include "bignum/encoding.h"
#include "bignum/inverse.h"
#include "bignum/register.h"
#include "bignum/sizes.h"

/// The operations on registers of N bits. They work on the single width, carry limb included, or where the
/// name ends in 2 on the double width, and wrap there; limbs above keep their contents. Any argument may be
/// any other.
template <std::size_t N>
class TNumber {
public:
    using Reg = TBigReg<N>;
    using Word = unsigned long;

    static void add(Reg& r, const Reg& a, const Reg& b) { velkor::add(r.limb, a.limb, b.limb, single); }
    static void selfAdd(Reg& x, const Reg& a) { velkor::add(x.limb, x.limb, a.limb, single); }
    static void selfSub(Reg& x, const Reg& a) { velkor::sub(x.limb, x.limb, a.limb, single); }
    static void selfAddSmall(Reg& x, Word w) { velkor::addWord(x.limb, x.limb, w, single); }
    static void selfSubSmall(Reg& x, Word w) { velkor::subWord(x.limb, x.limb, w, single); }
    /// -1, 0 or 1 as a is below, equal to or above b. Variable time.
    static int cmp(const Reg& a, const Reg& b) { return velkor::compare(a.limb, b.limb, single); }

    static void shl(Reg& r, const Reg& a) { velkor::shiftLeft(r.limb, a.limb, 1, single); }
    static void shr(Reg& r, const Reg& a) { velkor::shiftRight(r.limb, a.limb, 1, single); }
    static void shl2(Reg& r, const Reg& a) { velkor::shiftLeft(r.limb, a.limb, 1, twice); }
    static void shr2(Reg& r, const Reg& a) { velkor::shiftRight(r.limb, a.limb, 1, twice); }
    static void shl(Reg& r, Word count, const Reg& a) { velkor::shiftLeft(r.limb, a.limb, count, single); }
    static void shr(Reg& r, Word count, const Reg& a) { velkor::shiftRight(r.limb, a.limb, count, single); }
    static void shl2(Reg& r, Word count, const Reg& a) { velkor::shiftLeft(r.limb, a.limb, count, twice); }
    static void shr2(Reg& r, Word count, const Reg& a) { velkor::shiftRight(r.limb, a.limb, count, twice); }
    /// Index of the top set bit, -1 for zero. Variable time.
    static int MSB(const Reg& a) { return int(velkor::bitLength(a.limb, single)) - 1; }
    static int MSB2(const Reg& a) { return int(velkor::bitLength(a.limb, twice)) - 1; }

    /// product = a b, without the carry limbs of a and b. product is another register.
    static void mul(const Reg& a, const Reg& b, Reg& product) {
        velkor::mul(product.limb, a.limb, b.limb, Reg::value);
        product[twice - 1] = 0;
    }
    static void sqr(const Reg& a, Reg& product) {
        velkor::sqr(product.limb, a.limb, Reg::value);
        product[twice - 1] = 0;
    }

    /// Quotient and remainder; both are 0 where the divisor is. div2 gives the quotient of a double-width
    /// number, mod2 its remainder.
    static void div(const Reg& a, const Reg& b, Reg& q, Reg& r) {
        velkor::divide(q.limb, &q == &r ? nullptr : r.limb, a.limb, single, b.limb, single);
    }
    static void mod(const Reg& a, const Reg& m, Reg& r) {
        velkor::divide(nullptr, r.limb, a.limb, single, m.limb, single);
    }
    static void div2(const Reg& a, const Reg& b, Reg& q) {
        velkor::divide(q.limb, nullptr, a.limb, twice, b.limb, single);
    }
    static void mod2(const Reg& a, const Reg& m, Reg& r) {
        velkor::divide(nullptr, r.limb, a.limb, twice, m.limb, single);
    }

    static void gcd(Reg& r, const Reg& a, const Reg& b) { velkor::gcd(r.limb, a.limb, b.limb, single); }
    /// r = lcm(a, b), of double width. a and b have no carry limb.
    static void lcm(Reg& r, const Reg& a, const Reg& b) {
        Reg product, divisor;
        mul(a, b, product);
        gcd(divisor, a, b);
        div2(product, divisor, r);
    }
    /// Fills the value limbs from the C library's rand(): for public choices alone.
    static void rand(Reg& x) {
        for (std::size_t i = 0; i < Reg::value; ++i) {
            Word limb = 0;
            for (int part = 0; part < 4; ++part)
                limb = limb << 16 | (Word(std::rand()) & 0xffff);
            x[i] = limb;
        }
    }

    /// Bytes and text: see bignum/encoding.h.
    static int save(const Reg& x, unsigned char* out, std::size_t& len, bool full) {
        return velkor::saveBytes(x.limb, single, (N + 7) / 8, out, len, full);
    }
    static void reverseBytes(Reg& x) { velkor::reverseBytes(x.limb, single); }
    template <class C>
    static bool toString(const Reg& x, C* out, std::size_t& len, std::size_t radix) {
        return velkor::toText(x.limb, single, out, len, radix);
    }

private:
    static constexpr std::size_t single = Reg::width, twice = 2 * Reg::value + 1;
};

/// The number types of fields and rings: TBigNum for curves, TLargeNum for RSA and secret sharing.
template <std::size_t N>
class TBigNum : public TNumber<N> {};
template <std::size_t N>
class VELKOR_API TLargeNum : public TNumber<N> {
public:
    static constexpr std::size_t threads = 1;
};

namespace velkor {

/// Numbers whose products are shared by up to so many threads, where that pays.
template <std::size_t N, std::size_t most>
class SharedNumber : public TNumber<N> {
public:
    using typename TNumber<N>::Reg;
    static constexpr std::size_t threads = most;

    static void mul(const Reg& a, const Reg& b, Reg& product) {
        velkor::mul(product.limb, a.limb, b.limb, Reg::value, threads);
        product[2 * Reg::value] = 0;
    }
    static void sqr(const Reg& a, Reg& product) { mul(a, a, product); }
};

} // namespace velkor

/// The same for two threads and for all that are to be had.
template <std::size_t N>
class TLargeNum2x : public velkor::SharedNumber<N, 2> {};
template <std::size_t N>
class TLargeNumMx : public velkor::SharedNumber<N, ~std::size_t(0)> {};

#define VELKOR_NUMBER(N) extern template class VELKOR_API TNumber<N>;
VELKOR_NUMBER_SIZES(VELKOR_NUMBER)
#undef VELKOR_NUMBER
