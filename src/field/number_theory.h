#pragma once

#include "bignum/limbs.h"

namespace velkor {

/// Jacobi symbol (a/b): 1, 0 or -1; 2 when a > b or b is even. Variable time.
int jacobiSymbol(const Limb* a, const Limb* b, std::size_t n);

/// Square root and Lucas sequences (see field/square_root.h) modulo an odd prime p of n limbs, for numbers
/// below p. Variable time.
bool squareRoot(Limb* r, const Limb* a, const Limb* p, std::size_t n);
void lucas(Limb* V, Limb* U, const Limb* P, const Limb* Q, const Limb* k, std::size_t kLimbs, const Limb* p,
           std::size_t n);

} // namespace velkor
