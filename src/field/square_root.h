#pragma once

#include "bignum/limbs.h"

/// Powers and roots over any field of curve coordinates. Exponents and roots are public.
namespace velkor {

/// r = a^e for an e of n limbs.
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

/// V = V_k(P, Q) and U = U_k(P, Q) for a k of n limbs, where X_(i+1) = P X_i - Q X_(i-1), U_0 = 0, U_1 = 1,
/// V_0 = 2 and V_1 = P.
template <class Field, class Element = typename Field::Element>
void lucas(const Field& field, Element& V, Element& U, const Element& P, const Element& Q, const Limb* k,
           std::size_t n) {
    // With j the leading bits of k: U = U_j, V = V_j, nextU = U_(j+1), nextV = V_(j+1) and power = Q^j.
    Element nextU = field.one(), nextV = P, power = field.one(), oddU, oddV, t;
    field.sub(U, power, power);
    field.add(V, power, power);
    for (std::size_t bit = bitLength(k, n); bit-- > 0;) {
        field.mul(oddU, nextU, V); // U_(2j+1) = U_(j+1) V_j - Q^j
        field.sub(oddU, oddU, power);
        field.mul(oddV, nextV, V); // V_(2j+1) = V_(j+1) V_j - P Q^j
        field.mul(t, P, power);
        field.sub(oddV, oddV, t);
        const bool odd = k[bit / limbBits] >> bit % limbBits & 1;
        if (odd)
            field.mul(t, power, Q);
        else
            t = power;
        Element &evenU = odd ? nextU : U, &evenV = odd ? nextV : V;
        field.mul(evenU, evenU, evenV); // U_2i = U_i V_i, V_2i = V_i^2 - 2 Q^i
        field.sqr(evenV, evenV);
        field.sub(evenV, evenV, t);
        field.sub(evenV, evenV, t);
        (odd ? U : nextU) = oddU;
        (odd ? V : nextV) = oddV;
        field.mul(power, power, t);
    }
}

/// r^2 = a modulo an odd prime p. False, and r as it was, if a is not a square.
template <class Field>
bool squareRoot(const Field& field, typename Field::Element& r, const typename Field::Element& a) {
    typename Field::Element root, t, P;
    auto isRoot = [&] {
        field.sqr(t, root);
        field.sub(t, t, a);
        return field.isZero(t);
    };
    auto exponent = field.modulus();
    const std::size_t n = exponent.size();
    auto shift = [&](int count) { // exponent = exponent / 2^count, rounded down
        for (std::size_t i = 0; i < n; ++i)
            exponent[i] = exponent[i] >> count | (i + 1 < n ? exponent[i + 1] << (limbBits - count) : 0);
    };
    if (exponent[0] % 4 == 3) { // a^((p + 1) / 4)
        shift(2);
        power(field, root, a, exponent.data(), n);
        field.mul(root, root, a);
    } else if (exponent[0] % 8 == 5) { // Atkin: with b = (2a)^((p - 5) / 8), ab (2ab^2 - 1)
        shift(3);
        field.add(t, a, a);
        power(field, root, t, exponent.data(), n);
        field.mul(t, t, root);
        field.mul(t, t, root);
        field.sub(t, t, field.one());
        field.mul(root, root, a);
        field.mul(root, root, t);
    } else {
        // IEEE P1363, A.2.5: V_k(P, a) / 2 with k = (p + 1) / 2, for every P with P^2 - 4a not a square,
        // which is every second one. As U_k is zero then, this is U_(k+1).
        shift(1);
        power(field, root, a, exponent.data(), n);
        field.sub(t, root, field.one());
        const int tries = field.isZero(t) ? 100 : 0; // a is a square if a^((p - 1) / 2) = 1
        exponent[0] += 2;
        field.sub(P, a, a);
        for (int i = 0; i < tries && !isRoot(); ++i) {
            field.add(P, P, field.one());
            lucas(field, t, root, P, a, exponent.data(), n);
        }
    }
    if (!isRoot())
        return false;
    r = root;
    return true;
}

} // namespace velkor
