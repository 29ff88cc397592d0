#include "common/fork_lock.h"

#include <pthread.h>

namespace velkor {
namespace {

std::mutex listMutex;
ForkLock* list = nullptr; ///< every lock there is

} // namespace

ForkLock::ForkLock() {
    const std::lock_guard guard(listMutex);
    m_next = list;
    if (list)
        list->m_previous = this;
    list = this;
}

ForkLock::~ForkLock() {
    const std::lock_guard guard(listMutex);
    (m_previous ? m_previous->m_next : list) = m_next;
    if (m_next)
        m_next->m_previous = m_previous;
}

/// Set while the library loads. The handlers of programs, which come later, run while all locks are still,
/// and again, open: they may draw and make keys.
struct ForkHandlers {
    ForkHandlers() { pthread_atfork(lockAll, unlockAll, unlockAll); }

    static void lockAll() {
        listMutex.lock();
        for (ForkLock* lock = list; lock; lock = lock->m_next)
            lock->lock();
    }
    static void unlockAll() {
        for (ForkLock* lock = list; lock; lock = lock->m_next)
            lock->unlock();
        listMutex.unlock();
    }
} const forkHandlers;

} // namespace velkor
