/*
 * Decides whether an object can stand on given cells, and what would be in its way.
 * `CanPlaceOnCell` judges one cell; `CheckPlacement` applies it, or the separate rule for lifts,
 * to all the cells an object needs, on two floors for stairs and lifts. `FindBlockedFronts` is a
 * separate question, about whether people still reach the object and the facilities beside it, and
 * does not affect whether a placement is possible. Rectangles come in two forms: anchored ones
 * start at the corner with the highest x and y and run backwards, while the others start at the
 * lowest, and `FromInclusive` turns the first form into the second.
 */
#include "game/simulation/building/PlacementChecks.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/Facing.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/foundation/maths/GridDirection.h"

namespace game {
namespace {

using vorel::GridDirection;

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
    return IsBuildable(cell) && !IsPlatformEdge(cell) && !FindFacingLink(cell);
}

// Which ground an object needs depends on what it is: a floor opening goes on a hall or an
// existing opening, a hall on an opening or buildable ground that is not yet hall or platform, and
// the rest on buildable ground.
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
    // The comparison is strict, so the ground floor and everything below it is refused.
    return isHall && cell.GetFloor() > cell.GetMap().GroundFloorIndex();
}

/// Two flights must not climb into each other. Null: none would.
const RatedMapObject* FindOpposingStairs(const MapCell& cell, int rotation) {
    // `rotation` is the side of the foot, so the flight climbs to the opposite side. Two cells
    // that way, a lower end with its own foot on the far side would climb back towards this one.
    const int uphill = Opposite(rotation);
    const auto [dx, dy] = GridDirection::NeighbourOffsets[uphill];
    const MapCell* beyond = cell.GetMap().GetCellAtOffset(cell, 2 * dx, 2 * dy);
    const bool climbsBack = beyond && beyond->GetKind() == ObjectKind::Stairs &&
                            beyond->GetRotation() == StairsRotation::OfLowerEnd(uphill);
    return climbsBack ? beyond->GetOccupant() : nullptr;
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
    // Without the first test, an empty cell would match a placement that moves nothing, because
    // both pointers are null.
    return placement.moved && cell.GetOccupant() == placement.moved;
}

/// The cells before an area, on one of its sides.
GridRect GetRowBefore(const GridRect& area, int side) {
    // Expects `area` to start at its lowest x and y. For an area at (4, 6) that is 2 wide and 3
    // high, the right side gives the column at x 6 from y 6, 3 cells high.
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
    // Only the anchor cell of a lift qualifies, so a shaft that is offset by a cell from the
    // rectangle is not taken for the same one.
    return corner && IsLift(*corner) && !corner->IsFootprintPart() && corner->GetRotation() == rotation;
}

/// Each cell by a rule that answers whether it is free; the rule gets null outside the floor.
void AddNeededCells(std::vector<NeededCell>& needed, const GridMap& map, int floor, const GridRect& anchored,
                    const auto& isFree) {
    // Runs backwards from the anchor: with the anchor at (5, 7), width 2 and height 3, it covers x
    // 5 to 4 and y 7 to 5.
    for (int y = anchored.y; y > anchored.y - anchored.height; --y) {
        for (int x = anchored.x; x > anchored.x - anchored.width; --x) {
            const MapCell* cell = map.GetCell(floor, x, y);
            // Cells outside the floor are added too, so that a placement over the edge fails
            // instead of seeming to need fewer cells.
            NeededCell& added = needed.emplace_back(NeededCell{{floor, x, y}, isFree(cell)});
            if (added.isFree || !cell) continue;
            // The occupant is named first, otherwise the stairs that open onto the cell. If there
            // are neither, the ground itself is unsuitable and `inTheWay` stays null.
            added.inTheWay = cell->GetOccupant() ? cell->GetOccupant() : FindFacingLink(*cell);
        }
    }
}

/// Each floor needs room for a new storey, unless it has the shaft already and the other is to join it.
std::vector<NeededCell> CheckLift(const GridMap& map, int floor, const GridRect& rect, int rotation) {
    std::vector<NeededCell> needed;
    for (const auto& [own, other] : {std::pair(floor, floor + 1), {floor + 1, floor}}) {
        // For a lift that already joins floors 1 and 2, placing on floor 2 finds the shaft there
        // but none on floor 3. The cells of floor 2 then count as free and floor 3 needs room. If
        // both floors have the shaft, neither is joined and each must pass `HasRoomForLift`.
        const bool isJoined = HoldsShaft(map, own, rect, rotation) && !HoldsShaft(map, other, rect, rotation);
        AddNeededCells(needed, map, own, rect, [&](const MapCell* cell) {
            return cell && (isJoined || HasRoomForLift(*cell));
        });
    }
    return needed;
}

}  // namespace

bool JoinsFloors(const ObjectDefinition& definition) {
    return definition.kind == ObjectKind::Stairs || definition.kind == ObjectKind::Lift;
}

