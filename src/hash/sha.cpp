#include "hash/sha.h"

#include <bit>
#include <emmintrin.h>

#include "common/stack.h"
#include "common/unroll.h"

// The message schedule runs in SSE2 registers, four 32-bit or two 64-bit words at a time, beside the rounds
// in the general ones. wk holds the next sixteen sums W[t] + K[t]. The working variables s are only ever
// indexed by constants, which keeps them in registers.

using std::rotl;
using std::rotr;

namespace {

#define INLINE __attribute__((always_inline))

/// Makes the rounds read wk from memory: the compiler would take the words out of the vector registers one by
/// one, which is slower.
template <class W>
INLINE inline void keepInMemory(W (&wk)[16]) {
    asm("" : "+m"(wk));
}

__m128i load(const void* p) { return _mm_loadu_si128(static_cast<const __m128i*>(p)); }

/// Four big-endian words of 32 bits, or two of 64.
template <class W>
__m128i loadWords(const void* p) {
    constexpr int order = sizeof(W) == 4 ? _MM_SHUFFLE(2, 3, 0, 1) : _MM_SHUFFLE(0, 1, 2, 3);
    const __m128i x = load(p);
    const __m128i swapped = _mm_or_si128(_mm_slli_epi16(x, 8), _mm_srli_epi16(x, 8));
    return _mm_shufflehi_epi16(_mm_shufflelo_epi16(swapped, order), order);
}

/// The high half of a, then the low half of b.
__m128i middle(__m128i a, __m128i b) {
    return _mm_castpd_si128(_mm_shuffle_pd(_mm_castsi128_pd(a), _mm_castsi128_pd(b), 1));
}

template <class... T>
__m128i xorAll(__m128i a, T... rest) {
    ((a = _mm_xor_si128(a, rest)), ...);
    return a;
}

template <int n>
__m128i rotl32(__m128i x) {
    return _mm_or_si128(_mm_slli_epi32(x, n), _mm_srli_epi32(x, 32 - n));
}

template <int n>
__m128i rotr64(__m128i x) {
    return _mm_or_si128(_mm_srli_epi64(x, n), _mm_slli_epi64(x, 64 - n));
}

// SHA-1, FIPS 180-4, 6.1.2.

constexpr std::uint32_t sha1K[4] = {0x5a827999, 0x6ed9eba1, 0x8f1bbcdc, 0xca62c1d6};

template <std::size_t t>
std::uint32_t sha1F(std::uint32_t x, std::uint32_t y, std::uint32_t z) {
    if constexpr (t < 20)
        return (x & (y ^ z)) ^ z;
    else if constexpr (t < 40 || t >= 60)
        return x ^ y ^ z;
    else
        return (x & y) + (z & (x ^ y));
}

/// W[t .. t + 3] from the sixteen words before them.
__m128i sha1Schedule(__m128i w16, __m128i w12, __m128i w8, __m128i w4) {
    const __m128i x = xorAll(w16, middle(w16, w12), w8, _mm_srli_si128(w4, 4));
    // W[t + 3] also needs W[t], which only now is there: rotated once for each of the two.
    return _mm_xor_si128(rotl32<1>(x), rotl32<2>(_mm_slli_si128(x, 12)));
}

// SHA-2, FIPS 180-4, 6.2.2 and 6.4.2.

constexpr std::uint64_t sha512K[80] = {
    0x428a2f98d728ae22, 0x7137449123ef65cd, 0xb5c0fbcfec4d3b2f, 0xe9b5dba58189dbbc, 0x3956c25bf348b538,
    0x59f111f1b605d019, 0x923f82a4af194f9b, 0xab1c5ed5da6d8118, 0xd807aa98a3030242, 0x12835b0145706fbe,
    0x243185be4ee4b28c, 0x550c7dc3d5ffb4e2, 0x72be5d74f27b896f, 0x80deb1fe3b1696b1, 0x9bdc06a725c71235,
    0xc19bf174cf692694, 0xe49b69c19ef14ad2, 0xefbe4786384f25e3, 0x0fc19dc68b8cd5b5, 0x240ca1cc77ac9c65,
    0x2de92c6f592b0275, 0x4a7484aa6ea6e483, 0x5cb0a9dcbd41fbd4, 0x76f988da831153b5, 0x983e5152ee66dfab,
    0xa831c66d2db43210, 0xb00327c898fb213f, 0xbf597fc7beef0ee4, 0xc6e00bf33da88fc2, 0xd5a79147930aa725,
    0x06ca6351e003826f, 0x142929670a0e6e70, 0x27b70a8546d22ffc, 0x2e1b21385c26c926, 0x4d2c6dfc5ac42aed,
    0x53380d139d95b3df, 0x650a73548baf63de, 0x766a0abb3c77b2a8, 0x81c2c92e47edaee6, 0x92722c851482353b,
    0xa2bfe8a14cf10364, 0xa81a664bbc423001, 0xc24b8b70d0f89791, 0xc76c51a30654be30, 0xd192e819d6ef5218,
    0xd69906245565a910, 0xf40e35855771202a, 0x106aa07032bbd1b8, 0x19a4c116b8d2d0c8, 0x1e376c085141ab53,
    0x2748774cdf8eeb99, 0x34b0bcb5e19b48a8, 0x391c0cb3c5c95a63, 0x4ed8aa4ae3418acb, 0x5b9cca4f7763e373,
    0x682e6ff3d6b2b8a3, 0x748f82ee5defb2fc, 0x78a5636f43172f60, 0x84c87814a1f0ab72, 0x8cc702081a6439ec,
    0x90befffa23631e28, 0xa4506cebde82bde9, 0xbef9a3f7b2c67915, 0xc67178f2e372532b, 0xca273eceea26619c,
    0xd186b8c721c0c207, 0xeada7dd6cde0eb1e, 0xf57d4f7fee6ed178, 0x06f067aa72176fba, 0x0a637dc5a2c898a6,
    0x113f9804bef90dae, 0x1b710b35131c471b, 0x28db77f523047d84, 0x32caab7b40c72493, 0x3c9ebe0a15c9bebc,
    0x431d67c49c100d4c, 0x4cc5d4becb3e42b6, 0x597f299cfc657e2a, 0x5fcb6fab3ad6faec, 0x6c44198c4a475817};

/// What differs between the two word sizes. extend gives the register of the schedule that replaces w16: its
/// arguments begin that many words before it.
struct Sha256 {
    using Word = std::uint32_t;
    static constexpr std::size_t rounds = 64;
    /// The first halves of the constants of SHA-512.
    static constexpr auto K = [] {
        std::array<Word, rounds> k{};
        for (std::size_t t = 0; t < rounds; ++t)
            k[t] = Word(sha512K[t] >> 32);
        return k;
    }();

