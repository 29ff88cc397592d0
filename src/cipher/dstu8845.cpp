#include "cipher/dstu8845.h"

#include <string.h>

#include "common/bytes.h"
#include "common/stack.h"

using namespace velkor;

namespace {

using Word = unsigned long;

/// Multiples of a word over GF(2^8): byte j of entry b is b * byte j of the word.
constexpr Table<Word, 1, 256> multiples(Word word) {
    Table<Word, 1, 256> r{};
    for (int b = 1; b < 256; ++b) {
        // Double the entry of b / 2 byte by byte, modulo x^8 + x^4 + x^3 + x^2 + 1.
        const Word half = r.row[0][b / 2], top = half >> 7 & 0x0101010101010101;
        r.row[0][b] = (half & 0x7f7f7f7f7f7f7f7f) << 1 ^ top * 0x1d ^ (b & 1 ? word : 0);
    }
    return r;
}

// A word is a polynomial in y over GF(2^8), modulo y^8 + D7 y^7 + 3F y^6 + 04 y^5 + 12 y^4 + 5E y^3 + 04:
// this is y^8, and y^-1 without the shift.
constexpr auto overflow = multiples(0xd73f04125e000004);
constexpr auto underflow = multiples(0x47fcc6018a990000);

inline Word timesY(Word w) { return w << 8 ^ overflow.row[0][w >> 56]; }
inline Word overY(Word w) { return w >> 8 ^ underflow.row[0][w & 255]; }

/// Sixteen clocks, after which the cells stand in their places again: out gets the word that follows each
/// clock, or with stir the machine's output goes back into the register.
template <bool stir, class State>
[[gnu::always_inline]] inline void clock16(const Dstu7624Layers::FoldedRow* table, State& s, Word* out) {
    Word r1 = s.r1, r2 = s.r2;
#pragma GCC unroll 16
    for (int t = 0; t < 16; ++t) {
        auto cell = [&](int i) -> Word& { return s.cells[(t + i) % 16]; };
        Word next = timesY(cell(0)) ^ overY(cell(11)) ^ cell(13);
        if (stir)
            next ^= (cell(15) + r1) ^ r2;
        Word mixed = 0;
#pragma GCC unroll 8
        for (int r = 0; r < 8; ++r)
            mixed ^= table[r][r1 >> 8 * r & 255];
        r1 = r2 + cell(13);
        r2 = mixed;
        cell(0) = next;
        if (!stir)
            out[t] = (next + r1) ^ r2 ^ cell(1);
    }
    s.r1 = r1;
    s.r2 = r2;
}

} // namespace

template <unsigned bits>
int TDSTU88452019<bits>::setKey(const void* key, std::size_t keyLength) {
    if (keyLength != bits)
        return ErrBadLength;
    memcpy(m_key, key, sizeof m_key);
    m_layers = m_nextLayers;
    m_newKey = true;
    return Ok;
}

template <unsigned bits>
void TDSTU88452019<bits>::clear() {
    wipe(m_state);
    wipe(m_key);
    m_running = m_newKey = false;
}

template <unsigned bits>
int TDSTU88452019<bits>::init(const void* iv, std::size_t len) {
    if (len != (iv ? ivSize : 0))
        return ErrBadLength;
    constexpr unsigned char zeros[ivSize] = {};
    if (iv || m_newKey)
        start(iv ? iv : zeros);
    else
        next_state_init();
    return Ok;
}

template <unsigned bits>
void TDSTU88452019<bits>::start(const void* iv) {
    const Word* const k = m_key;
    Word v[4];
    memcpy(v, iv, sizeof v);
    if constexpr (bits == 256)
        m_state = {{k[3] ^ v[0], k[2], k[1] ^ v[1], k[0] ^ v[2], k[3], k[2] ^ v[3], ~k[1], ~k[0], //
                    k[3], k[2], ~k[1], k[0], k[3], ~k[2], k[1], ~k[0]},
                   0,
                   0};
    else
        m_state = {{k[7] ^ v[0], k[6], k[5], k[4] ^ v[1], k[3], k[2] ^ v[2], k[1], ~k[0], //
                    k[4] ^ v[3], ~k[6], k[5], ~k[7], k[3], k[2], ~k[1], k[0]},
                   0,
                   0};
    next_state_init();
    m_running |= m_newKey;
    m_newKey = false;
}

template <unsigned bits>
void TDSTU88452019<bits>::next_state_init() {
    for (int i = 0; i < 2; ++i)
        clock16<true>(m_layers.folded(), m_state, nullptr);
    markStack();
}

template <unsigned bits>
void TDSTU88452019<bits>::crypt(void* out, const void* in, std::size_t nBlocks) {
    if (!m_running)
        init(nullptr, 0);
    auto to = static_cast<unsigned char*>(out);
    auto from = static_cast<const unsigned char*>(in);
    Word keystream[16];
    State state = m_state;
    for (; nBlocks > 0; --nBlocks, to += blockSize, from += blockSize) {
        clock16<false>(m_layers.folded(), state, keystream);
        xorBytes(to, from, keystream, blockSize);
    }
    m_state = state;
    markStack(); // at the end, as the rounds need all registers
}

template <unsigned bits>
int TDSTU88452019<bits>::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned) {
    return pParam ? m_nextLayers.set(nParam, pParam, size) : ErrNullPointer;
}

template class TDSTU88452019<256>;
template class TDSTU88452019<512>;
