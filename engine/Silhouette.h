#pragma once

#include "engine/Geometry.h"

namespace engine {

class Texture;

/// Where in an area of a picture there is anything to be seen.
struct Silhouette {
    Silhouette(const Texture& texture, const Box& area);

    Box area;
    Box visible;  // without a width: nothing
};

}  // namespace engine
