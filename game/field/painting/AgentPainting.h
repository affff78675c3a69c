#pragma once

namespace game {

class MapPainter;

void DrawLiftCars(MapPainter& painter);
/// With the signs over them.
void DrawPassengers(MapPainter& painter);

}  // namespace game
