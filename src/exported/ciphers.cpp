#include <utility>

#include "cipher/aes.h"
#include "cipher/des.h"
#include "cipher/des_rounds.h"
#include "cipher/gost28147.h"

/// Operations and tables of exported cipher classes under the names by which programs link to them. The
/// library itself uses none of them.

using namespace velkor;
using namespace velkor::des;

void CAesImpl::preset_key_128(const unsigned char* key) {
    m_rounds = 10;
    expandKey(key);
}
void CAesImpl::preset_key_192(const unsigned char* key) {
    m_rounds = 12;
    expandKey(key);
}
void CAesImpl::preset_key_256(const unsigned char* key) {
    m_rounds = 14;
    expandKey(key);
}
void CAesImpl::inv_key(unsigned) {} // expandKey has made both schedules

void CAesImpl::encrypt_state_128() { encrypt(state, state, 1); }
void CAesImpl::encrypt_state_192() { encrypt(state, state, 1); }
void CAesImpl::encrypt_state_256() { encrypt(state, state, 1); }
void CAesImpl::decrypt_state_128() { decrypt(state, state, 1); }
void CAesImpl::decrypt_state_192() { decrypt(state, state, 1); }
void CAesImpl::decrypt_state_256() { decrypt(state, state, 1); }

void CGOST2814789::encrypt_state() {
    std::uint32_t block[2] = {N1, N2};
    encrypt(block, block, 1);
    N2 = block[0];
    N1 = block[1];
}

void CGOST2814789::decrypt_state() {
    std::uint32_t block[2] = {N1, N2};
    decrypt(block, block, 1);
    N2 = block[0];
    N1 = block[1];
}

void CGOST2814789::mac_state() { macStep(N1, N2); }

int CDes::SetKey(const void* key, std::size_t bits, bool encrypt) {
    const int code = setKey(key, bits);
    if (code == Ok && !encrypt)
        swap_key(m_schedule);
    return code;
}

void CDes::swap_key(std::uint32_t* subkeys) {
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
    return __builtin_bswap32(block.left) | std::uint64_t(__builtin_bswap32(block.right)) << 32;
}

} // namespace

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
        const unsigned choice[4] = {i & 3, i >> 2 & 3, i >> 4, (i ^ i >> 2 ^ i >> 4) & 3};
        for (int j = 0; j < 4; ++j) {
            keys.row[i][j] = first[choice[j]];
            keys.row[i][4 + j] = last[choice[j]];
        }
    }
    return keys;
}();
