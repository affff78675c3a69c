#pragma once

#include <cstdint>

namespace vorel {

/// Times in which no key, button or click counts.
class InputLock {
public:
    bool IsInputLocked();
    bool IsInputLockedForFrame();  // the pad alone
    void LockInputFor(int64_t milliseconds);
    void LockUntilKeysReleased() { lockedWhileKeyHeld = true; }
    void LockUntilPadReleased() { lockedWhilePadHeld = true; }

private:
    int64_t lockedUntil = 0;  // milliseconds; 0: not locked
    bool lockedWhileKeyHeld = false, lockedWhilePadHeld = false;
    int32_t padReleaseFrame = -2;  // of the host, when the lock of the pad ended
};

}  // namespace vorel
