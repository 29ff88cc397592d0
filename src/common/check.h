#pragma once

#include <source_location>

// Declared here because assert.h hides it from builds with NDEBUG.
extern "C" [[noreturn]] void __assert_fail(const char* text, const char* file, unsigned line, const char* function) noexcept;

namespace velkor {

/// Stops the process on a caller's programming error, in every build type. text is the expression that failed.
inline void check(bool holds, const char* text, std::source_location where = std::source_location::current()) {
    if (!holds) [[unlikely]]
        __assert_fail(text, where.file_name(), where.line(), where.function_name());
}

} // namespace velkor
