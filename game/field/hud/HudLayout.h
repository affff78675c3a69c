#pragma once

#include "game/drawing/Shapes.h"

namespace vorel {
class Graphics2D;
}

namespace game {

/// Messages, hint, mission and the selection's bar stand in a column in the middle, however wide the view is.
constexpr int HudColumnWidth = 240;

inline int GetHudColumnLeft() {
    return (GetViewSize().x - HudColumnWidth) / 2;
}

/// The clock hangs in the upper right corner.
constexpr int ClockWidth = 128, ClockHeight = 50;
/// Beneath its right half comes what starts a rush.
constexpr int RushWidth = 58, RushFoot = 78;

/// In the units in which it is being drawn, with the fraction that the view's width leaves out: what clings
/// to the edge shows no gap there.
float GetRightEdge(const vorel::Graphics2D& g);

}  // namespace game
