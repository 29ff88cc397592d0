#pragma once

#include <exception>

/// Threads by OpenMP: when to use them and how to come back from them. Nothing else in the library opens a
/// parallel region, and no result depends on whether one was opened.
namespace velkor {

/// Whether a team of threads is to be had. Not inside a parallel region, where every nested team is started
/// anew; nor in a child process of one that had threads, as the runtime would wait for a team that fork left
/// behind.
bool mayUseTeam();

/// Calls f and g: at the same time if that is wanted and possible, else one after the other. What either
/// throws comes out here once both are done.
template <class F, class G>
void runBoth(bool wanted, F&& f, G&& g) {
    if (!wanted || !mayUseTeam()) {
        f();
        g();
        return;
    }
    // An exception that leaves a region ends the process.
    std::exception_ptr failure[2];
    const auto guarded = [&failure](auto&& work, int i) {
        try {
            work();
        } catch (...) {
            failure[i] = std::current_exception();
        }
    };
#pragma omp parallel sections num_threads(2)
    {
#pragma omp section
        guarded(f, 0);
#pragma omp section
        guarded(g, 1);
    }
    for (const std::exception_ptr& one : failure)
        if (one)
            std::rethrow_exception(one);
}

} // namespace velkor
