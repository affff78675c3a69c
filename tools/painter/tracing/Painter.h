#pragma once

#include <functional>
#include <vector>

#include "tools/painter/models/Model.h"
#include "tools/painter/tracing/Sprite.h"

namespace painter {

/// What of a model is painted, and where.
struct View {
    Vector origin{};                    // where the model's origin is seen, in units
    Box reach{-500, -500, 1000, 1000};  // what lies further out is left out
    std::vector<Layer> layers{};        // only these are seen, though all give shade; none: all
    std::function<Part(const Shape&, Vector point)> partAt{};  // without it, all is the main part
    float haze = 0;                                            // that lies before it, up to 1
};

Sprite PaintSprite(const Model& model, const View& view);

}  // namespace painter
