#pragma once

#include <array>
#include <cstdint>

#include "engine/drawing/Renderer.h"
#include "library/foundation/values/ColorArgb.h"

namespace vorel {

constexpr engine::Colour ToEngineColour(ColorArgb color) {
    return {static_cast<uint8_t>(color.R()),
            static_cast<uint8_t>(color.G()),
            static_cast<uint8_t>(color.B()),
            static_cast<uint8_t>(color.A())};
}

/// See `Graphics2D::SetBlend`.
struct BlendState {
    int32_t mode = 0, alpha = 255, extra = 0;
};

struct ColorFilter {
    enum Type : int32_t { None, Tint, Multiply, Grey };

    int32_t type = None;
    ColorArgb color;
};

/// How the blending and the colour filter of the context change the colours of one drawing of a primitive,
/// into those that the renderer takes.
class PrimitiveColorState {
public:
    PrimitiveColorState() = default;
    /// `light`: how much of the colour is shown; `cover`: how much of the target it hides. Both 0 to 1.
    PrimitiveColorState(engine::Blend blend, float light, float cover, const ColorFilter& filter);

    engine::Colour ComputeColor(engine::Colour color) const;

    engine::Blend blend = engine::Blend::Over;

private:
    std::array<float, 3> gain = {1, 1, 1}, offset = {};
    float cover = 1;
};

/// The drawings that a primitive needs, in their order. Only taking colour away from a target that is also
/// to be darkened needs two.
class DrawPassPlan {
public:
    /// `tintsColors`: false for pictures, which the renderer tints.
    DrawPassPlan(const BlendState& blend, ColorFilter filter, bool tintsColors);

    const PrimitiveColorState* begin() const { return passes.data(); }
    const PrimitiveColorState* end() const { return passes.data() + count; }

private:
    std::array<PrimitiveColorState, 2> passes;
    int count = 0;
};

}  // namespace vorel
