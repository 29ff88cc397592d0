#pragma once

#include <velkor/random.h>

#include "bignum/limbs.h"

/// What prime fields and rings of all sizes compute alike, modulo an m of n limbs. The last limb is the carry
/// limb of registers, 0 in m. The classes have the operations as members of their own (modular_members.inc),
/// for programs link to these by the name of the class.
namespace velkor {

/// r = x for any x of twice n - 1 limbs, with Barrett's constant mu. Up to that many threads share it.
void reduceMod(Limb* r, const Limb* x, const Limb* m, const Limb* mu, std::size_t n, std::size_t threads);

/// r = a + w, r = a - w and r = -a, for numbers below m.
void addWordMod(Limb* r, const Limb* a, Limb w, const Limb* m, std::size_t n);
void subWordMod(Limb* r, const Limb* a, Limb w, const Limb* m, std::size_t n);
void negMod(Limb* r, const Limb* a, const Limb* m, std::size_t n);

/// r = a^e, which is 1 for e = 0 and a itself for e = 1. Time depends on the exponent.
void powerMod(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* m, std::size_t n);

/// r = 1/a. False, and r as it was, if there is none.
bool inverseMod(Limb* r, const Limb* a, const Limb* m, std::size_t n);

/// r^2 = a for a prime m. False if there is no root. Variable time.
bool rootMod(Limb* r, const Limb* a, const Limb* m, std::size_t n);

/// One draw of so many bytes, cut to the length of m, which is subtracted once if needed.
int drawMod(IRNG* rng, std::size_t bytes, Limb* r, const Limb* m, std::size_t n);

/// r = n limbs from the C library's rand(), for public choices alone: each of four results, cut by mask.
void publicLimbs(Limb* r, std::size_t n, Limb mask = 0xffff);
/// The same below m, from whole results.
void publicMod(Limb* r, const Limb* m, std::size_t n);

} // namespace velkor
