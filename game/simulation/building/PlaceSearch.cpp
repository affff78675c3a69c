/*
 * Finds where an object could stand by trying cell after cell, in each rotation the object allows,
 * and keeping the one with the lowest rank. The search loops take the list of needed cells from
 * `CheckPlacement` and hand it to `PlaceSearch::Consider`, which drops places that can't be
 * cleared and ranks the others. One search runs outwards from a cell, floor by floor; the other
 * tries the offered stairs and lifts around the first area of a closed floor. Nothing is built or
 * moved here: the result names the anchor, the rotation and the objects that would have to go
 * first.
 */
#include "game/simulation/building/PlaceSearch.h"

#include <algorithm>
#include <compare>
#include <cstdlib>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/foundation/maths/GridDirection.h"

namespace game {
namespace {

using vorel::GridDirection;

// These count as so many cells of distance
constexpr int TurningCost = 3;
constexpr int BeforeOthersCost = 8;
constexpr int CrowdingCost = 4;
constexpr int FloorCost = 1000;  // further than any place on the same floor

// An object with a fixed facing is tried only as it is turned now, so `present` matters for that
// case alone.
std::vector<int> ListRotations(const ObjectDefinition& definition, int present) {
    if (definition.HasFlag(ObjectFlag::FixedFacing)) return {present};
    if (definition.HasFlag(ObjectFlag::TwoFacings)) return {GridDirection::Right, GridDirection::Down};
    return {GridDirection::Up, GridDirection::Right, GridDirection::Down, GridDirection::Left};
}

bool CanGiveWay(const RatedMapObject& object) {
    return object.GetDefinition().HasFlag(ObjectFlag::InBuildMenu) && CanBeMoved(object);
}

/// Null: something is in the way that can't be moved.
std::optional<std::vector<const RatedMapObject*>> ListObstacles(const std::vector<NeededCell>& needed) {
    // An object that covers several needed cells is listed once, because the length of this list
    // is the number of things to move in the rank.
    std::vector<const RatedMapObject*> obstacles;
    for (const NeededCell& cell : needed) {
        if (cell.isFree) continue;
        // A cell that is not free and names no object is outside the floor or has unsuitable
        // ground. Moving things wouldn't help, so the whole place is given up.
        if (!cell.inTheWay || !CanGiveWay(*cell.inTheWay)) return std::nullopt;
        if (!Contains(obstacles, cell.inTheWay)) obstacles.push_back(cell.inTheWay);
    }
    return obstacles;
}

/// Where people come in through the gates, and up the steps, they need room to spread: 2 is right beside it,
/// 1 a cell further away.
int CountCrowding(const MapCell& anchor, const ObjectDefinition& definition) {
    const GridRect anchored = {anchor.GetX(), anchor.GetY(), definition.width, definition.depth};
    const auto isWayIn = [](const MapCell* cell) {
        return cell->GetTileId() == ObjectId::Threshold || cell->GetTileId() == ObjectId::WayOutMat;
    };
    const auto touchesWayIn = [&](int ring) {
        return std::ranges::any_of(RingCells(anchor.GetMap(), anchor.GetFloor(), anchored, ring), isWayIn);
    };
    // The nearer ring is tested first, so a place that touches a way in with both rings counts 2,
    // which makes 2 * 4 = 8 cells of distance.
    return touchesWayIn(1) ? 2 : touchesWayIn(2) ? 1 : 0;
}

/// Whether people must still reach the object itself and all that stands beside it.
enum class Fronts { Free, FreeIfPossible };

/// Keeps the best of the places that it is shown.
class PlaceSearch {
public:
    PlaceSearch(GameContext& context, Fronts fronts) : context(context), fronts(fronts) {}

    void Consider(const MapCell& anchor, const Placement& placement, const std::vector<NeededCell>& needed,
                  int distance) {
        auto obstacles = ListObstacles(needed);
        if (!obstacles) return;
        // This rank is a lower bound: the fields still unset can only make it worse. A place that
        // already loses here is dropped before the costlier look at the fronts around it.
        Rank rank = {.thingsToMove = obstacles->size(), .distance = distance};
        if (best && rank >= bestRank) return;
        const BlockedFronts blocked = FindBlockedFronts(context, anchor, placement);
        rank.blocksFront = blocked.own || !blocked.others.empty();
        // With `Fronts::FreeIfPossible` the place stays in the running, but behind those that need
        // as few moves and block nothing.
        if (rank.blocksFront && fronts == Fronts::Free) return;
        const ObjectDefinition& definition = context.tables.objects[placement.definitionId];
        rank.isUnsuited = !IsCellAllowedForAgent(&anchor, definition);
        if (blocked.standsBeforeOthers) rank.distance += BeforeOthersCost;
        rank.distance += CrowdingCost * CountCrowding(anchor, definition);
        // Compared again now that the rank is complete. A tie keeps the place that was shown
        // first, so the order of the callers' loops decides between equals.
        if (best && rank >= bestRank) return;
        bestRank = rank;
        best = {&anchor, placement.rotation, std::move(*obstacles)};
    }

