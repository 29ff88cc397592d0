/*
 * Compares the fast multiplication, division, reduction, power and inversion routines on limb
 * arrays with slow or independent ways to the same result. Inputs come from Hostile, which repeats
 * its sequence, so a failure can be reproduced. Products are checked against the schoolbook
 * product here; divide is checked by multiplying back, and then serves through remainder as the
 * reference for the modular routines. Numbers are stored with the lowest limb first.
 */
#include <gtest/gtest.h>

#include <omp.h>

#include "bignum/barrett.h"
#include "bignum/division.h"
#include "bignum/fixed.h"
#include "bignum/inverse.h"
#include "bignum/montgomery.h"
#include "hostile.h"

using namespace velkor;

namespace {

/// Sizes on both sides of every change of method.
const std::size_t lengths[] = {1, 2, 3, 4, 7, 8, 9, 16, 23, 24, 25, 33, 40, 41, 48, 65, 129, 256, 257};

/// a * b from single products, the definition.
Limbs product(const Limbs& a, const Limbs& b) {
    Limbs r(a.size() + b.size());
    for (std::size_t i = 0; i < a.size(); ++i) {
        DoubleLimb t = 0;
        for (std::size_t j = 0; j < b.size(); ++j) {
            // The sum can't overflow two limbs: with B = 2^64 its largest value is (B - 1)^2 + 2(B
            // - 1) = B^2 - 1.
            t += DoubleLimb(a[i]) * b[j] + r[i + j];
            r[i + j] = Limb(t);
            t >>= limbBits;
        }
        // No earlier row has reached this limb, so the carry is stored, not added.
        r[i + b.size()] = Limb(t);
    }
    return r;
}

// m must not be zero, since the result of divide is not looked at.
Limbs remainder(const Limbs& a, const Limbs& m) {
    Limbs r(m.size());
    divide(nullptr, r.data(), a.data(), a.size(), m.data(), m.size());
    return r;
}

// Checks the forms with the size fixed at compile time: products against the definition,
// Montgomery reduction against the general montgomeryMul of the same size.
template <std::size_t n>
void checkFixed(Hostile& hostile) {
    for (int i = 0; i < 300; ++i) {
        const Limbs a = hostile(n), b = hostile(n);
        Limbs r(2 * n), s(2 * n);
        mul<n>(r.data(), a.data(), b.data());
        sqr<n>(s.data(), a.data());
        ASSERT_EQ(r, product(a, b)) << n;
        ASSERT_EQ(s, product(a, a)) << n;
        Limbs m = hostile(n);
        // Montgomery reduction needs an odd modulus, as its factor is an inverse modulo a power of
        // two. The operands are then reduced below m, so that both ways must end in the same
        // representative.
        m[0] |= 1;
        const Limbs x = remainder(a, m), y = remainder(b, m);
        Limbs fixed(n), any(n);
        mul<n>(r.data(), x.data(), y.data());
        montgomeryReduce<n>(fixed.data(), r.data(), m.data(), montgomeryFactor(m[0]));
        montgomeryMul(any.data(), x.data(), y.data(), m.data(), montgomeryFactor(m[0]), n);
        ASSERT_EQ(fixed, any) << n;
    }
}

} // namespace

TEST(Limbs, TeamsComputeTheSame) {
    Hostile hostile;
    const int most = omp_get_max_threads();
    for (const std::size_t n : {64, 240, 241, 256})
        for (const std::size_t threads : {1, 2, 3, 8})
            for (int i = 0; i < 10; ++i) {
                // The first round allows a single thread however many the call asks for; the
                // following rounds restore the maximum, which also leaves it in place for later
                // tests.
                omp_set_num_threads(i == 0 ? 1 : most); // fewer than wanted
                const Limbs a = hostile(n), b = hostile(n), x = hostile(2 * n);
                Limbs r(2 * n), s(2 * n), rest(n), mu(n + 2), m = hostile(n);
                mul(r.data(), a.data(), b.data(), n, threads);
                mul(s.data(), a.data(), a.data(), n, threads);
                ASSERT_EQ(r, product(a, b)) << n;
                ASSERT_EQ(s, product(a, a)) << n;
                // Keeps the top limb from being zero, so that m really has n limbs.
                m[n - 1] |= 1;
                barrettConstant(mu.data(), m.data(), n);
                barrettReduce(rest.data(), x.data(), 2 * n, m.data(), mu.data(), n, threads);
                ASSERT_EQ(rest, remainder(x, m)) << n;
            }
}

