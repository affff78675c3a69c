/*
 * Draws text with an outline or a shadow by painting copies of it in a second colour around its
 * place and then the text itself on top. Plain strings are translated first and then go one of
 * three ways: to the markup functions, to a painted picture in text image mode, or letter by
 * letter. Where copies are drawn singly, the work ends in DrawWithCopies, which knows nothing of
 * the kind of text and calls back for each copy. The place for the language is settled once before
 * that, so that the copies and the text shift together.
 */
#include <algorithm>
#include <array>

#include "library/foundation/program/Display.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/letters/TextPlacementOverride.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

// Where the copies lie, in the order in which they are drawn
static constexpr std::array<FloatVector2, 8> AllAround = {
    {{-1, -1}, {0, -1}, {1, -1}, {-1, 0}, {1, 0}, {-1, 1}, {0, 1}, {1, 1}}};
static constexpr std::array<FloatVector2, 3> BelowRight = {{{1, 0}, {0, 1}, {1, 1}}};
static constexpr std::array<FloatVector2, 3> AboveLeft = {{{0, -1}, {-1, 0}, {0, 0}}};

/// Where the rings would lie closer than anybody can see, one is left out.
Graphics2D::Copies Graphics2D::GetLetterOutline(ColorArgb outline) const {
    // At a layout scale of 100 and an outline width of 1 this gives 96, which is not fine; at a
    // scale of 50 it gives 192, and one inner ring is dropped. The test for more than 0 rings
    // keeps the count from becoming negative.
    constexpr float DotsPerInch = 96, FinestPerInch = 150;
    const bool isFine =
        outlineRings > 0 && DotsPerInch * 100 / Display::GetLayoutScale() / outlineWidth > FinestPerInch;
    return {AllAround, outline, isFine ? outlineRings - 1 : outlineRings};
}

// Copies lie on rings spread evenly up to outlineWidth. With a width of 3 and 2 inner rings, the
// distances are 1, 2 and 3, which makes 24 copies for eight directions. Diagonal copies move by
// the distance on both axes.
template <typename Draw>
void Graphics2D::DrawWithCopies(const Copies& copies, float x, float y, const Draw& draw) {
    {
        // The block ends before the last draw, so that the text itself gets its own colour back.
        const ColorGuard oldColor(*this);
        SetColor(copies.color);
        const TextSilhouette silhouette;
        // The outermost ring is drawn even when the count of inner rings is 0 or less.
        const int32_t rings = std::max(copies.innerRings, 0) + 1;
        for (int32_t ring = 1; ring <= rings; ++ring) {
            const float distance = static_cast<float>(ring) * outlineWidth / static_cast<float>(rings);
            for (const FloatVector2& direction : copies.directions)
                draw(x + direction.x * distance, y + direction.y * distance);
        }
    }
    draw(x, y);
}

/// The language has had its say in the place: it must not make each copy smaller again.
template <typename Draw>
void Graphics2D::DrawPlacedWithCopies(const Copies& copies, const TextPlace& place, const Draw& draw) {
    // The drawing callbacks take the font from the context, so this style has to stay pushed until
    // the text itself is drawn.
    const DrawingGuard font = PushTextStyle(place.style);
    const FittedText fitted;
    DrawWithCopies(copies, place.x, place.y, draw);
}

// Takes the letters as they are: they are neither translated nor moved for the language, and x, y
// is their upper left corner.
void Graphics2D::DrawLettersOutlined(std::u16string_view letters, float x, float y, ColorArgb outline) {
    if (IsTextImageMode()) return DrawOutlinedTextImage(Text(letters), x, y, Anchor::LeftTop, outline);
    DrawWithCopies(GetLetterOutline(outline), x, y, [&](float copyX, float copyY) {
        DrawLetters(letters, copyX, copyY);
    });
}

