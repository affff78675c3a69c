#include "library/device/keys/KeyPoll.h"

#include <algorithm>
#include <string>

#include "engine/Application.h"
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

bool IsAnyPadButtonDown() {
    const DeviceCanvas* device = DeviceCanvas::GetInstance();
    if (!device) return false;
    for (int32_t button = 0; button < PadButton::LeftStickLeft; ++button)
        if (device->pad.ReadPadButton(button)) return true;
    return false;
}

}  // namespace

void KeyPoll::Poll() {
    const engine::Input& input = GetInput();
    ++pollCount;
    anyKeyDown = input.IsAnythingHeld();
    sampledKeyDown = input.IsAnyKeyHeld();
    padButtonDown = IsAnyPadButtonDown();

    const bool control = IsHeld(Key::LeftControl) || IsHeld(Key::RightControl);
    wheel = input.GetWheel() * (control ? 0.3f : 0.2f);
    if (plainWheelPolls > 0) --plainWheelPolls;
    if (wheel != 0 && !control) plainWheelPolls = 2;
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