// Returns an anchored rectangle. For stairs, each end takes in one cell beyond the flight, where
// people step on or off; `end` makes no difference for other objects.
GridRect GetPlacementRect(const MapCell& cell, const ObjectDefinition& definition, int rotation, End end) {
    GridRect rect{cell.GetX(), cell.GetY(), definition.width, definition.depth};
    if (definition.kind != ObjectKind::Stairs) return rect;

    const auto [footX, footY] = GridDirection::NeighbourOffsets[rotation];
    // The anchor is the highest corner, so it moves only when the foot lies towards higher x or y.
    // Stairs one cell wide at x 5 take x 6 and 5 with the foot to the right, and x 5 and 4 with
    // the foot to the left.
    rect.x += std::max(footX, 0);
    rect.y += std::max(footY, 0);
    rect.width += std::abs(footX);
    rect.height += std::abs(footY);
    if (end == End::Lower) return rect;

    const vorel::IntPair offset = GridMap::FloorLinkOffset(definition, rotation);
    // Moves the rectangle to the linked cell on the upper floor. Taking the foot away again puts
    // the additional cell on the other side, where people leave at the top.
    rect.x += offset.x - footX;
    rect.y += offset.y - footY;
    // However long the escalator is, its upper end needs only two cells in the direction of the
    // climb. A foot without an x offset means that it climbs along y.
    if (definition.HasFlag(ObjectFlag::Escalator)) (footX == 0 ? rect.height : rect.width) = 2;
    return rect;
}

bool GivesAccess(const MapCell& cell) {
    return LeavesWay(cell.CellDefinition()) && HoldsObjects(cell);
}

bool IsFrontBlocked(const GridMap& map, int floor, const GridRect& area, int side,
                    const std::function<bool(const MapCell&)>& givesAccess) {
    // One cell that gives access is enough to keep the whole front open.
    return !map.FindCellInRect(floor, givesAccess, GetRowBefore(area, side));
}

BlockedFronts FindBlockedFronts(GameContext& context, const MapCell& cell, const Placement& placement) {
    const GridMap& map = cell.GetMap();
    const int floor = cell.GetFloor();
    const ObjectDefinition& definition = context.tables.objects[placement.definitionId];
    const GridRect anchored = {cell.GetX(), cell.GetY(), definition.width, definition.depth};
    const GridRect area = anchored.FromInclusive();
    // Judges a cell as it would be after the placement: the new object's cells by the new object,
    // the cells that the moved object leaves by their bare ground, and the others as they are now.
    const auto willGiveAccess = [&](const MapCell& front) {
        if (area.Contains(front.GetX(), front.GetY())) return LeavesWay(definition) && HoldsObjects(front);
        return IsBeingMoved(front, placement) ? HoldsObjects(front) : GivesAccess(front);
    };

    BlockedFronts blocked;
    blocked.own =
        NeedsAccess(definition) && IsFrontBlocked(map, floor, area, placement.rotation, willGiveAccess);
    for (const MapCell* beside : RingCells(map, floor, anchored, 1)) {
        const RatedMapObject* facility = beside->GetOccupant();
        // A facility can touch the ring with several cells, but is listed only once. The moved
        // object is skipped because its old front no longer matters.
        if (!facility || facility == placement.moved || !NeedsAccess(facility->GetDefinition()) ||
            Contains(blocked.others, facility))
            continue;
        const GridRect other = facility->GetAnchoredRect().FromInclusive();
        const int side = facility->GetOrientation();
        const auto isCovered = [&](const MapCell& front) {
            return area.Contains(front.GetX(), front.GetY());
        };
        // Set even if the front stays open. An object on one of two front cells stands before the
        // facility but doesn't block it while the other cell gives access.
        if (map.FindCellInRect(floor, isCovered, GetRowBefore(other, side)))
            blocked.standsBeforeOthers = true;
        const auto isBlocked = [&](const auto& givesAccess) {
            return IsFrontBlocked(map, floor, other, side, givesAccess);
        };
        // Only a front that this placement closes is counted. One that is blocked already would
        // otherwise rule out every place beside that facility.
        if (isBlocked(willGiveAccess) && !isBlocked(GivesAccess)) blocked.others.push_back(facility);
    }
    return blocked;
}

// Finds stairs that people enter or leave over this cell, which therefore has to stay empty.
const RatedMapObject* FindFacingLink(const MapCell& cell) {
    for (int direction = 0; direction < GridDirection::Count; ++direction) {
        const MapCell* neighbour = cell.GetMap().GetNeighbourCell(cell, direction);
        if (!neighbour || neighbour->GetKind() != ObjectKind::Stairs) continue;
        const int footSide = StairsRotation::GetFootSide(neighbour->GetRotation());
        const bool isUpperEnd = StairsRotation::IsUpperEnd(neighbour->GetRotation());
        // `direction` leads from the cell to the stairs. A lower end opens on its foot side, so
        // with its foot to the left it faces the cell that has it as right neighbour. An upper end
        // opens on the other side, so there the two directions must be equal.
        if (direction == (isUpperEnd ? footSide : Opposite(footSide))) return neighbour->GetOccupant();
    }
    return nullptr;
}

