#include "game/field/hud/HudLayout.h"

#include "game/screens/views/MainView.h"

namespace game {

float GetRightEdge() {
    const MainView& view = MainView::GetInstance();
    return static_cast<float>(view.GetWidth()) * 100 / view.GetScale();
}

}  // namespace game
