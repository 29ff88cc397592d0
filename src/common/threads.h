#pragma once

#include <cstddef>
#include <functional>

/// Threads by OpenMP: when to use them and how to come back from them. Nothing else in the library opens a
/// parallel region, and no result depends on whether one was opened.
namespace velkor {

/// Calls work(thread, threads) on every thread of a team and returns its size, threads: 1 to wanted, as the
/// cores of the calling thread, OMP_NUM_THREADS and the runtime allow. The caller is alone inside a parallel
/// region, where every nested team is started anew; while it forks; and in a child process of one that had
/// threads, as the runtime would wait for a team that fork left behind.
///
/// A caller that is cancelled meanwhile goes on until all are done.
///
/// The threads that help outlive the work: their stacks are cleared after it.
///
/// What a thread throws comes out here once all are done; of several, one. So a thread that others of its
/// team wait for must not throw, or has to tell them first.
std::size_t runTeam(std::size_t wanted,
                    const std::function<void(std::size_t thread, std::size_t threads)>& work);

/// Calls f and g: at the same time if that is wanted and possible, else one after the other.
template <class F, class G>
void runBoth(bool wanted, F&& f, G&& g) {
    runTeam(wanted ? 2 : 1, [&](std::size_t thread, std::size_t threads) {
        if (thread == 0)
            f();
        if (thread + 1 == threads)
            g();
    });
}

/// Whether another thread of the team makes isReady() true within some tenths of a millisecond. No thread
/// that has a core takes longer for the little that is waited for.
template <class Ready>
bool waitFor(Ready isReady) {
    for (int i = 0; i < 10000; ++i) {
        if (isReady())
            return true;
        __builtin_ia32_pause();
    }
    return false;
}

} // namespace velkor
