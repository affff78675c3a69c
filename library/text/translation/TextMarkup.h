#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {

/// Whether a text with tabs that isn't found as a whole is translated part by part.
enum class TabbedText { Whole, ByParts };

/// Texts with a fixed meaning inside other texts, as far as the look-up of translations knows them.
struct TextMarkup {
    static constexpr Text ColorOpener = u"<c=";
    static constexpr Text LineBreak = u"<br>";
    static constexpr Text TabInKey = u"<tab>";   // tabs separate the cells of tables
    static constexpr Text Untranslated = u"\b";  // a text that holds it is shown as it is written

    /// A colour at the head of a text isn't part of what is looked up.
    struct Colored {
        Text color, rest;
    };
    static Colored SplitColor(const Text& text);

    /// Equal characters of different charsets in the one form that keys have.
    static Text Normalize(const Text& text);
    /// Colours in lower case, as keys have them.
    static Text LowerColors(const Text& text);
    /// Ends the colours, sizes and fonts that a text leaves open.
    static Text CloseOpenTags(const Text& text);
};

}  // namespace vorel
