#pragma once

#include <concepts>
#include <cstddef>
#include <cstring>

#include <velkor/status.h>

namespace velkor {

/// Words from and to bytes at any address, least significant byte first (the order of this machine).
template <std::unsigned_integral T>
T load(const void* p) noexcept {
    T word;
    std::memcpy(&word, p, sizeof word);
    return word;
}

template <std::unsigned_integral T>
void store(void* p, T word) noexcept {
    std::memcpy(p, &word, sizeof word);
}

template <std::unsigned_integral T>
constexpr T swapBytes(T word) noexcept {
    if constexpr (sizeof(T) == 8)
        return __builtin_bswap64(word);
    else if constexpr (sizeof(T) == 4)
        return __builtin_bswap32(word);
    else
        return __builtin_bswap16(word);
}

/// The same with the most significant byte first.
template <std::unsigned_integral T>
T loadBig(const void* p) noexcept {
    return swapBytes(load<T>(p));
}

template <std::unsigned_integral T>
void storeBig(void* p, T word) noexcept {
    store(p, swapBytes(word));
}

/// Hands size bytes to a caller's buffer of len. len becomes size in any case; -14 tells a null buffer, -6 a
/// short one.
inline int deliver(const void* bytes, std::size_t size, void* out, std::size_t& len) noexcept {
    const bool fits = len >= size;
    len = size;
    if (!out)
        return ErrNullPointer;
    if (!fits)
        return ErrBadLength;
    if (size > 0)
        std::memcpy(out, bytes, size);
    return Ok;
}

/// out = a xor b; out may be either.
inline void xorBytes(void* out, const void* a, const void* b, std::size_t n) noexcept {
    auto r = static_cast<unsigned char*>(out);
    auto x = static_cast<const unsigned char*>(a);
    auto y = static_cast<const unsigned char*>(b);
    std::size_t i = 0;
    for (; i + 8 <= n; i += 8)
        store(r + i, load<unsigned long>(x + i) ^ load<unsigned long>(y + i));
    for (; i < n; ++i)
        r[i] = x[i] ^ y[i];
}

} // namespace velkor
