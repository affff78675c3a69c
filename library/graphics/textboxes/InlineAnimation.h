#pragma once

#include <cstdint>

#include "library/foundation/maths/Matrix3x3.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class KeyframeSpriteAnimation;

/// A moving picture that texts show between their letters. All sizes are those beside letters of size 12; it
/// grows with the letters.
struct InlineAnimation {
    Ref<KeyframeSpriteAnimation> animation;
    int32_t time = 0;          // -1: it moves
    int32_t drawsPerStep = 1;  // how often its text is drawn until it moves on
    int32_t xOffset = 0;       // also widens its place
    int32_t yOffset = 0;
    int32_t extraWidth = 0;
    int32_t scalePercent = 100;
    bool tint = false;  // takes the colour of the letters
    Matrix3x3 matrix;
};

}  // namespace vorel
