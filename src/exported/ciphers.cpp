/*
 * Works GOST 28147 and DES on state held in the objects, and computes lookup tables for DES.
 * SetKey puts the subkeys into the order of use, so that basic_crypt runs forwards through them in
 * both directions. The tables are computed at compile time from the permutation functions that the
 * two permutation operations here call too.
 */
#include <utility>

#include "cipher/des.h"
#include "cipher/des_rounds.h"
#include "cipher/gost28147.h"
#include "common/bytes.h"

/// Operations and tables of exported cipher classes under the names by which programs link to them. The
/// library itself uses none of them.

using namespace velkor;
using namespace velkor::des;

// The result goes back crosswise: its first word to N2, its second to N1.
void CGOST2814789::encrypt_state() {
    std::uint32_t block[2] = {N1, N2};
    encrypt(block, block, 1);
    N2 = block[0];
    N1 = block[1];
}

// Takes N1 as the first word of the block. After encrypt_state the two have to be exchanged before
// this undoes it.
void CGOST2814789::decrypt_state() {
    std::uint32_t block[2] = {N1, N2};
    decrypt(block, block, 1);
    N2 = block[0];
    N1 = block[1];
}

void CGOST2814789::mac_state() { macStep(N1, N2); }

int CGOST2814789::GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned& flags) {
    // as_const selects the const overload; without it the function would call itself without end.
    return std::as_const(*this).GetSpecParam(nParam, pParam, size, flags);
}

int CDes::SetKey(const void* key, std::size_t bits, bool encrypt) {
    const int code = setKey(key, bits);
    // Decryption is the same rounds with the subkeys reversed. A schedule whose setKey failed is
    // not touched.
    if (code == Ok && !encrypt)
        swap_key(m_schedule);
    return code;
}

int CTripleDes::SetKey(const void* key, std::size_t bits, bool encrypt) {
    const int code = setKey(key, bits);
    if (code != Ok)
        return code;
    // To the order of use: the passes encrypt, decrypt and encrypt, or the reverse.
    if (!encrypt)
        std::swap(m_schedules[0], m_schedules[2]);
    // Encryption reverses the middle schedule alone. Decryption reverses the first and the last,
    // which have changed places by now.
    for (int pass = 0; pass < 3; ++pass)
        if (encrypt == (pass == 1))
            swap_key(m_schedules[pass]);
    return Ok;
}

void CTripleDes::crypt_state() {
    auto& [right, left] = m_halves;
    basic_crypt(left, right, m_schedules[0]);
    // A DES pass ends with its halves crossed, so the middle pass takes them in exchanged places.
    // The final permutation of one pass and the initial one of the next would cancel, so neither
    // stands between.
    basic_crypt(right, left, m_schedules[1]);
    basic_crypt(left, right, m_schedules[2]);
}

void CDes::swap_key(std::uint32_t* subkeys) {
    // Two words belong to a round: the pairs change order, the words within a pair do not. i = 0
    // exchanges 0 with 30 and 1 with 31; i = 14 exchanges 14 with 16 and 15 with 17. Going on
    // beyond 16 would undo it.
    for (int i = 0; i < 16; i += 2) {
        std::swap(subkeys[i], subkeys[30 - i]);
        std::swap(subkeys[i + 1], subkeys[31 - i]);
    }
}

void CDes::basic_crypt(TNumberStruct<unsigned, unsigned short>& L, TNumberStruct<unsigned, unsigned short>& R,
                       const std::uint32_t* subkeys) {
    Halves h[1] = {{L.whole, R.whole}};
    rounds(h, subkeys, true);
    L.whole = h[0].left;
    R.whole = h[0].right;
}

namespace {

/// 256 words, one for each value of a byte.
template <class Word>
constexpr Table<std::uint64_t, 1, 256> tableOf(Word word) {
    Table<std::uint64_t, 1, 256> table{};
    for (unsigned x = 0; x < 256; ++x)
        table.row[0][x] = word(x);
    return table;
}

constexpr std::uint64_t joined(Halves h) { return h.right | std::uint64_t(h.left) << 32; }

constexpr std::uint64_t permuted(Halves h) {
    const Halves block = finalPermutation(h);
    // The bytes are swapped so that the word, stored in little-endian order, gives the block with
    // the left half first.
    return __builtin_bswap32(block.left) | std::uint64_t(__builtin_bswap32(block.right)) << 32;
}

} // namespace

std::uint64_t desInitialPermutation(unsigned char b0, unsigned char b1, unsigned char b2, unsigned char b3,
                                    unsigned char b4, unsigned char b5, unsigned char b6, unsigned char b7) {
    const unsigned char b[] = {b0, b1, b2, b3, b4, b5, b6, b7};
    return joined(initialPermutation(loadBig<std::uint32_t>(b), loadBig<std::uint32_t>(b + 4)));
}

std::uint64_t desFinalPermutation(unsigned char s0, unsigned char s1, unsigned char s2, unsigned char s3,
                                  unsigned char s4, unsigned char s5, unsigned char s6, unsigned char s7) {
    const unsigned char s[] = {s0, s1, s2, s3, s4, s5, s6, s7};
    // Reads the halves as joined lays them out, the right one in the low four bytes.
    return permuted({load<std::uint32_t>(s + 4), load<std::uint32_t>(s)});
}

// A permutation only moves bits, so the result for a block is the OR of the results for its single
// bytes.
constexpr Table<std::uint64_t, 1, 256> CDes::IP_tab06 =
    tableOf([](unsigned x) { return joined(initialPermutation(x << 24, 0)); });
constexpr Table<std::uint64_t, 1, 256> CDes::IP_tab7 =
    tableOf([](unsigned x) { return joined(initialPermutation(0, x)); });
constexpr Table<std::uint64_t, 1, 256> CDes::FP_tab0 = tableOf([](unsigned x) { return permuted({0, x}); });
constexpr Table<std::uint64_t, 1, 256> CDes::FP_tab31 = tableOf([](unsigned x) {
    return permuted({0, x << 8});
});

constexpr Table<unsigned char, 64, 8> CDes::weak_key_tbl = [] {
    constexpr unsigned char first[4] = {0x01, 0x1f, 0xe0, 0xfe}, last[4] = {0x01, 0x0e, 0xf1, 0xfe};
    Table<unsigned char, 64, 8> keys{};
    for (unsigned i = 0; i < 64; ++i) {
        // Three choices are free and the fourth is their xor, which makes 4 * 4 * 4 = 64 keys. i =
        // 6 chooses 2, 1, 0 and 3: e0 1f 01 fe, then f1 0e 01 fe.
        const unsigned choice[4] = {i & 3, i >> 2 & 3, i >> 4, (i ^ i >> 2 ^ i >> 4) & 3};
        for (int j = 0; j < 4; ++j) {
            keys.row[i][j] = first[choice[j]];
            keys.row[i][4 + j] = last[choice[j]];
        }
    }
    return keys;
}();
