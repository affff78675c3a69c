#pragma once

#include "game/drawing/Shapes.h"

namespace game {

/// Messages, hint, mission and the selection's bar stand in a column in the middle, however wide the view is.
constexpr int HudColumnWidth = 240;

inline int GetHudColumnLeft() {
    return (GetViewSize().x - HudColumnWidth) / 2;
}

}  // namespace game
