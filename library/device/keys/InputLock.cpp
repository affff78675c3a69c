/*
 * Tells whether input is locked, by a time, by keys still held or, in a question of its own, by a
 * held pad button; the locks end as they are asked about.
 */
#include "library/device/keys/InputLock.h"

#include "engine/program/Clock.h"
#include "library/device/keys/KeyPoll.h"
#include "library/foundation/program/RunningProgram.h"

namespace vorel {

// Replaces the end set before. More than 10,000 milliseconds do not lock at all, as
// `IsInputLocked` drops such an end.
void InputLock::LockInputFor(int64_t milliseconds) {
    lockedUntil = engine::Clock::EpochMilliseconds() + milliseconds;
}

bool InputLock::IsInputLocked() {
    constexpr int64_t LongestLock = 10'000;  // a later end means that the clock was set back
    lockedWhileKeyHeld = lockedWhileKeyHeld && KeyPoll::IsAnyKeyDown();
    if (lockedWhileKeyHeld) return true;
    if (lockedUntil == 0) return false;

    const int64_t left = lockedUntil - engine::Clock::EpochMilliseconds();
    if (left > 0 && left <= LongestLock) return true;
    lockedUntil = 0;
    return false;
}

bool InputLock::IsInputLockedForFrame() {
    if (lockedWhilePadHeld) {
        if (KeyPoll::IsPadButtonDown()) return true;
        lockedWhilePadHeld = false;
        padReleaseFrame = RunningProgram::GetFrameCount();
    }
    // With the release seen in frame 7, frames 7 and 8 stay locked and 9 is free.
    return RunningProgram::GetFrameCount() - padReleaseFrame <= 1;
}

}  // namespace vorel
