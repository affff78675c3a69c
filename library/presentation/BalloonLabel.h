#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "library/foundation/ColorArgb.h"
#include "library/foundation/Rect.h"
#include "library/foundation/Ref.h"
#include "library/foundation/Text.h"
#include "library/graphics/TextStyle.h"

namespace vorel {

class Graphics2D;
class ImageTexture;
class KeyframeSpriteAnimation;

/// A short text in a speech balloon that points at a place. Made by whoever draws it, for one frame or many.
///
/// Drawn into a layer, it rides on the layer's image as texts do, and covers them. Main thread only.
class BalloonLabel {
public:
    /// What stands beside the text, in an area as high as the letters. The callback must name weakly what may
    /// go before the picture that the balloon rides on.
    struct Side {
        int32_t width = 0;
        std::function<void(Graphics2D& g, const FloatRect& area)> draw = nullptr;
    };
    static Side MakeIcon(const Ref<KeyframeSpriteAnimation>& animation, int32_t time = 0);

    /// In the balloon of the common pack, if that is loaded.
    BalloonLabel(const Text& text, ColorArgb color);

    /// Above the place. Near the border of what can be drawn on it moves aside, as far as its tail allows.
    void Draw(Graphics2D& g, float x, float y) const;

    Text text;  // translated when it is drawn; may have markup
    ColorArgb color;
    std::optional<ColorArgb> shadow = ColorArgb(172, 172, 172);
    int32_t fontSize = 9;
    int32_t maxWidth = 0;  // of the text, whose letters become smaller to fit; 0: no limit
    float scale = 1;
    Ref<KeyframeSpriteAnimation> frame;  // nine pieces and the tail, by their times; null: only the text
    bool hasTail = true;
    int32_t padTop = 0, padBottom = 0;
    Side left, right;

    /// What it must not cover, in the units of the place. An area that reaches over a whole side of the
    /// balloon cuts that off; any other that touches it hides it.
    std::vector<FloatRect> obstacles;

private:
    TextStyle FitText(TextStyle style) const;
    std::optional<FloatRect> FindSpace(const FloatRect& box, FloatVector2 point) const;
    void DrawContent(Graphics2D& g, const FloatRect& area) const;
    void Queue(Graphics2D& g, ImageTexture& carrier, float x, float y) const;
};

}  // namespace vorel
