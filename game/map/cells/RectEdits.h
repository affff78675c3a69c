#pragma once

#include <initializer_list>
#include <optional>

#include "game/map/GridMap.h"

// Changes to many cells of one floor. What of a rectangle lies outside the floor is left out.

namespace game {

/// The rotation of tracks, crossings and verges.
constexpr int AlongTrack = 1;

using TileIds = std::initializer_list<int>;

void SetBaseInRect(GridMap& map, int floor, const GridRect& rect, int definitionId, int rotation);
void SetRotationInRect(GridMap& map, int floor, const GridRect& rect, int rotation);
/// Lays a platform's tiles, with an edge along the side of its track.
void PaintStrip(GridMap& map, int floor, const GridRect& rect, int side, int definitionId);
int PlatformRotation(const GridRect& platform, int y, int side);

/// Where the ground is one of `tiles`; without any, everywhere.
void SetMarksForTiles(GridMap& map, int floor, const GridRect& rect, CellMark mark, TileIds tiles);
void ClearMarksForTiles(GridMap& map, int floor, const GridRect& rect, CellMark mark, TileIds tiles);
void ClearMarksInRect(GridMap& map, int floor, const GridRect& rect, CellMark mark);

/// What `FillRect` lays, and where.
struct Fill {
    int definitionId = 0;
    std::optional<int> rotation = 0;  // nothing: any variant, for each cell anew
    int stepX = 1, stepY = 1;
    std::optional<int> sparedId = {};  // of ground or occupant
    std::optional<ObjectKind> sparedKind = {};
};

void FillRect(GridMap& map, int floor, const GridRect& rect, const Fill& fill);
void FillRectDense(GridMap& map, int floor, const GridRect& rect, int definitionId, int rotation);
/// Clears the cell, if there is one, and lays the tile.
void PlaceTile(GridMap& map, CellPosition at, int definitionId, int rotation);
void CopyRect(GridMap& map, int floor, const GridRect& from, const GridRect& to, Occupant occupantIs,
              std::initializer_list<ObjectKind> protectedKinds = {});

void ClearCellOverrides(GridMap& map, int floor);

}  // namespace game
