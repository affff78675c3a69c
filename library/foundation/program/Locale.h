#pragma once

#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {

/// A language and the region where it is spoken so; the region can be empty.
class Locale {
public:
    constexpr Locale(const Text& language, const Text& region = u"") : language(language), region(region) {}
    /// Reads what `ToText` writes. What follows a second '-' is left out.
    static Locale FromText(const Text& text);

    /// The user's, the most wanted first: what the preferences name, else the language of the platform's
    /// client, else those of the system. Decided by the first call, which must come from the main thread, for
    /// the rest of the run.
    static const std::vector<Locale>& GetPreferred();
    static const Locale& GetCurrent() { return GetPreferred().front(); }
    /// The user's without the preferences, asked anew. Never empty.
    static std::vector<Locale> GetSystemLocales();

    const Text& GetLanguage() const { return language; }
    const Text& GetRegion() const { return region; }
    Text ToText() const;  // "ja-JP", or "ja" without a region

    friend bool operator==(const Locale&, const Locale&) = default;

    static const Locale Canada, CanadaFrench, China, Chinese, English, France, French, German, Germany,
        Italian, Italy, Japan, Japanese, Korea, Korean, Prc, Root, SimplifiedChinese, Taiwan,
        TraditionalChinese, Uk, Us;

private:
    Text language, region;
};

/// The locale of a language as the platform's client names it; American English for one that it doesn't know.
Locale LocaleOfClientLanguage(const Text& language);

}  // namespace vorel
