#pragma once

#include "curve/point.h"

namespace velkor {

/// A compressed point is y with the lowest bit of x on top, the encoding of RFC 8032, with or without a
/// prefix of 0.
constexpr PointFormat rfc8032Format(std::size_t bits) {
    const std::size_t bytes = (bits + 7) / 8, encoding = bits / 8 + 1;
    return {.bytes = bytes,
            .bits = bits,
            .longest = 2 * bytes,
            .longestBody = 2 * bytes,
            .bodyBits = 8 * encoding,
            .pairFrom = bits / 4,
            .packedBits = 8 * encoding,
            .packedBytes = encoding,
            .bodyBytes = encoding,
            .zeroPrefix = true};
}

/// A compressed point is 2x plus the lowest bit of y, or x after a prefix of 2 plus that bit.
constexpr PointFormat dstu9041Format(std::size_t bits) {
    const std::size_t bytes = bits / 8;
    return {.bytes = bytes,
            .bits = bits,
            .longest = bytes,
            .longestBody = 2 * bytes,
            .bodyBits = bits,
            .pairFrom = 2 * bytes,
            .packedBits = bits + 1,
            .packedBytes = bytes + 1,
            .bodyBytes = bytes};
}

/// Point of edwards25519 (N = 255) or edwards448 (N = 448).
template <std::size_t N>
class Rfc8032Point : public AffinePoint<Rfc8032Point<N>, N> {
public:
    static constexpr PointFormat format = rfc8032Format(N);
    static constexpr Limb neutralX = 0, neutralY = 1;
};

/// Point of a DSTU 9041:2020 curve.
template <std::size_t N>
class Dstu9041Point : public AffinePoint<Dstu9041Point<N>, N> {
public:
    static constexpr PointFormat format = dstu9041Format(N);
    static constexpr Limb neutralX = 1, neutralY = 0;
};

} // namespace velkor
