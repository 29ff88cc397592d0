#pragma once

namespace velkor {

/// An array of arrays that a constexpr function can return.
template <class T, int rows, int columns>
struct Table {
    using Row = T[columns];
    Row row[rows];

    constexpr operator const Row*() const { return row; }
};

} // namespace velkor
