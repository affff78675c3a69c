/*
 * Checks that a ManualClock stands in for the real time of the whole process while it lives, that
 * waits and sleeps then step it forward instead of passing, and that real time returns at its end.
 */
#include <gtest/gtest.h>

#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "tests/Patience.h"

namespace engine {
namespace {

constexpr int64_t Hour = 3'600'000;  // milliseconds

TEST(Clock, StandsStillUntilSteppedOrWaitedFor) {
    const int64_t realStart = Clock::SteadyNanoseconds();
    int64_t last = 0;
    {
        ManualClock clock(1'000);
        const int64_t start = Clock::SteadyNanoseconds();
        EXPECT_GE(start, realStart);
        clock.Advance(5);
        Clock::Wait(2'900'000);
        Thread::Sleep(Hour);

        Thread other([] { Thread::Sleep(Hour); });
        other.Start();
        EXPECT_TRUE(other.Join(Patience));

        last = Clock::SteadyNanoseconds();
        // The step of 5 ms and the wait of 2.9 ms make 7.9 ms. Both threads sleep an hour, but the
        // total grows by one. In whole milliseconds, 7.9 counts as 7 below.
        EXPECT_EQ(last - start, Hour * 1'000'000 + 7'900'000);
        EXPECT_EQ(Clock::EpochMilliseconds(), 1'000 + Hour + 7);
    }
    EXPECT_GE(Clock::SteadyNanoseconds(), last) << "time went back";
    EXPECT_GT(Clock::EpochMilliseconds(), 1'600'000'000'000) << "the real date is back";

    const int64_t before = Clock::SteadyNanoseconds();
    Clock::Wait(3'000'000);
    EXPECT_GE(Clock::SteadyNanoseconds() - before, 3'000'000);
}

}  // namespace
}  // namespace engine
