#pragma once

#include <cstdint>
#include <optional>

#include "library/foundation/maths/Vectors.h"

namespace vorel {

class DeviceCanvas;
class Graphics2D;

/// A pointer that the pad moves over the screen, and the arrow keys do too.
class PadCursor {
public:
    explicit PadCursor(DeviceCanvas& device) : device(device) {}

    bool IsCursorPointer() const { return cursorShown; }
    void CycleCursorMode();  // shows or hides it
    void SetCursorPosition(float x, float y);
    void ClickCursorAt(float x, float y);  // only shows a click

    // For the device
    /// Whether pad and keys move it; the host's dialog takes them for itself.
    bool SteersCursor() const;
    void UpdateCursor();
    void DrawCursor(Graphics2D& g) const;

    // Nothing asks for these now

    std::optional<FloatVector2> GetCursorPosition() const;
    void ResetCursorState();  // in the corner, and not pressed

private:
    bool MoveCursor();
    bool PressCursor();

    static constexpr int32_t ClickFrames = 12;

    DeviceCanvas& device;
    bool cursorShown = false;
    FloatVector2 cursor;
    std::optional<FloatVector2> cursorPress;  // where it last was while its button is down
    int32_t padSteps = 0;                     // that the directional pad has moved it in a row
    int32_t idleFrames = 0;                   // up to 101
    int32_t clickPulse = 0;                   // frames left of the ring around a click
};

}  // namespace vorel
