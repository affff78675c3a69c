/*
 * Copies the pad's state into a static table of actions once a frame, where others read it until
 * the next `Update`. Buttons go in as they are, triggers become buttons by a threshold, and sticks
 * are scaled to their reach. The same call ends a timed vibration, so `VibrateFor` depends on
 * `Update` being called.
 */
#include "library/device/pad/PadInput.h"

#include <utility>

#include "engine/program/Clock.h"
#include "library/device/keys/KeyPoll.h"

namespace vorel {

using Kind = ControllerAction::Kind;

// Indexed by `PadInput::Action`, so the order must be that of the enum.
std::array<ControllerAction, PadInput::ActionCount> PadInput::actions = {{
    {"up", Kind::Digital},
    {"down", Kind::Digital},
    {"left", Kind::Digital},
    {"right", Kind::Digital},
    {"left_bumper", Kind::Digital, 4},
    {"right_bumper", Kind::Digital, 5},
    {"left_trigger", Kind::Digital, 9},
    {"right_trigger", Kind::Digital, 11},
    {"menu", Kind::Digital, 6},
    {"view", Kind::Digital, 7},
    {"a", Kind::Digital, 0},
    {"b", Kind::Digital, 1},
    {"x", Kind::Digital, 2},
    {"y", Kind::Digital, 3},
    {"left_stick", Kind::Analog},
    {"right_stick", Kind::Analog},
}};

bool ControllerAction::TakePressed() {
    return std::exchange(pressed, false);
}

// `pressed` is worked out first because it needs the old `held`. It is true for one update of a
// long hold, and a press that nobody took is gone with the next.
void ControllerAction::SetHeld(bool newHeld) {
    pressed = newHeld && !held;
    held = newHeld;
}

void ControllerAction::Clear() {
    held = pressed = false;
    x = y = 0;
}

bool PadInput::IsControllerConnected() {
    return KeyPoll::GetInput().GetPad().connected;
}

void PadInput::Vibrate() {
    constexpr uint16_t Strength = 10'000;
    KeyPoll::GetInput().Rumble(Strength);
    vibrationEnd.reset();
}
void PadInput::VibrateFor(int64_t milliseconds) {
    Vibrate();
    // Set after `Vibrate`, which clears the end of an earlier vibration.
    vibrationEnd = engine::Clock::SteadyMilliseconds() + milliseconds;
}
void PadInput::StopVibration() {
    KeyPoll::GetInput().Rumble(0);
    vibrationEnd.reset();
}

// The actions are static, so their pictures would otherwise live on until the program's static
// objects are destroyed.
void PadInput::Shutdown() {
    StopVibration();
    controllerIcon = {};
    for (ControllerAction& action : actions) {
        action.Clear();
        action.glyph = {};
    }
}

void PadInput::Update() {
    using Button = engine::Pad::Button;
    constexpr std::pair<Action, Button> Buttons[] = {
        {Up, Button::Up},
        {Down, Button::Down},
        {Left, Button::Left},
        {Right, Button::Right},
        {LeftBumper, Button::LeftShoulder},
        {RightBumper, Button::RightShoulder},
        {Menu, Button::Menu},
        {View, Button::View},
        {A, Button::South},
        {B, Button::East},
        {X, Button::West},
        {Y, Button::North},
    };
    // A trigger at exactly half doesn't count yet.
    constexpr float TriggerPressed = 0.5f;

    if (vibrationEnd && engine::Clock::SteadyMilliseconds() >= *vibrationEnd) StopVibration();

    const engine::Pad& pad = KeyPoll::GetInput().GetPad();
    for (const auto& [action, button] : Buttons)
        actions[action].SetHeld(pad.held[static_cast<size_t>(button)]);
    actions[LeftTrigger].SetHeld(pad.leftTrigger > TriggerPressed);
    actions[RightTrigger].SetHeld(pad.rightTrigger > TriggerPressed);

    // A stick at 0.5 gives 110 on the left and 75 on the right.
    actions[LeftStick].SetX(pad.leftStick.x * LeftReach);
    actions[LeftStick].SetY(pad.leftStick.y * LeftReach);
    actions[RightStick].SetX(pad.rightStick.x * RightReach);
    actions[RightStick].SetY(pad.rightStick.y * RightReach);
}

}  // namespace vorel