    /// Free, and where it does well.
    bool HasGoodPlace() const { return best && best->inTheWay.empty() && !bestRank.isUnsuited; }
    std::optional<PossiblePlace> TakeBest() { return std::move(best); }

private:
    /// What counts first stands first. The least is the best.
    struct Rank {
        size_t thingsToMove = 0;
        bool blocksFront = false;  // its own, or that of a facility beside it
        bool isUnsuited = false;   // fewer come there
        int distance = 0;

        // Compares the members in the order of their declaration, so changing that order changes
        // which place wins. A free place 1007 cells away still beats one at distance 2 where
        // something has to move.
        friend auto operator<=>(const Rank&, const Rank&) = default;
    };

    GameContext& context;
    const Fronts fronts;
    std::optional<PossiblePlace> best;
    // Means something only while `best` is set, which is why each comparison tests `best` first.
    Rank bestRank;
};

}  // namespace

std::optional<PossiblePlace> FindNearestPlace(GameContext& context, const MapCell& from,
                                              const Placement& placement,
                                              const std::function<bool(const MapCell&)>& canBeChosen) {
    const GridMap& map = context.FirstMap();
    const ObjectDefinition& definition = context.tables.objects[placement.definitionId];
    PlaceSearch search(context, Fronts::Free);
    const auto searchFloor = [&](int floor) {
        const int floorsAway = std::abs(floor - from.GetFloor());
        for (const MapCell* cell : map.GetFloorCells(floor)) {
            // An occupied anchor is let through, since its occupant may be able to give way;
            // `CheckPlacement` names it later. An empty one is tested once for all rotations, as
            // `CanPlaceOnCell` doesn't look at the rotation.
            if (!cell->GetOccupant() && !CanPlaceOnCell(context, cell, placement)) continue;
            if (!canBeChosen(*cell)) continue;
            // Steps along both axes, plus the floors. Three columns and four rows away, one floor
            // up, is 3 + 4 + 1000 = 1007, and 1010 if the object must also be turned.
            const int distance = std::abs(cell->GetX() - from.GetX()) + std::abs(cell->GetY() - from.GetY()) +
                                 FloorCost * floorsAway;
            for (const int rotation : ListRotations(definition, placement.rotation)) {
                const Placement turned = {placement.definitionId, rotation, placement.moved};
                search.Consider(*cell,
                                turned,
                                CheckPlacement(context, *cell, turned),
                                distance + (rotation == placement.rotation ? 0 : TurningCost));
            }
        }
    };
    searchFloor(from.GetFloor());
    // Goes outwards in both directions, the lower floor of each pair first, until a free and
    // suitable place is known. If there is only an unsuited one, or one to be cleared, the other
    // floors are searched too, because both of these count before distance.
    for (int way = 1; way < map.GetFloorCount() && !search.HasGoodPlace(); ++way)
        for (const int floor : {from.GetFloor() - way, from.GetFloor() + way})
            if (map.HasFloor(floor)) searchFloor(floor);
    return search.TakeBest();
}

std::optional<PossiblePlace> FindWayToClosedFloor(GameContext& context, int floor) {
    constexpr int FirstArea = 0, Reach = 2;  // how far away the other end of stairs lies
    const GridMap& map = context.FirstMap();
    const ZoneRecord* area = map.zones.FindZoneRecord(FirstArea, floor);
    if (!area) return std::nullopt;

    const GridRect opened = area->GetBounds();
    // Grown on all four sides, so that stairs which start outside the area but end in it are tried
    // as well. An area at x 10 with width 8 gives anchors from x 8 with width 12.
    const GridRect anchors = {
        opened.x - Reach, opened.y - Reach, opened.width + 2 * Reach, opened.height + 2 * Reach};
    // Stairs and lifts are anchored on the lower of their two floors. A basement is reached from
    // above, so it is the lower floor itself; any other floor is reached from the one below.
    const int lowerFloor = map.IsBasementIndex(floor) ? floor : floor - 1;
    PlaceSearch search(context, Fronts::FreeIfPossible);
    for (const ObjectDefinition& way : context.tables.objects) {
        if (!JoinsFloors(way) || !way.IsOffered()) continue;
        for (const MapCell* cell : map.CellsInRect(lowerFloor, anchors)) {
            for (const int rotation : ListRotations(way, GridDirection::Down)) {
                const Placement placement = {way.id, rotation};
                std::vector<NeededCell> needed = CheckPlacement(context, *cell, placement);
                // On the closed floor only the bounds of the area count, not what the cells hold
                // now. A cell outside them is not free and names no obstacle, so `ListObstacles`
                // rules the place out.
                for (NeededCell& place : needed)
                    if (place.at.floor == floor) place = {place.at, opened.Contains(place.at.x, place.at.y)};
                // There is no starting point to measure from, so the distance is 0 and only the
                // extra costs for crowding and for standing before facilities add to it.
                search.Consider(*cell, placement, needed, 0);
            }
        }
    }
    return search.TakeBest();
}

}  // namespace game
