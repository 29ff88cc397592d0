#pragma once

#include "bignum/limbs.h"

/// Numbers as bytes and as text.
namespace velkor {

/// Writes the low fullLength bytes of x, least significant first, or without full as many as x has. On return
/// len is the length written, or needed where out is null or too short; then the code says so. Zero has no
/// short form: -24, with the len bytes of out cleared.
int saveBytes(const Limb* x, std::size_t n, std::size_t fullLength, unsigned char* out, std::size_t& len,
              bool full);

/// Turns the significant bytes of x around.
void reverseBytes(Limb* x, std::size_t n);

/// Writes x in a radix from 2 to 63 with a final null character; zero is the empty text. The digit d is the
/// character d + 48 below 10 and d + 55 from there on: capital letters, then what follows them. len counts
/// characters, the null included; if out is null or may be too short, the answer is false and len what is
/// enough.
template <class C>
bool toText(const Limb* x, std::size_t n, C* out, std::size_t& len, std::size_t radix);

/// Reads such a text into r. Up to radix 42 the small letters a to f are digits too; characters that are no
/// digit of the radix are skipped. False for another radix or no text, with r = 0, and for a value that was
/// cut to n limbs.
template <class C>
bool fromText(Limb* r, std::size_t n, const C* text, std::size_t radix);

} // namespace velkor
