#pragma once

#include <cstdint>
#include <vector>

#include "tools/painter/Camera.h"
#include "tools/painter/Picture.h"

namespace painter {

/// A picture that knows its place on the screen.
struct Cutout {
    Cutout() = default;
    explicit Cutout(const Box& box)
        : box(box), picture(box.width * PixelsPerUnit, box.height * PixelsPerUnit) {}

    /// Around the whole units in which anything can be seen.
    Box Seen() const;
    Cutout Within(const Box& newBox) const;
    /// Moved by so many units.
    void Draw(const Cutout& other, int right = 0, int down = 0, Color tint = White);

    Box box;
    Picture picture;
};

/// Tells apart the pieces into which one painting is cut.
using Part = uint8_t;
constexpr Part NoPart = 0;  // nothing, shadow or halo
constexpr Part MainPart = 1;

/// One for each pixel of a sprite.
using Mask = std::vector<bool>;

/// A painted model.
struct Sprite {
    /// Around the shapes of these parts, without shadow and halo.
    Box Body(Part first = MainPart, Part last = UINT8_MAX) const;
    /// The pixels of these parts, and the opaque ones up to `overlap` pixels from them: no seam shows between
    /// pieces that overlap.
    Mask Select(Part first, Part last, int overlap) const;

    Cutout day;               // with its shadow
    Cutout night;             // to lay over the day's picture once that is dimmed; empty if nothing shines
    std::vector<Part> parts;  // of each pixel
};

/// Clears all that the mask of its sprite does not hold.
Cutout Masked(Cutout cutout, const Mask& mask);

}  // namespace painter
