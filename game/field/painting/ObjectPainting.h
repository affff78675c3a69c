#pragma once

#include "game/field/painting/MapPainter.h"

namespace game {

/// Queues tiles, walls and objects, and notes what they cover: it comes before all other painting.
void DrawMapObjects(MapPainter& painter, CellPass pass);

}  // namespace game
