#pragma once

#include <mutex>

#include <velkor/export.h>

namespace velkor {

/// A mutex that fork waits for: the new process finds it open, and what it guards whole. Whoever holds one
/// takes no other and calls nothing of the caller's.
class VELKOR_API ForkLock {
public:
    ForkLock();
    ~ForkLock();
    ForkLock(const ForkLock&) = delete;
    ForkLock& operator=(const ForkLock&) = delete;

    void lock() { m_mutex.lock(); }
    void unlock() { m_mutex.unlock(); }

private:
    friend struct ForkHandlers;

    std::mutex m_mutex;
    ForkLock *m_previous = nullptr, *m_next = nullptr;
};

} // namespace velkor
