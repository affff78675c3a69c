#pragma once

#include <string_view>
#include <vector>

#include "tools/painter/Studio.h"

namespace painter {

/// An image of the interface with one cell for each record of a table, row by row.
struct IconSheet {
    std::string_view name;
    Box cell;
    int columns, rows;
    Cutout (*paint)(Easel&);

    static const IconSheet Portraits, Goods, Cars;

    /// Ends the build when there are more orders than cells.
    std::vector<Commission> CommissionAll(const std::vector<ModelOrder>& orders) const;
    Box GetBox() const { return {0, 0, columns * cell.width, rows * cell.height}; }
    Cutout Compose(const std::vector<Artwork>& icons) const;
};

/// As large as it fits, in the middle of the room and without a shadow.
Cutout PaintToFit(Easel& easel, Stance stance, const Box& room);

}  // namespace painter
