/*
 * Converts numbers between limbs, bytes and text in a given radix. Writing text divides off chunks
 * of digits from the low end and turns the result around at the end; reading multiplies and adds
 * digit by digit.
 */
#include "bignum/encoding.h"

#include <algorithm>
#include <cmath>
#include <string.h>
#include <type_traits>

#include <velkor/status.h>

#include "bignum/division.h"

namespace velkor {

int saveBytes(const Limb* x, std::size_t n, std::size_t fullLength, unsigned char* out, std::size_t& len,
              bool full) {
    if (!out) {
        len = fullLength;
        return ErrNullPointer;
    }
    // In full mode n isn't consulted, so x must have at least fullLength bytes.
    const std::size_t needed = full ? fullLength : (bitLength(x, n) + 7) / 8;
    if (needed == 0) {
        memset(out, 0, len);
        return ErrZeroValue;
    }
    const int code = len < needed ? ErrBadLength : Ok;
    if (code == Ok)
        memcpy(out, x, needed);
    len = needed;
    return code;
}

// 0x010203 becomes 0x030201. Low zero bytes are lost: 0x0100 becomes 1, and a second call doesn't
// bring them back.
void reverseBytes(Limb* x, std::size_t n) {
    auto bytes = reinterpret_cast<unsigned char*>(x);
    std::reverse(bytes, bytes + (bitLength(x, n) + 7) / 8);
}

template <class C>
bool toText(const Limb* x, std::size_t n, C* out, std::size_t& len, std::size_t radix) {
    if (radix < 2 || radix > 63)
        return false;
    const std::size_t bits = bitLength(x, n);
    // One of the two extra characters makes up for rounding down, the other is the null: 64 bits
    // in radix 10 give 19 + 2 = 21.
    const std::size_t enough =
        bits == 0 ? 1 : std::size_t(double(bits) * 0.6931471805599453 / std::log(radix)) + 2;
    if (!out || len < enough) {
        len = enough;
        return false;
    }

    // The largest power of the radix in a limb takes off that many digits at once.
    Limb power = radix;
    std::size_t digits = 1;
    // Dividing the limit avoids overflow in the test. Radix 10 ends at 10^19 with 19 digits.
    while (power <= ~Limb(0) / radix) {
        power *= radix;
        ++digits;
    }
    Limb left[maxLimbs], chunk;
    std::copy_n(x, n, left);
    std::size_t count = 0;
    for (n = limbsFor(bits); n > 0;) {
        divide(left, &chunk, left, n, &power, 1);
        if (left[n - 1] == 0)
            --n;
        // Inner chunks keep their zeros, and only the last stops at its top digit: 10^19 gives
        // nineteen zeros, then a single 1.
        for (std::size_t i = 0; i < digits && (n > 0 || chunk > 0); ++i) {
            const Limb digit = chunk % radix;
            out[count++] = C(digit < 10 ? digit + 48 : digit + 55);
            chunk /= radix;
        }
    }
    std::reverse(out, out + count);
    out[count] = 0;
    len = count + 1;
    return true;
}

template <class C>
bool fromText(Limb* r, std::size_t n, const C* text, std::size_t radix) {
    std::fill_n(r, n, 0);
    if (radix < 2 || radix > 63 || !text)
        return false;
    Limb lost = 0;
    for (; *text; ++text) {
        const Limb code = std::make_unsigned_t<C>(*text);
        Limb digit = radix;
        if (code >= '0' && code <= '9')
            digit = code - '0';
        else if (code >= 'a' && code <= 'f' && radix <= 42)
            digit = code - 'a' + 10;
        else if (code >= 'A')
            digit = code - 'A' + 10;
        if (digit >= radix)
            continue;
        for (std::size_t i = 0; i < n; ++i)
            r[i] = mulAdd(r[i], radix, 0, digit);
        // digit now holds the carry out of the top limb; once it is nonzero, the value didn't fit.
        lost |= digit;
    }
    return lost == 0;
}

template bool toText(const Limb* x, std::size_t n, char* out, std::size_t& len, std::size_t radix);
template bool toText(const Limb* x, std::size_t n, wchar_t* out, std::size_t& len, std::size_t radix);
template bool fromText(Limb* r, std::size_t n, const char* text, std::size_t radix);
template bool fromText(Limb* r, std::size_t n, const wchar_t* text, std::size_t radix);

} // namespace velkor
