/*
 * Implements DES and triple DES on blocks of 8 bytes. The tables of the standard are folded at
 * compile time into SPbox, which joins S-boxes and permutation P. setKey checks the key if asked
 * to and expands it into a schedule in encryption order; encrypt and decrypt share that schedule
 * and differ in the direction they pass on. Both ciphers go through crypt and cryptBlocks, with
 * one pass for DES and three for triple DES, where the order of the schedules matters too.
 */
#include "cipher/des.h"

#include <bit>
#include <utility>

#include "cipher/des_rounds.h"
#include "common/bytes.h"
#include "common/stack.h"

using namespace velkor;
using namespace velkor::des;

namespace {

// Tables of FIPS 46-3. Bits are numbered from 1, the most significant one of the first byte.

// clang-format off
constexpr std::uint8_t sboxes[8][64] = {
    {14,  4, 13,  1,  2, 15, 11,  8,  3, 10,  6, 12,  5,  9,  0,  7,
      0, 15,  7,  4, 14,  2, 13,  1, 10,  6, 12, 11,  9,  5,  3,  8,
      4,  1, 14,  8, 13,  6,  2, 11, 15, 12,  9,  7,  3, 10,  5,  0,
     15, 12,  8,  2,  4,  9,  1,  7,  5, 11,  3, 14, 10,  0,  6, 13},
    {15,  1,  8, 14,  6, 11,  3,  4,  9,  7,  2, 13, 12,  0,  5, 10,
      3, 13,  4,  7, 15,  2,  8, 14, 12,  0,  1, 10,  6,  9, 11,  5,
      0, 14,  7, 11, 10,  4, 13,  1,  5,  8, 12,  6,  9,  3,  2, 15,
     13,  8, 10,  1,  3, 15,  4,  2, 11,  6,  7, 12,  0,  5, 14,  9},
    {10,  0,  9, 14,  6,  3, 15,  5,  1, 13, 12,  7, 11,  4,  2,  8,
     13,  7,  0,  9,  3,  4,  6, 10,  2,  8,  5, 14, 12, 11, 15,  1,
     13,  6,  4,  9,  8, 15,  3,  0, 11,  1,  2, 12,  5, 10, 14,  7,
      1, 10, 13,  0,  6,  9,  8,  7,  4, 15, 14,  3, 11,  5,  2, 12},
    { 7, 13, 14,  3,  0,  6,  9, 10,  1,  2,  8,  5, 11, 12,  4, 15,
     13,  8, 11,  5,  6, 15,  0,  3,  4,  7,  2, 12,  1, 10, 14,  9,
     10,  6,  9,  0, 12, 11,  7, 13, 15,  1,  3, 14,  5,  2,  8,  4,
      3, 15,  0,  6, 10,  1, 13,  8,  9,  4,  5, 11, 12,  7,  2, 14},
    { 2, 12,  4,  1,  7, 10, 11,  6,  8,  5,  3, 15, 13,  0, 14,  9,
     14, 11,  2, 12,  4,  7, 13,  1,  5,  0, 15, 10,  3,  9,  8,  6,
      4,  2,  1, 11, 10, 13,  7,  8, 15,  9, 12,  5,  6,  3,  0, 14,
     11,  8, 12,  7,  1, 14,  2, 13,  6, 15,  0,  9, 10,  4,  5,  3},
    {12,  1, 10, 15,  9,  2,  6,  8,  0, 13,  3,  4, 14,  7,  5, 11,
     10, 15,  4,  2,  7, 12,  9,  5,  6,  1, 13, 14,  0, 11,  3,  8,
      9, 14, 15,  5,  2,  8, 12,  3,  7,  0,  4, 10,  1, 13, 11,  6,
      4,  3,  2, 12,  9,  5, 15, 10, 11, 14,  1,  7,  6,  0,  8, 13},
    { 4, 11,  2, 14, 15,  0,  8, 13,  3, 12,  9,  7,  5, 10,  6,  1,
     13,  0, 11,  7,  4,  9,  1, 10, 14,  3,  5, 12,  2, 15,  8,  6,
      1,  4, 11, 13, 12,  3,  7, 14, 10, 15,  6,  8,  0,  5,  9,  2,
      6, 11, 13,  8,  1,  4, 10,  7,  9,  5,  0, 15, 14,  2,  3, 12},
    {13,  2,  8,  4,  6, 15, 11,  1, 10,  9,  3, 14,  5,  0, 12,  7,
      1, 15, 13,  8, 10,  3,  7,  4, 12,  5,  6, 11,  0, 14,  9,  2,
      7, 11,  4,  1,  9, 12, 14,  2,  0,  6, 10, 13, 15,  3,  5,  8,
      2,  1, 14,  7,  4, 10,  8, 13, 15, 12,  9,  0,  3,  5,  6, 11},
};

constexpr std::uint8_t permutationP[32] = {
    16,  7, 20, 21, 29, 12, 28, 17,
     1, 15, 23, 26,  5, 18, 31, 10,
     2,  8, 24, 14, 32, 27,  3,  9,
    19, 13, 30,  6, 22, 11,  4, 25,
};

constexpr std::uint8_t choice1[56] = {
    57, 49, 41, 33, 25, 17,  9,  1, 58, 50, 42, 34, 26, 18,
    10,  2, 59, 51, 43, 35, 27, 19, 11,  3, 60, 52, 44, 36,
    63, 55, 47, 39, 31, 23, 15,  7, 62, 54, 46, 38, 30, 22,
    14,  6, 61, 53, 45, 37, 29, 21, 13,  5, 28, 20, 12,  4,
};

constexpr std::uint8_t choice2[48] = {
    14, 17, 11, 24,  1,  5,  3, 28, 15,  6, 21, 10,
    23, 19, 12,  4, 26,  8, 16,  7, 27, 20, 13,  2,
    41, 52, 31, 37, 47, 55, 30, 40, 51, 45, 33, 48,
    44, 49, 39, 56, 34, 53, 46, 42, 50, 36, 29, 32,
};
// clang-format on

/// The bits of word, which is width wide, in the order that a table names them.
template <std::size_t n>
constexpr std::uint64_t permute(std::uint64_t word, unsigned width, const std::uint8_t (&order)[n]) {
    // The first bit named ends up highest, and the n bits fill the low end of the result. With
    // width 64, bit 57 is read by a shift of 7: the top bit of the last byte.
    std::uint64_t out = 0;
    for (std::uint8_t bit : order)
        out = out << 1 | (word >> (width - bit) & 1);
    return out;
}

} // namespace

