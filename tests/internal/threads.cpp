/*
 * Tests runTeam and runBoth: how large teams get, how exceptions and cancellation leave them, and
 * what happens on a single core or after a fork. teamSize is the common probe, returning the size
 * of a team after checking its thread numbers. The tests share the OpenMP settings of the process,
 * so the one that changes them restores them.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <omp.h>
#include <sched.h>
#include <stdexcept>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "common/stack.h"
#include "common/threads.h"

using namespace velkor;

namespace {

/// How many threads do the work, each with a number of its own.
std::size_t teamSize(std::size_t wanted) {
    std::atomic<std::size_t> numbers = 0;
    const std::size_t size = runTeam(wanted, [&](std::size_t thread, std::size_t threads) {
        EXPECT_LT(thread, threads);
        // Each thread adds its own power of two. Three threads numbered 0, 1 and 2 give 1 + 2 + 4
        // = 7, one less than 2^3; a repeated or skipped number would spoil the sum.
        numbers += std::size_t(1) << thread;
    });
    EXPECT_EQ(numbers + 1, std::size_t(1) << size);
    return size;
}

} // namespace

TEST(Threads, ExceptionsComeOutWhenAllAreDone) {
    // With or without a second thread, the first job has to be finished before the exception of
    // the other comes out.
    for (bool wanted : {false, true}) {
        bool done = false;
        EXPECT_THROW(runBoth(
                         wanted, [&] { done = true; }, [] { throw std::runtime_error("second"); }),
                     std::runtime_error);
        EXPECT_TRUE(done);
    }
    EXPECT_THROW(runTeam(4, [](std::size_t, std::size_t) { throw std::runtime_error("all"); }),
                 std::runtime_error);
}

TEST(Threads, HelpersKeepNothingOfTheWork) {
    constexpr std::size_t size = 4096;
    std::ptrdiff_t left = 0;
    // The first round fills a stretch of stack with 0x5a; the second looks for those bytes in the
    // helper, thread 1, before filling it again.
    for (const bool look : {false, true})
        runTeam(2, [&](std::size_t thread, std::size_t) {
            auto place = static_cast<unsigned char*>(__builtin_alloca(size));
            // The empty asm statements make the compiler treat the memory as written and read, so
            // it can neither assume its contents nor drop the fill.
            asm volatile("" : "+r"(place) : : "memory");
            if (look && thread == 1)
                left = std::count(place, place + size, 0x5a);
            std::fill_n(place, size, 0x5a);
            asm volatile("" : : "r"(place) : "memory");
            markStack();
        });
    // A few bytes may equal 0x5a by chance.
    EXPECT_LT(left, 16);
}

TEST(Threads, TeamsAreAsLargeAsTheyMayBe) {
    const int most = omp_get_max_threads();
    const auto cores = std::size_t(omp_get_num_procs());
    for (const std::size_t allowed : {1, 2, 3}) {
        omp_set_num_threads(int(allowed));
        EXPECT_EQ(teamSize(8), std::min(allowed, cores));
    }
    omp_set_num_threads(64);
    EXPECT_EQ(teamSize(64), std::min<std::size_t>(64, cores));
    EXPECT_EQ(teamSize(1), 1u);
    // Inside a parallel region each call has to go on alone, so two threads add 1 + 1.
    std::atomic<std::size_t> nested = 0;
#pragma omp parallel num_threads(2)
    nested += teamSize(2);
    EXPECT_EQ(nested, 2u);
    omp_set_num_threads(most);
}

// Two threads on one core wait for each other's time slices.
TEST(Threads, PinnedThreadsWorkAlone) {
    if (omp_get_proc_bind() != omp_proc_bind_false)
        GTEST_SKIP() << "the runtime moves them";
    // A thread of its own is pinned, so the affinity of the test's main thread stays as it was.
    std::thread([] {
        cpu_set_t core;
        CPU_ZERO(&core);
        CPU_SET(sched_getcpu(), &core);
        ASSERT_EQ(sched_setaffinity(0, sizeof core, &core), 0);
        EXPECT_EQ(teamSize(2), 1u);
    }).join();
}

#ifndef __SANITIZE_ADDRESS__ // which takes the stack of a cancelled thread for one in use
TEST(Threads, CancellingWaitsForTheTeam) {
    std::size_t done = 0;
    std::thread worker([&] {
        runTeam(2, [&](std::size_t thread, std::size_t threads) {
            if (thread == 0 && threads == 2) {
                pthread_cancel(pthread_self());
                pthread_testcancel();
                // Reached only if the cancellation is held back while the team works. It then
                // takes effect after runTeam, at the next test point, and done stays 2. A thread
                // without a partner skips this and ends with 1, which teamSize(2) equals too.
                done = threads;
            }
        });
        pthread_testcancel();
        done = 1;
    });
    worker.join();
    EXPECT_EQ(done, teamSize(2));
}
#endif

// A team that waits for threads which fork left behind never ends.
TEST(Threads, ForkedChildrenGoOnAlone) {
    // Run before the fork, so that a helper may already exist; the child inherits just the forking
    // thread.
    const std::size_t size = teamSize(2);
    const pid_t child = fork();
    if (child == 0) {
        // A child that hangs is ended by the signal, which makes its status nonzero instead of
        // blocking waitpid.
        alarm(20);
        _exit(teamSize(2) == 1 ? 0 : 1);
    }
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(teamSize(2), size) << "the parent keeps its team";
}
