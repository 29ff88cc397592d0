#pragma once

#include <cstddef>
#include <string.h>
#include <type_traits>

#ifdef __clang__
#    include <immintrin.h>
#else
#    include <x86gprintrin.h> // the part of it that is needed
#endif

#include "common/declassify.h"

/// Arithmetic on numbers of n limbs, least significant limb first. Results may alias operands unless stated.
/// Time depends on the length alone, except where a name or contract says otherwise.
namespace velkor {

using Limb = unsigned long;
__extension__ using DoubleLimb = unsigned __int128;

constexpr std::size_t limbBits = 64;

/// Longest operand of the functions that keep temporaries: 16384 bits and a carry limb.
constexpr std::size_t maxLimbs = 257;

constexpr std::size_t limbsFor(std::size_t bits) { return (bits + limbBits - 1) / limbBits; }

/// A mask of all ones or zero, a limb or a vector, of which the compiler no longer knows that it is one of
/// the two: it would make branches of it, or choose between addresses. Every mask that a secret decides
/// passes here.
template <class Mask>
[[gnu::always_inline]] inline Mask opaque(Mask mask) {
    if constexpr (std::is_integral_v<Mask>)
        asm("" : "+r"(mask));
    else
        asm("" : "+x"(mask));
    return mask;
}

/// All ones if bit is 1, zero if it is 0.
[[gnu::always_inline]] inline Limb maskOf(Limb bit) { return opaque(Limb(0) - bit); }

// The compiler turns runs of these into runs of adc and sbb.
inline Limb addCarry(Limb a, Limb b, Limb& carry) {
    unsigned long long sum;
    carry = _addcarry_u64(static_cast<unsigned char>(carry), a, b, &sum);
    return sum;
}

inline Limb subBorrow(Limb a, Limb b, Limb& borrow) {
    unsigned long long difference;
    borrow = _subborrow_u64(static_cast<unsigned char>(borrow), a, b, &difference);
    return difference;
}

/// Low limb of a * b + c + carry; the high limb becomes the carry. The sum never exceeds two limbs.
// Written as the steps of the machine: a sum in DoubleLimb costs a tenth more.
inline Limb mulAdd(Limb a, Limb b, Limb c, Limb& carry) {
    const DoubleLimb product = DoubleLimb(a) * b;
    Limb low = Limb(product), high = Limb(product >> limbBits);
    low += c;
    high += low < c;
    low += carry;
    high += low < carry;
    carry = high;
    return low;
}

/// r = a + b; returns the carry.
Limb add(Limb* r, const Limb* a, const Limb* b, std::size_t n);

/// r = a - b; returns the borrow.
Limb sub(Limb* r, const Limb* a, const Limb* b, std::size_t n);

/// r = a + w, r = a - w; returns the carry, the borrow.
inline Limb addWord(Limb* r, const Limb* a, Limb w, std::size_t n) {
    for (std::size_t i = 0; i < n; ++i) {
        r[i] = a[i] + w;
        w = r[i] < w;
    }
    return w;
}
inline Limb subWord(Limb* r, const Limb* a, Limb w, std::size_t n) {
    for (std::size_t i = 0; i < n; ++i) {
        const Limb limb = a[i];
        r[i] = limb - w;
        w = limb < w;
    }
    return w;
}

/// Two limbs, for the operations without carries; a and r may be anywhere in memory.
using TwoLimbs [[gnu::vector_size(16)]] = Limb;
inline TwoLimbs loadTwo(const Limb* a) {
    TwoLimbs limbs;
    memcpy(&limbs, a, sizeof limbs);
    return limbs;
}
inline void storeTwo(Limb* r, TwoLimbs limbs) { memcpy(r, &limbs, sizeof limbs); }

/// r = w.
inline void setWord(Limb* r, Limb w, std::size_t n) {
    for (std::size_t i = 0; i < n; ++i)
        r[i] = i == 0 ? w : 0;
}

/// r = mask ? a : b for a mask of all ones or zero.
inline void select(Limb* r, const Limb* a, const Limb* b, Limb mask, std::size_t n) {
    std::size_t i = 0;
    for (; i + 2 <= n; i += 2)
        storeTwo(r + i, loadTwo(b + i) ^ (mask & (loadTwo(a + i) ^ loadTwo(b + i))));
    if (i < n)
        r[i] = b[i] ^ (mask & (a[i] ^ b[i]));
}

/// 1 if a = 0, else 0.
inline Limb isZero(const Limb* a, std::size_t n) {
    Limb bits = 0;
    for (std::size_t i = 0; i < n; ++i)
        bits |= a[i];
    return Limb(bits == 0);
}

/// 1 if a < b, else 0.
inline Limb isLess(const Limb* a, const Limb* b, std::size_t n) {
    Limb borrow = 0;
    for (std::size_t i = 0; i < n; ++i)
        subBorrow(a[i], b[i], borrow);
    return borrow;
}

/// -1, 0 or 1 as a is below, equal to or above b. Variable time.
inline int compare(const Limb* a, const Limb* b, std::size_t n) {
    while (n-- > 0)
        if (a[n] != b[n])
            return a[n] < b[n] ? -1 : 1;
    return 0;
}

/// Index of the top set bit plus one; 0 for zero. Variable time.
inline std::size_t bitLength(const Limb* a, std::size_t n) {
    while (n > 0 && a[n - 1] == 0)
        --n;
    return n == 0 ? 0 : n * limbBits - std::size_t(__builtin_clzl(a[n - 1]));
}

/// r = r mod 2^bits.
inline void truncate(Limb* r, std::size_t n, std::size_t bits) {
    for (std::size_t i = bits / limbBits; i < n; ++i)
        r[i] &= i == bits / limbBits ? (Limb(1) << bits % limbBits) - 1 : 0;
}

/// Whether a is 2^bits or more. The answer is no secret.
inline bool exceeds(const Limb* a, std::size_t n, std::size_t bits) {
    Limb rest = 0;
    for (std::size_t i = bits / limbBits; i < n; ++i)
        rest |= i == bits / limbBits ? a[i] >> bits % limbBits : a[i];
    return declassify(rest != 0);
}

/// How often 2 divides a > 0. Variable time.
inline std::size_t trailingZeros(const Limb* a) {
    std::size_t i = 0;
    while (a[i] == 0)
        ++i;
    return i * limbBits + std::size_t(__builtin_ctzl(a[i]));
}

/// r = t - p if top 2^(64n) + t >= p, else t.
inline void reduceOnce(Limb* r, const Limb* t, Limb top, const Limb* p, std::size_t n) {
    Limb difference[n];
    const Limb borrow = sub(difference, t, p, n);
    select(r, t, difference, maskOf(top < borrow), n);
}

/// r = a 2^count, the bits above n limbs lost; r = floor(a / 2^count). Any count.
void shiftLeft(Limb* r, const Limb* a, std::size_t count, std::size_t n);
void shiftRight(Limb* r, const Limb* a, std::size_t count, std::size_t n);

/// r += a w; returns the limb to carry into r[n].
Limb addMul(Limb* r, const Limb* a, Limb w, std::size_t n);

/// r[0..2n) = a * b. r must not overlap the operands.
void mul(Limb* r, const Limb* a, const Limb* b, std::size_t n);

/// r[0..2n) = a * a. r must not overlap a.
void sqr(Limb* r, const Limb* a, std::size_t n);

/// From this length on a product takes longer than to call a team of threads.
constexpr std::size_t teamProduct = 240;

/// r[0..2n) = a * b by up to that many threads from teamProduct on; faster where a and b are one.
void mul(Limb* r, const Limb* a, const Limb* b, std::size_t n, std::size_t threads);

} // namespace velkor
