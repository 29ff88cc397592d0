#pragma once

#include "bignum/limbs.h"

namespace velkor {

/// mu[0..k+2) = floor(2^(128k) / m) for an m of exactly k limbs.
void barrettConstant(Limb* mu, const Limb* m, std::size_t k);

/// r[0..k) = x mod m for any x of n limbs, with the constant of m. Time depends on the lengths alone. Up to
/// that many threads share it from k = teamProduct on.
void barrettReduce(Limb* r, const Limb* x, std::size_t n, const Limb* m, const Limb* mu, std::size_t k,
                   std::size_t threads = 1);

/// r = a^e mod m for a < m and an exponent of eBits > 0 bits, the top one set. Time depends on the exponent.
void barrettPower(Limb* r, const Limb* a, const Limb* e, std::size_t eBits, const Limb* m, std::size_t k);

} // namespace velkor
