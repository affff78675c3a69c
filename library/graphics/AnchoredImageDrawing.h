#pragma once

#include <cstdint>

namespace vorel {

class Graphics2D;

/// Pictures that the whole program shares.
class AnchoredImageDrawing {
public:
    static void DrawIndicatorFrame(Graphics2D&, float, float, int32_t, float) {}
};

}  // namespace vorel
