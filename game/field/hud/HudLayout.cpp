#include "game/field/hud/HudLayout.h"

#include "game/screens/views/MainView.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

float GetRightEdge(const vorel::Graphics2D& g) {
    return static_cast<float>(MainView::GetInstance().GetWidth()) * 100 / g.GetZoom();
}

}  // namespace game
