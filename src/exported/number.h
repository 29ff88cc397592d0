#pragma once

#include <velkor/export.h>

#include "bignum/division.h"
#include "bignum/encoding.h"
#include "bignum/inverse.h"
#include "bignum/register.h"
#include "bignum/sizes.h"
#include "exported/modular.h"

/// The operations on registers of N bits, for curves. They work on the single width, carry limb included, or
/// where the name ends in 2 on the double width, and wrap there; limbs above keep their contents. Any
/// argument may be any other.
template <std::size_t N>
class TBigNum {
public:
    using Reg = TBigReg<N>;
    using Word = unsigned long;

    static void add(Reg& r, const Reg& a, const Reg& b) { velkor::add(r.limb, a.limb, b.limb, r.width); }
    static void selfAdd(Reg& x, const Reg& a) { velkor::add(x.limb, x.limb, a.limb, x.width); }
    static void selfSub(Reg& x, const Reg& a) { velkor::sub(x.limb, x.limb, a.limb, x.width); }
    static void selfAddSmall(Reg& x, Word w) { velkor::addWord(x.limb, x.limb, w, x.width); }
    static void selfSubSmall(Reg& x, Word w) { velkor::subWord(x.limb, x.limb, w, x.width); }
    /// -1, 0 or 1 as a is below, equal to or above b. Variable time.
    static int cmp(const Reg& a, const Reg& b) { return velkor::compare(a.limb, b.limb, a.width); }

    static void shl(Reg& r, const Reg& a) { velkor::shiftLeft(r.limb, a.limb, 1, a.width); }
    static void shl2(Reg& r, const Reg& a) { velkor::shiftLeft(r.limb, a.limb, 1, a.doubleWidth); }
    static void shr(Reg& r, const Reg& a) { velkor::shiftRight(r.limb, a.limb, 1, a.width); }
    static void shr2(Reg& r, const Reg& a) { velkor::shiftRight(r.limb, a.limb, 1, a.doubleWidth); }
    static void shr(Reg& r, Word n, const Reg& a) { velkor::shiftRight(r.limb, a.limb, n, a.width); }
    static void shr2(Reg& r, Word n, const Reg& a) { velkor::shiftRight(r.limb, a.limb, n, a.doubleWidth); }

    /// The remainder of the division by m; 0 where m is.
    static void mod(const Reg& a, const Reg& m, Reg& r) {
        velkor::divide(nullptr, r.limb, a.limb, a.width, m.limb, m.width);
    }
    static void mod2(const Reg& a, const Reg& m, Reg& r) {
        velkor::divide(nullptr, r.limb, a.limb, a.doubleWidth, m.limb, m.width);
    }

    /// Bytes: see bignum/encoding.h.
    static int save(const Reg& x, unsigned char* out, std::size_t& len, bool full) {
        return velkor::saveBytes(x.limb, x.width, (N + 7) / 8, out, len, full);
    }
};

/// The same for RSA and secret sharing.
template <std::size_t N>
class TLargeNum {
public:
    using Reg = TBigReg<N>;
    using Word = unsigned long;
    enum : std::size_t { threads = 1 }; ///< that share a product

    static void shl(Reg& r, Word n, const Reg& a) { velkor::shiftLeft(r.limb, a.limb, n, a.width); }
    static void shl2(Reg& r, Word n, const Reg& a) { velkor::shiftLeft(r.limb, a.limb, n, a.doubleWidth); }
    static void shr(Reg& r, Word n, const Reg& a) { TBigNum<N>::shr(r, n, a); }
    static void shr2(Reg& r, Word n, const Reg& a) { TBigNum<N>::shr2(r, n, a); }
    /// Index of the top set bit, -1 for zero. Variable time.
    static int MSB(const Reg& a) { return int(velkor::bitLength(a.limb, a.width)) - 1; }
    static int MSB2(const Reg& a) { return int(velkor::bitLength(a.limb, a.doubleWidth)) - 1; }

    /// Quotient and remainder; both are 0 where the divisor is. div2 gives the quotient of a double-width
    /// number, mod2 its remainder.
    static void div(const Reg& a, const Reg& b, Reg& q, Reg& r) {
        velkor::divide(q.limb, &q == &r ? nullptr : r.limb, a.limb, a.width, b.limb, b.width);
    }
    static void mod(const Reg& a, const Reg& m, Reg& r) { TBigNum<N>::mod(a, m, r); }
    static void div2(const Reg& a, const Reg& b, Reg& q) {
        velkor::divide(q.limb, nullptr, a.limb, a.doubleWidth, b.limb, b.width);
    }
    static void mod2(const Reg& a, const Reg& m, Reg& r) { TBigNum<N>::mod2(a, m, r); }

    static void gcd(Reg& r, const Reg& a, const Reg& b) { velkor::gcd(r.limb, a.limb, b.limb, a.width); }
    /// r = lcm(a, b), of double width. a and b have no carry limb.
    static void lcm(Reg& r, const Reg& a, const Reg& b) {
        Reg product, divisor;
        velkor::mul(product.limb, a.limb, b.limb, Reg::value);
        product[2 * Reg::value] = 0;
        gcd(divisor, a, b);
        div2(product, divisor, r);
    }
    /// Fills the value limbs from the C library's rand(): for public choices alone.
    static void rand(Reg& x) { velkor::publicLimbs(x.limb, Reg::value); }

    /// Bytes and text: see bignum/encoding.h.
    static int save(const Reg& x, unsigned char* out, std::size_t& len, bool full) {
        return TBigNum<N>::save(x, out, len, full);
    }
    static void reverseBytes(Reg& x) { velkor::reverseBytes(x.limb, x.width); }
    template <class C>
    static bool toString(const Reg& x, C* out, std::size_t& len, std::size_t radix) {
        return velkor::toText(x.limb, x.width, out, len, radix);
    }
};

/// These stand for numbers whose products are shared by two threads, and by all that are to be had, where
/// that pays.
template <std::size_t N>
struct VELKOR_API TLargeNum2x {
    enum : std::size_t { threads = 2 };
};
template <std::size_t N>
struct VELKOR_API TLargeNumMx {
    enum : std::size_t { threads = ~std::size_t(0) };
};

#define VELKOR_FIELD_NUMBER(N) extern template class VELKOR_API TBigNum<N>;
#define VELKOR_LARGE_NUMBER(N) extern template class VELKOR_API TLargeNum<N>;
VELKOR_PRIME_FIELD_SIZES(VELKOR_FIELD_NUMBER)
VELKOR_LARGE_NUMBER_SIZES(VELKOR_LARGE_NUMBER)
#undef VELKOR_FIELD_NUMBER
#undef VELKOR_LARGE_NUMBER
