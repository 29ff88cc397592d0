#include "rng/process_mark.h"

#include <atomic>
#include <sys/mman.h>
#include <unistd.h>

namespace {

using Mark = std::atomic<std::uint64_t>;

/// Memory that the kernel zeroes in every copy of the process; null before Linux 4.14.
Mark* wipedOnFork() {
    void* const page =
        mmap(nullptr, sizeof(Mark), PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (page == MAP_FAILED)
        return nullptr;
    return madvise(page, sizeof(Mark), MADV_WIPEONFORK) == 0 ? static_cast<Mark*>(page) : nullptr;
}

} // namespace

std::uint64_t velkor::processMark() {
    static Mark last = 0; // a copy counts on from here
    static Mark* const current = wipedOnFork();
    if (!current)
        return std::uint64_t(getpid());
    std::uint64_t mark = *current;
    if (mark == 0) {
        const std::uint64_t next = ++last;
        if (current->compare_exchange_strong(mark, next)) // else mark is what another thread has set
            mark = next;
    }
    return mark;
}
