#pragma once

#include "bignum/limbs.h"

namespace velkor {

/// r = a + b mod m and r = a - b mod m, all of n limbs, for a and b below m.
void addMod(Limb* r, const Limb* a, const Limb* b, const Limb* m, std::size_t n);
void subMod(Limb* r, const Limb* a, const Limb* b, const Limb* m, std::size_t n);

} // namespace velkor
