/*
 * Watches for pad buttons held down long enough to mean a shortcut. `FindHeldShortcut` names the
 * one held in this frame, and `WatchHeldButtons` times it through `holdStart`, which is cleared as
 * soon as none is held or the input is locked.
 */
#include "engine/program/Clock.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/host/AppHost.h"

namespace vorel {
namespace {

constexpr int64_t TitleHold = 4000, DeveloperHold = 400;  // milliseconds

enum class Shortcut { None, Title, DigitZero, NoClick };

Shortcut FindHeldShortcut(const DeviceCanvas& device, const ScreenStack& stack) {
    if (stack.GetCount() == 0) return Shortcut::None;
    const bool onTitle = stack.GetTop()->IsTitle();
    const bool isTitleHeld = device.pad.ReadPadButton(PadButton::LeftBumper) ||
                             device.pad.ReadPadButton(PadButton::LeftTrigger) ||
                             device.keyGroups.IsFirstCommandHeld();
    if (onTitle && isTitleHeld) return Shortcut::Title;
    if (!GameConfig::DevelopmentMode) return Shortcut::None;

    // Developers have the triggers that type no key.
    const auto isHeld = [&](int32_t button) {
        // A button with a key code already acts as that key, so it can't be a shortcut too.
        return device.pad.GetPadButtonKeyCode(button) == 0 && device.pad.ReadPadButton(button);
    };
    if (stack.GetCount() == 1 && isHeld(PadButton::LeftTrigger)) return Shortcut::DigitZero;
    return isHeld(PadButton::RightTrigger) ? Shortcut::NoClick : Shortcut::None;
}

}  // namespace

void AppHost::WatchHeldButtons() {
    const ScreenStack* stack = GetScreenStack();
    const Shortcut held = stack ? FindHeldShortcut(*device, *stack) : Shortcut::None;
    if (held == Shortcut::None || device->inputLock.IsInputLockedForFrame()) {
        holdStart.reset();
        return;
    }
    const int64_t now = engine::Clock::SteadyMilliseconds();
    if (!holdStart) holdStart = now;
    // Must be held for more than 4000 ms for the title and more than 400 ms for the others.
    if (now - *holdStart <= (held == Shortcut::Title ? TitleHold : DeveloperHold)) return;

    device->inputLock.LockUntilPadReleased();  // it counts once, and letting go is no click
    if (held == Shortcut::Title) {
        // The title shortcut can be held with a command key as well, which the pad's lock alone
        // wouldn't cover.
        device->inputLock.LockUntilKeysReleased();
        OnTitleShortcut();
    }
    // `NoClick` has no action of its own; the lock above is its whole effect.
    if (held == Shortcut::DigitZero) device->keys.InjectKey(VirtualKey::Num0);
}

}  // namespace vorel
