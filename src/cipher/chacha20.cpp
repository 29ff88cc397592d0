/*
 * Generates ChaCha20 keystream with SSE2, one or four blocks at a time, and builds a plain stream
 * mode and authenticated encryption on it. The core holds key, associated data and first counter,
 * while each mode keeps its own position, which crypt moves on. In the authenticated mode, init
 * must come first, as it derives the Poly1305 key and feeds in the associated data. Whole blocks
 * then pass through cipher and MAC, and finish handles the tail and leaves the tag.
 */
#include "cipher/chacha20.h"

#include <algorithm>
#include <emmintrin.h>
#include <string.h>

#include "cipher/padding.h"
#include "common/bytes.h"
#include "common/check.h"
#include "common/stack.h"

using namespace velkor;

namespace {

/// The same word of four blocks.
using Words = std::uint32_t __attribute__((vector_size(16)));

inline __m128i bits(Words w) { return reinterpret_cast<__m128i>(w); }
inline Words words(__m128i v) { return reinterpret_cast<Words>(v); }

template <int n>
inline Words rotate(Words w) {
    // A rotation by 16 swaps the two halves of each word, so two 16-bit shuffles replace two
    // shifts and an or.
    if constexpr (n == 16)
        return words(_mm_shufflehi_epi16(_mm_shufflelo_epi16(bits(w), 0xb1), 0xb1));
    else
        return w << n | w >> (32 - n);
}

// Runs four independent quarter rounds, one per lane. In oneBlock the lanes are the four columns
// of one block, in fourBlocks the same column of four blocks.
[[gnu::always_inline]] inline void quarterRound(Words& a, Words& b, Words& c, Words& d) {
    a += b;
    d = rotate<16>(d ^ a);
    c += d;
    b = rotate<12>(b ^ c);
    a += b;
    d = rotate<8>(d ^ a);
    c += d;
    b = rotate<7>(b ^ c);
}

/// Words i to 3 of the row first, then the ones before them.
template <int i>
inline Words turn(Words row) {
    return words(_mm_shuffle_epi32(bits(row), _MM_SHUFFLE((i + 3) % 4, (i + 2) % 4, (i + 1) % 4, i)));
}

/// One block of keystream from the block function's input s, in rows of four words.
void oneBlock(unsigned char* out, const std::uint32_t (&s)[16]) {
    markStack();
    Words x[4], input;
    memcpy(x, s, sizeof x);
    for (int i = 0; i < 10; ++i) {
        quarterRound(x[0], x[1], x[2], x[3]);
        // Lines the diagonals up as columns for the second call. The turns after it complete these
        // to four (1 + 3, 2 + 2, 3 + 1) and so restore the rows.
        x[1] = turn<1>(x[1]), x[2] = turn<2>(x[2]), x[3] = turn<3>(x[3]);
        quarterRound(x[0], x[1], x[2], x[3]);
        x[1] = turn<3>(x[1]), x[2] = turn<2>(x[2]), x[3] = turn<1>(x[3]);
    }
    for (int i = 0; i < 4; ++i) {
        memcpy(&input, s + 4 * i, sizeof input);
        x[i] += input;
    }
    memcpy(out, x, sizeof x);
}

/// Four blocks of keystream from the block function's input s and the three inputs that follow it.
void fourBlocks(unsigned char* out, const std::uint32_t (&s)[16]) {
    const auto input = [&s](int i) {
        // Only word 12, the counter, differs between lanes; each wraps modulo 2^32 without a carry
        // into the nonce.
        return Words{s[i], s[i], s[i], s[i]} + (i == 12 ? Words{0, 1, 2, 3} : Words{});
    };
    markStack();
    Words x[16];
    for (int i = 0; i < 16; ++i)
        x[i] = input(i);
    for (int i = 0; i < 10; ++i) {
        quarterRound(x[0], x[4], x[8], x[12]);
        quarterRound(x[1], x[5], x[9], x[13]);
        quarterRound(x[2], x[6], x[10], x[14]);
        quarterRound(x[3], x[7], x[11], x[15]);
        quarterRound(x[0], x[5], x[10], x[15]);
        quarterRound(x[1], x[6], x[11], x[12]);
        quarterRound(x[2], x[7], x[8], x[13]);
        quarterRound(x[3], x[4], x[9], x[14]);
    }
    for (int i = 0; i < 16; i += 4) {
        // Lane j belongs to block j, so a 4 by 4 transposition gathers each block's four words.
        // For i = 8, those of block 2 go to offset 128 + 32 = 160.
        const __m128i a = bits(x[i] + input(i)), b = bits(x[i + 1] + input(i + 1));
        const __m128i c = bits(x[i + 2] + input(i + 2)), d = bits(x[i + 3] + input(i + 3));
        const __m128i ab = _mm_unpacklo_epi32(a, b), cd = _mm_unpacklo_epi32(c, d);
        const __m128i abHigh = _mm_unpackhi_epi32(a, b), cdHigh = _mm_unpackhi_epi32(c, d);
        const __m128i rows[4] = {_mm_unpacklo_epi64(ab, cd), _mm_unpackhi_epi64(ab, cd),
                                 _mm_unpacklo_epi64(abHigh, cdHigh), _mm_unpackhi_epi64(abHigh, cdHigh)};
        for (int block = 0; block < 4; ++block)
            _mm_storeu_si128(reinterpret_cast<__m128i*>(out + 64 * block + 4 * i), rows[block]);
    }
}

} // namespace

