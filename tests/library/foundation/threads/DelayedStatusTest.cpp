/*
 * Checks that a refresh takes 200 ms of a manual clock and changes state and level, and that an
 * interrupt ends it before the state changes.
 */
#include <gtest/gtest.h>

#include "engine/program/Clock.h"
#include "library/foundation/threads/DelayedStatus.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

TEST(DelayedStatus, TakesAMomentToRefresh) {
    const engine::ManualClock clock(0);
    DelayedStatus status;
    EXPECT_EQ(status.State(), 0);
    EXPECT_EQ(status.Level(), 2);

    status.Refresh();

    EXPECT_EQ(engine::Clock::EpochMilliseconds(), 200);
    EXPECT_EQ(status.State(), 1);
    EXPECT_EQ(status.Level(), 1);
    EXPECT_EQ(status.Limit(), std::numeric_limits<int32_t>::max());
}

TEST(DelayedStatus, CanBeInterrupted) {
    DelayedStatus status;
    // Set before the refresh begins, so the interrupt has to stay pending until Refresh meets it.
    ThreadWrapper::GetCurrent().Interrupt();
    EXPECT_THROW(status.Refresh(), InterruptedError);
    EXPECT_EQ(status.State(), 0);
}

}  // namespace
}  // namespace vorel
