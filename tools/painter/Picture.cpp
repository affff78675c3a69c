/*
 * Samples, shrinks, blurs and layers pictures in memory, and converts them from and to PNG. In
 * memory colours are multiplied by their opacity, so pixels can be averaged and summed without
 * clear ones tinting the result. `FromPng` multiplies on the way in, and `ToPng` divides on the
 * way out.
 */
#include "tools/painter/Picture.h"

#include "engine/pictures/ImageFile.h"

namespace painter {

// Mixes the four nearest pixels by their distance. At x = 1.25, `left` is 0 and `u` 0.75: a
// quarter of pixel 0 and three quarters of pixel 1.
Pixel Picture::Between(float x, float y) const {
    const int left = int(std::floor(x - 0.5f)), top = int(std::floor(y - 0.5f));
    const float u = x - 0.5f - float(left), v = y - 0.5f - float(top);
    const auto get = [&](int i, int j) {
        return i < 0 || j < 0 || i >= width || j >= height ? Pixel{} : At(i, j);
    };
    return (get(left, top) * (1 - u) + get(left + 1, top) * u) * (1 - v) +
           (get(left, top + 1) * (1 - u) + get(left + 1, top + 1) * u) * v;
}

// Four pixels give a quarter each to one. An odd last column or row is dropped: a width of 5
// becomes 2.
Picture Picture::Halved() const {
    Picture half(width / 2, height / 2);
    for (int y = 0; y < half.height * 2; ++y)
        for (int x = 0; x < half.width * 2; ++x)
            half.At(x / 2, y / 2) = half.At(x / 2, y / 2) + At(x, y) * 0.25f;
    return half;
}

// Each pass blurs along the rows and swaps x with y, so the second one blurs the columns and turns
// the picture back.
void Picture::Blur(int radius) {
    for (int pass = 0; pass < 2; ++pass) {
        Picture flipped(height, width);
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                Pixel sum;
                for (int i = std::max(x - radius, 0); i <= std::min(x + radius, width - 1); ++i)
                    sum = sum + At(i, y) * float(radius + 1 - std::abs(i - x));
                // The sum of the weights, for radius 1: 1 + 2 + 1 = 4. It stays the same at the
                // edges, which therefore fade as if all outside were clear.
                flipped.At(y, x) = sum * (1.f / float((radius + 1) * (radius + 1)));
            }
        }
        *this = std::move(flipped);
    }
}

void Picture::Draw(const Picture& source, int left, int top, Color tint) {
    for (int y = std::max(top, 0); y < std::min(top + source.height, height); ++y) {
        for (int x = std::max(left, 0); x < std::min(left + source.width, width); ++x) {
            const Pixel& pixel = source.At(x - left, y - top);
            At(x, y) = Over({pixel.color * tint, pixel.opacity}, At(x, y));
        }
    }
}

void Picture::DrawEnlarged(const Picture& source) {
    // The widths give the step for both directions, so the source needs the proportions of this
    // picture.
    const float step = float(source.width) / float(width);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            At(x, y) = Over(source.Between((float(x) + 0.5f) * step, (float(y) + 0.5f) * step), At(x, y));
}

Picture Picture::FromPng(std::span<const uint8_t> png) {
    const engine::Image image = engine::DecodeImage(png);
    Picture picture(image.size.width, image.size.height);
    const uint8_t* bytes = image.pixels.data();
    for (Pixel& pixel : picture.pixels) {
        const Color color = Color{float(bytes[0]), float(bytes[1]), float(bytes[2])} * (1.f / 255);
        pixel = Pixel{color, 1} * (float(bytes[3]) / 255);
        bytes += 4;
    }
    return picture;
}

Png Picture::ToPng() const {
    const auto toByte = [](float value) { return uint8_t(std::clamp(value, 0.f, 1.f) * 255 + 0.5f); };
    engine::Image image{{width, height}, std::vector<uint8_t>(pixels.size() * 4)};
    uint8_t* bytes = image.pixels.data();
    for (const Pixel& pixel : pixels) {
        bytes[3] = toByte(pixel.opacity);
        // Spares a division by zero, and leaves the colour of clear pixels at 0.
        if (bytes[3] > 0) {
            const Color color = pixel.color * (1 / pixel.opacity);
            bytes[0] = toByte(color.x), bytes[1] = toByte(color.y), bytes[2] = toByte(color.z);
        }
        bytes += 4;
    }
    return engine::EncodePng(image);
}

}  // namespace painter
