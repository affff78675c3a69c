#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/streams/InputStream.h"

namespace vorel {

/// A piece of a cell or frame: where it goes, and what it is cut from.
struct ImagePart {
    int32_t image;   // number of another image; -1: the one with the cells
    int32_t dx, dy;  // from the corner of the cell or frame
    IntRect source;
};

/// How an image is put together from parts: either a grid of cells of one size, or frames that are named by
/// their rectangles.
class ImageCells {
public:
    /// Refuses damaged data with an error.
    explicit ImageCells(InputStream& input);

    bool IsGrid() const { return isGrid; }
    // 0 without a grid
    int32_t GetColumns() const { return columns; }
    int32_t GetRows() const { return rows; }
    int32_t GetCellWidth() const { return cellWidth; }
    int32_t GetCellHeight() const { return cellHeight; }

    // In the order in which they are drawn; none for a cell or frame that isn't there

    std::span<const ImagePart> GetCellParts(int32_t column, int32_t row) const;
    std::span<const ImagePart> GetFrameParts(const IntRect& frame) const;

    // Nothing asks for these now

    // 0 with one
    int32_t GetFrameCount() const { return isGrid ? 0 : static_cast<int32_t>(slots.size()); }
    /// The source by which the frame is drawn. An `IndexError` when there is no such frame.
    const IntRect& GetFrameRect(int32_t frame) const;

private:
    struct Slot {
        IntRect frame;  // empty in a grid
        std::vector<ImagePart> parts;
    };

    bool isGrid;
    int32_t columns = 0, rows = 0;
    int32_t cellWidth = 0, cellHeight = 0;
    std::vector<Slot> slots;  // row by row
};

}  // namespace vorel
