/*
 * Runs the application's frame in two halves: `OnUpdate` polls the input, watches the window and
 * takes a step, and `OnRepaint` draws and may then wait out the rest of the frame. `Step` serves
 * the worker threads first, then runs the screens, or only waits for the startup logo, and calls
 * the frame listeners last. The flags `inFrame`, `inNestedFrame` and `inGuiPass` tell code called
 * from within where it is. `updateStart`, set by `Step`, is what `PaceFrame` later measures the
 * frame from.
 */
#include <exception>
#include <utility>

#include "engine/drawing/Renderer.h"
#include "engine/program/Clock.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/canvas/StartupLogo.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pad/PadInput.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/ScopedValue.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/ProfileSampler.h"
#include "library/graphics/drawing/RenderLayer.h"
#include "library/graphics/letters/TextImageCache.h"
#include "library/host/AppHost.h"
#include "library/services/notices/AchievementManager.h"
#include "library/sound/SoundChannelManager.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

void AppHost::OnUpdate() {
    if (CheckExitWhenEmpty()) return;
    ProfileSampler::EndFrame();
    const ProfileGuard sample(u"update");
    try {
        PadInput::Update();
        KeyPoll::Poll();
        ToggleFullScreen();
        WatchScreenSize();
        if (!paused) Step();
        TakeOverlayFile();
    } catch (const std::exception& error) {
        if (inNestedFrame) throw;  // whoever waits may get over it
        ReportFatalError(error);
    }
}

void AppHost::Step() {
    updateStart = engine::Clock::SteadyMilliseconds();
    ++RunningProgram::frameCount;
    const ScopedValue mark(inFrame, true);
    // Also while the logo is shown, so that workers get on with loading.
    MainThreadInvoker::Drain();
    // Comes after `inFrame` is set, so deferred work that calls `RunInFrame` itself is run on the
    // spot and not queued again.
    MainThreadInvoker::DrainDeferred();
    if (!startupLogo) {
        WatchHeldButtons();
        SoundChannelManager::Instance().UpdateExclusive();
        SoundChannelManager::Instance().KeepDevice();
        if (GameConfig::DevelopmentMode && KeyPoll::WentDown('q'))
            TextResources::SetSegmentMode(!TextResources::GetSegmentMode());
        // The qualified name reaches the version below even where a derived class overrides it.
        // Through the override, the application's frame would be entered a second time before its
        // first call has returned.
        if (inNestedFrame)
            AppHost::OnFrame();  // the application's own is under way
        else
            OnFrame();
        AchievementManager::Update();
        TextResources::PurgeCache();
        TextImageCache::Shared().Purge(RunningProgram::GetFrameCount());
    }
    frameListeners.Call();
    updateMillis = engine::Clock::SteadyMilliseconds() - updateStart;
}

// True: the work has run, and what it threw went to the caller. False: it waits for the next
// `Step`, which doesn't come while the application is paused.
bool AppHost::RunInFrame(std::function<void()> work) {
    if (!inFrame) {
        MainThreadInvoker::Defer(std::move(work));
        return false;
    }
    work();
    return true;
}

// For a caller that has to wait while the application goes on. The answer says whether waiting
// still makes sense; it is worked out again after the frame, because the frame itself may have
// begun the exit.
bool AppHost::RunNestedFrame() {
    if (IsInGuiPass()) throw Error("a frame can't run while another is drawn");
    engine::Application& application = *engine::Application::Get();
    const auto goesOn = [&] { return !IsExiting() && !application.IsQuitting(); };
    if (!goesOn()) return false;
    const ScopedValue mark(inNestedFrame, true);
    application.StepFrame();
    return goesOn();
}

void AppHost::OnFrame() {
    ScreenStack* stack = GetScreenStack();
    if (!stack) return;
    stack->RunFrame();
    engine::Application::Get()->SetFrameRate(stack->GetFrameRate());
}

void AppHost::OnLateUpdate() {
    // Not bound to `paused`, unlike the drain in `Step`, so threads that wait for the main thread
    // are served during a pause too.
    MainThreadInvoker::Drain();
    ScreenStack* stack = GetScreenStack();
    if (stack && stack->IsSuspended() && KeyPoll::WentDown(engine::Key::KeypadPlus)) stack->WakeForOnePass();
}

void AppHost::OnTouch() {
    if (device) device->touches.HandleTouches();
}

bool AppHost::OnRepaint() {
    if (IsExiting()) return false;
    const ProfileGuard sample(u"draw");
    try {
        const bool isDrawn = Draw();
        // Taken before the pacing, so that the time waited there doesn't count as drawing.
        guiPassMillis = engine::Clock::SteadyMilliseconds() - activityTime;
        if (GameConfig::HostPacesFrames) PaceFrame();
        return isDrawn;
    } catch (const std::exception& error) {
        ReportFatalError(error);
        return false;
    }
}

bool AppHost::Draw() {
    const ScopedValue mark(inGuiPass, true);
    MainThreadInvoker::Drain();
    engine::Window& window = engine::Application::Get()->GetWindow();
    const bool hasNewSize = window.GetRenderer().GetTargetSize() != window.GetSize();
    if (hasNewSize) return false;  // the next frame begins with it

    if (!paused) KeyframeSpriteAnimation::AdvanceRegistered();
    KeyframeSpriteAnimation::ClearRegistrations();
    if (overlayOn && overlayImage) return DrawOverlay();
    if (!startupLogo) {
        ScreenStack* stack = GetScreenStack();
        const bool isHidden = window.GetState() == engine::Window::State::Minimised;
        if (isHidden && stack) stack->SkipNextPaint();  // the screens go on
        const bool isBusy = stack && stack->IsBusy();
        if (!isHidden && !isBusy) RenderLayer::RenderAll();
        window.GetRenderer().Clear({0, 0, 0, 255});  // the canvas may leave a margin
        const bool isDrawn = OnGuiDraw();
        if (isDrawn) dialog.Draw();
        WriteDrawReports();
        return isDrawn;
    }

    // While the logo lasts, the pass counts as drawn. Once it is done or has failed it is dropped
    // and this pass answers false; the next `Step` finds no logo and starts the screens.
    try {
        startupLogo->Draw();
        if (!startupLogo->IsDone()) return true;
    } catch (const std::exception& error) {
        DebugLog::LogObject(error);  // the program does without it
    }
    startupLogo.reset();
    return false;
}

/// Serves the workers while the frame's time lasts, unless they want nothing for half of it.
void AppHost::PaceFrame() {
    const ScreenStack* stack = GetScreenStack();
    if (!stack) return;
    constexpr int64_t Millisecond = 1'000'000;
    const auto now = engine::Clock::SteadyMilliseconds;
    // Whole milliseconds: 60 frames a second give 16. The loop then ends 16 ms after the update
    // began, or sooner, once 8 ms have gone by without work.
    const int64_t frame = 1000 / stack->GetFrameRate();
    for (int64_t lastWork = now(); now() - updateStart < frame && now() - lastWork < frame / 2;) {
        engine::Clock::Wait(Millisecond);
        // `Drain` counts only work that succeeded, so failing work doesn't prolong the wait.
        if (MainThreadInvoker::Drain() > 0) lastWork = now();
    }
}

// Layers are also rendered outside `Draw`, hence the second question.
bool AppHost::IsInGuiPass() const {
    return inGuiPass || RenderLayer::IsRenderingNow();
}

void AppHost::StampActivity() {
    activityTime = engine::Clock::SteadyMilliseconds();
}

bool AppHost::OnGuiDraw() {
    ScreenStack* stack = GetScreenStack();
    return stack && stack->Paint();
}

}  // namespace vorel
