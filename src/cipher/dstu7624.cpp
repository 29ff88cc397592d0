/*
 * Derives the DSTU 7624 round keys and runs the cipher over blocks held as columns of 64-bit
 * words. setKey first puts the pending S-boxes and matrices into force and then computes the keys
 * through them, so it has to succeed before encrypt or decrypt is of use. In both directions
 * overBlocks cuts the run into groups of one or two blocks; the first and last keys are added or
 * subtracted modulo 2^64, the inner ones are XORed in mix. Decryption reorders its inverse rounds
 * to fit that same mix, which is why it needs a second set of inner keys.
 */
#include "cipher/dstu7624.h"

#include <string.h>

#include "common/stack.h"

using namespace velkor;

namespace {

using Word = unsigned long;
using Sbox = Dstu7624Layers::Sbox;
using FoldedRow = Dstu7624Layers::FoldedRow;

constexpr unsigned byteOf(Word word, int r) { return word >> 8 * r & 255; }

/// The column from which the row shift, or with direction -1 its inverse, brings byte r of column j.
template <int nb, int direction>
constexpr int source(int j, int r) {
    // Row r shifts by r * nb / 8 columns, at most nb - 1, so adding nb keeps the dividend from
    // going negative. With nb = 4 and r = 2 the shift is 1: column 0 reads from column 3 forwards
    // and from column 1 with direction -1.
    return (j - direction * (r * nb / 8) + nb) % nb;
}

/// One round on a block of nb columns: S-boxes, row shift and matrix of the direction, then XOR with key.
template <int nb, int direction>
[[gnu::always_inline]] inline void mix(const FoldedRow* table, Word (&s)[nb], const Word* key) {
    // A new column takes bytes from several old ones, so s must stay whole until the last column
    // is done.
    Word mixed[nb];
#pragma GCC unroll 8
    for (int j = 0; j < nb; ++j) {
        mixed[j] = key[j];
#pragma GCC unroll 8
        for (int r = 0; r < 8; ++r)
            mixed[j] ^= table[r][byteOf(s[source<nb, direction>(j, r)], r)];
    }
#pragma GCC unroll 8
    for (int j = 0; j < nb; ++j)
        s[j] = mixed[j];
}

// A forward round whose key the caller brings in itself: the last round adds it instead of XORing,
// and setKey combines words in its own order.
template <int nb>
void mix(const FoldedRow* table, Word (&s)[nb]) {
    static constexpr Word noKey[nb] = {};
    markStack();
    forgetLoads(); // of the key, in setKey
    mix<nb, 1>(table, s, noKey);
}

/// The inverse matrix alone on one column: the table's S-boxes undo those of the argument.
Word unmix(const Sbox* sboxes, const FoldedRow* inverse, Word column) {
    Word r = 0;
    for (int i = 0; i < 8; ++i)
        r ^= inverse[i][sboxes[i % 4][byteOf(column, i)]];
    return r;
}

template <int lanes, int rounds, int nb>
inline void encryptBlocks(const FoldedRow* table, const Word (*keys)[nb], unsigned char* out,
                          const unsigned char* in) {
    markStack();
    Word blocks[lanes][nb];
    // The whole group is copied before anything goes to out, so out and in may be the same buffer.
    memcpy(blocks, in, sizeof blocks);
    for (auto& s : blocks)
        for (int j = 0; j < nb; ++j)
            s[j] += keys[0][j];
    for (int i = 1; i < rounds; ++i) {
#pragma GCC unroll 2
        for (int lane = 0; lane < lanes; ++lane)
            mix<nb, 1>(table, blocks[lane], keys[i]);
    }
    for (auto& s : blocks) {
        mix<nb>(table, s);
        for (int j = 0; j < nb; ++j)
            s[j] += keys[rounds][j];
    }
    memcpy(out, blocks, sizeof blocks);
}

/// inverseKeys: the keys between the first and the last, multiplied by the inverse matrix.
template <int lanes, int rounds, int nb>
inline void decryptBlocks(const Dstu7624Layers& forward, const Dstu7624Layers& inverse,
                          const Word (*keys)[nb], const Word (*inverseKeys)[nb], unsigned char* out,
                          const unsigned char* in) {
    const FoldedRow* const table = inverse.folded();
    markStack();
    Word blocks[lanes][nb];
    memcpy(blocks, in, sizeof blocks);
    // Taking off the last key and then the matrix leaves what the S-boxes and row shift of the
    // last round produced.
    for (auto& s : blocks)
        for (int j = 0; j < nb; ++j)
            s[j] = unmix(forward.sboxes(), table, s[j] - keys[rounds][j]);
    // Each pass undoes the S-boxes and row shift of round i + 1, then key i and the matrix of
    // round i. The matrix distributes over XOR, so the key can come after it, provided it was
    // multiplied by the inverse matrix as well.
    for (int i = rounds - 1; i > 0; --i) {
#pragma GCC unroll 2
        for (int lane = 0; lane < lanes; ++lane)
            mix<nb, -1>(table, blocks[lane], inverseKeys[i]);
    }
    // Straight to out: the stack keeps no plaintext.
    for (auto& s : blocks)
        for (int j = 0; j < nb; ++j, out += sizeof(Word)) {
            // Round 1 has no matrix left to undo here, so this step reads the plain inverse
            // S-boxes and not the folded table.
            Word last = 0;
            for (int r = 0; r < 8; ++r)
                last |= Word(inverse.sboxes()[r % 4][byteOf(s[source<nb, -1>(j, r)], r)]) << 8 * r;
            store(out, last - keys[0][j]);
        }
}

/// Calls crypt<lanes>(out, in) over n blocks, with two of them side by side where they are short: that hides
/// the latency of the look-ups.
template <int nb, class Crypt>
void overBlocks(void* out, const void* in, std::size_t n, Crypt crypt) {
    constexpr int lanes = nb == 2 ? 2 : 1;
    constexpr std::size_t size = 8 * nb;
    auto to = static_cast<unsigned char*>(out);
    auto from = static_cast<const unsigned char*>(in);
    for (; n >= lanes; n -= lanes, to += lanes * size, from += lanes * size)
        crypt(std::integral_constant<int, lanes>(), to, from);
    // Reached only with two lanes and an odd n: five blocks run as two pairs and then one alone.
    if (n > 0)
        crypt(std::integral_constant<int, 1>(), to, from);
}

} // namespace

