#include "game/simulation/PlacementChecks.h"

#include <algorithm>
#include <cstdlib>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/Facing.h"
#include "game/simulation/RatedMapObject.h"
#include "library/foundation/maths/GridDirection.h"

namespace game {
namespace {

using vorel::GridDirection;
using CellRule = bool (*)(const MapCell&);

bool IsBuildable(const MapCell& cell) {
    return cell.HasDefinitionFlag(ObjectFlag::BuildableOn);
}

bool IsLift(const MapCell& cell) {
    return cell.GetKind() == ObjectKind::Lift;
}

bool IsPlatformEdge(const MapCell& cell) {
    return cell.GetKindEx(Occupant::Excluded) == ObjectKind::Platform &&
           cell.GetRotationEx(Occupant::Excluded) != 0;
}

bool HasRoomForLift(const MapCell& cell) {
    return IsBuildable(cell) && !IsPlatformEdge(cell) && !HasFacingLinkNeighbour(cell);
}

/// False when some of the rectangle lies outside the floor.
bool AllCellsMatch(const GridMap& map, int floor, const GridRect& anchored, CellRule rule) {
    for (int row = 0; row < anchored.height; ++row) {
        for (int column = 0; column < anchored.width; ++column) {
            const MapCell* cell = map.GetCell(floor, anchored.x - column, anchored.y - row);
            if (!cell || !rule(*cell)) return false;
        }
    }
    return true;
}

bool SuitsGround(const MapCell& cell, const ObjectDefinition& definition) {
    const bool isOpening = cell.HasDefinitionFlag(ObjectFlag::FloorOpening);
    if (definition.id == ObjectId::FloorOpening)
        return isOpening || cell.GetKindEx(Occupant::Excluded) == ObjectKind::Hall;
    if (definition.kind != ObjectKind::Hall) return IsBuildable(cell);
    return (isOpening || IsBuildable(cell)) && cell.GetKind() != ObjectKind::Hall &&
           cell.GetKind() != ObjectKind::Platform;
}

bool CanBeOpened(const MapCell& cell) {
    const bool isHall =
        cell.GetKind() == ObjectKind::Hall || cell.GetTileIdEx(Occupant::Excluded) == ObjectId::FloorOpening;
    return isHall && cell.GetFloor() > cell.GetMap().GroundFloorIndex();
}

/// Two flights must not climb into each other.
bool MeetsOpposingStairs(const MapCell& cell, int rotation) {
    const int uphill = Opposite(rotation);
    const auto [dx, dy] = GridDirection::NeighbourOffsets[uphill];
    const MapCell* beyond = cell.GetMap().GetCellAtOffset(cell, 2 * dx, 2 * dy);
    return beyond && beyond->GetKind() == ObjectKind::Stairs &&
           beyond->GetRotation() == StairsRotation::OfLowerEnd(uphill);
}

/// People reach what lies behind an object of that kind.
bool LeavesWay(const ObjectDefinition& definition) {
    return definition.width == 1 && definition.depth == 1 && !definition.HasFlag(ObjectFlag::HasRatings);
}

/// What stands before such a facility costs it its visitors.
bool NeedsAccess(const ObjectDefinition& definition) {
    return definition.kind == ObjectKind::Facility && definition.HasFlag(ObjectFlag::HasRatings);
}

bool HoldsObjects(const MapCell& cell) {
    return cell.CellDefinitionEx(Occupant::Excluded).HasFlag(ObjectFlag::BuildableOn);
}

bool IsBeingMoved(const MapCell& cell, const Placement& placement) {
    return placement.moved && cell.GetOccupant() == placement.moved;
}

/// The cells before an area, on one of its sides.
GridRect GetRowBefore(const GridRect& area, int side) {
    switch (side) {
        case GridDirection::Up:
            return {area.x, area.y - 1, area.width, 1};
        case GridDirection::Right:
            return {area.x + area.width, area.y, 1, area.height};
        case GridDirection::Down:
            return {area.x, area.y + area.height, area.width, 1};
        case GridDirection::Left:
            return {area.x - 1, area.y, 1, area.height};
        default:
            return {};
    }
}

/// The shaft whose anchor is the far corner of the rectangle, if it is turned as asked.
bool HoldsShaft(const GridMap& map, int floor, const GridRect& rect, int rotation) {
    const MapCell* corner = map.GetCell(floor, rect.x, rect.y);
    return corner && IsLift(*corner) && !corner->IsFootprintPart() && corner->GetRotation() == rotation;
}

}  // namespace

GridRect GetPlacementRect(const MapCell& cell, const ObjectDefinition& definition, int rotation, End end) {
    GridRect rect{cell.GetX(), cell.GetY(), definition.width, definition.depth};
    if (definition.kind != ObjectKind::Stairs) return rect;

    const auto [footX, footY] = GridDirection::NeighbourOffsets[rotation];
    rect.x += std::max(footX, 0);
    rect.y += std::max(footY, 0);
    rect.width += std::abs(footX);
    rect.height += std::abs(footY);
    if (end == End::Lower) return rect;

    const vorel::IntPair offset = GridMap::FloorLinkOffset(definition, rotation);
    rect.x += offset.x - footX;
    rect.y += offset.y - footY;
    if (definition.HasFlag(ObjectFlag::Escalator)) (footX == 0 ? rect.height : rect.width) = 2;
    return rect;
}

bool GivesAccess(const MapCell& cell) {
    return LeavesWay(cell.CellDefinition()) && HoldsObjects(cell);
}

bool IsFrontBlocked(const GridMap& map, int floor, const GridRect& area, int side,
                    const std::function<bool(const MapCell&)>& givesAccess) {
    return !map.FindCellInRect(floor, givesAccess, GetRowBefore(area, side));
}

BlockedFronts FindBlockedFronts(GameContext& context, const MapCell& cell, const Placement& placement) {
    const GridMap& map = cell.GetMap();
    const int floor = cell.GetFloor();
    const ObjectDefinition& definition = context.tables.objects[placement.definitionId];
    const GridRect anchored = {cell.GetX(), cell.GetY(), definition.width, definition.depth};
    const GridRect area = anchored.FromInclusive();
    const auto willGiveAccess = [&](const MapCell& front) {
        if (area.Contains(front.GetX(), front.GetY())) return LeavesWay(definition) && HoldsObjects(front);
        return IsBeingMoved(front, placement) ? HoldsObjects(front) : GivesAccess(front);
    };

    BlockedFronts blocked;
    blocked.own =
        NeedsAccess(definition) && IsFrontBlocked(map, floor, area, placement.rotation, willGiveAccess);
    for (const MapCell* beside : RingCells(map, floor, anchored, 1)) {
        const RatedMapObject* facility = beside->GetOccupant();
        if (!facility || facility == placement.moved || !NeedsAccess(facility->GetDefinition()) ||
            Contains(blocked.others, facility))
            continue;
        const auto isBlocked = [&](const auto& givesAccess) {
            return IsFrontBlocked(map,
                                  floor,
                                  facility->GetAnchoredRect().FromInclusive(),
                                  facility->GetOrientation(),
                                  givesAccess);
        };
        if (isBlocked(willGiveAccess) && !isBlocked(GivesAccess)) blocked.others.push_back(facility);
    }
    return blocked;
}

bool HasFacingLinkNeighbour(const MapCell& cell) {
    for (int direction = 0; direction < GridDirection::Count; ++direction) {
        const MapCell* neighbour = cell.GetMap().GetNeighbourCell(cell, direction);
        if (!neighbour || neighbour->GetKind() != ObjectKind::Stairs) continue;
        const int footSide = StairsRotation::GetFootSide(neighbour->GetRotation());
        const bool isUpperEnd = StairsRotation::IsUpperEnd(neighbour->GetRotation());
        if (direction == (isUpperEnd ? footSide : Opposite(footSide))) return true;
    }
    return false;
}

bool CanPlaceOnCell(GameContext& context, const MapCell* cell, const Placement& placement) {
    if (!cell) return false;
    if (cell->GetOccupant()) return IsBeingMoved(*cell, placement);

    const ObjectDefinition& definition = context.tables.objects[placement.definitionId];
    if (IsPlatformEdge(*cell) || !SuitsGround(*cell, definition) || HasFacingLinkNeighbour(*cell))
        return false;
    return !definition.HasFlag(ObjectFlag::FloorOpening) || CanBeOpened(*cell);
}

bool FootprintFits(GameContext& context, const Placement& placement, int floor, const GridRect& rect,
                   End end) {
    const GridMap& map = context.FirstMap();
    const bool isFootOfStairs =
        end == End::Lower && context.tables.objects[placement.definitionId].kind == ObjectKind::Stairs;
    for (int y = rect.y; y > rect.y - rect.height; --y) {
        for (int x = rect.x; x > rect.x - rect.width; --x) {
            const MapCell* cell = map.GetCell(floor, x, y);
            if (!map.IsInsideFloorBounds(floor, x, y) || !CanPlaceOnCell(context, cell, placement))
                return false;
            if (isFootOfStairs && !IsBeingMoved(*cell, placement) &&
                MeetsOpposingStairs(*cell, placement.rotation))
                return false;
        }
    }
    return true;
}

/// Each floor needs room for a new storey, unless the shaft is there already and the other floor is free.
FloorFit CheckTwoFloorPlacement(GameContext& context, int floor, const GridRect& rect, int rotation) {
    const GridMap& map = context.FirstMap();
    const auto fits = [&](int own, int other) {
        return AllCellsMatch(map, own, rect, HasRoomForLift) ||
               (HoldsShaft(map, own, rect, rotation) && AllCellsMatch(map, other, rect, IsBuildable));
    };
    return {.lower = fits(floor, floor + 1), .upper = fits(floor + 1, floor)};
}

FloorFit CheckPlacement(GameContext& context, const MapCell& cell, const Placement& placement) {
    const ObjectDefinition& definition = context.tables.objects[placement.definitionId];
    const int floor = cell.GetFloor();
    const auto rectOf = [&](End end) { return GetPlacementRect(cell, definition, placement.rotation, end); };
    if (definition.kind == ObjectKind::Lift)
        return CheckTwoFloorPlacement(context, floor, rectOf(End::Lower), placement.rotation);

    return {.lower = FootprintFits(context, placement, floor, rectOf(End::Lower), End::Lower),
            .upper = definition.kind != ObjectKind::Stairs ||
                     FootprintFits(context, placement, floor + 1, rectOf(End::Upper), End::Upper)};
}

bool CanPlaceAt(GameContext& context, const MapCell& cell, const Placement& placement) {
    const FloorFit fit = CheckPlacement(context, cell, placement);
    return fit.lower && fit.upper;
}

std::optional<std::vector<MapCell*>> GetLineRangeCells(GameContext& context, const MapCell& start,
                                                       const MapCell& end, int definitionId) {
    if (start.GetFloor() != end.GetFloor()) return std::nullopt;

    const int dx = std::abs(end.GetX() - start.GetX());
    const int dy = std::abs(end.GetY() - start.GetY());
    GridRect line{start.GetX(), start.GetY(), 1, 1};
    if (dx > dy) line = {std::min(start.GetX(), end.GetX()), start.GetY(), dx + 1, 1};
    if (dy > dx) line = {start.GetX(), std::min(start.GetY(), end.GetY()), 1, dy + 1};

    std::vector<MapCell*> cells = start.GetMap().CellsInRect(start.GetFloor(), line);
    std::erase_if(cells, [&](const MapCell* cell) { return !CanPlaceOnCell(context, cell, {definitionId}); });
    return cells;
}

bool IsSelectableCell(GameContext& context, const MapCell* cell, LandForSale land) {
    if (!cell || !cell->HasDefinitionFlag(ObjectFlag::Selectable)) return false;
    const int ground = cell->GetTileIdEx(Occupant::Excluded);
    if (ground != context.tables.plotId && ground != context.tables.closedAreaId) return true;
    return land == LandForSale::Selectable && cell->HasMark(CellMark::Closed);
}

}  // namespace game