    static Word Sigma0(Word x) { return rotr(x, 2) ^ rotr(x, 13) ^ rotr(x, 22); }
    static Word Sigma1(Word x) { return rotr(x, 6) ^ rotr(x, 11) ^ rotr(x, 25); }
    static __m128i add(__m128i a, __m128i b) { return _mm_add_epi32(a, b); }

    /// The last three words of a, then the first of b.
    static __m128i next(__m128i a, __m128i b) {
        const __m128 mixed = _mm_move_ss(_mm_castsi128_ps(a), _mm_castsi128_ps(b));
        return _mm_shuffle_epi32(_mm_castps_si128(mixed), _MM_SHUFFLE(0, 3, 2, 1));
    }

    /// ROTR 7 ^ ROTR 18 ^ SHR 3, the second rotation made from the first shifts of both.
    static __m128i sigma0(__m128i x) {
        const __m128i right = _mm_srli_epi32(x, 7), left = _mm_slli_epi32(x, 14);
        return xorAll(_mm_srli_epi32(x, 3), right, left, _mm_srli_epi32(right, 11), _mm_slli_epi32(left, 11));
    }

    /// Of two words, each given twice: a 64-bit shift then rotates. The results are in words 0 and 2.
    static __m128i sigma1(__m128i x) {
        return xorAll(_mm_srli_epi64(x, 17), _mm_srli_epi64(x, 19), _mm_srli_epi32(x, 10));
    }

    static __m128i extend(__m128i w16, __m128i w12, __m128i w8, __m128i w4, __m128i /*w4 again*/) {
        const __m128i x = add(add(w16, next(w8, w4)), sigma0(next(w16, w12)));
        // The second two words need the first two.
        const __m128i low = sigma1(_mm_shuffle_epi32(w4, _MM_SHUFFLE(3, 3, 2, 2)));
        const __m128i y = add(x, _mm_move_epi64(_mm_shuffle_epi32(low, _MM_SHUFFLE(2, 0, 2, 0))));
        const __m128i high = sigma1(_mm_shuffle_epi32(y, _MM_SHUFFLE(1, 1, 0, 0)));
        return add(y, _mm_slli_si128(_mm_shuffle_epi32(high, _MM_SHUFFLE(2, 0, 2, 0)), 8));
    }
};

struct Sha512 {
    using Word = std::uint64_t;
    static constexpr std::size_t rounds = 80;
    static constexpr auto& K = sha512K;

    static Word Sigma0(Word x) { return rotr(x, 28) ^ rotr(x, 34) ^ rotr(x, 39); }
    static Word Sigma1(Word x) { return rotr(x, 14) ^ rotr(x, 18) ^ rotr(x, 41); }
    static __m128i add(__m128i a, __m128i b) { return _mm_add_epi64(a, b); }
    static __m128i sigma0(__m128i x) { return xorAll(rotr64<1>(x), rotr64<8>(x), _mm_srli_epi64(x, 7)); }
    static __m128i sigma1(__m128i x) { return xorAll(rotr64<19>(x), rotr64<61>(x), _mm_srli_epi64(x, 6)); }

