#pragma once

#include <algorithm>
#include <cstdint>

namespace engine {

// Pixels count from the upper left corner, x to the right and y down, everywhere in the engine.

struct Size {
    int width = 0, height = 0;
    friend bool operator==(const Size&, const Size&) = default;
};

struct Point {
    float x = 0, y = 0;
    friend bool operator==(const Point&, const Point&) = default;
};

/// Whole pixels from `left` and `top` up to, not including, `right` and `bottom`.
struct Box {
    int left = 0, top = 0, right = 0, bottom = 0;

    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    /// What both cover. Without a width or height above 0 that is nothing.
    Box Common(const Box& other) const {
        return {std::max(left, other.left),
                std::max(top, other.top),
                std::min(right, other.right),
                std::min(bottom, other.bottom)};
    }
    friend bool operator==(const Box&, const Box&) = default;
};

struct Colour {
    uint8_t red = 0, green = 0, blue = 0, alpha = 0;
    friend bool operator==(const Colour&, const Colour&) = default;
};

}  // namespace engine