bool CanPlaceOnCell(GameContext& context, const MapCell* cell, const Placement& placement) {
    if (!cell) return false;
    // The cells of the object being moved pass without a look at the ground, so it can be shifted
    // by a cell or turned where it overlaps its old place.
    if (cell->GetOccupant()) return IsBeingMoved(*cell, placement);

    const ObjectDefinition& definition = context.tables.objects[placement.definitionId];
    if (IsPlatformEdge(*cell) || !SuitsGround(*cell, definition) || FindFacingLink(*cell)) return false;
    return !definition.HasFlag(ObjectFlag::FloorOpening) || CanBeOpened(*cell);
}

std::vector<NeededCell> CheckPlacement(GameContext& context, const MapCell& cell,
                                       const Placement& placement) {
    const GridMap& map = context.FirstMap();
    const ObjectDefinition& definition = context.tables.objects[placement.definitionId];
    const int floor = cell.GetFloor(), rotation = placement.rotation;
    const GridRect rect = GetPlacementRect(cell, definition, rotation, End::Lower);
    // Lifts don't go through `CanPlaceOnCell`, which would refuse the occupied cells of a shaft
    // that is to be extended.
    if (definition.kind == ObjectKind::Lift) return CheckLift(map, floor, rect, rotation);

    const auto isFree = [&](const MapCell* place) {
        return place && map.IsInsideFloorBounds(place->GetFloor(), place->GetX(), place->GetY()) &&
               CanPlaceOnCell(context, place, placement);
    };
    std::vector<NeededCell> needed;
    AddNeededCells(needed, map, floor, rect, isFree);
    if (definition.kind != ObjectKind::Stairs) return needed;

    // Has to run before the upper cells are added, since opposing flights are looked for only from
    // the lower end.
    for (NeededCell& foot : needed) {
        const MapCell* place = map.GetCell(foot.at);
        // Cells that are not free keep the obstacle they have. The test also protects the
        // dereference: `place` can be null only where `isFree` is false.
        if (!foot.isFree || IsBeingMoved(*place, placement)) continue;
        foot.inTheWay = FindOpposingStairs(*place, rotation);
        foot.isFree = !foot.inTheWay;
    }
    AddNeededCells(needed, map, floor + 1, GetPlacementRect(cell, definition, rotation, End::Upper), isFree);
    return needed;
}

bool CanPlaceAt(GameContext& context, const MapCell& cell, const Placement& placement) {
    return std::ranges::all_of(CheckPlacement(context, cell, placement), &NeededCell::isFree);
}

std::optional<std::vector<MapCell*>> GetLineRangeCells(GameContext& context, const MapCell& start,
                                                       const MapCell& end, int definitionId) {
    // Null means that the two cells can't form a line; an empty list means that they do, but
    // nothing can be laid on it.
    if (start.GetFloor() != end.GetFloor()) return std::nullopt;

    const int dx = std::abs(end.GetX() - start.GetX());
    const int dy = std::abs(end.GetY() - start.GetY());
    // Stays a single cell if both distances are equal, so an exact diagonal gives only the start.
    GridRect line{start.GetX(), start.GetY(), 1, 1};
    // The longer distance sets the direction, and the line stays in the row of the start. From (2,
    // 3) to (6, 5) the distances are 4 and 2, which gives the five cells from x 2 to 6 at y 3.
    if (dx > dy) line = {std::min(start.GetX(), end.GetX()), start.GetY(), dx + 1, 1};
    if (dy > dx) line = {start.GetX(), std::min(start.GetY(), end.GetY()), 1, dy + 1};

    std::vector<MapCell*> cells = start.GetMap().CellsInRect(start.GetFloor(), line);
    // Unsuitable cells are left out one by one, so the result can have gaps. The rotation is not
    // given because `CanPlaceOnCell` doesn't read it.
    std::erase_if(cells, [&](const MapCell* cell) { return !CanPlaceOnCell(context, cell, {definitionId}); });
    return cells;
}

bool IsSelectableCell(GameContext& context, const MapCell* cell, LandForSale land) {
    if (!cell || !cell->HasDefinitionFlag(ObjectFlag::Selectable)) return false;
    const int ground = cell->GetTileIdEx(Occupant::Excluded);
    if (ground != context.tables.plotId && ground != context.tables.closedAreaId) return true;
    // Plots and closed areas can be selected only if the caller asks for land, and then only on
    // cells marked as closed.
    return land == LandForSale::Selectable && cell->HasMark(CellMark::Closed);
}

}  // namespace game
