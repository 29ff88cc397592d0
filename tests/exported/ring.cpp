/*
 * Checks modular arithmetic in two ways. Small moduli and products near a large modulus are
 * compared with results worked out in plain 64-bit integers, with small and value carrying single
 * words into and out of the registers. For larger sizes, results strings together what one pairing
 * of number type and reducer makes of drawn numbers, and expectSameOnThreads compares the strings,
 * so threaded types are held to the plain ones and not to known values.
 */
#include <gtest/gtest.h>

#include <numeric>

#include "exported/number_theory.h"
#include "exported/ring.h"
#include "generator.h"
#include "hostile.h"
#include "registers.h"

using namespace velkor;

namespace {

template <std::size_t N>
using RingOf = TIntMontRingPre<N, TBigReg<N>, TLargeNum<N>, TBarrettReducer<N, TLargeNum<N>>>;
using Ring512 = RingOf<512>;
using Reg = TBigReg<512>;

Reg small(unsigned long w) {
    Reg r{};
    r[0] = w;
    return r;
}

// The upper limbs must be zero, or a result that spilled past 64 bits would pass by its lowest
// limb alone.
unsigned long value(const Reg& r) {
    EXPECT_TRUE(isZero(r.limb + 1, Reg::value));
    return r[0];
}

} // namespace

TEST(ExportedRing, SmallModuliAsByHand) {
    for (unsigned long n : {2, 3, 10, 97, 1000, 65536}) {
        Ring512 object(small(n), small(5));
        IRing<512, TLargeNum<512>>& ring = object;
        EXPECT_EQ(ring.getModuleBitSize(), 64 - __builtin_clzl(n));
        for (unsigned long a = 0; a < std::min(n, 40ul); ++a) {
            const unsigned long b = (7 * a + 3) % n;
            Reg r = small(0);
            ring.modMul(small(a), small(b), r);
            EXPECT_EQ(value(r), a * b % n);
            ring.modAdd(small(a), small(b), r);
            EXPECT_EQ(value(r), (a + b) % n);
            // Adding n first keeps the expected difference from going below zero: for n = 10 and a
            // = 2, b is 7 and the result 5.
            ring.modSub(small(a), small(b), r);
            EXPECT_EQ(value(r), (a + n - b) % n);
            // A shift of 700 is wider than the 512-bit register, so it can't be one move of the
            // bits with one reduction after it.
            ring.modShl(small(a), 700, r);
            unsigned long shifted = a;
            for (int i = 0; i < 700; ++i)
                shifted = 2 * shifted % n;
            EXPECT_EQ(value(r), shifted);
            ring.modNeg(small(a), r);
            EXPECT_EQ(value(r), n - a) << "n itself for 0";
            ring.modPow(small(a), r);
            EXPECT_EQ(value(r), a * a % n * a % n * a % n * a % n);
            ring.modPow(small(a), 0, r);
            EXPECT_EQ(value(r), 1);

            // The preset value shows that modInverse doesn't write to r when a shares a factor
            // with n.
            r = small(12345);
            ring.modInverse(small(a), r);
            if (a == 0 || std::gcd(a, n) != 1)
                EXPECT_EQ(value(r), 12345) << "left alone";
            else
                EXPECT_EQ(value(r) * a % n, 1 % n);
        }
    }
}

// The modulus with half its bits ones is where a reduction that keeps too few limbs goes wrong.
TEST(ExportedRing, ProductsNearTheModulus) {
    // n is 2^512 - 2^256 + 1. With x = n - a and y = n - 3a the product is 3 * a * a modulo n, at
    // most 3 * 49 * 49 = 7203, so one limb holds it.
    Reg n{};
    for (std::size_t i = 4; i < 8; ++i)
        n[i] = ~0ul;
    n[0] = 1;
    Ring512 ring(n);
    for (unsigned long a = 1; a < 50; ++a) {
        Reg x = n, y = n, r{};
        TBigNum<512>::selfSubSmall(x, a);
        TBigNum<512>::selfSubSmall(y, 3 * a);
        ring.modMul(x, y, r);
        EXPECT_EQ(value(r), 3 * a * a);
    }
}

