/*
 * Checks a clock that is set to the server's time and then moves on with the machine's clock,
 * without following its leaps. A background thread advances it, so the tests wait for a time to
 * show instead of reading it once. Another thread asks the server again through the client's
 * SyncServerClock, whose answer calls Start. Each test stops the clock and waits until no thread
 * runs, because the threads would otherwise reach into the next test or use a client that is gone.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <functional>

#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebResourceClient.h"
#include "tests/Patience.h"

namespace vorel {
namespace {

constexpr int64_t MachineTime = 1'800'000'000'000;
constexpr int64_t Hour = 3'600'000;

bool ShowsEventually(int64_t timeMillis) {
    return Eventually([&] { return SyncedClock::GetTimeMillis() == timeMillis; });
}

TEST(SyncedClock, GoesOnWhateverTheMachinesClockDoes) {
    engine::ManualClock machine(MachineTime);
    EXPECT_EQ(SyncedClock::GetTimeMillis(), MachineTime);

    SyncedClock::Start(5000, 10);
    EXPECT_EQ(SyncedClock::GetTimeMillis(), 5000);
    machine.Advance(300);
    EXPECT_TRUE(ShowsEventually(5300));

    // Sets the machine back an hour. The clock must neither go back nor wait for that hour to pass
    // again, so single milliseconds have to move it beyond 5300.
    machine.Advance(-Hour);
    int64_t steps = 0;
    EXPECT_TRUE(Eventually([&] {
        machine.Advance(1);
        ++steps;
        EXPECT_GE(SyncedClock::GetTimeMillis(), 5300);
        return SyncedClock::GetTimeMillis() > 5300;
    }));
    machine.Advance(Hour);
    EXPECT_TRUE(Eventually([] { return SyncedClock::GetTimeMillis() > 6300; }));
    // The leap of an hour counts as one second at most: 5300 + 1000, plus the milliseconds stepped
    // above.
    EXPECT_LE(SyncedClock::GetTimeMillis(), 6300 + steps);

    SyncedClock::Start(90'000, 10);
    EXPECT_EQ(SyncedClock::GetTimeMillis(), 90'000);
    SyncedClock::Stop();
    // The hour back and the hour forward cancel out, which leaves the 300 and the steps.
    EXPECT_EQ(SyncedClock::GetTimeMillis(), MachineTime + 300 + steps);
    EXPECT_TRUE(Eventually([] { return engine::Thread::RunningCount() == 0; }));
}

class TestClient : public WebResourceClient {
public:
    explicit TestClient(std::function<void(int)> answer) : answer(std::move(answer)) {}
    // Passes on the number of the request, starting with 1. The counter is atomic because requests
    // come from a background thread while the test reads it.
    void SyncServerClock() override { answer(++requests); }

    std::atomic<int> requests = 0;

private:
    std::function<void(int)> answer;
};

TEST(SyncedClock, AsksTheServerAgainUntilItAnswers) {
    const engine::ManualClock machine(MachineTime);  // the delays between the requests pass at once
    TestClient client([](int request) {
        if (request < 7) throw IoError("meant: no answer");
        SyncedClock::Start(90'000, 10);
    });
    SyncedClock::StartResync();  // nothing runs that could be set
    SyncedClock::Start(5000, 10);
    SyncedClock::StartResync();
    // Joins the search already under way. Six failures and one answer make exactly 7 requests.
    SyncedClock::StartResync();
    EXPECT_TRUE(ShowsEventually(90'000));
    EXPECT_TRUE(Eventually([] { return engine::Thread::RunningCount() == 1; }));
    EXPECT_EQ(client.requests, 7);
    SyncedClock::Stop();
    EXPECT_TRUE(Eventually([] { return engine::Thread::RunningCount() == 0; }));
}

TEST(SyncedClock, AsksTheServerAgainWhenTheMachineHasSlept) {
    engine::ManualClock machine(MachineTime);
    TestClient client([](int) { SyncedClock::Start(5000 + Hour, 10); });
    SyncedClock::Start(5000, 10);
    // No resync is started by hand: the clock has to notice the leap by itself and ask.
    machine.Advance(Hour);
    EXPECT_TRUE(ShowsEventually(5000 + Hour));
    SyncedClock::Stop();
    EXPECT_TRUE(Eventually([] { return engine::Thread::RunningCount() == 0; }));
}

TEST(SyncedClock, StaysStoppedWhenAnAnswerComesLate) {
    const engine::ManualClock machine(MachineTime);
    std::atomic<bool> stopped = false;
    TestClient client([&](int) {
        EXPECT_TRUE(Eventually([&] { return stopped.load(); }));
        SyncedClock::Start(90'000, 10);
    });
    SyncedClock::Start(5000, 10);
    SyncedClock::StartResync();
    // Makes sure that the request is under way before the clock is stopped, or there would be no
    // late answer.
    EXPECT_TRUE(Eventually([&] { return client.requests == 1; }));
    SyncedClock::Stop();
    stopped = true;
    EXPECT_TRUE(Eventually([] { return engine::Thread::RunningCount() == 0; }));
    // Read only after the threads have ended, so the late Start has been made and had no effect.
    EXPECT_EQ(SyncedClock::GetTimeMillis(), MachineTime);
}

TEST(SyncedClock, GivesUpWithoutAServer) {
    SyncedClock::Start(5000, 10);
    SyncedClock::StartResync();
    EXPECT_TRUE(Eventually([] { return engine::Thread::RunningCount() == 1; }));  // only the clock's own
    // The machine's real clock runs here, so only a lower bound can be checked.
    EXPECT_GE(SyncedClock::GetTimeMillis(), 5000);
    SyncedClock::Stop();
    EXPECT_TRUE(Eventually([] { return engine::Thread::RunningCount() == 0; }));
}

}  // namespace
}  // namespace vorel
