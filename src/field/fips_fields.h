#pragma once

#include "common/unroll.h"
#include "field/fips_primes.h"
#include "field/lazy_field.h"
#include "field/reduced_field.h"

/// The fields of the larger prime curves of FIPS 186, whose moduli are next to powers of two.
namespace velkor {

/// p = 2^224 - 2^96 + 1, f = 2^256: Montgomery's way without his multiplications. f divides t - m p for
/// m = t + 2^96 m - 2^224 m (mod f), which gives m limb by limb.
struct P224Reduction {
    static constexpr auto p = fipsPrime<224>;
    static constexpr std::array<Limb, 4> square = {0xffffffff00000001, 0xffffffff00000000, 0xfffffffe00000000,
                                                   0xffffffff};

    [[gnu::always_inline]] static void reduce(Limb* r, const Limb* t) {
        // w = 2^32 m stands at limb 1 with a plus and at limb 3 with a minus.
        Limb m[4], w[5], carry = 0, borrow = 0;
        m[0] = t[0];
        w[0] = m[0] << 32;
        m[1] = addCarry(t[1], w[0], carry);
        w[1] = m[1] << 32 | m[0] >> 32;
        m[2] = addCarry(t[2], w[1], carry);
        w[2] = m[2] << 32 | m[1] >> 32;
        m[3] = addCarry(t[3], w[2], carry);
        m[3] = subBorrow(m[3], w[0], borrow);
        w[3] = m[3] << 32 | m[2] >> 32;
        w[4] = m[3] >> 32;

        // The low half of t - m p is 0 and leaves its carry and its borrow to the high one.
        Limb high[4], back[4];
        high[0] = addCarry(t[4], w[3], carry);
        high[1] = addCarry(t[5], w[4], carry);
        high[2] = addCarry(t[6], 0, carry);
        high[3] = t[7] + carry;
#pragma GCC unroll 4
        for (std::size_t i = 0; i < 4; ++i)
            high[i] = subBorrow(high[i], w[i + 1], borrow);
#pragma GCC unroll 4
        for (std::size_t i = 0; i < 4; ++i) {
            back[i] = p[i] & maskOf(borrow);
            settle(back[i]);
        }
        add<4>(r, high, back);
    }
};
using FieldP224 = ReducedField<4, P224Reduction>;

/// p = 2^256 - 2^224 + 2^192 + 2^96 - 1, f = 2^256: the same way. As -1/p = 1 (mod 2^64), adding m p clears
/// the lowest limb m, and m p = (m 2^64 + m - m 2^32) 2^192 + m 2^96 - m.
struct P256Reduction {
    static constexpr auto p = fipsPrime<256>;
    static constexpr std::array<Limb, 4> square = {3, 0xfffffffbffffffff, ~Limb(1), 0x4fffffffd};

    [[gnu::always_inline]] static void reduce(Limb* r, Limb* t) {
        // The high half waits until the end, so that no carry runs on into it. A limb that is cleared makes
        // room for the one that m p adds on top.
        Limb low[4] = {t[0], t[1], t[2], t[3]};
#pragma GCC unroll 4
        for (std::size_t i = 0; i < 4; ++i) {
            Limb &m = low[i], rest = m;
            asm("subq %[left], %[rest]; sbbq %[right], %[m];"
                "addq %[left], %[t1]; adcq %[right], %[t2]; adcq %[rest], %[t3]; adcq $0, %[m]"
                : [m] "+&r"(m), [rest] "+&r"(rest), [t1] "+&r"(low[(i + 1) % 4]),
                  [t2] "+&r"(low[(i + 2) % 4]), [t3] "+&r"(low[(i + 3) % 4])
                : [left] "r"(m << 32), [right] "r"(m >> 32)
                : "cc");
        }
        const Limb top = add<4>(low, low, t + 4);
        reduceOnce<4>(r, low, top, p.data());
    }
};
using FieldP256 = ReducedField<4, P256Reduction>;

/// p = 2^384 - 2^128 - 2^96 + 2^32 - 1, f = 1: what lies above 2^384 folds in times 2^128 + 2^96 - 2^32 + 1.
struct P384Reduction {
    static constexpr auto p = fipsPrime<384>;
    static constexpr std::array<Limb, 6> square = {1};