    static __m128i extend(__m128i w16, __m128i w14, __m128i w8, __m128i w6, __m128i w2) {
        return add(add(w16, middle(w8, w6)), add(sigma0(middle(w16, w14)), sigma1(w2)));
    }
};

template <class F>
void sha2(std::array<typename F::Word, 8>& state, const unsigned char* blocks, std::size_t count) {
    using Word = typename F::Word;
    constexpr std::size_t lanes = 16 / sizeof(Word);
    constexpr std::size_t n = 16 / lanes;
    for (; count > 0; --count, blocks += 16 * sizeof(Word)) {
        __m128i w[n];
        alignas(16) Word wk[16];
        Word s[8];
        velkor::unroll<8>([&](auto i) INLINE { s[i] = state[i]; });
        auto addConstants = [&](auto i, std::size_t t) INLINE {
            _mm_store_si128(reinterpret_cast<__m128i*>(wk + lanes * i),
                            F::add(w[i], load(&F::K[t + lanes * i])));
        };
        auto round = [&](auto t) INLINE {
            const Word a = s[(16 - t) % 8], b = s[(17 - t) % 8], c = s[(18 - t) % 8];
            const Word e = s[(20 - t) % 8], f = s[(21 - t) % 8], g = s[(22 - t) % 8];
            Word& d = s[(19 - t) % 8];
            Word& h = s[(23 - t) % 8];
            h += wk[t] + F::Sigma1(e) + ((e & (f ^ g)) ^ g);
            d += h;
            h += F::Sigma0(a) + ((a & b) | (c & (a | b)));
        };
        velkor::unroll<n>([&](auto i) INLINE {
            w[i] = loadWords<Word>(blocks + 16 * i);
            addConstants(i, 0);
        });
        for (std::size_t t = 16; t < F::rounds; t += 16)
            velkor::unroll<n>([&](auto i) INLINE {
                w[i] = F::extend(w[i], w[(i + 1) % n], w[(i + n / 2) % n], w[(i + n / 2 + 1) % n],
                                 w[(i + n - 1) % n]);
                velkor::unroll<lanes>(
                    [&](auto j) INLINE { round(std::integral_constant<std::size_t, lanes * i + j>()); });
                addConstants(i, t);
            });
        keepInMemory(wk);
        velkor::unroll<16>(round);
        velkor::unroll<8>([&](auto i) INLINE { state[i] += s[i]; });
    }
    velkor::markStack(); // at the end, as the rounds need all registers
}

} // namespace

namespace velkor {

static void sha1(std::array<std::uint32_t, 5>& state, const unsigned char* blocks, std::size_t count) {
    markStack();
    alignas(16) std::uint32_t wk[16];
    for (; count > 0; --count, blocks += 64) {
        __m128i w[4];
        std::uint32_t s[5];
        unroll<5>([&](auto i) INLINE { s[i] = state[i]; });
        unroll<20>([&](auto i) INLINE {
            if constexpr (i < 4)
                w[i] = loadWords<std::uint32_t>(blocks + 16 * i);
            else
                w[i % 4] = sha1Schedule(w[i % 4], w[(i + 1) % 4], w[(i + 2) % 4], w[(i + 3) % 4]);
            _mm_store_si128(reinterpret_cast<__m128i*>(wk) + i % 4,
                            _mm_add_epi32(w[i % 4], _mm_set1_epi32(int(sha1K[i / 5]))));
            keepInMemory(wk);
            unroll<4>([&](auto j) INLINE {
                constexpr std::size_t t = 4 * i + j;
                s[(84 - t) % 5] += wk[t % 16] + sha1F<t>(s[(81 - t) % 5], s[(82 - t) % 5], s[(83 - t) % 5]) +
                                   rotl(s[(80 - t) % 5], 5);
                s[(81 - t) % 5] = rotl(s[(81 - t) % 5], 30);
            });
        });
        unroll<5>([&](auto i) INLINE { state[i] += s[i]; });
    }
}

void compress(std::array<std::uint32_t, 5>& state, const unsigned char* blocks, std::size_t count) {
    sealed<leafRoom>([=, &state] { sha1(state, blocks, count); });
}

void compress(std::array<std::uint32_t, 8>& state, const unsigned char* blocks, std::size_t count) {
    sealed<leafRoom>([=, &state] { sha2<Sha256>(state, blocks, count); });
}

void compress(std::array<std::uint64_t, 8>& state, const unsigned char* blocks, std::size_t count) {
    sealed<leafRoom>([=, &state] { sha2<Sha512>(state, blocks, count); });
}

} // namespace velkor
