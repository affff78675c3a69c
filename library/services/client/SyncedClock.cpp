#include "library/services/client/SyncedClock.h"

#include <algorithm>
#include <exception>
#include <iterator>
#include <memory>
#include <mutex>
#include <string_view>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebResourceClient.h"

namespace vorel {
namespace {

constexpr int64_t LongestStep = 1000;               // milliseconds
constexpr int64_t LongestPause = 60'000;            // after a longer one the machine has slept
constexpr int32_t RetryDelays[] = {5, 15, 30, 60};  // seconds; the last one repeats

/// One running clock. Its thread holds a share in it, and ends soon after the clock was put aside.
struct SyncedClockState {
    int64_t value = 0;
    int64_t last = 0;  // machine time of the last step
    int32_t intervalMs = 0;
    ThreadWrapper thread;
};

struct ClockState {
    std::mutex mutex;  // guards all of it, and the running clock
    std::shared_ptr<SyncedClockState> clock;
    bool resyncing = false;
};

ClockState& GetClockState() {
    static ClockState& shared =
        *new ClockState;  // never destroyed: the clock's thread may outlive the statics
    return shared;
}

thread_local bool isResyncThread = false;

void RunLoop(const std::shared_ptr<SyncedClockState>& clock) {
    for (;;) {
        int32_t intervalMs;
        int64_t passed;
        {
            const std::lock_guard lock(GetClockState().mutex);
            if (GetClockState().clock != clock) return;
            const int64_t now = SystemUtil::CurrentTimeMillis();
            passed = now - clock->last;
            clock->value += std::clamp<int64_t>(passed, 0, LongestStep);
            clock->last = now;
            intervalMs = clock->intervalMs;
        }
        if (passed > LongestPause) SyncedClock::StartResync();
        ThreadWrapper::Sleep(intervalMs);
    }
}

bool IsClockRunning() {
    const std::lock_guard lock(GetClockState().mutex);
    return GetClockState().clock != nullptr;
}

void ResyncLoop() {
    struct Mark {
        Mark() { isResyncThread = true; }
        ~Mark() {
            const std::lock_guard lock(GetClockState().mutex);
            GetClockState().resyncing = false;
        }
    } const mark;

    for (size_t attempt = 0; IsClockRunning(); ++attempt) {
        try {
            WebResourceClient& client = WebResourceClient::GetInstance();
            const auto context = client.contexts.NewRequestContext();  // leaves the game's own requests alone
            client.SyncServerClock();
            return;
        } catch (const std::exception& error) {
            if (std::string_view(error.what()).find(WebResourceClient::NoServer) != std::string_view::npos) {
                DebugLog::Write(u"the clock isn't set again: " + Text::FromUtf8(error.what()));
                return;
            }
        }
        ThreadWrapper::Sleep(RetryDelays[std::min(attempt, std::size(RetryDelays) - 1)] * 1000);
    }
}

}  // namespace

int64_t SyncedClock::GetTimeMillis() {
    const std::lock_guard lock(GetClockState().mutex);
    const auto& clock = GetClockState().clock;
    return clock ? clock->value : SystemUtil::CurrentTimeMillis();
}

void SyncedClock::Start(int64_t timeMillis, int32_t intervalMs) {
    if (timeMillis < 0 || timeMillis > LatestMillis) throw FormatError("clock: the server's time can't be");
    ClockState& shared = GetClockState();
    const std::lock_guard lock(shared.mutex);
    // An answer that comes after the clock was stopped must not bring it back.
    if (isResyncThread && !shared.clock) return;

    if (!shared.clock) shared.clock = std::make_shared<SyncedClockState>();
    SyncedClockState& clock = *shared.clock;
    clock.value = timeMillis;
    clock.last = SystemUtil::CurrentTimeMillis();
    clock.intervalMs = std::max(intervalMs, 1);
    if (clock.thread.IsRunning()) return;
    clock.thread = ThreadWrapper([clock = shared.clock] { RunLoop(clock); });
    clock.thread.Start();
}

void SyncedClock::Stop() {
    ClockState& shared = GetClockState();
    const std::lock_guard lock(shared.mutex);
    shared.clock = nullptr;
}

void SyncedClock::StartResync() {
    ClockState& shared = GetClockState();
    const std::lock_guard lock(shared.mutex);
    if (shared.resyncing || !shared.clock) return;
    ThreadWrapper(ResyncLoop).Start();
    shared.resyncing = true;
}

}  // namespace vorel
