/*
 * Multiplies polynomials over GF(2) in two ways. multiplyTwo handles two pairs of factors side by
 * side, one in each lane: expand forms the sums for Karatsuba's method, multiplyWords multiplies
 * them, and collect, which must read the products in the order expand laid down, folds them into
 * coefficients. PolynomialMultiples builds a table from one factor when constructed, and its
 * multiply reads it by half bytes of the other.
 */
#include "field/binary_product.h"

#include "common/stack.h"

namespace velkor {
namespace {

/// Products that Karatsuba's method needs for factors of w words.
constexpr std::size_t productsFor(std::size_t w) {
    // Seven words split into four and three: 2 * 9 + 6 = 24 products, where the plain method takes
    // 49.
    return w == 1       ? 1
           : w % 3 == 0 ? 6 * productsFor(w / 3)
                        : 2 * productsFor((w + 1) / 2) + productsFor(w / 2);
}

/// The sums of words of a that enter the products.
template <std::size_t w>
void expand(TwoLimbs* e, const TwoLimbs* a) {
    if constexpr (w > 4)
        markStack();
    if constexpr (w == 1) {
        e[0] = a[0];
    } else if constexpr (w % 3 == 0) {
        constexpr std::size_t h = w / 3, step = productsFor(h);
        // The sums 0+1, 0+2 and 1+2 follow the three parts themselves in e; collect counts on
        // these places.
        TwoLimbs s[3][h];
#pragma GCC unroll 32
        for (std::size_t i = 0; i < h; ++i) {
            s[0][i] = a[i] ^ a[h + i];
            s[1][i] = a[i] ^ a[2 * h + i];
            s[2][i] = a[h + i] ^ a[2 * h + i];
        }
#pragma GCC unroll 32
        for (std::size_t k = 0; k < 3; ++k) {
            expand<h>(e + k * step, a + k * h);
            expand<h>(e + (3 + k) * step, s[k]);
        }
    } else {
        constexpr std::size_t h = (w + 1) / 2, rest = w / 2;
        TwoLimbs s[h];
        // For odd w the lower part is one word longer, so its top word has no partner and is its
        // own sum. For even w the loop overwrites it.
        s[h - 1] = a[h - 1];
#pragma GCC unroll 32
        for (std::size_t i = 0; i < rest; ++i)
            s[i] = a[i] ^ a[h + i];
        expand<h>(e, a);
        expand<rest>(e + productsFor(h), a + h);
        expand<h>(e + productsFor(h) + productsFor(rest), s);
    }
}

/// The 2w - 1 coefficients, in x^32, of the whole product.
template <std::size_t w>
void collect(TwoLimbs* c, const TwoLimbs* p) {
    if constexpr (w > 4)
        markStack();
    if constexpr (w == 1) {
        c[0] = p[0];
    } else if constexpr (w % 3 == 0) {
        constexpr std::size_t h = w / 3, step = productsFor(h), size = 2 * h - 1;
        TwoLimbs q[6][size];
#pragma GCC unroll 32
        for (std::size_t k = 0; k < 6; ++k)
            collect<h>(q[k], p + k * step);
#pragma GCC unroll 32
        // The partial results are 2h - 1 long but start h apart, so they overlap and have to add
        // up on zeros.
        for (std::size_t i = 0; i < 2 * w - 1; ++i)
            c[i] = TwoLimbs{};
#pragma GCC unroll 32
        for (std::size_t i = 0; i < size; ++i) {
            const TwoLimbs q01 = q[0][i] ^ q[1][i], q12 = q[1][i] ^ q[2][i];
            c[i] ^= q[0][i];
            c[h + i] ^= q[3][i] ^ q01;
            c[2 * h + i] ^= q[4][i] ^ q01 ^ q[2][i];
            c[3 * h + i] ^= q[5][i] ^ q12;
            c[4 * h + i] ^= q[2][i];
        }
    } else {
        constexpr std::size_t h = (w + 1) / 2, rest = w / 2;
        TwoLimbs middle[2 * h - 1];
        collect<h>(c, p);
        // The lower product ends at 2h - 2 and the upper one starts at 2h: neither sets this
        // place, to which the middle is added below.
        c[2 * h - 1] = TwoLimbs{};
        collect<rest>(c + 2 * h, p + productsFor(h));
        collect<h>(middle, p + productsFor(h) + productsFor(rest));
#pragma GCC unroll 32
        // The middle is finished before c changes, since the next loop writes places that this one
        // reads. For odd w the upper product is two coefficients shorter, hence the test.
        for (std::size_t i = 0; i < 2 * h - 1; ++i)
            middle[i] ^= i < 2 * rest - 1 ? c[i] ^ c[2 * h + i] : c[i];
#pragma GCC unroll 32
        for (std::size_t i = 0; i < 2 * h - 1; ++i)
            c[h + i] ^= middle[i];
    }
}

/// Products of the low 32 bits of both limbs, by integer multiplication: with the coefficients of each factor
/// cut into four parts, four bits apart, up to 8 terms that meet in one place stay apart from the next place,
/// and the lowest bit of their sum is the coefficient.
inline TwoLimbs multiplyWords(TwoLimbs a, TwoLimbs b) {
    constexpr Limb m = 0x1111111111111111;
    TwoLimbs a0 = a & m, a1 = a & m << 1, a2 = a & m << 2, a3 = a & m << 3;
    const TwoLimbs b0 = b & m, b1 = b & m << 1, b2 = b & m << 2, b3 = b & m << 3;
    const auto mul = [](TwoLimbs x, TwoLimbs y) { return TwoLimbs(_mm_mul_epu32(__m128i(x), __m128i(y))); };
    // Each part is complete before the next begins: the registers hold no more.
    const auto complete = [&](TwoLimbs& r) { asm("" : "+x"(r), "+x"(a0), "+x"(a1), "+x"(a2), "+x"(a3)); };
    // Parts whose numbers add up to 0 or 4 meet at places 0, 4, 8 and so on. For 3 times 3, the
    // square of x + 1, this gives 1, the next part 2 ^ 2 = 0 and the third 4: together 5, or x^2 +
    // 1.
    TwoLimbs r = (mul(a0, b0) ^ mul(a1, b3) ^ mul(a2, b2) ^ mul(a3, b1)) & m;
    complete(r);
    r |= (mul(a0, b1) ^ mul(a1, b0) ^ mul(a2, b3) ^ mul(a3, b2)) & m << 1;
    complete(r);
    r |= (mul(a0, b2) ^ mul(a1, b1) ^ mul(a2, b0) ^ mul(a3, b3)) & m << 2;
    complete(r);
    return r | ((mul(a0, b3) ^ mul(a1, b2) ^ mul(a2, b1) ^ mul(a3, b0)) & m << 3);
}

/// The words of a below, those of c above, one by one.
template <std::size_t words>
void pairWords(TwoLimbs* r, const Limb* a, const Limb* c) {
#pragma GCC unroll 32
    for (std::size_t i = 0; i < words; i += 2) {
        // The limb's upper half stays in, as multiplyWords reads only the low 32 bits. With an odd
        // count the upper half of the last limb is never used, so it must be zero.
        r[i] = TwoLimbs{a[i / 2], c[i / 2]};
        if (i + 1 < words)
            r[i + 1] = r[i] >> 32;
    }
}

/// x of size pairs moved up by count bytes.
template <int count, std::size_t size>
[[gnu::always_inline]] inline void shiftBytes(TwoLimbs* x) {
#pragma GCC unroll 16
    // From the top down, because each pair needs the bytes of the one below before that one moves.
    for (std::size_t i = size - 1; i > 0; --i)
        x[i] = TwoLimbs(_mm_slli_si128(__m128i(x[i]), count)) |
               TwoLimbs(_mm_srli_si128(__m128i(x[i - 1]), 16 - count));
    x[0] = TwoLimbs(_mm_slli_si128(__m128i(x[0]), count));
}

} // namespace

template <std::size_t words>
void multiplyTwo(TwoLimbs* t, const Limb* a, const Limb* b, const Limb* c, const Limb* d) {
    constexpr std::size_t products = productsFor(words);
    markStack();
    TwoLimbs x[words], y[words], p[products], q[products], all[2 * words + 1];
    pairWords<words>(x, a, c);
    pairWords<words>(y, b, d);
    expand<words>(p, x);
    expand<words>(q, y);
    for (std::size_t i = 0; i < products; ++i)
        p[i] = multiplyWords(p[i], q[i]);
    collect<words>(all + 1, p);
    all[0] = all[2 * words] = TwoLimbs{};
#pragma GCC unroll 32
    // Coefficient k starts at bit 32k and is up to 63 bits long, so limb i takes coefficient 2i
    // whole, the upper half of the one before and the lower half of the one after. The zeros at
    // both ends of all stand in for missing neighbours.
    for (std::size_t i = 0; i < words; ++i)
        t[i] = all[2 * i] >> 32 ^ all[2 * i + 1] ^ all[2 * i + 2] << 32;
}

template <std::size_t n>
PolynomialMultiples<n>::PolynomialMultiples(const Limb* b) {
    // Zero above b: for odd n the pairs have room for one limb more, which takes the bits shifted
    // out.
    const auto limb = [b](std::size_t i) { return i < n ? b[i] : 0; };
#pragma GCC unroll 8
    for (std::size_t i = 0; i < width; ++i) {
        const TwoLimbs here = {limb(2 * i), limb(2 * i + 1)},
                       below = {i > 0 ? limb(2 * i - 1) : 0, limb(2 * i)};
#pragma GCC unroll 2
        for (std::size_t half = 0; half < 2; ++half) {
            TwoLimbs* t = table_[half][i];
            t[0] = TwoLimbs{};
#pragma GCC unroll 4
            for (std::size_t k = 0; k < 4; ++k) {
                // Vector shifts stop at the edge of a limb, so below brings the bits that cross
                // it. Shift 0 stands apart, as below would have to move by all 64 bits.
                const std::size_t shift = 4 * half + k;
                t[1 << k] = shift == 0 ? here : here << shift | below >> (limbBits - shift);
            }
#pragma GCC unroll 16
            // k without its lowest bit and that bit alone are both below k, so their entries are
            // ready: 6 is made of 4 and 2.
            for (std::size_t k = 1; k < 16; ++k)
                if (const std::size_t others = k & (k - 1); others != 0)
                    t[k] = t[others] ^ t[k - others];
        }
    }
}

template <std::size_t n>
void PolynomialMultiples<n>::multiply(TwoLimbs* r, const Limb* a) const {
    // Each half of every byte of a chooses a multiple; 16 times its value is the offset.
    constexpr Limb halves = 0xf0f0f0f0f0f0f0f0;
    Limb chosen[2][n];
    for (std::size_t i = 0; i < n; ++i) {
        // A byte 0xa7 becomes 0x70 in this row and 0xa0 in the other.
        chosen[0][i] = a[i] << 4 & halves;
        chosen[1][i] = a[i] & halves;
    }
    // Limbs of a with even index add up in one sum, those with odd index in another, 8 bytes higher.
    TwoLimbs even[n] = {}, odd[n] = {};
    auto low = reinterpret_cast<const unsigned char*>(chosen[0]) + 7, high = low + sizeof chosen[0];
    const auto add = [&](TwoLimbs * sum, std::size_t i) __attribute__((always_inline)) {
        const std::size_t lowOffset = low[8 * i], highOffset = high[8 * i];
#pragma GCC unroll 8
        for (std::size_t j = 0; j < width; ++j)
            sum[j] = sum[j] ^ entry(0, j, lowOffset) ^ entry(1, j, highOffset);
    };
    for (std::size_t byte = 8; byte-- > 0; --low, --high) {
        // The sums move before each byte but the first, so what byte 7 adds ends up seven bytes
        // higher. For odd n the top pair of odd is still empty here and stays out.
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
    // Limb 3 was added at pair 1, 16 bytes up; these 8 bring it to its 24.
    shiftBytes<8, n>(odd);
    for (std::size_t i = 0; i < n; ++i)
        r[i] = even[i] ^ odd[i];
}

// For the degrees 128 to 571, see FixedPolynomial and AnyPolynomial.
template void multiplyTwo<4>(TwoLimbs*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<6>(TwoLimbs*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<8>(TwoLimbs*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<9>(TwoLimbs*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<10>(TwoLimbs*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<12>(TwoLimbs*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<13>(TwoLimbs*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<14>(TwoLimbs*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<16>(TwoLimbs*, const Limb*, const Limb*, const Limb*, const Limb*);
template void multiplyTwo<18>(TwoLimbs*, const Limb*, const Limb*, const Limb*, const Limb*);

template class PolynomialMultiples<3>;
template class PolynomialMultiples<4>;
template class PolynomialMultiples<5>;
template class PolynomialMultiples<6>;
template class PolynomialMultiples<7>;
template class PolynomialMultiples<9>;

} // namespace velkor
