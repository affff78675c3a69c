/*
 * Cuts the work of filling a textured polygon. Prepare measures the first triangle, ChooseCopy
 * moves to a halved texture while the picture is shrunk enough, and CutClearCorners swaps a large
 * upright quad for the polygon of its silhouette. The copy must be chosen first, because the
 * silhouette is taken from the chosen texture, in its texels.
 */
#include "engine/QuickPicture.h"

#include <algorithm>
#include <cmath>

#include "engine/Silhouette.h"

namespace engine {
namespace {

constexpr uint32_t FanOfOctagon[] = {0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 5, 0, 5, 6, 0, 6, 7};
constexpr size_t QuadIndices = 6, OctagonCorners = 8;

/// Fewer clear pixels than this are filled sooner than the further triangles are set up.
constexpr float WorthCutting = 1500;

bool IsSameTexel(float texel, int other) {
    return std::abs(texel - float(other)) < 0.01f;
}

}  // namespace

// Works with `spanned`, twice the area, and divides by it only at the end, so a flat triangle
// gives 0. With legs of 100 pixels and u rising by 200 along the first, 20000 / 10000 makes 2
// texels per pixel.
TriangleMeasure::TriangleMeasure(const Vertex& a, const Vertex& b, const Vertex& c) {
    const Point toB = {b.x - a.x, b.y - a.y}, toC = {c.x - a.x, c.y - a.y};
    const float spanned = std::abs(toB.x * toC.y - toB.y * toC.x);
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

    const TriangleMeasure first(vertices[triangles[0]], vertices[triangles[1]], vertices[triangles[2]]);
    ChooseCopy(first.texelsPerPixel);
    // The two triangles of an upright quad are equal, so twice the first is its whole surface.
    if (2 * first.pixels > WorthCutting && IsUprightQuadOfSource()) CutClearCorners(2 * first.pixels);
}

void QuickPicture::ChooseCopy(float texelsPerPixel) {
    constexpr float Twice = 1.99f;  // rounding must not choose between two copies from frame to frame
    float scale = 1;
    // At 5 texels per pixel this halves twice, through 2.5 to 1.25.
    while (texelsPerPixel * scale > Twice && std::max(source.Width(), source.Height()) > 2) {
        texture = &texture->GetHalf();
        // Rounds outwards so that no texel is lost: 3 to 7 becomes 1 to 4. The vertices keep the
        // exact 1.5 and 3.5, so such a quad no longer matches `source` and stays uncut.
        source = {source.left / 2, source.top / 2, (source.right + 1) / 2, (source.bottom + 1) / 2};
        scale /= 2;
    }
    for (Vertex& vertex : vertices) {
        vertex.u *= scale;
        vertex.v *= scale;
    }
}

/// Its corners go round from the upper left texel, and all have one colour.
bool QuickPicture::IsUprightQuadOfSource() const {
    if (vertices.size() != 4 || !std::ranges::equal(triangles, std::span(FanOfOctagon).first(QuadIndices)))
        return false;
    const Vertex &first = vertices[0], &second = vertices[1], &third = vertices[2], &fourth = vertices[3];
    return first.y == second.y && second.x == third.x && third.y == fourth.y && fourth.x == first.x &&
           first.v == second.v && IsSameTexel(first.u, source.left) && IsSameTexel(first.v, source.top) &&
           IsSameTexel(third.u, source.right) && IsSameTexel(third.v, source.bottom);
}

void QuickPicture::CutClearCorners(float pixels) {
    const Silhouette& silhouette = texture->GetSilhouette(source);
    // The product is the number of pixels saved: of 10000, a share of 0.1 saves too few, 0.2
    // enough. More corners than eight would overrun the fan.
    if (silhouette.clearShare * pixels < WorthCutting || silhouette.corners.size() > OctagonCorners) return;

    const Vertex from = vertices[0], to = vertices[2];
    const Point scale = {(to.x - from.x) / (to.u - from.u), (to.y - from.y) / (to.v - from.v)};
    vertices.clear();
    for (const auto [u, v] : silhouette.corners)
        vertices.push_back(
            {from.x + (u - from.u) * scale.x, from.y + (v - from.v) * scale.y, u, v, from.colour});
    // A fan of n corners takes n - 2 triangles, 18 indices for eight corners; fewer than three
    // corners draw nothing.
    triangles = std::span(FanOfOctagon).first(vertices.size() < 3 ? 0 : 3 * (vertices.size() - 2));
}

}  // namespace engine
