#include <gtest/gtest.h>

#include <stdexcept>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "common/threads.h"

using namespace velkor;

TEST(Threads, ExceptionsComeOutWhenBothAreDone) {
    for (bool wanted : {false, true}) {
        bool done = false;
        EXPECT_THROW(runBoth(
                         wanted, [&] { done = true; }, [] { throw std::runtime_error("second"); }),
                     std::runtime_error);
        EXPECT_TRUE(done);
    }
}

// A team that waits for threads which fork left behind never ends.
TEST(Threads, ForkedChildrenGoOnAlone) {
    std::thread::id first, second;
    const auto run = [&] {
        runBoth(
            true, [&] { first = std::this_thread::get_id(); }, [&] { second = std::this_thread::get_id(); });
    };
    run();
    const pid_t child = fork();
    if (child == 0) {
        alarm(20);
        run();
        _exit(first == second && first == std::this_thread::get_id() ? 0 : 1);
    }
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    run(); // the parent keeps its team
    EXPECT_NE(first, std::thread::id());
}
