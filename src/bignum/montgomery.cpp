#include "bignum/montgomery.h"

#include <algorithm>

#include "bignum/division.h"
#include "bignum/panel.h"
#include "common/memory.h"

namespace velkor {
namespace {

/// Adds to t, of n + 4 limbs, the multiple of m that makes the lowest four zero, which are not written. top
/// carries from one call to the next.
void clearFour(Limb* t, const Limb* m, Limb k, Limb& top, std::size_t n) {
    Limb q[4];
    Column sum;
    const auto clear = [&](std::size_t i) {
        q[i] = sum.low * k;
        sum.addProduct(q[i], m[0]);
        sum.next();
    };
    sum.add(t[0]);
    clear(0);
    sum.add(t[1]);
    sum.addProduct(q[0], m[1]);
    clear(1);
    sum.add(t[2]);
    sum.addProduct(q[0], m[2]);
    sum.addProduct(q[1], m[1]);
    clear(2);
    sum.add(t[3]);
    sum.addProduct(q[0], m[3]);
    sum.addProduct(q[1], m[2]);
    sum.addProduct(q[2], m[1]);
    clear(3);
    Window window;
    sum.addProduct(q[1], m[3]);
    sum.addProduct(q[2], m[2]);
    sum.addProduct(q[3], m[1]);
    window.w0 = sum.next();
    sum.addProduct(q[2], m[3]);
    sum.addProduct(q[3], m[2]);
    window.w1 = sum.next();
    sum.addProduct(q[3], m[3]);
    window.w2 = sum.next();
    window.w3 = sum.low;
    window.addRows(t + 4, m + 4, n - 4, q);
    window.add(t + n, ~Limb(0), top);
    window.store(t + n);
}

/// Adds to t, of 2n limbs, the multiple of m that makes the lower half zero; returns the carry.
Limb clearLower(Limb* t, const Limb* m, Limb k, std::size_t n) {
    Limb top = 0;
    std::size_t i = 0;
    for (; i + 4 <= n; i += 4)
        clearFour(t + i, m, k, top, n);
    for (; i < n; ++i)
        t[i + n] = addCarry(t[i + n], addMul(t + i, m, t[i] * k, n), top);
    return top;
}

/// Reads limbs from one of the entries of n limbs in a way that looks at all of them alike.
template <std::size_t pairs>
void readPairs(Limb* r, const Limb* table, std::size_t entries, std::size_t index, std::size_t n) {
    using Quarters [[gnu::vector_size(16)]] = unsigned;
    Quarters left = Quarters{} + unsigned(index);
    TwoLimbs sum[pairs] = {};
    for (std::size_t i = 0; i < entries; ++i, table += n, left -= 1) {
        const TwoLimbs mask = TwoLimbs(left == 0);
#pragma GCC unroll 8
        for (std::size_t j = 0; j < pairs; ++j)
            sum[j] |= loadTwo(table + 2 * j) & mask;
    }
#pragma GCC unroll 8
    for (std::size_t j = 0; j < pairs; ++j)
        storeTwo(r + 2 * j, sum[j]);
}

/// r = the entry at that index. For an odd n, r and the table have a limb more than they need.
void readEntry(Limb* r, const Limb* table, std::size_t entries, std::size_t index, std::size_t n) {
    std::size_t j = 0;
    for (; j + 16 <= n; j += 16)
        readPairs<8>(r + j, table + j, entries, index, n);
    for (; j + 8 <= n; j += 8)
        readPairs<4>(r + j, table + j, entries, index, n);
    for (; j < n; j += 2)
        readPairs<1>(r + j, table + j, entries, index, n);
}

} // namespace

void montgomerySquare(Limb* r, const Limb* m, std::size_t n) {
    Limb square[2 * n];
    // R mod m first, as R^2 itself has one limb too many.
    std::fill_n(square, n, 0);
    square[n] = 1;
    divide(nullptr, square + n, square, n + 1, m, n);
    divide(nullptr, r, square, 2 * n, m, n);
}

void montgomeryReduce(Limb* r, Limb* t, const Limb* m, Limb k, std::size_t n) {
    const Limb top = clearLower(t, m, k, n);
    const Limb borrow = sub(r, t + n, m, n);
    select(r, t + n, r, maskOf(top < borrow), n);
}

void montgomeryMul(Limb* r, const Limb* a, const Limb* b, const Limb* m, Limb k, std::size_t n) {
    Limb t[2 * n];
    mul(t, a, b, n);
    montgomeryReduce(r, t, m, k, n);
    wipe(t, sizeof t);
}

void montgomerySqr(Limb* r, const Limb* a, const Limb* m, Limb k, std::size_t n) {
    Limb t[2 * n];
    sqr(t, a, n);
    montgomeryReduce(r, t, m, k, n);
    wipe(t, sizeof t);
}

void montgomeryPower(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* one,
                     const Limb* m, Limb k, std::size_t n) {
    // Between the products numbers only stay below R, which spares comparing them with m.
    Limb multiple[n];
    const auto reduce = [&](Limb* to, Limb* from) {
        const Limb mask = maskOf(clearLower(from, m, k, n));
        for (std::size_t i = 0; i < n; ++i)
            multiple[i] = m[i] & mask;
        sub(to, from + n, multiple, n);
    };

    // A fixed window: five squarings for every product, and each product reads the whole table.
    constexpr std::size_t window = 5, entries = 1 << window;
    Limb table[entries * n + 1], factor[n + 1], x[n], t[2 * n]; // the table has a^i from limb n i on
    table[entries * n] = 0;
    std::copy_n(one, n, table);
    std::copy_n(a, n, table + n);
    for (std::size_t i = 2; i < entries; ++i) {
        mul(t, table + (i - 1) * n, a, n);
        reduce(table + i * n, t);
    }

    std::copy_n(one, n, x);
    const std::size_t digits = (eLimbs * limbBits + window - 1) / window;
    for (std::size_t digit = digits; digit-- > 0;) {
        const std::size_t limb = digit * window / limbBits, shift = digit * window % limbBits;
        Limb index = e[limb] >> shift;
        if (shift > limbBits - window && limb + 1 < eLimbs)
            index |= e[limb + 1] << (limbBits - shift);
        readEntry(factor, table, entries, index % entries, n);
        if (digit + 1 == digits) {
            std::copy_n(factor, n, x);
            continue;
        }
        for (std::size_t i = 0; i < window; ++i) {
            sqr(t, x, n);
            reduce(x, t);
        }
        mul(t, x, factor, n);
        reduce(x, t);
    }
    mul(t, x, one, n);
    montgomeryReduce(r, t, m, k, n);
    wipe(multiple, sizeof multiple);
    wipe(table, sizeof table);
    wipe(factor, sizeof factor);
    wipe(x, sizeof x);
    wipe(t, sizeof t);
}

void montgomeryPowerPublic(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* one,
                           const Limb* m, Limb k, std::size_t n) {
    Limb x[n];
    std::size_t bits = bitLength(e, eLimbs);
    std::copy_n(bits == 0 ? one : a, n, x);
    while (bits-- > 1) {
        montgomerySqr(x, x, m, k, n);
        if (e[(bits - 1) / limbBits] >> (bits - 1) % limbBits & 1)
            montgomeryMul(x, x, a, m, k, n);
    }
    std::copy_n(x, n, r);
}

void power(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* m, std::size_t n) {
    const Limb k = montgomeryFactor(m[0]);
    Limb one[n], base[n], t[2 * n];
    montgomerySquare(base, m, n);
    std::copy_n(base, n, t);
    std::fill_n(t + n, n, 0);
    montgomeryReduce(one, t, m, k, n);
    montgomeryMul(base, a, base, m, k, n);
    if (eLimbs > 1)
        montgomeryPower(t, base, e, eLimbs, one, m, k, n);
    else
        montgomeryPowerPublic(t, base, e, eLimbs, one, m, k, n);
    std::fill_n(t + n, n, 0);
    montgomeryReduce(r, t, m, k, n);
    wipe(base, sizeof base);
    wipe(t, sizeof t);
}

} // namespace velkor
