/*
 * Answers how to walk across the map on two levels. Each floor is flooded into walk regions; then
 * the links between floors and across steps join the regions into a graph, whose connected parts
 * are numbered as networks. Two stale flags make this lazy: a change only sets them, and the next
 * query that needs the graph rebuilds what is out of date. A journey goes from a list of regions,
 * target first, through one link for each change of region, to a cell path within one floor.
 */
#include "game/map/routes/Routes.h"

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Random.h"
#include "game/map/GridMap.h"
#include "game/map/MapLog.h"
#include "game/map/routes/FloorLinks.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/foundation/maths/GridDirection.h"

namespace game {

namespace {

constexpr int NoRegion = MapCell::NoRegion;

bool IsWalkKind(ObjectKind kind) {
    switch (kind) {
        case ObjectKind::Platform:
        case ObjectKind::Stairs:
        case ObjectKind::Hall:
        case ObjectKind::Lift:
        case ObjectKind::Walkway:
        case ObjectKind::Pavement:
        case ObjectKind::Door:
            return true;
        default:
            return false;
    }
}

// An empty cell, stairs and a door are judged by their own kind. Under any other occupant the
// definition of its part decides, and an occupant without one blocks the cell.
bool IsWalkCell(const MapCell& cell) {
    const ObjectKind kind = cell.GetKind();
    if (!cell.GetOccupant() || kind == ObjectKind::Stairs || kind == ObjectKind::Door)
        return IsWalkKind(kind);
    return cell.GetPartDefinition() && IsWalkKind(cell.GetPartDefinition()->kind);
}

/// Stairs join any floor but the street's; other cells join those of their own height.
bool AreJoined(const MapCell& a, const MapCell& b) {
    // The ground is compared without its occupant, so that an object standing on a cell does not
    // change its walk group.
    const ObjectDefinition& groundA = a.CellDefinitionEx(Occupant::Excluded);
    const ObjectDefinition& groundB = b.CellDefinitionEx(Occupant::Excluded);
    if (a.GetKind() == ObjectKind::Stairs || b.GetKind() == ObjectKind::Stairs)
        return groundA.kind != ObjectKind::Pavement && groundB.kind != ObjectKind::Pavement;
    return groundA.GetWalkGroup() == groundB.GetWalkGroup();
}

/// The walk cells of one floor that have no region yet.
class UnclaimedCells {
public:
    explicit UnclaimedCells(const MapFloor& floor) : floor(floor) {
        unclaimed.reserve(floor.GetCells().size());
        for (const MapCell* cell : floor.GetCells()) unclaimed.push_back(cell && IsWalkCell(*cell));
    }

    // Null is never contained, so gaps in a floor can be passed without a check.
    bool Contains(const MapCell* cell) const { return cell && unclaimed[SlotOf(*cell)]; }

    // Spreads from `first` over joined neighbours and gives them all the id. A cell is struck off
    // when it is pushed, not when it is popped, so it enters the frontier only once.
    void FloodWalkRegion(MapCell& first, int region) {
        std::vector<const MapCell*> frontier;
        const auto claim = [&](MapCell& cell) {
            unclaimed[SlotOf(cell)] = false;
            cell.SetRegion(region);
            frontier.push_back(&cell);
        };
        claim(first);
        while (!frontier.empty()) {
            // Refers to the map's cell and not to the vector's element, so it outlives the pop and
            // the pushes below.
            const MapCell& cell = *frontier.back();
            frontier.pop_back();
            for (const auto [dx, dy] : vorel::GridDirection::NeighbourOffsets) {
                MapCell* const next = floor.GetCell(cell.GetX() + dx, cell.GetY() + dy);
                if (Contains(next) && AreJoined(cell, *next)) claim(*next);
            }
        }
    }

private:
    // Must agree with the order in which the constructor reads the cells, row by row: on a floor
    // 10 wide, x 3 and y 2 give slot 23.
    size_t SlotOf(const MapCell& cell) const {
        return static_cast<size_t>(cell.GetY() * floor.GetWidth() + cell.GetX());
    }

