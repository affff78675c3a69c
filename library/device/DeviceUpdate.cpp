/*
 * Brings the device's input up to date once per call and resets it on request. Update first
 * settles whether the keys were polled anew, then reads the mouse, handles Escape in a prompt, and
 * only then updates keys, pad and pointer.
 */
#include "library/device/DeviceCanvas.h"
#include "library/device/InputLayer.h"
#include "library/device/Win32KeyPoll.h"
#include "library/foundation/GameConfig.h"
#include "library/host/AppHost.h"
#include "library/host/MainThreadInvoker.h"
#include "library/host/ScreenStack.h"

namespace vorel {

void DeviceCanvas::Update() {
    // Must be compared before lastKeyPoll is overwritten. Two updates can see the same poll, and
    // without this flag one release of F6 would change the style twice.
    isNewPoll = Win32KeyPoll::GetPollCount() != lastKeyPoll;
    lastKeyPoll = Win32KeyPoll::GetPollCount();
    // ResetInput suspends touches; they count again only after the last finger is gone.
    if (!HasTouches()) touchSuspended = false;
    KeyHistory::plainRepeat = false;
    wheelZooms = DoesWheelZoom();
    ReadMouse();

    AppHost* host = AppHost::GetInstance();
    if (host && AppHost::GetPromptMode() != 0 && Win32KeyPoll::IsHeld(engine::Key::Escape)) {
        host->BackOutOfDialog();
        // Keeps the Escape that is still held from acting again after the dialog.
        LockUntilKeysReleased();
    }

    UpdateKeyTaker();
    UpdateWheelDirection();
    UpdateKeyGroups();
    if (GameConfig::DesktopMode && isNewPoll && Win32KeyPoll::WentUp(engine::Key::F6)) CycleStyleIndex();
    UpdateZoomKeys();
    UpdateCursor();
    UpdateDevelopmentSwitch();
    UpdatePadKeys();
    if (!LayoutEditor::HasMouse()) UpdateMouse();
    GetKeyHistory().AdvanceFrame();
    if (Win32KeyPoll::IsSampledKeyDown() || Win32KeyPoll::IsPadButtonDown() || HasTouches())
        hoverPoint.reset();
}

// The input layer's own choice wins; otherwise the wheel zooms only while a single, zoomable
// screen is on the stack.
bool DeviceCanvas::DoesWheelZoom() const {
    const WheelUse use = inputLayer ? inputLayer->GetWheelUse() : WheelUse::AsScreensNeed;
    if (use != WheelUse::AsScreensNeed) return use == WheelUse::Zoom;
    const ScreenStack* stack = ScreenStack::GetInstance();
    return stack && stack->GetCount() == 1 && stack->GetAt(0)->IsZoomable();
}

void DeviceCanvas::UpdateDevelopmentSwitch() {
    if (!PadButtonClicked(11)) return;
    if (startedInDevelopment) GameConfig::DevelopmentMode = !GameConfig::DevelopmentMode;
    if (GameConfig::DevelopmentMode) RestorePromptFades();
}

void DeviceCanvas::RunOnMainThread() {
    MainThreadInvoker::Run([this] { ResetInput(); });
}

void DeviceCanvas::ResetInput() {
    GetKeyHistory().Reset();
    if (inputLayer) inputLayer->SuppressPointer();
    touchSuspended = true;
    CancelTouches();
}

}  // namespace vorel