template <unsigned blockBits, unsigned bits, unsigned rounds>
int TDSTU76242014<blockBits, bits, rounds>::setKey(const void* key, std::size_t keyLength) {
    // The length counts bits. A wrong one returns before anything changes, so the former key and
    // tables stay in force.
    if (keyLength != bits)
        return ErrBadLength;
    // Tables change only together with the keys, because round keys derived through one set do not
    // fit another.
    m_forward = m_nextForward;
    m_inverse = m_nextInverse;
    const FoldedRow* const table = m_forward.folded();

    // The lowest word of kt starts at the block words plus the key words plus 1, for example 2 + 4
    // + 1 = 7 for a 128-bit block with a 256-bit key; the others start at zero.
    Word k[nk], kt[nb] = {nb + nk + 1}, t[nb], s[nb];
    WipeAtExit wipedK(k), wipedKt(kt), wipedT(t), wipedS(s);
    memcpy(k, key, sizeof k);

    // The intermediate key.
    for (int j = 0; j < nb; ++j)
        kt[j] += k[j];
    // The first nb key words go in, then the last nb, then the first again. For a key as long as
    // the block these are the same words.
    mix<nb>(table, kt);
    for (int j = 0; j < nb; ++j)
        kt[j] ^= k[nk - nb + j];
    mix<nb>(table, kt);
    for (int j = 0; j < nb; ++j)
        kt[j] += k[j];
    mix<nb>(table, kt);

    for (unsigned i = 0; i <= rounds / 2; ++i) {
        RoundKey& even = m_keys[2 * i];
        // A key as long as the block turns by a word each time; of a longer one the halves alternate.
        const unsigned first = nk == nb ? i : i / 2 + i % 2 * nb;
        // With nb = 2, nk = 4 and i = 3, first is 1 + 2 = 3, so the words used are 3 and, wrapped
        // by % nk, 0. The constant has one bit in each 16-bit part, and i reaches 9 at most, so no
        // bit leaves its part.
        for (int j = 0; j < nb; ++j) {
            t[j] = kt[j] + (0x0001000100010001 << i);
            s[j] = t[j] + k[(first + j) % nk];
        }
        mix<nb>(table, s);
        for (int j = 0; j < nb; ++j)
            s[j] ^= t[j];
        mix<nb>(table, s);
        for (int j = 0; j < nb; ++j)
            even[j] = s[j] + t[j];
        // The last even key is the last entry of m_keys; an odd one after it would be written past
        // the end.
        if (2 * i == rounds)
            break;
        // An odd key is the even one before it, turned left by 2 nb + 3 bytes.
        constexpr std::size_t turn = 2 * nb + 3;
        // For a 16-byte block turn is 7: bytes 7 to 15 move to the front and bytes 0 to 6 follow
        // them.
        auto from = reinterpret_cast<const unsigned char*>(even);
        auto to = reinterpret_cast<unsigned char*>(m_keys[2 * i + 1]);
        memcpy(to, from + turn, blockSize - turn);
        memcpy(to + blockSize - turn, from, turn);
    }

    // These are the keys for the reordered rounds of decryptBlocks. unmix needs forward and
    // inverse S-boxes that undo each other, so whoever replaces one table has to replace its
    // counterpart too.
    for (unsigned i = 1; i < rounds; ++i)
        for (int j = 0; j < nb; ++j)
            m_inverseKeys[i][j] = unmix(m_forward.sboxes(), m_inverse.folded(), m_keys[i][j]);
    return Ok;
}

