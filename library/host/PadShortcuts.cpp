#include "engine/Clock.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/host/AppHost.h"

namespace vorel {
namespace {

constexpr int32_t LeftBumper = 6, LeftTrigger = 8, RightTrigger = 9;
constexpr int64_t TitleHold = 4000, DeveloperHold = 400;  // milliseconds

enum class Shortcut { None, Title, DigitZero, NoClick };

Shortcut FindHeldShortcut(const DeviceCanvas& device, const ScreenStack& stack) {
    if (stack.GetCount() == 0) return Shortcut::None;
    const bool onTitle = stack.GetTop()->IsTitle();
    if (onTitle && (device.ReadPadButton(LeftBumper) || device.ReadPadButton(LeftTrigger)))
        return Shortcut::Title;
    if (!GameConfig::DevelopmentMode) return Shortcut::None;

    // Developers have the triggers that type no key.
    const auto isHeld = [&](int32_t button) {
        return device.GetPadButtonKeyCode(button) == 0 && device.ReadPadButton(button);
    };
    if (stack.GetCount() == 1 && isHeld(LeftTrigger)) return Shortcut::DigitZero;
    return isHeld(RightTrigger) ? Shortcut::NoClick : Shortcut::None;
}

}  // namespace

void AppHost::WatchHeldButtons() {
    const ScreenStack* stack = GetScreenStack();
    const Shortcut held = stack ? FindHeldShortcut(*device, *stack) : Shortcut::None;
    if (held == Shortcut::None || device->IsInputLockedForFrame()) {
        holdStart.reset();
        return;
    }
    const int64_t now = engine::Clock::SteadyMilliseconds();
    if (!holdStart) holdStart = now;
    if (now - *holdStart <= (held == Shortcut::Title ? TitleHold : DeveloperHold)) return;

    device->LockUntilPadReleased();  // it counts once, and letting go is no click
    if (held == Shortcut::Title) OnTitleShortcut();
    if (held == Shortcut::DigitZero) device->InjectKey(VirtualKey::Num0);
}

}  // namespace vorel
