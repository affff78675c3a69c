/*
 * Keeps a storey as a row-by-row vector of pointers to cells that the map makes and owns. A cell
 * also knows its own position, so moving one means moving its pointer and then telling it where it
 * is; a change of index does the latter for the whole floor. Replacing or shifting the grid is
 * reported through NoteGridChanged. A layout read from tokens may leave slots empty until
 * EnsureCell fills them, while the saved form holds a full grid.
 */
#include "game/map/cells/MapFloor.h"

#include <string>
#include <utility>

#include "game/data/tables/TokenReader.h"
#include "game/map/GridMap.h"
#include "game/map/MapLog.h"
#include "game/map/storage/MapStorage.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;
using vorel::GridDirection;

// Resize leaves the usable rectangle alone, so a new floor has to open its full size afterwards.
MapFloor::MapFloor(GridMap& map, int index, int width, int height) : map(&map), index(index) {
    Resize(width, height);
    ResetUsableRect();
}

void MapFloor::SetIndex(int newIndex) {
    index = newIndex;
    for (MapCell* cell : cells) {
        if (cell) cell->SetPosition({index, cell->GetX(), cell->GetY()});
    }
    map->NoteGridChanged();
}

MapCell& MapFloor::EnsureCell(int x, int y) {
    if (!Contains(x, y))
        throw vorel::IndexError("map: " + std::to_string(x) + ", " + std::to_string(y) + " is off the floor");
    MapCell*& slot = cells[SlotOf(x, y)];
    if (!slot) slot = &map->MakeCell({index, x, y});
    return *slot;
}

void MapFloor::FillEmptySlots() {
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) EnsureCell(x, y);
    }
}

// On a floor 10 wide, row 2 is slots 20 to 29. A row outside gives an empty span.
std::span<MapCell* const> MapFloor::GetRow(int y) const {
    if (y < 0 || y >= height) return {};
    return GetCells().subspan(SlotOf(0, y), static_cast<size_t>(width));
}

void MapFloor::ShiftUsableRect(int dx, int dy) {
    usable.x += dx;
    usable.y += dy;
}

void MapFloor::ClearGrid(int newWidth, int newHeight) {
    CheckRange(newWidth, 0, MaxSide, "a floor's width");
    CheckRange(newHeight, 0, MaxSide, "a floor's height");
    width = newWidth;
    height = newHeight;
    // SlotOf uses the new width, so both sides must be set before this: 12 by 8 gives 96 slots.
    // Only pointers are dropped; the cells stay with the map.
    cells.assign(SlotOf(0, height), nullptr);
    map->NoteGridChanged();
}

void MapFloor::Resize(int newWidth, int newHeight) {
    // The copy keeps the old pointers and the old width, both of which ClearGrid replaces. Going
    // from 10 to 12 wide, the cell at 3, 2 moves from slot 23 to slot 27. Slots that were empty
    // stay so.
    const MapFloor old = *this;
    ClearGrid(newWidth, newHeight);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x)
            cells[SlotOf(x, y)] = old.Contains(x, y) ? old.GetCell(x, y) : &map->MakeCell({index, x, y});
    }
}

void MapFloor::ShiftCells(int fromX, int fromY, int dx, int dy) {
    if (dx == 0 && dy == 0) return;
    // Runs from the far corner back, so that a cell is picked up before another lands in its slot.
    // Shifting by 1 on a floor 5 wide from column 2, column 3 goes to 4, then 2 goes to 3, and
    // column 2 gets a new cell. The old cell of column 4 drops out of the grid.
    for (int y = height - 1; y >= fromY; --y) {
        for (int x = width - 1; x >= fromX; --x) {
            if (!Contains(x, y) || !Contains(x + dx, y + dy)) continue;
            MapCell* const moved = std::exchange(cells[SlotOf(x, y)], &map->MakeCell({index, x, y}));
            if (moved) moved->SetPosition({index, x + dx, y + dy});
            cells[SlotOf(x + dx, y + dy)] = moved;
        }
    }
    map->NoteGridChanged();
}

// The scan goes row by row, so the leftmost probe of the wanted row wins, and later ones are no
// longer logged.
MapCell* MapFloor::FindFlaggedCell(int direction) const {
    LogMap("floor of ", width, " by ", height);
    for (MapCell* cell : cells) {
        if (!cell || !cell->HasFlag(CellFlag::Probe)) continue;
        LogMap("probe in row ", cell->GetY());
        if (direction == GridDirection::Up && cell->GetY() == 0) return cell;
        if (direction == GridDirection::Down && cell->GetY() == height - 1) return cell;
    }
    return nullptr;
}

void MapFloor::ReadTokens(TokenReader& reader) {
    // The side is cut to a signed byte, so 200 becomes -56 and falls outside the range that
    // ClearGrid checks.
    const auto newWidth = static_cast<int8_t>(reader.NextInt());
    ClearGrid(newWidth, static_cast<int8_t>(reader.NextInt()));

    std::vector<bool> present;
    for (int bytes = reader.NextInt(); bytes > 0; --bytes) {
        const int bits = reader.NextInt();
        // The lowest bit comes first: a byte of 5 marks slots 0 and 2. Bits left over in the last
        // byte are ignored, and an absent cell has no tokens at all.
        for (int bit = 0; bit < 8; ++bit) present.push_back(((bits >> bit) & 1) != 0);
    }
    if (present.size() < cells.size()) throw vorel::FormatError("map: a floor has too few presence bytes");

    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            if (present[SlotOf(x, y)]) EnsureCell(x, y).ReadTokens(reader);
        }
    }
    ResetUsableRect();
}

void MapFloor::Write(vorel::OutputStream& output) const {
    WriteInts(output, {width, height});
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) map->RequireCell({index, x, y}).Write(output);
    }
    // The far corner is stored inclusive: a usable rectangle at 2, 3 of 5 by 4 cells is written as
    // 2, 3, 6, 6.
    const GridRect farCorner = usable.ToInclusive();
    WriteInts(output, {floorValue, usable.x, usable.y, farCorner.x, farCorner.y});
}

void MapFloor::Read(vorel::InputStream& input) {
    const int32_t newWidth = BinarySerializer::ReadInt32(input);
    ClearGrid(newWidth, BinarySerializer::ReadInt32(input));
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) EnsureCell(x, y).Read(input);
    }
    floorValue = ReadInRange(input, 0, MaxSide, "the count of a floor's areas");
    const int32_t minX = ReadInRange(input, 0, width, "a floor's first usable column");
    const int32_t minY = ReadInRange(input, 0, height, "a floor's first usable row");
    // The last column may be one less than the first, which is how an empty rectangle is stored.
    // Adding 1 below turns the inclusive corner back into an end.
    const int32_t maxX = ReadInRange(input, minX - 1, width - 1, "a floor's last usable column");
    const int32_t maxY = ReadInRange(input, minY - 1, height - 1, "a floor's last usable row");
    SetUsableRect(minX, minY, maxX + 1, maxY + 1);
}

}  // namespace game