template <unsigned blockBits, unsigned bits, unsigned rounds>
void TDSTU76242014<blockBits, bits, rounds>::encrypt(void* out, const void* in, std::size_t nBlocks) const {
    // The lane count arrives as a type, so lanes() is a constant and can be a template argument.
    overBlocks<nb>(out, in, nBlocks, [this](auto lanes, unsigned char* to, const unsigned char* from) {
        encryptBlocks<lanes(), rounds>(m_forward.folded(), m_keys, to, from);
    });
}

template <unsigned blockBits, unsigned bits, unsigned rounds>
void TDSTU76242014<blockBits, bits, rounds>::decrypt(void* out, const void* in, std::size_t nBlocks) const {
    overBlocks<nb>(out, in, nBlocks, [this](auto lanes, unsigned char* to, const unsigned char* from) {
        decryptBlocks<lanes(), rounds>(m_forward, m_inverse, m_keys, m_inverseKeys, to, from);
    });
}

template <unsigned blockBits, unsigned bits, unsigned rounds>
int TDSTU76242014<blockBits, bits, rounds>::SetSpecParam(unsigned nParam, const void* pParam,
                                                         std::size_t size, unsigned) {
    if (!pParam)
        return ErrNullPointer;
    // This also covers associated data: an empty value is refused and the earlier data stays.
    if (size == 0)
        return ErrBadParamValue;
    switch (nParam) {
    case 0:
        return m_nextForward.setSboxes(pParam, size);
    case 1:
        return m_nextInverse.setSboxes(pParam, size);
    case 2:
        return m_nextForward.setMatrix(pParam, size);
    case 3:
        return m_nextInverse.setMatrix(pParam, size);
    case 4:
        return readFlag(m_auth.flag, pParam, size);
    case 5:
        m_auth.associatedData = SecureBuffer(pParam, size);
        return Ok;
    case 6:
        return readNumber(m_auth.messageLength, pParam, size);
    case 7:
        return readNumber(m_auth.tagSize, pParam, size);
    default:
        return readNumber(m_auth.lengthField, pParam, size);
    }
}

template <unsigned blockBits, unsigned bits, unsigned rounds>
void TDSTU76242014<blockBits, bits, rounds>::Counter::start(const TDSTU76242014& core,
                                                            const unsigned char* iv, unsigned char* last) {
    // last ends up holding the encrypted IV, so a later start without an IV carries on from it.
    // The first value taken from next is that block itself and is dropped; the keystream begins
    // one above it.
    core.encrypt(last, iv ? iv : last, 1);
    memcpy(m_words, last, blockSize);
    unsigned char first[blockSize];
    next(first);
}

// The header declares these same five as extern, so a further size needs a line in both places.
// The key is as long as the block or twice as long, which setKey relies on when it picks key
// words.
template class TDSTU76242014<128, 128, 10>;
template class TDSTU76242014<128, 256, 14>;
template class TDSTU76242014<256, 256, 14>;
template class TDSTU76242014<256, 512, 18>;
template class TDSTU76242014<512, 512, 18>;
