#pragma once

#include <memory>

#include "engine/drawing/Geometry.h"

namespace engine {

struct CardPicture;
class Texture;

/// Where in an area of a picture there is anything to be seen.
struct Silhouette {
    Silhouette(const Texture& texture, const Box& area);

    Box area;
    Box visible;                        // without a width: nothing
    std::shared_ptr<CardPicture> copy;  // the renderer's, of what is visible
};

}  // namespace engine
