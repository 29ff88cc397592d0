#include "bignum/inverse.h"

#include <algorithm>

#include "bignum/division.h"
#include "bignum/montgomery.h"
#include "common/memory.h"
#include "common/stack.h"

// Bernstein and Yang, "Fast constant-time gcd computation and modular inversion" (2019): a fixed number of
// division steps takes (f, g) = (m, a) to (+-1, 0). Steps are done in batches of 60 on the lowest limbs
// alone, as a matrix that is then applied to the whole numbers: f and g, and d and e with f = d a, g = e a
// (mod m), which start as 0 and 1.
namespace velkor {
namespace {

// Signed numbers of digits of 60 bits, so that dividing by 2^60 drops a digit; the top digit carries the
// sign.
using Digit = long;
__extension__ using DoubleDigit = __int128;
constexpr int digitBits = 60;
constexpr Digit digitMask = (Digit(1) << digitBits) - 1;

Limb lowest(const Digit* a) { return Limb(a[0] | a[1] << digitBits); }

/// All ones for a negative number, else zero.
Digit signOf(const Digit* a, std::size_t digits) { return opaque(a[digits - 1] >> 63); }

void load(Digit* r, std::size_t digits, const Limb* a, std::size_t n) {
    for (std::size_t i = 0; i < digits; ++i) {
        const std::size_t limb = i * digitBits / limbBits, shift = i * digitBits % limbBits;
        Limb digit = limb < n ? a[limb] >> shift : 0;
        if (shift > limbBits - digitBits && limb + 1 < n)
            digit |= a[limb + 1] << (limbBits - shift);
        r[i] = Digit(digit) & digitMask;
    }
}

void store(Limb* r, std::size_t n, const Digit* a, std::size_t digits) {
    for (std::size_t i = 0; i < n; ++i) {
        const std::size_t digit = i * limbBits / digitBits, shift = i * limbBits % digitBits;
        r[i] = Limb(a[digit]) >> shift;
        if (digit + 1 < digits)
            r[i] |= Limb(a[digit + 1]) << (digitBits - shift);
        if (shift > 2 * digitBits - limbBits && digit + 2 < digits)
            r[i] |= Limb(a[digit + 2]) << (2 * digitBits - shift);
    }
}

/// 2^60 times the effect of 60 steps: f becomes (u f + v g) / 2^60 and g becomes (q f + r g) / 2^60.
struct Steps {
    Digit u, v, q, r;
};

/// Does 30 steps on the lowest bits of f and g. With the paper's delta, order = -delta - 1/2, and delta
/// starts at 1/2, which takes fewer steps than starting at 1.
Steps halfBatch(Digit& order, Limb& f, Limb& g) {
    // Each row of the matrix is one word, u + 2^32 v: no entry goes beyond 2^30.
    Limb upper = 1, lower = Limb(1) << 32;
    for (int i = 0; i < digitBits / 2; ++i) {
        const Limb odd = maskOf(g & 1), ahead = opaque(Limb(order >> 63)), swap = odd & ahead;
        const Limb oldG = g, oldLower = lower;
        g += ((f ^ ahead) - ahead) & odd;
        lower += ((upper ^ ahead) - ahead) & odd;
        f ^= (f ^ oldG) & swap;
        upper ^= (upper ^ oldLower) & swap;
        order = (order ^ Digit(swap)) - 1;
        g >>= 1;
        upper <<= 1;
    }
    const Digit u = int(upper), q = int(lower);
    return {u, Digit(upper - Limb(u)) >> 32, q, Digit(lower - Limb(q)) >> 32};
}

Steps batch(Digit& order, Limb f, Limb g) {
    const Steps a = halfBatch(order, f, g), b = halfBatch(order, f, g);
    return {b.u * a.u + b.v * a.q, b.u * a.v + b.v * a.r, b.q * a.u + b.r * a.q, b.q * a.v + b.r * a.r};
}

void apply(const Steps& t, Digit* f, Digit* g, std::size_t digits) {
    DoubleDigit x = 0, y = 0;
    for (std::size_t i = 0; i < digits; ++i) {
        x += DoubleDigit(t.u) * f[i] + DoubleDigit(t.v) * g[i];
        y += DoubleDigit(t.q) * f[i] + DoubleDigit(t.r) * g[i];
        if (i > 0) {
            f[i - 1] = Digit(x) & digitMask;
            g[i - 1] = Digit(y) & digitMask;
        }
        x >>= digitBits;
        y >>= digitBits;
    }
    f[digits - 1] = Digit(x);
    g[digits - 1] = Digit(y);
}

/// The same for d and e, modulo m: a multiple of m clears the lowest digit. k = -1/m mod 2^64.
/// Both stay between -2m and m.
void apply(const Steps& t, Digit* d, Digit* e, const Digit* m, Limb k, std::size_t digits) {
    const Digit dNegative = signOf(d, digits), eNegative = signOf(e, digits);
    DoubleDigit x = DoubleDigit(t.u) * d[0] + DoubleDigit(t.v) * e[0];
    DoubleDigit y = DoubleDigit(t.q) * d[0] + DoubleDigit(t.r) * e[0];
    // Negative values first go up by m, which bounds the sum by 2^60 m either way; then some multiple from
    // -(2^60 - 1) to 0 makes it divisible.
    Digit i = (t.u & dNegative) + (t.v & eNegative);
    Digit j = (t.q & dNegative) + (t.r & eNegative);
    i -= Digit(Limb(i) - Limb(x) * k) & digitMask;
    j -= Digit(Limb(j) - Limb(y) * k) & digitMask;
    x += DoubleDigit(m[0]) * i;
    y += DoubleDigit(m[0]) * j;
    for (std::size_t l = 1; l < digits; ++l) {
        x = (x >> digitBits) + DoubleDigit(t.u) * d[l] + DoubleDigit(t.v) * e[l] + DoubleDigit(m[l]) * i;
        y = (y >> digitBits) + DoubleDigit(t.q) * d[l] + DoubleDigit(t.r) * e[l] + DoubleDigit(m[l]) * j;
        d[l - 1] = Digit(x) & digitMask;
        e[l - 1] = Digit(y) & digitMask;
    }
    d[digits - 1] = Digit(x >> digitBits);
    e[digits - 1] = Digit(y >> digitBits);
}

/// Takes an odd f of the given length and g < f to +-gcd and 0; also sees each batch before it is applied.
template <class Also>
void divideSteps(Digit* f, Digit* g, std::size_t bits, std::size_t digits, Also also) {
    // A bound for all pairs of this length, from the convex hull of what they can become in so many steps.
    const std::size_t steps = (45907 * bits + 30179) / 19929;
    Digit order = -1;
    for (std::size_t done = 0; done < steps; done += digitBits) {
        const Steps t = batch(order, lowest(f), lowest(g));
        also(t);
        apply(t, f, g, digits);
    }
}

/// a = +-(a + m), as the masks say.
void adjust(Digit* a, const Digit* m, Digit plus, Digit negate, std::size_t digits) {
    Digit carry = 0;
    for (std::size_t i = 0; i < digits; ++i) {
        carry += ((a[i] + (m[i] & plus)) ^ negate) - negate;
        a[i] = i + 1 < digits ? carry & digitMask : carry;
        carry >>= digitBits;
    }
}

std::size_t digitsFor(std::size_t n) { return n * limbBits / digitBits + 1; }

} // namespace

bool inverse(Limb* r, const Limb* a, const Limb* m, std::size_t n) {
    const std::size_t digits = digitsFor(n);
    Digit modulus[digits], f[digits], g[digits], d[digits], e[digits];
    markStack();
    std::fill_n(d, digits, 0);
    std::fill_n(e, digits, 0);
    e[0] = 1;
    load(modulus, digits, m, n);
    load(f, digits, m, n);
    load(g, digits, a, n);
    const Limb k = montgomeryFactor(m[0]);
    divideSteps(f, g, bitLength(m, n), digits, [&](const Steps& t) { apply(t, d, e, modulus, k, digits); });

    // f = +-gcd = d a, and d lies between -2m and m.
    const Digit negative = signOf(f, digits);
    adjust(d, modulus, signOf(d, digits), negative, digits);
    adjust(d, modulus, signOf(d, digits), 0, digits);
    adjust(f, modulus, 0, negative, digits);
    Digit other = f[0] ^ 1;
    for (std::size_t i = 1; i < digits; ++i)
        other |= f[i];
    const Limb coprime = maskOf(other == 0);
    store(r, n, d, digits);
    for (Digit* secret : {modulus, f, g, d, e})
        wipe(secret, sizeof d);
    for (std::size_t i = 0; i < n; ++i)
        r[i] &= coprime;
    return declassify(coprime != 0);
}

bool inverseAny(Limb* r, const Limb* a, const Limb* m, std::size_t n) {
    if (m[0] % 2 == 1)
        return inverse(r, a, m, n);
    if (a[0] % 2 == 0)
        return false;
    if (bitLength(a, n) == 1) {
        std::copy_n(a, n, r);
        return true;
    }
    // With m t = 1 (mod a), m (a - t) + 1 is a multiple of a, and the quotient is what a takes to 1.
    Limb t[n], product[2 * n];
    divide(nullptr, t, m, n, a, n);
    const bool coprime = inverse(t, t, a, n);
    if (coprime) {
        sub(t, a, t, n);
        mul(product, m, t, n);
        addWord(product, product, 1, 2 * n);
        divide(product, nullptr, product, 2 * n, a, n);
        std::copy_n(product, n, r);
    }
    wipe(t, sizeof t);
    wipe(product, sizeof product);
    return coprime;
}

void gcd(Limb* r, const Limb* a, const Limb* b, std::size_t n) {
    if (isZero(a, n) || isZero(b, n)) {
        for (std::size_t i = 0; i < n; ++i)
            r[i] = a[i] | b[i];
        return;
    }
    // Without the powers of 2 in a, and with the other number reduced by what is left, the steps apply.
    const std::size_t twosOfA = trailingZeros(a), twos = std::min(twosOfA, trailingZeros(b));
    Limb odd[n], rest[n];
    shiftRight(odd, a, twosOfA, n);
    divide(nullptr, rest, b, n, odd, n);
    const std::size_t digits = digitsFor(n);
    Digit f[digits], g[digits];
    markStack();
    load(f, digits, odd, n);
    load(g, digits, rest, n);
    divideSteps(f, g, bitLength(odd, n), digits, [](const Steps&) {});
    adjust(f, f, 0, signOf(f, digits), digits);
    store(r, n, f, digits);
    shiftLeft(r, r, twos, n);
    wipe(odd, sizeof odd);
    wipe(rest, sizeof rest);
    wipe(f, sizeof f);
    wipe(g, sizeof g);
}

} // namespace velkor