void Graphics2D::DrawStringWithCopies(const Text& text, float x, float y, const Copies& copies,
                                      int32_t anchor, const TextPlacementOverride* placement) {
    // Translated before anything is decided, since it is the translation that may be empty or need
    // a layout.
    const Text translated = TextResources::Translate(text);
    if (translated.IsNullOrEmpty()) return;
    if (TextBox::NeedsLayout(translated))  // with all rings
        return DrawMarkupWithCopies(translated, x, y, {copies.directions, copies.color}, anchor, placement);

    const TextPlace place = TextPlace{textStyle.value, x, y, anchor}.ForLanguage(placement);
    // ConvertText is applied on this way alone; the markup functions above get the translation
    // unconverted.
    const Text letters = TextResources::ConvertText(translated);
    // Compared by address, not by content: the picture holds an outline, so just the copies made
    // from AllAround may take this way. Shadows go on below, copy by copy, even in text image
    // mode.
    if (IsTextImageMode() && copies.directions.data() == AllAround.data()) {
        // DrawOutlinedTextImage takes no style and reads the size from the context, so the
        // language's style must be pushed first.
        const DrawingGuard font = PushTextStyle(place.style);
        return DrawOutlinedTextImage(letters, place.x, place.y, place.anchor, copies.color);
    }
    DrawPlacedWithCopies(copies, place, [&](float copyX, float copyY) {
        DrawLetters(letters.View(), copyX, copyY, place.anchor);
    });
}

void Graphics2D::DrawStringOutlined(const Text& text, float x, float y, ColorArgb outline, int32_t anchor,
                                    const TextPlacementOverride* placement) {
    DrawStringWithCopies(text, x, y, GetLetterOutline(outline), anchor, placement);
}

void Graphics2D::DrawStringShadowed(const Text& text, float x, float y, ColorArgb shadow, int32_t anchor,
                                    const TextPlacementOverride* placement) {
    DrawStringWithCopies(text, x, y, {BelowRight, shadow}, anchor, placement);
}

// The placement is used up here. DrawMarkupString gets the finished place and anchor without it,
// or the text would be moved a second time.
void Graphics2D::DrawMarkupWithCopies(const Text& text, float x, float y, const Copies& copies,
                                      int32_t anchor, const TextPlacementOverride* placement) {
    const TextPlace place = TextPlace{textStyle.value, x, y, anchor}.ForLanguage(placement);
    DrawPlacedWithCopies(
        copies, place, [&](float copyX, float copyY) { DrawMarkupString(text, copyX, copyY, place.anchor); });
}

void Graphics2D::DrawMarkupStringOutlined(const Text& text, float x, float y, ColorArgb outline,
                                          int32_t anchor, const TextPlacementOverride* placement) {
    DrawMarkupWithCopies(text, x, y, {AllAround, outline}, anchor, placement);
}

void Graphics2D::DrawMarkupStringShadowed(const Text& text, float x, float y, ColorArgb shadow,
                                          int32_t anchor, const TextPlacementOverride* placement) {
    DrawMarkupWithCopies(text, x, y, {BelowRight, shadow}, anchor, placement);
}

// Turns y into the top of a box one line high. For letters of 21 pixels, VCenter moves it up by
// 10, as the half is a whole number, and Bottom by 21.
void Graphics2D::DrawInBoxWithCopies(const Text& text, float x, float y, float width, const Copies& copies,
                                     int32_t anchor, const TextPlacementOverride* placement) {
    TextPlace place = TextPlace{textStyle.value, x, y, anchor}.ForLanguage(placement);
    const int32_t height = place.style.GetPixelSize();
    if (anchor & Anchor::VCenter)
        place.y -= static_cast<float>(height / 2);
    else if (anchor & Anchor::Bottom)
        place.y -= static_cast<float>(height);
    // Without a vertical flag the text would have no rule for its height in the box, so it is
    // centred there.
    if (!(place.anchor & Anchor::VerticalMask)) place.anchor |= Anchor::VCenter;
    // The colour is read anew at each call: the copies get theirs, and the last call that of the
    // text.
    DrawPlacedWithCopies(copies, place, [&](float copyX, float copyY) {
        TextBox::DrawTextInBox(
            *this, text, copyX, copyY, width, static_cast<float>(height), color, lineSpacing, place.anchor);
    });
}

// Goes through the same code as the outlined form, but with no copies, so that both place a text
// alike.
void Graphics2D::DrawStringInBox(const Text& text, float x, float y, float width, int32_t anchor,
                                 const TextPlacementOverride* placement) {
    DrawInBoxWithCopies(text, x, y, width, {}, anchor, placement);
}

void Graphics2D::DrawStringOutlinedInBox(const Text& text, float x, float y, float width, ColorArgb outline,
                                         int32_t anchor, const TextPlacementOverride* placement) {
    DrawInBoxWithCopies(text, x, y, width, {AllAround, outline}, anchor, placement);
}

void Graphics2D::DrawStringShadowedInBox(const Text& text, float x, float y, float width, ColorArgb shadow,
                                         int32_t anchor, const TextPlacementOverride* placement) {
    DrawInBoxWithCopies(text, x, y, width, {AboveLeft, shadow}, anchor, placement);
}

}  // namespace vorel
