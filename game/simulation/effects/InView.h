#pragma once

#include "library/foundation/maths/Rect.h"

namespace game {

/// Whether a box, in view pixels, lies in the view or touches its edge.
constexpr bool IsInView(const vorel::IntRect& box, vorel::IntPair viewSize) {
    return box.x <= viewSize.x && box.Right() >= 0 && box.y <= viewSize.y && box.Bottom() >= 0;
}

}  // namespace game
