/*
 * Answers the screens' questions about keys, from the pad or from the key history that is current.
 * Each question first passes `IsAnswering`, which refuses while input is locked. Those for
 * presses, holds and repeats then turn trigger codes into command keys on the desktop, and go to
 * the pad if the code still names one of its buttons.
 */
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/GameConfig.h"

namespace vorel {
namespace {

constexpr uint32_t LeftTrigger = VirtualKey::PadButton | 0x40, RightTrigger = VirtualKey::PadButton | 0x80;

/// On the desktop the triggers of the pad press the keys of two commands, which also F11 and F12 do.
uint32_t WithTriggersAsKeys(uint32_t keys) {
    if (!GameConfig::DesktopMode) return keys;
    if (keys == LeftTrigger) return VirtualKey::Soft3;
    if (keys == RightTrigger) return VirtualKey::Soft4;
    return keys;
}

}  // namespace

bool DeviceKeys::IsAnswering(uint32_t keys) {
    // Noted even while input is locked, as it decides what the wheel stands for. Up and Down
    // joined in one question don't count.
    if (keys == VirtualKey::Up || keys == VirtualKey::Down) device.keyGroups.NoteVerticalQuery();
    return !device.inputLock.IsInputLocked();
}

bool DeviceKeys::KeyPressed(uint32_t keys) {
    if (!IsAnswering(keys)) return false;
    keys = WithTriggersAsKeys(keys);
    const int32_t button = PadButtons::PadIndexForKey(keys);
    return button >= 0 ? device.pad.PadButtonClicked(button) : GetKeyHistory().KeyPressed(keys);
}

bool DeviceKeys::KeyPressedPeek(uint32_t keys) {
    return IsAnswering(keys) && GetKeyHistory().KeyPressedPeek(keys);
}

bool DeviceKeys::KeyHeld(uint32_t keys) {
    if (!IsAnswering(keys)) return false;
    keys = WithTriggersAsKeys(keys);
    const int32_t button = PadButtons::PadIndexForKey(keys);
    return button >= 0 ? device.pad.PadButtonHeld(button) : GetKeyHistory().KeyHeld(keys);
}

bool DeviceKeys::KeyRepeated(uint32_t keys, int32_t delay) {
    if (!IsAnswering(keys)) return false;
    keys = WithTriggersAsKeys(keys);
    const int32_t button = PadButtons::PadIndexForKey(keys);
    if (button >= 0) return device.pad.PadButtonRepeated(button);
    // A negative delay means the pad's own, so that keys and buttons repeat alike.
    return GetKeyHistory().KeyRepeatedAfter(keys, delay < 0 ? device.pad.GetPadRepeatDelay() : delay);
}

bool DeviceKeys::KeyDoubleTapped(uint32_t keys, int32_t window) {
    return IsAnswering(keys) && GetKeyHistory().KeyDoubleTapped(keys, window < 0 ? doubleTapWindow : window);
}

}  // namespace vorel
