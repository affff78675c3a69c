#pragma once

#include <cstdint>

#include "library/foundation/Ref.h"
#include "library/presentation/KeyframeSpriteAnimation.h"

namespace vorel {

class Graphics2D;

/// Pictures that the whole program shares.
class AnchoredImageDrawing {
public:
    static Ref<KeyframeSpriteAnimation> GetPattern(int32_t /*number*/) {
        return MakeRef<KeyframeSpriteAnimation>();
    }
    static void DrawIcon(Graphics2D&, float, float, int32_t /*code*/, int32_t /*variant*/,
                         bool /*resolveLogical*/) {}
    static void DrawIndicatorFrame(Graphics2D&, float, float, int32_t, float) {}
    static void DrawTouchPulse(Graphics2D&, float, float, int32_t /*elapsed*/, int32_t /*duration*/) {}
};

}  // namespace vorel
