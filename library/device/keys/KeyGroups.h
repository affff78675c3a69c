#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "library/device/keys/KeyBindings.h"
#include "library/foundation/values/Ref.h"

namespace engine {
enum class Key : int16_t;
}

namespace vorel {

class DeviceCanvas;
class LibraryScreen;

/// Which keys the keyboard, the wheel and the pad press: several of them can stand for one.
///
/// The wheel stands for Up and Down when a screen has asked for these since the last update, else for Left
/// and Right, and for these as long as the screen stays on top.
class KeyGroups {
public:
    explicit KeyGroups(DeviceCanvas& device) : device(device) {}

    /// On the title, where it has a second meaning. It counts as pressed when it is let go.
    bool IsFirstCommandHeld() const { return holdsFirstCommand; }

    // For the device
    void UpdateWheelDirection();
    void UpdateKeyGroups();
    void NoteVerticalQuery() { ++verticalQueries; }
    void ForgetQueries() { verticalQueries = 0; }

    // Nothing asks for these now

    bool AnyKeyHeld() const { return heldKeyCount > 0; }

private:
    bool IsKeyDown(engine::Key key);
    bool TakeLoneShift(engine::Key shift);
    bool TakeFirstCommand(bool isKeyDown);
    bool IsWheelTurnedFor(engine::Key arrow);
    bool IsPadDownFor(engine::Key key);

    DeviceCanvas& device;
    KeyBindings keyBindings;
    std::vector<uint8_t> groupsDown;  // one for each group of keys
    int32_t heldKeyCount = 0;
    bool holdsFirstCommand = false;
    std::optional<engine::Key> loneShift;  // held, and nothing else since

    int32_t verticalQueries = 0;
    bool wheelTurnsSideways = false;
    Weak<LibraryScreen> screenOfWheel;
};

}  // namespace vorel
