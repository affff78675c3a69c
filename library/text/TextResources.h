#pragma once

#include <cstdint>

#include "library/foundation/Array.h"
#include "library/foundation/Text.h"

namespace vorel {

/// Turns texts into the language of the player.
class TextResources {
public:
    /// Null and empty texts stay what they are; a text without a translation comes back unchanged.
    static Text Translate(const Text& text);
    /// Translates both, and fills the numbered places of the first with the parts of the second.
    static Text TranslateWithArgs(const Text& text, const Text& arguments);

    static int32_t GetLanguageIndex();
    /// The folder of the current language among the shipped files.
    static Text GetPerLanguageText();
    /// The codes of the chosen language, the closest first; null when none was chosen.
    static Array<Text> GetFallbackCodes();
    /// Whether the calling thread wants its texts translated.
    static bool GetThreadSwitch();

    /// The bytes of a shipped table with its texts in the current language.
    static Bytes SubstituteEntryTexts(const Text& name, const Bytes& bytes);
};

}  // namespace vorel
