/*
 * Computes Jacobi symbols, modular square roots and Lucas sequences on numbers given as limb
 * arrays, lowest limb first. The symbol is found on plain integers by shifts and subtractions. The
 * other two build a LongField for the modulus, bring their inputs into Montgomery form, run an
 * algorithm written for any such field, and convert the results back.
 */
#include "field/number_theory.h"

#include <algorithm>
#include <array>
#include <utility>

#include "bignum/modular.h"
#include "bignum/montgomery.h"
#include "field/square_root.h"

namespace velkor {
namespace {

/// GF(p) in Montgomery form for a p of up to room limbs.
template <std::size_t room>
class LongField {
public:
    using Element = std::array<Limb, room>;
    /// A number as long as p.
    struct Number : Element {
        // The array has room for more limbs than p uses; size() hides the array's own and reports
        // the limbs in use.
        std::size_t length;
        std::size_t size() const { return length; }
    };

    // p must be odd, or it has no inverse modulo 2^64. one_ comes last because load already needs
    // p_, square_ and k_.
    LongField(const Limb* p, std::size_t n) : k_(montgomeryFactor(p[0])) {
        std::copy_n(p, n, p_.begin());
        p_.length = n;
        montgomerySquare(square_.data(), p, n);
        const Limb plain[room] = {1};
        load(one_, plain);
    }

    const Number& modulus() const { return p_; }
    const Element& one() const { return one_; }
    // Limbs above the length of p are never set by the arithmetic and must not be looked at.
    bool isZero(const Element& a) const { return velkor::isZero(a.data(), p_.length); }

    // With R = 2^(64n), square_ is R^2 mod p, and a Montgomery product divides by R: x R^2 / R = x
    // R.
    void load(Element& r, const Limb* x) const {
        montgomeryMul(r.data(), x, square_.data(), p_.data(), k_, p_.length);
    }
    void store(Limb* x, const Element& a) const {
        // The reduction takes a number of double length and divides it by R, so the upper half has
        // to be zero.
        Limb t[2 * room] = {};
        std::copy_n(a.begin(), p_.length, t);
        montgomeryReduce(x, t, p_.data(), k_, p_.length);
    }
    void mul(Element& r, const Element& a, const Element& b) const {
        montgomeryMul(r.data(), a.data(), b.data(), p_.data(), k_, p_.length);
    }
    void sqr(Element& r, const Element& a) const {
        montgomerySqr(r.data(), a.data(), p_.data(), k_, p_.length);
    }
    void add(Element& r, const Element& a, const Element& b) const {
        addMod(r.data(), a.data(), b.data(), p_.data(), p_.length);
    }
    void sub(Element& r, const Element& a, const Element& b) const {
        subMod(r.data(), a.data(), b.data(), p_.data(), p_.length);
    }

private:
    Number p_;
    Element one_, square_;
    Limb k_;
};

} // namespace

// Returns 1, -1 or 0, and 2 if the denominator is even or less than the numerator. For (2/3),
// removing the factor 2 flips the sign as 3 % 8 = 3; the rest runs down to a = 0, b = 1 without
// another flip, giving -1.
int jacobiSymbol(const Limb* numerator, const Limb* denominator, std::size_t n) {
    if (denominator[0] % 2 == 0 || compare(numerator, denominator, n) > 0)
        return 2;
    Limb x[maxLimbs] = {}, y[maxLimbs] = {}, *a = x, *b = y;
    std::copy_n(numerator, n, a);
    std::copy_n(denominator, n, b);
    int symbol = 1;
    for (;;) {
        while (n > 1 && (a[n - 1] | b[n - 1]) == 0)
            --n;
        // b is now the greatest common divisor, and the symbol is 0 unless that is 1. Past this
        // point a is nonzero, so it has a lowest set bit to find.
        if (isZero(a, n))
            return b[0] == 1 && isZero(b + 1, n - 1) ? symbol : 0;
        const std::size_t twos = trailingZeros(a);
        shiftRight(a, a, twos, n);
        if (twos % 2 != 0 && (b[0] % 8 == 3 || b[0] % 8 == 5)) // (2/b) = -1
            symbol = -symbol;
        // Both are odd here, as reciprocity requires. Swapping keeps a >= b, so the subtraction
        // cannot go negative; it leaves a even, and the next pass shifts it down.
        if (compare(a, b, n) < 0) {
            std::swap(a, b);
            if (a[0] % 4 == 3 && b[0] % 4 == 3) // (a/b) = -(b/a)
                symbol = -symbol;
        }
        sub(a, a, b, n);
    }
}

namespace {

/// Fields of curves get their own room, so that their callers can do with little stack.
constexpr std::size_t curveLimbs = 12;

// Kept out of line so that the large instance does not add its arrays to the stack frame of the
// small one. r is untouched when there is no root.
template <std::size_t room>
[[gnu::noinline]] bool squareRootIn(Limb* r, const Limb* a, const Limb* p, std::size_t n) {
    const LongField<room> field(p, n);
    typename LongField<room>::Element square, root;
    field.load(square, a);
    if (!squareRoot(field, root, square))
        return false;
    field.store(r, root);
    return true;
}

} // namespace

bool squareRoot(Limb* r, const Limb* a, const Limb* p, std::size_t n) {
    return n <= curveLimbs ? squareRootIn<curveLimbs>(r, a, p, n) : squareRootIn<maxLimbs>(r, a, p, n);
}

// P and Q are converted, but k is an index and stays a plain integer. V and U are written only
// after the whole computation.
void lucas(Limb* V, Limb* U, const Limb* P, const Limb* Q, const Limb* k, std::size_t kLimbs, const Limb* p,
           std::size_t n) {
    const LongField<maxLimbs> field(p, n);
    LongField<maxLimbs>::Element parameter, product, u, v;
    field.load(parameter, P);
    field.load(product, Q);
    lucas(field, v, u, parameter, product, k, kLimbs);
    field.store(V, v);
    field.store(U, u);
}

} // namespace velkor
