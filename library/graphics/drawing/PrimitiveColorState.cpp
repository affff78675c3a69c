/*
 * Turns blend settings and a colour filter into one or two drawing passes, each of which computes
 * colours already multiplied by their opacity. The plan picks operation, light and cover for each
 * pass; the state folds the filter into a gain and an offset per channel.
 */
#include "library/graphics/drawing/PrimitiveColorState.h"

#include <algorithm>

namespace vorel {

PrimitiveColorState::PrimitiveColorState(engine::Blend blend, float light, float cover,
                                         const ColorFilter& filter)
    : blend(blend), gain{light, light, light}, cover(cover) {
    const FloatColor color = filter.color.ToFloats();
    const std::array<float, 3> channels = {color.r, color.g, color.b};
    for (int i = 0; i < 3; ++i) {
        // Mixes towards the filter colour: with light 1, color.r 0.5 of strength color.a 0.5, gain
        // is 0.5 and offset 0.25. Types without a branch keep the plain light.
        if (filter.type == ColorFilter::Tint) {
            gain[i] = light * (1 - color.a);
            offset[i] = light * channels[i] * color.a;
        } else if (filter.type == ColorFilter::Multiply) {
            gain[i] = light * channels[i] * color.a;
        }
    }
}

engine::Colour PrimitiveColorState::ComputeColor(engine::Colour color) const {
    const float opacity = color.alpha / 255.0f;
    const auto multiply = [&](int i, uint8_t channel) {
        return static_cast<uint8_t>((channel * gain[i] + 255 * offset[i]) * opacity + 0.5f);
    };
    return {multiply(0, color.red),
            multiply(1, color.green),
            multiply(2, color.blue),
            static_cast<uint8_t>(color.alpha * cover + 0.5f)};
}

DrawPassPlan::DrawPassPlan(const BlendState& blend, ColorFilter filter, bool tintsColors) {
    if (filter.type == ColorFilter::Tint && !tintsColors) filter = {};
    const float light = std::clamp(blend.alpha, 0, 255) / 255.0f;
    const float cover = 1 - std::clamp(blend.extra, 0, 255) / 255.0f;
    const auto add = [&](engine::Blend operation, float passLight, float passCover) {
        passes[count++] = PrimitiveColorState(operation, passLight, passCover, filter);
    };

    if (blend.mode == 1) {
        add(engine::Blend::Over, light, cover);
    } else if (blend.mode == 2) {
        // Darkening comes first, as black with cover, then the subtraction. Alpha 0 with extra 255
        // leaves no pass at all.
        if (cover > 0) add(engine::Blend::Over, 0, cover);
        if (light > 0) add(engine::Blend::Subtract, light, 0);
    } else {
        add(engine::Blend::Over, light, 1);
    }
}

}  // namespace vorel