constexpr Table<std::uint32_t, 8, 256> CDes::SPbox = [] {
    Table<std::uint32_t, 8, 256> tables{};
    for (unsigned box = 0; box < 8; ++box)
        for (unsigned x = 0; x < 256; ++x) {
            // The outer two of the six index bits choose the row, the inner four the column: x =
            // 37 (100101 in binary) gives row 3, column 2. Bits 6 and 7 drop out, so each S-box
            // fills 256 entries with four copies.
            const unsigned row = (x >> 4 & 2) | (x & 1), column = x >> 1 & 15;
            const std::uint64_t out = std::uint64_t(sboxes[box][16 * row + column]) << 4 * (7 - box);
            // The final turn by one matches the form in which the halves are kept. For box 0 and x
            // = 0 the S-box gives 14, placed as 0xe0000000; P makes that 0x00808200 and the turn
            // 0x01010400.
            tables.row[box][x] = std::rotl(std::uint32_t(permute(out, 32, permutationP)), 1);
        }
    return tables;
}();

namespace {

/// Encrypts and decrypts in turns. Between two passes the permutations cancel out and leave the exchange.
template <std::size_t blocks, std::size_t passes>
inline void cryptBlocks(unsigned char* out, const unsigned char* in,
                        const CDes::Schedule* const (&schedules)[passes], bool encrypts) {
    Halves h[blocks];
    // Loads all blocks before any is stored, so that out may be in.
    for (std::size_t i = 0; i < blocks; ++i)
        h[i] = initialPermutation(loadBig<std::uint32_t>(in + 8 * i), loadBig<std::uint32_t>(in + 8 * i + 4));
    for (std::size_t pass = 0; pass < passes; ++pass) {
        if (pass > 0)
            for (Halves& b : h)
                std::swap(b.left, b.right);
        // Directions alternate: three passes run as encrypt, decrypt, encrypt when encrypts is
        // true, and as decrypt, encrypt, decrypt when it is false.
        rounds(h, *schedules[pass], encrypts ^ (pass & 1));
    }
    for (std::size_t i = 0; i < blocks; ++i) {
        const Halves block = finalPermutation(h[i]);
        storeBig(out + 8 * i, block.left);
        storeBig(out + 8 * i + 4, block.right);
    }
}

template <bool encrypts, std::size_t passes>
void crypt(void* out, const void* in, std::size_t n, const CDes::Schedule* const (&schedules)[passes]) {
    markStack();
    auto to = static_cast<unsigned char*>(out);
    auto from = static_cast<const unsigned char*>(in);
    // Works in pairs, with a single block left over when n is odd: n = 5 gives two pairs and one
    // block.
    for (; n >= 2; n -= 2, to += 16, from += 16)
        cryptBlocks<2>(to, from, schedules, encrypts);
    if (n > 0)
        cryptBlocks<1>(to, from, schedules, encrypts);
}

constexpr std::uint32_t half = 0x0fffffff;

// word must fit in 28 bits, or its excess bits would be shifted down into the result.
constexpr std::uint32_t rotate28(std::uint32_t word, int n) { return (word << n | word >> (28 - n)) & half; }

} // namespace

