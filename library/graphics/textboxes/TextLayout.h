#pragma once

#include <functional>
#include <span>
#include <string_view>
#include <vector>

#include "library/foundation/text/Text.h"
#include "library/graphics/textboxes/TextRun.h"

namespace vorel {

/// A text set out in lines.
struct TextLayout {
    Text letters;                    // without tags; the runs show parts of it
    std::vector<TextRun> runs = {};  // line by line
    float width = 0;                 // of the widest line
};

/// What `LayOutText` goes by.
struct TextLayoutRules {
    /// Tells how far each code unit moves the pen: 0 for what is drawn over the letter before it.
    using Measure =
        std::function<void(const TextStyle& style, std::u16string_view letters, std::span<float> advances)>;

    Measure measure;
    TextLook look = {};             // until the first tag
    float width = -1, height = -1;  // of the box; -1: unlimited
    int32_t lineSpacing = 0;
    int32_t anchor = 0;
    bool wrap = true;
    bool wordsHaveSpaces = true;  // in this language, so lines break there
    bool hangPunctuation = false;
};

TextLayout LayOutText(const Text& text, const TextLayoutRules& rules);

}  // namespace vorel
