/*
 * Reaches straight into the memory of a texture, whose pixels lie row after row without gaps, to
 * visit or copy rectangles. Nothing here checks bounds, so callers have to clip their areas first.
 */
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "engine/pictures/Texture.h"

namespace vorel {

constexpr size_t BytesPerPixel = 4;

inline uint8_t* PixelAt(engine::Texture& texture, int x, int y) {
    const size_t index =
        static_cast<size_t>(y) * static_cast<size_t>(texture.GetSize().width) + static_cast<size_t>(x);
    return texture.Pixels().data() + index * BytesPerPixel;
}

/// Row by row from the top. The area must lie inside the texture.
template <typename Visit>
void ForEachPixel(engine::Texture& texture, const engine::Box& area, Visit visit) {
    for (int y = area.top; y < area.bottom; ++y) {
        uint8_t* pixel = PixelAt(texture, area.left, y);
        for (int x = area.left; x < area.right; ++x, pixel += BytesPerPixel) visit(pixel);
    }
}

/// The area must lie inside both.
inline void CopyPixels(engine::Texture& from, const engine::Box& area, engine::Texture& to, int x, int y) {
    // Copied row by row, because the two textures may differ in width and their rows then lie at
    // different distances.
    for (int row = 0; row < area.Height(); ++row)
        std::copy_n(PixelAt(from, area.left, area.top + row),
                    static_cast<size_t>(area.Width()) * BytesPerPixel,
                    PixelAt(to, x, y + row));
    // The box is given by its edges: 3 by 2 pixels copied to 10, 20 mark 10, 20, 13, 22.
    to.MarkChanged({x, y, x + area.Width(), y + area.Height()});
}

}  // namespace vorel
