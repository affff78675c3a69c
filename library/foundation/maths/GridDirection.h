#pragma once

#include <algorithm>
#include <cstdint>

#include "library/foundation/maths/Vectors.h"

namespace vorel {

/// The directions of a square grid whose rows are counted downward, numbered clockwise; opposite ones differ
/// by 2.
class GridDirection {
public:
    static constexpr int32_t None = -1;
    static constexpr int32_t Up = 0;
    static constexpr int32_t Right = 1;
    static constexpr int32_t Down = 2;
    static constexpr int32_t Left = 3;
    static constexpr int32_t Count = 4;

    struct Offset {
        int32_t x, y;
    };
    static constexpr Offset NeighbourOffsets[Count] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}};

    enum class Reach { Neighbours, Any };

    /// The direction that leads straight from one cell to another within reach, or `None`.
    static constexpr int32_t DirectionTo(IntPair from, IntPair to, Reach reach) {
        int64_t x = int64_t{to.x} - from.x, y = int64_t{to.y} - from.y;
        if (reach == Reach::Any) {
            x = std::clamp<int64_t>(x, -1, 1);
            y = std::clamp<int64_t>(y, -1, 1);
        }
        for (int32_t direction = 0; direction < Count; ++direction) {
            const Offset offset = NeighbourOffsets[direction];
            if (x == offset.x && y == offset.y) return direction;
        }
        return None;
    }
};

}  // namespace vorel
