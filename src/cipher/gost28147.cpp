/*
 * Runs the 32 rounds of GOST 28147-89 on blocks split into two 32-bit halves. Every path, be it
 * bulk encryption, four blocks under four keys or the 16-round authentication step, is built from
 * the same group of eight rounds, which differs only in key order and key stride. The rounds read
 * the folded tables alone. S-boxes in the 64-byte and 128-byte formats are therefore unpacked into
 * eight rows, checked and folded before they take effect, while a ready table is copied in
 * directly.
 */
#include "cipher/gost28147.h"

#include <bit>
#include <iterator>
#include <string.h>

#include "common/bytes.h"
#include "common/stack.h"

using namespace velkor;
using std::uint32_t;

constexpr unsigned char g_gost28147_sbox_default[8][16] = {
    {10, 9, 13, 6, 14, 11, 4, 5, 15, 1, 3, 12, 7, 0, 8, 2},
    {8, 0, 12, 4, 9, 6, 7, 11, 2, 3, 1, 15, 5, 14, 10, 13},
    {15, 6, 5, 8, 14, 11, 10, 4, 12, 0, 3, 7, 2, 9, 1, 13},
    {3, 8, 13, 9, 6, 11, 15, 0, 2, 5, 12, 10, 4, 14, 1, 7},
    {15, 8, 14, 9, 7, 2, 0, 13, 12, 6, 1, 5, 11, 4, 3, 10},
    {2, 8, 9, 7, 5, 15, 0, 11, 12, 1, 13, 14, 10, 3, 6, 4},
    {3, 8, 11, 5, 6, 4, 14, 10, 2, 12, 1, 7, 9, 15, 13, 0},
    {1, 2, 3, 14, 6, 13, 11, 8, 15, 10, 12, 5, 7, 9, 0, 4},
};

constexpr unsigned char g_gost28147_sbox_default_serial[64] = {
    0xa9, 0xd6, 0xeb, 0x45, 0xf1, 0x3c, 0x70, 0x82, 0x80, 0xc4, 0x96, 0x7b, 0x23, 0x1f, 0x5e, 0xad,
    0xf6, 0x58, 0xeb, 0xa4, 0xc0, 0x37, 0x29, 0x1d, 0x38, 0xd9, 0x6b, 0xf0, 0x25, 0xca, 0x4e, 0x17,
    0xf8, 0xe9, 0x72, 0x0d, 0xc6, 0x15, 0xb4, 0x3a, 0x28, 0x97, 0x5f, 0x0b, 0xc1, 0xde, 0xa3, 0x64,
    0x38, 0xb5, 0x64, 0xea, 0x2c, 0x17, 0x9f, 0xd0, 0x12, 0x3e, 0x6d, 0xb8, 0xfa, 0xc5, 0x79, 0x04,
};

namespace {

using Tables = uint32_t[4][256];

// The four looked-up values occupy disjoint bits even after their rotation, so XOR merely joins
// them into the substituted and rotated word.
inline uint32_t f(const Tables& t, uint32_t x) {
    return t[0][x & 255] ^ t[1][x >> 8 & 255] ^ t[2][x >> 16 & 255] ^ t[3][x >> 24];
}

// Independent blocks side by side hide the latency of the look-ups.
template <int lanes>
struct Blocks {
    uint32_t n1[lanes], n2[lanes];

    void load(const unsigned char* in) {
#pragma GCC unroll 8
        for (int i = 0; i < lanes; ++i) {
            n1[i] = velkor::load<uint32_t>(in + 8 * i);
            n2[i] = velkor::load<uint32_t>(in + 8 * i + 4);
        }
    }

    // The last round exchanges the halves like every other one, so they are written back exchanged.
    void store(unsigned char* out) const {
#pragma GCC unroll 8
        for (int i = 0; i < lanes; ++i) {
            velkor::store(out + 8 * i, n2[i]);
            velkor::store(out + 8 * i + 4, n1[i]);
        }
    }

