#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/Geometry.h"

namespace engine {

/// Pixels that are read now and then, without the clear ones: those are half of an object's picture and two
/// thirds of a person's.
class SparsePixels {
public:
    /// Four bytes each, row by row.
    SparsePixels(std::span<const uint8_t> pixels, Size size);

    /// Those of an area, which must lie inside, row by row.
    void Read(const Box& area, uint8_t* pixels) const;

private:
    struct Run {
        int left, right;
        uint32_t first;  // of its pixels in `colours`
    };

    std::vector<Run> runs;
    std::vector<uint32_t> rowEnds;  // in `runs`
    std::vector<uint32_t> colours;
};

}  // namespace engine
