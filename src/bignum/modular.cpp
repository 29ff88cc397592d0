/*
 * Adds and subtracts modulo m without branching on the values, as a mask turns the correcting m
 * into zero where none is needed.
 */
#include "bignum/modular.h"

namespace velkor {

void addMod(Limb* r, const Limb* a, const Limb* b, const Limb* m, std::size_t n) {
    const Limb carry = add(r, a, b, n), mask = maskOf(carry | (isLess(r, m, n) ^ 1));
    Limb borrow = 0;
    for (std::size_t i = 0; i < n; ++i)
        r[i] = subBorrow(r[i], m[i] & mask, borrow);
}

void subMod(Limb* r, const Limb* a, const Limb* b, const Limb* m, std::size_t n) {
    // A borrow means a < b: 2 - 5 mod 7 wraps below zero, and adding 7 gives 4.
    const Limb mask = maskOf(sub(r, a, b, n));
    Limb carry = 0;
    for (std::size_t i = 0; i < n; ++i)
        r[i] = addCarry(r[i], m[i] & mask, carry);
}

} // namespace velkor
