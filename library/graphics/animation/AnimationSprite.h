#pragma once

#include <cstdint>
#include <functional>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class Graphics2D;
class KeyframeSpriteAnimation;

/// One pose of an animation, to be drawn like a picture, with a colour filter and whatever else is to be
/// drawn upon it. Only that can stand alone, without an animation.
class AnimationSprite {
public:
    using Overlay = std::function<void(Graphics2D& g, const FloatRect& box)>;

    explicit AnimationSprite(const Ref<KeyframeSpriteAnimation>& animation, int32_t time = 0,
                             int32_t filterType = 0, ColorArgb filterColor = ColorArgb(),
                             Overlay overlay = nullptr);
    AnimationSprite(Overlay overlay, const IntRect& box, int32_t filterType, ColorArgb filterColor);

    void Draw(Graphics2D& g, float x, float y) const;
    Text ToString() const;

private:
    Ref<KeyframeSpriteAnimation> animation;  // may be null
    int32_t time = 0;
    int32_t filterType;  // see `Graphics2D::SetColorFilter`
    ColorArgb filterColor;
    IntRect box;
    Overlay overlay;
};

}  // namespace vorel
