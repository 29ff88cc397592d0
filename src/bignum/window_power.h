#pragma once

#include <algorithm>

#include "bignum/masked_read.h"
#include "common/memory.h"
#include "common/stack.h"

namespace velkor {

/// r = the entry at that index. For an odd n, r and the table have a limb more than they need.
inline void readEntry(Limb* r, const Limb* table, std::size_t entries, std::size_t index, std::size_t n) {
    std::size_t j = 0;
    for (; j + 16 <= n; j += 16)
        readMasked<16>(r + j, table + j, entries, index, n);
    for (; j + 8 <= n; j += 8)
        readMasked<8>(r + j, table + j, entries, index, n);
    for (; j < n; j += 2)
        readMasked<2>(r + j, table + j, entries, index, n);
}

/// A fixed window: five squarings for every product, and each product reads the whole table.
constexpr std::size_t windowBits = 5, windowEntries = 1 << windowBits;

/// r = a^e for a secret e, with one = a^0: product(r, x, y) makes r = x y and may meet r as an operand. The
/// table has room for its entries, a^0, a^1 and so on, and a limb. Operands are the last product or read from
/// the table after it, so a product may change the form of all numbers.
template <class Product>
void windowPower(Limb* r, const Limb* a, const Limb* e, std::size_t eLimbs, const Limb* one, std::size_t n,
                 Limb* table, Product product) {
    Limb factor[n + 1], x[n + 1];
    markStack();
    table[windowEntries * n] = 0;
    std::copy_n(one, n, table);
    std::copy_n(a, n, table + n);
    for (std::size_t i = 2; i < windowEntries; ++i)
        product(table + i * n, table + (i - 1) * n, table + n);

    std::copy_n(one, n, x);
    const std::size_t digits = (eLimbs * limbBits + windowBits - 1) / windowBits;
    for (std::size_t digit = digits; digit-- > 0;) {
        const std::size_t limb = digit * windowBits / limbBits, shift = digit * windowBits % limbBits;
        Limb index = e[limb] >> shift;
        if (shift > limbBits - windowBits && limb + 1 < eLimbs)
            index |= e[limb + 1] << (limbBits - shift);
        if (digit + 1 == digits) {
            readEntry(x, table, windowEntries, index % windowEntries, n);
            continue;
        }
        for (std::size_t i = 0; i < windowBits; ++i)
            product(x, x, x);
        readEntry(factor, table, windowEntries, index % windowEntries, n);
        product(x, x, factor);
    }
    std::copy_n(x, n, r);
    wipe(table, (windowEntries * n + 1) * sizeof(Limb));
    wipe(factor, sizeof factor);
    wipe(x, sizeof x);
}

} // namespace velkor
