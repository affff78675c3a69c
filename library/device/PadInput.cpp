/*
 * Turns the state of the pad into actions that know whether they are held and whether they were
 * just pressed. Update copies buttons, triggers and sticks; readers then take the presses from the
 * actions.
 */
#include "library/device/PadInput.h"

#include <utility>

#include "library/device/Win32KeyPoll.h"
#include "library/graphics/AnchoredImageDrawing.h"
#include "library/presentation/KeyframeSpriteAnimation.h"

namespace vorel {

// Clears the press while returning it, so a second call gets false until the next press.
bool ControllerAction::TakePressed() {
    return std::exchange(pressed, false);
}

void ControllerAction::SetHeld(bool newHeld) {
    // Needs the old value of held, so it must come first. Held states of false, true, true give a
    // press only at the second; a press not taken by the next call is lost.
    pressed = newHeld && !held;
    held = newHeld;
}

bool PadInput::IsControllerConnected() {
    return Win32KeyPoll::GetInput().GetPad().connected;
}

// Null if the pattern's track has no part at time 0.
Ref<ImageTexture> PadInput::GetPadIconImage() {
    constexpr int32_t PadPattern = 27;
    const Ref<KeyframeSpriteAnimation>& pattern = AnchoredImageDrawing::GetPattern(PadPattern);
    const auto part = pattern->SampleTrack(0, AnimationTrack(0));
    return part ? pattern->GetPackImage(part->kind) : nullptr;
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
    constexpr float TriggerPressed = 0.5f;

    const engine::Pad& pad = Win32KeyPoll::GetInput().GetPad();
    for (const auto& [action, button] : Buttons)
        actions[action].SetHeld(pad.held[static_cast<size_t>(button)]);
    // The triggers are analogue and count as held only above half way; exactly 0.5 is not enough.
    actions[LeftTrigger].SetHeld(pad.leftTrigger > TriggerPressed);
    actions[RightTrigger].SetHeld(pad.rightTrigger > TriggerPressed);

    actions[LeftStick].x = pad.leftStick.x * LeftReach;
    actions[LeftStick].y = pad.leftStick.y * LeftReach;
    actions[RightStick].x = pad.rightStick.x * RightReach;
    actions[RightStick].y = pad.rightStick.y * RightReach;
}

}  // namespace vorel