int CChaCha20::setKey(const void* key, std::size_t bits) {
    if (bits != 256)
        return ErrBadLength;
    memcpy(m_key, key, sizeof m_key);
    return Ok;
}

void CChaCha20::clear() {
    wipe(m_key);
    m_associatedData = SecureBuffer();
    m_firstCounter = -1;
}

void CChaCha20::crypt(void* out, const void* in, std::size_t n, Position& position) const {
    std::uint32_t state[16] = {0x61707865, 0x3320646e, 0x79622d32, 0x6b206574}; // "expand 32-byte k"
    memcpy(state + 4, m_key, sizeof m_key);
    memcpy(state + 13, position.nonce, sizeof position.nonce);
    unsigned char keystream[256];
    markStack();
    auto to = static_cast<unsigned char*>(out);
    auto from = static_cast<const unsigned char*>(in);
    while (n > 0) {
        const std::size_t k = std::min<std::size_t>(n, 4);
        state[12] = position.counter;
        // Two or three blocks also take fourBlocks, and the surplus is dropped. The counter moves
        // by k only: n = 7 gives runs of 4 and 3.
        k == 1 ? oneBlock(keystream, state) : fourBlocks(keystream, state);
        xorBytes(to, from, keystream, 64 * k);
        position.counter += std::uint32_t(k);
        n -= k;
        to += 64 * k;
        from += 64 * k;
    }
}

int CChaCha20::SetSpecParam(unsigned nParam, const void* pParam, std::size_t size, unsigned) {
    pParam = checkBuffer(pParam, size, "pParam != nullptr");
    if (nParam == 0) {
        m_associatedData = SecureBuffer(pParam, size);
        return Ok;
    }
    if (size > 4)
        return ErrBadLength;
    std::uint32_t counter = 0;
    memcpy(&counter, pParam, size);
    m_firstCounter = counter;
    return Ok;
}

int T_ChaCha20_CTR::init(const void* iv, std::size_t len) {
    if (!takesIv(iv, len))
        return ErrBadLength;
    if (iv)
        memcpy(m.nonce, iv, len);
    m.counter = std::uint32_t(std::max<std::int64_t>(m_core.firstCounter(), 0));
    return Ok;
}

