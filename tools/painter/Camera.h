#pragma once

#include "tools/painter/Vector.h"

namespace painter {

// A tile is 36 by 36 in a model and 60 by 30 units on the screen. Then heights are the same in both, and a
// ball is round.
constexpr float TileSize = 36;
constexpr int PixelsPerUnit = 4;
constexpr Vector ToCamera{0.609208f, 0.609208f, 0.507673f};

/// Whole units of the screen.
struct Box {
    int left = 0, top = 0, width = 0, height = 0;

    static constexpr Box Between(int left, int top, int right, int bottom) {
        return {left, top, std::max(right - left, 0), std::max(bottom - top, 0)};
    }
    constexpr int Right() const { return left + width; }
    constexpr int Bottom() const { return top + height; }
    constexpr Vector Middle() const { return {float(left + Right()) / 2, float(top + Bottom()) / 2}; }
    constexpr bool IsEmpty() const { return width == 0 || height == 0; }
    constexpr Box Grown(int by) const { return {left - by, top - by, width + 2 * by, height + 2 * by}; }
    constexpr Box Moved(int right, int down) const { return {left + right, top + down, width, height}; }
    constexpr Box Within(const Box& other) const {
        return Between(std::max(left, other.left),
                       std::max(top, other.top),
                       std::min(Right(), other.Right()),
                       std::min(Bottom(), other.Bottom()));
    }
    constexpr Box With(const Box& other) const {
        if (IsEmpty() || other.IsEmpty()) return IsEmpty() ? other : *this;
        return Between(std::min(left, other.left),
                       std::min(top, other.top),
                       std::max(Right(), other.Right()),
                       std::max(Bottom(), other.Bottom()));
    }

    friend constexpr bool operator==(const Box&, const Box&) = default;
};

/// Screen units to the right and down.
constexpr Vector Project(Vector p) {
    return {(p.x - p.y) * 30 / TileSize, (p.x + p.y) * 15 / TileSize - p.z};
}

/// The point at this height that is seen at a place of the screen.
constexpr Vector Unproject(float right, float down, float height) {
    const float sum = (down + height) * TileSize / 15, difference = right * TileSize / 30;
    return {(sum + difference) / 2, (sum - difference) / 2, height};
}

}  // namespace painter
