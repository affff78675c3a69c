#pragma once

#include <cstdint>

namespace vorel {

class Graphics2D;

/// Pictures that move along keyframes.
class KeyframeSpriteAnimation {
public:
    void DrawAtTime(Graphics2D&, float, float, int32_t /*time*/, int32_t /*track*/) {}
};

}  // namespace vorel
