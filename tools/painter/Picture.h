#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "tools/painter/Vector.h"

namespace painter {

/// A colour that is already multiplied by its opacity.
struct Pixel {
    Color color;
    float opacity = 0;
};

constexpr Pixel operator+(Pixel a, Pixel b) {
    return {a.color + b.color, a.opacity + b.opacity};
}
constexpr Pixel operator*(Pixel a, float b) {
    return {a.color * b, a.opacity * b};
}
constexpr Pixel Over(Pixel top, Pixel below) {
    return top + below * (1 - top.opacity);
}

using Png = std::vector<uint8_t>;

/// A grid of pixels.
struct Picture {
    int width = 0, height = 0;
    std::vector<Pixel> pixels;

    Picture() = default;
    Picture(int width, int height, Pixel fill = {})
        : width(width), height(height), pixels(size_t(width) * height, fill) {}

    Pixel& At(int x, int y) { return pixels[size_t(y) * width + x]; }
    const Pixel& At(int x, int y) const { return pixels[size_t(y) * width + x]; }
    Pixel Between(float x, float y) const;  // clear outside; the middle of the first pixel is at 0.5, 0.5
    Picture Halved() const;
    void Blur(int radius);
    void Draw(const Picture& source, int left, int top, Color tint = White);
    /// Over the whole picture, smoothly.
    void DrawEnlarged(const Picture& source);

    static Picture FromPng(std::span<const uint8_t> png);
    Png ToPng() const;
};

}  // namespace painter
