/*
 * Computes a 256-bit hash over blocks of 32 bytes. For each block, ProcessBlocks counts it, adds
 * it to a control sum and lets Transform mix it into the hash. FinishBits turns the count into a
 * length in bits, pads the last block with zeros, then mixes in the length and the sum. All of
 * this lives in m_running and the pending block, which the parameters 1 to 4 save and restore.
 */
#include "hash/gost34311.h"

#include <array>
#include <cstdint>
#include <emmintrin.h>

#include "bignum/limbs.h"
#include "common/bytes.h"
#include "common/check.h"
#include "common/stack.h"
#include "common/unroll.h"

using namespace velkor;

namespace {

using Words = std::array<std::uint16_t, 16>;

/// psi^n is linear: bit j of mask i is set if word j of the argument enters word i of the result.
template <int n>
constexpr Words psiMasks = [] {
    Words masks;
    for (int i = 0; i < 16; ++i)
        masks[i] = std::uint16_t(1 << i);
    for (int step = 0; step < n; ++step) {
        // Taken before the words move down, as the loop overwrites masks[0]. After one step
        // masks[15] is 0x900f: words 0 to 3, 12 and 15.
        const std::uint16_t entering = masks[0] ^ masks[1] ^ masks[2] ^ masks[3] ^ masks[12] ^ masks[15];
        for (int i = 0; i < 15; ++i)
            masks[i] = masks[i + 1];
        masks[15] = entering;
    }
    return masks;
}();

/// x := psi^n(x) ^ y.
template <int n>
[[gnu::always_inline]] inline Words psi(const Words& x, const Words& y) {
    Words r = y;
    unroll<16>([&](auto i) __attribute__((always_inline)) {
        unroll<16>([&](auto j) __attribute__((always_inline)) {
            // Decided at compile time, so psi^61 costs one pass of XORs instead of 61 steps.
            if constexpr (psiMasks<n>[i] >> j & 1)
                r[i] ^= x[j];
        });
    });
    return r;
}

Words words(const void* p) {
    Words w;
    memcpy(&w, p, sizeof w);
    return w;
}

/// The key P(u ^ v): byte i of every word, for i = 0 to 7.
void makeKey(unsigned char* key, const Limb* u, const Limb* v) {
    __m128i rows[4];
    for (int i = 0; i < 4; ++i)
        rows[i] = _mm_cvtsi64_si128(static_cast<long long>(u[i] ^ v[i]));
    // Byte i of word j ends up at key[4 * i + j], so byte 5 of word 2 goes to key[22].
    const __m128i low = _mm_unpacklo_epi8(rows[0], rows[1]), high = _mm_unpacklo_epi8(rows[2], rows[3]);
    _mm_storeu_si128(reinterpret_cast<__m128i*>(key), _mm_unpacklo_epi16(low, high));
    _mm_storeu_si128(reinterpret_cast<__m128i*>(key) + 1, _mm_unpackhi_epi16(low, high));
}

/// The transformation A.
void shift(Limb* y) {
    const Limb entering = y[0] ^ y[1];
    y[0] = y[1];
    y[1] = y[2];
    y[2] = y[3];
    y[3] = entering;
}

} // namespace

const unsigned long CGOST3431195::s_C3[4] = {0xff00ff00ff00ff00, 0x00ff00ff00ff00ff, 0xff0000ff00ffff00,
                                             0xff00ffff000000ff};

CGOST3431195::CGOST3431195() = default;

CGOST3431195::~CGOST3431195() { wipe(m_running); }

int CGOST3431195::Init(const void* iv, std::size_t len) {
    if (len != 0 && len != 32)
        return ErrBadLength;
    if (iv && len == 0)
        return ErrNullPointer;
    // Clears sum, length and hash, so parameters 2 to 4 must be restored after Init, not before.
    // The S-box in m_cipher stays.
    m_running = {};
    if (iv)
        memcpy(m_running.hash, iv, 32);
    m_nFill = 0;
    return Ok;
}

void CGOST3431195::Transform(const unsigned char* block) {
    Limb u[4], v[4];
    memcpy(u, m_running.hash, 32);
    memcpy(v, block, 32);
    alignas(16) unsigned char keys[4][32];
    makeKey(keys[0], u, v);
    for (int j = 1; j < 4; ++j) {
        shift(u);
        // Only the third key takes a constant; the second and fourth add none.
        if (j == 2)
            for (int i = 0; i < 4; ++i)
                u[i] ^= s_C3[i];
        shift(v);
        shift(v);
        makeKey(keys[j], u, v);
    }
    Words s;
    m_cipher.encryptWithKeys(&s, m_running.hash, keys);
    // hash := psi^61(hash ^ psi(block ^ psi^12(s)))
    s = psi<61>(psi<1>(psi<12>(s, words(block)), words(m_running.hash)), {});
    // The hash is input to the keys, the encryption and psi, so it is replaced only at the very
    // end.
    memcpy(m_running.hash, &s, 32);
}