void CDes::key_schedule(std::uint32_t* subkeys, const unsigned char* key, bool encrypt) {
    // choice1 skips bits 8, 16 and so on up to 64, the parity bits, so they have no influence on
    // the subkeys.
    const std::uint64_t chosen = permute(loadBig<std::uint64_t>(key), 64, choice1);
    std::uint32_t c = std::uint32_t(chosen >> 28), d = std::uint32_t(chosen) & half;
    for (int round = 0; round < 16; ++round) {
        // Four shifts by one and twelve by two add up to 28, so c and d end where they began.
        const int shift = round == 0 || round == 1 || round == 8 || round == 15 ? 1 : 2;
        c = rotate28(c, shift);
        d = rotate28(d, shift);
        const std::uint64_t subkey = permute(std::uint64_t(c) << 28 | d, 56, choice2);
        std::uint32_t odd = 0, even = 0;
        for (int group = 0; group < 4; ++group) {
            // The subkey is eight groups of six bits, the first one highest. Groups 1, 3, 5 and 7
            // go to odd and the others to even, one a byte with the two top bits zero: the first
            // round group sits at bits 42 to 47 and lands in the top byte of odd.
            odd = odd << 8 | (subkey >> (42 - 12 * group) & 63);
            even = even << 8 | (subkey >> (36 - 12 * group) & 63);
        }
        // For decryption the same subkeys are stored from the last pair to the first, so round 0
        // fills pair 15.
        std::uint32_t* const pair = subkeys + 2 * (encrypt ? round : 15 - round);
        pair[0] = odd;
        pair[1] = even;
    }
}

bool CDes::is_weak_key(const void* key) {
    // Turned by two bits, each half is what it was or its complement.
    const std::uint64_t chosen = permute(loadBig<std::uint64_t>(key), 64, choice1);
    const auto repeats = [](std::uint32_t c) {
        // Eight values of a half pass: those that repeat every two bits, and those that turn into
        // their complement, such as 0x3333333, which becomes 0xccccccc. Two halves make 8 * 8 = 64
        // keys.
        const std::uint32_t change = c ^ rotate28(c, 2);
        return change == 0 || change == half;
    };
    return repeats(std::uint32_t(chosen >> 28)) && repeats(std::uint32_t(chosen) & half);
}

