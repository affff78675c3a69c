#include "tests/bot/Siting.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/zones/MapZone.h"
#include "game/simulation/building/PlacementChecks.h"
#include "game/simulation/facilities/RatedMapObject.h"

namespace game {

namespace {

using vorel::GridDirection;

constexpr int NeighbourRings = 2;
constexpr int LinkSpacing = 8;  // cells between two links of a floor, where there is a choice

/// For whoever walks there; a walkway is in nobody's way.
bool IsFree(const MapCell* cell) {
    return cell && (cell->GetKind() == ObjectKind::Walkway ||
                    (!cell->GetOccupant() && cell->HasDefinitionFlag(ObjectFlag::BuildableOn)));
}

bool IsFacility(const MapCell& cell) {
    return cell.GetKind() == ObjectKind::Facility;
}

/// Beside where people come in from the gates, the steps or a lift.
bool IsDoorway(const MapCell& cell) {
    for (int direction = 0; direction < GridDirection::Count; ++direction) {
        const MapCell* neighbour = cell.GetMap().GetNeighbourCell(cell, direction);
        if (!neighbour) continue;
        const int tile = neighbour->GetTileId();
        if (tile == ObjectId::Threshold || tile == ObjectId::WayOutMat ||
            neighbour->GetKind() == ObjectKind::Lift)
            return true;
    }
    return false;
}

bool IsFrontOfFacility(const MapCell& cell) {
    for (int direction = 0; direction < GridDirection::Count; ++direction) {
        const MapCell* behind = cell.GetMap().GetNeighbourCell(cell, (direction + 2) % GridDirection::Count);
        if (behind && IsFacility(*behind) && behind->GetRotation() == direction) return true;
    }
    return false;
}

bool MustStayClear(const MapCell& cell) {
    return IsDoorway(cell) || IsFrontOfFacility(cell);
}

/// What lies around a footprint, which decides whether it would cut a way.
struct Surroundings {
    int freeCells = 0;
    int freeStretches = 0;
};

Surroundings LookAround(const GridMap& map, int floor, const GridRect& anchored) {
    const std::vector<MapCell*> ring = RingCells(map, floor, anchored, 1);
    Surroundings around;
    for (size_t i = 0; i < ring.size(); ++i) {
        if (!IsFree(ring[i])) continue;
        ++around.freeCells;
        if (!IsFree(ring[(i + 1) % ring.size()])) ++around.freeStretches;
    }
    return around;
}

bool HasFreeFront(const GridMap& map, int floor, const GridRect& anchored, int rotation) {
    const GridRect bounds = anchored.FromInclusive();
    const GridRect front = rotation == GridDirection::Down
                               ? GridRect{bounds.x, anchored.y + 1, bounds.width, 1}
                               : GridRect{anchored.x + 1, bounds.y, 1, bounds.height};
    return std::ranges::all_of(map.CellsInRect(floor, front), IsFree);
}

int RateEffect(GameContext& context, int receiver, int neighbour) {
    const ObjectEffectDefinition* effect = FindObjectEffect(context, receiver, neighbour);
    return effect ? effect->amount : 0;
}

int RateNeighbours(GameContext& context, const ObjectDefinition& definition, int floor,
                   const GridRect& anchored) {
    const GridMap& map = context.FirstMap();
    int rating = 0;
    for (const RatedMapObject* object : CollectFacilitiesInRange(map, floor, anchored, NeighbourRings)) {
        const int other = object->GetDefinition().id;
        rating += RateEffect(context, definition.id, other) + RateEffect(context, other, definition.id);
        if (other == definition.id) rating -= 5;
    }
    for (const RatedMapObject* object : CollectFacilitiesInRange(map, floor, anchored, 1)) {
        if (object->IsRated()) rating += definition.aura[Rating::Appeal];
        if (!definition.HasAura()) rating += object->GetDefinition().aura[Rating::Appeal];
    }
    return rating;
}

/// Nothing where it can't or shouldn't stand.
std::optional<int> RateSite(GameContext& context, const ObjectDefinition& definition, const Site& site) {
    const GridMap& map = context.FirstMap();
    const MapCell& anchor = *site.anchor;
    const int floor = anchor.GetFloor();
    const GridRect rect = GetPlacementRect(anchor, definition, site.rotation, End::Lower);
    if (!IsCellAllowedForAgent(&anchor, definition) ||
        !CanPlaceAt(context, anchor, {definition.id, site.rotation}) || !IsReachedFromStreet(anchor))
        return std::nullopt;
    if (map.FindCellInRect(floor, MustStayClear, rect.FromInclusive())) return std::nullopt;
    if (!HasFreeFront(map, floor, rect, site.rotation)) return std::nullopt;

    const Surroundings around = LookAround(map, floor, rect);
    if (around.freeStretches > 1) return std::nullopt;
    const bool takesRoomOfLarger =
        definition.floorNeed != FloorNeed::Hall && anchor.GetKind() == ObjectKind::Hall;
    const bool hasBackToWall = !IsFree(map.GetCell(floor, rect.x, rect.y - rect.height));
    return RateNeighbours(context, definition, floor, rect) - around.freeCells - (takesRoomOfLarger ? 5 : 0) +
           (site.rotation == GridDirection::Down ? 4 : 0) + (hasBackToWall ? 12 : 0);
}

/// Adds the facilities and walkways on the cells. False when anything else is in the way.
bool CollectObstacles(GameContext& context, int floor, const GridRect& anchored,
                      std::vector<RatedMapObject*>& obstacles) {
    for (const MapCell* cell : context.FirstMap().CellsInRect(floor, anchored.FromInclusive())) {
        if (IsFacility(*cell) || cell->GetKind() == ObjectKind::Walkway) {
            if (std::ranges::count(obstacles, cell->GetOccupant()) == 0)
                obstacles.push_back(cell->GetOccupant());
        } else if (!CanPlaceOnCell(context, cell, {ObjectId::RoundBench}) ||
                   cell->GetKind() == ObjectKind::Lift) {
            return false;
        }
    }
    return true;
}

int DistanceToNextLink(const MapCell& cell) {
    int least = LinkSpacing;
    for (const FacingAnchor& link : cell.GetMap().links.GetLinkRecords()) {
        if (link.linkType == LinkType::Door || std::abs(link.position.floor - cell.GetFloor()) > 1) continue;
        least = std::min(least,
                         std::abs(link.position.x - cell.GetX()) + std::abs(link.position.y - cell.GetY()));
    }
    return least;
}

std::optional<LinkSite> TryLinkSite(GameContext& context, const ObjectDefinition& link, const Site& site) {
    LinkSite found{site, {}};
    for (const End end : {End::Lower, End::Upper}) {
        GridRect rect = GetPlacementRect(*site.anchor, link, site.rotation, end);
        if (link.kind == ObjectKind::Lift) rect = {rect.x + 1, rect.y, rect.width + 1, rect.height};
        const int floor = site.anchor->GetFloor() + (end == End::Upper ? 1 : 0);
        if (context.FirstMap().FindCellInRect(floor, IsDoorway, rect.FromInclusive()) ||
            !CollectObstacles(context, floor, rect, found.inTheWay))
            return std::nullopt;
    }
    if (found.inTheWay.empty() && !CanPlaceAt(context, *site.anchor, {link.id, site.rotation}))
        return std::nullopt;
    return found;
}

}  // namespace

bool IsReachedFromStreet(const MapCell& cell) {
    return IsCellReachable(cell.GetMap().GetEntranceCells().front(), &cell);
}

bool IsReachedFromStreet(GameContext& context, const MapZone& zone) {
    const MapCell* free = context.FirstMap().FindCellInRect(
        zone.GetFloor(), [](const MapCell& cell) { return IsFree(&cell); }, zone.GetBounds());
    return free && IsReachedFromStreet(*free);
}

std::optional<Site> FindSite(GameContext& context, const ObjectDefinition& definition,
                             std::optional<int> floor) {
    const std::vector<MapCell*> cells = context.FirstMap().CollectCells([&](const MapCell& cell) {
        return IsFree(&cell) && floor.value_or(cell.GetFloor()) == cell.GetFloor();
    });
    std::optional<Site> best;
    std::optional<int> bestRating;
    for (MapCell* cell : cells) {
        for (const int rotation : {GridDirection::Down, GridDirection::Right}) {
            if (rotation != GridDirection::Down && definition.HasFlag(ObjectFlag::FixedFacing)) continue;
            const std::optional<int> rating = RateSite(context, definition, {cell, rotation});
            if (rating <= bestRating) continue;
            best = {cell, rotation};
            bestRating = rating;
        }
    }
    return best;
}

std::optional<LinkSite> FindLinkSite(GameContext& context, const ObjectDefinition& link,
                                     const MapZone& zone) {
    const GridMap& map = context.FirstMap();
    const bool isBelow = map.IsBasementIndex(zone.GetFloor());
    const int lowerFloor = isBelow ? zone.GetFloor() : zone.GetFloor() - 1;
    const int reachedFloor = isBelow ? lowerFloor + 1 : lowerFloor;

    std::optional<LinkSite> best;
    std::optional<int> bestRating;
    for (MapCell* cell : map.CellsInRect(lowerFloor, zone.GetBounds())) {
        const std::optional<LinkSite> found = TryLinkSite(context, link, {cell, GridDirection::Right});
        if (!found || !IsReachedFromStreet(map.RequireCell({reachedFloor, cell->GetX(), cell->GetY()})))
            continue;
        const GridRect bounds = zone.GetBounds();
        const int offCentre = std::abs(2 * (cell->GetX() - bounds.x) - bounds.width) / 4;
        const int rating =
            2 * DistanceToNextLink(*cell) - 10 * static_cast<int>(found->inTheWay.size()) - offCentre;
        if (rating <= bestRating) continue;
        best = found;
        bestRating = rating;
    }
    return best;
}

GridRect FindAisle(GameContext& context, const ObjectDefinition& walkway, const MapZone& zone) {
    GridRect aisle;
    int most = 0;
    GridRect row = zone.GetBounds();
    for (const int end = row.y + std::exchange(row.height, 1); row.y < end; ++row.y) {
        const int room =
            CountWhere(context.FirstMap().CellsInRect(zone.GetFloor(), row),
                       [&](const MapCell* cell) { return CanPlaceOnCell(context, cell, {walkway.id}); });
        if (room <= most) continue;
        most = room;
        aisle = row;
    }
    return aisle;
}

}  // namespace game
