#pragma once

#include "bignum/limbs.h"

/// The arithmetic of Shamir's scheme, on numbers of n limbs modulo an odd p. Time depends on lengths and on
/// the numbers of the shares, never on what they hold.
namespace velkor {

/// y = s + a[0] x + a[1] x^2 + ... + a[k-2] x^(k-1) mod p for s and coefficients below p: the share of number
/// x.
void makeShare(Limb* y, Limb x, const Limb* s, const Limb* a, std::size_t k, const Limb* p, std::size_t n);

/// s = the constant term of the polynomial through k points (x, y), with y below p. False if two x are the
/// same or one is zero modulo p.
bool joinShares(Limb* s, const Limb* x, const Limb* y, std::size_t k, const Limb* p, std::size_t n);

} // namespace velkor
