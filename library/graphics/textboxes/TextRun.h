#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/graphics/letters/TextStyle.h"

namespace vorel {

class Graphics2D;

/// How the letters of a text box look from one tag to the next.
struct TextLook {
    TextStyle style;
    ColorArgb color;
    std::optional<ColorArgb> outline = std::nullopt;
    int32_t blinkPeriod = 0;  // steps of the reveal for which the letters are seen, and then not; 0: steady
};

/// What stands in a text in the place of one letter: a moving picture or the icon of a button.
struct TextItem {
    enum class Kind { Animation, Icon };

    Kind kind;
    Text name;                                      // of an animation
    std::array<std::optional<int32_t>, 5> numbers;  // of its tag; nothing: as registered

    /// The room that it takes in a line.
    float Width(int32_t fontSize) const;
    /// `drawCount` moves it.
    void Draw(Graphics2D& g, float x, float y, int32_t fontSize, int32_t drawCount) const;
};

/// A part of a line that looks the same from end to end, or one item.
struct TextRun {
    TextLook look;
    std::optional<TextItem> item = std::nullopt;
    std::u16string_view letters;  // of its text box; an item counts as one
    float x = 0, y = 0;           // from the corner of the text box
    float width = 0;
    int32_t blinkCounter = 0;

    int32_t Length() const { return static_cast<int32_t>(letters.size()); }
    /// Its first letters; a character of two units is never cut.
    std::u16string_view FirstLetters(int32_t count) const;
};

}  // namespace vorel
