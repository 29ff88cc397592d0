#include "cipher/aes.h"

#include <algorithm>
#include <array>
#include <bit>
#include <emmintrin.h>
#include <string.h>

#include "common/bytes.h"

using namespace velkor;

namespace {

// ---- Bit planes
// -------------------------------------------------------------------------------------------------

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
void shiftRows(unsigned char* block, unsigned s) {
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

inline void loadBlocks(Plane (&b)[8], const void* in, std::size_t n) {
    auto from = static_cast<const __m128i*>(in);
    for (std::size_t i = 0; i < 8; ++i)
        b[i] = i < n ? plane(_mm_loadu_si128(from + i)) : Plane{};
    transpose(b);
}

inline void storeBlocks(void* out, Plane (&b)[8], std::size_t n) {
    transpose(b);
    auto to = static_cast<__m128i*>(out);
    for (std::size_t i = 0; i < n; ++i)
        _mm_storeu_si128(to + i, bits(b[i]));
}

// ---- Tables
// -----------------------------------------------------------------------------------------------------

constexpr std::uint8_t times2(std::uint8_t a) { return std::uint8_t(a << 1 ^ (a >> 7) * 0x1b); }

struct SBoxes {
    std::uint8_t forward[256] = {}, inverse[256] = {};
};

constexpr SBoxes makeSBoxes() {
    SBoxes s;
    // p runs through the powers of the generator 3 and q through those of its inverse (FIPS 197, 5.1.1).
    std::uint8_t p = 1, q = 1;
    do {
        p = std::uint8_t(p ^ times2(p));
        q ^= std::uint8_t(q << 1);
        q ^= std::uint8_t(q << 2);
        q ^= std::uint8_t(q << 4);
        if (q & 0x80)
            q ^= 0x09;
        s.forward[p] =
            std::uint8_t(q ^ std::rotl(q, 1) ^ std::rotl(q, 2) ^ std::rotl(q, 3) ^ std::rotl(q, 4) ^ 0x63);
    } while (p != 1);
    s.forward[0] = 0x63;
    for (unsigned x = 0; x < 256; ++x)
        s.inverse[s.forward[x]] = std::uint8_t(x);
    return s;
}

constexpr SBoxes sboxes = makeSBoxes();

/// A substitution together with its column of (Inv)MixColumns, for each of the four rows.
using RoundTable = std::array<std::array<std::uint32_t, 256>, 4>;

constexpr std::uint32_t product(std::uint8_t a, unsigned factor) {
    std::uint8_t sum = 0;
    for (; factor; factor >>= 1, a = times2(a))
        if (factor & 1)
            sum ^= a;
    return sum;
}

constexpr RoundTable makeRoundTable(const std::uint8_t (&sbox)[256], const std::uint8_t (&column)[4]) {
    RoundTable table{};
    for (unsigned x = 0; x < 256; ++x) {
        std::uint32_t word = 0;
        for (unsigned row = 0; row < 4; ++row)
            word |= product(sbox[x], column[row]) << 8 * row;
        for (unsigned row = 0; row < 4; ++row)
            table[row][x] = std::rotl(word, 8 * int(row));
    }
    return table;
}

constexpr RoundTable encryptionTable = makeRoundTable(sboxes.forward, {2, 1, 1, 3});
constexpr RoundTable decryptionTable = makeRoundTable(sboxes.inverse, {14, 9, 13, 11});

/// One block through the tables. Row r comes from r columns on in encryption and from r columns back in
/// decryption.
template <bool encrypts>
void tableBlock(void* out, const void* in, const std::uint32_t* key, unsigned rounds) {
    static constexpr const RoundTable& t = encrypts ? encryptionTable : decryptionTable;
    static constexpr const std::uint8_t(&sbox)[256] = encrypts ? sboxes.forward : sboxes.inverse;
    const auto mixed = [](std::uint32_t k, std::uint32_t a, std::uint32_t b, std::uint32_t c,
                          std::uint32_t d) {
        return k ^ t[0][a & 255] ^ t[1][b >> 8 & 255] ^ t[2][c >> 16 & 255] ^ t[3][d >> 24];
    };
    const auto last = [](std::uint32_t k, std::uint32_t a, std::uint32_t b, std::uint32_t c,
                         std::uint32_t d) {
        return k ^ (std::uint32_t(sbox[a & 255]) | std::uint32_t(sbox[b >> 8 & 255]) << 8 |
                    std::uint32_t(sbox[c >> 16 & 255]) << 16 | std::uint32_t(sbox[d >> 24]) << 24);
    };
    const auto round = [](auto step, const std::uint32_t* k, std::uint32_t(&c)[4]) {
        const std::uint32_t c0 = c[0], c1 = c[1], c2 = c[2], c3 = c[3];
        c[0] = encrypts ? step(k[0], c0, c1, c2, c3) : step(k[0], c0, c3, c2, c1);
        c[1] = encrypts ? step(k[1], c1, c2, c3, c0) : step(k[1], c1, c0, c3, c2);
        c[2] = encrypts ? step(k[2], c2, c3, c0, c1) : step(k[2], c2, c1, c0, c3);
        c[3] = encrypts ? step(k[3], c3, c0, c1, c2) : step(k[3], c3, c2, c1, c0);
    };

    auto from = static_cast<const unsigned char*>(in);
    std::uint32_t c[4] = {load<std::uint32_t>(from) ^ key[0], load<std::uint32_t>(from + 4) ^ key[1],
                          load<std::uint32_t>(from + 8) ^ key[2], load<std::uint32_t>(from + 12) ^ key[3]};
    for (unsigned r = 1; r < rounds; ++r)
        round(mixed, key += 4, c);
    round(last, key + 4, c);
    auto to = static_cast<unsigned char*>(out);
    // In words as the chaining modes read them: two halves of a word would hold up the next block.
    store(to, c[0] | std::uint64_t(c[1]) << 32);
    store(to + 8, c[2] | std::uint64_t(c[3]) << 32);
}

// ---- Key schedule
// -----------------------------------------------------------------------------------------------

/// SubBytes on the four bytes of a word, without look-ups.
std::uint32_t subWord(std::uint32_t word) {
    std::uint32_t b[8];
    for (int i = 0; i < 8; ++i)
        b[i] = word >> i & 0x01010101;
    subBytes(b);
    word = 0;
    for (int i = 0; i < 8; ++i)
        word |= (b[i] & 0x01010101) << i;
    return word;
}

/// Four bytes at a time, times x.
std::uint32_t timesX(std::uint32_t w) { return (w & 0x7f7f7f7f) << 1 ^ (w >> 7 & 0x01010101) * 0x1b; }

std::uint32_t invMixColumn(std::uint32_t w) {
    const std::uint32_t x2 = timesX(w), x4 = timesX(x2), x8 = timesX(x4), x9 = x8 ^ w;
    return (x8 ^ x4 ^ x2) ^ std::rotr(x9 ^ x2, 8) ^ std::rotr(x9 ^ x4, 16) ^ std::rotr(x9, 24);
}

AuthParams defaults() {
    AuthParams params;
    params.lengthField = 2;
    params.tagSize = 16;
    return params;
}

} // namespace

CAesImpl::CAesImpl(unsigned rounds) : m_rounds(rounds), m_auth(defaults()) {}

void CAesImpl::expandKey(const void* key) {
    const unsigned nk = m_rounds - 6, words = 4 * (m_rounds + 1);
    auto w = m_encryption;
    memcpy(w, key, 4 * nk);
    std::uint8_t constant = 1;
    for (unsigned i = nk; i < words; ++i) {
        std::uint32_t t = w[i - 1];
        if (i % nk == 0) {
            t = subWord(std::rotr(t, 8)) ^ constant;
            constant = times2(constant);
        } else if (nk == 8 && i % nk == 4) {
            t = subWord(t);
        }
        w[i] = w[i - nk] ^ t;
    }
    for (unsigned i = 0; i < words; ++i) {
        const std::uint32_t word = w[4 * (m_rounds - i / 4) + i % 4];
        m_decryption[i] = i < 4 || i >= words - 4 ? word : invMixColumn(word);
    }
    for (unsigned round = 0; round <= m_rounds; ++round) {
        unsigned char block[16];
        memcpy(block, w + 4 * round, 16);
        // The last key meets rows that have been put in order.
        if (round < m_rounds)
            shiftRows(block, round % 4);
        Plane b[8];
        for (Plane& p : b)
            p = plane(_mm_loadu_si128(reinterpret_cast<const __m128i*>(block)));
        transpose(b);
        memcpy(&m_planes[round], b, sizeof b);
        wipe(block);
        wipe(b);
    }
}

void CAesImpl::wipeKeys() {
    wipe(m_encryption);
    wipe(m_decryption);
    wipe(m_planes);
}

void CAesImpl::clear() {
    wipeKeys();
    m_auth = defaults();
}

void CAesImpl::encrypt(void* out, const void* in, std::size_t nBlocks) const {
    if (nBlocks == 1)
        return tableBlock<true>(out, in, m_encryption, m_rounds);
    auto to = static_cast<unsigned char*>(out);
    auto from = static_cast<const unsigned char*>(in);
    while (nBlocks > 0) {
        const std::size_t n = std::min<std::size_t>(nBlocks, 8);
        Plane b[8];
        loadBlocks(b, from, n);
        auto key = m_planes;
        addKey(b, key);
        // 10, 12 or 14 rounds: ShiftRows has been put off 1, 2, 3, 4, 5 ... times when MixColumns comes.
        encryptRound<1>(b, ++key);
        for (unsigned round = 2; round + 4 <= m_rounds; round += 4) {
            encryptRound<2>(b, ++key);
            encryptRound<3>(b, ++key);
            encryptRound<0>(b, ++key);
            encryptRound<1>(b, ++key);
        }
        if (m_rounds % 4 == 0) {
            encryptRound<2>(b, ++key);
            encryptRound<3>(b, ++key);
        }
        subBytes(b);
        if (m_rounds % 4 == 2)
            shiftRowsTwice(b);
        addKey(b, ++key);
        storeBlocks(to, b, n);
        nBlocks -= n;
        to += 16 * n;
        from += 16 * n;
    }
}

void CAesImpl::decrypt(void* out, const void* in, std::size_t nBlocks) const {
    if (nBlocks == 1)
        return tableBlock<false>(out, in, m_decryption, m_rounds);
    auto to = static_cast<unsigned char*>(out);
    auto from = static_cast<const unsigned char*>(in);
    while (nBlocks > 0) {
        const std::size_t n = std::min<std::size_t>(nBlocks, 8);
        Plane b[8];
        loadBlocks(b, from, n);
        // The rounds of encryption undone one by one.
        auto key = m_planes + m_rounds;
        addKey(b, key);
        if (m_rounds % 4 == 2)
            shiftRowsTwice(b);
        invSubBytes(b);
        if (m_rounds % 4 == 0) {
            decryptRound<3>(b, --key);
            decryptRound<2>(b, --key);
        }
        for (unsigned round = 2; round + 4 <= m_rounds; round += 4) {
            decryptRound<1>(b, --key);
            decryptRound<0>(b, --key);
            decryptRound<3>(b, --key);
            decryptRound<2>(b, --key);
        }
        decryptRound<1>(b, --key);
        addKey(b, --key);
        storeBlocks(to, b, n);
        nBlocks -= n;
        to += 16 * n;
        from += 16 * n;
    }
}

int CAesImpl::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned) {
    if (!pParam || size == 0)
        return ErrBadParamValue;
    std::uint32_t lengthField = 0;
    int code;
    switch (nParam) {
    case 0:
        return readFlag(m_auth.flag, pParam, size);
    case 1:
        m_auth.associatedData = SecureBuffer(pParam, size);
        return Ok;
    case 2:
        return readNumber(m_auth.messageLength, pParam, size);
    case 3:
        return readNumber<std::uint32_t>(m_auth.tagSize, pParam, size, 1, blockSize);
    case 4:
        code = readNumber(lengthField, pParam, size);
        if (code == Ok)
            m_auth.lengthField = lengthField;
        return code;
    default:
        return ErrUnknownParam;
    }
}
