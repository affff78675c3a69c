/*
 * Exercises the queue through which other threads hand work to the main thread. Posted work runs
 * when the main thread calls Drain or WaitUntil, whereas work that the main thread hands in itself
 * runs at once. The Wait argument decides whether the caller blocks, and with that who gets an
 * error: the waiting caller or the log. Deferred work is kept apart and runs in DrainDeferred.
 * Each test sets up a MainThreadGuard before it touches the queue.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <string>
#include <vector>

#include "engine/program/Thread.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "tests/MainThreadGuard.h"

namespace vorel {
namespace {

// The work often captures locals of the test by reference, so a test has to join the thread or
// wait for its end before those locals go.
engine::Thread StartThread(std::function<void()> work) {
    engine::Thread thread(std::move(work));
    thread.Start();
    return thread;
}

TEST(MainThreadInvoker, RunsPostedWorkInOrderAlsoWhatItPostsAndPastErrors) {
    const MainThreadGuard mainThread;
    std::string order;
    EXPECT_TRUE(StartThread([&] {
                    EXPECT_FALSE(MainThreadInvoker::IsMainThread());
                    MainThreadInvoker::Run(
                        [&] {
                            EXPECT_TRUE(MainThreadInvoker::IsMainThread());
                            order += 'a';
                            // Already on the main thread, so this runs on the spot and b comes
                            // before c instead of at the end of the queue.
                            MainThreadInvoker::Run([&] { order += 'b'; });
                            // Posted by another thread in the middle of Drain, so e lines up
                            // behind c and d but is still run by that same Drain.
                            EXPECT_TRUE(StartThread([&] {
                                            MainThreadInvoker::Run([&] { order += 'e'; }, Wait::No);
                                        }).Join(Patience));
                        },
                        Wait::No);
                    // The comma operator appends c before the throw, which proves that the piece
                    // ran and that its error did not stop d.
                    MainThreadInvoker::Run([&] { order += 'c', throw Error("meant to be logged"); },
                                           Wait::No);
                    MainThreadInvoker::Run([&] { order += 'd'; }, Wait::No);
                }).Join(Patience));
    // The worker has ended without the main thread doing anything, so the pieces are still queued
    // and order is empty.
    EXPECT_EQ(order, "");
    EXPECT_EQ(MainThreadInvoker::Drain(), 3);
    EXPECT_EQ(order, "abcde");
    EXPECT_EQ(MainThreadInvoker::Drain(), 0);
}

TEST(MainThreadInvoker, HandsResultsAndErrorsToWhoeverWaits) {
    const MainThreadGuard mainThread;
    // Asked once on the main thread, where the work runs directly, and once on a worker, which
    // blocks until the main thread has done it. Both ways must give the same answers.
    const auto ask = [] {
        EXPECT_EQ(MainThreadInvoker::RunWithResult([] { return std::string("answer"); }), "answer");
        EXPECT_THROW(MainThreadInvoker::Run([] { throw ChecksumMismatchException("meant"); }),
                     ChecksumMismatchException);
        EXPECT_THROW(MainThreadInvoker::RunWithResult([]() -> int { throw FormatError("meant"); }),
                     FormatError);
        EXPECT_NO_THROW(MainThreadInvoker::Run([] { throw Error("meant"); }, Wait::No));
    };
    ask();
    const engine::Thread worker = StartThread(ask);
    // WaitUntil keeps running posted work. A plain Join would deadlock, with the worker waiting
    // for its answer and the main thread for the worker.
    EXPECT_TRUE(MainThreadInvoker::WaitUntil([&] { return !worker.IsRunning(); }, 1, Patience));
}

TEST(MainThreadInvoker, LogsErrorsThatNobodyWaitsFor) {
    const MainThreadGuard mainThread;
    GameConfig::LoggingEnabled = true;
    const auto fail = [](const char* fault) {
        MainThreadInvoker::Run([fault] { throw Error(fault); }, Wait::No);
    };
    testing::internal::CaptureStderr();
    // This piece fails inside Run itself, the posted one later inside Drain; both messages have to
    // reach stderr.
    fail("at once");
    EXPECT_TRUE(StartThread([&] { fail("posted"); }).Join(Patience));
    MainThreadInvoker::Drain();
    const std::string log = testing::internal::GetCapturedStderr();
    for (const char* fault : {"at once", "posted"}) EXPECT_NE(log.find(fault), log.npos) << log;
}

TEST(MainThreadInvoker, LosesAndReordersNothingWhileFramesGoOn) {
    constexpr int Threads = 8, PiecesPerThread = 12'500;
    const MainThreadGuard mainThread;
    std::array<int, Threads> done{};
    int outOfOrder = 0;
    std::vector<engine::Thread> threads;
    for (int thread = 0; thread < Threads; ++thread) {
        threads.push_back(StartThread([&, thread] {
            for (int piece = 0; piece < PiecesPerThread; ++piece) {
                // Runs on the main thread, so the plain counters need no lock. A piece expects its
                // number to equal the count its thread has reached; a lost or overtaken piece
                // makes the two differ.
                const auto work = [&, thread, piece] { outOfOrder += done[thread]++ != piece; };
                // Pieces 99, 199 and so on wait, which mixes blocking and non-blocking calls from
                // one thread. The last piece, 12,499, waits too.
                MainThreadInvoker::Run(work, piece % 100 == 99 ? Wait::UntilDone : Wait::No);
            }
        }));
    }
    const auto allEnded = [&] {
        return std::ranges::none_of(threads, [](const engine::Thread& thread) { return thread.IsRunning(); });
    };
    EXPECT_TRUE(MainThreadInvoker::WaitUntil(allEnded, 1, Patience));
    MainThreadInvoker::Drain();

    for (const int pieces : done) EXPECT_EQ(pieces, PiecesPerThread);
    EXPECT_EQ(outOfOrder, 0);
}

TEST(MainThreadInvoker, KeepsDeferredWorkBehindAnErrorForTheNextFrame) {
    const MainThreadGuard mainThread;
    std::string order;
    MainThreadInvoker::Defer([&] { order += 'a'; });
    MainThreadInvoker::Defer([&] { throw Error("meant to be logged"); });
    MainThreadInvoker::Defer([&] { order += 'b'; });
    EXPECT_EQ(MainThreadInvoker::Drain(), 0);

    // Unlike the error of posted work, this one reaches the caller. The failing piece is used up,
    // and b stays for the next call, which therefore counts 1.
    EXPECT_THROW(MainThreadInvoker::DrainDeferred(), Error);
    EXPECT_EQ(order, "a");
    EXPECT_EQ(MainThreadInvoker::DrainDeferred(), 1);
    EXPECT_EQ(order, "ab");
}

TEST(MainThreadInvoker, ReleasesThoseWhoWaitWhenTheProgramEnds) {
    const MainThreadGuard mainThread;
    std::atomic<int> posting = 0;
    std::atomic<bool> wentOn = false;
    bool ran = false;
    const auto waitInVain = [&] {
        ++posting;
        MainThreadInvoker::Run([&] { ran = true; });
        // Must not be reached: once the queue is closed, Run neither runs the work nor returns
        // normally, yet the thread still ends and can be joined.
        wentOn = true;
    };
    std::vector<engine::Thread> threads{StartThread(waitInVain), StartThread(waitInVain)};
    while (posting < 2) engine::Thread::Sleep(1);
    engine::Thread::Sleep(20);  // most likely they wait by now; if not, the closed queue releases them
    MainThreadInvoker::Close();
    // Comes after Close, so it must be turned away at once rather than wait for a queue that no
    // longer runs anything.
    threads.push_back(StartThread(waitInVain));

    for (engine::Thread& thread : threads) EXPECT_TRUE(thread.Join(Patience));
    EXPECT_EQ(MainThreadInvoker::Drain(), 0);
    EXPECT_FALSE(ran);
    EXPECT_FALSE(wentOn);
}

}  // namespace
}  // namespace vorel
