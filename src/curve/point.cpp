/*
 * Moves point coordinates between little-endian byte strings and limbs, guided by the lengths and
 * bit counts of a PointFormat. Both ways of loading finish their checks before put writes, so
 * refused input leaves the target untouched. Neither reduction nor the curve equation is tested
 * here; form tells the caller whether a pair (4) or a lone, still compressed value was read.
 */
#include "curve/point.h"

#include <algorithm>

namespace velkor {
namespace {

// Whether no bit is set from position bits upwards. With bits = 255 and 32 bytes, i is 31 and the
// shift 7, so only the top bit of the last byte must be zero.
bool fits(const unsigned char* in, std::size_t len, std::size_t bits) {
    std::size_t i = bits / 8;
    if (i >= len)
        return true;
    unsigned rest = unsigned(in[i]) >> bits % 8;
    while (++i < len)
        rest |= in[i];
    return rest == 0;
}

int put(PointFormat::Fields to, unsigned char form, const unsigned char* x, std::size_t xLen,
        const unsigned char* y, std::size_t yLen) {
    // Clearing first zero-extends inputs shorter than the register.
    memset(to.x, 0, to.size * sizeof(Limb));
    memset(to.y, 0, to.size * sizeof(Limb));
    memcpy(to.x, x, xLen);
    if (yLen != 0)
        memcpy(to.y, y, yLen);
    to.form = form;
    return Ok;
}

} // namespace

int PointFormat::load(Fields to, const unsigned char* x, std::size_t xLen, const unsigned char* y,
                      std::size_t yLen) const {
    const bool alone = yLen == 0;
    if (!x || (!y && !alone))
        return ErrNullPointer;
    // A packed value may need an extra byte: with 256-bit coordinates, packedBits can be 257.
    if (xLen == 0 || xLen > (alone ? std::max(longest, packedBytes) : longest) || yLen > longest ||
        !fits(x, xLen, alone ? packedBits : bits) || !fits(y, yLen, bits))
        return ErrBadLength;
    return put(to, alone ? 0 : 4, x, xLen, y, yLen);
}

int PointFormat::load(Fields to, const unsigned char* in, std::size_t len, bool prefixed) const {
    if (!in)
        return ErrNullPointer;
    if (len == 0)
        return ErrBadLength;
    const unsigned char form = prefixed ? in[0] : 0;
    const unsigned char* body = in + 1;
    const std::size_t bodyLen = len - 1;
    if (form == 4) {
        const std::size_t half = bodyLen / 2;
        if (half == 0 || bodyLen > 2 * longestBody)
            return ErrBadLength;
        return load(to, body, half, body + half, half);
    }
    // A leading 0 may also be plain data, so it counts as a prefix only at the exact length, such
    // as 1 + 32 bytes.
    if (form == 2 || form == 3 || (zeroPrefix && prefixed && form == 0 && bodyLen == bodyBytes)) {
        if (bodyLen == 0 || bodyLen > longestBody || !fits(body, bodyLen, bodyBits))
            return ErrBadLength;
        return put(to, form, body, bodyLen, nullptr, 0);
    }
    if (len < pairFrom)
        return load(to, in, len, nullptr, 0);
    return load(to, in, len / 2, in + len / 2, len / 2);
}

int PointFormat::save(const Limb* x, const Limb* y, unsigned char* xOut, std::size_t& xLen,
                      unsigned char* yOut, std::size_t& yLen) const {
    // Compared before the lengths are overwritten; callers learn the needed size even on failure.
    const bool room = xLen >= bytes && yLen >= bytes;
    xLen = yLen = bytes;
    if (!room)
        return ErrBadLength;
    if (!xOut || !yOut)
        return ErrNullPointer;
    memcpy(xOut, x, bytes);
    memcpy(yOut, y, bytes);
    return Ok;
}

int PointFormat::save(const Limb* x, const Limb* y, unsigned char* out, std::size_t& len,
                      bool prefixed) const {
    const std::size_t need = 2 * bytes + prefixed;
    const bool room = len >= need;
    len = need;
    if (!out || !room)
        return ErrBadLength;
    if (prefixed)
        *out++ = 4;
    memcpy(out, x, bytes);
    memcpy(out + bytes, y, bytes);
    return Ok;
}

} // namespace velkor