    /// Eight rounds with the key words 0 to 7, or 7 to 0; stride: words from one lane's key to the next
    /// one's.
    template <bool forward, int stride = 0>
    [[gnu::always_inline]] void eightRounds(const Tables& t, const uint32_t* key) {
        forgetLoads();
#pragma GCC unroll 4
        // Two rounds a step: the halves take turns as input and target, so nothing has to be
        // exchanged. Backward, the first step uses key words 7 and 6.
        for (int j = 0; j < 8; j += 2) {
#pragma GCC unroll 8
            for (int i = 0; i < lanes; ++i)
                n2[i] ^= f(t, n1[i] + key[stride * i + (forward ? j : 7 - j)]);
#pragma GCC unroll 8
            for (int i = 0; i < lanes; ++i)
                n1[i] ^= f(t, n2[i] + key[stride * i + (forward ? j + 1 : 6 - j)]);
        }
    }
};

// Four groups of eight rounds. Encryption takes the key words forward three times and then
// backward; decryption takes them forward once and then backward three times. The middle two
// groups are thus the only difference.
template <bool encrypt, int lanes>
inline void crypt(const Tables& t, const uint32_t* key, unsigned char* out, const unsigned char* in) {
    Blocks<lanes> b;
    b.load(in);
    b.template eightRounds<true>(t, key);
    for (int pass = 0; pass < 2; ++pass)
        b.template eightRounds<encrypt>(t, key);
    b.template eightRounds<false>(t, key);
    b.store(out);
}

template <bool encrypt>
void cryptRun(const Tables& t, const uint32_t* key, void* to, const void* from, std::size_t n) {
    constexpr int lanes = 4;
    markStack();
    auto out = static_cast<unsigned char*>(to);
    auto in = static_cast<const unsigned char*>(from);
    // Ten blocks go as two runs of four and two single ones. Each run is loaded completely before
    // it is stored, so out may equal in.
    for (; n >= lanes; n -= lanes, in += 8 * lanes, out += 8 * lanes)
        crypt<encrypt, lanes>(t, key, out, in);
    for (; n > 0; --n, in += 8, out += 8)
        crypt<encrypt, 1>(t, key, out, in);
}

} // namespace

CGOST2814789::CGOST2814789() : m_key{} { set_sbox_unpacked(g_gost28147_sbox_default); }

CGOST2814789::~CGOST2814789() { clear(); }

int CGOST2814789::setKey(const void* key, std::size_t bits) {
    if (bits != 8 * sizeof m_key)
        return ErrBadKeySize;
    memcpy(m_key, key, sizeof m_key);
    return Ok;
}

void CGOST2814789::encrypt(void* out, const void* in, std::size_t nBlocks) const {
    cryptRun<true>(m_table.row, m_key, out, in, nBlocks);
}

void CGOST2814789::decrypt(void* out, const void* in, std::size_t nBlocks) const {
    cryptRun<false>(m_table.row, m_key, out, in, nBlocks);
}

void CGOST2814789::encryptWithKeys(void* out, const void* in, const void* keys) const {
    markStack();
    // The copy lets keys have any alignment. With a stride of 8, lane i reads words 8i to 8i + 7;
    // the core's own key plays no part, but its S-box does.
    uint32_t words[4 * 8];
    memcpy(words, keys, sizeof words);
    Blocks<4> b;
    b.load(static_cast<const unsigned char*>(in));
    for (int pass = 0; pass < 3; ++pass)
        b.eightRounds<true, 8>(m_table.row, words);
    b.eightRounds<false, 8>(m_table.row, words);
    b.store(static_cast<unsigned char*>(out));
}

// Unlike a full encryption, this returns the halves in their own places, ready for the next block
// to be mixed in.
void CGOST2814789::macStep(uint32_t& n1, uint32_t& n2) const {
    markStack();
    Blocks<1> b{{n1}, {n2}};
    b.eightRounds<true>(m_table.row, m_key);
    b.eightRounds<true>(m_table.row, m_key);
    n1 = b.n1[0];
    n2 = b.n2[0];
}

void CGOST2814789::Counter::start(const CGOST2814789& core, const unsigned char* iv, unsigned char*) {
    m_n3 = m_n4 = 0;
    if (!iv)
        return;
    unsigned char block[8];
    core.encrypt(block, iv, 1);
    m_n3 = load<uint32_t>(block);
    m_n4 = load<uint32_t>(block + 4);
    // Steps past the encrypted IV itself: the block written here is dropped, and the first
    // keystream block comes from the values after one count.
    next(block);
}

int CGOST2814789::check_sbox_out(const unsigned char (*rows)[16]) {
    for (int i = 0; i < 8 * 16; ++i)
        if (rows[i / 16][i % 16] > 15)
            return ErrBadParamValue;
    return Ok;
}

