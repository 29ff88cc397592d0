#pragma once

#include <initializer_list>

#include <velkor/random.h>

#include "rsa/numbers.h"

namespace velkor {

/// Each p = a probable prime of as many limbs as it has, with its top bit set, for which p - 1 has no factor
/// in common with the odd e; or the code of a failed draw, -16 for a generator that is stuck. Threads that
/// find nothing left to do for one prime go over to the next.
///
/// Every draw has as many bytes as p: one start value after another until one has its top bit set; then, for
/// each odd number from there on that neither e nor the first 256 primes rule out, a base for each
/// Miller-Rabin round that it comes to, 50 for the result. Several threads also draw bases for some numbers
/// after it.
int searchPrimes(IRNG* rng, Limb e, std::size_t threads, std::initializer_list<SecretNumber*> primes);

} // namespace velkor
