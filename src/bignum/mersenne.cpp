#include "bignum/mersenne.h"

#include <algorithm>
#include <array>

namespace velkor {
namespace {

struct Term {
    int word, sign;
};

/// 2^bits mod p as a sum of powers of 2^32.
template <std::size_t bits>
constexpr std::array<Term, 4> folded = {};
template <>
constexpr std::array<Term, 4> folded<192> = {{{2, 1}, {0, 1}}};
template <>
constexpr std::array<Term, 4> folded<224> = {{{3, 1}, {0, -1}}};
template <>
constexpr std::array<Term, 4> folded<256> = {{{7, 1}, {6, -1}, {3, -1}, {0, 1}}};
template <>
constexpr std::array<Term, 4> folded<384> = {{{4, 1}, {3, 1}, {1, -1}, {0, 1}}};
template <>
constexpr std::array<Term, 4> folded<448> = {{{7, 1}, {0, 1}}};

/// Row i holds 2^(bits + 32i) mod p in signed digits of 32 bits, which stay small.
template <std::size_t bits>
constexpr auto foldingMatrix() {
    constexpr std::size_t n = bits / 32;
    std::array<std::array<long, n>, n> rows{};
    long over = 1;
    for (std::size_t i = 0; i < n; ++i) {
        if (i > 0) {
            over = rows[i - 1][n - 1];
            for (std::size_t j = 1; j < n; ++j)
                rows[i][j] = rows[i - 1][j - 1];
        }
        for (const Term& term : folded<bits>)
            rows[i][term.word] += over * term.sign;
    }
    return rows;
}

} // namespace

void foldReduce(Limb* r, const Limb* x, std::size_t bits, Limb c, const Limb* p) {
    const std::size_t n = limbsFor(bits), spare = n * limbBits - bits;
    const Limb topMask = ~Limb(0) >> spare;
    // x = high 2^bits + low = high c + low (mod p).
    Limb high[2 * maxLimbs], sum[maxLimbs];
    shiftRight(high, x, bits, 2 * n);
    high[n - 1] &= topMask;
    std::copy_n(x, n, sum);
    sum[n - 1] &= topMask;
    const Limb top = addMul(sum, high, c, n);

    // What went beyond 2^bits again; less than c + 1.
    Limb over = top;
    if (spare > 0) {
        over = top << spare | sum[n - 1] >> (limbBits - spare);
        sum[n - 1] &= topMask;
    }
    const Limb carry = addWord(sum, sum, over * c, n);
    reduceOnce(r, sum, carry, p, n);
}

template <std::size_t bits>
void solinasReduce(Limb* r, const Limb* x, const Limb* p) {
    constexpr std::size_t words = bits / 32, n = limbsFor(bits);
    static constexpr auto matrix = foldingMatrix<bits>();
    auto word = [&](std::size_t i) { return long(x[i / 2] >> i % 2 * 32 & 0xffffffff); };

    // Column sums of the low half and the folded high one; what they carry out of the top is folded in once
    // more and then leaves at most one multiple of p to add or subtract.
    long sum[words], carry = 0;
#pragma GCC unroll 16
    for (std::size_t j = 0; j < words; ++j) {
        sum[j] = word(j);
#pragma GCC unroll 16
        for (std::size_t i = 0; i < words; ++i)
            sum[j] += matrix[i][j] * word(words + i);
    }
    for (int round = 0; round < 2; ++round) {
        if (round == 1)
            for (std::size_t j = 0; j < words; ++j)
                sum[j] += matrix[0][j] * carry;
        carry = 0;
        for (std::size_t j = 0; j < words; ++j) {
            carry += sum[j];
            sum[j] = carry & 0xffffffff;
            carry >>= 32;
        }
    }

    constexpr Limb topMask = ~Limb(0) >> (n * limbBits - bits);
    Limb result[n] = {}, c = 0;
    for (std::size_t j = 0; j < words; ++j)
        result[j / 2] |= Limb(sum[j]) << j % 2 * 32;
    for (std::size_t i = 0; i < n; ++i)
        result[i] = addCarry(result[i], p[i] & maskOf(carry < 0), c);
    result[n - 1] &= topMask;
    reduceOnce(r, result, carry > 0, p, n);
    r[n - 1] &= topMask;
}

template void solinasReduce<192>(Limb* r, const Limb* x, const Limb* p);
template void solinasReduce<224>(Limb* r, const Limb* x, const Limb* p);
template void solinasReduce<256>(Limb* r, const Limb* x, const Limb* p);
template void solinasReduce<384>(Limb* r, const Limb* x, const Limb* p);
template void solinasReduce<448>(Limb* r, const Limb* x, const Limb* p);

} // namespace velkor

#define VELKOR_REDUCER(kind, ...) template class T##kind##MersenneReducer<__VA_ARGS__>;
VELKOR_MERSENNE_REDUCERS(VELKOR_REDUCER)
