#include "library/graphics/letters/TextEffectLabel.h"

#include <algorithm>
#include <utility>

#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

TextEffectLabel::TextEffectLabel(const Graphics2D& g, const Text& text)
    : size(g.GetTextStyle().GetRequestedSize()), color(g.GetColor()), text(text) {}

void TextEffectLabel::Draw(Graphics2D& g, float x, float y, int32_t anchor) const {
    constexpr int32_t SmallestSize = 5;
    constexpr ColorArgb Shadow(0, 0, 0, 64);
    if (text.IsNull()) return;

    TextStyle style = g.GetTextStyle();
    style.SetFontSize(GetSize());
    // As it would have to be asked for: one of the usual sizes is no number to count down from
    int32_t asked = std::max(GetSize(), style.GetPixelSize() * 100 / style.GetPercent());
    while (maxWidth > 0 && asked > SmallestSize && style.MeasureWidth(text) > static_cast<float>(maxWidth)) {
        style.SetFontSize(--asked);
        if (!(anchor & (Anchor::VCenter | Anchor::Bottom))) y += 0.5f;  // the line keeps its middle
    }

    const DrawingGuard font = g.PushTextStyle(style);
    g.SetColor(GetColor());
    if (GetEffect() == Effect::Outline) return g.DrawStringOutlined(text, x, y, outline, anchor);
    if (GetEffect() == Effect::Shadow)  // a whole unit off, whatever the width of outlines
        for (const auto& [dx, dy] : {std::pair(1.0f, 0.0f), {1, 1}, {0, 1}})
            g.DrawStringColored(text, x + dx, y + dy, anchor, Shadow);
    g.DrawString(text, x, y, anchor);
}

}  // namespace vorel
