/*
 * Recognises an upright rectangle among triangles and trims it by plain arithmetic. `Find` turns
 * its four corners into two independent sides, each of which pairs a stretch of pixels with a
 * stretch of texels. The cuts shorten one stretch and the other in proportion, and `GetVertices`
 * turns the result into corners again. A stretch may run backwards, which is how mirroring is
 * kept.
 */
#include "engine/drawing/UprightBox.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

/// Leaves of one line what lies within its limits, and as much of the other, which runs along it.
void Cut(float& from, float& to, float& alongFrom, float& alongTo, int lowest, int highest) {
    // Each end is clamped by itself, so `from` may also be the larger one. A line wholly outside
    // gets both ends at the same limit and so becomes empty.
    const float first = std::clamp(from, float(lowest), float(highest));
    const float last = std::clamp(to, float(lowest), float(highest));
    if (first == from && last == to) return;
    const float rate = (alongTo - alongFrom) / (to - from);
    // `alongTo` goes first because it needs the old `alongFrom`. Pixels 0 to 100 over texels 0 to
    // 50, cut to 20 and 60: the rate is 0.5, and the texels become 10 to 30.
    alongTo = alongFrom + (last - from) * rate;
    alongFrom += (first - from) * rate;
    from = first;
    to = last;
}

/// At the middles of the first and the last pixel of a line, which must be half a texel inside.
bool ReadsBetween(float from, float to, float fromTexel, float toTexel, int lowest, int highest) {
    constexpr float Inside = 0.5f - 1.0f / 256;  // with room for rounding
    // The middles of pixels lie at halves. Ten pixels over texels 0 to 10 read at 0.5 and 9.5,
    // which is inside; twenty pixels over the same texels start at 0.25, where a filter would mix
    // in a neighbour from outside.
    const float first = std::ceil(std::min(from, to) - 0.5f) + 0.5f;
    const float last = std::floor(std::max(from, to) + 0.5f) - 0.5f;
    const auto read = [&](float pixel) {
        return fromTexel + (pixel - from) * (toTexel - fromTexel) / (to - from);
    };
    const auto [low, high] = std::minmax({read(first), read(last)});  // by value
    return low >= float(lowest) + Inside && high <= float(highest) - Inside;
}

}  // namespace

std::optional<UprightBox> UprightBox::Find(std::span<const Vertex> vertices,
                                           std::span<const uint32_t> triangles) {
    if (vertices.size() != 4 || !std::ranges::equal(triangles, Triangles)) return std::nullopt;
    const Vertex &first = vertices[0], &second = vertices[1], &third = vertices[2], &fourth = vertices[3];
    const bool isUpright = first.x == fourth.x && second.x == third.x && first.y == second.y &&
                           third.y == fourth.y && first.u == fourth.u && second.u == third.u &&
                           first.v == second.v && third.v == fourth.v;
    const bool hasOneColour =
        first.colour == second.colour && first.colour == third.colour && first.colour == fourth.colour;
    if (!isUpright || !hasOneColour) return std::nullopt;
    // Corners 0 and 2 lie opposite each other, so they give both ends of both sides.
    return UprightBox(
        {first.x, third.x, first.u, third.u}, {first.y, third.y, first.v, third.v}, first.colour);
}

void UprightBox::CutToPixels(const Box& area) {
    Cut(across.from, across.to, across.fromTexel, across.toTexel, area.left, area.right);
    Cut(down.from, down.to, down.fromTexel, down.toTexel, area.top, area.bottom);
}

void UprightBox::CutToTexels(const Box& area) {
    Cut(across.fromTexel, across.toTexel, across.from, across.to, area.left, area.right);
    Cut(down.fromTexel, down.toTexel, down.from, down.to, area.top, area.bottom);
}

bool UprightBox::ReadsBeyond(const Box& texels) const {
    return !ReadsBetween(
               across.from, across.to, across.fromTexel, across.toTexel, texels.left, texels.right) ||
           !ReadsBetween(down.from, down.to, down.fromTexel, down.toTexel, texels.top, texels.bottom);
}

std::array<Vertex, 4> UprightBox::GetVertices() const {
    return {{{across.from, down.from, across.fromTexel, down.fromTexel, colour},
             {across.to, down.from, across.toTexel, down.fromTexel, colour},
             {across.to, down.to, across.toTexel, down.toTexel, colour},
             {across.from, down.to, across.fromTexel, down.toTexel, colour}}};
}

}  // namespace engine
