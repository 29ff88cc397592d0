#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

namespace velkor {

/// Calls f(0), ..., f(n - 1) one after the other, each index a constant: the rounds of a compression function
/// as straight-line code, with an array of working variables that stays in registers. Mark f always_inline.
template <std::size_t n, class F>
[[gnu::always_inline]] inline void unroll(F&& f) {
    [&]<std::size_t... i>(std::index_sequence<i...>) __attribute__((always_inline)) {
        (f(std::integral_constant<std::size_t, i>()), ...);
    }
    (std::make_index_sequence<n>());
}

} // namespace velkor
