/*
 * Runs one frame of the screen stack as a loop of passes, until one of them reports that the frame
 * is done. A pass waits for background work, resumes the top screen, applies the pending changes
 * and then lets the top screen take its steps. Hooks may open and close screens at almost any
 * point, so `ProcessChanges` follows them and the top is looked up again instead of being
 * remembered. How many steps a screen takes depends on its rates, on a remainder carried from
 * frame to frame, and on the time since the last frame ended.
 */
#include <algorithm>

#include "engine/program/Clock.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/GamepadTextEntry.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/BackgroundWorkerJob.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/ScopedValue.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/notices/PrefsStringList.h"
#include "library/sound/SoundChannelManager.h"

namespace vorel {

using State = LibraryScreen::State;

namespace {

InputLayer* GetInputLayer() {
    DeviceCanvas* device = DeviceCanvas::GetInstance();
    return device ? device->GetInputLayer() : nullptr;
}

}  // namespace

void ScreenStack::RunFrame() {
    struct End {
        ScreenStack& stack;
        // Counts the frame in a destructor, so that a frame left by an exception counts too;
        // `WaitForPassEnd` watches this number from other threads.
        ~End() { ++stack.endedFrames; }
    } const end{*this};

    if (SoundChannelManager* const sounds = SoundChannelManager::Find()) sounds->Resume();
    TakeScreenshots();
    // The web client gets its turn once a frame, however many passes follow.
    clientCalled = false;
    while (!RunPass()) {
    }

    lastFrameEnd = engine::Clock::SteadyMilliseconds();
    const Ref<LibraryScreen> top = GetTop();
    // Only the screen that ends this frame on top, and live, may carry steps over or catch up in
    // the next: see `CountSteps`.
    catchUpScreen = top && top->IsLive() ? top : nullptr;
    DeviceCanvas* device = DeviceCanvas::GetInstance();
    if (GameConfig::DebugSlowMotion && device && device->keys.KeyHeld(VirtualKey::Star)) ClearCatchUp();
}

/// False: the frame needs another pass. Usually the first one steps the top screen, and the second ends the
/// frame.
bool ScreenStack::RunPass() {
    const bool hasDialog = GameConfig::PostHostActions && MessageDialog::GetCurrent();
    if ((screens.empty() && !hasDialog) || DropScreensAtExit()) return true;
    if (InputLayer* layer = GetInputLayer(); layer && !std::exchange(layerPlaced, true)) layer->Layout();

    BeginPass();
    if (PrefsStringList* const messages = PrefsStringList::GetInstance()) messages->FetchFromHost();
    if (BackgroundWorkerJob* const job = BackgroundWorkerJob::GetCurrent()) job->OnMainThreadRunBegin();

    ResumeTop();
    ProcessChanges();
    if (!DropScreensAtExit() && !AnswerBackRequest()) {
        ProcessChanges();
        // Leaving here skips `EndPass`, so the frames of a second are not counted once for each
        // pass.
        if (!TakeSteps()) return false;
    }

    // Asked again: the pass may have made or ended the job.
    if (BackgroundWorkerJob* const job = BackgroundWorkerJob::GetCurrent()) job->OnMainThreadRunEnd(true);
    EndPass();
    DropScreensAtExit();
    return true;
}

/// Waits for background work to end, and steps the frame clock.
void ScreenStack::BeginPass() {
    // `IsHeldUp` also notes when the hold-up began, from which `EndBackgroundWork` tells how long
    // it took.
    MainThreadInvoker::WaitUntil([this] { return !IsHeldUp(); }, 1, 0);

    const int64_t now = SystemUtil::CurrentTimeMillis();
    const bool wasSetBack = now < frameClock - 1000;
    // The clock moves on by at least 1 in each pass, unless the system time was set back by more
    // than a second. After 5000, a reading of 4500 gives 5001, but 3900 is taken as it is.
    frameClock = wasSetBack ? now : std::max(now, frameClock + 1);
}

void ScreenStack::ResumeTop() {
    const Ref<LibraryScreen> top = GetTop();
    // The flag stays set until a live top screen accepts the resume, so a refusal is followed by
    // another try in the next pass.
    if (!resumePending || !top) return;
    const Call call(*this, top);
    if (top->IsLive() && CallScreen(*top, Phase::Resume))
        resumePending = false;
    else
        ReportRefusal(*top, Phase::Resume);
}

/// True: the player has been asked whether to end the program, or it ends.
bool ScreenStack::AnswerBackRequest() {
    // The request is used up here even if the answer is not to exit; then the pass goes on to its
    // steps.
    if (!std::exchange(backRequested, false)) return false;
    if (GameConfig::PostHostActions) {
        AskToExit();
        return true;
    }
    if (!ShouldExitOnBack()) return false;
    Exit();
    return true;
}

/// False: the frame needs another pass.
bool ScreenStack::TakeSteps() {
    constexpr int32_t ThrottledPeriod = 20;  // passes
    // Passes 1 to 19 are skipped and the 20th takes its steps. The count moves only while
    // throttled.
    const bool isSkipped = throttled && ++throttledPasses % ThrottledPeriod != 0;
    if (isSkipped || suspended || IsWorking()) {
        DeviceCanvas* device = DeviceCanvas::GetInstance();
        if (!isSkipped)
            OnPreUpdate();
        else if (device)
            device->PollPadButtons();
        if (InputLayer* layer = GetInputLayer()) layer->Poll();
        ProcessChanges();
        return true;
    }

    if (!std::exchange(clientCalled, true)) {
        const Ref<LibraryScreen> top = GetTop();
        WebResourceClient::GetInstance().OnFrame();
        // The client has changed the top screen, so a new pass starts over with it. That pass
        // finds `clientCalled` set and gets beyond this point.
        if (GetTop() != top) return false;
    }
    // Written as `i + 1` because `size() - 1` would wrap around without screens.
    for (size_t i = 0; i + 1 < screens.size(); ++i) screens[i]->topPassCount = 0;
    if (IsBlocked()) return true;
    if (!StepTop()) return false;
    // Reached only by a pass that neither was blocked nor asked for another one. So a woken stack
    // first gets its step, and falls asleep again in the pass that ends the frame.
    if (std::exchange(wokenForOnePass, false)) SetSuspended(true);
    return true;
}

/// Whether something else has the player's attention.
bool ScreenStack::IsBlocked() {
    // Both answers are taken before anything is polled: a dialog that ends during the poll still
    // blocks this pass.
    const bool hasEntry = GamepadTextEntry::GetCurrentRequest() != nullptr;
    const bool isInDialog =
        hasEntry ? GameConfig::TextDialogEnabled : HostDialog::GetOpenMode() != HostDialog::Closed;
    if (GamepadTextEntry::Poll()) ProcessChanges();
    if (isInDialog && !hasEntry) HostDialog::GetInstance()->PollDialog();
    if (isInDialog) OnPreUpdate();

    const Ref<MessageDialog> dialog = MessageDialog::GetCurrent();
    if (dialog && GameConfig::PostHostActions) dialog->Poll();

    if (isInDialog) return true;
    // Counts one pass of the freeze down. Passes that a dialog blocks have returned before this
    // and don't count.
    if (!screens.empty()) ReleaseFreeze();
    return IsFrozen();
}

/// Steps the screen on top, and when it closes itself, the next one too. False: one has taken its steps.
bool ScreenStack::StepTop() {
    while (!screens.empty() && !IsWorking()) {
        const Ref<LibraryScreen> top = screens.back();
        if (top == current) return true;  // it runs this frame from within its step
        // The input has changed something, so the loop looks again at what is on top now.
        if (top->state == State::Ready && !PrepareStep(*top)) continue;
        // The second pass usually ends here: the screen is still `Stepped` from the first.
        if (top->state != State::Running) return true;

        Step(top);
        ++top->topPassCount;
        // `Step` leaves `Running` behind when the last answer was false, "not yet". The screen is
        // then made ready again and the frame ends, instead of asking it over and over in the same
        // frame.
        const bool wantsToStepAgain = top->state == State::Running;
        if (wantsToStepAgain) top->state = State::Ready;  // in the next frame
        // The step has put another screen on top, which needs a pass of its own.
        if (GetTop() != top) return false;
        if (top->state != State::Closed) return wantsToStepAgain;
        ProcessChanges();
    }
    return true;
}

/// Reads the input. False: that has changed the screens.
bool ScreenStack::PrepareStep(LibraryScreen& top) {
    const auto isStillReady = [&] { return GetTop().get() == &top && top.state == State::Ready; };
    if (InputLayer* layer = GetInputLayer()) {
        layer->Poll();
        ProcessChanges();
        if (!isStillReady()) return false;
    }
    OnPreUpdate();
    // `OnPreUpdate` may have closed this screen or covered it; it must not begin a step then.
    if (!isStillReady()) {
        ProcessChanges();
        return false;
    }
    top.state = State::Running;
    return true;
}

void ScreenStack::Step(const Ref<LibraryScreen>& top) {
    const ScopedValue extra(extraStep, false);
    const Call call(*this, top);

    LibraryScreen& screen = *top;
    const int32_t count = CountSteps(screen);
    for (int32_t i = 0; i < count; ++i) {
        extraStep = i > 0;
        if (screen.state == State::Stepped) screen.state = State::Running;
        // While a text entry is open the screen is not called, but the step counts as taken.
        const bool answer = GamepadTextEntry::GetCurrentRequest() || CallScreen(screen, Phase::Step);
        if (answer && screen.state == State::Running) screen.state = State::Stepped;
        // Steps that are left over are dropped once the screen is closed or no longer on top.
        if (GetTop().get() != &screen || screen.state == State::Closed) return;
    }
}

/// As many steps in this frame as its rate asks for, and one at least.
int32_t ScreenStack::CountSteps(const LibraryScreen& top) {
    const bool wasOnTop = catchUpScreen.lock().get() == &top;
    // The remainder belongs to the screen that was on top before.
    if (!wasOnTop) carriedSteps = 0;

    const int32_t frameRate = GetFrameRate();
    const int32_t stepRate = top.stepRate == -1 ? frameRate : std::clamp(top.stepRate, 1, HighestRate);
    int32_t count = 1;
    if (stepRate > frameRate) {
        // With 40 frames and 60 steps a second, the first frame gets 60 / 40 = 1 step and keeps
        // 20, the next gets 80 / 40 = 2 and keeps 0: three steps in two frames.
        carriedSteps += stepRate;
        count = carriedSteps / frameRate;
        carriedSteps %= frameRate;
    }
    if (!wasOnTop || !top.catchUp) return count;

    constexpr int64_t LongestDelay = 1000;  // after a longer one nobody catches up
    const int64_t elapsed = engine::Clock::SteadyMilliseconds() - lastFrameEnd;
    if (elapsed >= LongestDelay) return count;
    const int64_t twoFrames = 2000 / frameRate;
    // The delay counts for two frames at most. With both rates at 60 that is 33 ms, or 1.98 steps;
    // the added 0.1 lifts it to 2, where the cast alone would give 1.
    const float steps =
        static_cast<float>(std::min(elapsed, twoFrames)) / (1000.0f / static_cast<float>(stepRate));
    return std::max(count, static_cast<int32_t>(steps + 0.1f));
}

void ScreenStack::PollInput() {
    InputLayer* layer = GetInputLayer();
    if (!layer) return;
    // A screen in the middle of its step gets no new input from here; changes that wait are
    // applied all the same.
    if (screens.empty() || screens.back()->state == State::Ready) layer->Poll();
    ProcessChanges();
}

}  // namespace vorel
