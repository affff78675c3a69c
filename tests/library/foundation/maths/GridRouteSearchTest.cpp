#include <gtest/gtest.h>

#include <string>
#include <string_view>

#include "library/foundation/maths/GridRouteSearch.h"

namespace vorel {
namespace {

/// Digits are the costs of the cells, '#' is a wall.
Array<Array<int32_t>> Grid(std::initializer_list<std::string_view> rows) {
    Array<Array<int32_t>> grid(static_cast<int32_t>(rows.size()));
    int32_t y = 0;
    for (const std::string_view row : rows) {
        Array<int32_t>& cells = grid[y++] = Array<int32_t>(static_cast<int32_t>(row.size()));
        for (int32_t x = 0; x < cells.Length(); ++x) cells[x] = row[x] == '#' ? -1 : row[x] - '0';
    }
    return grid;
}

std::string Steps(const Array<IntVector3>& route) {
    if (route.IsNull()) return "none";
    std::string steps;
    for (const IntVector3& cell : route) steps += std::to_string(cell.x) + std::to_string(cell.y) + " ";
    return steps;
}

TEST(GridRouteSearch, FindsTheCheapestWay) {
    const struct {
        const char* name;
        Array<Array<int32_t>> grid;
        IntVector3 start;
        GenericList<IntVector3> goals;
        int32_t direction;
        const char* expected;
    } cases[] = {
        {"straight", Grid({"1111", "1111"}), {0, 0}, {{3, 0}}, -1, "00 10 20 30 "},
        {"around a wall", Grid({"1#1", "1#1", "111"}), {0, 0}, {{2, 0}}, -1, "00 01 02 12 22 21 20 "},
        {"through a gap or over costly ground",
         Grid({"191", "111"}),
         {0, 0},
         {{2, 0}},
         -1,
         "00 01 11 21 20 "},
        {"keeps its direction, right", Grid({"111", "111"}), {0, 0}, {{1, 1}}, 1, "00 10 11 "},
        {"keeps its direction, down", Grid({"111", "111"}), {0, 0}, {{1, 1}}, 2, "00 01 11 "},
        {"to the nearer goal", Grid({"11111"}), {1, 0}, {{4, 0}, {0, 0}}, -1, "10 00 "},
        {"already there", Grid({"11"}), {0, 0}, {{0, 0}}, -1, "00 "},
        {"out of a wall", Grid({"#1"}), {0, 0}, {{1, 0}}, -1, "00 10 "},
        {"walled in", Grid({"1#1", "##1"}), {0, 0}, {{2, 0}}, -1, "none"},
        {"nowhere to go", Grid({"11"}), {0, 0}, {}, -1, "none"},
    };
    GridRouteSearch search;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        search.SetGrid(c.grid);
        EXPECT_EQ(Steps(search.FindRoute(c.start, c.goals, c.direction)), c.expected);
        EXPECT_EQ(Steps(search.FindRoute(c.start, c.goals, c.direction)), c.expected) << "again";
    }
}

TEST(GridRouteSearch, ReachesTheEdgeOfAnArea) {
    GridRouteSearch search;
    search.SetGrid(Grid({"11111", "11111", "11111"}));
    EXPECT_EQ(Steps(search.FindRouteToArea({0, 1}, {3, 0, 2, 3})), "01 11 21 31 ");
}

TEST(GridRouteSearch, FindsItsWayInALargeOpenHall) {
    GridRouteSearch search;
    Array<Array<int32_t>> grid(120);
    for (auto& row : grid) {
        row = Array<int32_t>(120);
        for (int32_t& cost : row) cost = 1;
    }
    search.SetGrid(grid);
    EXPECT_EQ(search.FindRouteToCell({0, 0}, {119, 119}).Length(), 239);
}

TEST(GridRouteSearch, RefusesCellsOutsideTheGrid) {
    GridRouteSearch search;
    EXPECT_THROW(search.FindRouteToCell({0, 0}, {0, 0}), NullError);
    search.SetGrid(Grid({}));
    EXPECT_THROW(search.FindRouteToCell({0, 0}, {0, 0}), IndexError);
    search.SetGrid(Grid({"11"}));
    EXPECT_THROW(search.FindRouteToCell({0, 0}, {2, 0}), IndexError);
    EXPECT_THROW(search.FindRouteToCell({0, -1}, {0, 0}), IndexError);
}

}  // namespace
}  // namespace vorel
