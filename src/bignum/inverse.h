#pragma once

#include "bignum/limbs.h"

namespace velkor {

/// r = 1/a mod m for an odd m and a < m, both of n limbs. False, and r = 0, when a has no
/// inverse, as 0 has none; the answer is no secret. Time depends on the bit length of m alone.
bool inverse(Limb* r, const Limb* a, const Limb* m, std::size_t n);

/// The same for any m > 0; when a has no inverse, r may hold anything.
bool inverseAny(Limb* r, const Limb* a, const Limb* m, std::size_t n);

/// r = gcd(a, b) of numbers of n limbs; gcd(0, b) = b. Time depends on the lengths of the numbers
/// and on how often 2 divides them.
void gcd(Limb* r, const Limb* a, const Limb* b, std::size_t n);

} // namespace velkor
