/*
 * Expands a key into a table of two words per round plus two, and runs blocks of two words through
 * it, forwards to encrypt and backwards to decrypt. The rotation counts come from the data itself.
 * A round count set as a parameter waits in m_nextRounds until setKey builds a table for it, so
 * the table and m_rounds stay in step.
 */
#include "cipher/rc5.h"

#include <algorithm>
#include <bit>
#include <string.h>

#include "common/bytes.h"
#include "common/stack.h"

using namespace velkor;

namespace {

/// Odd((e - 2) * 2^w) and Odd((phi - 1) * 2^w) for the base of natural logarithms and the golden ratio.
template <class Word>
constexpr Word magicP = static_cast<Word>(0xb7e151628aed2a6b >> (64 - 8 * sizeof(Word))) | 1;
// With 32-bit words the shift leaves 0x9e3779b9, which is odd already, while magicP goes from
// 0xb7e15162 to 0xb7e15163.
template <class Word>
constexpr Word magicQ = static_cast<Word>(0x9e3779b97f4a7c15 >> (64 - 8 * sizeof(Word))) | 1;

template <class Word>
Word rotateLeft(Word word, Word n) {
    // Only the low 5 or 6 bits of n count, so callers may pass a whole data word.
    return std::rotl(word, int(n % (8 * sizeof(Word))));
}

template <class Word>
Word rotateRight(Word word, Word n) {
    return std::rotr(word, int(n % (8 * sizeof(Word))));
}

} // namespace

template <class Word>
int TRC5<Word>::setKey(const void* key, std::size_t bits) {
    if (bits < 1 || bits > keyBits.max)
        return ErrBadKeySize;
    // A partial byte counts as a whole one: 12 bits read 2 bytes of key.
    m_nKeySize = (bits + 7) / 8;
    m_rounds = m_nextRounds;
    Word l[keyBits.max / 8 / sizeof(Word)] = {};
    WipeAtExit wiped(l);
    memcpy(l, key, m_nKeySize);
    // A 128-bit key with 32-bit words and 12 rounds gives c = 4, t = 26 and 78 mixing steps. c is
    // at least 1, as the remainder by c below needs.
    const std::size_t c = (m_nKeySize + sizeof(Word) - 1) / sizeof(Word), t = 2 * (m_rounds + 1);
    m_table[0] = magicP<Word>;
    for (std::size_t i = 1; i < t; ++i)
        m_table[i] = m_table[i - 1] + magicQ<Word>;
    Word a = 0, b = 0;
    for (std::size_t n = 0, i = 0, j = 0; n < 3 * std::max(t, c); ++n, i = (i + 1) % t, j = (j + 1) % c) {
        a = m_table[i] = rotateLeft<Word>(m_table[i] + a + b, 3);
        // The sum a + b already holds the new a, both as addend and as rotation count.
        b = l[j] = rotateLeft<Word>(l[j] + a + b, a + b);
    }
    return Ok;
}

template <class Word>
void TRC5<Word>::clear() {
    // Besides the table, this drops a round count chosen by SetSpecParam: the next key gets 12
    // again.
    wipe(m_table);
    m_rounds = 0;
    m_nextRounds = defaultRounds;
    m_nKeySize = 16;
}

template <class Word>
void TRC5<Word>::encrypt(void* out, const void* in, std::size_t nBlocks) const {
    markStack();
    auto to = static_cast<unsigned char*>(out);
    auto from = static_cast<const unsigned char*>(in);
    for (; nBlocks > 0; --nBlocks, to += blockSize, from += blockSize) {
        // Both words are read before either is written, so out may be the same buffer as in.
        Word a = load<Word>(from) + m_table[0], b = load<Word>(from + sizeof(Word)) + m_table[1];
        for (std::uint32_t i = 1; i <= m_rounds; ++i) {
            a = rotateLeft<Word>(a ^ b, b) + m_table[2 * i];
            b = rotateLeft<Word>(b ^ a, a) + m_table[2 * i + 1];
        }
        store(to, a);
        store(to + sizeof(Word), b);
    }
}

template <class Word>
void TRC5<Word>::decrypt(void* out, const void* in, std::size_t nBlocks) const {
    markStack();
    auto to = static_cast<unsigned char*>(out);
    auto from = static_cast<const unsigned char*>(in);
    for (; nBlocks > 0; --nBlocks, to += blockSize, from += blockSize) {
        Word a = load<Word>(from), b = load<Word>(from + sizeof(Word));
        for (std::uint32_t i = m_rounds; i > 0; --i) {
            // b goes first because its rotation count was the finished a; the restored b is then
            // the count that a needs.
            b = rotateRight<Word>(b - m_table[2 * i + 1], a) ^ a;
            a = rotateRight<Word>(a - m_table[2 * i], b) ^ b;
        }
        store<Word>(to, a - m_table[0]);
        store<Word>(to + sizeof(Word), b - m_table[1]);
    }
}

template <class Word>
int TRC5<Word>::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned) {
    if (nParam != 0)
        return ErrUnknownParam;
    if (!pParam)
        return ErrNullPointer;
    if (size == 0)
        return ErrBadParamValue;
    if (size != 4)
        return ErrBadLength;
    const auto rounds = load<std::uint32_t>(pParam);
    // 255 rounds use entries up to 2 * 255 + 1 = 511, the last of m_table.
    if (rounds > maxRounds)
        return ErrBadParamValue;
    m_nextRounds = rounds;
    return Ok;
}

template <class Word>
int TRC5<Word>::GetSpecParam(unsigned nParam, void* pParam, std::size_t& size, unsigned&) const {
    if (nParam != 0)
        return ErrUnknownParam;
    if (!pParam)
        return ErrNullPointer;
    if (size == 0)
        return ErrBadParamValue;
    if (size < 4)
        return ErrBadLength;
    // This is the count for the next key, which may differ from the one the present table was
    // built with.
    store(pParam, m_nextRounds);
    size = 4;
    return Ok;
}

template class TRC5<std::uint32_t>;
template class TRC5<std::uint64_t>;
