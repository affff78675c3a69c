/*
 * Turns a text into placed runs that fit a box. `SetText` fills in and replaces words and keeps
 * the result untranslated; `Layout` translates it, lays it out at full size and then again one
 * pixel smaller at a time until it fits. Settings only take effect in such a pass, and the
 * measuring methods read the runs that the last one left. The word replacements are shared by all
 * boxes, and the static helpers remove tags by the same reader, `MarkupTag`.
 */
#include "library/graphics/textboxes/TextBox.h"

#include <algorithm>
#include <string>
#include <utility>

#include "library/foundation/program/Display.h"
#include "library/foundation/text/Pattern.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/ProfileSampler.h"
#include "library/graphics/textboxes/MarkupTag.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

// A list and not a map, because `PrepareText` applies the pairs in the order in which they were
// added.
std::vector<std::pair<Text, Text>>& Substitutions() {
    static std::vector<std::pair<Text, Text>> substitutions;
    return substitutions;
}

template <typename IsUnwanted>
Text WithoutTags(Text text, IsUnwanted isUnwanted) {
    // In "<c<br>=ff0000>" the first pass takes out "<br>", which leaves "<c=ff0000>" for the
    // second. Each further pass has a shorter text, so the loop ends.
    while (true) {  // what stood around a tag may now make one
        std::u16string kept;
        const std::u16string_view all = text.ViewOrEmpty();
        for (size_t i = 0; i < all.size();) {
            const auto tag = all[i] == u'<' ? MarkupTag::ReadAtStart(all.substr(i)) : std::nullopt;
            if (tag && isUnwanted(tag->kind))
                i += tag->length;
            else
                kept += all[i++];
        }
        if (kept.size() == all.size()) return text;
        text = Text(kept);
    }
}

}  // namespace

TextBox::TextBox() : TextBox(!TextResources::IsBaseLanguage(), true) {}

// Line spacing and zoom are taken once, here. A later change of the global values doesn't reach a
// box that exists.
TextBox::TextBox(bool shrinkToFit, bool allowReducedSize)
    : lineSpacing(Graphics2D::GetLineSpacing()),
      shrinkToFit(shrinkToFit),
      allowReducedSize(allowReducedSize),
      zoom(Display::GetLayoutScale()) {}

void TextBox::SetBoxSize(float width, float height) {
    boxWidth = width;
    boxHeight = height;
}

void TextBox::SetText(const Text& newText) {
    // Translation waits for `Layout`, so that a later `Layout` starts from the untranslated text
    // again.
    text = TextResources::LookupKeepingTagPrefix(PrepareText(newText));
    ResetReveal();
    Layout();
}

TextStyle TextBox::GetLayoutStyle() const {
    TextStyle layoutStyle = style;
    if (wrap) {  // wrapped texts keep their size when the language changes that of all others
        const int32_t percent = style.GetPercent();
        // Divides by the percentage twice, rounding down each time: 12 pixels at 80 percent become
        // 15, then 18. At 100 percent nothing changes.
        layoutStyle.SetPixelSize(style.GetPixelSize() * 100 / percent * 100 / percent);
    }
    return layoutStyle;
}

TextStyle TextBox::Reduced(const TextStyle& full) const {
    return allowReducedSize ? full.ForLanguage() : full;
}

void TextBox::Layout() {
    const ProfileGuard sample(u"lay out text");
    constexpr float Tolerance = 0.01f;
    const Text shown = TextResources::ConvertText(TextResources::Translate(text));
    // Must come before `GetLayoutStyle`, which reads the percentage.
    style.SyncPercent();
    TextStyle layoutStyle = GetLayoutStyle();
    baseLineHeight = Reduced(layoutStyle).GetPixelSize();
    LayOutIn(layoutStyle, shown);

    // Wrapped texts are judged by height alone, with one pixel to spare: in a box of 30, a content
    // of 31 fits and 32 doesn't. Single lines are judged by width alone, yet they too shrink only
    // if the box has a height.
    const auto isTooLarge = [this] {
        if (!shrinkToFit || boxHeight <= 0) return false;
        if (wrap) return boxHeight + 1 < static_cast<float>(GetContentHeight());
        return boxWidth > 0 && layout.width > boxWidth + Tolerance;
    };
    // Every try lays out the whole text, since smaller letters may wrap elsewhere. If not even
    // size 1 fits, that layout stays.
    for (int32_t size = layoutStyle.GetPixelSize() - 1; size > 0 && isTooLarge(); --size) {
        layoutStyle.SetPixelSize(size);
        LayOutIn(layoutStyle, shown);
    }
    // The content may still be higher than the box, by the spare pixel or because size 1 was too
    // large. The greater height remains for later layouts until `SetBoxSize` sets another.
    if (shrinkToFit && wrap && boxHeight > 0)
        boxHeight = std::max(boxHeight, static_cast<float>(GetContentHeight()));

    length = 0;
    overflows = false;
    for (const TextRun& run : layout.runs) {
        length += run.Length();
        const float right = run.x + run.width,
                    bottom = run.y + static_cast<float>(run.look.style.GetPixelSize());
        // A negative side is unlimited. Without a limit to the width the height isn't checked
        // either.
        if (boxWidth >= 0 && (right > boxWidth + Tolerance || (boxHeight >= 0 && bottom > boxHeight)))
            overflows = true;
    }
}

