/*
 * Carries one poll of input through the device: the pad is sampled, then the mouse, keys, key
 * groups, cursor and pad keys are brought up to date in a fixed order. PollPadButtons drives this
 * on the main thread and afterwards drops what the key groups had been asked. ReleaseInput uses
 * the same thread to forget keys and touches.
 */
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pointer/InputLayer.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"

namespace vorel {

void DeviceCanvas::Update() {
    // Compared before the next line stores the count, so a second update within the same poll sees
    // false and F6 can't switch the style twice.
    isNewPoll = KeyPoll::GetPollCount() != lastKeyPoll;
    lastKeyPoll = KeyPoll::GetPollCount();
    touches.EndSuspension();
    KeyHistory::plainRepeat = false;
    mouse.ReadMouse();

    if (HostDialog::GetOpenMode() != HostDialog::Closed && KeyPoll::IsHeld(engine::Key::Escape)) {
        HostDialog::GetInstance()->BackOutOfDialog();
        // Escape is still down at this point, and without the lock the same press could go on to
        // what lies beneath.
        inputLock.LockUntilKeysReleased();
    }

    keys.UpdateKeyTaker();
    keyGroups.UpdateWheelDirection();
    keyGroups.UpdateKeyGroups();
    if (GameConfig::DesktopMode && isNewPoll && KeyPoll::WentUp(engine::Key::F6)) CycleStyleIndex();
    mouse.UpdateZoomKeys();
    cursor.UpdateCursor();
    UpdateDevelopmentSwitch();
    pad.UpdatePadKeys();
    if (!LayoutEditor::HasMouse()) mouse.UpdateMouse();
    keys.GetKeyHistory().AdvanceFrame();
    if (KeyPoll::IsSampledKeyDown() || KeyPoll::IsPadButtonDown() || touches.HasTouches())
        mouse.ForgetHoverPoint();
}

void DeviceCanvas::UpdateDevelopmentSwitch() {
    if (!pad.PadButtonClicked(PadButton::View)) return;
    if (startedInDevelopment) GameConfig::DevelopmentMode = !GameConfig::DevelopmentMode;
    if (GameConfig::DevelopmentMode) prompts.RestorePromptFades();
}

void DeviceCanvas::ReleaseInput() {
    MainThreadInvoker::Run([this] {
        keys.GetKeyHistory().Reset();
        if (inputLayer) inputLayer->SuppressPointer();
        touches.SuspendTouches();
    });
}

void DeviceCanvas::PollPadButtons() {
    MainThreadInvoker::Run([this] {
        pad.ClearPadEdges();
        pad.SamplePadButtons();
        Update();
        keyGroups.ForgetQueries();
    });
}

}  // namespace vorel
