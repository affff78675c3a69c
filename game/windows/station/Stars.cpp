/*
 * Draws a row of stars from left to right, the first `filled` of them lit and the rest unlit.
 */
#include "game/windows/station/Stars.h"

#include "game/data/ids/InterfacePicture.h"
#include "game/drawing/Sprites.h"

namespace game {

void DrawDotGauge(vorel::Graphics2D& g, int x, int y, int filled, int total, int spacing) {
    for (int star = 0; star < total; ++star)
        DrawInterfacePicture(g, x + star * (11 + spacing), y, InterfacePicture::Star, star < filled ? 0 : 1);
}

}  // namespace game
