#include "ring/ring.h"

#include <algorithm>

#include "bignum/modular.h"

namespace velkor {

Ring::Ring(const Limb* n, std::size_t limbs) : modulus_(n, limbs), one_(limbs), square_(limbs) {
    montgomerySquare(square_.data(), n, limbs);
    one_.data()[0] = 1;
    montgomeryMul(one_.data(), one_.data(), square_.data(), n, factor(), limbs);
}

void Ring::reduce(Limb* r, const Limb* a, std::size_t aLimbs) const {
    // From the top, as many limbs at a time as n has: r = r R + part.
    const std::size_t n = limbs();
    Limb sum[n], part[n];
    setWord(sum, 0, n);
    for (std::size_t end = aLimbs; end > 0;) {
        const std::size_t begin = (end - 1) / n * n;
        std::fill_n(std::copy(a + begin, a + end, part), n - (end - begin), 0);
        // Any part below R is fit for a product with a number below n.
        montgomeryMul(part, part, square_.data(), modulus(), factor(), n);
        montgomeryMul(sum, sum, square_.data(), modulus(), factor(), n);
        addMod(sum, sum, part, modulus(), n);
        end = begin;
    }
    // The sum has the factor R too much.
    setWord(part, 1, n);
    montgomeryMul(r, sum, part, modulus(), factor(), n);
    wipe(sum, sizeof sum);
}

void Ring::mul(Limb* r, const Limb* a, const Limb* b) const {
    Limb t[limbs()];
    montgomeryMul(t, a, square_.data(), modulus(), factor(), limbs());
    montgomeryMul(r, t, b, modulus(), factor(), limbs());
    wipe(t, sizeof t);
}

/// power computes in Montgomery form.
template <class Power>
void Ring::convert(Limb* r, const Limb* a, Power power) const {
    const std::size_t n = limbs();
    Limb x[n], plain[n];
    setWord(plain, 1, n);
    montgomeryMul(x, a, square_.data(), modulus(), factor(), n);
    power(x);
    montgomeryMul(r, x, plain, modulus(), factor(), n);
    wipe(x, sizeof x);
}

void Ring::power(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs) const {
    convert(r, a,
            [&](Limb* x) { montgomeryPower(x, x, e, eLimbs, one_.data(), modulus(), factor(), limbs()); });
}

void Ring::powerPublic(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs) const {
    convert(r, a, [&](Limb* x) {
        montgomeryPowerPublic(x, x, e, eLimbs, one_.data(), modulus(), factor(), limbs());
    });
}

} // namespace velkor
