/*
 * Finds ways across one floor with an A* search over a grid of nodes, and remembers them. FindPath
 * answers from the cache or calls ComputePath, which searches, follows the parents back from the
 * target and thins out the straight runs. A floor's grid is built at the first search there and
 * then kept, so a change to the map counts in full only after both RemoveFloorNodes and
 * ClearCache. Results run from the target to the start and, unless empty, have at least two
 * points.
 */
#include "game/map/routes/GridPathfinder.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "game/map/GridMap.h"
#include "game/map/MapLog.h"
#include "game/map/cells/Facing.h"
#include "game/simulation/facilities/RatedMapObject.h"

namespace game {

namespace {

constexpr size_t MaxCachedPaths = 32768;

/// Stairs are climbed from the front, not crossed.
bool IsInTheWayOfStairs(const MapCell& cell, const MapCell& corner) {
    const int rotation = cell.GetRotation();
    if (StairsRotation::IsUpperEnd(rotation)) return true;
    // Below the upper end just one lane counts, the one in line with the corner. With the foot
    // side along x and the corner at (4, 7), cell (5, 7) is in the way and (5, 8) isn't.
    return IsAlongX(StairsRotation::GetFootSide(rotation)) ? cell.GetY() == corner.GetY()
                                                           : cell.GetX() == corner.GetX();
}

/// The part of a large facility that is drawn as its body.
bool IsBodyOfFacility(const MapCell& cell, const MapCell& corner) {
    const ObjectDefinition& definition = cell.CellDefinition();
    const int column = cell.GetX() - corner.GetX(), row = cell.GetY() - corner.GetY();
    // Of 4 by 4 cells the first three columns and rows count, 9 of 16, which leaves out the last
    // column and row. Of 2 by 2 it is a single cell, (0, 0) or (1, 1) by rotation.
    if (definition.width == 4 && definition.depth == 4) return column < 3 && row < 3;
    if (definition.width != 2 || definition.depth != 2) return false;
    return column == row && column == (FacesAway(cell.GetRotation()) ? 1 : 0);
}

/// Of a floor with walls of its own, such as the booking hall's.
bool LiesAlongWall(const MapCell& cell) {
    if (!cell.HasDefinitionFlag(ObjectFlag::StaysBeneath) || !cell.HasDefinitionFlag(ObjectFlag::Unwalled))
        return false;
    return std::ranges::any_of(std::array{-1, 1}, [&](int dx) {
        const MapCell* const beside = cell.GetMap().GetCellAtOffset(cell, dx, 0);
        return !beside || !beside->CellDefinitionEx(Occupant::Excluded).HasFlag(ObjectFlag::Unwalled);
    });
}

bool IsBestAvoided(const MapCell& cell) {
    // Looks at the ground alone and comes first, so that a platform edge isn't avoided, whatever
    // stands on it.
    const bool isPlatformEdge = cell.GetKindEx(Occupant::Excluded) == ObjectKind::Platform &&
                                cell.GetRotationEx(Occupant::Excluded) != 0;
    if (isPlatformEdge) return false;
    if (const RatedMapObject* const object = cell.GetOccupant()) {
        const MapCell& corner = *object->GetFootprint().front();
        if (cell.GetKind() == ObjectKind::Stairs) return IsInTheWayOfStairs(cell, corner);
        if (cell.GetKind() == ObjectKind::Facility) return IsBodyOfFacility(cell, corner);
    }
    return LiesAlongWall(cell);
}

bool IsWalkable(const MapCell& cell) {
    return !cell.IsVoid() && !cell.HasDefinitionFlag(ObjectFlag::Blocked) &&
           !cell.CellDefinitionEx(Occupant::Excluded).HasFlag(ObjectFlag::Blocked);
}

bool AreInLine(PathPoint a, PathPoint b, PathPoint c) {
    return (a.x == b.x && b.x == c.x) || (a.y == b.y && b.y == c.y);
}

/// Of every straight run, the first cell and the last two stay.
void Straighten(std::vector<PathPoint>& path) {
    size_t kept = 1;
    for (size_t next = 1; next < path.size(); ++next) {
        // Looks two cells ahead from the last one kept. Five cells in a row, 0 to 4, leave 0, 3
        // and 4, since from 3 on there aren't two more to look at.
        if (next + 2 < path.size() && AreInLine(path[kept - 1], path[next + 1], path[next + 2])) continue;
        path[kept++] = path[next];
    }
    path.resize(kept);
}

/// A new node is never better than the one it was met from, and mostly the worst so far: this beats a heap.
void InsertInOrder(std::vector<uint64_t>& sorted, uint64_t key) {
    size_t place = sorted.size();
    sorted.push_back(key);
    for (; place > 0 && sorted[place - 1] > key; --place) sorted[place] = sorted[place - 1];
    sorted[place] = key;
}

// Packs five numbers of 8 bits each, so each must lie between 0 and 255 for keys to differ: floor
// 1, (2, 3) to (4, 5) gives 0x0102030405.
uint64_t CacheKey(int floor, vorel::IntPair start, vorel::IntPair target) {
    uint64_t key = 0;
    for (const int part : {floor, start.x, start.y, target.x, target.y})
        key = key << 8 | static_cast<uint8_t>(part);
    return key;
}

}  // namespace

std::span<const PathPoint> GridPathfinder::FindPath(int floor, vorel::IntPair start, vorel::IntPair target) {
    if (!map.IsInsideFloorArray(floor, start.x, start.y) ||
        !map.IsInsideFloorArray(floor, target.x, target.y))
        return {};

    const uint64_t key = CacheKey(floor, start, target);
    if (const auto known = cache.find(key); known != cache.end()) return known->second;
    // The span returned points into the cache, so a later call may end its life by clearing a full
    // one. Failures are kept too, as empty paths.
    if (cache.size() >= MaxCachedPaths) ClearCache();
    return cache.emplace(key, ComputePath(floor, start, target)).first->second;
}

std::vector<PathPoint> GridPathfinder::ComputePath(int floor, vorel::IntPair start, vorel::IntPair target) {
    NodeGrid& grid = GetGrid(floor);
    const int first = grid.IndexOf(start.x, start.y), last = grid.IndexOf(target.x, target.y);
    if (first == last) return std::vector<PathPoint>(2, grid[first].point);
    if (!Search(grid, first, last)) {
        LogMap("no way from ", start.x, ", ", start.y, " to ", target.x, ", ", target.y);
        return {};
    }

    std::vector<PathPoint> path;
    for (int index = last; index != first; index = grid[index].parent) path.push_back(grid[index].point);
    path.push_back(grid[first].point);
    Straighten(path);
    return {path.begin(), path.end()};  // without the room of those left out
}

bool GridPathfinder::Search(NodeGrid& grid, int start, int target) {
    // Just the target is tested: a start on a blocked cell can still have a way off it.
    if (!grid[target].walkable) return false;

    const PathPoint goal = grid[target].point;
    uint16_t nodesMet = 0;
    const auto enter = [&](int index, int parent, int32_t g) {
        PathNode& node = grid[index];
        // A stamp from another search marks the node as not yet met, which saves clearing the
        // whole grid each time.
        if (node.search != search) {
            node.search = search;
            node.order = nodesMet++;
            node.closed = false;
        } else if (node.closed || g >= node.g) {
            return;
        }
        node.g = g;
        node.parent = static_cast<uint16_t>(parent);
        const int32_t estimate = g + std::abs(node.point.x - goal.x) + std::abs(node.point.y - goal.y);
        // The key sorts by estimate, then by the order of meeting, and carries the node's index in
        // its low 16 bits, where the loop below picks it up. A better way adds a second key; the
        // old one stays and is skipped once the node is closed.
        InsertInOrder(open,
                      static_cast<uint64_t>(estimate) << 32 | uint64_t{node.order} << 16 |
                          static_cast<uint64_t>(index));
    };

    ++search;
    open.clear();
    enter(start, start, grid[start].cost);
    for (size_t best = 0; best < open.size(); ++best) {
        const int index = static_cast<uint16_t>(open[best]);
        PathNode& current = grid[index];
        if (std::exchange(current.closed, true)) continue;  // met again by a better way

        for (const int next : {index - grid.stride, index - 1, index + 1, index + grid.stride}) {
            // The search ends as soon as the target is a neighbour. Its own cost is left out, as
            // it would be the same from every side.
            if (next == target) {
                grid[target].parent = static_cast<uint16_t>(index);
                return true;
            }
            if (grid[next].walkable) enter(next, index, current.g + 1 + grid[next].cost);
        }
    }
    return false;
}

int32_t GridPathfinder::GetEntryCost(int floor, int x, int y) const {
    const MapCell& cell = map.RequireCell({floor, x, y});
    // Avoided cells stay walkable, so a way that has no other choice can still cross them.
    return IsBestAvoided(cell) ? DetourCost : cell.CellDefinition().pathCost;
}

GridPathfinder::NodeGrid& GridPathfinder::GetGrid(int floor) {
    const auto slot = static_cast<size_t>(floor);
    if (slot >= grids.size() || grids[slot].nodes.empty()) BuildFloorNodes(floor);
    return grids[slot];
}

void GridPathfinder::BuildFloorNodes(int floor) {
    const MapFloor& cells = map.GetFloor(floor);
    grids.resize(static_cast<size_t>(map.GetFloorCount()));
    NodeGrid& grid = grids[static_cast<size_t>(floor)];
    // The two spare columns and rows form a rim, so that stepping by 1 or by a stride from an edge
    // cell stays within the nodes. A floor of 10 by 8 cells gets a stride of 12 and 120 nodes.
    grid.stride = cells.GetWidth() + 2;
    grid.nodes.assign(static_cast<size_t>(grid.stride * (cells.GetHeight() + 2)), {});

    for (int y = 0; y < cells.GetHeight(); ++y) {
        for (int x = 0; x < cells.GetWidth(); ++x) {
            PathNode& node = grid[grid.IndexOf(x, y)];
            node.point = {static_cast<int8_t>(x), static_cast<int8_t>(y)};
            const MapCell* const cell = cells.GetCell(x, y);
            node.walkable = cell && IsWalkable(*cell);
            if (node.walkable) node.cost = GetEntryCost(floor, x, y);
        }
    }
}

void GridPathfinder::RemoveFloorNodes(int floor) {
    if (floor >= 0 && floor < std::ssize(grids)) grids[static_cast<size_t>(floor)].nodes.clear();
}

void GridPathfinder::ClearCache() {
    if (!cache.empty()) cache.clear();
}

}  // namespace game
