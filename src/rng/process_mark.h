#pragma once

#include <cstdint>

namespace velkor {

/// A number that a process and the copies forked from it never share. The process id would not do: ids come
/// back, and in a PID namespace of its own a copy may have the id of its parent.
std::uint64_t processMark();

} // namespace velkor
