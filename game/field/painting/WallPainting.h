#pragma once

#include <optional>

#include "library/foundation/values/ColorArgb.h"

namespace game {

class MapCell;
class MapPainter;

/// Queues what stands along the edges of a cell: railings, the fences at a platform's ends, and the walls of
/// a booking hall.
void PaintWalls(MapPainter& painter, const MapCell& cell, std::optional<vorel::ColorArgb> tint);

/// Whether a railing stands on that side of a hall or a platform. `neighbour` may be null.
bool NeedsWall(const MapCell& cell, const MapCell* neighbour, int side);

}  // namespace game
