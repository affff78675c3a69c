#include "tests/gallery/TextInspector.h"

#include <algorithm>

#include "engine/drawing/Font.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/ScreenBase.h"
#include "game/screens/views/RegionType.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/InputEvent.h"
#include "library/device/pointer/InputEvents.h"
#include "library/device/pointer/InputLayer.h"
#include "library/foundation/text/Pattern.h"
#include "library/graphics/letters/TextStyle.h"
#include "library/text/languages/TextResources.h"

namespace game {

using vorel::FloatRect;
using vorel::Text;

namespace {

constexpr float Slack = 3;  // pixels that may touch

/// Lines may touch each other, and so may the room around a button: only the middle counts.
bool SharesLine(const FloatRect& word, const FloatRect& other) {
    const float middle = word.Center().y;
    return other.y + other.height / 4 < middle && middle < other.Bottom() - other.height / 4;
}

float GetOverlap(const FloatRect& a, const FloatRect& b) {
    return std::min(a.Right(), b.Right()) - std::max(a.x, b.x);
}

/// The buttons of all views, without the room around them that can be touched, too.
std::vector<FloatRect> ListButtons() {
    std::vector<FloatRect> buttons;
    for (const auto& view : vorel::DeviceCanvas::GetInstance()->GetInputLayer()->GetViews())
        for (const auto& region : view->GetActiveRegions()) {
            if (region->type != RegionType::Button && region->type != RegionType::BoxButton) continue;
            const vorel::IntRect& seen = region->seen;
            const vorel::IntPair corner = view->LayoutToScreen(seen.x, seen.y);
            const vorel::IntPair end = view->LayoutToScreen(seen.Right(), seen.Bottom());
            buttons.push_back(
                vorel::IntRect{corner.x, corner.y, end.x - corner.x, end.y - corner.y}.ToFloatRect());
        }
    return buttons;
}

}  // namespace

void TextInspector::InspectPlaces() {
    const std::vector<FloatRect> buttons = ListButtons();
    for (const auto& [letters, place] : words) {
        const std::string text = Text(letters).ToUtf8();
        for (const Word& other : words)
            if (letters < other.letters && SharesLine(place, other.place) &&
                GetOverlap(place, other.place) > Slack)
                faults.insert("over each other: " + text + ", " + Text(other.letters).ToUtf8());
        for (const FloatRect& button : buttons) {
            const float overlap = GetOverlap(place, button);
            if (SharesLine(place, button) && overlap > Slack && overlap < place.width - Slack)
                faults.insert("partly on a button: " + text);
        }
    }
}

void TextInspector::OnLetters(std::u16string_view letters, const FloatRect& place) {
    const GameScreenManager& manager = GameScreenManager::GetInstance();
    const bool isSeen = place.width > 0 && place.height > 0;
    if (isSeen && manager.IsCurrentScreenId(ScreenId::Window) && manager.GetCurrent() == manager.GetTop())
        words.push_back({std::u16string(letters), place});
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
