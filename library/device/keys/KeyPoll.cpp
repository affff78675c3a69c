/*
 * Takes one snapshot of keyboard, wheel and pad in each poll and answers questions about single
 * keys straight from the engine's input. `Poll` keeps the summary flags and the wheel value until
 * the next poll. Wheel turns by whole notches are scaled directly, while fractions are gathered
 * over several polls until they make a step.
 */
#include "library/device/keys/KeyPoll.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "engine/program/Application.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

using engine::Key;

Key FindKey(int32_t keyCode) {
    if (keyCode < 0 || keyCode >= static_cast<int32_t>(Key::Count))
        throw IndexError("keyboard: no key " + std::to_string(keyCode));
    return static_cast<Key>(keyCode);
}

// Asks the buttons below the stick directions, so a pushed stick doesn't count.
bool IsAnyPadButtonDown() {
    const DeviceCanvas* device = DeviceCanvas::GetInstance();
    if (!device) return false;
    for (int32_t button = 0; button < PadButton::LeftStickLeft; ++button)
        if (device->pad.ReadPadButton(button)) return true;
    return false;
}

/// Touch pads turn the wheel by parts of a notch, in almost every frame. These add up to steps, the first of
/// which comes sooner.
float AddSmallTurn(float notches, int32_t poll) {
    constexpr float FirstStep = 15.0f / 120, NextStep = 25.0f / 120;
    constexpr int32_t PollsAtRest = 5;
    static float rest = 0;  // that has made no step yet
    static float length = FirstStep;
    static int32_t lastPoll = 0;
    // Five polls or more since the last fraction start a new turn, so an old remainder can't add
    // to it.
    if (poll - std::exchange(lastPoll, poll) >= PollsAtRest) {
        rest = 0;
        length = FirstStep;
    }

    rest += notches;
    // With 0.1 notches in each poll, the second makes 0.2, which is one step of 0.125 and leaves
    // 0.075. The next step then needs 25/120. Truncation treats both directions alike.
    const float steps = std::trunc(rest / length);
    if (steps == 0) return 0;
    rest -= steps * length;
    length = NextStep;
    return steps * 0.2f;
}

}  // namespace

void KeyPoll::Poll() {
    const engine::Input& input = GetInput();
    ++pollCount;
    anyKeyDown = input.IsAnythingHeld();
    sampledKeyDown = input.IsAnyKeyHeld();
    padButtonDown = IsAnyPadButtonDown();

    const bool control = IsHeld(Key::LeftControl) || IsHeld(Key::RightControl);
    const float notches = input.GetWheel();
    const bool isWhole = notches == std::trunc(notches);
    wheel = isWhole ? notches * (control ? 0.3f : 0.2f) : AddSmallTurn(notches, pollCount);
    // Counted down before it is set, so that 2 lasts for this poll and the next.
    if (plainWheelPolls > 0) --plainWheelPolls;
    if (notches != 0 && !control) plainWheelPolls = 2;
}

bool KeyPoll::IsHeld(int32_t keyCode) {
    const Key key = FindKey(keyCode);
    return GetInput().IsHeld(key) || GetInput().WentDown(key);
}
bool KeyPoll::WentDown(int32_t keyCode) {
    return GetInput().WentDown(FindKey(keyCode));
}
bool KeyPoll::WentUp(int32_t keyCode) {
    return GetInput().WentUp(FindKey(keyCode));
}

const engine::Input& KeyPoll::GetInput() {
    static const engine::Input none;
    const engine::Application* application = engine::Application::Get();
    return application ? application->GetInput() : none;
}

}  // namespace vorel
