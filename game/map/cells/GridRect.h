#pragma once

#include <cstdint>

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

/// A rectangle of cells. Its position is the near corner (smallest x and y), unless it is called anchored:
/// then it is the far corner.
struct GridRect {
    int32_t x = 0, y = 0, width = 0, height = 0;

    constexpr bool IsEmpty() const { return width <= 0 || height <= 0; }
    constexpr bool Contains(int cellX, int cellY) const {
        return cellX >= x && cellX < x + width && cellY >= y && cellY < y + height;
    }

    /// The same cells as an anchored rectangle.
    constexpr GridRect ToInclusive() const { return {x + width - 1, y + height - 1, width, height}; }
    /// The cells of this anchored rectangle, by their near corner.
    constexpr GridRect FromInclusive() const { return {x - width + 1, y - height + 1, width, height}; }

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

    friend constexpr bool operator==(const GridRect&, const GridRect&) = default;
};

/// Where a cell lies. The floor is an index: 0 is the lowest.
struct CellPosition {
    int32_t floor = 0, x = 0, y = 0;

    constexpr CellPosition Moved(int dx, int dy, int floors = 0) const {
        return {floor + floors, x + dx, y + dy};
    }

    friend constexpr bool operator==(const CellPosition&, const CellPosition&) = default;
};

}  // namespace game