// Sixteen entries fill all 16 bits only if none repeats. A row with two 3s and no 7 gives 0xff7f.
// The mask keeps the shift in range but would let 19 pass as 3, so the range check is needed as
// well.
int CGOST2814789::check_sbox_perm(const unsigned char (*rows)[16]) {
    for (int j = 0; j < 8; ++j) {
        unsigned seen = 0;
        for (int i = 0; i < 16; ++i)
            seen |= 1u << (rows[j][i] & 15);
        if (seen != 0xffff)
            return ErrBadParamValue;
    }
    return Ok;
}

int CGOST2814789::set_sbox_unpacked(const unsigned char (*rows)[16]) {
    // Both checks precede the first write, so a refused S-box leaves the table in force untouched.
    if (check_sbox_out(rows) != Ok || check_sbox_perm(rows) != Ok)
        return ErrBadParamValue;
    for (int t = 0; t < 4; ++t)
        for (int high = 0; high < 16; ++high)
            for (int low = 0; low < 16; ++low) {
                // The odd row serves the high half of the byte. With the default S-box, t = 0 and
                // index 0 give 8 << 4 | 10 = 0x8a, stored as 0x8a << 11 = 0x45000.
                const uint32_t byte = rows[2 * t + 1][high] << 4 | rows[2 * t][low];
                m_table.row[t][16 * high + low] = std::rotl(byte << 8 * t, 11);
            }
    return Ok;
}

int CGOST2814789::set_sbox_serial(const unsigned char* packed) {
    unsigned char rows[8][16];
    for (int i = 0; i < 64; ++i) {
        // The first default byte, 0xa9, yields entries 10 and 9 of row 0.
        rows[i / 8][2 * (i % 8)] = packed[i] >> 4;
        rows[i / 8][2 * (i % 8) + 1] = packed[i] & 15;
    }
    return set_sbox_unpacked(rows);
}

int CGOST2814789::set_sbox_reverse_serial(const unsigned char* packed) {
    unsigned char serial[64];
    for (int i = 0; i < 64; ++i)
        serial[i] = static_cast<unsigned char>(packed[i] >> 4 | packed[i] << 4);
    return set_sbox_serial(serial);
}

int CGOST2814789::set_sbox_striped(const unsigned char* packed) {
    unsigned char rows[8][16];
    for (int i = 0; i < 64; ++i) {
        // Byte 17 carries entry 1 of row 2 in its low half and of row 3 in its high half.
        rows[i / 16 * 2][i % 16] = packed[i] & 15;
        rows[i / 16 * 2 + 1][i % 16] = packed[i] >> 4;
    }
    return set_sbox_unpacked(rows);
}

int CGOST2814789::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned flags) {
    static constexpr std::size_t sizes[] = {128, 64, 64, sizeof m_table, 64};
    if (nParam != 0)
        return ErrUnknownParam;
    if (!pParam)
        return ErrNullPointer;
    if (size == 0)
        return ErrBadParamValue;
    // Must come before the size check, which uses flags as an index.
    if (flags >= std::size(sizes))
        return ErrBadFormat;
    if (size != sizes[flags])
        return ErrBadLength;
    auto bytes = static_cast<const unsigned char*>(pParam);
    switch (flags) {
    case 0:
        return set_sbox_unpacked(reinterpret_cast<const unsigned char(*)[16]>(bytes));
    case 1:
        return set_sbox_serial(bytes);
    case 2:
        return set_sbox_striped(bytes);
    case 3:
        // These words are already folded and rotated, in the layout GetSpecParam hands out, so a
        // saved table can be restored as it is.
        memcpy(m_table.row, bytes, sizeof m_table);
        return Ok;
    default:
        return set_sbox_reverse_serial(bytes);
    }
}

int CGOST2814789::GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& flags) const {
    if (nParam != 0)
        return ErrUnknownParam;
    const bool fits = size >= sizeof m_table;
    // The needed size is reported even on failure, so a call with size 0 can ask for it. The
    // length is tested before the pointer, hence such a query with a null pointer returns
    // ErrBadLength.
    size = sizeof m_table;
    if (!fits)
        return ErrBadLength;
    if (!pParam)
        return ErrNullPointer;
    memcpy(pParam, m_table.row, sizeof m_table);
    flags = 3;
    return Ok;
}
