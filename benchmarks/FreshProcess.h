#pragma once

#include "tests/support/Complaints.h"

#include <gtest/gtest.h>

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <functional>
#include <stdexcept>

/// Runs it as this process's one test, for the driver works within a test. False when a step failed or the game
/// complained; what happened goes to the error stream.
inline bool PassesAsTest(const std::function<void()>& body)
{
    struct Test : testing::Test
    {
        void TestBody() override { body(); }
        std::function<void()> body;
    };
    dup2(STDERR_FILENO, STDOUT_FILENO);
    GTEST_FLAG_SET(brief, true);
    testing::InitGoogleTest();
    testing::RegisterTest("Bench", "Measures", nullptr, nullptr, __FILE__, __LINE__, [&] {
        auto* test = new Test;
        test->body = body;
        return test;
    });
    FailTestsOnComplaints();
    return RUN_ALL_TESTS() == 0;
}

/// The figures of a function that plays the game, in a process that has loaded and drawn nothing yet. The caller
/// itself must never start a game.
template <class Function>
auto InFreshProcess(Function measure)
{
    using Figures = decltype(measure());
    static_assert(std::is_trivially_copyable_v<Figures>);
    void* shared = mmap(nullptr, sizeof(Figures), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);

    const pid_t child = fork();
    if (child == 0)
    {
        setenv("LP_NUM_THREADS", "2", 1); // the software driver's pixels are not the engine thread's work
        std::exit(PassesAsTest([&] { new (shared) Figures(measure()); }) ? EXIT_SUCCESS : EXIT_FAILURE);
    }
    int status = -1;
    if (child < 0 || waitpid(child, &status, 0) != child || status != 0)
        throw std::runtime_error("The game couldn't be measured");

    const Figures figures = *static_cast<Figures*>(shared);
    munmap(shared, sizeof(Figures));
    return figures;
}
