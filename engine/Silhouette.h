#pragma once

#include <vector>

#include "engine/Geometry.h"

namespace engine {

class Texture;

/// A convex shape around all that can be seen of an area of a picture. Its edges are upright, level, or rise
/// one texel in two, as those of things that stand on an isometric grid.
struct Silhouette {
    Silhouette(const Texture& texture, const Box& area);

    Box area;
    std::vector<Point> corners;  // in texels, going round; none: all is clear
    float clearShare = 1;        // of the area, outside the shape
};

}  // namespace engine
