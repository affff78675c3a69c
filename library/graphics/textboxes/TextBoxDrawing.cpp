/*
 * Draws text boxes and keeps those made for texts that are drawn directly. DrawTextInBox and
 * MeasureMarkupWidth get their box from FindOrLayOut, which takes it from the shared cache or lays
 * out a new one and adds it. DrawLines renews the layout if the zoom has changed, clips what
 * overflows, and hands the runs that have appeared and lie within the box's height to DrawRun.
 * When the texts change, ReleaseCachedBoxes empties the cache; it is hooked up before main.
 */
#include <algorithm>
#include <functional>
#include <limits>

#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/ProfileSampler.h"
#include "library/graphics/letters/TextListener.h"
#include "library/graphics/letters/TextPlacementOverride.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/graphics/textboxes/TextBoxCache.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

TextBoxCache cache;

/// Under a transform that widens more than it heightens, letters keep their shape (see
/// `Graphics2D::DrawLetters`). This draws the lines together by as much.
DrawingGuard KeepProportions(Graphics2D& g) {
    // A unit square shows how the transform stretches: if it comes out 2 wide and 1 high, the
    // factor is 0.5 and is pushed. At 1 or more nothing is pushed.
    if (!g.HasTransform()) return {};
    const FloatRect square = g.TransformRect(0, 0, 1, 1);
    const float factor = square.height / square.width;
    return factor < 1 ? g.PushTransform(Matrix3x3::ScalingAbout(factor, 1)) : DrawingGuard();
}

/// Set before `main`: whoever draws texts must not show those of the language before.
[[maybe_unused]] const auto releaseOnChange = TextResources::onTextsChange = &TextBox::ReleaseCachedBoxes;

}  // namespace

void TextBox::DrawLines(Graphics2D& g, float x, float y, int32_t scrollY) {
    const DrawingGuard proportions = KeepProportions(g);
    const DrawingGuard place = g.PushLocalTransform(x, y);
    // The layout was measured for one zoom, so another zoom needs a new one. This comes first
    // because the frames, the listener and the loop below all go by the layout.
    if (zoom != g.GetZoom()) {
        zoom = g.GetZoom();
        Layout();
    }

    DrawFrames(g, x, y);
    if (TextListener* listener = TextListener::Find()) {
        if (overflows) listener->OnCut(text);
        if (GetLineHeight() < baseLineHeight) listener->OnShrunk(text, GetLineHeight());
    }

    constexpr float Endless = 10000;
    const float extra = TextResources::IsBaseLanguage() ? 0 : 2;  // for letters that reach lower
    // A box of unlimited height can still be too narrow. It is then clipped at its sides, with
    // 10000 units left free above and below y.
    const float clipY = boxHeight < 0 ? y - Endless : y;
    const float clipHeight = boxHeight < 0 ? 2 * Endless : boxHeight + extra;
    const DrawingGuard clip = overflows ? g.ClipRect(x, clipY, boxWidth, clipHeight) : DrawingGuard();
    const ColorGuard oldColor(g);

    // The division rounds down, so a letter that has appeared in part is not drawn yet.
    auto left = static_cast<int32_t>(visible / PerLetter);
    for (const TextRun& run : layout.runs) {
        if (left <= 0) break;
        const float top = run.y - static_cast<float>(scrollY);
        // In a box 40 high, a run of 16 pixels at top -16 still touches the edge and is drawn; at
        // -17 it is left out.
        const bool isInside = boxHeight < 0 || (top <= boxHeight &&
                                                top + static_cast<float>(run.look.style.GetPixelSize()) >= 0);
        if (isInside) DrawRun(g, run, x + run.x, y + top, left);
        // Runs outside the box count too, so scrolling does not change which letters have
        // appeared.
        left -= run.Length();
    }
    // Stays at the greatest value, since a signed overflow would be undefined.
    if (drawCount < std::numeric_limits<int32_t>::max()) ++drawCount;
}

void TextBox::DrawFrames(Graphics2D& g, float x, float y) const {
    if (boxWidth < 0 || boxHeight < 0) return;
    const auto draw = [&](float distance, ColorArgb frameColor) {
        g.DrawRectColored(
            x - distance, y - distance, boxWidth + 2 * distance, boxHeight + 2 * distance, frameColor);
    };
    if (debugFrames) draw(2, ColorArgb(0, 255, 0));

    if (warnSize == 0 || !GameConfig::DevelopmentMode || !shrinkToFit || layout.runs.empty()) return;
    // The first run stands for the whole text. With a warnSize of 12 and a meant size of 20, a
    // text shown at 14 gets no red frame and one shown at 10 does; with -1, every size below 20
    // does.
    const int32_t meant = style.GetPixelSize(), shown = layout.runs.front().look.style.GetPixelSize();
    if (shown == meant || shown >= (warnSize == -1 ? meant : warnSize)) return;
    draw(2, ColorArgb(255, 0, 0));
    draw(3, ColorArgb(255, 0, 0));
}