bool CDes::hasOddParity(const void* key) {
    std::uint64_t bits = load<std::uint64_t>(key);
    // Folds each byte onto its lowest bit, which ends as the xor of all eight: 0x01 gives 1, 0x03
    // gives 0. Bits that slide in from the neighbouring byte stay above it and are masked off.
    for (int n : {4, 2, 1})
        bits ^= bits >> n;
    return (bits & 0x0101010101010101) == 0x0101010101010101;
}

CDes::CDes() = default;

CDes::~CDes() { clear(); }

int CDes::setKey(const void* key, std::size_t bits) {
    if (bits != 64)
        return ErrBadKeySize;
    // Both checks come before the schedule is touched, so a refused key leaves the previous one in
    // use.
    if ((m_checksParity && !hasOddParity(key)) || (m_checksWeakness && is_weak_key(key)))
        return ErrWeakKey;
    key_schedule(m_schedule, static_cast<const unsigned char*>(key), true);
    return Ok;
}

int CDes::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned) {
    if (!pParam)
        return ErrNullPointer;
    if (size != 1 && size != 4)
        return ErrBadLength;
    if (nParam > 1)
        return ErrBadParamValue;
    // All four bytes of a long value count, so 256 means on. The setting acts on later calls of
    // setKey, not on a key already held.
    const bool on = size == 1 ? load<std::uint8_t>(pParam) != 0 : load<std::uint32_t>(pParam) != 0;
    if (nParam == 0)
        m_checksParity = on;
    else
        m_checksWeakness = on;
    return Ok;
}

void CDes::encrypt(void* out, const void* in, std::size_t nBlocks) const {
    crypt<true>(out, in, nBlocks, {&m_schedule});
}

void CDes::decrypt(void* out, const void* in, std::size_t nBlocks) const {
    crypt<false>(out, in, nBlocks, {&m_schedule});
}

CTripleDes::CTripleDes() = default;

CTripleDes::~CTripleDes() { wipe(m_schedules); }

int CTripleDes::setKey(const void* key, std::size_t bits) {
    if (bits != 128 && bits != 192)
        return ErrBadKeySize;
    const std::size_t parts = bits / 64;
    auto part = [key](std::size_t i) { return static_cast<const unsigned char*>(key) + 8 * i; };
    // Parity bits make no difference.
    auto equal = [&](std::size_t i, std::size_t j) {
        return ((load<std::uint64_t>(part(i)) ^ load<std::uint64_t>(part(j))) & 0xfefefefefefefefe) == 0;
    };
    if (m_checksParity && !(hasOddParity(part(0)) && hasOddParity(part(1))))
        return ErrWeakKey;
    // Equal neighbours would cancel out, as one pass undoes the other, and leave single DES. This
    // check comes before the parity of the third part, so a key that fails both gets
    // ErrEqualKeyParts.
    if (m_checksWeakness && (equal(0, 1) || (parts == 3 && equal(1, 2))))
        return ErrEqualKeyParts;
    if (m_checksParity && parts == 3 && !hasOddParity(part(2)))
        return ErrWeakKey;
    // With two parts, i % parts takes 0, 1, 0: the first key also serves the third pass. All three
    // schedules are in encryption order.
    for (std::size_t i = 0; i < 3; ++i)
        key_schedule(m_schedules[i], part(i % parts), true);
    m_nKeyBits = bits;
    m_nKeySize = bits / 8;
    return Ok;
}

void CTripleDes::encrypt(void* out, const void* in, std::size_t nBlocks) const {
    crypt<true>(out, in, nBlocks, {m_schedules, m_schedules + 1, m_schedules + 2});
}

void CTripleDes::decrypt(void* out, const void* in, std::size_t nBlocks) const {
    // Undoes the last pass first: decrypt with the third schedule, encrypt with the second,
    // decrypt with the first.
    crypt<false>(out, in, nBlocks, {m_schedules + 2, m_schedules + 1, m_schedules});
}
