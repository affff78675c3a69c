#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "game/map/cells/GridRect.h"

namespace game {

class GridMap;
class MapCell;
class TokenReader;

/// One storey of the map: a grid of cells, which the map owns. Only a layout that has just been read can have
/// empty slots.
class MapFloor {
public:
    static constexpr int MaxSide = 127;  // cells

    MapFloor(GridMap& map, int index, int width = 0, int height = 0);

    int GetIndex() const { return index; }
    void SetIndex(int newIndex);  // moves its cells along
    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    GridRect GetRect() const { return {0, 0, width, height}; }

    bool Contains(int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
    /// Null outside, and for an empty slot.
    MapCell* GetCell(int x, int y) const { return Contains(x, y) ? cells[SlotOf(x, y)] : nullptr; }
    /// Fills an empty slot; outside is an error.
    MapCell& EnsureCell(int x, int y);
    void FillEmptySlots();
    std::span<MapCell* const> GetCells() const { return cells; }  // row by row
    std::span<MapCell* const> GetRow(int y) const;

    /// One more than the key of the last area that can be bought here; 0 while the floor is closed.
    int GetFloorValue() const { return floorValue; }
    void SetFloorValue(int value) { floorValue = value; }
    void RaiseFloorValue() { ++floorValue; }

    // Where the player may build

    const GridRect& GetUsableRect() const { return usable; }
    void SetUsableRect(int x, int y, int endX, int endY) { usable = {x, y, endX - x, endY - y}; }
    void ResetUsableRect() { usable = GetRect(); }
    void ShiftUsableRect(int dx, int dy);

    /// Leaves the usable rectangle as it is.
    void Resize(int newWidth, int newHeight);
    /// Moves the cells from (fromX, fromY) on to the right and down, as far as the grid has room for them.
    void ShiftCells(int fromX, int fromY, int dx, int dy);

    /// For developers: logs the probes, and finds the first of the top (`Up`) or bottom row (`Down`).
    MapCell* FindFlaggedCell(int direction) const;

    void ReadTokens(TokenReader& reader);
    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    size_t SlotOf(int x, int y) const { return static_cast<size_t>(y * width + x); }
    void ClearGrid(int newWidth, int newHeight);

    GridMap* map;
    int index;
    int width = 0, height = 0;
    std::vector<MapCell*> cells;
    int floorValue = 0;
    GridRect usable;
};

}  // namespace game
