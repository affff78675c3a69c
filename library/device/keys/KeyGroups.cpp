/*
 * Looks at keyboard, mouse and pad and tells `DeviceKeys` which groups of keys went down or up.
 * `UpdateKeyGroups` asks `IsKeyDown` about the keys of a group, then the player's own bindings,
 * then the pad, and compares the result with `groupsDown`, so that only changes are reported. Some
 * answers depend on what earlier calls left behind: a Shift held alone, the first command held on
 * the title, and the direction of the wheel. `UpdateWheelDirection` ends a sideways wheel, so it
 * has to be called as well.
 */
#include "library/device/keys/KeyGroups.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/window/Input.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/keys/KeyBindings.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/storage/files/InputRecordReplay.h"

namespace vorel {
namespace {

using engine::Digit, engine::Key, engine::Keypad, engine::Letter;

/// Keys that act as one, under the code of `reported`.
struct KeyGroup {
    Key reported;
    std::array<Key, 3> keys;
    bool forDevelopers = false;
};

constexpr KeyGroup Groups[] = {
    {Keypad(0), {Keypad(0), Digit(0)}},
    {Keypad(1), {Keypad(1), Digit(1)}},
    {Keypad(2), {Keypad(2), Digit(2)}},
    {Keypad(3), {Keypad(3), Digit(3)}},
    {Keypad(4), {Keypad(4), Digit(4)}},
    {Keypad(5), {Keypad(5), Digit(5)}},
    {Keypad(6), {Keypad(6), Digit(6)}},
    {Keypad(7), {Keypad(7), Digit(7)}},
    {Keypad(8), {Keypad(8), Digit(8)}},
    {Keypad(9), {Keypad(9), Digit(9)}},
    {Key::Asterisk, {Key::Asterisk}},
    {Key::Hash, {Key::Hash}},
    {Key::KeypadMultiply, {Key::KeypadMultiply}},
    {Key::KeypadDivide, {Key::KeypadDivide}},
    {Key::Up, {Key::Up, Letter('w')}},
    {Key::Right, {Key::Right, Letter('d')}},
    {Key::Down, {Key::Down, Letter('s')}},
    {Key::Left, {Key::Left, Letter('a')}},
    {Key::Escape, {Key::Escape}},
    {Key::Home, {Key::Home}},
    {Key::Backspace, {Key::Backspace}},
    {Letter('m'), {Letter('m')}},
    {Key::F11, {Key::F11}},
    {Key::F12, {Key::F12}},
    {Keypad(4), {Keypad(4), Digit(4)}, true},
    {Key::LeftShift, {Key::LeftShift, Letter('q'), Key::LeftControl}},
    {Key::RightShift, {Key::RightShift, Letter('e'), Key::RightControl}},
    {Key::KeypadEnter, {Key::KeypadEnter, Key::Space, Key::Return}},
};

/// The desktop has the third and the fourth command on letters.
Key PlaceOnKeyboard(Key key) {
    // Only the place that is looked at changes; the group still reports F11 or F12. In a desktop
    // build these two keys themselves press nothing here.
    if (GameConfig::BuildKind != GameConfig::DesktopBuildKind) return key;
    if (key == Key::F11) return Letter('z');
    return key == Key::F12 ? Letter('c') : key;
}

bool IsMiddleButtonDown() {
    const engine::Input& input = KeyPoll::GetInput();
    // A click that began and ended between two looks is no longer held, so `WentDown` is asked
    // too.
    const bool isDown =
        input.IsHeld(engine::Input::Button::Middle) || input.WentDown(engine::Input::Button::Middle);
    return isDown && InputRecordReplay::GetActiveMode() == InputRecordReplay::Off;  // no recording holds it
}

bool IsArrow(Key key) {
    // Needs the four arrows side by side in `Key`, from Up to Left, with nothing else between.
    return key >= Key::Up && key <= Key::Left;
}
// Space is left out, so it still confirms while the keys steer the cursor.
bool MovesCursor(Key key) {
    return IsArrow(key) || key == Letter('w') || key == Letter('a') || key == Letter('s') ||
           key == Letter('d') || key == Key::Return || key == Key::KeypadEnter;
}

/// Shift and Control of one side together press nothing: they turn the wheel's direction.
bool IsShiftWithControl(Key key) {
    const auto areHeld = [key](Key shift, Key control) {
        return (key == shift || key == control) && KeyPoll::IsHeld(shift) && KeyPoll::IsHeld(control);
    };
    return areHeld(Key::LeftShift, Key::LeftControl) || areHeld(Key::RightShift, Key::RightControl);
}

bool IsOnTitle() {
    const ScreenStack* stack = ScreenStack::GetInstance();
    return stack && stack->GetCount() > 0 && stack->GetTop()->IsTitle();
}

bool IsControlUnused(Key key) {
    const bool isControl = key == Key::LeftControl || key == Key::RightControl;
    return isControl && !KeyBindings::ControlKeysAsButtons();
}

}  // namespace

void KeyGroups::UpdateKeyGroups() {
    groupsDown.resize(std::size(Groups));
    heldKeyCount = 0;
    for (size_t i = 0; i < std::size(Groups); ++i) {
        const auto& [reported, keys, forDevelopers] = Groups[i];
        if (forDevelopers && !device.WasStartedInDevelopment()) continue;
        const int32_t keyCode = static_cast<int32_t>(reported);
        bool keyDown =
            std::any_of(keys.begin(), keys.end(), [this](Key key) { return key != Key() && IsKeyDown(key); });
        // This touches the keyboard alone; a bound button or the pad gives the first command at
        // once, even on the title.
        if (reported == Key::LeftShift) keyDown = TakeFirstCommand(keyDown);
        const bool bound = GameConfig::DesktopMode && keyBindings.IsHeld(keyCode);
        heldKeyCount += keyDown + bound;

        const bool down = keyDown || bound || IsPadDownFor(reported);
        if (down == groupsDown[i]) continue;
        groupsDown[i] = down;
        // Presses made within this pair are marked as polled, including one that `RequestBack`
        // injects. Left open, it would mark the program's own too.
        device.keys.BeginInjecting();
        if (down)
            device.keys.OnKeyDown(keyCode, &device.keys.FindFocusedKeyHistory());
        else
            device.keys.OnKeyUp(keyCode, &device.keys.FindFocusedKeyHistory());
        device.keys.EndInjecting();
    }
}

/// Whether it counts as down.
bool KeyGroups::TakeFirstCommand(bool isKeyDown) {
    const bool isOnTitle = IsOnTitle();
    // On the title the command comes on release: held, held, let go gives false, false, true, and
    // the next frame false again. Elsewhere the key counts as it is.
    const bool wasHeld = std::exchange(holdsFirstCommand, isOnTitle && isKeyDown);
    return isOnTitle ? wasHeld && !isKeyDown : isKeyDown;
}

/// Shift also helps to type signs, such as +. So it counts when it is let go, and only if nothing was pressed
/// with it.
bool KeyGroups::TakeLoneShift(Key shift) {
    // After a lone Shift is let go this is true once; the reset makes the next call false, so the
    // group goes down for one frame and up again.
    if (!KeyPoll::IsHeld(shift)) {
        if (loneShift != shift) return false;
        loneShift.reset();
        return true;
    }
    if (KeyPoll::WentDown(shift)) loneShift = shift;
    // Another key beside it spoils this press of Shift, even if that key is let go first; only a
    // new press starts over.
    if (KeyPoll::GetInput().IsAnythingHeldBeside(shift)) loneShift.reset();
    return false;
}

bool KeyGroups::IsKeyDown(Key key) {
    // With a dialog open, W, A, S, D and Space are cut off from their groups, while the arrows and
    // Return still count.
    if (HostDialog::GetOpenMode() != HostDialog::Closed && !IsArrow(key) && key != Key::Return) return false;
    if (device.cursor.SteersCursor() && MovesCursor(key)) return false;

    const bool isShift = key == Key::LeftShift || key == Key::RightShift;
    // On the title Shift counts as held instead, because `TakeFirstCommand` waits for the left
    // one's release itself; waiting in both would bring the command a frame late.
    if (isShift && !IsOnTitle()) return TakeLoneShift(key);
    if (KeyPoll::IsHeld(PlaceOnKeyboard(key))) return !IsControlUnused(key) && !IsShiftWithControl(key);
    if (device.mouse.IsWheelZooming()) return false;
    // Return also stands for the middle button, and an arrow for the wheel. The letters that share
    // the arrows' groups stop here, so the wheel is asked once for each direction.
    if (key == Key::Return) return IsMiddleButtonDown();
    if (!IsArrow(key) || !IsWheelTurnedFor(key)) return false;
    KeyHistory::plainRepeat = true;
    return true;
}

bool KeyGroups::IsWheelTurnedFor(Key arrow) {
    const float wheel = device.mouse.GetWheelAxis();
    if (wheel == 0) return false;

    const bool forced = IsShiftWithControl(Key::LeftShift) || IsShiftWithControl(Key::RightShift);
    // A wheel of 1 gives Up while `verticalQueries` is above 0, else Left; -1 gives Down or Right.
    // Once turned sideways it stays so until `UpdateWheelDirection` resets it, whereas Shift with
    // Control turns it only while both are held.
    if (verticalQueries > 0 && !forced && !wheelTurnsSideways)
        return arrow == (wheel > 0 ? Key::Up : Key::Down);
    if (arrow != (wheel > 0 ? Key::Left : Key::Right)) return false;
    if (!forced) {
        wheelTurnsSideways = true;
        const ScreenStack* stack = ScreenStack::GetInstance();
        if (stack) screenOfWheel = stack->GetTop();
    }
    return true;
}

void KeyGroups::UpdateWheelDirection() {
    if (!wheelTurnsSideways) return;
    const ScreenStack* stack = ScreenStack::GetInstance();
    // A screen that has ended gives null here, so it does not count as the same as a screen now on
    // top.
    const bool isSameScreen = !stack || screenOfWheel.lock() == stack->GetTop();
    wheelTurnsSideways = isSameScreen && !device.HasPointerActivity();
}

bool KeyGroups::IsPadDownFor(Key key) {
    PadButtons& pad = device.pad;
    constexpr float Pushed = 0.5f;
    if (key == Letter('m')) return pad.PadButtonClicked(PadButton::X);
    // These buttons work even while the cursor is being steered; the ones in the second switch do
    // not.
    switch (key) {
        case Key::Backspace:
            return pad.PadButtonClicked(pad.GetCancelPadButton());
        case Key::LeftShift:
            return pad.PadButtonClicked(PadButton::LeftBumper);
        case Key::RightShift:
            return pad.PadButtonClicked(PadButton::RightBumper);
        case Key::F11:
            return pad.ReadPadButton(PadButton::LeftTrigger);
        case Key::F12:
            return pad.ReadPadButton(PadButton::RightTrigger);
        default:
            break;
    }

    if (device.cursor.SteersCursor()) return false;  // the rest moves it
    switch (key) {
        case Key::KeypadEnter:
            return pad.PadButtonClicked(pad.GetConfirmPadButton()) || pad.PadButtonClicked(PadButton::Y);
        case Key::Up:
            // The stick must go beyond 0.5: -0.6 is Up, -0.5 is not. Pushed aslant, it can hold
            // two arrows at once.
            return pad.PadAxis(StickAxis::LeftY) < -Pushed || pad.ReadPadButton(PadButton::Up);
        case Key::Down:
            return pad.PadAxis(StickAxis::LeftY) > Pushed || pad.ReadPadButton(PadButton::Down);
        case Key::Right:
            return pad.PadAxis(StickAxis::LeftX) > Pushed || pad.ReadPadButton(PadButton::Right);
        case Key::Left:
            return pad.PadAxis(StickAxis::LeftX) < -Pushed || pad.ReadPadButton(PadButton::Left);
        default:
            return false;
    }
}

}  // namespace vorel
