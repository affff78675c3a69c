#pragma once

#include <cstdint>
#include <limits>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/lists/GenericList.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"

namespace vorel {

/// Finds the cheapest way over a grid from a cell to the nearest of several goals, in four directions and
/// with a small charge for each turn. Searching again on a grid of the same size reuses the memory.
class GridRouteSearch {
public:
    /// The cost of entering each cell, by rows; below 0 nobody enters. The search reads it in place.
    void SetGrid(const Array<Array<int32_t>>& costs) { grid = costs; }

    /// The cells from the start to the goal, both included; null when no way leads there. `direction` is the
    /// one in which the mover stands.
    Array<IntVector3> FindRoute(const IntVector3& start, const GenericList<IntVector3>& goals,
                                int32_t direction = GridDirection::None);
    Array<IntVector3> FindRouteToCell(const IntVector3& start, const IntVector3& goal,
                                      int32_t direction = GridDirection::None);
    Array<IntVector3> FindRouteToArea(const IntVector3& start, const IntQuad& area,
                                      int32_t direction = GridDirection::None);

private:
    struct Node {
        int32_t x = 0, y = 0;
        int64_t cost = Unreached;
        int64_t estimate = Unreached;             // of the whole way through this cell
        const Node* parent = nullptr;             // the cell before it
        int32_t direction = GridDirection::None;  // of the step from there
        bool isQueued = false;
        bool isGoal = false;
    };
    static constexpr int64_t Unreached = std::numeric_limits<int64_t>::max();

    void Reset();
    bool IsInside(int32_t x, int32_t y) const;
    Node& NodeAt(const IntVector3& cell);
    void Expand(const Node& node, const GenericList<IntVector3>& goals, int32_t startDirection);
    void Enqueue(Node& node);
    static Array<IntVector3> RouteTo(const Node& goal);

    Array<Array<int32_t>> grid;
    int32_t columns = 0;
    int32_t rows = 0;
    std::vector<Node> nodes;
    std::vector<Node*> queue;  // by falling estimate: the next one stands at the end
};

}  // namespace vorel
