/*
 * Checks that a batch runs failed callbacks again and leaves out those that have succeeded, and
 * that its progress counts the successes.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <string>

#include "library/foundation/Error.h"
#include "library/host/MainThreadInvoker.h"
#include "library/storage/ParallelLoadBatch.h"
#include "tests/MainThreadGuard.h"

namespace vorel {
namespace {

TEST(ParallelLoadBatch, RunsAgainOnlyWhatFailed) {
    const MainThreadGuard mainThread;
    std::atomic<int> loads = 0, failures = 0;
    const auto load = [&] { MainThreadInvoker::Run([&] { ++loads; }); };  // as loading pictures does

    ParallelLoadBatch batch;
    EXPECT_EQ(batch.GetProgressPercent(), 100);
    batch.AddCallback(u"a", load);
    batch.AddCallback(u"b", [&] {
        ++failures;
        throw IoError("b is missing");
    });
    // The second callback named c replaces this one, so the batch holds three entries and the
    // FormatError is never thrown.
    batch.AddCallback(u"c", [] { throw FormatError("replaced before it ran"); });
    batch.AddCallback(u"c", load);

    for (int run = 1; run <= 2; ++run) {
        EXPECT_THROW(batch.RunAll(), IoError);
        // Two of three are done, and 200 / 3 is cut to 66. In the second run loads stays at 2
        // while failures rises.
        EXPECT_EQ(batch.GetProgressPercent(), 66);
        EXPECT_EQ(loads, 2);
        EXPECT_EQ(failures, run);
    }
    batch.AddCallback(u"b", load);
    batch.RunAll();
    EXPECT_EQ(batch.GetProgressPercent(), 100);
}

}  // namespace
}  // namespace vorel
