#pragma once

#include "bignum/limbs.h"

namespace velkor {

/// q[0..na) = floor(a / b) and r[0..nb) = a mod b, either of which may be null and may alias an operand, for
/// na <= 2 maxLimbs + 1 and nb <= maxLimbs. For b = 0 both results are 0 and the answer is false.
/// Time depends on na and the bit length of b, which is no secret, and on the values in one case of 2^64.
bool divide(Limb* q, Limb* r, const Limb* a, std::size_t na, const Limb* b, std::size_t nb);

} // namespace velkor
