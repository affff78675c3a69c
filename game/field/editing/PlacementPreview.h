#pragma once

#include "library/foundation/maths/Vectors.h"

namespace vorel {
class Graphics2D;
}

namespace game {

class MapCell;
class MapPainter;

/// The times of `CursorPicture::CellMarker`.
namespace CellMarker {
enum : int32_t {
    Remove = 0,
    Cursor = 1,
    GainingShop = 2,
    GoodNeighbour = 3,
    BadNeighbour = 4,
    OnLine = 5,
    InReach = 6,
    Loss = 8,
    Fits = 9,
    DoesNotFit = 10,
    Gain = 11,
    GainAndLoss = 12,
    FirstRim = 13,  // one for each side of the cell
};
}  // namespace CellMarker

/// Shows the object that hangs on the cursor: whether it fits on the cell, and what its neighbours would do.
/// `cell` is null beside all floors.
void DrawPlacementPreview(vorel::Graphics2D& g, const MapPainter& painter, const MapCell* cell);

/// "B1", "1F", ..., hanging from the point.
void DrawFloorLabel(vorel::Graphics2D& g, vorel::IntPair point, int floor);

}  // namespace game
