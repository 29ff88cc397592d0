/*
 * Computes modulo m on numbers held as limb arrays, lowest limb first, by widening or reducing the
 * operands and handing them to the bignum and field routines. Nothing is kept between calls:
 * scratch lives in stack arrays of n limbs, and the caller supplies modulus, constants and output.
 * The random functions fill limbs first and then cut the number below m.
 */
#include "exported/modular.h"

#include <algorithm>

#include "bignum/barrett.h"
#include "bignum/division.h"
#include "bignum/inverse.h"
#include "bignum/modular.h"
#include "bignum/montgomery.h"
#include "bignum/random.h"
#include "common/memory.h"
#include "field/number_theory.h"

namespace velkor {

void reduceMod(Limb* r, const Limb* x, const Limb* m, const Limb* mu, std::size_t n, std::size_t threads) {
    // k counts the limbs that m really uses, which may be fewer than n - 1. The limbs of r above
    // them are cleared at the end, so that r is valid over its whole width.
    const std::size_t k = limbsFor(bitLength(m, n));
    barrettReduce(r, x, 2 * n - 2, m, mu, k, threads);
    std::fill(r + k, r + n, 0);
}

void addWordMod(Limb* r, const Limb* a, Limb w, const Limb* m, std::size_t n) {
    Limb b[n];
    memset(b, 0, sizeof b);
    b[0] = w;
    addMod(r, a, b, m, n);
}

void subWordMod(Limb* r, const Limb* a, Limb w, const Limb* m, std::size_t n) {
    Limb b[n];
    memset(b, 0, sizeof b);
    b[0] = w;
    subMod(r, a, b, m, n);
}

void negMod(Limb* r, const Limb* a, const Limb* m, std::size_t n) {
    // With m = 7 and a = 3 this gives 0 - 3 + 7 = 4, while a = 0 stays 0 and does not become m.
    Limb zero[n];
    memset(zero, 0, sizeof zero);
    subMod(r, zero, a, m, n);
}

void powerMod(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* m, std::size_t n) {
    const std::size_t bits = bitLength(e, eLimbs);
    if (bits == 0)
        return setWord(r, 1, n);
    if (bits == 1) {
        // Nothing is reduced here, so an a of m or more comes back as it is.
        std::copy_n(a, n, r);
        return;
    }
    Limb x[n];
    // Reduces the value limbs of a, leaving out its carry limb. As r is written only after the
    // last use of e and m, it may share their memory.
    divide(nullptr, x, a, n - 1, m, n);
    if (m[0] % 2 == 1)
        power(x, x, e, limbsFor(bits), m, n - 1);
    else
        barrettPower(x, x, e, bits, m, limbsFor(bitLength(m, n)));
    std::copy_n(x, n, r);
    wipe(x, sizeof x);
}

bool inverseMod(Limb* r, const Limb* a, const Limb* m, std::size_t n) {
    Limb x[n];
    divide(nullptr, x, a, n, m, n);
    // Works on the copy x, so that r keeps its contents when there is no inverse.
    const bool exists = inverseAny(x, x, m, n - 1);
    if (exists)
        std::copy_n(x, n, r);
    wipe(x, sizeof x);
    return exists;
}

bool rootMod(Limb* r, const Limb* a, const Limb* m, std::size_t n) {
    // Noted before squareRoot writes r, which may be a itself.
    const bool one = a[0] == 1 && isZero(a + 1, n - 1); // the formulas may give -1
    if (!isLess(a, m, n) || !squareRoot(r, a, m, n - 1))
        return false;
    if (one)
        setWord(r, 1, n);
    r[n - 1] = 0;
    return true;
}

int drawMod(IRNG* rng, std::size_t bytes, Limb* r, const Limb* m, std::size_t n) {
    // The draw may fill fewer bytes than r has, and cutBelow reads all n limbs, so the rest must
    // be 0 first.
    setWord(r, 0, n);
    const int code = draw(rng, r, bytes);
    cutBelow(r, m, n);
    return code;
}

void publicLimbs(Limb* r, std::size_t n, Limb mask) {
    // Each limb takes four turns of 16 bits, which push out all 64 old bits, so r needs no
    // clearing beforehand.
    for (std::size_t i = 0; i < 4 * n; ++i)
        r[i / 4] = r[i / 4] << 16 | (Limb(rand()) & mask);
}

void publicMod(Limb* r, const Limb* m, std::size_t n) {
    publicLimbs(r, n - 1, ~Limb(0));
    r[n - 1] = 0;
    cutBelow(r, m, n);
}

} // namespace velkor
