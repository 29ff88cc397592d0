#pragma once

#include <velkor/random.h>

#include "rsa/numbers.h"

namespace velkor {

/// Makes a key of key.bits bits; d is the inverse of e modulo lcm(p - 1, q - 1). A key.e of 0 is first replaced
/// by a random odd number. parallelType 0 draws, from a given generator, the same key every time; types 1 to
/// 4 search both primes at once.
///
/// -16 without a generator, -8 for an even e or 1, the generator's code when that fails. Then key.e is what it
/// was and the other numbers are 0. Allocation failures throw std::bad_alloc.
int generateKey(IRNG* rng, unsigned parallelType, RsaNumbers& key);

} // namespace velkor
