/*
 * Draws single lines of text in the style and colour of the context. DrawString translates, passes
 * on what needs a layout, settles the place for the language and ends in DrawLetters. That turns
 * the anchor into a corner, applies transform and blending and issues one label, or hands over to
 * DrawTextImage in text image mode. The coloured forms change the colour for the length of one
 * call.
 */
#include <algorithm>

#include "engine/drawing/Font.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/ProfileSampler.h"
#include "library/graphics/letters/TextListener.h"
#include "library/graphics/letters/TextPlacementOverride.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

// Draws the letters untranslated. Without a font or letters nothing happens, and the listener
// hears nothing either.
void Graphics2D::DrawLetters(std::u16string_view letters, float x, float y, int32_t anchor) {
    const TextStyle& style = textStyle.value;
    const engine::Font* const font = style.GetFont();
    if (!font || letters.empty()) return;
    TextListener* const listener = TextListener::Find();
    if (IsTextImageMode()) {
        if (listener) listener->OnLetters(letters, {});
        return DrawTextImage(Text(letters), x, y, anchor, TextImagePart::Letters);
    }

    const ProfileGuard sample(u"draw letters");
    const auto size = static_cast<float>(style.GetPixelSize());
    // Pushed before the anchor moves x and y, so it gets the point that the caller gave, not the
    // corner of the letters.
    const DrawingGuard place = PushLocalTransform(x, y);
    if (anchor & Anchor::HCenter)
        x -= style.LetterWidth(letters, zoom) * 0.5f;
    else if (anchor & Anchor::Right)
        x -= style.LetterWidth(letters, zoom);
    if (anchor & Anchor::VCenter)
        y -= size * 0.5f;
    else if (anchor & Anchor::Bottom)
        y -= size;

    if (listener) {
        // Clipping to the line and reading the result back gives its visible part. The guard ends
        // with this block, so the letters aren't clipped by it.
        const DrawingGuard seen = ClipRect(x, y, style.LetterWidth(letters, zoom), size);
        listener->OnLetters(letters, GetClipRect());
    }

    // Letters are never stretched: they take the smaller scale, in the middle of their height.
    const FloatRect cell = TransformRect(0, 0, size * 0.5f, size);
    const float scaleX = cell.width / (size * 0.5f), scaleY = cell.height / size;
    const float scale = std::min(scaleX, scaleY);
    // Written as a negation so that NaN, which 0 / 0 gives for a size of 0, ends here too.
    if (!(scale > 0)) return;
    // With a size of 20 and scales of 1 and 2, the letters are 20 pixels high in a space of 40.
    // They move down by (20 - 20 * 1 / 2) / 2 = 5 units, which are 10 pixels.
    const FloatVector2 corner = TransformPoint(x, y + (size - size * scale / scaleY) * 0.5f);

    engine::Colour letterColor = ToEngineColour(color);
    // A channel of 200 at an alpha of 128 becomes 200 * 128 / 255 = 100. The clamp keeps the
    // result within a byte.
    const auto fade = [&](uint8_t& channel) {
        channel = static_cast<uint8_t>(channel * std::clamp(blend.value.alpha, 0, 255) / 255);
    };
    // Mode 0 darkens the colour and leaves its alpha, mode 1 fades the alpha alone, and other
    // modes change nothing here.
    if (blend.value.mode == 0) {
        for (uint8_t* channel : {&letterColor.red, &letterColor.green, &letterColor.blue}) fade(*channel);
    } else if (blend.value.mode == 1) {
        fade(letterColor.alpha);
    }
    // The small addition keeps a size that rounding left at 11.9999 from being cut to 11.
    DrawLabel({.text = letters,
               .font = font,
               .size = TruncateToInt(size * scale + 0.001f),
               .x = corner.x,
               .y = corner.y,
               .colour = letterColor,
               .clip = clipBox});
}

void Graphics2D::DrawString(const Text& text, float x, float y, int32_t anchor,
                            const TextPlacementOverride* placement) {
    const Text translated = TextResources::Translate(text);
    if (translated.IsNullOrEmpty()) return;
    // The placement goes along unapplied, as this way ends before it is settled below.
    if (TextBox::NeedsLayout(translated)) return DrawMarkupString(translated, x, y, anchor, placement);

    const TextPlace place = TextPlace{textStyle.value, x, y, anchor}.ForLanguage(placement);
    const DrawingGuard font = PushTextStyle(place.style);
    DrawLetters(TextResources::ConvertText(translated).View(), place.x, place.y, place.anchor);
}

void Graphics2D::DrawStringColored(const Text& text, float x, float y, int32_t anchor, ColorArgb textColor,
                                   const TextPlacementOverride* placement) {
    const ColorGuard oldColor(*this);
    SetColor(textColor);
    DrawString(text, x, y, anchor, placement);
}

// The argument goes in before DrawString translates, so it is the filled text that is translated.
// A null argument leaves the gap empty.
void Graphics2D::DrawStringFormat(const Text& format, const Text& argument, float x, float y, int32_t anchor,
                                  const TextPlacementOverride* placement) {
    DrawString(format.Replace(u"{0}", argument.IsNull() ? u"" : argument), x, y, anchor, placement);
}

void Graphics2D::DrawMarkupString(const Text& text, float x, float y, int32_t anchor,
                                  const TextPlacementOverride* placement) {
    TextBox::DrawTextAtWithOverride(*this, text, x, y, color, anchor, placement);
}

void Graphics2D::DrawMarkupStringColored(const Text& text, float x, float y, int32_t anchor,
                                         ColorArgb textColor, const TextPlacementOverride* placement) {
    const ColorGuard oldColor(*this);
    SetColor(textColor);
    DrawMarkupString(text, x, y, anchor, placement);
}

}  // namespace vorel
