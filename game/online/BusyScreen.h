#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
}

namespace game {

class ScreenBase;

/// What a screen shows in its own place while it waits for the server.
namespace BusyScreen {

inline constexpr vorel::Text Caption = u"Connecting";

/// None to three, one more every four frames.
vorel::Text GetDots(int32_t frames);
/// Around x, however many dots follow it. In the current colour.
void DrawCaption(vorel::Graphics2D& g, const vorel::Text& text, int x, int y, int32_t frames);
/// A panel in the middle of a layout of 240 x 240.
void DrawOverlay(vorel::Graphics2D& g, ScreenBase& screen, int32_t frames);

}  // namespace BusyScreen

}  // namespace game
