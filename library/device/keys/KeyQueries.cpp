#include "engine/Clock.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/KeyPoll.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunningProgram.h"

namespace vorel {
namespace {

/// On the desktop the triggers of the pad press the keys of two commands, which also F11 and F12 do.
uint32_t WithTriggersAsKeys(uint32_t keys) {
    if (!GameConfig::DesktopMode) return keys;
    if (keys == 0x1040) return VirtualKey::Soft3;
    if (keys == 0x1080) return VirtualKey::Soft4;
    return keys;
}

}  // namespace

bool DeviceCanvas::IsAnswering(uint32_t keys) {
    if (keys == VirtualKey::Up || keys == VirtualKey::Down) ++verticalQueries;
    return !IsInputLocked();
}

bool DeviceCanvas::KeyPressed(uint32_t keys) {
    if (!IsAnswering(keys)) return false;
    keys = WithTriggersAsKeys(keys);
    const int32_t button = PadIndexForKey(keys);
    return button >= 0 ? PadButtonClicked(button) : GetKeyHistory().KeyPressed(keys);
}

bool DeviceCanvas::KeyPressedPeek(uint32_t keys) {
    return IsAnswering(keys) && GetKeyHistory().KeyPressedPeek(keys);
}

bool DeviceCanvas::KeyHeld(uint32_t keys) {
    if (!IsAnswering(keys)) return false;
    keys = WithTriggersAsKeys(keys);
    const int32_t button = PadIndexForKey(keys);
    return button >= 0 ? PadButtonHeld(button) : GetKeyHistory().KeyHeld(keys);
}

bool DeviceCanvas::KeyRepeated(uint32_t keys, int32_t delay) {
    if (!IsAnswering(keys)) return false;
    keys = WithTriggersAsKeys(keys);
    const int32_t button = PadIndexForKey(keys);
    if (button >= 0) return PadButtonRepeated(button);
    return GetKeyHistory().KeyRepeatedAfter(keys, delay < 0 ? padRepeatDelay : delay);
}

bool DeviceCanvas::KeyDoubleTapped(uint32_t keys, int32_t window) {
    return IsAnswering(keys) && GetKeyHistory().KeyDoubleTapped(keys, window < 0 ? doubleTapWindow : window);
}

void DeviceCanvas::LockInputFor(int64_t milliseconds) {
    lockedUntil = engine::Clock::EpochMilliseconds() + milliseconds;
}

bool DeviceCanvas::IsInputLocked() {
    constexpr int64_t LongestLock = 10'000;  // a later end means that the clock was set back
    lockedWhileKeyHeld = lockedWhileKeyHeld && KeyPoll::IsAnyKeyDown();
    if (lockedWhileKeyHeld) return true;
    if (lockedUntil == 0) return false;

    const int64_t left = lockedUntil - engine::Clock::EpochMilliseconds();
    if (left > 0 && left <= LongestLock) return true;
    lockedUntil = 0;
    return false;
}

bool DeviceCanvas::IsInputLockedForFrame() {
    if (lockedWhilePadHeld) {
        if (KeyPoll::IsPadButtonDown()) return true;
        lockedWhilePadHeld = false;
        padReleaseFrame = RunningProgram::GetFrameCount();
    }
    return RunningProgram::GetFrameCount() - padReleaseFrame <= 1;
}

}  // namespace vorel
