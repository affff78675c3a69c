#pragma once

#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

#include "library/foundation/maths/Vectors.h"

namespace game {

class GridMap;

/// A cell of a route.
struct PathPoint {
    int8_t x = 0, y = 0;

    friend bool operator==(const PathPoint&, const PathPoint&) = default;
};

/// Finds the cheapest way between two cells of one floor, and remembers it until a floor changes.
class GridPathfinder {
public:
    /// Of a cell that is crossed only when there is no other way.
    static constexpr int32_t DetourCost = 5000;

    explicit GridPathfinder(const GridMap& map) : map(map) {}

    /// From the target back to the start, without the inner cells of straight runs; empty when there is no
    /// way or either end lies outside the floor. It holds until the next call.
    std::span<const PathPoint> FindPath(int floor, vorel::IntPair start, vorel::IntPair target);
    int32_t GetEntryCost(int floor, int x, int y) const;

    void BuildFloorNodes(int floor);
    /// They are built again by the next search there.
    void RemoveFloorNodes(int floor);
    void ClearCache();

private:
    /// One cell, and what the search that came last has found out about it.
    struct PathNode {
        int32_t cost = 0;     // of entering
        int32_t g = 0;        // of the best known way from the start
        uint32_t search = 0;  // to which `g`, `parent`, `order` and `closed` belong
        uint16_t parent = 0;
        uint16_t order = 0;  // in which the search first met it: of equally good nodes the earlier one wins
        PathPoint point;
        bool walkable = false;
        bool closed = false;
    };

    /// The nodes of a floor within a rim of unwalkable ones, so that every cell has four neighbours.
    struct NodeGrid {
        int stride = 0;
        std::vector<PathNode> nodes;

        int IndexOf(int x, int y) const { return (y + 1) * stride + x + 1; }
        PathNode& operator[](int index) { return nodes[static_cast<size_t>(index)]; }
    };

    NodeGrid& GetGrid(int floor);
    bool Search(NodeGrid& grid, int start, int target);
    std::vector<PathPoint> ComputePath(int floor, vorel::IntPair start, vorel::IntPair target);

    const GridMap& map;
    std::vector<NodeGrid> grids;  // by floor; without nodes while out of date
    uint32_t search = 0;
    std::vector<uint64_t> open;  // estimate, order and node in one number, rising
    std::unordered_map<uint64_t, std::vector<PathPoint>> cache;
};

}  // namespace game
