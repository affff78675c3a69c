/*
 * Samples the buttons and sticks of the pad and turns them into clicks, repeats and hold times.
 * `SamplePadButtons` counts for how many samples each button has been down and marks the edges,
 * which stay until `ClearPadEdges`. Sampling goes on while input is locked; the lock is applied
 * when a screen asks, through `IsPadAnswering`. `UpdatePadKeys` uses the same marks to type the
 * keys that belong to the triggers and to fade prompts, so it has to run after the sampling and
 * before the marks are cleared.
 */
#include "library/device/pad/PadButtons.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <string>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pad/PadInput.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

// Numbers past the end wrap around, so `PadButtonCount` itself reads button 0. Negative ones
// throw, as their remainder would be negative and no index.
size_t CheckButton(int32_t button) {
    if (button < 0) throw IndexError("pad: no button " + std::to_string(button));
    return static_cast<size_t>(button % PadButtons::PadButtonCount);
}

bool IsLetterHeld(char letter) {
    // While a host dialog is open the letters don't count as buttons, so typing an x there doesn't
    // press X.
    return HostDialog::GetOpenMode() == HostDialog::Closed && KeyPoll::IsHeld(letter);
}

bool IsStickPushed(int32_t direction) {
    // In the raw units of the stick, before any division by its reach. Exactly 100 isn't enough.
    constexpr float Pushed = 100;
    const bool isLeft = direction < PadButton::RightStickLeft;
    const ControllerAction& stick = PadInput::GetAction(isLeft ? PadInput::LeftStick : PadInput::RightStick);
    switch (direction) {
        case PadButton::LeftStickLeft:
        case PadButton::RightStickLeft:
            return stick.GetX() < -Pushed;
        case PadButton::LeftStickUp:
        case PadButton::RightStickUp:
            return stick.GetY() < -Pushed;
        case PadButton::LeftStickRight:
        case PadButton::RightStickRight:
            return stick.GetX() > Pushed;
        case PadButton::LeftStickDown:
        case PadButton::RightStickDown:
            return stick.GetY() > Pushed;
        default:
            return false;
    }
}

}  // namespace

// Reads the state of this moment, without regard to locks or sampling. Numbers that have no row,
// such as 4 and 5, count as not held.
bool PadButtons::ReadPadButton(int32_t button) const {
    constexpr struct {
        int32_t button;
        PadInput::Action action;
    } Actions[] = {
        {PadButton::A, PadInput::A},
        {PadButton::B, PadInput::B},
        {PadButton::X, PadInput::X},
        {PadButton::Y, PadInput::Y},
        {PadButton::LeftBumper, PadInput::LeftBumper},
        {PadButton::RightBumper, PadInput::RightBumper},
        {PadButton::LeftTrigger, PadInput::LeftTrigger},
        {PadButton::RightTrigger, PadInput::RightTrigger},
        {PadButton::Menu, PadInput::Menu},
        {PadButton::View, PadInput::View},
        {PadButton::Left, PadInput::Left},
        {PadButton::Up, PadInput::Up},
        {PadButton::Right, PadInput::Right},
        {PadButton::Down, PadInput::Down},
    };
    // Stick directions have no rows in the table and must be sorted out first.
    if (button >= PadButton::LeftStickLeft) return IsStickPushed(button);
    if ((button == PadButton::X && IsLetterHeld('x')) || (button == PadButton::Y && IsLetterHeld('y')))
        return true;
    const auto known = std::ranges::find(Actions, button, [](const auto& row) { return row.button; });
    return known != std::end(Actions) && PadInput::GetAction(known->action).IsHeld();
}

// Both directions of an axis give the same signed value: with the left stick pushed left,
// `LeftStickLeft` and `LeftStickRight` are both negative. The triggers know just 0 and 1, and
// other buttons give 0.
float PadButtons::PadAxis(int32_t axis, bool deadZone) const {
    const ControllerAction& left = PadInput::GetAction(PadInput::LeftStick);
    const ControllerAction& right = PadInput::GetAction(PadInput::RightStick);
    float value = 0;
    switch (axis) {
        case PadButton::LeftTrigger:
        case PadButton::RightTrigger:
            value = ReadPadButton(axis) ? 1 : 0;
            break;
        case PadButton::LeftStickLeft:
        case PadButton::LeftStickRight:
            value = left.GetX() / PadInput::LeftReach;
            break;
        case PadButton::LeftStickUp:
        case PadButton::LeftStickDown:
            value = left.GetY() / PadInput::LeftReach;
            break;
        case PadButton::RightStickLeft:
        case PadButton::RightStickRight:
            value = right.GetX() / PadInput::RightReach;
            break;
        case PadButton::RightStickUp:
        case PadButton::RightStickDown:
            value = right.GetY() / PadInput::RightReach;
            break;
    }
    // The dead zone cuts without rescaling: 0.49 becomes 0, while 0.5 stays 0.5.
    return deadZone && std::abs(value) < 0.5f ? 0 : value;
}

