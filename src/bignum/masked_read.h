#pragma once

#include <algorithm>

#include "bignum/limbs.h"

namespace velkor {

/// r[0..width) = the first limbs of the entry at that index in a table whose entries lie stride limbs apart.
/// Reads all entries alike, so that neither time nor the cache tells the index. Fastest with a stride that is
/// a std::integral_constant.
template <std::size_t width, class Stride>
void readMasked(Limb* r, const Limb* table, std::size_t entries, std::size_t index, Stride stride) {
    using Quarters [[gnu::vector_size(16)]] = unsigned;
    constexpr std::size_t pairs = (width + 1) / 2;
    // An odd last limb comes once more with the one before it.
    const auto place = [](std::size_t pair) { return std::min(2 * pair, width - 2); };
    Quarters left = Quarters{} + unsigned(index);
    TwoLimbs sum[pairs] = {};
    for (std::size_t i = 0; i < entries; ++i, table += stride, left -= 1) {
        const TwoLimbs mask = opaque(TwoLimbs(left == 0));
#pragma GCC unroll 16
        for (std::size_t j = 0; j < pairs; ++j)
            sum[j] |= loadTwo(table + place(j)) & mask;
    }
#pragma GCC unroll 16
    for (std::size_t j = 0; j < pairs; ++j)
        storeTwo(r + place(j), sum[j]);
}

} // namespace velkor
