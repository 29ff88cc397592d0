#pragma once

#include "bignum/limbs.h"

namespace velkor {

/// r = a^e for a public e of n limbs.
template <class Field>
void power(const Field& field, typename Field::Element& r, const typename Field::Element& a, const Limb* e,
           std::size_t n) {
    typename Field::Element powers[16] = {field.one()};
    for (std::size_t i = 1; i < 16; ++i)
        field.mul(powers[i], powers[i - 1], a);
    r = field.one();
    for (std::size_t shift = n * limbBits; shift > 0;) {
        shift -= 4;
        for (int i = 0; i < 4; ++i)
            field.sqr(r, r);
        field.mul(r, r, powers[e[shift / limbBits] >> shift % limbBits & 15]);
    }
}

/// r^2 = a modulo a prime p = 3 (mod 4) or p = 5 (mod 8). False, and r as it was, if a is not a square.
/// Variable time.
template <class Field>
bool squareRoot(const Field& field, typename Field::Element& r, const typename Field::Element& a) {
    typename Field::Element root, t;
    auto exponent = field.modulus();
    const int shift = exponent[0] % 4 == 3 ? 2 : 3;
    for (std::size_t i = 0; i < exponent.size(); ++i)
        exponent[i] =
            exponent[i] >> shift | (i + 1 < exponent.size() ? exponent[i + 1] << (limbBits - shift) : 0);
    if (shift == 2) { // a^((p + 1) / 4)
        power(field, root, a, exponent.data(), exponent.size());
        field.mul(root, root, a);
    } else { // Atkin: with b = (2a)^((p - 5) / 8), ab (2ab^2 - 1)
        field.add(t, a, a);
        power(field, root, t, exponent.data(), exponent.size());
        field.mul(t, t, root);
        field.mul(t, t, root);
        field.sub(t, t, field.one());
        field.mul(root, root, a);
        field.mul(root, root, t);
    }
    field.sqr(t, root);
    field.sub(t, t, a);
    if (!field.isZero(t))
        return false;
    r = root;
    return true;
}

} // namespace velkor
