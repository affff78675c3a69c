/*
 * Holds a picture's pixels and gathers what was changed in them into one box.
 */
#include "engine/Texture.h"

#include <algorithm>
#include <string>

#include "engine/Error.h"

namespace engine {

Texture::Texture(Size size, Filter filter, Wrap wrap) : filter(filter), wrap(wrap), size(size) {
    // Before the conversion to size_t, which would turn -1 into a huge number.
    if (size.width < 0 || size.height < 0)
        throw IndexError("A picture can't be " + std::to_string(size.width) + " x " +
                         std::to_string(size.height) + " pixels large");
    pixels.resize(size_t(size.width) * size.height * 4);
}

void Texture::MarkChanged(const Box& area) {
    const Box inside = area.Common({0, 0, size.width, size.height});
    if (inside.Width() <= 0 || inside.Height() <= 0) return;

    // One box around both: 0, 0, 10, 10 and 50, 50, 60, 60 become 0, 0, 60, 60, with all that lies
    // between.
    changed = changed == Box() ? inside
                               : Box{std::min(changed.left, inside.left),
                                     std::min(changed.top, inside.top),
                                     std::max(changed.right, inside.right),
                                     std::max(changed.bottom, inside.bottom)};
}

}  // namespace engine