TEST(ExportedRing, RandomElements) {
    TestGenerator rng;
    Ring512 ring(small(1000));
    Reg r = small(5);
    ring.rand(&rng, r);
    EXPECT_LT(value(r), 1000);
    rng.failure = ErrNotInitialised;
    ring.rand(&rng, r);
    EXPECT_EQ(value(r), 0);
}

TEST(ExportedRing, Recoding) {
    using Theory = TNumberTheory<512, TLargeNum<512>>;
    unsigned char digits[600];
    unsigned long count = 0;
    // 501 is 2^9 - 11, so it takes ten digits, with -11 at the bottom and 1 at the top.
    Theory::bin2wNAF(6, small(501), digits, count);
    ASSERT_EQ(count, 10);
    EXPECT_EQ(static_cast<signed char>(digits[0]), -11);
    EXPECT_EQ(digits[9], 1);
    for (unsigned long w = 2; w <= 8; ++w)
        for (unsigned long k : {1ul, 129ul, 0xfedcba987654321ul}) {
            Theory::bin2wNAF(w, small(k), digits, count);
            unsigned long sum = 0;
            // Goes from the top digit down, doubling each time. Negative digits wrap modulo 2^64
            // when made unsigned, and the sum wraps back to k.
            for (unsigned long i = count; i-- > 0;)
                sum = 2 * sum + static_cast<unsigned long>(long(static_cast<signed char>(digits[i])));
            EXPECT_EQ(sum, k);
        }
}

namespace {

/// What a number type and a ring over it make of some numbers.
template <std::size_t N, template <std::size_t> class Num, template <std::size_t, class> class Reducer>
std::string results() {
    using R = TBigReg<N>;
    // The seed depends on N alone, so each pairing of types draws the same numbers; otherwise the
    // strings could not be compared.
    Hostile hostile(N);
    const auto draw = [&](std::size_t limbs) {
        const Limbs drawn = hostile(limbs);
        R r{};
        std::copy(drawn.begin(), drawn.end(), r.limb);
        return r;
    };
    std::string all;
    for (int i = 0; i < 4; ++i) {
        const R a = draw(R::value), b = draw(R::value), x = draw(2 * R::value), e = draw(1);
        R n = draw(R::value), r{};
        // A drawn modulus may be a lone bit or have empty limbs at the top. This makes it odd and
        // gives it the full number of limbs.
        n[R::value - 1] |= 1;
        n[0] |= 1;
        TIntMontRingPre<N, R, Num<N>, Reducer<N, Num<N>>> ring(n, e);
        const auto add = [&] { all += hex(r) + ' '; };
        mul(r.limb, a.limb, b.limb, R::value, Num<N>::threads);
        add();
        ring.modReduce(r, r);
        add();
        ring.modReduce(x, r);
        add();
        ring.modMul(a, b, r);
        add();
        ring.modSqr(a, r);
        add();
        ring.modPow(a, r);
        add();
        ring.modInverse(a, r);
        add();
    }
    return all;
}

template <std::size_t N>
void expectSameOnThreads() {
    SCOPED_TRACE(N);
    const std::string alone = results<N, TLargeNum, TBarrettReducer>();
    // The extra parentheses keep the commas between template arguments from splitting the macro's
    // arguments.
    EXPECT_EQ(alone, (results<N, TLargeNum2x, TBarrettReducer2x>()));
    EXPECT_EQ(alone, (results<N, TLargeNumMx, TBarrettReducerMx>()));
}

} // namespace

TEST(ExportedRing, ThreadsMakeNoDifference) {
#define CHECK(N) expectSameOnThreads<N>();
    VELKOR_RSA_SIZES(CHECK)
#undef CHECK
    // Programs may pair the types as they like.
    EXPECT_EQ((results<16384, TLargeNum, TBarrettReducer>()),
              (results<16384, TLargeNum2x, TBarrettReducerMx>()));
}