    const MapFloor& floor;
    std::vector<bool> unclaimed;
};

// Two regions may share several links. A neighbour listed twice would be favoured by the random
// start in `SearchRegionGraph`.
void AddNeighbour(MapArea& region, int neighbour) {
    if (!Contains(region.neighbours, neighbour)) region.neighbours.push_back(neighbour);
}

}  // namespace

// Drops the nodes of this floor only, but the cached paths of all floors and all regions, since
// region ids run through the whole map.
void Routes::NoteFloorChanged(int floor) {
    pathfinder.RemoveFloorNodes(floor);
    pathfinder.ClearCache();
    regionsAreStale = graphIsStale = true;
}

void Routes::RebuildFloorRoutes(int floor) {
    pathfinder.BuildFloorNodes(floor);
    pathfinder.ClearCache();
}

void Routes::RebuildAllRoutes() {
    for (int floor = 0; floor < map.GetFloorCount(); ++floor) RebuildFloorRoutes(floor);
}

// Numbers the regions floor by floor. An id is an index into `regions`, so ids kept from before a
// rebuild may mean another region.
void Routes::BuildWalkRegions() {
    regions.clear();
    for (const MapFloor& floor : map.GetFloors()) {
        for (MapCell* cell : floor.GetCells()) {
            // A cell that can no longer be walked on is not flooded below, and would otherwise
            // keep an id that now belongs to another region.
            if (cell) cell->SetRegion(NoRegion);
        }
        UnclaimedCells unclaimed(floor);
        for (MapCell* cell : floor.GetCells()) {
            if (!unclaimed.Contains(cell)) continue;
            // The size before the region is appended is its index: the first one gets 0.
            unclaimed.FloodWalkRegion(*cell, static_cast<int>(regions.size()));
            regions.emplace_back().floor = floor.GetIndex();
        }
    }
    regionsAreStale = false;
    // The neighbours and networks were held by the old regions and went with them.
    graphIsStale = true;
}

void Routes::BuildRegionGraph() {
    EnsureRegions();
    // When only links have changed the regions are kept, so their old neighbours must go first.
    for (MapArea& region : regions) region.neighbours.clear();
    for (const FacingAnchor& link : map.links.GetLinkRecords()) {
        const int lower = link.lowerEntryCell->GetRegion(), upper = link.upperEntryCell->GetRegion();
        // A link with an entry cell outside every region joins nothing.
        if (!IsRegion(lower) || !IsRegion(upper)) continue;
        AddNeighbour(GetArea(lower), upper);
        AddNeighbour(GetArea(upper), lower);
    }
    NumberNetworks();

    // A network's number is the id of one of its regions, so one list for each region is enough;
    // those whose index names no network stay empty.
    facilitiesByNetwork.assign(regions.size(), {});
    for (RatedMapObject* facility : map.GetFacilities()) {
        const int region = facility->GetAnchorCell()->GetRegion();
        if (IsRegion(region))
            facilitiesByNetwork[static_cast<size_t>(GetArea(region).network)].push_back(facility);
    }
    graphIsStale = false;
}

// Gives each network the lowest id among its regions. With four regions, of which only 0 and 2 are
// joined, the numbers are 0, 1, 0 and 3.
void Routes::NumberNetworks() {
    for (MapArea& region : regions) region.network = NoRegion;
    for (int first = 0; IsRegion(first); ++first) {
        std::vector<int> frontier{first};
        while (!frontier.empty()) {
            MapArea& region = GetArea(frontier.back());
            frontier.pop_back();
            // A region can be waiting several times, once for each neighbour that led to it. This
            // check also ends a round at once when `first` was reached from a lower id.
            if (region.network != NoRegion) continue;
            region.network = first;
            frontier.insert(frontier.end(), region.neighbours.begin(), region.neighbours.end());
        }
    }
}

void Routes::EnsureGraph() {
    if (graphIsStale) BuildRegionGraph();
}

std::span<const MapArea> Routes::GetWalkRegions() {
    EnsureGraph();
    return regions;
}

bool Routes::AreConnected(int startRegion, int targetRegion) {
    EnsureGraph();
    return IsRegion(startRegion) && IsRegion(targetRegion) &&
           GetArea(startRegion).network == GetArea(targetRegion).network;
}

// The empty list is static because a reference is returned; an id that is no region gets it.
const std::vector<RatedMapObject*>& Routes::GetFacilitiesFrom(int region) {
    static const std::vector<RatedMapObject*> none;
    EnsureGraph();
    return IsRegion(region) ? facilitiesByNetwork[static_cast<size_t>(GetArea(region).network)] : none;
}

// The first search refuses steps between regions of one floor, so a longer way over other floors
// is preferred to a short one through a door. Only when it fails are such steps allowed.
std::vector<int> Routes::FindRegionRoute(int startRegion, int targetRegion) {
    std::vector<int> route = SearchRegionGraph(startRegion, targetRegion, RegionSteps::BetweenFloors);
    return route.empty() ? SearchRegionGraph(startRegion, targetRegion, RegionSteps::Any) : route;
}

// A breadth-first search, so the first way to reach the target has the fewest changes of region.
// `parents` also marks what has been seen, and the start is its own parent so that it counts as
// seen.
std::vector<int> Routes::SearchRegionGraph(int startRegion, int targetRegion, RegionSteps steps) {
    if (!AreConnected(startRegion, targetRegion)) return {};

    std::vector<int> parents(regions.size(), NoRegion);
    const auto parentOf = [&](int region) -> int& { return parents[static_cast<size_t>(region)]; };
    parentOf(startRegion) = startRegion;
    std::vector<int> queue{startRegion};
    for (size_t head = 0; head < queue.size() && parentOf(targetRegion) == NoRegion; ++head) {
        const MapArea& region = GetArea(queue[head]);
        const size_t count = region.neighbours.size();
        // Starting at a random neighbour picks among equally short ways: with three neighbours and
        // `first` 2 the order is 2, 0, 1. The count is not zero here, since a start equal to the
        // target skips the loop and otherwise the two are connected.
        const auto first = static_cast<size_t>(map.context.random.RandomInt(static_cast<int>(count)));
        for (size_t i = 0; i < count; ++i) {
            const int next = region.neighbours[(first + i) % count];
            if (parentOf(next) != NoRegion) continue;
            if (steps == RegionSteps::BetweenFloors && GetArea(next).floor == region.floor) continue;
            parentOf(next) = queue[head];
            queue.push_back(next);
        }
    }
    // Happens only when steps within a floor are refused, because the regions are known to be
    // connected.
    if (parentOf(targetRegion) == NoRegion) return {};

    // Follows the parents back: if 7 was reached from 4, and 4 from 1, the route is 7, 4, 1.
    std::vector<int> route{targetRegion};
    while (route.back() != startRegion) route.push_back(parentOf(route.back()));
    return route;
}

std::vector<FacingAnchorEntry> Routes::FindLegsBetween(int from, int to) const {
    std::vector<FacingAnchorEntry> legs;
    for (const FacingAnchor& link : map.links.GetLinkRecords()) {
        const int lower = link.lowerEntryCell->GetRegion(), upper = link.upperEntryCell->GetRegion();
        const bool leadsUp = lower == from && upper == to;
        // A link serves both directions, so it is dropped only when it fits neither.
        if (!leadsUp && (lower != to || upper != from)) continue;

        const LinkWay way = leadsUp ? LinkWay::Up : LinkWay::Down;
        if (link.linkType == LinkType::Door) {
            // Of several steps between two regions, only the first are ever taken
            if (Contains(legs, way, &FacingAnchorEntry::way)) continue;
        } else if (link.lowerEntryCell->IsOccupantTimerRunning() ||
                   link.upperExitCell->IsOccupantTimerRunning()) {
            continue;
        }
        legs.push_back({link, way});
    }
    return legs;
}

// Walks the region route from its end, as that is where the start lies: 7, 4, 1 gives the legs 1
// to 4 and 4 to 7. A route of one region or none gives an empty list, which is not a failure.
std::optional<std::vector<FacingAnchorEntry>> Routes::BuildLinkRoute(std::span<const int> regionRoute) {
    std::vector<FacingAnchorEntry> route;
    for (size_t from = regionRoute.size(); from > 1; --from) {
        const int next = regionRoute[from - 2];
        const std::vector<FacingAnchorEntry> legs = FindLegsBetween(regionRoute[from - 1], next);
        if (legs.empty()) {
            LogMap("no link leads to region ", next);
            return std::nullopt;
        }
        route.push_back(
            legs[static_cast<size_t>(map.context.random.RandomInt(static_cast<int>(legs.size())))]);
    }
    return route;
}

std::vector<vorel::IntPair> Routes::FindScreenPath(int floor, vorel::IntPair start, vorel::IntPair target,
                                                   vorel::IntPair offset) {
    const std::span<const PathPoint> path =
        FindPath(floor, ScreenToCell(start.x, start.y), ScreenToCell(target.x, target.y));
    if (path.empty()) return {};

    std::vector<vorel::IntPair> points;
    points.reserve(path.size());
    points.push_back(start);
    // Turns the path round and leaves out both ends, for which the exact points given by the
    // caller are used. Of five path points, 3, 2 and 1 are taken here.
    for (size_t i = path.size() - 2; i > 0; --i) {
        const MapCell& cell = map.RequireCell({floor, path[i].x, path[i].y});
        const bool isPlatformEdge = cell.GetKind() == ObjectKind::Platform && cell.GetRotation() != 0;
        points.push_back(isPlatformEdge ? cell.GetScreenPoint() : cell.GetScreenPoint() + offset);
    }
    points.push_back(target);
    return points;
}

}  // namespace game
