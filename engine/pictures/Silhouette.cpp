/*
 * Finds the smallest box around the texels that aren't fully transparent, widened by one texel and
 * kept within the area.
 */
#include "engine/pictures/Silhouette.h"

#include <algorithm>

#include "engine/pictures/Texture.h"

namespace engine {

// `visible` starts inside out, so the first row with a visible texel sets it, and it stays so when
// there is none.
Silhouette::Silhouette(const Texture& texture, const Box& area)
    : area(area), visible{area.right, area.bottom, area.left, area.top} {
    PixelRows rows(texture, area);
    for (int y = area.top; y < area.bottom; ++y) {
        const uint8_t* const row = rows.Get(y);
        const auto isClear = [&](int x) { return row[(x - area.left) * 4 + 3] == 0; };
        int first = area.left, last = area.right - 1;
        while (first <= last && isClear(first)) ++first;
        if (first > last) continue;
        while (isClear(last)) --last;

        // A filtered texel shows up to the middles of its neighbours
        visible = {std::min(visible.left, first - 1),
                   std::min(visible.top, y - 1),
                   std::max(visible.right, last + 2),
                   std::max(visible.bottom, y + 2)};
    }
    // A lone texel at 5, 5 gives {4, 4, 7, 7} before this cut. A clear area ends as an empty box
    // at its corner.
    visible =
        visible.left < visible.right ? visible.Common(area) : Box{area.left, area.top, area.left, area.top};
}

}  // namespace engine
