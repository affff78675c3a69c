#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "engine/drawing/Renderer.h"

namespace engine {

/// Most of what is drawn: an upright part of a picture on an upright box of pixels, perhaps mirrored, in one
/// colour. What can't be seen of it is best cut off here. A software driver fills such boxes several times
/// faster than other triangles, but only as long as it needn't clip any by itself.
class UprightBox {
public:
    static constexpr uint32_t Triangles[] = {0, 1, 2, 0, 2, 3};

    /// None: it is something else.
    static std::optional<UprightBox> Find(std::span<const Vertex> vertices,
                                          std::span<const uint32_t> triangles);

    void CutToPixels(const Box& area);
    void CutToTexels(const Box& area);
    bool IsEmpty() const { return across.from == across.to || down.from == down.to; }
    /// Whether a filter that mixes neighbours needs more than these texels.
    bool ReadsBeyond(const Box& texels) const;
    std::array<Vertex, 4> GetVertices() const;

private:
    struct Side {
        float from, to, fromTexel, toTexel;
    };
    UprightBox(const Side& across, const Side& down, Colour colour)
        : across(across), down(down), colour(colour) {}

    Side across, down;
    Colour colour;
};

}  // namespace engine
