#pragma once

#include "library/graphics/drawing/Graphics2D.h"

namespace game {

/// For outlined text: the outline would swallow the thin strokes of the normal face.
inline vorel::DrawingGuard PushBoldFace(vorel::Graphics2D& g) {
    vorel::TextStyle style = g.GetTextStyle();
    style.SetFontStyle(vorel::TextStyle::Weight::Bold);
    return g.PushTextStyle(style);
}

}  // namespace game