void TextBox::DrawRun(Graphics2D& g, const TextRun& run, float x, float y, int32_t count) const {
    if (!TextSilhouette::IsOn()) g.SetColor(run.look.color);
    // An item takes no part in blinking and needs no count: it is one letter long, and DrawLines
    // calls only while letters are left.
    if (run.item) {
        if (!TextSilhouette::IsOn()) run.item->Draw(g, x, y, run.look.style.GetPixelSize(), drawCount);
        return;
    }
    // UpdateReveal runs the counter from 0 to twice the period less one. With a period of 3,
    // letters are seen at 0 to 2 and hidden at 3 to 5.
    const bool isHidden = run.look.blinkPeriod > 0 && run.blinkCounter >= run.look.blinkPeriod;
    if (isHidden) return;

    const DrawingGuard font = g.PushTextStyle(run.look.style);
    const std::u16string_view shown = run.FirstLetters(count);
    if (run.look.outline && run.look.color.A() == 255 && !TextSilhouette::IsOn())
        g.DrawLettersOutlined(shown, x, y, *run.look.outline);
    else
        g.DrawLetters(shown, x, y);
}

Ref<TextBox> TextBox::FindOrLayOut(const Text& text, const TextStyle& style, float width, float height,
                                   ColorArgb color, int32_t lineSpacing, int32_t anchor, float zoom) {
    const int32_t frame = RunningProgram::GetFrameCount();
    // Whatever is set on the new box below must be part of the key, or a text would be drawn with
    // the box of another look.
    const TextBoxCache::Key key = {.hash = std::hash<Text>()(text),
                                   .text = text,
                                   .style = style,
                                   .pixelSize = style.GetPixelSize(),
                                   .width = width,
                                   .height = height,
                                   .color = color,
                                   .lineSpacing = lineSpacing,
                                   .anchor = anchor,
                                   .zoom = zoom};
    if (Ref<TextBox> known = cache.Find(key, frame)) return known;

    const auto box = MakeRef<TextBox>(true, true);
    box->SetStyle(style);
    box->SetBoxSize(width, height);
    box->color = color;
    box->lineSpacing = lineSpacing;
    // A line spacing of 0 turns wrapping off, which MeasureMarkupWidth relies on.
    box->wrap = lineSpacing > 0;
    box->anchor = anchor;
    box->SetLayoutZoom(zoom);
    box->SetText(text);
    // Follows SetText because it reveals as many letters as the text is long.
    box->FinishReveal();
    cache.Add(key, box, frame);
    return box;
}

void TextBox::DrawTextInBox(Graphics2D& g, const Text& text, float x, float y, float width, float height,
                            ColorArgb color, int32_t lineSpacing, int32_t anchor,
                            const TextPlacementOverride* placement) {
    if (text.IsNullOrEmpty()) return;
    const ProfileGuard sample(u"draw text box");
    TextPlace place = {g.GetTextStyle(), x, y, anchor == 0 ? Anchor::LeftTop : anchor};
    // From here on style, position and anchor come from place, as the language may have changed
    // them.
    place = place.ForLanguage(placement, TextPlace::Snap::WholeUnits);
    const FittedText fitted;
    const Ref<TextBox> box =
        FindOrLayOut(text, place.style, width, height, color, lineSpacing, place.anchor, g.GetZoom());
    box->Draw(g, place.x, place.y);
}

void TextBox::DrawTextAtWithOverride(Graphics2D& g, const Text& text, float x, float y, ColorArgb color,
                                     int32_t anchor, const TextPlacementOverride* placement) {
    DrawTextInBox(
        g, text, x, y, Unlimited, Unlimited, color, Graphics2D::GetLineSpacing(), anchor, placement);
}

float TextBox::MeasureMarkupWidth(const TextStyle& style, const Text& text,
                                  const TextPlacementOverride* placement) {
    constexpr float Widest = 1000;
    if (text.IsNullOrEmpty()) return 0;
    const TextStyle shown = style.ForLanguage(placement);
    // The cache has no lock, so the lookup goes through the main thread.
    return MainThreadInvoker::RunWithResult([&] {
        const FittedText fitted;
        const auto height = static_cast<float>(shown.GetPixelSize());
        return FindOrLayOut(text, shown, Widest, height, {}, 0, Anchor::LeftTop, Display::GetLayoutScale())
            ->GetMaxLineWidth();
    });
}

void TextBox::ReleaseCachedBoxes() {
    cache.Clear();
}

void TextBox::ResizeCache(int32_t count) {
    // A negative count becomes 0; the cast alone would make it a huge size.
    cache.Resize(static_cast<size_t>(std::max(count, 0)));
}

}  // namespace vorel
