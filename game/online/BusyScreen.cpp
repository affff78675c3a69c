/*
 * Draws the waiting caption with its moving dots, either at a place the caller gives or in a panel
 * of its own.
 */
#include "game/online/BusyScreen.h"

#include "game/context/values/Formatting.h"
#include "game/drawing/Palette.h"
#include "game/screens/ScreenBase.h"
#include "library/graphics/drawing/Graphics2D.h"

using vorel::Graphics2D;
using vorel::Text;

namespace game::BusyScreen {

Text GetDots(int32_t frames) {
    // Frames 0 to 3 give no dot and frame 9 gives 9 / 4 % 4 = 2; from frame 16 it begins again.
    return Text(u"...").Substring(0, frames / 4 % 4);
}

void DrawCaption(Graphics2D& g, const Text& text, int x, int y, int32_t frames) {
    // The width is taken without the dots, so the text keeps its start while they come and go.
    g.DrawString(Localize(text) + GetDots(frames), x - g.StringWidth(text) / 2, y);
}

void DrawOverlay(Graphics2D& g, ScreenBase& screen, int32_t frames) {
    const CaptionLayout::Area inner =
        screen.DrawCaptionBox(g, {{212, 102}, u"", {5, 6, 7}, InnerArea::Sunk}).inner;
    g.SetColor(Palette::Ink);
    DrawCaption(g, Caption, (inner.left + inner.right) / 2, (inner.top + inner.bottom) / 2 - 6, frames);
}

}  // namespace game::BusyScreen
