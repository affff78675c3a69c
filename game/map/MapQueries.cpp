/*
 * Answers questions about a map without changing it: which floor is the ground, which tiles a
 * floor uses, how far its areas are laid, and which cells lie in a place or pass a test. Floor
 * indexes count from the lowest basement, so most of the numbering goes through the stage's
 * `basementCount`. Lookups of cells end in `GetCell`, which answers null outside the floors, and
 * the searches build on `CellsInRect`, or on the floors' own cells when they cover the whole map.
 */
#include <algorithm>
#include <string>

#include "game/context/GameContext.h"
#include "game/context/saving/StoredArrays.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/station/StageDefinition.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "library/foundation/maths/GridDirection.h"

namespace game {

using vorel::GridDirection;

namespace {

constexpr int MaxBasements = 2;

}  // namespace

// Only for a map that belongs to a stage: with `NoStage` the index would be -1.
StageDefinition& GridMap::GetStageDefinition() const {
    return context.tables.stages[stageIndex];
}

int GridMap::GroundFloorIndex() const {
    return GetStageDefinition().basementCount;
}

// Basements, the ground floor and the floors above it: 2 basements and a highest floor of 5 make 2
// + 5 + 1 = 8.
int GridMap::StageFloorSpan() const {
    return GroundFloorIndex() + GetStageDefinition().highestFloorNumber + 1;
}

// Gives the ground floor 2 in every stage. With one basement the ground has index 1, so 1 - 1 + 2
// = 2, and the basement gets 1. More than two basements would give negative numbers.
int GridMap::FloorIndexPlusMargin(int floor) const {
    return floor - GroundFloorIndex() + MaxBasements;
}

int GridMap::FloorTileId(int floor) const {
    return IsBasementIndex(floor) ? ObjectId::BasementPlatform : ObjectId::Platform;
}

int GridMap::TrackTileId(int floor) const {
    return IsBasementIndex(floor) ? ObjectId::BasementTrack : ObjectId::Track;
}

int GridMap::StripDefinitionId(int floor) const {
    return IsBasementIndex(floor) ? ObjectId::BasementVerge : ObjectId::Verge;
}

// Areas are laid in the order of their keys, so one number per floor is enough: a value of 3 means
// that keys 0 and 1 are laid and key 2 is for sale. A missing floor throws.
bool GridMap::IsAreaLaid(int areaKey, int floor) const {
    return GetFloor(floor).GetFloorValue() - 2 >= areaKey;
}

bool GridMap::IsAreaLaidOrForSale(int areaKey, int floor) const {
    return GetFloor(floor).GetFloorValue() - 1 >= areaKey;
}

bool GridMap::IsCellLaid(const MapCell& cell) const {
    return IsAreaLaid(cell.GetMarker(), cell.GetFloor());
}

MapCell& GridMap::RequireCell(CellPosition at) const {
    if (MapCell* const cell = GetCell(at)) return *cell;
    throw vorel::IndexError("map: floor " + std::to_string(at.floor) + " has no cell " +
                            std::to_string(at.x) + ", " + std::to_string(at.y));
}

MapCell* GridMap::GetNeighbourCell(const MapCell& cell, int direction) const {
    const GridDirection::Offset step =
        GridDirection::NeighbourOffsets[CheckRange(direction, 0, GridDirection::Count - 1, "a direction")];
    return GetCellAtOffset(cell, step.x, step.y);
}

const ObjectDefinition* GridMap::GetPartDefinitionAt(int floor, int x, int y) const {
    const MapCell* const cell = GetCell(floor, x, y);
    if (!cell) return nullptr;
    return cell->GetPartDefinition() ? cell->GetPartDefinition()
                                     : &cell->CellDefinitionEx(Occupant::Excluded);
}

bool GridMap::IsInsideFloorArray(int floor, int x, int y) const {
    return HasFloor(floor) && GetFloor(floor).Contains(x, y);
}

bool GridMap::IsInsideFloorBounds(int floor, int x, int y) const {
    return HasFloor(floor) && GetFloor(floor).GetUsableRect().Contains(x, y);
}

bool GridMap::IsInsideAnyFloorBounds(int x, int y) const {
    return std::ranges::any_of(floors,
                               [&](const MapFloor& floor) { return floor.GetUsableRect().Contains(x, y); });
}

// The rectangle is cut to the floor first. A missing floor has width and height 0, so nothing is
// found there and nothing thrown.
std::vector<MapCell*> GridMap::CellsInRect(int floor, const GridRect& rect) const {
    const int endX = std::min(rect.x + rect.width, GetFloorWidth(floor));
    const int endY = std::min(rect.y + rect.height, GetFloorHeight(floor));
    std::vector<MapCell*> found;
    for (int y = std::max(rect.y, 0); y < endY; ++y) {
        for (int x = std::max(rect.x, 0); x < endX; ++x) {
            if (MapCell* const cell = GetCell(floor, x, y)) found.push_back(cell);
        }
    }
    return found;
}

MapCell* GridMap::FindCellInRect(int floor, const CellTest& test, std::optional<GridRect> rect) const {
    // The fallback is evaluated even when a rectangle is given, so the floor must exist in either
    // case.
    for (MapCell* cell : CellsInRect(floor, rect.value_or(GetFloor(floor).GetRect()))) {
        if (test(*cell)) return cell;
    }
    return nullptr;
}

std::vector<MapCell*> GridMap::CollectCells(const CellTest& test) const {
    std::vector<MapCell*> found;
    for (const MapFloor& floor : floors) {
        for (MapCell* cell : floor.GetCells()) {
            if (cell && test(*cell)) found.push_back(cell);
        }
    }
    return found;
}

std::vector<RatedMapObject*> GridMap::CollectOccupants(std::span<MapCell* const> cells,
                                                       const CellTest& test) {
    std::vector<RatedMapObject*> found;
    for (const MapCell* cell : cells) {
        if (cell && cell->GetOccupant() && test(*cell)) found.push_back(cell->GetOccupant());
    }
    return found;
}

}  // namespace game
