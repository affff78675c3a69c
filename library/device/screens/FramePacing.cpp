/*
 * Keeps the time of the frame loop: the rate that is asked for, the measured rate, and the states
 * in which the stack holds its steps back. The setters only leave flags and counters behind; the
 * passes of a frame read them and count them down. Background work is the part that other threads
 * touch, so its count and the start of a hold-up are guarded by `workMutex`. A worker brackets its
 * work with `BeginBackgroundWork` and `EndBackgroundWork`, and meanwhile `IsHeldUp` keeps the next
 * pass from beginning.
 */
#include <algorithm>
#include <utility>

#include "engine/program/Clock.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/graphics/drawing/ProfileSampler.h"

namespace vorel {

int32_t ScreenStack::GetFrameRate() const {
    constexpr int32_t RateOfIndicator = 120;
    if (IsBusy()) return RateOfIndicator;
    const int32_t wanted = screens.empty() ? -1 : screens.back()->frameRate;
    // A screen that asks for 0 gets 1: `CountSteps` divides by this rate.
    return wanted == -1 ? defaultFrameRate : std::clamp(wanted, 1, HighestRate);
}

void ScreenStack::SetDefaultFrameRate(int32_t rate) {
    defaultFrameRate = std::clamp(rate, 1, HighestRate);
}

void ScreenStack::EndPass() {
    constexpr int64_t Second = 1000;
    DeviceCanvas* const device = DeviceCanvas::GetInstance();
    if (std::exchange(labelsSettled, true) && device) device->labels.ApplyCommandLabels();

    const int64_t now = engine::Clock::SteadyMilliseconds();
    // Zero means that no second has been started yet.
    if (!secondStart) secondStart = now;
    if (now - secondStart >= Second) {
        ProfileSampler::BuildDebugReport();
        measuredFps = std::max(framesInSecond, 1);
        framesInSecond = 0;
        secondStart = now;
    }
    ++framesInSecond;

    constexpr int64_t PulseLength = 50;
    // The request is used up even when there is no device or no pulse, so it can't go off in a
    // later pass.
    if (std::exchange(pulseRequested, false) && pulseEnd != 0 && device) device->VibrateFor(PulseLength);
    OnPassEnd();
}

void ScreenStack::StartPulse(int32_t milliseconds) {
    pulseRequested = true;
    pulseEnd = engine::Clock::SteadyMilliseconds() + milliseconds;
}

bool ScreenStack::IsPulsing() const {
    return engine::Clock::SteadyMilliseconds() < pulseEnd;
}

void ScreenStack::SetSuspended(bool on) {
    suspended = on;
    // An explicit call overrules a wake for one pass, which `TakeSteps` would otherwise end by
    // suspending the stack again.
    wokenForOnePass = false;
    if (on) ClearCatchUp();
}

void ScreenStack::WakeForOnePass() {
    if (!suspended) return;
    suspended = false;
    wokenForOnePass = true;
}

void ScreenStack::StartFreeze(int32_t passes) {
    frozenPasses = passes;
    frozenScreen = GetCurrent();
}

void ScreenStack::ReleaseFreeze() {
    // With `StartFreeze(3)` the first two calls leave 2 and 1, and the third gets on to the
    // release.
    if (!IsFrozen() || --frozenPasses > 0) return;
    frozenScreen = nullptr;
    OnUnfreeze();
    ProcessChanges();
}

void ScreenStack::SetThrottled(bool on) {
    if (on && !GameConfig::DevelopmentMode) return;
    throttled = on;
    throttledPasses = 0;
}

void ScreenStack::BeginBackgroundWork() {
    const std::lock_guard lock(workMutex);
    ++backgroundWorkCount;
}

int64_t ScreenStack::EndBackgroundWork() {
    const std::lock_guard lock(workMutex);
    // Of two overlapping jobs the first to end gets 0. The last one gets the milliseconds for
    // which a pass was held up, or 0 if none was.
    if (backgroundWorkCount > 0 && --backgroundWorkCount > 0) return 0;
    return heldUpSince ? engine::Clock::SteadyMilliseconds() - std::exchange(heldUpSince, 0) : 0;
}

bool ScreenStack::WaitForPassEnd() {
    if (MainThreadInvoker::IsMainThread()) return true;

    const int64_t before = endedFrames;
    while (endedFrames == before) {
        const bool hostWaits =
            MainThreadInvoker::IsWaiting();  // asked first: a pass that is held up makes it wait too
        {
            const std::lock_guard lock(workMutex);
            // The pass waits for background work, perhaps the caller's own, so waiting on for its
            // end could last forever.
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
    if (!heldUpSince) heldUpSince = engine::Clock::SteadyMilliseconds();
    return true;
}

}  // namespace vorel
