#include "common/fork_lock.h"

#include <omp.h>
#include <pthread.h>

namespace velkor {
namespace {

/// Set on a thread that forks, which then holds the list and every lock.
constinit thread_local bool holdsAll = false;

void take(std::mutex& mutex) {
    if (!holdsAll)
        mutex.lock();
}

void release(std::mutex& mutex) {
    if (!holdsAll)
        mutex.unlock();
}

std::mutex listMutex;
ForkLock* list = nullptr; ///< every lock there is

struct ListGuard {
    ListGuard() { take(listMutex); }
    ~ListGuard() { release(listMutex); }
};

} // namespace

bool isForking() { return holdsAll; }

void ForkLock::lock() { take(m_mutex); }

void ForkLock::unlock() { release(m_mutex); }

ForkLock::ForkLock() {
    const ListGuard guard;
    if (holdsAll)
        m_mutex.lock(); // to be opened with the others
    m_next = list;
    if (list)
        list->m_previous = this;
    list = this;
}

ForkLock::~ForkLock() {
    const ListGuard guard;
    if (holdsAll)
        m_mutex.unlock();
    (m_previous ? m_previous->m_next : list) = m_next;
    if (m_next)
        m_next->m_previous = m_previous;
}

/// Set while the library loads. The handlers of programs run while no lock is held, or if they are older,
/// while the thread that forks holds them all.
struct ForkHandlers {
    ForkHandlers() {
        // OpenMP may have handlers that lock it, which its first call sets. Older than ours, they lock later:
        // whoever holds a lock may wait for OpenMP. Other calls can tie this thread to one core.
        omp_get_proc_bind();
        pthread_atfork(lockAll, unlockAll, unlockAll);
    }

    static void lockAll() {
        listMutex.lock();
        for (ForkLock* lock = list; lock; lock = lock->m_next)
            lock->m_mutex.lock();
        holdsAll = true;
    }
    static void unlockAll() {
        holdsAll = false;
        for (ForkLock* lock = list; lock; lock = lock->m_next)
            lock->m_mutex.unlock();
        listMutex.unlock();
    }
} const forkHandlers;

} // namespace velkor
