#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"

namespace vorel {

class Graphics2D;
class InputEvents;

/// Measures layouts: a developer holds Shift and draws rectangles over a view, which tell their place and
/// size. The left button draws one or moves a corner, the right one removes it.
class LayoutEditor {
public:
    struct Mouse {
        IntPair place = {};  // in units of the view
        bool leftWentDown = false, leftHeld = false, rightWentDown = false;
    };

    /// While it has, the views get none of it.
    static bool HasMouse();
    /// Takes the mouse from the running program.
    void Update(const InputEvents& view);
    void Update(const Mouse& mouse, IntPair viewSize);
    void Draw(Graphics2D& g, const InputEvents& view) const;

    // Nothing asks for these now

    std::vector<IntRect> GetRectangles() const;

private:
    struct Rectangle {
        IntPair fixed, moved;  // corners that lie opposite each other
        IntRect Bounds() const;
    };
    struct Corner {
        size_t rectangle;
        int32_t number;
    };
    std::optional<Corner> FindNearestCorner(IntPair place) const;
    void DrawLabels(Graphics2D& g, const IntRect& rectangle, float viewHeight) const;

    std::vector<Rectangle> rectangles;
    std::optional<size_t> edited;
    std::optional<IntPair> pointer;  // while Shift is held
};

}  // namespace vorel
