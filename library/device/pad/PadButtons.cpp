#include <cmath>
#include <string>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pad/PadInput.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

size_t CheckButton(int32_t button) {
    if (button < 0) throw IndexError("pad: no button " + std::to_string(button));
    return static_cast<size_t>(button % DeviceCanvas::PadButtonCount);
}

bool IsLetterHeld(char letter) {
    return HostDialog::GetOpenMode() == 0 && KeyPoll::IsHeld(letter);
}

}  // namespace

bool DeviceCanvas::ReadPadButton(int32_t button) const {
    constexpr float PushedStick = 100;
    const ControllerAction& left = PadInput::GetAction(PadInput::LeftStick);
    const ControllerAction& right = PadInput::GetAction(PadInput::RightStick);
    const auto isHeld = [](PadInput::Action action) { return PadInput::GetAction(action).IsHeld(); };

    switch (button) {
        case 0:
            return isHeld(PadInput::A);
        case 1:
            return isHeld(PadInput::B);
        case 2:
            return IsLetterHeld('x') || isHeld(PadInput::X);
        case 3:
            return IsLetterHeld('y') || isHeld(PadInput::Y);
        case 6:
            return isHeld(PadInput::LeftBumper);
        case 7:
            return isHeld(PadInput::RightBumper);
        case 8:
            return isHeld(PadInput::LeftTrigger);
        case 9:
            return isHeld(PadInput::RightTrigger);
        case 10:
            return isHeld(PadInput::Menu);
        case 11:
            return isHeld(PadInput::View);
        case 12:
            return isHeld(PadInput::Left);
        case 13:
            return isHeld(PadInput::Up);
        case 14:
            return isHeld(PadInput::Right);
        case 15:
            return isHeld(PadInput::Down);
        case 16:
            return left.GetX() < -PushedStick;
        case 17:
            return left.GetY() < -PushedStick;
        case 18:
            return left.GetX() > PushedStick;
        case 19:
            return left.GetY() > PushedStick;
        case 20:
            return right.GetX() < -PushedStick;
        case 21:
            return right.GetY() < -PushedStick;
        case 22:
            return right.GetX() > PushedStick;
        case 23:
            return right.GetY() > PushedStick;
        default:
            return false;
    }
}

float DeviceCanvas::PadAxis(int32_t axis, bool deadZone) const {
    const ControllerAction& left = PadInput::GetAction(PadInput::LeftStick);
    const ControllerAction& right = PadInput::GetAction(PadInput::RightStick);
    float value = 0;
    switch (axis) {
        case 8:
        case 9:
            value = ReadPadButton(axis) ? 1 : 0;
            break;
        case 16:
        case 18:
            value = left.GetX() / PadInput::LeftReach;
            break;
        case 17:
        case 19:
            value = left.GetY() / PadInput::LeftReach;
            break;
        case 20:
        case 22:
            value = right.GetX() / PadInput::RightReach;
            break;
        case 21:
        case 23:
            value = right.GetY() / PadInput::RightReach;
            break;
    }
    return deadZone && std::abs(value) < 0.5f ? 0 : value;
}

std::optional<FloatVector3> DeviceCanvas::GetStickVector(bool applyThreshold) const {
    if (applyThreshold && stickThreshold > stick.z) return std::nullopt;
    return stick;
}

bool DeviceCanvas::IsPadAnswering() {
    return !padInputBlocked && !IsInputLocked() && !IsInputLockedForFrame();
}
bool DeviceCanvas::PadButtonClicked(int32_t button) {
    return padClicked[CheckButton(button)] && IsPadAnswering();
}
bool DeviceCanvas::PadButtonRepeated(int32_t button) {
    return padFired[CheckButton(button)] && IsPadAnswering();
}
bool DeviceCanvas::PadButtonHeld(int32_t button) {
    return PadButtonHeldFrames(button) > 0 && IsPadAnswering();
}
bool DeviceCanvas::PadButtonHeldFor(int32_t button, int32_t frames) {
    if (!IsPadAnswering()) return false;
    const int32_t held = PadButtonHeldFrames(button);
    if (held > 0 && GameConfig::LoggingEnabled)
        DebugLog::Log(u"pad button " + BoxedInt::ToText(button) + u": held for " + BoxedInt::ToText(held) +
                      u" of " + BoxedInt::ToText(frames) + u" frames");
    return held >= frames;
}
bool DeviceCanvas::PadAxisPositive(int32_t axis, bool deadZone) {
    return PadAxis(axis, deadZone) > 0 && IsPadAnswering();
}
int32_t DeviceCanvas::PadButtonHeldFrames(int32_t button) const {
    return padHeldFrames[CheckButton(button)];
}

void DeviceCanvas::PollPadButtons() {
    MainThreadInvoker::Run([this] {
        ClearPadEdges();
        SamplePadButtons();
        Update();
        verticalQueries = 0;
    });
}

void DeviceCanvas::SamplePadButtons() {
    for (size_t i = 0; i < PadButtonCount; ++i) {
        int32_t& frames = padHeldFrames[i];
        const bool held = ReadPadButton(static_cast<int32_t>(i));
        if (held && (frames == 0 || frames >= padRepeatDelay)) padFired[i] = true;
        if (!held && frames > 0) padClicked[i] = true;
        frames = held ? frames + 1 : 0;
    }
}

void DeviceCanvas::ClearPadEdges() {
    padFired = padClicked = {};
}

void DeviceCanvas::ResetPadButtons() {
    // The keys that they type would wait for a click that doesn't come.
    for (const int32_t button : {8, 9})
        if (PadButtonHeldFrames(button) > 0) OnKeyUp(GetPadButtonKeyCode(button));
    ClearPadEdges();
    padHeldFrames = {};
}

int32_t DeviceCanvas::GetPadButtonKeyCode(int32_t button) const {
    return button == 8 || button == 9 ? padKeyCodes[static_cast<size_t>(button - 8)] : 0;
}

void DeviceCanvas::UpdatePadKeys() {
    BeginInjecting();
    for (int32_t button = 0; button < PadButtonCount; ++button) {
        const int32_t keyCode = GetPadButtonKeyCode(button);
        if (keyCode && PadButtonRepeated(button)) OnKeyDown(keyCode);
        if (!padClicked[static_cast<size_t>(button)]) continue;
        if (keyCode) OnKeyUp(keyCode);  // even while input is locked, else the key would hang
        for (ButtonPrompt& prompt : prompts)
            if (prompt.button == button && prompt.active && prompt.fade > 0) --prompt.fade;
    }
    EndInjecting();
}

}  // namespace vorel
