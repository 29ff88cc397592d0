#include "common/threads.h"

#include <algorithm>
#include <exception>
#include <omp.h>
#include <pthread.h>
#include <sched.h>
#include <sys/single_threaded.h>

#include "common/fork_lock.h"
#include "common/memory.h"
#include "common/stack.h"

namespace velkor {
namespace {

bool hadThreads = false, teamLost = false;

// Nothing tells a team's thread from another, so any thread counts.
const int registered = pthread_atfork([] { hadThreads = !__libc_single_threaded; }, nullptr,
                                      [] { teamLost = teamLost || hadThreads; });

/// Whether the runtime binds threads to cores itself, one to each.
const bool isBound = omp_get_proc_bind() != omp_proc_bind_false;

/// How many cores the calling thread may use: servers pin theirs to one, which a first call of some runtimes
/// undoes.
int ownCores() {
    cpu_set_t cores;
    const bool isKnown = !isBound && sched_getaffinity(0, sizeof cores, &cores) == 0;
    return isKnown ? CPU_COUNT(&cores) : omp_get_num_procs();
}

/// Puts off the cancelling of a thread, which would leave a region as an exception does: a caller's generator
/// may read a file.
class Uncancelled {
public:
    Uncancelled() { pthread_setcancelstate(PTHREAD_CANCEL_DISABLE, &state_); }
    ~Uncancelled() { pthread_setcancelstate(state_, nullptr); }
    Uncancelled(const Uncancelled&) = delete;
    Uncancelled& operator=(const Uncancelled&) = delete;

private:
    int state_;
};

/// Not inlined: clang calls the runtime wherever a function with a region begins, and a thread that forks may
/// wait there for ever.
[[gnu::noinline]] std::size_t runRegion(int size, const std::function<void(std::size_t, std::size_t)>& work) {
    // An exception that leaves a region ends the process.
    std::exception_ptr failure;
    const Uncancelled caller; // also while the runtime waits for the others
#pragma omp parallel num_threads(size)
    try {
        const Uncancelled each;
        const auto thread = std::size_t(omp_get_thread_num()), threads = std::size_t(omp_get_num_threads());
        if (thread == 0)
            size = int(threads);
        const auto share = [&] { work(thread, threads); };
        thread == 0 ? share() : sealed(share);
    } catch (...) {
#pragma omp critical(velkor)
        failure = std::current_exception();
    }
    if (failure)
        std::rethrow_exception(failure);
    return std::size_t(size);
}

} // namespace

std::size_t runTeam(std::size_t wanted, const std::function<void(std::size_t, std::size_t)>& work) {
    int size = wanted < 2 || teamLost || isForking() ? 1 : std::min(int(wanted), ownCores());
    if (size > 1)
        size = omp_in_parallel() ? 1 : std::min(size, omp_get_max_threads());
    if (size > 1)
        return runRegion(size, work);
    work(0, 1);
    return 1;
}

} // namespace velkor
