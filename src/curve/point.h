#pragma once

#include <string.h>

#include <velkor/status.h>

#include "bignum/register.h"

namespace velkor {

/// Sizes of the byte forms of a family of points. All numbers are little-endian. A number longer than its
/// bits is refused whatever the length it is written in, so that arithmetic never meets one.
struct PointFormat {
    std::size_t bytes;       ///< of a coordinate on output
    std::size_t bits;        ///< of a coordinate
    std::size_t longest;     ///< bytes of a coordinate on input, leading zeros included
    std::size_t longestBody; ///< the same after a prefix byte
    std::size_t bodyBits;    ///< of a compressed point after its prefix
    std::size_t pairFrom;    ///< input without prefix of at least this length holds two coordinates
    std::size_t packedBits;  ///< of a compressed point without prefix
    std::size_t packedBytes; ///< of the same on output
    std::size_t bodyBytes;   ///< of a compressed point after its prefix on output
    bool zeroPrefix = false; ///< compressed points have the prefix 0

    struct Fields {
        unsigned char& form;
        Limb* x;
        Limb* y;
        std::size_t size; ///< of x and of y, in limbs
    };

    int load(Fields to, const unsigned char* x, std::size_t xLen, const unsigned char* y,
             std::size_t yLen) const;
    int load(Fields to, const unsigned char* in, std::size_t len, bool prefixed) const;
    int save(const Limb* x, const Limb* y, unsigned char* xOut, std::size_t& xLen, unsigned char* yOut,
             std::size_t& yLen) const;
    int save(const Limb* x, const Limb* y, unsigned char* out, std::size_t& len, bool prefixed) const;
};

/// Whether to refuse what is no point of the group. Not bool, as a form of the bytes would convert to it.
enum class PointCheck : bool { Off, On };

/// An affine point with its byte forms, for every family of curves. Self is the family's point class; it
/// names the format and the neutral element (neutralX, neutralY). A failed Load leaves the point as it was.
template <class Self, std::size_t N>
class AffinePoint {
public:
    using Reg = TBigReg<N>;

    /// What the registers hold: 4 x and y; 2 or 3 x, and in bit 0 of this byte the bit that chooses y; 0 a
    /// compressed point in x. All but 4 need the curve's restore.
    unsigned char form = 4;
    Reg x, y;

    void SetRestored() { form = 4; }

    void Infinity() {
        x = y = Reg{};
        x[0] = Self::neutralX;
        y[0] = Self::neutralY;
    }
    bool IsInfinity() const {
        Limb rest = (x[0] ^ Self::neutralX) | (y[0] ^ Self::neutralY);
        for (std::size_t i = 1; i < Reg::value; ++i)
            rest |= x[i] | y[i];
        return rest == 0;
    }
    /// Both coordinates are below the modulus of the field, as all arithmetic asks.
    bool IsReduced(const Reg& module) const {
        return isLess(x.limb, module.limb, Reg::width) & isLess(y.limb, module.limb, Reg::width);
    }

    int Load(const unsigned char* xIn, std::size_t xLen, const unsigned char* yIn, std::size_t yLen) {
        return Self::format.load(fields(), xIn, xLen, yIn, yLen);
    }
    /// prefixed: a first byte 2, 3 or 4 tells the form; any other is data.
    int Load(const unsigned char* in, std::size_t len, bool prefixed) {
        return Self::format.load(fields(), in, len, prefixed);
    }
    int Save(unsigned char* xOut, std::size_t& xLen, unsigned char* yOut, std::size_t& yLen) const {
        return Self::format.save(x.limb, y.limb, xOut, xLen, yOut, yLen);
    }
    int Save(unsigned char* out, std::size_t& len, bool prefixed) const {
        return Self::format.save(x.limb, y.limb, out, len, prefixed);
    }
    /// Format 0: x and y; 1: 4, x and y; 2: compressed; 3: compressed with prefix.
    template <class ICurve>
    int Store(void* out, std::size_t& len, const ICurve* curve, std::size_t type) const {
        auto bytes = static_cast<unsigned char*>(out);
        if (type < 2)
            return Save(bytes, len, type == 1);
        if (type > 3)
            return ErrBadFormat;
        const bool prefixed = type == 3;
        const std::size_t need = prefixed ? 1 + Self::format.bodyBytes : Self::format.packedBytes;
        if (!bytes || len < need) {
            len = need;
            return bytes ? ErrBadLength : ErrNullPointer;
        }
        Reg value{};
        const unsigned char prefix = curve->compress(static_cast<const Self&>(*this), value, prefixed);
        if (prefixed)
            *bytes++ = prefix;
        len = need;
        memcpy(bytes, value.limb, need - prefixed);
        return Ok;
    }

private:
    PointFormat::Fields fields() { return {form, x.limb, y.limb, Reg::size}; }
};

constexpr PointFormat weierstrassFormat(std::size_t bits) {
    const std::size_t bytes = (bits + 7) / 8;
    return {.bytes = bytes,
            .bits = bits,
            .longest = (bits + 3) / 4,
            .longestBody = bytes,
            .bodyBits = bits,
            .pairFrom = bits / 4,
            .packedBits = bits + 1,
            .packedBytes = bytes + 1,
            .bodyBytes = bytes};
}

/// Point of a Weierstrass curve over a prime field or over GF(2^N).
template <std::size_t N>
class WeierstrassPoint : public AffinePoint<WeierstrassPoint<N>, N> {
public:
    static constexpr PointFormat format = weierstrassFormat(N);
    static constexpr Limb neutralX = 0, neutralY = 0;
};

} // namespace velkor
