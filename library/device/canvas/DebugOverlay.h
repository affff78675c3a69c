#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"

namespace vorel {

class Graphics2D;

/// Drawing for developers; the last two only while `GameConfig::DevelopmentMode` is on.
class DebugOverlay {
public:
    /// A line of text on a box, which lies left of x with `Anchor::Right`, else right of it.
    static void DrawTextBox(Graphics2D& g, const Text& text, int32_t x, int32_t y, int32_t height,
                            ColorArgb textColor, ColorArgb boxColor, int32_t anchor);
    static void DrawDebugScreenInfo(Graphics2D& g);
    static void DrawDebugScreenList(Graphics2D& g);  // the open screens with their first two labels
};

}  // namespace vorel
