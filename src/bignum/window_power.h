#pragma once

#include <algorithm>

#include "bignum/limbs.h"
#include "common/memory.h"

namespace velkor {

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
inline void readEntry(Limb* r, const Limb* table, std::size_t entries, std::size_t index, std::size_t n) {
    std::size_t j = 0;
    for (; j + 16 <= n; j += 16)
        readPairs<8>(r + j, table + j, entries, index, n);
    for (; j + 8 <= n; j += 8)
        readPairs<4>(r + j, table + j, entries, index, n);
    for (; j < n; j += 2)
        readPairs<1>(r + j, table + j, entries, index, n);
}

/// r = a^e for a secret e, with one = a^0: product(r, x, y) makes r = x y and may meet r as an operand.
template <class Product>
void windowPower(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* one, std::size_t n,
                 Product product) {
    // A fixed window: five squarings for every product, and each product reads the whole table.
    constexpr std::size_t window = 5, entries = 1 << window;
    Limb table[entries * n + 1], factor[n + 1], x[n]; // the table has a^i from limb n i on
    table[entries * n] = 0;
    std::copy_n(one, n, table);
    std::copy_n(a, n, table + n);
    for (std::size_t i = 2; i < entries; ++i)
        product(table + i * n, table + (i - 1) * n, a);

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
        for (std::size_t i = 0; i < window; ++i)
            product(x, x, x);
        product(x, x, factor);
    }
    std::copy_n(x, n, r);
    wipe(table, sizeof table);
    wipe(factor, sizeof factor);
    wipe(x, sizeof x);
}

} // namespace velkor
