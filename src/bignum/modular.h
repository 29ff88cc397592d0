#pragma once

#include "bignum/limbs.h"

namespace velkor {

/// r = a + b mod m and r = a - b mod m, all of n limbs, for a and b below m.
VELKOR_API void addMod(Limb* r, const Limb* a, const Limb* b, const Limb* m, std::size_t n);
VELKOR_API void subMod(Limb* r, const Limb* a, const Limb* b, const Limb* m, std::size_t n);

} // namespace velkor
