/*
 * Works out how large letters are and how wide texts become. A requested size turns into device
 * units through the table and the language's percentage, and the request is kept so that the size
 * can be worked out again when the percentage changes. Measuring translates the text, takes the
 * style for the language, and then asks the font at the whole pixel size used on the screen. Fonts
 * are loaded on first use and shared by all styles.
 */
#include "library/graphics/letters/TextStyle.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <map>
#include <mutex>
#include <string>
#include <utility>

#include "engine/drawing/Font.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/letters/TextPlacementOverride.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/text/languages/LetterScale.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr std::array<int32_t, 3> UsualSizes = {12, 14, 16};

engine::FontStyle ToEngine(TextStyle::Weight weight) {
    switch (weight) {
        case TextStyle::Weight::Bold:
            return engine::FontStyle::Bold;
        case TextStyle::Weight::Italic:
            return engine::FontStyle::Italic;
        default:
            return engine::FontStyle::Normal;
    }
}

/// The face for a language such as "pt-br": "main-pt-br", "main-pt" or "main".
std::shared_ptr<engine::Font> LoadFont(const Text& language, engine::FontStyle style) {
    std::string name = "main-" + StringUtil::ToLowerCase(language).ToUtf8();
    while (true) {
        if (auto font = engine::Font::Load(name, style)) return font;
        // Each failure drops the last part of the name. Plain "main" has no hyphen left, which
        // ends the search.
        const size_t end = name.rfind('-');
        if (end == name.npos) return nullptr;
        name.resize(end);
    }
}

/// The size on the screen, in pixels, of letters that are `size` units high.
int ScreenSize(int32_t size, float scale) {
    // The small addition keeps a product that should be whole from losing a pixel to float
    // rounding. Size 9 at scale 150 gives 13.
    return TruncateToInt(static_cast<float>(size) * scale / 100 + 0.001f);
}

}  // namespace

TextStyle::TextStyle() : percent(LetterScale::GetDefaultPercent()) {
    SetFontSize(0);
}

// The percentage is applied last and cut: size 1 at 125 percent is 125 * 14 / 100 = 17. Size 3 and
// above skip the table.
void TextStyle::SetFontSize(int32_t size) {
    if (size < 0) throw IndexError("text style: size " + std::to_string(size));
    const bool isUsual = size < static_cast<int32_t>(UsualSizes.size());
    requestedSize = size;
    sizeFromTable = true;
    pixelSize = percent * (isUsual ? UsualSizes[static_cast<size_t>(size)] : size) / 100;
}

void TextStyle::SetPixelSize(int32_t size) {
    requestedSize = size;
    sizeFromTable = false;
    pixelSize = percent * size / 100;
}

void TextStyle::SyncPercent() {
    if (percent == LetterScale::GetDefaultPercent()) return;
    // Set first, because both setters multiply by it. Starting again from the requested size keeps
    // rounding from adding up over several changes.
    percent = LetterScale::GetDefaultPercent();
    sizeFromTable ? SetFontSize(requestedSize) : SetPixelSize(requestedSize);
}

float TextStyle::GetFactorSize() const {
    return static_cast<float>(pixelSize) * LetterScale::GetSizeFactor() / 12;
}

void TextStyle::DrawString(Graphics2D& g, const Text& text, float x, float y) const {
    const DrawingGuard font = g.PushTextStyle(*this);
    g.DrawString(text, x, y);
}

const engine::Font* TextStyle::GetFont() const {
    static std::mutex mutex;
    static std::map<std::pair<Text, Weight>, std::shared_ptr<engine::Font>>
        fonts;  // kept: others may hold them

    // Held while loading too, so two threads cannot load the same face.
    const std::lock_guard lock(mutex);
    const auto [font, isNew] = fonts.try_emplace({TextResources::CurrentLanguageCode(), weight});
    // A face that is not found stays in the map as null and is not looked for again.
    if (isNew) font->second = LoadFont(font->first.first, ToEngine(weight));
    return font->second.get();
}

float TextStyle::MeasureWidth(const Text& text, const TextPlacementOverride* placement) const {
    if (text.IsNull()) return 0;
    const Text translated = TextResources::Translate(text);
    // Markup is laid out by the text box, which gets the unreduced style and the placement and so
    // has to fit the language itself.
    if (TextBox::NeedsLayout(translated)) return TextBox::MeasureMarkupWidth(*this, translated, placement);
    return ForLanguage(placement).LetterWidth(TextResources::ConvertText(translated).View(),
                                              Display::GetLayoutScale());
}

int32_t TextStyle::MeasureWidthInt(const Text& text, const TextPlacementOverride* placement) const {
    // Keeps a width such as 41.995 at 42, while 41.5 still becomes 41.
    return TruncateToInt(MeasureWidth(text, placement) + 0.01f);
}

float TextStyle::LetterWidth(std::u16string_view letters, float scale) const {
    const engine::Font* const font = GetFont();
    if (!font) return 0;
    // Measured in whole pixels and turned back into units. Size 9 at scale 150 is drawn 13 pixels
    // high, so 65 pixels of width are 43.3 units.
    return font->Width(letters, ScreenSize(pixelSize, scale)) * 100 / scale;
}

void TextStyle::MeasureLetters(std::u16string_view letters, float scale, std::span<float> advances) const {
    std::fill(advances.begin(), advances.end(), 0.0f);
    const engine::Font* const font = GetFont();
    if (!font) return;

    // The height really drawn, in units: 13 * 100 / 150 = 8.67 instead of 9. `advances` needs room
    // for at least as many entries as there are letters.
    const float size = static_cast<float>(ScreenSize(pixelSize, scale)) * 100 / scale;
    const auto layout = font->Layout(letters);
    for (size_t i = 0; i < letters.size(); ++i) advances[i] = layout->advances[i] * size;
}

TextStyle TextStyle::ForLanguage(const TextPlacementOverride* placement) const {
    TextStyle style = *this;
    if (TextResources::IsBaseLanguage()) return style;
    // A size from the placement wins even where reduction is off. Reduction starts at 6 units and
    // gives at least 5, so `SetFontSize` never takes its result for one of the usual sizes.
    if (placement && placement->fontSize != -1)
        style.SetFontSize(placement->fontSize);
    else if (ShouldReduceFont())
        style.SetFontSize(ReducedFontSize());
    return style;
}

bool TextStyle::ShouldReduceFont() const {
    constexpr int32_t SmallestReduced = 6;
    // A living guard replaces the configured choice, but a `FittedText` overrules both.
    return TextStateGuard::GetState().value_or(GameConfig::ShrinkTextToFit) && !FittedText::IsOn() &&
           !TextResources::IsBaseLanguage() && pixelSize >= SmallestReduced;
}

int32_t TextStyle::ReducedFontSize() const {
    float factor = 0.83f;
    if (GameConfig::ShrinkTextByLanguage) {
        const Text language = StringUtil::ToLowerCase(TextResources::CurrentLanguageCode());
        const bool isCompact = language.StartsWith(u"zh") || language.StartsWith(u"ko");
        if (isCompact) factor = 0.98f;
    }
    // Size 14 becomes 11, or 13 with the compact factor. The addition lifts 12 * 0.83 = 9.96 to
    // 10.
    const int32_t reduced = TruncateToInt(static_cast<float>(pixelSize) * factor + 0.1f);
    // Small letters lose at most one unit: 9 would become 7 but stays at 8.
    return pixelSize <= 9 ? std::max(reduced, pixelSize - 1) : reduced;
}

}  // namespace vorel
