#pragma once

#include "library/foundation/maths/Vectors.h"

// A cell is a diamond on the screen: x runs down to the right, y down to the left. All points here are map
// pixels within one floor; `GridMap::FloorOffsetPixels` tells how far that floor is lifted.

namespace game {

constexpr int CellWidth = 60;
constexpr int CellHeight = 30;
constexpr int HalfCellWidth = CellWidth / 2;
constexpr int HalfCellHeight = CellHeight / 2;

// The upper left corner of the box around a cell's diamond

constexpr int IsoScreenX(int x, int y) {
    return (x - y) * HalfCellWidth;
}
constexpr int IsoScreenY(int x, int y) {
    return (x + y) * HalfCellHeight;
}
constexpr vorel::IntPair IsoScreenPoint(int x, int y) {
    return {IsoScreenX(x, y), IsoScreenY(x, y)};
}

/// A point `u` steps along x and `v` along y from a cell's centre; 15 steps are one cell.
constexpr vorel::IntPair CellToScreenPointFine(int x, int y, int u, int v) {
    return {IsoScreenX(x, y) + HalfCellWidth + (u - v) * 2, IsoScreenY(x, y) + HalfCellHeight + u + v};
}

/// The centre of a cell.
constexpr vorel::IntPair CellToScreenPoint(int x, int y) {
    return CellToScreenPointFine(x, y, 0, 0);
}

// Along the cell axes: a cell is 60 units of U and 30 of V

constexpr int IsoAxisU(int x, int y) {
    return x + 2 * y;
}
constexpr int IsoAxisV(int x, int y) {
    return y - x / 2;
}

// Back from the axes to the screen's x and y

/// The column and row under a point; they may lie outside every floor.
constexpr vorel::IntPair ScreenToCell(int screenX, int screenY) {
    constexpr int Bias = 100;  // half cells: keeps what the first division rounds from being negative
    const int u = IsoAxisU(screenX, screenY) + (Bias - 1) * HalfCellWidth;
    const int v = IsoAxisV(screenX, screenY) + (Bias + 1) * HalfCellHeight;
    return {(u / HalfCellWidth - Bias) / 2, (v / HalfCellHeight - Bias) / 2};
}

enum class FirstLeg { AlongY, AlongX };

/// The corner of a way between two points that follows one cell axis and then the other.
constexpr vorel::IntPair IsoPairConvert(vorel::IntPair from, vorel::IntPair to, FirstLeg firstLeg) {
    const vorel::IntPair columnOf = firstLeg == FirstLeg::AlongX ? to : from;
    const vorel::IntPair rowOf = firstLeg == FirstLeg::AlongX ? from : to;
    const int halfU = IsoAxisU(columnOf.x, columnOf.y) / 2;
    const int v = IsoAxisV(rowOf.x, rowOf.y);
    return {halfU - v, (halfU + v) / 2};
}

// Nothing asks for these now

// Along the cell axes
constexpr vorel::IntPair ScreenToIsoAxes(int x, int y) {
    return {IsoAxisU(x, y), IsoAxisV(x, y)};
}

// Back from the axes to the screen's x and y
constexpr int IsoHalfDiff(int u, int v) {
    return u / 2 - v;
}
constexpr int IsoHalfSum(int u, int v) {
    return (v + u / 2) / 2;
}

}  // namespace game
