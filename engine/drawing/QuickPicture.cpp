/*
 * Prepares textured triangles for drawing: it picks a halved copy of the texture when texels crowd
 * the pixels, then cuts an upright box down to what is visible in that copy.
 */
#include "engine/drawing/QuickPicture.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/drawing/UprightBox.h"
#include "engine/pictures/Silhouette.h"

namespace engine {

TriangleMeasure::TriangleMeasure(const Vertex& a, const Vertex& b, const Vertex& c) {
    const Point toB = {b.x - a.x, b.y - a.y}, toC = {c.x - a.x, c.y - a.y};
    const float spanned = std::abs(toB.x * toC.y - toB.y * toC.x);
    // Gives the squared texture gradient times `spanned`. With sides (10, 0) and (0, 10) and u
    // growing by 40 along the first, it is 400 squared, so 400 / 100 makes 4 texels per pixel.
    const auto squaredChange = [&](float atB, float atC) {
        const float across = atB * toC.y - atC * toB.y, down = atC * toB.x - atB * toC.x;
        return across * across + down * down;
    };
    const float change = std::max(squaredChange(b.u - a.u, c.u - a.u), squaredChange(b.v - a.v, c.v - a.v));
    pixels = spanned / 2;
    texelsPerPixel = spanned > 0 ? std::sqrt(change) / spanned : 0;
}

void QuickPicture::Prepare(Texture& whole, const Box& wholeSource, std::span<const Vertex> wholeVertices,
                           std::span<const uint32_t> wholeTriangles) {
    texture = &whole;
    source = wholeSource;
    vertices.assign(wholeVertices.begin(), wholeVertices.end());
    triangles = wholeTriangles;

    // The first triangle decides for all, so at least three indices are needed.
    const TriangleMeasure first(vertices[triangles[0]], vertices[triangles[1]], vertices[triangles[2]]);
    // Must precede the silhouette, which is looked up by the copy's texture and source.
    ChooseCopy(first.texelsPerPixel);
    part = nullptr;
    if (std::optional<UprightBox> box = UprightBox::Find(vertices, triangles)) {
        part = &texture->GetSilhouette(source);
        box->CutToTexels(part->visible);
        std::ranges::copy(box->GetVertices(), vertices.begin());
        if (box->IsEmpty()) triangles = {};
    }
}

void QuickPicture::ChooseCopy(float texelsPerPixel) {
    constexpr float Twice = 1.99f;  // rounding must not choose between two copies from frame to frame
    float scale = 1;
    // At 4 texels per pixel this halves twice, to 1.
    while (texelsPerPixel * scale > Twice && std::max(source.Width(), source.Height()) > 2) {
        texture = &texture->GetHalf();
        source = {source.left / 2, source.top / 2, (source.right + 1) / 2, (source.bottom + 1) / 2};
        scale /= 2;
    }
    for (Vertex& vertex : vertices) {
        vertex.u *= scale;
        vertex.v *= scale;
    }
}

}  // namespace engine
