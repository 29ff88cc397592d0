#include "field/binary_product.h"

namespace velkor {
namespace {

using Pair = __m128i;

inline Pair sum(Pair a, Pair b) { return _mm_xor_si128(a, b); }

/// Products that Karatsuba's method needs for factors of w words.
constexpr std::size_t productsFor(std::size_t w) {
    return w == 1       ? 1
           : w % 3 == 0 ? 6 * productsFor(w / 3)
                        : 2 * productsFor((w + 1) / 2) + productsFor(w / 2);
}

/// The sums of words of a that enter the products.
template <std::size_t w>
void expand(Pair* e, const Pair* a) {
    if constexpr (w == 1) {
        e[0] = a[0];
    } else if constexpr (w % 3 == 0) {
        constexpr std::size_t h = w / 3, step = productsFor(h);
        Pair s[3][h];
        for (std::size_t i = 0; i < h; ++i) {
            s[0][i] = sum(a[i], a[h + i]);
            s[1][i] = sum(a[i], a[2 * h + i]);
            s[2][i] = sum(a[h + i], a[2 * h + i]);
        }
        for (std::size_t k = 0; k < 3; ++k) {
            expand<h>(e + k * step, a + k * h);
            expand<h>(e + (3 + k) * step, s[k]);
        }
    } else {
        constexpr std::size_t h = (w + 1) / 2, rest = w / 2;
        Pair s[h];
        s[h - 1] = a[h - 1];
        for (std::size_t i = 0; i < rest; ++i)
            s[i] = sum(a[i], a[h + i]);
        expand<h>(e, a);
        expand<rest>(e + productsFor(h), a + h);
        expand<h>(e + productsFor(h) + productsFor(rest), s);
    }
}

/// The 2w - 1 coefficients, in x^32, of the whole product.
template <std::size_t w>
void collect(Pair* c, const Pair* p) {
    if constexpr (w == 1) {
        c[0] = p[0];
    } else if constexpr (w % 3 == 0) {
        constexpr std::size_t h = w / 3, step = productsFor(h), size = 2 * h - 1;
        Pair q[6][size];
        for (std::size_t k = 0; k < 6; ++k)
            collect<h>(q[k], p + k * step);
        for (std::size_t i = 0; i < 2 * w - 1; ++i)
            c[i] = Pair{};
        for (std::size_t i = 0; i < size; ++i) {
            const Pair q01 = sum(q[0][i], q[1][i]), q12 = sum(q[1][i], q[2][i]);
            c[i] = sum(c[i], q[0][i]);
            c[h + i] = sum(c[h + i], sum(q[3][i], q01));
            c[2 * h + i] = sum(c[2 * h + i], sum(q[4][i], sum(q01, q[2][i])));
            c[3 * h + i] = sum(c[3 * h + i], sum(q[5][i], q12));
            c[4 * h + i] = sum(c[4 * h + i], q[2][i]);
        }
    } else {
        constexpr std::size_t h = (w + 1) / 2, rest = w / 2;
        Pair middle[2 * h - 1];
        collect<h>(c, p);
        c[2 * h - 1] = Pair{};
        collect<rest>(c + 2 * h, p + productsFor(h));
        collect<h>(middle, p + productsFor(h) + productsFor(rest));
        for (std::size_t i = 0; i < 2 * h - 1; ++i)
            middle[i] = sum(middle[i], i < 2 * rest - 1 ? sum(c[i], c[2 * h + i]) : c[i]);
        for (std::size_t i = 0; i < 2 * h - 1; ++i)
            c[h + i] = sum(c[h + i], middle[i]);
    }
}

/// Products of the low 32 bits of both halves, by integer multiplication: with the coefficients of each
/// factor cut into four parts, four bits apart, up to 8 terms that meet in one place stay apart from the next
/// place, and the lowest bit of their sum is the coefficient.
inline Pair multiplyWords(Pair a, Pair b) {
    const Pair m0 = _mm_set1_epi8(0x11), m1 = _mm_set1_epi8(0x22), m2 = _mm_set1_epi8(0x44),
               m3 = _mm_set1_epi8(char(0x88));
    const Pair a0 = _mm_and_si128(a, m0), a1 = _mm_and_si128(a, m1), a2 = _mm_and_si128(a, m2),
               a3 = _mm_and_si128(a, m3);
    const Pair b0 = _mm_and_si128(b, m0), b1 = _mm_and_si128(b, m1), b2 = _mm_and_si128(b, m2),
               b3 = _mm_and_si128(b, m3);
    const auto part = [](Pair mask, Pair x0, Pair y0, Pair x1, Pair y1, Pair x2, Pair y2, Pair x3, Pair y3) {
        return _mm_and_si128(mask, sum(sum(_mm_mul_epu32(x0, y0), _mm_mul_epu32(x1, y1)),
                                       sum(_mm_mul_epu32(x2, y2), _mm_mul_epu32(x3, y3))));
    };
    return sum(sum(part(m0, a0, b0, a1, b3, a2, b2, a3, b1), part(m1, a0, b1, a1, b0, a2, b3, a3, b2)),
               sum(part(m2, a0, b2, a1, b1, a2, b0, a3, b3), part(m3, a0, b3, a1, b2, a2, b1, a3, b0)));
}

/// Word i of a below, that of c above.
template <std::size_t words>
void pairWords(Pair* r, const Limb* a, const Limb* c) {
    for (std::size_t i = 0; i < words; i += 2) {
        r[i] = _mm_set_epi64x(long(c[i / 2]), long(a[i / 2]));
        if (i + 1 < words)
            r[i + 1] = _mm_srli_epi64(r[i], 32);
    }
}

/// The first size words of 16 bytes moved up by count bytes.
template <int count, std::size_t size>
[[gnu::always_inline]] inline void shiftBytes(Pair* x) {
#pragma GCC unroll 16
    for (std::size_t i = size - 1; i > 0; --i)
        x[i] = _mm_or_si128(_mm_slli_si128(x[i], count), _mm_srli_si128(x[i - 1], 16 - count));
    x[0] = _mm_slli_si128(x[0], count);
}

} // namespace

template <std::size_t words>
void multiplyTwo(Limb* r, Limb* s, const Limb* a, const Limb* b, const Limb* c, const Limb* d) {
    constexpr std::size_t products = productsFor(words);
    Pair x[words], y[words], p[products], q[products], t[2 * words + 1];
    pairWords<words>(x, a, c);
    pairWords<words>(y, b, d);
    expand<words>(p, x);
    expand<words>(q, y);
    for (std::size_t i = 0; i < products; ++i)
        p[i] = multiplyWords(p[i], q[i]);
    collect<words>(t + 1, p);
    t[0] = t[2 * words] = Pair{};
    for (std::size_t i = 0; i < words; ++i) {
        const Pair limb =
            sum(t[2 * i + 1], sum(_mm_srli_epi64(t[2 * i], 32), _mm_slli_epi64(t[2 * i + 2], 32)));
        _mm_storel_epi64(reinterpret_cast<Pair*>(r + i), limb);
        _mm_storel_epi64(reinterpret_cast<Pair*>(s + i), _mm_unpackhi_epi64(limb, limb));
    }
}

template <std::size_t n>
PolynomialMultiples<n>::PolynomialMultiples(const Limb* b) {
    const auto limbsAt = [b](std::size_t i) { // limbs i - 1 and i of b
        return _mm_set_epi64x(i < n ? long(b[i]) : 0, i > 0 && i <= n ? long(b[i - 1]) : 0);
    };
#pragma GCC unroll 8
    for (std::size_t i = 0; i < width; ++i) {
        const Pair here = limbsAt(2 * i + 1), below = limbsAt(2 * i);
        Pair* t = table_[i];
        t[0] = Pair{};
        t[1] = here;
        t[2] = sum(_mm_slli_epi64(here, 1), _mm_srli_epi64(below, 63));
        t[4] = sum(_mm_slli_epi64(here, 2), _mm_srli_epi64(below, 62));
        t[8] = sum(_mm_slli_epi64(here, 3), _mm_srli_epi64(below, 61));
        t[3] = sum(t[1], t[2]);
#pragma GCC unroll 4
        for (std::size_t j = 1; j < 4; ++j)
            t[4 + j] = sum(t[4], t[j]);
#pragma GCC unroll 8
        for (std::size_t j = 1; j < 8; ++j)
            t[8 + j] = sum(t[8], t[j]);
    }
}

template <std::size_t n>
void PolynomialMultiples<n>::multiply(Limb* r, const Limb* a) const {
    // Digit j of every byte of a chooses a multiple; 16 times the digit is its offset.
    constexpr Limb digits = 0xf0f0f0f0f0f0f0f0;
    Limb digit[2][n];
    for (std::size_t i = 0; i < n; ++i) {
        digit[0][i] = a[i] << 4 & digits;
        digit[1][i] = a[i] & digits;
    }
    Pair total[n] = {};
    for (std::size_t j = 2; j-- > 0;) {
        // Bytes of limbs with even index add up in one sum, those with odd index in another, 8 bytes higher.
        Pair even[n] = {}, odd[n] = {};
        auto bytes = reinterpret_cast<const unsigned char*>(digit[j]) + 7;
        const auto add = [&](Pair * to, std::size_t i) __attribute__((always_inline)) {
            auto multiple = reinterpret_cast<const char*>(table_) + bytes[8 * i];
#pragma GCC unroll 8
            for (std::size_t k = 0; k < width; ++k)
                to[k] = sum(to[k], *reinterpret_cast<const Pair*>(multiple + k * sizeof table_[0]));
        };
        for (std::size_t byte = 8; byte-- > 0; --bytes) {
            if (byte < 7) {
                shiftBytes<1, n>(even);
                shiftBytes<1, n - n % 2>(odd);
            }
#pragma GCC unroll 8
            for (std::size_t i = 0; i < n; i += 2)
                add(even + i / 2, i);
#pragma GCC unroll 8
            for (std::size_t i = 1; i < n; i += 2)
                add(odd + i / 2, i);
        }
        shiftBytes<8, n>(odd);
        if (j == 1) { // 4 bits higher
            for (std::size_t i = 0; i < n; ++i)
                total[i] = even[i] = sum(even[i], odd[i]);
            shiftBytes<8, n>(even);
            for (std::size_t i = 0; i < n; ++i)
                total[i] = sum(_mm_slli_epi64(total[i], 4), _mm_srli_epi64(even[i], 60));
        } else {
            for (std::size_t i = 0; i < n; ++i)
                total[i] = sum(total[i], sum(even[i], odd[i]));
        }
    }
    for (std::size_t i = 0; i < n; ++i)
        _mm_storeu_si128(reinterpret_cast<Pair*>(r + 2 * i), total[i]);
}

// For the degrees 128 to 571, see FixedPolynomial and AnyPolynomial.
template void multiplyTwo<4>(Limb*, Limb*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<6>(Limb*, Limb*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<8>(Limb*, Limb*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<9>(Limb*, Limb*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<10>(Limb*, Limb*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<12>(Limb*, Limb*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<13>(Limb*, Limb*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<14>(Limb*, Limb*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<16>(Limb*, Limb*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<18>(Limb*, Limb*, const Limb*, const Limb*, const Limb*, const Limb*);

template class PolynomialMultiples<3>;
template class PolynomialMultiples<4>;
template class PolynomialMultiples<5>;
template class PolynomialMultiples<6>;
template class PolynomialMultiples<7>;
template class PolynomialMultiples<9>;

} // namespace velkor