TEST(Limbs, ProductsAndQuotients) {
    Hostile hostile;
    for (std::size_t n : lengths)
        for (int i = 0; i < 60; ++i) {
            const Limbs a = hostile(n), b = hostile(n);
            Limbs r(2 * n), s(2 * n);
            mul(r.data(), a.data(), b.data(), n);
            sqr(s.data(), a.data(), n);
            ASSERT_EQ(r, product(a, b)) << n;
            ASSERT_EQ(s, product(a, a)) << n;

            // Every dividend is q b + c with c < b.
            const std::size_t na = 1 + hostile.below(2 * n);
            const Limbs dividend = hostile(na);
            Limbs q(na), c(n);
            const bool divided = divide(q.data(), c.data(), dividend.data(), na, b.data(), n);
            // Hostile can return zero, and a zero divisor must be refused; nothing further holds
            // for q and c then.
            ASSERT_EQ(divided, isZero(b.data(), n) == 0);
            if (!divided)
                continue;
            ASSERT_EQ(compare(c.data(), b.data(), n), -1) << n;
            // The product has na + n limbs, so the remainder and the dividend are widened with
            // zeros to that length before adding and comparing. Wrong high limbs in the quotient
            // show up this way too.
            Limbs back = product(q, b), rest = c;
            rest.resize(back.size());
            add(back.data(), back.data(), rest.data(), back.size());
            Limbs expected = dividend;
            expected.resize(back.size());
            ASSERT_EQ(back, expected) << n;
        }
}

TEST(Limbs, UnrolledForms) {
    Hostile hostile;
    checkFixed<3>(hostile);
    checkFixed<4>(hostile);
    checkFixed<5>(hostile);
    checkFixed<6>(hostile);
    checkFixed<7>(hostile);
    checkFixed<8>(hostile);
    checkFixed<9>(hostile);
    checkFixed<12>(hostile);
}

TEST(Limbs, PowersAndInverses) {
    Hostile hostile;
    for (std::size_t n : lengths) {
        Limbs m = hostile(n);
        m[0] |= 1;
        // Modulo 1 every residue is 0, and the checks against one below would fail, so 1 becomes
        // 3.
        if (bitLength(m.data(), n) == 1)
            m[0] = 3;
        const Limbs a = remainder(hostile(n), m);
        Limbs r(n), one(n), x(n);
        one[0] = 1;
        // a^(x + y) = a^x a^y, with an exponent of one limb (one method) and longer ones (another).
        const Limbs e = {Limb(hostile.below(1000)) + 1}, f = {~Limb(0) - e[0] + 1, 5}, sum = {0, 6};
        Limbs ae(n), af(n), asum(n);
        power(ae.data(), a.data(), e.data(), 1, m.data(), n);
        power(af.data(), a.data(), f.data(), 2, m.data(), n);
        power(asum.data(), a.data(), sum.data(), 2, m.data(), n);
        EXPECT_EQ(remainder(product(ae, af), m), asum) << n;
        power(r.data(), a.data(), one.data(), 1, m.data(), n);
        EXPECT_EQ(r, a);

        if (inverse(x.data(), a.data(), m.data(), n)) {
            EXPECT_EQ(remainder(product(a, x), m), one) << n;
            EXPECT_EQ(compare(x.data(), m.data(), n), -1);
        } else {
            // Without an inverse the output is zero, not left as it was.
            EXPECT_TRUE(isZero(x.data(), n));
        }
    }
}

TEST(Limbs, EveryInverseOfSmallModuli) {
    for (Limb m = 3; m < 200; m += 2)
        for (Limb a = 0; a < m; ++a) {
            Limb x, g = m;
            // Euclid's algorithm leaves gcd(a, m) in g. For a = 0 the loop does not run and g
            // stays m, so no inverse is expected.
            for (Limb b = a; b != 0;) {
                const Limb next = g % b;
                g = b;
                b = next;
            }
            ASSERT_EQ(inverse(&x, &a, &m, 1), g == 1) << a << " mod " << m;
            // The comparison stands for 1 or 0: for 2 mod 9 the inverse 5 gives 10 % 9 = 1, while
            // for 6 mod 9 the product must be 0.
            ASSERT_EQ(a * x % m, g == 1) << a << " mod " << m;
        }
}
