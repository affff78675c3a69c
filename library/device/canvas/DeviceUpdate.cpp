#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"

namespace vorel {

void DeviceCanvas::Update() {
    isNewPoll = KeyPoll::GetPollCount() != lastKeyPoll;
    lastKeyPoll = KeyPoll::GetPollCount();
    if (!HasTouches()) touchSuspended = false;
    KeyHistory::plainRepeat = false;
    wheelZooms = DoesWheelZoom();
    ReadMouse();

    if (HostDialog::GetOpenMode() != HostDialog::Closed && KeyPoll::IsHeld(engine::Key::Escape)) {
        HostDialog::GetInstance()->BackOutOfDialog();
        LockUntilKeysReleased();
    }

    UpdateKeyTaker();
    UpdateWheelDirection();
    UpdateKeyGroups();
    if (GameConfig::DesktopMode && isNewPoll && KeyPoll::WentUp(engine::Key::F6)) CycleStyleIndex();
    UpdateZoomKeys();
    UpdateCursor();
    UpdateDevelopmentSwitch();
    UpdatePadKeys();
    if (!LayoutEditor::HasMouse()) UpdateMouse();
    GetKeyHistory().AdvanceFrame();
    if (KeyPoll::IsSampledKeyDown() || KeyPoll::IsPadButtonDown() || HasTouches()) hoverPoint.reset();
}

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

void DeviceCanvas::ReleaseInput() {
    MainThreadInvoker::Run([this] { ResetInput(); });
}

void DeviceCanvas::ResetInput() {
    GetKeyHistory().Reset();
    if (inputLayer) inputLayer->SuppressPointer();
    touchSuspended = true;
    CancelTouches();
}

}  // namespace vorel
