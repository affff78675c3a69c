/*
 * Checks how a wait for the host's answer ends, with the fixture itself registered as the host.
 * Every question for the status is counted and answered by a function that the test can replace.
 * In these scripts 1 and -1 end the wait, 2 keeps it going, and 0 keeps it going until the wait
 * gives up. A manual clock stands in where durations are measured, and worker threads where the
 * wait is broken off from outside.
 */
#include <gtest/gtest.h>

#include <functional>

#include "engine/drawing/RecordingRenderer.h"
#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "library/device/dialogs/HostRequestWait.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/HostBridge.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "tests/MainThreadGuard.h"

namespace vorel {
namespace {

class HostRequestWaitTest : public testing::Test, protected HostBridge {
protected:
    HostRequestWaitTest() { HostBridge::Set(this); }
    // The bridge is set to this object, so it has to be cleared before the object is gone.
    ~HostRequestWaitTest() override { HostBridge::Set(nullptr); }

    void StartRequest(const Text& key) override { started = key; }
    int32_t GetRequestStatus() override {
        // Counted before the answer is made, so an answer sees the number of its own question,
        // beginning with 1.
        ++questions;
        return answer();
    }

    std::function<int32_t()> answer = [] { return -1; };
    int questions = 0;
    Text started = nullptr;
};

TEST_F(HostRequestWaitTest, StartsWithTheKeyForTheLanguage) {
    HostRequestWait request;
    EXPECT_THROW(request.Start(), NullError);
    request.SetKey(u"plain").Start();
    EXPECT_EQ(started, u"plain");
    // Of a key with two parts, the one behind the @ is used here.
    EXPECT_EQ(request.SetKey(u"eki@station").GetKey(), u"station");
}

TEST_F(HostRequestWaitTest, ReturnsWhenTheRequestHasEnded) {
    EXPECT_EQ(HostRequestWait::Wait(), -1);

    const int32_t statuses[] = {0, 0, 2, 2, 2, 1};
    questions = 0;
    // The first question reads entry 0, and the sixth reads the 1 that ends the wait.
    answer = [&] { return statuses[questions - 1]; };
    EXPECT_EQ(HostRequestWait::Wait(), 1);
}

TEST_F(HostRequestWaitTest, GivesUpOnAHostThatIsNeverReady) {
    engine::ManualClock clock{1'000'000};
    answer = [&] {
        // Every question costs a second of the manual clock, so the limit is reached after about
        // 22 questions without real waiting.
        clock.Advance(1000);
        return 0;
    };
    EXPECT_EQ(HostRequestWait::Wait(), 0);
    EXPECT_NEAR(questions, 22, 2);
}

TEST_F(HostRequestWaitTest, EndsWithTheProgram) {
    answer = [] { return 2; };
    const MainThreadGuard mainThread;
    ThreadWrapper worker([] { HostRequestWait::Wait(); });
    // Status 2 would hold the worker forever. Two questions prove that it is inside the wait
    // before the program's end is announced.
    worker.Start();
    while (questions < 2) MainThreadInvoker::Drain();
    engine::Thread::EndAll();
    while (worker.IsRunning()) MainThreadInvoker::Drain();
    // EndAll is meant for the whole program, so it is taken back for the tests that follow.
    engine::Thread::Restore();
}

TEST_F(HostRequestWaitTest, ShowsABoxWhileTheHostGetsReady) {
    engine::RecordingRenderer renderer;
    renderer.BeginFrame({640, 480});
    Graphics2D g(renderer);
    answer = [&] {
        // Wait blocks this thread, so the box can be drawn during it only from inside a question.
        // The fourth question then ends the wait.
        if (questions == 2) HostRequestWait::DrawOverlay(g);
        return questions < 4 ? 0 : -1;
    };
    HostRequestWait::DrawOverlay(g);
    EXPECT_TRUE(renderer.Calls().empty());
    HostRequestWait::Wait();
    EXPECT_FALSE(renderer.Calls().empty());

    renderer.BeginFrame({640, 480});
    HostRequestWait::DrawOverlay(g);
    EXPECT_TRUE(renderer.Calls().empty());
}

TEST_F(HostRequestWaitTest, CountsDownOnPhones) {
    GameConfig::BuildKind = 3;
    {
        // The host would answer -1 at once, so the 4000 milliseconds show that this kind of build
        // waits by time. The block ends the manual clock before the thread below waits in real
        // time.
        const engine::ManualClock clock{1'000'000};
        const int64_t start = engine::Clock::SteadyMilliseconds();
        HostRequestWait::Wait();
        EXPECT_EQ(engine::Clock::SteadyMilliseconds() - start, 4000);
    }
    engine::RecordingRenderer renderer;
    Graphics2D g(renderer);
    const auto isShown = [&] {
        renderer.BeginFrame({640, 480});
        HostRequestWait::DrawOverlay(g);
        return !renderer.Calls().empty();
    };
    const MainThreadGuard mainThread;
    ThreadWrapper worker([] { HostRequestWait::Wait(); });
    worker.Start();
    EXPECT_TRUE(Eventually(isShown));
    worker.Interrupt();
    EXPECT_TRUE(Eventually([&] { return !worker.IsRunning(); }));
    EXPECT_FALSE(isShown());
}

}  // namespace
}  // namespace vorel
