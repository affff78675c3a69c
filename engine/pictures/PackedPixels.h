#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/drawing/Geometry.h"

namespace engine {

/// Pixels that are read now and then, in about a fifth of their memory. Small areas are quickly read.
class PackedPixels {
public:
    static constexpr int TileSide = 64;

    /// Four bytes each, row by row.
    PackedPixels(std::span<const uint8_t> pixels, Size size);

    /// The pixels of an area, which must lie inside, row by row. Unpacks all tiles that it touches.
    void Read(const Box& area, uint8_t* pixels) const;

private:
    Box GetTile(size_t number) const;

    const Size size;
    std::vector<size_t> tileEnds;  // in `bytes`; where the next one's is the same, that one is clear
    std::vector<uint8_t> bytes;
};

}  // namespace engine
