#pragma once

#include <mutex>

namespace velkor {

/// A mutex that fork waits for: the new process finds it open, and what it guards whole. The thread that
/// forks holds them all, and lock() lets it through: the program's fork handlers may draw and make keys.
/// Whoever holds one takes no other and calls nothing of the caller's.
class ForkLock {
public:
    ForkLock();
    ~ForkLock();
    ForkLock(const ForkLock&) = delete;
    ForkLock& operator=(const ForkLock&) = delete;

    void lock();
    void unlock();

private:
    friend struct ForkHandlers;

    std::mutex m_mutex;
    ForkLock *m_previous = nullptr, *m_next = nullptr;
};

/// Whether the calling thread forks: from the time that it holds every lock, in both processes, until it has
/// opened them.
bool isForking();

} // namespace velkor
