#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/drawing/Renderer.h"

namespace engine {

/// How much of a picture and of the target a triangle takes.
struct TriangleMeasure {
    TriangleMeasure(const Vertex& a, const Vertex& b, const Vertex& c);

    float pixels;          // that it covers
    float texelsPerPixel;  // across or down, whichever is more
};

/// What is really drawn of a picture at `Quality::Quick`. Keeps its memory for the next one.
class QuickPicture {
public:
    /// The source must lie inside the texture, and there must be a triangle.
    void Prepare(Texture& whole, const Box& wholeSource, std::span<const Vertex> wholeVertices,
                 std::span<const uint32_t> wholeTriangles);

    Texture* texture = nullptr;  // the smallest copy that still has a texel for each pixel
    Box source;
    Silhouette* part;  // of it, to be drawn; null: the shape is not upright, and takes the whole
    std::vector<Vertex> vertices;
    std::span<const uint32_t> triangles;

private:
    void ChooseCopy(float texelsPerPixel);
};

}  // namespace engine
