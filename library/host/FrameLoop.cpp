#include <exception>

#include "engine/Renderer.h"
#include "library/device/DeviceCanvas.h"
#include "library/device/PadInput.h"
#include "library/device/StartupLogo.h"
#include "library/device/Win32KeyPoll.h"
#include "library/foundation/GameConfig.h"
#include "library/foundation/ProfileSampler.h"
#include "library/graphics/RenderLayer.h"
#include "library/host/AppHost.h"
#include "library/host/MainThreadInvoker.h"
#include "library/host/ScreenStack.h"
#include "library/presentation/KeyframeSpriteAnimation.h"
#include "library/presentation/SoundChannelManager.h"
#include "library/services/AchievementManager.h"
#include "library/text/TextResources.h"

namespace vorel {

void AppHost::OnUpdate() {
    if (CheckExitWhenEmpty()) return;
    ProfileSampler::EndFrame();
    const ProfileGuard sample(u"update");
    try {
        PadInput::Update();
        Win32KeyPoll::Poll();
        ToggleFullScreen();
        WatchScreenSize();
        ++frameCount;
        if (!paused) Step();
    } catch (const std::exception& error) {
        ReportFatalError(error);
    }
}

void AppHost::Step() {
    // Also while the logo is shown, so that workers get on with loading.
    MainThreadInvoker::Drain();
    MainThreadInvoker::DrainDeferred();
    if (startupLogo) return;

    SoundChannelManager::Instance().UpdateExclusive();
    if (GameConfig::DevelopmentMode && Win32KeyPoll::WentDown('q'))
        TextResources::SetSegmentMode(!TextResources::GetSegmentMode());
    OnFrame();
    AchievementManager::Update();
    TextResources::PurgeCache();
}

void AppHost::OnFrame() {
    ScreenStack* stack = GetScreenStack();
    if (!stack) return;
    stack->RunFrame();
    engine::Application::Get()->SetFrameRate(stack->GetFrameRate());
}

void AppHost::OnLateUpdate() {
    MainThreadInvoker::Drain();
    ScreenStack* stack = GetScreenStack();
    if (stack && stack->IsSuspended() && Win32KeyPoll::WentDown(engine::Key::KeypadPlus))
        stack->WakeForOnePass();
}

void AppHost::OnTouch() {
    if (device) device->HandleTouches();
}

bool AppHost::OnRepaint() {
    if (exitStarted) return false;
    const ProfileGuard sample(u"draw");
    try {
        return Draw();
    } catch (const std::exception& error) {
        ReportFatalError(error);
        return false;
    }
}

bool AppHost::Draw() {
    MainThreadInvoker::Drain();
    engine::Window& window = engine::Application::Get()->GetWindow();
    const bool hasNewSize = window.GetRenderer().GetTargetSize() != window.GetSize();
    if (hasNewSize) return false;  // the next frame begins with it

    KeyframeSpriteAnimation::AdvanceRegistered();
    KeyframeSpriteAnimation::ClearRegistrations();
    if (!startupLogo) {
        ScreenStack* stack = GetScreenStack();
        const bool isHidden = window.GetState() == engine::Window::State::Minimised;
        if (isHidden && stack) stack->SkipNextPaint();  // the screens go on
        if (!isHidden) RenderLayer::RenderAll();
        window.GetRenderer().Clear({0, 0, 0, 255});  // the canvas may leave a margin
        const bool isDrawn = OnGuiDraw();
        if (isDrawn) dialog.Draw();
        WriteDrawReports();
        return isDrawn;
    }

    startupLogo->Draw();
    if (!startupLogo->IsDone()) return true;
    startupLogo.reset();
    return false;
}

bool AppHost::OnGuiDraw() {
    ScreenStack* stack = GetScreenStack();
    return stack && stack->Paint();
}

}  // namespace vorel