// `layoutStyle` comes in before the language's reduction, which is applied here for each size that
// is tried. Passing a reduced style would apply it twice.
void TextBox::LayOutIn(const TextStyle& layoutStyle, const Text& shown) {
    const auto measure = [this](
                             const TextStyle& runStyle, std::u16string_view part, std::span<float> advances) {
        runStyle.MeasureLetters(part, zoom, advances);
    };
    layout = LayOutText(shown,
                        {.measure = measure,
                         .look = {.style = Reduced(layoutStyle), .color = color},
                         .width = boxWidth,
                         .height = boxHeight,
                         .lineSpacing = lineSpacing,
                         .anchor = anchor,
                         .wrap = wrap,
                         .wordsHaveSpaces = !TextResources::IsLanguageFamily(),
                         .hangPunctuation = hangPunctuation});
}

// 20.3 gives 21, but 20.05 gives 20: an excess of less than a tenth is dropped.
int32_t TextBox::GetMaxLineWidthInt() const {
    return TruncateToInt(layout.width + 0.9f);
}

int32_t TextBox::GetContentHeight() const {
    float height = 0;
    // Items don't count, so a tall picture between the letters doesn't make the text shrink.
    for (const TextRun& run : layout.runs)
        if (!run.item)
            height = std::max(height, run.y + static_cast<float>(run.look.style.GetPixelSize()) + 0.9f);
    return TruncateToInt(height);
}

int32_t TextBox::GetLineHeight() const {
    // Without runs, the size that letters would have before any shrinking.
    const TextStyle first = layout.runs.empty() ? Reduced(GetLayoutStyle()) : layout.runs.front().look.style;
    return first.GetPixelSize();
}

void TextBox::SnapBoxHeightToLines() {
    const int32_t pitch = std::max(GetLinePitch(), 1);
    // The last line needs no spacing below it, so one spacing is added before dividing and taken
    // off after. With lines of 12, a spacing of 3 and a box of 50, 53 / 15 gives 3 lines and a
    // height of 42.
    const int32_t lines = TruncateToInt(boxHeight + static_cast<float>(lineSpacing)) / pitch;
    boxHeight = static_cast<float>(pitch * lines - lineSpacing);
}

bool TextBox::NeedsLayout(const Text& text) {
    const auto has = [&](char16_t letter) {
        return text.ViewOrEmpty().find(letter) != std::u16string_view::npos;
    };
    // Looks for the letter only, so a '<' that begins no proper tag also asks for a text box.
    return (Graphics2D::PeekMarkupFlag() && has(u'<')) || (Graphics2D::GetLineSpacing() != 0 && has(u'\n'));
}

Text TextBox::StripMarkup(const Text& text) {
    return WithoutTags(text, [](MarkupTag::Kind) { return true; });
}

// Takes out "{0}" or "{12}", while "{name}" stays. The pattern is built once, at the first call.
Text TextBox::StripResourcePattern(const Text& text) {
    static const Pattern place(u"\\{\\d+\\}");
    return place.ReplaceAll(StripMarkup(text), u"");
}

Text TextBox::StripSecondPattern(const Text& text) {
    return WithoutTags(text, [](MarkupTag::Kind kind) {
        using enum MarkupTag::Kind;
        return kind == Color || kind == EndColor || kind == Outline || kind == EndOutline;
    });
}

void TextBox::AddSubstitution(const Text& word, const Text& replacement) {
    for (const auto& [known, _] : Substitutions())
        if (known == word) throw Error("text box: \"" + word.ToUtf8() + "\" is replaced already");
    Substitutions().emplace_back(word, replacement);
    // Cached boxes hold texts prepared without the new word. Other boxes show it only after their
    // next `SetText`.
    ReleaseCachedBoxes();
}

Text TextBox::PrepareText(const Text& text, const Text& arguments) {
    // The arguments go in first, so words that they bring are replaced too. Each replacement works
    // on the result of the one before: after a to b, a later b to c also changes what was a.
    Text prepared = TextResources::FormatWithArguments(text.IsNull() ? u"" : text, arguments);
    for (const auto& [word, replacement] : Substitutions())
        prepared = TextTools::ReplaceAll(prepared, word, replacement);
    return prepared;
}

}  // namespace vorel
