#include "common/threads.h"

#include <algorithm>
#include <exception>
#include <omp.h>
#include <pthread.h>
#include <sys/single_threaded.h>

#include "common/memory.h"
#include "common/stack.h"

namespace velkor {
namespace {

bool hadThreads = false, teamLost = false;

// Nothing tells a team's thread from another, so any thread counts.
const int registered = pthread_atfork([] { hadThreads = !__libc_single_threaded; }, nullptr,
                                      [] { teamLost = teamLost || hadThreads; });

const int cores = omp_get_num_procs(); // asking the system each time costs half as much as a region

} // namespace

void runTeam(std::size_t wanted, const std::function<void(std::size_t, std::size_t)>& work) {
    const int size = wanted < 2 || teamLost || omp_in_parallel()
                         ? 1
                         : std::min({int(wanted), omp_get_max_threads(), cores});
    if (size < 2)
        return work(0, 1);
    // An exception that leaves a region ends the process.
    std::exception_ptr failure;
#pragma omp parallel num_threads(size)
    try {
        const auto thread = std::size_t(omp_get_thread_num()), threads = std::size_t(omp_get_num_threads());
        const auto share = [&] { work(thread, threads); };
        thread == 0 ? share() : sealed(share);
    } catch (...) {
#pragma omp critical(velkor)
        failure = std::current_exception();
    }
    if (failure)
        std::rethrow_exception(failure);
}

} // namespace velkor
