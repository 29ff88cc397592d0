#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>

#include "cipher/des.h"

/// The permutations and the rounds of DES, on halves that are kept rotated left by one bit: so the six bits
/// that an S-box reads stand together in one byte.
namespace velkor::des {

struct Halves {
    std::uint32_t left, right;
};

/// Exchanges the bits of b that mask selects with the bits of a that stand n places higher.
constexpr void exchange(std::uint32_t& a, std::uint32_t& b, int n, std::uint32_t mask) {
    const std::uint32_t t = (a >> n ^ b) & mask;
    b ^= t;
    a ^= t << n;
}

/// From the two words of a block, most significant byte first.
constexpr Halves initialPermutation(std::uint32_t l, std::uint32_t r) {
    exchange(l, r, 4, 0x0f0f0f0f);
    exchange(l, r, 16, 0x0000ffff);
    exchange(r, l, 2, 0x33333333);
    exchange(r, l, 8, 0x00ff00ff);
    exchange(l, r, 1, 0x55555555);
    return {std::rotl(l, 1), std::rotl(r, 1)};
}

/// Undoes initialPermutation with the halves exchanged, as they leave the last round.
constexpr Halves finalPermutation(Halves h) {
    std::uint32_t l = std::rotr(h.right, 1), r = std::rotr(h.left, 1);
    exchange(l, r, 1, 0x55555555);
    exchange(r, l, 8, 0x00ff00ff);
    exchange(r, l, 2, 0x33333333);
    exchange(l, r, 16, 0x0000ffff);
    exchange(l, r, 4, 0x0f0f0f0f);
    return {l, r};
}

inline std::uint32_t roundFunction(std::uint32_t half, const std::uint32_t* key) {
    const std::uint32_t u = std::rotr(half, 4) ^ key[0], v = half ^ key[1];
    const auto& t = CDes::SPbox.row;
    return t[0][u >> 24 & 63] ^ t[2][u >> 16 & 63] ^ t[4][u >> 8 & 63] ^ t[6][u & 63] ^ t[1][v >> 24 & 63] ^
           t[3][v >> 16 & 63] ^ t[5][v >> 8 & 63] ^ t[7][v & 63];
}

/// The 16 rounds, without the exchange of the halves that would end the last one. Two blocks side by side
/// hide the latency of the look-ups.
template <std::size_t blocks>
inline void rounds(Halves (&h)[blocks], const std::uint32_t* k, bool encrypts) {
    const int step = encrypts ? 2 : -2;
    const std::uint32_t* key = encrypts ? k : k + 30;
    for (int n = 0; n < 8; ++n, key += 2 * step) {
        for (Halves& b : h)
            b.left ^= roundFunction(b.right, key);
        for (Halves& b : h)
            b.right ^= roundFunction(b.left, key + step);
    }
}

} // namespace velkor::des
