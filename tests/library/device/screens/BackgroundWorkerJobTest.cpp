/*
 * Drives a job that builds a byte image of a record on a worker while the main thread goes on
 * playing frames. The fixture keeps one screen on a stack and plays its frames by hand, which
 * gives a worker that waits for the main thread its turn. TestJob and TestClient write a character
 * for each hook into one shared string, so the order of a whole run can be compared as text. Steps
 * and tasks are swapped in as functions by the tests, and the last tests run the complete image
 * building with Start, StopAndWait and onResult.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/program/Thread.h"
#include "library/device/screens/BackgroundWorkerJob.h"
#include "library/device/screens/LibraryScreen.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/records/TypedRecord.h"
#include "tests/MainThreadGuard.h"

namespace vorel {
namespace {

/// Notes what is called, a letter each.
class TestJob : public BackgroundWorkerJob {
public:
    // Stops here because step, run and calls are destroyed before the base destructor begins; a
    // worker still running by then would call into members that are gone.
    ~TestJob() override { StopAndWait(); }

    void LockedStep() override { step(); }
    void MainThreadRun(Task task) override {
        calls += task == Task::First ? '1' : '2';
        run();
    }
    void OnMainThreadRunBegin() override {
        // The base goes first here and last in OnMainThreadRunEnd, so that both marks are written
        // within the span that the base opens and closes.
        BackgroundWorkerJob::OnMainThreadRunBegin();
        calls += '(';
    }
    void OnMainThreadRunEnd(bool isFrameEnd) override {
        calls += isFrameEnd ? ']' : ')';
        BackgroundWorkerJob::OnMainThreadRunEnd(isFrameEnd);
    }

    std::function<void()> step = [] {}, run = [] {};
    std::string calls;
};

class TestClient : public WebResourceClient {
public:
    // Takes the job's own string, which puts the client's marks in sequence with those of the job.
    explicit TestClient(std::string& calls) : calls(calls) {}
    void BeforeMainThreadRun() override { calls += '<'; }
    void AfterMainThreadRun() override { calls += '>'; }

private:
    std::string& calls;
};

/// A program that plays frames, in which a job can work.
class BackgroundWorkerJobTest : public testing::Test {
protected:
    struct Screen : LibraryScreen {
        using LibraryScreen::LibraryScreen;
        // Reports the step as done whatever onStep did, as the comma operator drops its result.
        bool OnStep() override { return onStep(), true; }
        std::function<void()> onStep = [] {};
    };

    BackgroundWorkerJobTest() {
        stack.Push(screen);
        stack.ProcessChanges();
    }

    /// False when the condition doesn't come true.
    bool PlayUntil(
        const std::function<bool()>& condition, const std::function<void()>& onFrame = [] {}) {
        // The condition is asked before each frame, so one that already holds plays none. Every
        // frame played also replaces the screen's onStep, and a step that a test had set there is
        // lost.
        return Eventually([&] {
            if (condition()) return true;
            screen->onStep = onFrame;
            stack.RunFrame();
            stack.Paint();
            return false;
        });
    }
    // Runs the work on another thread and plays frames until it ends. Simply joining the thread
    // here would block the main thread that the work may be waiting for.
    bool PlayWhile(const std::function<void()>& work) {
        engine::Thread worker(work);
        worker.Start();
        return PlayUntil([&] { return !worker.IsRunning(); });
    }

    const MainThreadGuard mainThread;
    ScreenStack stack;
    const Ref<Screen> screen = MakeRef<Screen>(1);
    // Declared last and so destroyed first, while the screen, the stack and the main thread guard
    // still exist.
    TestJob job;
};

TEST_F(BackgroundWorkerJobTest, TakesItsStepOnTheMainThreadForWhoeverWaits) {
    int steps = 0;
    job.step = [&] {
        EXPECT_TRUE(MainThreadInvoker::IsMainThread());
        // An odd count asks once more from within the step: the outer call makes 1, the nested one
        // makes 2 and stops there. Each outside call thus adds two steps, 2 after the first and 4
        // after the worker's.
        if (++steps % 2 == 1) BackgroundWorkerJob::RunOnMainThread(job);  // a step may ask for another
    };
    BackgroundWorkerJob::RunOnMainThread(job);
    EXPECT_EQ(steps, 2);
    EXPECT_TRUE(PlayWhile([&] { BackgroundWorkerJob::RunOnMainThread(job); }));
    EXPECT_EQ(steps, 4);

    job.step = [] { throw IoError("meant: the disk is full"); };
    EXPECT_THROW(BackgroundWorkerJob::RunOnMainThread(job), IoError);
    // The step throws on the main thread, yet the error has to come out of the call on the worker,
    // with its type kept.
    EXPECT_TRUE(PlayWhile([&] { EXPECT_THROW(BackgroundWorkerJob::RunOnMainThread(job), IoError); }));
    EXPECT_EQ(BackgroundWorkerJob::GetCurrent(), &job);
}

TEST_F(BackgroundWorkerJobTest, RunsTasksBetweenItsHooksAndWantedOnesAtTheEndOfTheFrame) {
    using Task = BackgroundWorkerJob::Task;
    using When = BackgroundWorkerJob::When;
    // It isn't handed to the job; that it exists is enough for its hooks to enclose each task.
    const TestClient client(job.calls);
    BackgroundWorkerJob::PostMainThreadRun(job, Task::Second, When::Now);
    EXPECT_EQ(job.calls, "(<2>)");

    job.calls.clear();
    // Opens a frame by hand. Requests for its end are only collected until
    // OnMainThreadRunEnd(true); then First runs before Second although it was asked for later, and
    // the two requests for First make one run.
    job.OnMainThreadRunBegin();
    BackgroundWorkerJob::PostMainThreadRun(job, Task::Second, When::AtFrameEnd);
    BackgroundWorkerJob::PostMainThreadRun(job, Task::First, When::AtFrameEnd);
    BackgroundWorkerJob::PostMainThreadRun(job, Task::First, When::AtFrameEnd);
    EXPECT_EQ(job.calls, "(");
    job.OnMainThreadRunEnd(true);
    EXPECT_EQ(job.calls, "(](<1>)(<2>)");

    job.calls.clear();
    job.run = [] { throw Error("meant"); };
    EXPECT_THROW(BackgroundWorkerJob::PostMainThreadRun(job, Task::First, When::Now), Error);
    // The task's mark is written before run throws. After the error the client's '>' is missing,
    // but the job's own closing hook still comes.
    EXPECT_EQ(job.calls, "(<1)");
    // It takes another thread to show this: the lock lets its owner in again, so an Acquire on the
    // main thread would succeed even if the lock were still held.
    engine::Thread other([&] { job.Acquire(); });  // the failed run has left the lock free
    other.Start();
    EXPECT_TRUE(other.Join(Patience));
}

TEST_F(BackgroundWorkerJobTest, ATaskMayAskForTheStepFromAFrameOrAWorker) {
    job.step = [&] { job.calls += 's'; };
    job.run = [&] { BackgroundWorkerJob::RunOnMainThread(job); };
    const auto save = [&] {
        BackgroundWorkerJob::PostMainThreadRun(
            job, BackgroundWorkerJob::Task::First, BackgroundWorkerJob::When::Now);
    };
    screen->onStep = save;
    stack.RunFrame();
    // The first bracket belongs to the frame, the second to the run inside it, and 's' is the step
    // that the task asked for while both were open.
    EXPECT_TRUE(job.calls.starts_with("((1s)") && job.calls.ends_with(']')) << job.calls;

    job.calls.clear();
    engine::Thread worker(save);
    worker.Start();
    // No frame is played while waiting, so the step is served without one and the calls hold no
    // frame marks.
    EXPECT_TRUE(Eventually([&] { return !worker.IsRunning(); }));
    EXPECT_EQ(job.calls, "(1s)");
}

TEST_F(BackgroundWorkerJobTest, MayEndInTheMiddleOfAFrame) {
    auto newer = std::make_unique<TestJob>();
    screen->onStep = [&] {
        // The frame began with newer as the current job and ends with this one. Its opening mark
        // went to newer's calls, which is why only the closing one is found here.
        newer = nullptr;
        BackgroundWorkerJob::SetCurrent(&job);
        screen->Close();  // so that the frame ends in this very pass
    };
    stack.RunFrame();
    EXPECT_EQ(job.calls, "]");
}

TEST_F(BackgroundWorkerJobTest, CopiesTheValuesOfARecordWithoutItsSections) {
    const Array<Bytes> sections = {Bytes{1}};
    const auto inner = MakeRef<TypedRecord>(nullptr, nullptr, nullptr, Array<Text>{u"lift"}, sections);
    const TypedRecord source({inner, inner}, {1, 2}, {3, 4}, nullptr, sections);
    source.Records()[1] = nullptr;
    // The shapes differ on purpose: ints have the source's length, longs have five places for two
    // values, and texts exist where the source has null.
    TypedRecord copy(nullptr, {0, 0}, Array<int64_t>(5), {u"old", u"older"}, nullptr);
    // Holds on to the array itself. Reading the new value through it shows that an array of
    // fitting length is filled in place and not replaced.
    const Array<int32_t> ints = copy.Ints();

    BackgroundWorkerJob::CopyValuesFrom(copy, source);
    EXPECT_EQ(ints[1], 2);
    EXPECT_EQ(copy.Longs().Length(), 2);
    EXPECT_TRUE(copy.Texts().IsNull() && copy.ByteArrays().IsNull());
    EXPECT_EQ(copy.Records()[0]->Texts()[0], u"lift");
    EXPECT_TRUE(copy.Records()[0]->ByteArrays().IsNull());
    EXPECT_FALSE(copy.Records()[1]);
}

TEST_F(BackgroundWorkerJobTest, ItsLockHasOneOwnerWhoMayNeedTheMainThread) {
    std::atomic<int> owners = 0;
    int turns = 0;  // guarded by the lock
    std::vector<engine::Thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&] {
            for (int turn = 0; turn < 3; ++turn) {
                job.Acquire();
                // A second Acquire by the same owner nests, so the first Release below must not
                // yet let another thread in.
                job.Acquire();
                EXPECT_EQ(++owners, 1);
                // Asks for the main thread with the lock held; this would hang if the main thread
                // waited for the lock without serving such calls.
                MainThreadInvoker::Run([] {});
                ++turns;
                job.Release(false);
                // Counted down before the last Release, since the next owner may count itself up
                // right after it.
                EXPECT_EQ(--owners, 0);
                job.Release(false);
            }
        });
        threads.back().Start();
    }
    const auto allEnded = [&] {
        return std::ranges::none_of(threads, [](const engine::Thread& thread) { return thread.IsRunning(); });
    };
    EXPECT_TRUE(PlayUntil(allEnded));
    EXPECT_EQ(turns, 12);
}

TEST_F(BackgroundWorkerJobTest, MakesAConsistentImageOfDataThatChangesInEveryFrame) {
    // The three empty arrays say how many sections are to be produced; their contents come from
    // produceSection.
    const auto record = MakeRef<TypedRecord>(
        nullptr, Array<int32_t>{7}, nullptr, nullptr, Array<Bytes>{Bytes(0), Bytes(0), Bytes(0)});
    std::atomic<uint8_t> live = 0;
    std::atomic<int> results = 0;
    Bytes result;
    job.Start(true,
              {.record = record,
               .produceSection =
                   [&](int32_t section) {
                       if (section != 1) return Bytes{static_cast<uint8_t>(section)};
                       const uint8_t first = live;
                       engine::Thread::Sleep(10);  // frames go by, unless they are held up
                       // Live grows by one in each frame. If frames ran during the sleep, a start
                       // at 4 would give 4 and then a higher number; equal bytes show that they
                       // were held up.
                       return Bytes{first, live};
                   },
               .onResult =
                   [&](const Bytes& bytes) {
                       result = bytes;
                       ++results;
                   }});
    EXPECT_TRUE(PlayUntil([&] { return job.IsWorkerFinished(); }, [&] { ++live; }));

    ASSERT_EQ(results, 1);
    TypedRecord image;
    image.ReadFromBytes(result);
    EXPECT_EQ(image.Ints()[0], 7);
    ASSERT_EQ(image.ByteArrays().Length(), 3);
    EXPECT_EQ(image.ByteArrays()[2][0], 2);
    EXPECT_EQ(image.ByteArrays()[1][0], image.ByteArrays()[1][1]);
    // The sections went into the image only; the record still has its empty ones.
    EXPECT_EQ(record->ByteArrays()[1].Length(), 0);
}

TEST_F(BackgroundWorkerJobTest, ASecondStartBeginsTheFirstOneAgainAndAStopEndsItWithoutResult) {
    std::atomic<int> runs = 0, results = 0;
    std::atomic<bool> mayEnd = false;
    BackgroundWorkerJob::Image image{
        .record = MakeRef<TypedRecord>(nullptr, nullptr, nullptr, nullptr, Array<Bytes>{Bytes(0)}),
        .produceSection =
            [&](int32_t) {
                while (!mayEnd && !job.IsBusy()) engine::Thread::Sleep(1);
                return Bytes{1};
            },
        .onRunStart = [&] { ++runs; },
        .onResult = [&](const Bytes&) { ++results; }};
    job.Start(true, image);
    EXPECT_TRUE(PlayUntil([&] { return runs == 1; }));
    // The job keeps the first image: its onRunStart counts a second run, and the producer given
    // here, which would throw, is not called.
    job.Start(true,
              {.record = image.record, .produceSection = [](int32_t) -> Bytes { throw Error("unused"); }});
    EXPECT_TRUE(PlayUntil([&] { return runs == 2; }));
    mayEnd = true;
    EXPECT_TRUE(PlayUntil([&] { return job.IsWorkerFinished(); }));
    EXPECT_EQ(results, 1);

    mayEnd = false;
    job.Start(true, image);
    EXPECT_TRUE(PlayUntil([&] { return runs == 3; }));
    job.StopAndWait();
    EXPECT_EQ(results, 1);

    // Set before Start(false), which does all the work before it returns: the result is counted at
    // once, without a frame.
    mayEnd = true;
    job.Start(false, image);
    EXPECT_EQ(results, 2);
    EXPECT_EQ(image.record->ByteArrays()[0].Length(), 0);
    BackgroundWorkerJob::SingleThreadSwitch = true;
    job.Start(true, image);
    // The switch is static and outlives this test, so it is put back at once. While set, it made
    // Start(true) deliver its result before returning as well.
    BackgroundWorkerJob::SingleThreadSwitch = false;
    EXPECT_EQ(results, 3);
}

}  // namespace
}  // namespace vorel
