/*
 * Checks handles to threads: one taken inside a thread equals the one that started it, interrupts
 * and priorities reach the thread, and an empty handle takes the same calls without effect.
 */
#include <gtest/gtest.h>
#include <sched.h>

#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

TEST(ThreadWrapper, KnowsTheCallingThread) {
    ThreadWrapper seenInside;
    bool interrupted = false;
    ThreadWrapper worker([&] {
        seenInside = ThreadWrapper::GetCurrent();
        try {
            ThreadWrapper::Sleep(-1);
        } catch (const InterruptedError&) {
            interrupted = true;
        }
    });
    worker.Start();
    // May arrive before the worker sleeps, so the interrupt must stay pending; a lost one would
    // leave the endless sleep, and with it Join, hanging.
    worker.Interrupt();
    worker.Join();

    EXPECT_TRUE(interrupted);
    EXPECT_EQ(seenInside, worker);
    EXPECT_FALSE(worker.IsCurrentThread());
    EXPECT_FALSE(worker.IsRunning());
    EXPECT_EQ(ThreadWrapper::GetCurrent(), ThreadWrapper::GetCurrent());
}

TEST(ThreadWrapper, TellsTheSystemItsPriority) {
    ThreadWrapper worker([] {
        ThreadWrapper::Yield();  // returns only after `Start` has done its part
        // The 0 means the calling thread, so the policy has to be queried inside the worker.
        EXPECT_EQ(sched_getscheduler(0), SCHED_BATCH);
        ThreadWrapper::GetCurrent().SetPriority(ThreadWrapper::Priority::Normal);
        EXPECT_EQ(sched_getscheduler(0), SCHED_OTHER);
    });
    // Given before there is a running thread, so the priority has to be remembered and applied by
    // Start.
    worker.SetPriority(ThreadWrapper::Priority::Lowest);
    worker.Start();
    worker.Join();
}

TEST(ThreadWrapper, DoesNothingWithoutAThread) {
    ThreadWrapper none;
    none.Start();
    none.Interrupt();
    none.Join();
    EXPECT_FALSE(none.IsRunning());
    EXPECT_FALSE(none.IsCurrentThread());
    EXPECT_EQ(none, ThreadWrapper());
}

}  // namespace
}  // namespace vorel
