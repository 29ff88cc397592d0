#pragma once

#include <velkor/random.h>

#include "rsa/numbers.h"

namespace velkor {

/// Makes a key of key.bits bits for the odd public exponent key.e, or for a random one if that is 0. d is the
/// inverse of e modulo lcm(p - 1, q - 1). With parallel type 0 the same random data gives the same key: first
/// goes the exponent, then p, then q. Types 1 to 4 search both primes at once.
///
/// -16 without a generator, -8 for an even exponent or 1, or the code of a failed draw; then the key stays as
/// it was. Allocation failures throw std::bad_alloc.
int generateKey(IRNG* rng, unsigned parallelType, RsaNumbers& key);

} // namespace velkor
