#pragma once

#include <algorithm>
#include <cstddef>
#include <emmintrin.h>
#include <string.h>

/// AES on eight blocks at a time in bit planes, in constant time.
namespace velkor::aes {

/// SubBytes on bit planes, plane 0 the least significant: the circuit of Boyar and Peralta, "A new
/// combinational logic minimization technique with applications to cryptology" (2010).
template <class T>
[[gnu::always_inline]] inline void subBytes(T (&b)[8]) {
    const T x0 = b[7], x1 = b[6], x2 = b[5], x3 = b[4], x4 = b[3], x5 = b[2], x6 = b[1], x7 = b[0];

    const T y14 = x3 ^ x5, y13 = x0 ^ x6, y9 = x0 ^ x3, y8 = x0 ^ x5, t0 = x1 ^ x2;
    const T y1 = t0 ^ x7, y4 = y1 ^ x3, y12 = y13 ^ y14, y2 = y1 ^ x0, y5 = y1 ^ x6, y3 = y5 ^ y8;
    const T t1 = x4 ^ y12, y15 = t1 ^ x5, y20 = t1 ^ x1, y6 = y15 ^ x7, y10 = y15 ^ t0, y11 = y20 ^ y9;
    const T y7 = x7 ^ y11, y17 = y10 ^ y11, y19 = y10 ^ y8, y16 = t0 ^ y11, y21 = y13 ^ y16, y18 = x0 ^ y16;

    const T t2 = y12 & y15, t4 = (y3 & y6) ^ t2, t6 = (y4 & x7) ^ t2;
    const T t7 = y13 & y16, t9 = (y5 & y1) ^ t7, t11 = (y2 & y7) ^ t7;
    const T t12 = y9 & y11, t14 = (y14 & y17) ^ t12, t16 = (y8 & y10) ^ t12;
    const T t21 = t4 ^ t14 ^ y20, t22 = t6 ^ t16 ^ y19, t23 = t9 ^ t14 ^ y21, t24 = t11 ^ t16 ^ y18;
    const T t25 = t21 ^ t22, t26 = t21 & t23, t27 = t24 ^ t26, t29 = (t25 & t27) ^ t22;
    const T t33 = ((t22 ^ t26) & (t23 ^ t24)) ^ t24, t36 = t24 & (t27 ^ t33), t37 = t36 ^ t23 ^ t33;
    const T t40 = t25 ^ (t29 & (t27 ^ t36)), t41 = t40 ^ t37;
    const T t42 = t29 ^ t33, t43 = t29 ^ t40, t44 = t33 ^ t37, t45 = t42 ^ t41;

    const T z0 = t44 & y15, z1 = t37 & y6, z2 = t33 & x7, z3 = t43 & y16, z4 = t40 & y1, z5 = t29 & y7;
    const T z6 = t42 & y11, z7 = t45 & y17, z8 = t41 & y10, z9 = t44 & y12, z10 = t37 & y3, z11 = t33 & y4;
    const T z12 = t43 & y13, z13 = t40 & y5, z14 = t29 & y2, z15 = t42 & y9, z16 = t45 & y14, z17 = t41 & y8;

    const T t46 = z15 ^ z16, t48 = z5 ^ z13, t53 = z0 ^ z3, t57 = z2 ^ z12 ^ t53, t58 = z4 ^ t46;
    const T t59 = z3 ^ z6 ^ z7, t62 = z7 ^ z8 ^ t58, t63 = z9 ^ z10 ^ t58, t64 = z4 ^ t59;
    const T t65 = z14 ^ t57 ^ t62, t66 = z1 ^ t63, s3 = t53 ^ t66;
    b[7] = t59 ^ t63;
    b[6] = t64 ^ ~s3;
    b[5] = z16 ^ z17 ^ ~(t64 ^ t65);
    b[4] = s3;
    b[3] = z2 ^ z5 ^ t66;
    b[2] = z10 ^ z11 ^ t65;
    b[1] = z12 ^ t48 ^ ~t62;
    b[0] = t48 ^ ~(t46 ^ t57);
}

/// The inverse of the affine map in SubBytes. As SubBytes is that map after the inversion in GF(2^8), and the
/// inversion is its own inverse, InvSubBytes is this step, SubBytes, and this step again.
template <class T>
[[gnu::always_inline]] inline void inverseAffine(T (&b)[8]) {
    T r[8];
#pragma GCC unroll 8
    for (int i = 0; i < 8; ++i)
        r[i] = b[(i + 2) & 7] ^ b[(i + 5) & 7] ^ b[(i + 7) & 7];
    r[0] = ~r[0];
    r[2] = ~r[2];
    std::copy(r, r + 8, b);
}

template <class T>
[[gnu::always_inline]] inline void invSubBytes(T (&b)[8]) {
    inverseAffine(b);
    subBytes(b);
    inverseAffine(b);
}

using Plane = unsigned long long __attribute__((vector_size(16)));

inline __m128i bits(Plane p) { return reinterpret_cast<__m128i>(p); }
inline Plane plane(__m128i v) { return reinterpret_cast<Plane>(v); }

inline Plane broadcast(unsigned char pattern) { return plane(_mm_set1_epi8(char(pattern))); }

/// Exchanges the bits of b that mask selects with the bits of a that stand n places higher.
template <int n>
inline void exchange(Plane& a, Plane& b, Plane mask) {
    const Plane t = (plane(_mm_srli_epi64(bits(a), n)) ^ b) & mask;
    b ^= t;
    a ^= plane(_mm_slli_epi64(bits(t), n));
}

/// Eight blocks to eight planes and back: bit i of byte p of block k is bit k of byte p of plane i.
[[gnu::always_inline]] inline void transpose(Plane (&b)[8]) {
    const Plane m1 = broadcast(0x55), m2 = broadcast(0x33), m4 = broadcast(0x0f);
#pragma GCC unroll 4
    for (int i = 0; i < 8; i += 2)
        exchange<1>(b[i], b[i + 1], m1);
    exchange<2>(b[0], b[2], m2);
    exchange<2>(b[1], b[3], m2);
    exchange<2>(b[4], b[6], m2);
    exchange<2>(b[5], b[7], m2);
#pragma GCC unroll 4
    for (int i = 0; i < 4; ++i)
        exchange<4>(b[i], b[i + 4], m4);
}

/// Columns are 32-bit lanes. ShiftRows is never carried out: after s rounds row r stands r * s columns off,
/// so the next row of the same column is one byte on in the lane and s columns on. Column c takes the place
/// of column c - s.
template <int s>
inline Plane columns(Plane p) {
    constexpr int order = (0 + s) % 4 | (1 + s) % 4 << 2 | (2 + s) % 4 << 4 | (3 + s) % 4 << 6;
    return s % 4 == 0 ? p : plane(_mm_shuffle_epi32(bits(p), order));
}

template <int s>
inline Plane nextRow(Plane p) {
    return columns<s>(plane(_mm_or_si128(_mm_srli_epi32(bits(p), 8), _mm_slli_epi32(bits(p), 24))));
}

template <int s>
inline Plane secondNextRow(Plane p) {
    return columns<2 * s>(plane(_mm_shufflehi_epi16(_mm_shufflelo_epi16(bits(p), 0xb1), 0xb1)));
}

/// Times x in GF(2^8).
inline void timesX(Plane (&r)[8], const Plane (&b)[8]) {
    const Plane top = b[7];
#pragma GCC unroll 8
    for (int i = 7; i > 0; --i)
        r[i] = b[i - 1];
    r[0] = top;
    r[1] ^= top;
    r[3] ^= top;
    r[4] ^= top;
}

/// MixColumns: 2a + 3b + c + d = 2(a + b) + b + (c + d) for a byte a and the three below it.
template <int s>
[[gnu::always_inline]] inline void mixColumns(Plane (&b)[8]) {
    Plane next[8], sum[8], twice[8];
#pragma GCC unroll 8
    for (int i = 0; i < 8; ++i) {
        next[i] = nextRow<s>(b[i]);
        sum[i] = b[i] ^ next[i];
    }
    timesX(twice, sum);
#pragma GCC unroll 8
    for (int i = 0; i < 8; ++i)
        b[i] = twice[i] ^ next[i] ^ secondNextRow<s>(sum[i]);
}

/// InvMixColumns is MixColumns after a + 4(a + c).
template <int s>
[[gnu::always_inline]] inline void invMixColumns(Plane (&b)[8]) {
    Plane sum[8], twice[8];
#pragma GCC unroll 8
    for (int i = 0; i < 8; ++i)
        sum[i] = b[i] ^ secondNextRow<s>(b[i]);
    timesX(twice, sum);
    timesX(sum, twice);
#pragma GCC unroll 8
    for (int i = 0; i < 8; ++i)
        b[i] ^= sum[i];
    mixColumns<s>(b);
}

inline void addKey(Plane (&b)[8], const void* key) {
    auto planes = static_cast<const __m128i*>(key);
#pragma GCC unroll 8
    for (int i = 0; i < 8; ++i)
        b[i] ^= plane(_mm_load_si128(planes + i));
}

/// The bytes of a block after ShiftRows has been put off s times, or back for 4 - s.
inline void shiftRows(unsigned char* block, unsigned s) {
    unsigned char moved[16];
    for (unsigned row = 0; row < 4; ++row)
        for (unsigned column = 0; column < 4; ++column)
            moved[4 * ((column + row * s) % 4) + row] = block[4 * column + row];
    memcpy(block, moved, 16);
}

/// Exchanges columns 0 and 2, and 1 and 3, of the odd rows: ShiftRows carried out twice.
inline void shiftRowsTwice(Plane (&b)[8]) {
    const Plane oddRows = plane(_mm_set1_epi16(short(0xff00)));
    for (Plane& p : b)
        p ^= (p ^ columns<2>(p)) & oddRows;
}

template <int s>
[[gnu::always_inline]] inline void encryptRound(Plane (&b)[8], const void* key) {
    subBytes(b);
    mixColumns<s>(b);
    addKey(b, key);
}

template <int s>
[[gnu::always_inline]] inline void decryptRound(Plane (&b)[8], const void* key) {
    addKey(b, key);
    invMixColumns<s>(b);
    invSubBytes(b);
}

/// Lets rounds(planes) work on n blocks, eight at a time. out may be in.
template <class Rounds>
void inPlanes(void* out, const void* in, std::size_t n, Rounds rounds) {
    auto to = static_cast<__m128i*>(out);
    auto from = static_cast<const __m128i*>(in);
    while (n > 0) {
        const std::size_t run = std::min<std::size_t>(n, 8);
        Plane b[8];
        for (std::size_t i = 0; i < 8; ++i)
            b[i] = i < run ? plane(_mm_loadu_si128(from + i)) : Plane{};
        transpose(b);
        rounds(b);
        transpose(b);
        for (std::size_t i = 0; i < run; ++i)
            _mm_storeu_si128(to + i, bits(b[i]));
        n -= run;
        to += run;
        from += run;
    }
}

} // namespace velkor::aes
