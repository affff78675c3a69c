/*
 * Runs a best-first search over a grid of cell costs. FindRouteToCell and FindRouteToArea only
 * build a goal list for FindRoute, which resets the nodes, marks the goals and queues the start.
 * It then takes the node with the lowest estimate, and Expand offers its neighbours a way through
 * it, until a goal comes up or the queue runs dry. The queue and the parent links point into
 * `nodes`, so that vector must not be resized during a search.
 */
#include "library/foundation/maths/GridRouteSearch.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <string>

namespace vorel {

namespace {

constexpr int64_t CostOfCell = 100;  // for each unit of the grid's value
constexpr int64_t CostOfTurn = 10;
// Stays below the true rest of the way where cells cost 1 or more, since entering one then costs
// at least 100.
constexpr int64_t EstimatePerCell = 10;

int64_t DistanceToNearest(const GenericList<IntVector3>& goals, int32_t x, int32_t y) {
    int64_t nearest = std::numeric_limits<int64_t>::max();
    for (const IntVector3& goal : goals.Span())
        nearest = std::min(nearest, std::abs(int64_t{x} - goal.x) + std::abs(int64_t{y} - goal.y));
    return nearest;
}

}  // namespace

Array<IntVector3> GridRouteSearch::FindRoute(const IntVector3& start, const GenericList<IntVector3>& goals,
                                             int32_t direction) {
    Reset();
    for (const IntVector3& goal : goals.Span()) NodeAt(goal).isGoal = true;
    Node& first = NodeAt(start);
    // DistanceToNearest gives the largest int64 for an empty list, and multiplying that in Expand
    // would overflow.
    if (goals.Span().empty()) return nullptr;
    first.cost = 0;
    first.estimate = 0;
    Enqueue(first);

    while (!queue.empty()) {
        Node& node = *queue.back();
        queue.pop_back();
        node.isQueued = false;
        if (node.isGoal) return RouteTo(node);
        Expand(node, goals, direction);
    }
    return nullptr;
}

Array<IntVector3> GridRouteSearch::FindRouteToCell(const IntVector3& start, const IntVector3& goal,
                                                   int32_t direction) {
    return FindRoute(start, {goal}, direction);
}

Array<IntVector3> GridRouteSearch::FindRouteToArea(const IntVector3& start, const IntQuad& area,
                                                   int32_t direction) {
    GenericList<IntVector3> goals;
    for (int32_t y = area.y; y < area.Bottom(); ++y)
        for (int32_t x = area.x; x < area.Right(); ++x) goals.Add({x, y, 0});
    return FindRoute(start, goals, direction);
}

void GridRouteSearch::Reset() {
    rows = grid.Length();
    // The first row sets the width for the whole grid, so the other rows must be as long.
    columns = grid[0].Length();
    queue.clear();
    nodes.assign(static_cast<size_t>(rows) * static_cast<size_t>(columns), Node());
    Node* node = nodes.data();
    for (int32_t y = 0; y < rows; ++y) {
        for (int32_t x = 0; x < columns; ++x, ++node) {
            node->x = x;
            node->y = y;
        }
    }
}

bool GridRouteSearch::IsInside(int32_t x, int32_t y) const {
    return x >= 0 && x < columns && y >= 0 && y < rows;
}

GridRouteSearch::Node& GridRouteSearch::NodeAt(const IntVector3& cell) {
    if (!IsInside(cell.x, cell.y))
        throw IndexError("route: cell (" + std::to_string(cell.x) + ", " + std::to_string(cell.y) +
                         ") is outside the grid");
    return nodes[static_cast<size_t>(cell.y) * static_cast<size_t>(columns) + static_cast<size_t>(cell.x)];
}

void GridRouteSearch::Expand(const Node& node, const GenericList<IntVector3>& goals, int32_t startDirection) {
    for (int32_t direction = 0; direction < GridDirection::Count; ++direction) {
        const auto [dx, dy] = GridDirection::NeighbourOffsets[direction];
        const int32_t x = node.x + dx;
        const int32_t y = node.y + dy;
        if (!IsInside(x, y) || grid[y][x] < 0) continue;

        const int32_t before = node.parent ? node.direction : startDirection;
        int64_t turns = before == GridDirection::None || before == direction ? 0 : 1;
        // On the first step a half turn counts twice. Facing Up (0), a step Down (2) into a cell
        // of value 1 costs 100 + 20, a step Right (1) 100 + 10.
        if (!node.parent && turns > 0 && (before - direction) % 2 == 0) turns = 2;

        const int64_t cost = node.cost + CostOfCell * grid[y][x] + CostOfTurn * turns;
        Node& neighbour = NodeAt({x, y, 0});
        // A tie passes: the later way takes over parent and direction, and the cell is queued
        // again even if it was expanded before.
        if (cost > neighbour.cost) continue;
        neighbour.cost = cost;
        neighbour.estimate = cost + EstimatePerCell * DistanceToNearest(goals, x, y);
        neighbour.parent = &node;
        neighbour.direction = direction;
        Enqueue(neighbour);
    }
}

// The caller has already changed the estimate, so a queued node may stand out of order. It must
// leave the queue before partition_point, which relies on the order.
void GridRouteSearch::Enqueue(Node& node) {
    // Among equals, a cell that was reached anew goes first and one that joins goes last.
    if (node.isQueued) queue.erase(std::ranges::find(queue, &node));
    const auto place = std::ranges::partition_point(queue, [&](const Node* other) {
        return node.isQueued ? other->estimate >= node.estimate : other->estimate > node.estimate;
    });
    queue.insert(place, &node);
    // Set only now, because the comparison above asks whether the node was queued before.
    node.isQueued = true;
}

Array<IntVector3> GridRouteSearch::RouteTo(const Node& goal) {
    std::vector<IntVector3> route;
    for (const Node* node = &goal; node; node = node->parent) route.push_back({node->x, node->y, 0});
    std::ranges::reverse(route);
    return Array<IntVector3>::Of(route);
}

}  // namespace vorel
