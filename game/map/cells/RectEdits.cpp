/*
 * Edits rectangles of one floor cell by cell. Base, rotation and marks are changed in place, and
 * objects stay where they are. FillRect and CopyRect go through PlaceTile instead, which removes
 * the object on a cell and has the map place the new definition. Marks are chosen by the ground
 * alone, while sparing and protecting look at both the ground and what stands on it.
 */
#include "game/map/cells/RectEdits.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Random.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {

using vorel::GridDirection;

namespace {

// Variants of a platform's tile
constexpr int PlainPlatform = 0, EdgeAfter = 1, EdgeBefore = 2;

// An empty list stands for any tile, which ClearMarksInRect relies on. Otherwise the ground is
// compared, so an object on a platform doesn't hide the platform.
bool LiesOn(const MapCell& cell, TileIds tiles) {
    return tiles.size() == 0 || Contains(tiles, cell.GetTileIdEx(Occupant::Excluded));
}

// One match is enough, by id or by kind, on the ground or on top of it. An object over a spared
// tile is therefore left standing too.
bool IsSpared(const MapCell& cell, const Fill& fill) {
    return std::ranges::any_of(std::array{Occupant::Excluded, Occupant::Included}, [&](Occupant occupantIs) {
        return cell.GetTileIdEx(occupantIs) == fill.sparedId || cell.GetKindEx(occupantIs) == fill.sparedKind;
    });
}

// Draws against the period of the tile's own animation; FillRect uses the number as the rotation.
int PickVariant(GameContext& context, int definitionId) {
    const int animation = context.tables.objects[definitionId].animationIndex;
    return context.random.RandomInt(context.sheets.GetAnimation(Sheet::Objects, animation).GetPeriod());
}

}  // namespace

void SetBaseInRect(GridMap& map, int floor, const GridRect& rect, int definitionId, int rotation) {
    for (MapCell* cell : map.CellsInRect(floor, rect)) cell->SetBase(definitionId, rotation);
}

// Where an object stands, it is the object that turns, and the base beneath keeps its rotation.
void SetRotationInRect(GridMap& map, int floor, const GridRect& rect, int rotation) {
    for (MapCell* cell : map.CellsInRect(floor, rect)) cell->SetRotation(rotation);
}

// For a platform at y 4 with a height of 3, Up gives 2 in row 4 and Down gives 1 in row 6; the
// other rows get 0.
int PlatformRotation(const GridRect& platform, int y, int side) {
    if (side == GridDirection::Up && y == platform.y) return EdgeBefore;
    if (side == GridDirection::Down && y == platform.ToInclusive().y) return EdgeAfter;
    return PlainPlatform;
}

void PaintStrip(GridMap& map, int floor, const GridRect& rect, int side, int definitionId) {
    for (MapCell* cell : map.CellsInRect(floor, rect))
        cell->SetBase(definitionId, PlatformRotation(rect, cell->GetY(), side));
}

void SetMarksForTiles(GridMap& map, int floor, const GridRect& rect, CellMark mark, TileIds tiles) {
    for (MapCell* cell : map.CellsInRect(floor, rect)) {
        if (LiesOn(*cell, tiles)) cell->SetMark(mark);
    }
}

void ClearMarksForTiles(GridMap& map, int floor, const GridRect& rect, CellMark mark, TileIds tiles) {
    for (MapCell* cell : map.CellsInRect(floor, rect)) {
        if (LiesOn(*cell, tiles)) cell->ClearMark(mark);
    }
}

void ClearMarksInRect(GridMap& map, int floor, const GridRect& rect, CellMark mark) {
    ClearMarksForTiles(map, floor, rect, mark, {});
}

void FillRect(GridMap& map, int floor, const GridRect& rect, const Fill& fill) {
    for (const MapCell* cell : map.CellsInRect(floor, rect)) {
        // Steps count from the rectangle's corner, not the map's: x 5 with a step of 3 fills
        // columns 5, 8, 11. Neither step may be 0, as it is a divisor.
        const bool isOnStep =
            (cell->GetX() - rect.x) % fill.stepX == 0 && (cell->GetY() - rect.y) % fill.stepY == 0;
        if (!isOnStep || IsSpared(*cell, fill)) continue;
        // Without a fixed rotation the variant is drawn anew for each cell, so neighbours can
        // differ.
        const int rotation = fill.rotation ? *fill.rotation : PickVariant(map.context, fill.definitionId);
        PlaceTile(map, cell->GetPosition(), fill.definitionId, rotation);
    }
}

void FillRectDense(GridMap& map, int floor, const GridRect& rect, int definitionId, int rotation) {
    FillRect(map, floor, rect, {.definitionId = definitionId, .rotation = rotation});
}

// A position off the map is ignored. The old object goes before the new definition is placed, not
// after.
void PlaceTile(GridMap& map, CellPosition at, int definitionId, int rotation) {
    MapCell* const cell = map.GetCell(at);
    if (!cell) return;
    map.RemoveObjectAt(cell);
    map.PlaceDefinition(definitionId, at, rotation);
}

void CopyRect(GridMap& map, int floor, const GridRect& from, const GridRect& to, Occupant occupantIs,
              std::initializer_list<ObjectKind> protectedKinds) {
    // The smaller side wins: copying 6 by 4 into 5 by 8 covers 5 by 4 cells.
    const GridRect targets{to.x, to.y, std::min(from.width, to.width), std::min(from.height, to.height)};
    for (const MapCell* target : map.CellsInRect(floor, targets)) {
        // The same offset leads from each target to its source: copying from x 2 to x 10, target
        // column 12 takes column 4. A target whose source is off the map stays as it is.
        const MapCell* const source = map.GetCellAtOffset(*target, from.x - to.x, from.y - to.y);
        const bool isProtected = std::ranges::any_of(protectedKinds, [&](ObjectKind kind) {
            return target->GetKindEx(Occupant::Excluded) == kind || target->GetKind() == kind;
        });
        if (source && !isProtected)
            PlaceTile(map,
                      target->GetPosition(),
                      source->GetTileIdEx(occupantIs),
                      source->GetRotationEx(occupantIs));
    }
}

void ClearCellOverrides(GridMap& map, int floor) {
    for (MapCell* cell : map.GetFloorCells(floor)) {
        // Slots can still be empty in a layout that has just been read.
        if (cell) cell->ClearOverride();
    }
}

}  // namespace game