void CGOST3431195::ProcessBlocks(const unsigned char* blocks, std::size_t count) {
    // A 128-bit count of blocks: the carry out of the low limb goes into the next one.
    m_running.length[1] += __builtin_add_overflow(m_running.length[0], count, &m_running.length[0]);
    sealed<leafRoom>([&] {
        for (; count > 0; --count, blocks += 32) {
            Limb block[4];
            memcpy(block, blocks, 32);
            // The sum is modulo 2^256; a carry out of the top limb is dropped.
            add(m_running.sum, m_running.sum, block, 4);
            Transform(blocks);
        }
    });
}

int CGOST3431195::FinishBits(unsigned char lastByte, std::size_t nBits) {
    if (nBits > 7)
        return ErrBadLength;
    if (m_nFill == 32) { // only parameter 1 leaves a whole block pending
        ProcessBlocks(m_block, 1);
        m_nFill = 0;
    }
    // Computed before padding, because ProcessBlocks would count the padded block as a full one.
    // For 70 bytes, 2 blocks and 6 pending bytes give 2 * 256 + 48 = 560 bits. At most 31 bytes
    // and 7 bits are pending, 255 bits, so the additions cannot carry out of the low 8 bits.
    Limb length[4];
    memcpy(length, m_running.length, 32);
    length[2] |= length[1] >> 56;
    length[1] = length[1] << 8 | length[0] >> 56;
    length[0] = (length[0] << 8) + 8 * m_nFill + nBits;
    if (nBits > 0)
        m_block[m_nFill++] = static_cast<unsigned char>(lastByte & ((1 << nBits) - 1));
    // With nothing pending no padding block is added, so an empty message goes straight to the
    // length and the sum.
    if (m_nFill > 0) {
        memset(m_block + m_nFill, 0, 32 - m_nFill);
        ProcessBlocks(m_block, 1);
        m_nFill = 0;
    }
    // Replaces the block count, which padding may have advanced, with the length in bits.
    // Transform is called directly so that neither of these two blocks enters the sum or the
    // count.
    memcpy(m_running.length, length, 32);
    sealed<leafRoom>([&] {
        Transform(reinterpret_cast<const unsigned char*>(m_running.length));
        Transform(reinterpret_cast<const unsigned char*>(m_running.sum));
    });
    return Ok;
}

int CGOST3431195::SetSpecParam(unsigned nParam, const void* pParam, std::size_t len, unsigned flags) {
    if (nParam == 0)
        return m_cipher.SetSpecParam(0, pParam, len, flags);
    // Parameter 3 may be up to 64 bytes long, but only the first 32 are kept below.
    if (len > (nParam == 3 ? 64 : 32) || (nParam == 4 && len != 32))
        return ErrBadParamValue;
    if (nParam == 1) {
        memcpy(m_block, pParam, len);
        m_nFill = len;
        return Ok;
    }
    Limb* const value = nParam == 2 ? m_running.length : nParam == 3 ? m_running.sum : m_running.hash;
    // Shorter values are extended with zeros at the high end, as the numbers are little-endian.
    memset(value, 0, 32);
    memcpy(value, pParam, std::min<std::size_t>(len, 32));
    return Ok;
}

int CGOST3431195::GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) {
    // Without as_const this overload would call itself forever.
    return std::as_const(*this).GetSpecParam(nParam, pParam, len, flags);
}

int CGOST3431195::GetSpecParam(unsigned nParam, void* pParam, std::size_t& len, unsigned& flags) const {
    pParam = checkBuffer(pParam, len, "pParam != nullptr");
    if (nParam == 0)
        return m_cipher.GetSpecParam(0, pParam, len, flags);
    // nParam must be 1 to 4 here; TMsgDigest refuses numbers from specParamCount up.
    const void* const values[] = {m_block, m_running.length, m_running.sum, m_running.hash};
    const int code = deliver(values[nParam - 1], nParam == 1 ? m_nFill : 32, pParam, len);
    if (code == Ok)
        flags = 0;
    return code;
}
