#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "library/foundation/maths/Rect.h"

namespace vorel {

class SpatialGrid;

/// What a grid can file. Leaves its grid when it goes.
class SpatialGridItem {
public:
    SpatialGridItem() = default;
    SpatialGridItem(const SpatialGridItem&) = delete;
    SpatialGridItem& operator=(const SpatialGridItem&) = delete;

    /// Nothing: it has no place at present.
    virtual std::optional<IntRect> GetBounds() const = 0;

protected:
    ~SpatialGridItem();

private:
    friend class SpatialGrid;

    /// The cells that a rectangle touches, all inclusive.
    struct Cells {
        int32_t left, top, right, bottom;
        bool Contains(int32_t x, int32_t y) const {
            return left <= x && x <= right && top <= y && y <= bottom;
        }
        friend bool operator==(const Cells&, const Cells&) = default;
    };

    SpatialGrid* grid = nullptr;
    Cells cells = {};
    uint32_t foundBy = 0;  // number of the last query that has it
};

/// Finds the items near a place without looking at all of them: files each under the cells that it touches.
class SpatialGrid {
public:
    SpatialGrid(int32_t cellWidth, int32_t cellHeight);
    ~SpatialGrid();
    SpatialGrid(const SpatialGrid&) = delete;
    SpatialGrid& operator=(const SpatialGrid&) = delete;

    /// Does nothing while the item has no bounds.
    void Add(SpatialGridItem& item);
    void Remove(SpatialGridItem& item);
    /// Its bounds have changed, or it may not be here yet.
    void Update(SpatialGridItem& item);

    /// Every item that touches a cell of the rectangle, once; so also some that lie beside it.
    std::vector<SpatialGridItem*> Query(const IntRect& area);
    /// Puts what `Query` finds into a list that can be used again.
    void QueryInto(const IntRect& area, std::vector<SpatialGridItem*>& found);

    int32_t GetCount() const { return static_cast<int32_t>(items.size()); }

private:
    using Cells = SpatialGridItem::Cells;
    static constexpr Cells Nowhere = {0, 0, -1, -1};

    Cells CellsOf(const IntRect& area) const;
    void File(SpatialGridItem& item, const Cells& except);
    void TakeOut(SpatialGridItem& item, const Cells& except);

    const int32_t cellWidth, cellHeight;
    std::unordered_map<int64_t, std::vector<SpatialGridItem*>> itemsByCell;
    std::unordered_set<SpatialGridItem*> items;
    Cells reach;  // of all items so far
    uint32_t queryNumber = 0;
};

}  // namespace vorel
