/*
 * Draws a text with a size and colour remembered from the graphics at construction, plain,
 * outlined or shadowed. Other properties of the style come from the graphics at the time of
 * drawing.
 */
#include "library/graphics/TextEffectLabel.h"

#include "library/graphics/Graphics2D.h"

namespace vorel {

TextEffectLabel::TextEffectLabel(const Graphics2D& g, const Text& text)
    : size(g.GetTextStyle().GetRequestedSize()), color(g.GetColor()), text(text) {}

void TextEffectLabel::Draw(Graphics2D& g, float x, float y, int32_t anchor) const {
    constexpr int32_t SmallestSize = 5;
    constexpr ColorArgb Shadow(0, 0, 0, 64);
    if (text.IsNull()) return;

    TextStyle style = g.GetTextStyle();
    style.SetFontSize(GetSize());
    // Shrinks the font by one pixel at a time until the text fits or size 5 is reached; a maxWidth
    // of 0 or less sets no limit. Going from 20 to 17 moves a top-anchored line down by 1.5.
    while (maxWidth > 0 && style.GetPixelSize() > SmallestSize &&
           style.MeasureWidth(text) > static_cast<float>(maxWidth)) {
        style.SetFontSize(style.GetPixelSize() - 1);
        if (!(anchor & (Anchor::VCenter | Anchor::Bottom))) y += 0.5f;  // the line keeps its middle
    }

    const DrawingGuard font = g.PushTextStyle(style);
    g.SetColor(GetColor());
    if (GetEffect() == Effect::Outline)
        g.DrawStringOutlined(text, x, y, outline, anchor);
    else if (GetEffect() == Effect::Shadow)
        g.DrawStringShadowed(text, x, y, Shadow, anchor);
    else
        g.DrawString(text, x, y, anchor);
}

}  // namespace vorel
