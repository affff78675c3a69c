/*
 * Eases a panel's offset from 15 to 0 while its opacity goes from 0 to 255.
 */
#include "game/windows/SlideIn.h"

#include "game/drawing/Panels.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

int EaseIn(int from, int to, int frames) {
    return vorel::IntCurveMath::EaseValue(from, to, 5, frames, 80);
}

vorel::DrawingGuard SlideInPanel(vorel::Graphics2D& g, vorel::IntPair size, int frames) {
    PlaceRegionBelowBar(g, size, EaseIn(15, 0, frames));
    // The caller holds this guard for as long as it draws the panel.
    return g.PushOpacity(EaseIn(0, 255, frames));
}

}  // namespace game
