/*
 * Holds primes as compile-time constants in 64-bit limbs, lowest first, chosen by bit length; a
 * length with no specialization yields zero, not an error.
 */
#pragma once

#include <array>

#include "bignum/limbs.h"

namespace velkor {

/// The prime of FIPS 186 with the given number of bits.
template <std::size_t bits>
inline constexpr std::array<Limb, limbsFor(bits)> fipsPrime = {};
// This is 2^192 - 2^64 - 1, so the middle limb is one short of all ones.
template <>
inline constexpr std::array<Limb, 3> fipsPrime<192> = {~Limb(0), ~Limb(1), ~Limb(0)};
template <>
inline constexpr std::array<Limb, 4> fipsPrime<224> = {1, 0xffffffff00000000, ~Limb(0), 0xffffffff};
template <>
inline constexpr std::array<Limb, 4> fipsPrime<256> = {~Limb(0), 0xffffffff, 0, 0xffffffff00000001};
template <>
inline constexpr std::array<Limb, 6> fipsPrime<384> = {0xffffffff, 0xffffffff00000000, ~Limb(1),
                                                       ~Limb(0),   ~Limb(0),           ~Limb(0)};
// Eight full limbs cover 512 bits and 0x1ff the remaining nine.
template <>
inline constexpr std::array<Limb, 9> fipsPrime<521> = {~Limb(0), ~Limb(0), ~Limb(0), ~Limb(0), ~Limb(0),
                                                       ~Limb(0), ~Limb(0), ~Limb(0), 0x1ff};

} // namespace velkor
