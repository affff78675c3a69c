/*
 * Keeps a grid of covered cells for each floor and answers whether a box on a lower floor is
 * wholly hidden. Reset must come first, as it sizes the grid; then Cover marks cells, and Hides
 * sees only what has been marked so far.
 */
#include "game/field/painting/FloorCover.h"

#include <algorithm>

#include "game/map/GridMap.h"

namespace game {
namespace {

constexpr int CellsPerFloor = GridMap::StandardFloorHeight / CellHeight;  // by which the next one is shifted

// Rounds towards minus infinity: -1 by 40 gives -1, where plain division would give 0 and put
// points left of the map in its first column.
constexpr int DivideDown(int value, int divisor) {
    return value / divisor - (value % divisor < 0 ? 1 : 0);
}

/// The column and the row of floor 0 under a point, also far outside the map.
constexpr int ColumnAt(int x, int y) {
    return DivideDown(2 * y + (x - HalfCellWidth), CellWidth);
}
constexpr int RowAt(int x, int y) {
    return DivideDown(2 * y - (x - HalfCellWidth), CellWidth);
}

}  // namespace

void FloorCover::Reset(int floorCount, int newWidth, int newHeight) {
    width = newWidth;
    height = newHeight;
    highestFloor = -1;
    cells.assign(static_cast<size_t>(floorCount * width * height), false);
}

void FloorCover::Cover(int floor, int x, int y) {
    // The index is checked, so a cell beyond the grid throws instead of marking another.
    cells.at((floor * height + y) * width + x) = true;
    highestFloor = std::max(highestFloor, floor);
}

bool FloorCover::Hides(int floor, const vorel::IntRect& box) const {
    if (floor >= highestFloor) return false;

    // Columns grow to the right and downward, rows to the left and downward. So the four corners
    // of the box bound the diamond of cells around it.
    const int left = ColumnAt(box.x, box.y), right = ColumnAt(box.Right(), box.Bottom());
    const int top = RowAt(box.Right(), box.y), bottom = RowAt(box.x, box.Bottom());
    for (int above = floor + 1; above <= highestFloor; ++above) {
        // A floor is drawn higher up the screen, so the same point falls on a cell further along
        // in both directions.
        const int shift = above * CellsPerFloor;
        if (IsCovered(above, left + shift, top + shift, right + shift, bottom + shift)) return true;
    }
    return false;
}

bool FloorCover::IsCovered(int floor, int left, int top, int right, int bottom) const {
    // Beyond the map nothing covers, so a box that sticks out counts as seen.
    if (left < 0 || top < 0 || right >= width || bottom >= height) return false;
    for (int y = top; y <= bottom; ++y) {
        const auto row = cells.begin() + (floor * height + y) * width;
        if (std::find(row + left, row + right + 1, false) != row + right + 1) return false;
    }
    return true;
}

}  // namespace game
