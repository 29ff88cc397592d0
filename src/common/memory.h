#pragma once

#include <cstddef>
#include <cstdlib>
#include <new>
#include <string.h>
#include <type_traits>
#include <utility>

#include <velkor/status.h>

#include "common/declassify.h"

namespace velkor {

/// Zeroes memory in a way that the compiler keeps. Small objects take no call.
[[gnu::always_inline]] inline void wipe(void* p, std::size_t n) noexcept {
    if (!__builtin_constant_p(n) || n > 512) {
        explicit_bzero(p, n);
        return;
    }
    auto to = static_cast<unsigned char*>(p);
#pragma GCC unroll 8
    for (std::size_t i = 0; i < n / 64; ++i) // longer runs become slow string instructions
        memset(to + 64 * i, 0, 64);
    memset(to + n / 64 * 64, 0, n % 64);
    asm volatile("" : : "r"(p) : "memory");
}

template <class T>
    requires std::is_trivially_copyable_v<T>
void wipe(T& object) noexcept { wipe(&object, sizeof object); }

/// Has the compiler read memory again. A key that it loads ahead for many rounds would be spilled to the
/// stack, where nobody wipes it.
inline void forgetLoads() noexcept { asm volatile("" ::: "memory"); }

/// Wipes a local secret at the end of its scope, whichever way that is left.
class WipeAtExit {
public:
    template <class T>
        requires std::is_trivially_copyable_v<T>
    explicit WipeAtExit(T& object) noexcept : m_object(&object), m_size(sizeof object) {}
    ~WipeAtExit() { wipe(m_object, m_size); }
    WipeAtExit(const WipeAtExit&) = delete;
    WipeAtExit& operator=(const WipeAtExit&) = delete;

private:
    void* const m_object;
    const std::size_t m_size;
};

/// Compares without an early exit. The answer is no secret.
inline bool equalConstantTime(const void* a, const void* b, std::size_t n) noexcept {
    auto x = static_cast<const unsigned char*>(a);
    auto y = static_cast<const unsigned char*>(b);
    unsigned char difference = 0;
    for (std::size_t i = 0; i < n; ++i)
        difference |= x[i] ^ y[i];
    return declassify(difference == 0);
}

/// An array that is wiped when it is replaced or released. Allocation failures throw std::bad_alloc.
template <class T>
    requires std::is_trivially_copyable_v<T>
class SecureArray {
public:
    SecureArray() = default;
    explicit SecureArray(std::size_t size) : data_(size ? new T[size]() : nullptr), size_(size) {}
    SecureArray(const void* data, std::size_t size) : SecureArray(size) {
        if (size)
            memcpy(data_, data, size * sizeof(T));
    }
    SecureArray(const SecureArray& other) : SecureArray(other.data_, other.size_) {}
    SecureArray(SecureArray&& other) noexcept { swap(other); }
    /// Not noexcept, as a copy for it may fail: classes that hold an array assign under the same promise.
    SecureArray& operator=(SecureArray other) {
        swap(other);
        return *this;
    }
    ~SecureArray() {
        if (data_)
            wipe(data_, size_ * sizeof(T));
        delete[] data_;
    }

    T* data() noexcept { return data_; }
    const T* data() const noexcept { return data_; }
    std::size_t size() const noexcept { return size_; }
    bool empty() const noexcept { return size_ == 0; }
    void swap(SecureArray& other) noexcept {
        std::swap(data_, other.data_);
        std::swap(size_, other.size_);
    }

private:
    T* data_ = nullptr;
    std::size_t size_ = 0;
};

using SecureBuffer = SecureArray<unsigned char>;

} // namespace velkor

/// Base of the objects that the library hands out: allocated on an A-byte boundary, wiped whole before they
/// are freed.
template <std::size_t A>
class TMemAligner {
public:
    /// Inlined like its delete: gcc takes the two for mismatched if it sees only one.
    [[gnu::always_inline]] static void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
        void* p = nullptr;
        return posix_memalign(&p, A < sizeof(void*) ? sizeof(void*) : A, size) == 0 ? p : nullptr;
    }
    static void* operator new(std::size_t size) {
        if (void* p = operator new(size, std::nothrow))
            return p;
        throw std::bad_alloc();
    }
    static void* operator new(std::size_t, void* place) noexcept { return place; }
    static void operator delete(void* p, std::size_t size) noexcept {
        if (p)
            velkor::wipe(p, size);
        free(p);
    }
    static void operator delete(void* p, const std::nothrow_t&) noexcept { free(p); }
    static void operator delete(void*, void*) noexcept {}
};
