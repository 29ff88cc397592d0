/*
 * Replaces the global allocation functions with malloc and free behind a countdown, so that a test
 * can choose which allocation fails.
 */
#include "memory.h"

#include <cstdlib>
#include <new>

std::atomic<long> allocationsLeft = plenty;

void* operator new(std::size_t size) {
    // The old value decides: with 1 left this call succeeds, and later ones fail until the counter
    // is set again.
    if (void* p = allocationsLeft-- > 0 ? std::malloc(size) : nullptr)
        return p;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* p) noexcept { std::free(p); }
void operator delete(void* p, std::size_t) noexcept { operator delete(p); }

// Sanitizers have these of their own.
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    return allocationsLeft-- > 0 ? std::malloc(size) : nullptr;
}
void* operator new[](std::size_t size) { return operator new(size); }
void operator delete[](void* p) noexcept { operator delete(p); }
void operator delete[](void* p, std::size_t) noexcept { operator delete(p); }
