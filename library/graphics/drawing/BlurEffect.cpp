/*
 * Softens a picture by repeated additive drawing between small targets. The source is first shrunk
 * into `buffer`, then each pass reads `buffer`, writes `next` and swaps the two, so `buffer` holds
 * the latest result whenever a pass ends. The last step stretches it over the destination.
 */
#include "library/graphics/drawing/BlurEffect.h"

#include <algorithm>
#include <utility>

namespace vorel {
namespace {

/// Fills the target with the source, moved by so many of its pixels, at this part of its strength (of 255).
void AddPicture(engine::Renderer& renderer, const std::shared_ptr<engine::Target>& source, float dx, float dy,
                uint8_t strength) {
    // The corners span the target that is set at this moment, so the caller must set its target
    // first.
    const engine::Size size = renderer.GetTargetSize(), sourceSize = source->GetSize();
    const auto corner = [&](int right, int down) {
        return engine::Vertex{static_cast<float>(right * size.width),
                              static_cast<float>(down * size.height),
                              static_cast<float>(right * sourceSize.width) + dx,
                              static_cast<float>(down * sourceSize.height) + dy,
                              {strength, strength, strength, strength}};
    };
    const engine::Vertex corners[] = {corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)};
    constexpr uint32_t Indices[] = {0, 1, 2, 0, 2, 3};
    renderer.Draw(
        {.target = source, .clip = engine::Renderer::NoClip, .blend = engine::Blend::Add}, corners, Indices);
}

/// Mixes each pixel of the destination from four places of the source, which lie this far away both across
/// and down.
void BlitFourTaps(engine::Renderer& renderer, const std::shared_ptr<engine::Target>& source,
                  const std::shared_ptr<engine::Target>& destination, float offset) {
    renderer.SetTarget(destination);
    renderer.Clear({});
    // The four strengths add up to 255, so an evenly coloured area keeps its brightness.
    AddPicture(renderer, source, -offset, -offset, 64);
    AddPicture(renderer, source, -offset, offset, 64);
    AddPicture(renderer, source, offset, offset, 64);
    AddPicture(renderer, source, offset, -offset, 63);
}

}  // namespace

void BlurEffect::ProcessImage(engine::Renderer& renderer, const std::shared_ptr<engine::Target>& source,
                              const std::shared_ptr<engine::Target>& destination) {
    const auto [width, height] = source->GetSize();
    // A picture 3 pixels wide would shrink to 0, so each side is kept at 1 or more.
    const engine::Size small = {std::max(width / 4, 1), std::max(height / 4, 1)};
    for (auto* target : {&buffer, &next})
        if (!*target || (*target)->GetSize() != small)
            *target = renderer.CreateTarget(small, engine::Filter::Linear);

    BlitFourTaps(renderer, source, buffer, 1);
    for (int32_t i = 0; i < iterations; ++i) {
        // With a spread of 0.6 the passes reach 0.1, 0.7 and 1.3 pixels.
        BlitFourTaps(renderer, buffer, next, static_cast<float>(i) * spread + 0.1f);
        std::swap(buffer, next);
    }
    // The source was last read by the shrinking step, so clearing the destination loses nothing
    // even when both are the same target.
    renderer.SetTarget(destination);
    renderer.Clear({});
    AddPicture(renderer, buffer, 0, 0, 255);
}

}  // namespace vorel
