/*
 * Files items under the fixed-size cells that their bounds touch, so that a query looks only at
 * the cells of the asked rectangle. Each item remembers its grid and the cells it was last filed
 * under, and moving or removing it works from that memory. An item whose bounds change must
 * therefore be passed to `Update`, or queries go on finding it at its old cells.
 */
#include "library/device/pointer/SpatialGrid.h"

#include <algorithm>
#include <climits>

#include "library/foundation/maths/BitUtil.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

// Division cuts toward zero, so without the subtraction both sides of 0 would share a cell: with
// cells of 10, 5 gives 0 and -5 gives 0 - 1 = -1.
int32_t CellOf(int32_t position, int32_t size) {
    return position / size - (position < 0 ? 1 : 0);
}

}  // namespace

SpatialGridItem::~SpatialGridItem() {
    // The derived part is already gone here, so `Remove` must not ask for the bounds; it uses the
    // stored cells.
    if (grid) grid->Remove(*this);
}

SpatialGrid::SpatialGrid(int32_t cellWidth, int32_t cellHeight)
    : cellWidth(cellWidth), cellHeight(cellHeight), reach{INT_MAX, INT_MAX, INT_MIN, INT_MIN} {
    if (cellWidth <= 0 || cellHeight <= 0) throw Error("spatial grid: cells without a size");
}
SpatialGrid::~SpatialGrid() {
    // Items that outlive the grid would otherwise call `Remove` on it from their destructors.
    for (SpatialGridItem* item : items) item->grid = nullptr;
}

SpatialGrid::Cells SpatialGrid::CellsOf(const IntRect& area) const {
    return {CellOf(area.x, cellWidth),
            CellOf(area.y, cellHeight),
            CellOf(area.Right() - 1, cellWidth),
            CellOf(area.Bottom() - 1, cellHeight)};
}

void SpatialGrid::Add(SpatialGridItem& item) {
    const std::optional<IntRect> bounds = item.GetBounds();
    if (!bounds) return;
    if (item.grid) item.grid->Remove(item);
    item.grid = this;
    item.cells = CellsOf(*bounds);
    items.insert(&item);
    File(item, Nowhere);
}

void SpatialGrid::Remove(SpatialGridItem& item) {
    if (item.grid != this) return;
    TakeOut(item, Nowhere);
    items.erase(&item);
    item.grid = nullptr;
}

void SpatialGrid::Update(SpatialGridItem& item) {
    if (item.grid != this) return Add(item);
    const std::optional<IntRect> bounds = item.GetBounds();
    if (!bounds) return;
    const Cells before = item.cells, now = CellsOf(*bounds);
    if (now == before) return;
    // `item.cells` must still hold the old cells here. Going from columns 0-1 to 1-2, column 0 is
    // emptied, 2 is filled and 1 is left alone.
    TakeOut(item, now);
    item.cells = now;
    File(item, before);
}

void SpatialGrid::File(SpatialGridItem& item, const Cells& except) {
    const Cells& cells = item.cells;
    reach = {std::min(reach.left, cells.left),
             std::min(reach.top, cells.top),
             std::max(reach.right, cells.right),
             std::max(reach.bottom, cells.bottom)};
    for (int32_t y = cells.top; y <= cells.bottom; ++y)
        for (int32_t x = cells.left; x <= cells.right; ++x)
            if (!except.Contains(x, y)) itemsByCell[BitUtil::PackInts(x, y)].push_back(&item);
}

void SpatialGrid::TakeOut(SpatialGridItem& item, const Cells& except) {
    const Cells& cells = item.cells;
    for (int32_t y = cells.top; y <= cells.bottom; ++y)
        for (int32_t x = cells.left; x <= cells.right; ++x)
            if (!except.Contains(x, y)) std::erase(itemsByCell[BitUtil::PackInts(x, y)], &item);
}

std::vector<SpatialGridItem*> SpatialGrid::Query(const IntRect& area) {
    std::vector<SpatialGridItem*> found;
    QueryInto(area, found);
    return found;
}

void SpatialGrid::QueryInto(const IntRect& area, std::vector<SpatialGridItem*>& found) {
    found.clear();
    ++queryNumber;
    const Cells asked = CellsOf(area);
    // Cut to `reach`, a huge area costs no more than the span of cells that items have used.
    for (int32_t y = std::max(asked.top, reach.top); y <= std::min(asked.bottom, reach.bottom); ++y) {
        for (int32_t x = std::max(asked.left, reach.left); x <= std::min(asked.right, reach.right); ++x) {
            const auto cell = itemsByCell.find(BitUtil::PackInts(x, y));
            if (cell == itemsByCell.end()) continue;
            for (SpatialGridItem* item : cell->second) {
                // An item over several cells comes up repeatedly; the number of this query marks
                // it as listed.
                if (item->foundBy == queryNumber) continue;
                item->foundBy = queryNumber;
                found.push_back(item);
            }
        }
    }
}

}  // namespace vorel
