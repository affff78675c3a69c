/*
 * Records what is written to a mask in white or black ink and makes a picture of it at the end.
 * BeginWriting empties the batch `written`, both Write methods add to it, and EndWriting draws it
 * into a free target, which GetPicture then hands out.
 */
#include "library/graphics/drawing/StencilMask.h"

#include <algorithm>

namespace vorel {

void StencilMask::Reset() {
    isBeingWritten = false;
    erases = false;
    picture = nullptr;
}

void StencilMask::BeginWriting() {
    // Reset clears `isBeingWritten` too, so the flag is set after it.
    Reset();
    written.Reset();
    isBeingWritten = true;
}

/// White lets through, black holds back.
engine::Colour StencilMask::GetInk(uint8_t opacity) const {
    const uint8_t light = erases ? 0 : opacity;
    return {light, light, light, opacity};
}

void StencilMask::Write(const VertexBuilder& primitive, const engine::Paint& paint) {
    // Only the edges that fade out stay less than opaque
    int strongest = 1;
    for (const engine::Vertex& vertex : primitive.Vertices())
        strongest = std::max<int>(strongest, vertex.colour.alpha);
    inked.assign(primitive.Vertices().begin(), primitive.Vertices().end());
    // When the strongest alpha is 128, 128 becomes 255 and 0 stays 0. `strongest` starts at 1 so
    // that a primitive with no alpha at all doesn't divide by 0.
    for (engine::Vertex& vertex : inked)
        vertex.colour = GetInk(static_cast<uint8_t>(vertex.colour.alpha * 255 / strongest));

    written.Add({.texture = paint.texture,
                 .target = paint.target,
                 .source = paint.source,
                 .clip = paint.clip,
                 .tint = GetInk(255),
                 .fadesOut = paint.fadesOut},
                inked,
                primitive.Indices());
}

void StencilMask::Write(engine::Label label) {
    label.colour = GetInk(255);
    written.AddLabel(label);
}

void StencilMask::EndWriting(engine::Renderer& renderer, engine::Size size) {
    if (!isBeingWritten) return;
    // Leaves `written` as it is, so what was recorded can still be drawn below.
    Reset();
    picture = FindFreePicture(renderer, size);

    // Notes the current target before it changes; the destructor sets it again even when drawing
    // throws.
    const struct Detour {
        engine::Renderer& renderer;
        const Ref<engine::Target> target;
        ~Detour() { renderer.SetTarget(target); }
    } detour = {renderer, renderer.GetTarget()};
    renderer.SetTarget(picture);
    // A picture that has served before still holds its old mask.
    renderer.Clear({});
    written.Build();
    written.Draw(renderer);
}

const Ref<engine::Target>& StencilMask::FindFreePicture(engine::Renderer& renderer, engine::Size size) {
    std::erase_if(pictures, [&](const auto& old) { return old->GetSize() != size; });
    // A count of 1 means that only this list holds the picture. One that is still named elsewhere
    // must not be drawn over.
    const auto free = std::ranges::find_if(pictures, [](const auto& old) { return old.use_count() == 1; });
    if (free != pictures.end()) return *free;
    return pictures.emplace_back(renderer.CreateTarget(size, engine::Filter::Point));
}

}  // namespace vorel
