#pragma once

#include <cstdint>

#include "tools/SourceFile.h"

/// How an SVG measures itself. Its `viewBox` counts in units as they are seen on the screen; `width` and
/// `height` are the size that the game knows. They differ where the game always draws a picture smaller.
struct Drawing {
    /// Ends the build when the source says no such sizes.
    explicit Drawing(const SourceFile& source);

    static constexpr double MaxSide = 2048;

    int32_t width = 0, height = 0;
    double seenWidth = 0, seenHeight = 0;
};
