#pragma once

#include "field/reduced_field.h"

namespace velkor {

/// p = 2^(64n) - c with a c of up to 32 bits, f = 1: the upper half of a product counts c times.
template <std::size_t n>
struct FoldingReduction {
    std::array<Limb, n> p, square = {1};

    explicit FoldingReduction(const Limb* modulus) { std::copy_n(modulus, n, p.begin()); }
    [[gnu::always_inline]] void reduce(Limb* r, const Limb* t) const {
        const Limb c = -p[0];
        Limb u[n], top = 0, carry = 0;
#pragma GCC unroll 16
        for (std::size_t i = 0; i < n; ++i)
            u[i] = mulAdd(t[n + i], c, t[i], top);
        u[0] = addCarry(u[0], top * c, carry);
#pragma GCC unroll 16
        for (std::size_t i = 1; i < n; ++i)
            u[i] = addCarry(u[i], 0, carry);
        reduceOnce<n>(r, u, carry, p.data());
    }
};

template <std::size_t n>
struct FoldingField : ReducedField<n, FoldingReduction<n>> {
    explicit FoldingField(const Limb* modulus) : FoldingField::ReducedField(FoldingReduction<n>(modulus)) {}
};

} // namespace velkor
