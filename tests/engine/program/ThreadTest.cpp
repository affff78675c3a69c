/*
 * Checks how threads of the engine are interrupted, ended, compared and joined. Interrupts and
 * EndAll take effect in Thread::Sleep, so the thread bodies here sleep. EndAll changes a state
 * that outlasts the threads it ends, which is why Restore has to follow before another thread is
 * started.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <exception>
#include <stdexcept>
#include <vector>

#include "engine/program/Error.h"
#include "engine/program/Thread.h"
#include "tests/Patience.h"

namespace engine {
namespace {

TEST(Thread, AnInterruptEndsTheSleepOfNowOrTheNextOne) {
    std::atomic<int> interrupts = 0;
    Thread thread([&] {
        for (int i = 0; i < 2; ++i) {
            try {
                Thread::Sleep(-1);
            } catch (const InterruptedError&) {
                ++interrupts;
            }
        }
    });
    // An interrupt that comes before the start is kept and ends the first sleep.
    thread.Interrupt();
    thread.Start();
    while (interrupts == 0) Thread::Sleep(1);
    // One interrupt ends one sleep: the thread now hangs in its second endless one, so a join of 5
    // ms must fail.
    EXPECT_FALSE(thread.Join(5));
    thread.Interrupt();
    EXPECT_TRUE(thread.Join(Patience));
    EXPECT_EQ(interrupts, 2);

    Thread::Current().Interrupt();
    // Even a sleep of no length takes up a waiting interrupt, and the next one is free of it. Of
    // the negative lengths, -1 means endless and -2 is refused.
    EXPECT_THROW(Thread::Sleep(0), InterruptedError);
    EXPECT_NO_THROW(Thread::Sleep(0));
    EXPECT_THROW(Thread::Sleep(-2), IndexError);
}

TEST(Thread, EndAllEndsEveryStartedThreadAndOnlyThose) {
    // Swallows every std::exception, so what EndAll uses to end a thread must get past this
    // handler.
    const auto sleepStubbornly = [](int64_t milliseconds) {
        for (;;) {
            try {
                Thread::Sleep(milliseconds);
            } catch (const std::exception&) {
            }
        }
    };
    std::vector<Thread> threads;
    // An endless sleep, an empty one, a short one and a long one: EndAll has to reach a thread in
    // each.
    for (const int64_t milliseconds : {-1, 0, 1, 1'000'000}) {
        threads.emplace_back([=] { sleepStubbornly(milliseconds); });
        threads.back().Start();
    }
    EXPECT_EQ(Thread::RunningCount(), 4);

    Thread::EndAll();
    for (Thread& thread : threads) EXPECT_TRUE(thread.Join(Patience));
    EXPECT_EQ(Thread::RunningCount(), 0);
    // The thread of the test was not started by Thread, so EndAll leaves its sleep alone.
    EXPECT_NO_THROW(Thread::Sleep(1));

    Thread::Restore();
    bool slept = false;
    Thread later([&] {
        Thread::Sleep(1);
        slept = true;
    });
    later.Start();
    EXPECT_TRUE(later.Join(Patience));
    EXPECT_TRUE(slept);
}

TEST(Thread, IsToldFromALaterOneThatTheSystemGivesTheSameNumber) {
    const Thread here = Thread::Current();
    EXPECT_EQ(here, Thread::Current());
    EXPECT_TRUE(here.IsRunning());

    std::vector<Thread> seen{here};
    for (int i = 0; i < 5; ++i) {
        // Filled by the thread itself and read after the join, so the two threads do not touch it
        // at once.
        Thread within;
        Thread thread([&] { within = Thread::Current(); });
        thread.Start();
        ASSERT_TRUE(thread.Join(Patience));
        EXPECT_EQ(within, thread);
        EXPECT_FALSE(within.IsRunning());
        // The system may reuse the number of an ended thread, yet each new one must differ from
        // all the handles kept in `seen`.
        EXPECT_EQ(std::count(seen.begin(), seen.end(), within), 0);
        seen.push_back(within);
    }
}

TEST(Thread, AnErrorEndsOnlyItsOwnThread) {
    Thread thread([] { throw std::runtime_error("meant to be seen in the log of the tests"); });
    thread.Start();
    EXPECT_TRUE(thread.Join(Patience));
    // A thread runs once, even if an error ended it, and an empty Thread has nothing to run.
    EXPECT_THROW(thread.Start(), Error);
    EXPECT_THROW(Thread().Start(), NullError);
}

}  // namespace
}  // namespace engine
