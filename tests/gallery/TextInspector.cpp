#include "tests/gallery/TextInspector.h"

#include <algorithm>

#include "engine/drawing/Font.h"
#include "library/foundation/text/Pattern.h"
#include "library/graphics/letters/TextStyle.h"
#include "library/text/languages/TextResources.h"

namespace game {

using vorel::Text;

void TextInspector::OnLetters(std::u16string_view letters) {
    if (!inspected.emplace(letters).second) return;
    const Text text(letters);
    const engine::Font& font = *vorel::TextStyle().GetFont();
    if (!std::ranges::all_of(letters,
                             [&](char16_t letter) { return letter < u' ' || font.HasGlyph(letter); }))
        faults.insert("a letter is missing: " + text.ToUtf8());

    // Among other letters, a text that nobody has gathered for translation stands out.
    // The keys that Help tells of have the names that stand on them.
    static const vorel::Pattern word(u"\\b(?!Conc|http|Alt|Enter|Esc)[A-Za-z][a-z]{2}");
    if (english == English::IsFault && vorel::TextResources::IsLanguageFamily() && word.IsIn(text))
        faults.insert("English: " + text.ToUtf8());
}

void TextInspector::OnCut(const Text& text) {
    faults.insert("cut: " + text.ToUtf8());
}

void TextInspector::OnShrunk(const Text& text, int32_t size) {
    constexpr int32_t SmallestLegible = 6;
    if (size < SmallestLegible) faults.insert("too small to read: " + text.ToUtf8());
}

}  // namespace game
