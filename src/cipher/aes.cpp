/*
 * Expands AES keys and runs blocks through one of two engines: look-up tables for a single block,
 * bit planes for longer runs. expandKey stores one schedule in three forms, as words for table
 * encryption, as inverse words for table decryption and as planes for runs in both directions, so
 * it has to come before encrypt and decrypt. The functions called by name work on m_encryption and
 * state alone, and take their round count from their name or argument.
 */
#include "cipher/aes.h"

#include <bit>
#include <string.h>

#include "cipher/aes_planes.h"
#include "cipher/aes_tables.h"
#include "common/stack.h"

using namespace velkor;
using namespace velkor::aes;

namespace {

/// SubBytes on the four bytes of a word, without look-ups.
std::uint32_t subWord(std::uint32_t word) {
    std::uint32_t b[8];
    // Word i collects bit i of each byte in that byte's lowest place, so one pass of the circuit
    // substitutes four bytes.
    for (int i = 0; i < 8; ++i)
        b[i] = word >> i & 0x01010101;
    subBytes(b);
    word = 0;
    // The circuit complements whole words, so the bits beside the lowest of each byte must be
    // masked off.
    for (int i = 0; i < 8; ++i)
        word |= (b[i] & 0x01010101) << i;
    return word;
}

/// Four bytes at a time, times x.
std::uint32_t timesX(std::uint32_t w) { return (w & 0x7f7f7f7f) << 1 ^ (w >> 7 & 0x01010101) * 0x1b; }

std::uint32_t invMixColumn(std::uint32_t w) {
    // The row factors 14, 11, 13 and 9 are put together from doublings: 8+4+2, 9+2, 9+4 and 8+1.
    const std::uint32_t x2 = timesX(w), x4 = timesX(x2), x8 = timesX(x4), x9 = x8 ^ w;
    return (x8 ^ x4 ^ x2) ^ std::rotr(x9 ^ x2, 8) ^ std::rotr(x9 ^ x4, 16) ^ std::rotr(x9, 24);
}

/// The key schedule (FIPS 197, 5.2).
void expand(std::uint32_t* w, const void* key, unsigned rounds) {
    // Key length in words: 10, 12 or 14 rounds give 4, 6 or 8.
    const unsigned nk = rounds - 6;
    memcpy(w, key, 4 * nk);
    std::uint8_t constant = 1;
    for (unsigned i = nk; i < 4 * (rounds + 1); ++i) {
        std::uint32_t t = w[i - 1];
        if (i % nk == 0) {
            // Byte 0 is the lowest of the word, so RotWord is a rotation to the right and the
            // constant goes into the low bits.
            t = subWord(std::rotr(t, 8)) ^ constant;
            constant = times2(constant);
        } else if (nk == 8 && i % nk == 4) {
            t = subWord(t);
        }
        w[i] = w[i - nk] ^ t;
    }
}

/// Makes a schedule that of the equivalent inverse cipher (FIPS 197, 5.3.5).
void invert(std::uint32_t* w, unsigned rounds) {
    // The first and last round keys stay as they are, since no MixColumns lies next to them: with
    // 10 rounds, words 4 to 39 change.
    for (unsigned i = 4; i < 4 * rounds; ++i)
        w[i] = invMixColumn(w[i]);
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
    expand(m_encryption, key, m_rounds);
    memcpy(m_decryption, m_encryption, sizeof m_decryption);
    invert(m_decryption, m_rounds);
    for (unsigned round = 0; round <= m_rounds; ++round) {
        unsigned char block[16];
        memcpy(block, m_encryption + 4 * round, 16);
        // The last key meets rows that have been put in order.
        if (round < m_rounds)
            shiftRows(block, round % 4);
        // With the same block in all eight places, each byte of a plane becomes 0x00 or 0xff, and
        // one XOR adds the key to eight blocks.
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
    wipe(state);
}

void CAesImpl::clear() {
    wipeKeys();
    m_auth = defaults();
}

void CAesImpl::encrypt(void* out, const void* in, std::size_t nBlocks) const {
    // In planes, one block would cost as much as eight.
    if (nBlocks == 1)
        return tableBlock<true>(out, in, m_encryption, m_rounds);
    inPlanes(out, in, nBlocks, [this](Plane(&b)[8]) {
        markStack();
        auto key = m_planes;
        addKey(b, key);
        // 10, 12 or 14 rounds: ShiftRows has been put off 1, 2, 3, 4, 5 ... times when MixColumns comes.
        encryptRound<1>(b, ++key);
        // Row offsets repeat after four rounds. With 10 rounds this loop does rounds 2 to 9; with
        // 12 it does the same and leaves 10 and 11 to the branch below.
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
        // After 10 or 14 rounds two ShiftRows are still owed; after 12 the rows are back in place.
        if (m_rounds % 4 == 2)
            shiftRowsTwice(b);
        addKey(b, ++key);
    });
}

void CAesImpl::decrypt(void* out, const void* in, std::size_t nBlocks) const {
    if (nBlocks == 1)
        return tableBlock<false>(out, in, m_decryption, m_rounds);
    inPlanes(out, in, nBlocks, [this](Plane(&b)[8]) {
        // The rounds of encryption undone one by one.
        markStack();
        auto key = m_planes + m_rounds;
        addKey(b, key);
        // Swapping columns twice changes nothing, so the same step undoes itself.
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
    });
}

int CAesImpl::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned) {
    // Size 0 is refused for every parameter, associated data included.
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
        return readNumber(m_auth.tagSize, pParam, size);
    case 4:
        // Read into a local first, so a failure leaves the old length field in place.
        code = readNumber(lengthField, pParam, size);
        if (code == Ok)
            m_auth.lengthField = lengthField;
        return code;
    default:
        return ErrUnknownParam;
    }
}

// What programs call by name.

const unsigned char CAesImpl::m_abF128[17] = {0x87, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1};

void CAesImpl::preset_key_128(const void* key) { expand(m_encryption, key, 10); }
void CAesImpl::preset_key_192(const void* key) { expand(m_encryption, key, 12); }
void CAesImpl::preset_key_256(const void* key) { expand(m_encryption, key, 14); }
// Without the cast this overload would call itself.
void CAesImpl::preset_key_128(const unsigned char* key) { preset_key_128(static_cast<const void*>(key)); }
void CAesImpl::preset_key_192(const unsigned char* key) { preset_key_192(static_cast<const void*>(key)); }
void CAesImpl::preset_key_256(const unsigned char* key) { preset_key_256(static_cast<const void*>(key)); }
// Works in place: encrypting again takes a new preset_key, and a second call would transform the
// words once more.
void CAesImpl::inv_key(unsigned rounds) { invert(m_encryption, rounds); }

// state can be input and output, as tableBlock loads all four words before it stores any.
void CAesImpl::encrypt_state_128() { tableBlock<true>(state, state, m_encryption, 10); }
void CAesImpl::encrypt_state_192() { tableBlock<true>(state, state, m_encryption, 12); }
void CAesImpl::encrypt_state_256() { tableBlock<true>(state, state, m_encryption, 14); }
void CAesImpl::decrypt_state_128() { tableBlock<false>(state, state, m_encryption, 10); }
void CAesImpl::decrypt_state_192() { tableBlock<false>(state, state, m_encryption, 12); }
void CAesImpl::decrypt_state_256() { tableBlock<false>(state, state, m_encryption, 14); }
