#include "engine/program/Clock.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <thread>

#include "engine/program/Error.h"

namespace engine {

namespace {

constexpr int64_t NanosecondsPerMillisecond = 1'000'000;
// Under a stopped clock the other threads wait only for the one that steps it.
constexpr int64_t LongestWaitBesideManualClock = 2 * NanosecondsPerMillisecond;

thread_local char threadMark;  // its address tells the living threads apart

std::atomic<const char*> manualThread = nullptr;  // the one that steps the time; null: time is real
std::atomic<int64_t> manualSteady = 0;            // nanoseconds
std::atomic<int64_t> manualStart = 0;             // `manualSteady` when the clock was stopped
std::atomic<int64_t> manualStartEpoch = 0;        // milliseconds
std::atomic<int64_t> steadyAhead = 0;  // how far stopped clocks ran ahead, so that time never goes back

int64_t RealSteady() {
    using namespace std::chrono;
    return duration_cast<nanoseconds>(steady_clock::now().time_since_epoch()).count() + steadyAhead;
}

}  // namespace

int64_t Clock::SteadyNanoseconds() {
    return manualThread ? manualSteady.load() : RealSteady();
}

int64_t Clock::EpochMilliseconds() {
    if (manualThread) return manualStartEpoch + (manualSteady - manualStart) / NanosecondsPerMillisecond;

    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

void Clock::Wait(int64_t nanoseconds) {
    const int64_t real = BeginWait(nanoseconds);
    if (real > 0)
        std::this_thread::sleep_for(std::chrono::nanoseconds(real));
    else
        std::this_thread::yield();
}

int64_t Clock::BeginWait(int64_t nanoseconds) {
    const char* stepping = manualThread;
    if (!stepping) return nanoseconds;
    if (stepping != &threadMark) return std::min(nanoseconds, LongestWaitBesideManualClock);

    manualSteady += std::max<int64_t>(nanoseconds, 0);
    return 0;
}

ManualClock::ManualClock(int64_t epochMilliseconds) {
    if (manualThread) throw Error("There is a ManualClock already");
    manualStart = manualSteady = RealSteady();
    manualStartEpoch = epochMilliseconds;
    manualThread = &threadMark;
}

ManualClock::~ManualClock() {
    steadyAhead += std::max<int64_t>(manualSteady - RealSteady(), 0);
    manualThread = nullptr;
}

void ManualClock::Advance(int64_t milliseconds) {
    manualSteady += milliseconds * NanosecondsPerMillisecond;
}

}  // namespace engine