std::optional<FloatVector3> PadButtons::GetStickVector(bool applyThreshold) const {
    // `z` is the length of the push. A push that just reaches the threshold counts.
    if (applyThreshold && stickThreshold > stick.z) return std::nullopt;
    return stick;
}

bool PadButtons::IsPadAnswering() {
    return !padInputBlocked && !device.inputLock.IsInputLocked() && !device.inputLock.IsInputLockedForFrame();
}
// A click comes when the button is let go, not when it goes down. Asking doesn't take it away, so
// several askers can see the same one.
bool PadButtons::PadButtonClicked(int32_t button) {
    return padClicked[CheckButton(button)] && IsPadAnswering();
}
bool PadButtons::PadButtonRepeated(int32_t button) {
    return padFired[CheckButton(button)] && IsPadAnswering();
}
bool PadButtons::PadButtonHeld(int32_t button) {
    return PadButtonHeldFrames(button) > 0 && IsPadAnswering();
}
bool PadButtons::PadButtonHeldFor(int32_t button, int32_t frames) {
    if (!IsPadAnswering()) return false;
    const int32_t held = PadButtonHeldFrames(button);
    if (held > 0 && GameConfig::LoggingEnabled)
        DebugLog::Log(u"pad button " + BoxedInt::ToText(button) + u": held for " + BoxedInt::ToText(held) +
                      u" of " + BoxedInt::ToText(frames) + u" frames");
    return held >= frames;
}
bool PadButtons::PadAxisPositive(int32_t axis, bool deadZone) {
    return PadAxis(axis, deadZone) > 0 && IsPadAnswering();
}
int32_t PadButtons::PadButtonHeldFrames(int32_t button) const {
    return padHeldFrames[CheckButton(button)];
}

// Marks are added here and not removed, so `ClearPadEdges` has to run between two samplings, or
// old clicks would be seen again.
void PadButtons::SamplePadButtons() {
    for (size_t i = 0; i < PadButtonCount; ++i) {
        int32_t& frames = padHeldFrames[i];
        const bool held = ReadPadButton(static_cast<int32_t>(i));
        // `frames` still holds the count before this sample. With a delay of 10 a button fires in
        // its first sample, then in the 11th and each one after it while it stays down.
        if (held && (frames == 0 || frames >= padRepeatDelay)) padFired[i] = true;
        // Needs the old count too: above 0 means that the button was down until now. After a reset
        // the count is 0, so letting go makes no click.
        if (!held && frames > 0) padClicked[i] = true;
        frames = held ? frames + 1 : 0;
    }
}

void PadButtons::ClearPadEdges() {
    padFired = padClicked = {};
}

void PadButtons::ResetPadButtons() {
    // The keys that they type would wait for a click that doesn't come.
    for (const int32_t button : {PadButton::LeftTrigger, PadButton::RightTrigger})
        if (PadButtonHeldFrames(button) > 0) device.keys.OnKeyUp(GetPadButtonKeyCode(button));
    ClearPadEdges();
    // Must follow the loop above, which finds the keys to let go by these counts. A button that is
    // still down counts as newly pressed in the next sample.
    padHeldFrames = {};
}

void PadButtons::UpdateStick() {
    const float x = PadAxis(StickAxis::LeftX), y = PadAxis(StickAxis::LeftY);
    // The third value is the length: 0.6 to the right and 0.8 down give 1.
    stick = {x, y, std::hypot(x, y)};
}

void PadButtons::ResetStick() {
    stick = {};
    stickThreshold = UsualStickThreshold;
}

// The codes are stored for the two triggers, left first: button 8 takes entry 0 and button 9 entry
// 1. A result of 0 means that the button types nothing.
int32_t PadButtons::GetPadButtonKeyCode(int32_t button) const {
    const bool isTrigger = button == PadButton::LeftTrigger || button == PadButton::RightTrigger;
    return isTrigger ? padKeyCodes[static_cast<size_t>(button - PadButton::LeftTrigger)] : 0;
}

void PadButtons::UpdatePadKeys() {
    device.keys.BeginInjecting();
    for (int32_t button = 0; button < PadButtonCount; ++button) {
        const int32_t keyCode = GetPadButtonKeyCode(button);
        // `PadButtonRepeated` respects the locks, so no key goes down while input is locked. A
        // trigger that stays down sends its key again with each repeat.
        if (keyCode && PadButtonRepeated(button)) device.keys.OnKeyDown(keyCode);
        // Reads the mark itself instead of `PadButtonClicked`, which would hide the release during
        // a lock.
        if (!padClicked[static_cast<size_t>(button)]) continue;
        if (keyCode) device.keys.OnKeyUp(keyCode);  // even while input is locked, else the key would hang
        device.prompts.FadeButtonPrompt(button);
    }
    device.keys.EndInjecting();
}

}  // namespace vorel
