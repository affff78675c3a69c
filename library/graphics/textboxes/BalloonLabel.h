#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/letters/TextStyle.h"

namespace vorel {

class Graphics2D;
class ImageTexture;
class KeyframeSpriteAnimation;

/// A short text in a speech balloon that points at a place. Made by whoever draws it, for one frame or many.
///
/// Drawn into a layer, it rides on the layer's image as texts do, and covers them. Main thread only.
class BalloonLabel {
public:
    /// Draws what stands beside the text, with the place as its origin. It must name weakly what may go
    /// before the picture that the balloon rides on.
    using SlotPainter = std::function<void(Graphics2D& g, float textTop, const FloatRect& leftSlot,
                                           const FloatRect& rightSlot, int32_t drawCount)>;

    /// In the balloon of the common pack, if that is loaded.
    BalloonLabel(const Text& text, ColorArgb color);

    /// Above the place.
    void Draw(Graphics2D& g, float x, float y);

    // In the units of the place

    Text text;  // translated when it is drawn; may have markup
    ColorArgb color;
    std::optional<ColorArgb> shadow = ColorArgb(172, 172, 172);
    int32_t fontSize = 9;
    int32_t maxWidth = 0;  // of the text, whose letters become smaller to fit; times the scales; 0: no limit
    float scale = 1, userScale = 1;               // both count
    Ref<KeyframeSpriteAnimation> frameAnimation;  // nine pieces and the tail, by their times; null: none
    bool showTail = true;

    // Nothing asks for these now

    /// Makes room to the left and the right of the text, above and below it.
    void SetSlots(int32_t leftWidth, int32_t rightWidth, int32_t padTop, int32_t padBottom,
                  SlotPainter painter = nullptr);
    /// Makes the room that the icons need, and draws them there. Null: none on that side.
    void SetIcons(const Ref<KeyframeSpriteAnimation>& leftIcon, int32_t leftTime,
                  const Ref<KeyframeSpriteAnimation>& rightIcon, int32_t rightTime, int32_t padTop,
                  int32_t padBottom, SlotPainter painter = nullptr);

    // In the units of the place

    /// What it must not cover. An area that reaches over a whole side of the balloon cuts that off; any other
    /// that touches it hides it.
    void AddObstacle(int32_t x, int32_t y, int32_t width, int32_t height);
    /// Nothing of it is drawn outside, and obstacles don't count there.
    void SetClip(int32_t x, int32_t y, int32_t width, int32_t height);

private:
    struct Slot {
        int32_t width = 0;
        Ref<KeyframeSpriteAnimation> icon = nullptr;
        int32_t time = 0;
    };

    float GetScale() const { return scale * userScale; }
    void DrawNow(Graphics2D& g, float x, float y) const;
    void Queue(Graphics2D& g, ImageTexture& carrier, float x, float y) const;
    TextStyle FitText(TextStyle style) const;
    std::optional<FloatRect> FindSpace(FloatRect box, FloatVector2 point) const;
    void DrawText(Graphics2D& g, float x, float y) const;
    void DrawSlots(Graphics2D& g, float textTop, const FloatRect& inner) const;

    Slot left, right;
    int32_t padTop = 0, padBottom = 0;
    SlotPainter slotPainter;
    std::vector<FloatRect> obstacles;
    std::optional<FloatRect> clip;
    int32_t drawCount = 0;  // also of those in which it was hidden
};

}  // namespace vorel
