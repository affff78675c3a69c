/*
 * Draws text with an outline or a shadow by drawing the same text several times at small offsets
 * in another colour and then once more on top. The public methods differ only in the table of
 * directions they choose and in whether the text stands free or in a box. Both ways first settle
 * style, position and anchor for the language, then hand a drawing function to DrawWithCopies,
 * which calls it for each copy and last for the text itself.
 */
#include <algorithm>
#include <array>

#include "library/graphics/Graphics2D.h"
#include "library/presentation/TextBox.h"
#include "library/presentation/TextPlacementOverride.h"
#include "library/text/TextResources.h"

namespace vorel {

// Where the copies lie, in the order in which they are drawn
static constexpr std::array<FloatVector2, 8> AllAround = {
    {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}}};
static constexpr std::array<FloatVector2, 3> BelowRight = {{{1, 0}, {0, 1}, {1, 1}}};
// The last copy lies exactly beneath the text. Boxed shadows use this table and lie up and to the
// left, while those of free strings use BelowRight.
static constexpr std::array<FloatVector2, 3> AboveLeft = {{{0, -1}, {-1, 0}, {0, 0}}};

template <typename Draw>
void Graphics2D::DrawWithCopies(Directions directions, ColorArgb copyColor, float x, float y,
                                const Draw& draw) {
    {
        // The guard lives only in this block, so the final draw after it uses the caller's colour
        // again.
        const ColorGuard oldColor(*this);
        SetColor(copyColor);
        const TextSilhouette silhouette;
        // There is at least one ring, and the outermost lies at the full outline width. With
        // outlineRings 1 and a width of 3 there are two rings, at 1.5 and 3, so AllAround gives 16
        // copies before the text.
        const int32_t rings = std::max(outlineRings, 0) + 1;
        for (int32_t ring = 1; ring <= rings; ++ring) {
            const float distance = static_cast<float>(ring) * outlineWidth / static_cast<float>(rings);
            for (const FloatVector2& direction : directions)
                draw(x + direction.x * distance, y + direction.y * distance);
        }
    }
    draw(x, y);
}

void Graphics2D::DrawLettersOutlined(std::u16string_view letters, float x, float y, ColorArgb outline) {
    DrawWithCopies(
        AllAround, outline, x, y, [&](float copyX, float copyY) { DrawLetters(letters, copyX, copyY); });
}

void Graphics2D::DrawStringWithCopies(const Text& text, float x, float y, Directions directions,
                                      ColorArgb copyColor, int32_t anchor,
                                      const TextPlacementOverride* placement) {
    // Translated before the check, because it is the translated text that must not be empty.
    const Text translated = TextResources::Translate(text);
    if (translated.IsNullOrEmpty()) return;

    // From here on only the values in `place` count, since the placement for the language may
    // differ from the arguments.
    const TextPlace place = TextPlace{textStyle.value, x, y, anchor}.ForLanguage(placement);
    const DrawingGuard font = PushTextStyle(place.style);
    const FittedText fitted;
    const bool hasMarkup = TextBox::NeedsLayout(translated);
    // Text with markup goes on unconverted to DrawMarkupString. The choice and the conversion are
    // made once, not anew for each copy.
    const Text letters = hasMarkup ? translated : TextResources::ConvertText(translated);
    DrawWithCopies(directions, copyColor, place.x, place.y, [&](float copyX, float copyY) {
        if (hasMarkup)
            DrawMarkupString(letters, copyX, copyY, place.anchor);
        else
            DrawLetters(letters.View(), copyX, copyY, place.anchor);
    });
}

void Graphics2D::DrawStringOutlined(const Text& text, float x, float y, ColorArgb outline, int32_t anchor,
                                    const TextPlacementOverride* placement) {
    DrawStringWithCopies(text, x, y, AllAround, outline, anchor, placement);
}

void Graphics2D::DrawStringShadowed(const Text& text, float x, float y, ColorArgb shadow, int32_t anchor,
                                    const TextPlacementOverride* placement) {
    DrawStringWithCopies(text, x, y, BelowRight, shadow, anchor, placement);
}

void Graphics2D::DrawInBoxWithCopies(const Text& text, float x, float y, float width, Directions directions,
                                     ColorArgb copyColor, int32_t anchor,
                                     const TextPlacementOverride* placement) {
    const TextPlace place = TextPlace{textStyle.value, x, y, anchor}.ForLanguage(placement);
    const DrawingGuard font = PushTextStyle(place.style);
    const FittedText fitted;

    // The box is one line high, so its top is worked out from the anchor. At a pixel size of 15,
    // VCenter moves it up by 7 (whole-number division) and Bottom by 15; otherwise it stays at y.
    const int32_t height = place.style.GetPixelSize();
    float top = place.y;
    if (anchor & Anchor::VCenter)
        top -= static_cast<float>(height / 2);
    else if (anchor & Anchor::Bottom)
        top -= static_cast<float>(height);
    // An anchor without a vertical part is centred in the box; one that has a vertical part is
    // kept.
    const int32_t inBox = place.anchor & Anchor::VerticalMask ? place.anchor : place.anchor | Anchor::VCenter;
    DrawWithCopies(directions, copyColor, place.x, top, [&](float copyX, float copyY) {
        // `color` is read anew at each call, so the copies take the copy colour set by
        // DrawWithCopies and the last call takes the caller's.
        TextBox::DrawTextInBox(*this, text, copyX, copyY, width, static_cast<float>(height), color, 0, inBox);
    });
}

void Graphics2D::DrawStringInBox(const Text& text, float x, float y, float width, int32_t anchor,
                                 const TextPlacementOverride* placement) {
    // Without directions no copies are drawn, so the colour passed for them has no effect.
    DrawInBoxWithCopies(text, x, y, width, {}, color, anchor, placement);
}

void Graphics2D::DrawStringOutlinedInBox(const Text& text, float x, float y, float width, ColorArgb outline,
                                         int32_t anchor, const TextPlacementOverride* placement) {
    DrawInBoxWithCopies(text, x, y, width, AllAround, outline, anchor, placement);
}

void Graphics2D::DrawStringShadowedInBox(const Text& text, float x, float y, float width, ColorArgb shadow,
                                         int32_t anchor, const TextPlacementOverride* placement) {
    DrawInBoxWithCopies(text, x, y, width, AboveLeft, shadow, anchor, placement);
}

}  // namespace vorel
