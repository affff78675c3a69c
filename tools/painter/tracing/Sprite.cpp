#include "tools/painter/tracing/Sprite.h"

namespace painter {

namespace {

constexpr float FaintestSeen = 0.012f;

/// Around the units that hold a pixel with this quality; it is asked by the pixel's index.
template <class Quality>
Box BoxAround(const Cutout& cutout, const Quality& has) {
    Box found;
    for (int y = 0; y < cutout.picture.height; ++y) {
        for (int x = 0; x < cutout.picture.width; ++x)
            if (has(y * cutout.picture.width + x))
                found = found.With({x / PixelsPerUnit, y / PixelsPerUnit, 1, 1});
    }
    return found.Moved(cutout.box.left, cutout.box.top);
}

}  // namespace

Box Cutout::Seen() const {
    return BoxAround(*this, [&](int index) { return picture.pixels[index].opacity > FaintestSeen; });
}

Cutout Cutout::Within(const Box& newBox) const {
    Cutout result(newBox);
    result.Draw(*this);
    return result;
}

void Cutout::Draw(const Cutout& other, int right, int down, Color tint) {
    picture.Draw(other.picture,
                 (other.box.left + right - box.left) * PixelsPerUnit,
                 (other.box.top + down - box.top) * PixelsPerUnit,
                 tint);
}

Box Sprite::Body(Part first, Part last) const {
    return BoxAround(day, [&](int index) { return parts[index] >= first && parts[index] <= last; });
}

Mask Sprite::Select(Part first, Part last, int overlap) const {
    const Picture& picture = day.picture;
    Mask mask(parts.size());
    for (size_t index = 0; index < parts.size(); ++index)
        mask[index] = parts[index] >= first && parts[index] <= last;

    for (int step = 0; step < overlap; ++step) {
        const Mask before = mask;
        const auto isNextToShape = [&](int index) { return before[index] && parts[index] != NoPart; };
        for (int index = picture.width; index < int(parts.size()) - picture.width; ++index) {
            if (before[index] || picture.pixels[index].opacity < 0.99f) continue;
            mask[index] = isNextToShape(index - 1) || isNextToShape(index + 1) ||
                          isNextToShape(index - picture.width) || isNextToShape(index + picture.width);
        }
    }
    return mask;
}

Cutout Masked(Cutout cutout, const Mask& mask) {
    for (size_t index = 0; index < cutout.picture.pixels.size(); ++index)
        if (!mask[index]) cutout.picture.pixels[index] = {};
    return cutout;
}

}  // namespace painter
