#pragma once

#include <array>
#include <filesystem>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/maths/Vectors.h"

namespace vorel {

/// What the mouse does in one update of the device.
struct RecordedFrame {
    float scrollX = 0, scrollY = 0;            // notches
    float mouseX = 0, mouseY = 0, mouseZ = 0;  // pixels of the screen; no mouse here has a z
    // Of the left and the right button
    std::array<bool, 2> buttonHeld = {}, buttonDown = {}, buttonUp = {};
    float wheelAxis = 0;      // as `KeyPoll::GetWheel` counts
    bool resumeFlag = false;  // see `MouseInput::RequestResume`

    FloatVector2 GetPoint() const { return {mouseX, mouseY}; }
    /// A click within one frame counts too.
    bool IsPressed(size_t button) const { return buttonHeld[button] || buttonDown[button]; }
    friend bool operator==(const RecordedFrame&, const RecordedFrame&) = default;
};

/// A run of the program that can be played again: what the mouse did, and the files that it began with.
struct InputRecording {
    struct File {
        std::filesystem::path name;  // below the data folder
        Bytes bytes;
    };

    std::vector<RecordedFrame> frames;
    std::vector<File> files;
    bool isLegacy = false;  // of the first form, which knew one button, no wheel axis and no files

    Bytes Write() const;
    /// Data that ends too early raises an `EndOfStreamError`, all else that can't be a `FormatError`.
    static InputRecording Read(const Bytes& bytes);
};

}  // namespace vorel
