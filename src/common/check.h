#pragma once

#include <cstddef>

// Declared here because assert.h hides it from builds with NDEBUG.
extern "C" void __assert_fail(const char* text, const char* file, unsigned line,
                              const char* function) noexcept __attribute__((noreturn));

namespace velkor {

/// Where a call stands. (std::source_location needs a newer clang.)
struct Location {
    const char* file;
    unsigned line;
    const char* function;

    static constexpr Location current(const char* file = __builtin_FILE(), unsigned line = __builtin_LINE(),
                                      const char* function = __builtin_FUNCTION()) {
        return {file, line, function};
    }
};

/// Stops the process on a caller's programming error, in every build type. text is the expression that
/// failed.
inline void check(bool holds, const char* text, Location where = Location::current()) {
    if (!holds) [[unlikely]]
        __assert_fail(text, where.file, where.line, where.function);
}

/// The address of a caller's buffer. That of an empty one may be null, as in an empty std::vector: it gets
/// another here, so that callees see an empty buffer like any other.
template <class T>
T* checkBuffer(T* buffer, std::size_t len, const char* text, Location where = Location::current()) {
    static char empty;
    check(buffer || len == 0, text, where);
    return buffer ? buffer : &empty;
}

} // namespace velkor
