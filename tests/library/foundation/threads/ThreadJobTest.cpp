/*
 * Starts jobs on threads of their own and checks what they keep: a result once Done, or the
 * exception once Failed. A running job stays alive without its starter, and cancelling one ends
 * its sleep. AwaitThreads has to come before states and results are read.
 */
#include <gtest/gtest.h>

#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadJob.h"
#include "library/foundation/values/Error.h"
#include "tests/MainThreadGuard.h"

using namespace vorel;

TEST(ThreadJob, KeepsItsResultOrItsError) {
    const MainThreadGuard mainThread;
    const auto good = ThreadJob::Start([](const ThreadJob&) { return 7; });
    const auto bad = ThreadJob::Start([](const ThreadJob&) -> int32_t { throw FormatError("no"); });
    AwaitThreads();

    EXPECT_EQ(good->GetState(), ThreadJob::State::Done);
    EXPECT_EQ(good->GetResult(), 7);
    ASSERT_EQ(bad->GetState(), ThreadJob::State::Failed);
    EXPECT_THROW(std::rethrow_exception(bad->GetError()), FormatError);
}

TEST(ThreadJob, OutlivesItsStarterAndThenGoes) {
    const MainThreadGuard mainThread;
    bool hasRun = false;
    const Weak<ThreadJob> forgotten = ThreadJob::Start([&](const ThreadJob&) {
        MainThreadInvoker::Run([&] { hasRun = true; });
        return 0;
    });
    // The job cannot have ended yet, since its work needs the main thread, which gets to it no
    // earlier than AwaitThreads.
    EXPECT_FALSE(forgotten.expired());
    AwaitThreads();

    EXPECT_TRUE(hasRun);
    EXPECT_TRUE(forgotten.expired());
}

TEST(ThreadJob, IsCancelledInItsSleepAlsoWhenItNeedsTheMainThread) {
    const MainThreadGuard mainThread;
    const auto job = ThreadJob::Start([](const ThreadJob&) {
        // The job may still be waiting for the main thread when that thread is already in
        // CancelAndWait, and the two must not block each other.
        MainThreadInvoker::Run([] {});
        ThreadWrapper::Sleep(-1);
        return 0;
    });
    job->CancelAndWait();

    EXPECT_TRUE(job->IsCancelled());
    EXPECT_EQ(job->GetState(), ThreadJob::State::Failed);
}
