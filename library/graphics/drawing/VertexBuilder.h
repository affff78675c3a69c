#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <vector>

#include "engine/drawing/Renderer.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"

namespace vorel {

/// Half of the pixel over which an edge fades out. A trace less, so that an edge between two rows of pixels
/// leaves both of them as they are.
constexpr float HalfPixel = 0.5f - 1.0f / 64;

/// Whether an edge on the target runs along the rows or columns of pixels. Such edges stay sharp; all others
/// would show steps, and fade out instead.
bool IsUpright(FloatVector2 edge);

/// Where a corner of a convex shape goes when the two edges that meet there move so many pixels outwards.
/// Upright ones stay.
FloatVector2 MoveCorner(FloatVector2 before, FloatVector2 corner, FloatVector2 after, float distance);

/// With the clock, from the upper left one.
constexpr std::array<FloatVector2, 4> GetCorners(const FloatRect& rect) {
    return {
        {{rect.x, rect.y}, {rect.Right(), rect.y}, {rect.Right(), rect.Bottom()}, {rect.x, rect.Bottom()}}};
}

/// Builds the triangles of one primitive: first its corners, then how they are joined. Places are pixels of
/// the target, and colours are as the caller names them, without opacity multiplied in. The memory is kept
/// for the next primitive.
class VertexBuilder {
public:
    void BeginPrimitive() {
        vertices.clear();
        indices.clear();
    }

    /// `texel`: which place of the picture lies on this corner.
    void AddVertex(FloatVector2 place, engine::Colour color, FloatVector2 texel = {}) {
        vertices.push_back({place.x, place.y, texel.x, texel.y, color});
    }
    /// Where the colour has faded out.
    void AddFadedVertex(FloatVector2 place, engine::Colour color, FloatVector2 texel = {}) {
        color.alpha = 0;
        AddVertex(place, color, texel);
    }

    // Corners are counted from 0
    void AddIndices(std::initializer_list<uint32_t> corners) { indices.insert(indices.end(), corners); }
    void AddIndexRange(std::span<const uint32_t> corners) {
        indices.insert(indices.end(), corners.begin(), corners.end());
    }
    void AddQuad() { AddIndices({0, 1, 2, 0, 2, 3}); }
    /// Fills the space between two rows of corners, given by the first of each.
    void JoinRows(uint32_t row, uint32_t other, uint32_t count);
    /// Lets a straight row fade out on the side where its neighbour isn't.
    void FadeOutRow(uint32_t row, uint32_t neighbour, uint32_t count);
    /// Lets all edges fade out that only one triangle has.
    void FadeOutRim();

    /// A whole primitive: a convex shape whose edges begin to fade out so many pixels outside them. From 0 on
    /// no seam shows between shapes that touch.
    void AddConvex(std::span<const FloatVector2> corners, engine::Colour color, float fadeStart = 0);

    // Whole primitives that begin themselves. Corners go round from the one with the upper left texel.
    void AddQuadFromCorners(const std::array<FloatVector2, 4>& corners, const FloatRect& texels,
                            engine::Colour color = White);

    int32_t TriangleCount() const { return static_cast<int32_t>(indices.size() / 3); }
    std::span<const engine::Vertex> Vertices() const { return vertices; }
    std::span<const uint32_t> Indices() const { return indices; }

    // Nothing asks for these now

    void AddIndex(uint32_t corner) { indices.push_back(corner); }
    void AddTriangle() { AddIndices({0, 1, 2}); }

    // Whole primitives that begin themselves
    void AddQuadFromRect(const FloatRect& rect, const FloatRect& texels, engine::Colour color = White) {
        AddQuadFromCorners(GetCorners(rect), texels, color);
    }

    int32_t VertexCount() const { return static_cast<int32_t>(vertices.size()); }

private:
    static constexpr engine::Colour White = {255, 255, 255, 255};

    struct Edge {
        std::array<uint64_t, 2> ends;  // the same for all triangles that share it
        uint32_t from, to, inside;     // vertices of the triangle
    };

    FloatVector2 GetPlace(uint32_t vertex) const { return {vertices[vertex].x, vertices[vertex].y}; }

    std::vector<engine::Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Edge> edges;
};

}  // namespace vorel
