/*
 * Keeps the open screens, passes events to them from the top down, and frames each pass of the
 * main loop. `BeginPass` waits until no background work is left and then advances the clock;
 * `EndPass` raises a count that `WaitForPassEnd` watches from other threads. `workMutex` guards
 * the work count and the time since which a pass has been held up.
 */
#include "library/host/ScreenStack.h"

#include <algorithm>
#include <string>
#include <utility>

#include "engine/Clock.h"
#include "library/foundation/Error.h"
#include "library/foundation/SystemUtil.h"
#include "library/foundation/ThreadWrapper.h"
#include "library/host/AppHost.h"
#include "library/host/MainThreadInvoker.h"

namespace vorel {
namespace {

ScreenStack* instance = nullptr;

int64_t SteadyMilliseconds() {
    return engine::Clock::SteadyNanoseconds() / 1'000'000;
}

}  // namespace

ScreenStack::ScreenStack() {
    instance = this;
}
ScreenStack::~ScreenStack() {
    // A stack created later may have taken the place already and must keep it.
    if (instance == this) instance = nullptr;
}

ScreenStack* ScreenStack::GetInstance() {
    return instance;
}

void ScreenStack::Push(const Ref<LibraryScreen>& screen) {
    // The new screen replaces all the open ones. They are closed first, so a screen that was among
    // them still ends up `Ready`.
    for (const Ref<LibraryScreen>& each : screens) each->state = LibraryScreen::State::Closed;
    screens.assign(1, screen);
    screen->owner = this;
    screen->state = LibraryScreen::State::Ready;
}

void ScreenStack::PostAppEvent(const AppEvent& event) {
    if (!instance) return;
    // The copy keeps the screens alive while a handler changes the stack. `IsLive` is asked just
    // before each call, so that a screen closed by an earlier handler can be left out.
    const std::vector<Ref<LibraryScreen>> open = instance->screens;
    for (size_t i = open.size(); i-- > 0;)
        if (open[i]->IsLive() && open[i]->OnAppEvent(event)) return;
}

void ScreenStack::HandleBackKey(bool quit) {
    const std::vector<Ref<LibraryScreen>> open = screens;
    for (size_t i = open.size(); i-- > 0;)
        if (open[i]->IsLive() && open[i]->OnBackKey()) return;
    // Reached only if no screen has taken the key.
    if (quit) backRequested = true;
}

// The reference is into the list, so it must not be kept across a `Push`.
const Ref<LibraryScreen>& ScreenStack::GetAt(int32_t index) const {
    if (index < 0 || index >= GetCount())
        throw IndexError("screen stack: no screen " + std::to_string(index));
    return screens[static_cast<size_t>(index)];
}

Ref<LibraryScreen> ScreenStack::GetTop() const {
    return screens.empty() ? nullptr : screens.back();
}
Ref<LibraryScreen> ScreenStack::GetCurrent() const {
    return current ? current : GetTop();
}

void ScreenStack::BeginBackgroundWork() {
    const std::lock_guard lock(workMutex);
    ++backgroundWorkCount;
}

// Gives the milliseconds for which a pass was held up, and only to the call that ends the last
// work. With two begun, the first end returns 0; if the hold-up began at 5000, the second at 5120
// returns 120. The time is then reset to 0, which stands for no hold-up.
int64_t ScreenStack::EndBackgroundWork() {
    const std::lock_guard lock(workMutex);
    if (backgroundWorkCount > 0 && --backgroundWorkCount > 0) return 0;
    return heldUpSince ? SteadyMilliseconds() - std::exchange(heldUpSince, 0) : 0;
}

// True means that a pass has ended or is held up, false that the host waits for something else.
// The main thread returns at once, because waiting for its own pass would never end.
bool ScreenStack::WaitForPassEnd() {
    if (MainThreadInvoker::IsMainThread()) return true;

    const int64_t before = endedPasses;
    while (endedPasses == before) {
        const bool hostWaits = AppHost::IsWaiting();  // asked first: a pass that is held up makes it wait too
        {
            const std::lock_guard lock(workMutex);
            if (heldUpSince) return true;
        }
        if (hostWaits) return false;
        ThreadWrapper::Sleep(1);
    }
    return true;
}

bool ScreenStack::IsHeldUp() {
    const std::lock_guard lock(workMutex);
    if (backgroundWorkCount == 0) return false;
    // Set by the first check that finds work; later checks keep it, so the whole wait is measured.
    if (!heldUpSince) heldUpSince = SteadyMilliseconds();
    return true;
}

void ScreenStack::BeginPass() {
    AppHost::WaitUntil([this] { return !IsHeldUp(); }, 1, 0);

    const int64_t now = SystemUtil::CurrentTimeMillis();
    // The clock rises by at least 1 per pass unless the system time falls back by more than a
    // second. From 5000, a time of 4500 gives 5001, while 3900 is taken over as it is.
    const bool wasSetBack = now < frameClock - 1000;
    frameClock = wasSetBack ? now : std::max(now, frameClock + 1);
}

void ScreenStack::EndPass() {
    ++endedPasses;
}

}  // namespace vorel