    [[gnu::always_inline]] static void reduce(Limb* r, const Limb* t) {
        Limb once[9], twice[7];
        fold<9, 6>(once, t);
        fold<7, 3>(twice, once);
        reduceOnce<6>(r, twice, twice[6], p.data());
    }

private:
    /// r of n limbs = t folded, for a t of 6 + k limbs.
    template <std::size_t n, std::size_t k>
    [[gnu::always_inline]] static void fold(Limb* r, const Limb* t) {
        const Limb* const high = t + 6;
        Limb shifted[n] = {}; // high 2^32
#pragma GCC unroll 9
        for (std::size_t i = 0; i <= k; ++i) {
            shifted[i] = (i < k ? high[i] << 32 : 0) | (i > 0 ? high[i - 1] >> 32 : 0);
            settle(shifted[i]);
        }
        Limb carry = 0;
#pragma GCC unroll 9
        for (std::size_t i = 0; i < n; ++i)
            r[i] = addCarry(i < 6 ? t[i] : 0, i < k ? high[i] : 0, carry);
        carry = 0;
#pragma GCC unroll 9
        for (std::size_t i = 1; i < n; ++i)
            r[i] = addCarry(r[i], shifted[i - 1], carry);
        carry = 0;
#pragma GCC unroll 9
        for (std::size_t i = 2; i < n; ++i)
            r[i] = addCarry(r[i], i < k + 2 ? high[i - 2] : 0, carry);
        carry = 0;
#pragma GCC unroll 9
        for (std::size_t i = 0; i < n; ++i)
            r[i] = subBorrow(r[i], shifted[i], carry);
    }
};
using FieldP384 = ReducedField<6, P384Reduction>;

/// p = 2^521 - 1 in nine limbs of 58 bits, the top one of 57.
///
/// Limbs of products and differences are below 2^58 and a little. Operands of products may be sums of up to
/// fifteen of them, a subtrahend the sum of three.
class FieldP521 : public LazyField<FieldP521, 9, 58> {
public:
    static constexpr auto p = fipsPrime<521>;

    // Columns from the tenth on have 2^522 = 2 in them and come back at the bottom.
    [[gnu::noinline]] static void mul(Element& r, const Element& x, const Element& y) {
        Limb twice[9];
        unroll<9>([&](auto i) __attribute__((always_inline)) { twice[i] = 2 * x[i]; });
        collect(
            r, [&](auto k) __attribute__((always_inline)) {
                DoubleLimb column = 0;
                unroll<9>([&](auto i) __attribute__((always_inline)) {
                    column += i <= k ? wide(x[i], y[k - i]) : wide(twice[i], y[k + 9 - i]);
                });
                return column;
            });
    }
    [[gnu::noinline]] static void sqr(Element& r, const Element& x) {
        Limb times[3][9];
        unroll<9>([&](auto i) __attribute__((always_inline)) {
            times[0][i] = x[i];
            times[1][i] = 2 * x[i];
            times[2][i] = 4 * x[i];
        });
        collect(
            r, [&](auto k) __attribute__((always_inline)) {
                DoubleLimb column = 0;
                unroll<9>([&](auto i) __attribute__((always_inline)) {
                    constexpr std::size_t j = (k + 9 - i) % 9;
                    if constexpr (i <= j)
                        column += wide(times[(i < j) + (i + j > k)][i], x[j]);
                });
                return column;
            });
    }
    static void sub(Element& r, const Element& x, const Element& y) {
        Element t;
        LazyField::sub(t, x, y);
        cut(r, t);
    }
    /// r = a b - c d and r = a b - c^2.
    static void mulSub(Element& r, const Element& a, const Element& b, const Element& c, const Element& d) {
        Element t, u;
        mul(t, a, b);
        mul(u, c, d);
        sub(r, t, u);
    }
    static void mulSubSquare(Element& r, const Element& a, const Element& b, const Element& c) {
        Element t, u;
        mul(t, a, b);
        sqr(u, c);
        sub(r, t, u);
    }
    /// r = a / 2.
    static void half(Element& r, const Element& a) {
        const Limb odd = maskOf(a[0] & 1);
        Limb even[10] = {};
        unroll<9>([&](auto i)
                      __attribute__((always_inline)) { even[i] = a[i] + (odd & (i < 8 ? mask : topMask)); });
        unroll<9>([&](auto i)
                      __attribute__((always_inline)) { r[i] = (even[i] >> 1) + ((even[i + 1] & 1) << 57); });
    }
    static bool isZero(const Element& a) {
        // A quick look first: zero is a small multiple of p, and the lowest limb tells which.
        return declassify((-a[0] & mask) < 64) && LazyField::isZero(a);
    }

private:
    static constexpr Limb topMask = mask >> 1;

    template <class Columns>
    [[gnu::always_inline]] static void collect(Element& r, Columns column) {
        Carry carry;
        Limb t[9];
        unroll<8>([&](auto k) __attribute__((always_inline)) { t[k] = carry(column(k)); });
        const DoubleLimb top = carry.rest + column(std::integral_constant<std::size_t, 8>());
        carry.rest = top >> 57;
        r[0] = carry(t[0]);
        r[1] = t[1] + Limb(carry.rest);
        unroll<6>([&](auto i) __attribute__((always_inline)) { r[i + 2] = t[i + 2]; });
        r[8] = Limb(top) & topMask;
    }
    /// r = t with limbs cut to size.
    static void cut(Element& r, const Element& t) {
        const Limb over = t[8] >> 57;
        r[8] = (t[8] & topMask) + (t[7] >> 58);
        unroll<7>([&](auto i)
                      __attribute__((always_inline)) { r[7 - i] = (t[7 - i] & mask) + (t[6 - i] >> 58); });
        r[0] = (t[0] & mask) + over;
    }
};

} // namespace velkor
