#include "common/threads.h"

#include <omp.h>
#include <pthread.h>
#include <sys/single_threaded.h>

namespace velkor {
namespace {

bool hadThreads = false, teamLost = false;

// Nothing tells a team's thread from another, so any thread counts.
const int registered = pthread_atfork([] { hadThreads = !__libc_single_threaded; }, nullptr,
                                      [] { teamLost = teamLost || hadThreads; });

} // namespace

bool mayUseTeam() { return !teamLost && !omp_in_parallel(); }

} // namespace velkor
