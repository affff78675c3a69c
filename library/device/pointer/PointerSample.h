#pragma once

#include <cstdint>
#include <vector>

namespace vorel {

/// One finger, or the mouse, in a pointer sample.
struct PointerTouch {
    int32_t id = 0;
    float x = 0, y = 0;    // pixels of the screen
    float dx = 0, dy = 0;  // moved since the touch last changed
    float seconds = 0;     // since the touch last changed; 0: the speed is unknown
};

/// One change of the pointer, as the device hands it to every view. The pointer is where the first touch is.
struct PointerSample {
    // What changed. The last two also carry the bits of the fingers.
    static constexpr int32_t None = -1, Press = 0, Release = 1, Drag = 2, Cancel = 3, TouchesAdded = 5,
                             TouchesRemoved = 6;
    static constexpr int32_t FingerBit(int32_t finger) { return 256 << (finger & 31); }

    int32_t kind = None;
    std::vector<PointerTouch> touches;
    bool mouse = false;          // the mouse or the pad's cursor, not a finger
    bool byRightButton = false;  // of the mouse, where that works as the left one

    bool IsEmpty() const { return kind == None; }
    bool IsDown() const { return kind == Press || kind == Drag; }
    bool LiftsTouches() const { return kind == Release || kind == Cancel || (kind & 0xFF) == TouchesRemoved; }
};

/// A sample as one view keeps it.
struct PointerState : PointerSample {
    float x = 0, y = 0;  // of the pointer, pixels of the screen
};

}  // namespace vorel
