#pragma once

#include <cstdint>

namespace vorel {

class Graphics2D;

/// Points out that there are more languages than when the player last looked.
class LanguageMarker {
public:
    /// Nothing without news. -1 for `bob` (how high it hops) or `frame`: it moves by itself.
    static void Draw(Graphics2D& g, int32_t x, int32_t y, int32_t bob, int32_t frame);

    // Nothing asks for these now

    /// For developers: the library's own texts, page by page.
    static void DrawBuiltInTexts(Graphics2D& g, int32_t width, int32_t height, int32_t page);

private:
    static inline int32_t ownFrame = 0;
};

}  // namespace vorel
