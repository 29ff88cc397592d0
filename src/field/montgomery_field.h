#pragma once

#include "bignum/montgomery.h"
#include "field/reduced_field.h"

namespace velkor {

/// Montgomery's reduction by any odd p of up to n limbs, f = 2^(64n).
template <std::size_t n>
struct MontgomeryReduction {
    std::array<Limb, n> p, square;
    Limb k; ///< -1/p mod 2^64

    explicit MontgomeryReduction(const Limb* modulus) : k(montgomeryFactor(modulus[0])) {
        std::copy_n(modulus, n, p.begin());
        montgomerySquare(square.data(), modulus, n);
    }
    [[gnu::always_inline]] void reduce(Limb* r, Limb* t) const { montgomeryReduce<n>(r, t, p.data(), k); }
};

template <std::size_t n>
struct MontgomeryField : ReducedField<n, MontgomeryReduction<n>> {
    explicit MontgomeryField(const Limb* modulus)
        : MontgomeryField::ReducedField(MontgomeryReduction<n>(modulus)) {}
};

} // namespace velkor
