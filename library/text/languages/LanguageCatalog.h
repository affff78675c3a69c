#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {

/// A language that needs no files: the texts of the program are written for it.
struct BaseLanguage {
    Text selector;  // what the player's choice is stored as
    Text code;
    Text displayName;
};

inline constexpr Text BaseSelectorPrefix = u"builtin:";

/// By language index. The first one is laid out for wide letters; the second is the one that texts are
/// written in.
inline constinit const BaseLanguage BaseLanguages[] = {
    {u"builtin:ja", u"ja", u"日本語"},
    {u"builtin:en", u"en", u"English"},
};

/// Where the pack of languages may hold the texts of the first base language.
inline constexpr Text FirstBaseEntry = u"base/ja.csv";

/// For a language whose file has no name for it.
inline constexpr Text DefaultLanguageName = u"translation";

/// What the program knows of languages by their codes, such as "en", "pt-BR" or "zh-TW". Letter case doesn't
/// matter.
class LanguageCatalog {
public:
    /// What the number stands for: a language, or for number 2 one variant of it.
    static Text CodeOfNumber(int32_t number);

    /// The code whose texts serve a region without its own, as "zh-TW" does "zh-HK"; null for none.
    static Text RelativeOf(const Text& code);

    /// 0 to 5: the languages that share one column of built-in terms; `otherwise` for all others.
    static int32_t FamilyOf(const Text& code, int32_t otherwise);
    static Text CodeOfFamily(int32_t family);
    /// The language's own name for itself; null when it isn't known.
    static Text DisplayNameOf(const Text& code);

    static bool WritesWithoutSpaces(const Text& code);

    // Nothing asks for these now

    /// 0 to 14 for those that are treated in their own way, 15 for all others. No code counts as number 0.
    static int32_t NumberOf(const Text& code);
    static bool IsKorean(const Text& code);
};

}  // namespace vorel