int T_AEAD_ChaCha20_Poly1305::init(const void* iv, std::size_t len) {
    if (!takesIv(iv, len))
        return ErrBadLength;
    const std::int64_t first = m_core.firstCounter();
    if (first == 0)
        return ErrBadParamValue;
    if (iv)
        memcpy(m.position.nonce, iv, len);
    unsigned char blocks[4 * 64] = {};
    // One run of four blocks yields block 0 for the MAC key and blocks 1 to 3 as ready keystream.
    // The counter is then 4, just where the stored blocks end.
    m.position.counter = 0;
    m_core.crypt(blocks, blocks, 4, m.position);
    m_poly1305.SetKey(blocks, 256);
    memcpy(m.keystream.bytes, blocks + 64, sizeof m.keystream.bytes);
    m.keystream.used = 0;
    // The stored blocks suit only a text that starts at counter 1, the default. For first = 5 they
    // are marked as used and encryption starts at block 5.
    if (first > 1) {
        m.keystream.used = 3;
        m.position.counter = std::uint32_t(first);
    }
    m_poly1305.Reset();
    const SecureBuffer& aad = m_core.associatedData();
    m_poly1305.Update(aad.data(), aad.size());
    completeBlock(aad.size());
    m.associatedSize = aad.size();
    m.textSize = 0;
    // Bytes from the first counter up to counter 2^32 - 1: for first = 0xffffffff just 64. Beyond
    // that the counter would wrap to block 0, which gave the MAC key.
    m.longestText = ((std::uint64_t(1) << 32) - std::uint64_t(std::max<std::int64_t>(first, 1))) * 64;
    return Ok;
}

void T_AEAD_ChaCha20_Poly1305::clear() {
    ModeOver::clear();
    m_poly1305 = CPoly1305();
}

void T_AEAD_ChaCha20_Poly1305::completeBlock(std::uint64_t len) {
    const unsigned char zeros[16] = {};
    // Unsigned wrap-around is harmless, as 16 divides 2^64: len = 20 gives 12 zeros, len = 32
    // none.
    m_poly1305.Update(zeros, (0 - len) % 16);
}

void T_AEAD_ChaCha20_Poly1305::crypt(void* out, const void* in, std::size_t n) {
    const std::size_t ready = m.keystream.crypt(out, in, n);
    m_core.crypt(static_cast<unsigned char*>(out) + 64 * ready,
                 static_cast<const unsigned char*>(in) + 64 * ready, n - ready, m.position);
}

void T_AEAD_ChaCha20_Poly1305::encrypt(void* out, const void* in, std::size_t n) {
    crypt(out, in, n);
    m_poly1305.Update(out, 64 * n);
    m.textSize += 64 * n;
}

void T_AEAD_ChaCha20_Poly1305::decrypt(void* out, const void* in, std::size_t n) {
    // The MAC must read the ciphertext before crypt overwrites it, in case out is in.
    m_poly1305.Update(in, 64 * n);
    crypt(out, in, n);
    m.textSize += 64 * n;
}

std::size_t T_AEAD_ChaCha20_Poly1305::finish(unsigned char* out, const unsigned char* in, std::size_t len,
                                             std::size_t lastBits, unsigned padType) {
    unsigned char block[64] = {};
    memcpy(block, in, len);
    if (!encrypts())
        m_poly1305.Update(in, len);
    // Takes a whole block of keystream even for a short tail. Bytes from len on then hold bare
    // keystream, so only len bytes may leave the buffer.
    if (len > 0)
        crypt(block, block, 1);
    if (encrypts()) {
        if (len > 0 && padType == padding::NONE)
            block[len - 1] = leadingBits(block[len - 1], lastBits);
        m_poly1305.Update(block, len);
    }
    memcpy(out, block, len);
    // The text before the tail came in blocks of 64 bytes, a multiple of 16, so len alone decides
    // the padding.
    completeBlock(len);
    const std::uint64_t sizes[2] = {m.associatedSize, m.textSize + len};
    m_poly1305.Update(sizes, sizeof sizes);
    m_poly1305.FinishBits(0, 0);
    m_poly1305.digest(m.tag, sizeof m.tag);
    return len;
}
