/*
 * Works out which locales the user wants. `GetPreferred` asks `UserLocales` once and keeps the
 * answer: in desktop mode a stored preference wins, otherwise `GetSystemLocales` takes the
 * client's language or the system's list. The preference and the system's names are parsed by
 * `FromText`, while the client's words are looked up in the table of `LocaleOfClientLanguage`.
 */
#include "library/foundation/program/Locale.h"

#include <algorithm>
#include <iterator>

#include "engine/files/Preferences.h"
#include "engine/program/PreferredLocale.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"

namespace vorel {

// `constinit` has these built at compile time, so static initializers in other files can use them
// in any order.
constinit const Locale Locale::Canada(u"en", u"CA");
constinit const Locale Locale::CanadaFrench(u"fr", u"CA");
constinit const Locale Locale::China(u"zh", u"CN");
constinit const Locale Locale::Chinese(u"zh");
constinit const Locale Locale::English(u"en");
constinit const Locale Locale::France(u"fr", u"FR");
constinit const Locale Locale::French(u"fr");
constinit const Locale Locale::German(u"de");
constinit const Locale Locale::Germany(u"de", u"DE");
constinit const Locale Locale::Italian(u"it");
constinit const Locale Locale::Italy(u"it", u"IT");
constinit const Locale Locale::Japan(u"ja", u"JP");
constinit const Locale Locale::Japanese(u"ja");
constinit const Locale Locale::Korea(u"ko", u"KR");
constinit const Locale Locale::Korean(u"ko");
// Equal to `China` and `SimplifiedChinese`, since `==` compares only language and region.
constinit const Locale Locale::Prc(u"zh", u"CN");
constinit const Locale Locale::Root(u"");
constinit const Locale Locale::SimplifiedChinese(u"zh", u"CN");
constinit const Locale Locale::Taiwan(u"zh", u"TW");
constinit const Locale Locale::TraditionalChinese(u"zh", u"TW");
constinit const Locale Locale::Uk(u"en", u"GB");
constinit const Locale Locale::Us(u"en", u"US");

namespace {

std::vector<Locale> UserLocales() {
    if (GameConfig::DesktopMode) {
        const std::string stored = engine::Preferences::Shared().GetString("locale");
        // A stored name gives a list of one, with no system locales behind it to fall back on.
        if (!stored.empty()) return {Locale::FromText(Text::FromUtf8(stored))};
    }
    return Locale::GetSystemLocales();
}

}  // namespace

Locale Locale::FromText(const Text& text) {
    const int32_t languageEnd = text.IndexOf(u'-');
    // Without a '-' the whole text is the language, and the region stays empty.
    if (languageEnd < 0) return Locale(text);
    // The search starts behind the first '-'. In "ca-ES-valencia" the marks are at 2 and 5, which
    // gives "ca" and "ES"; in "ja-JP" there is no second one, and the region runs to the end.
    const int32_t regionEnd = text.IndexOf(u'-', languageEnd + 1);
    return Locale(text.Substring(0, languageEnd),
                  text.Substring(languageEnd + 1, regionEnd < 0 ? text.Length() : regionEnd));
}

std::vector<Locale> Locale::GetSystemLocales() {
    if (GameConfig::SteamEnabled) return {LocaleOfClientLanguage(PlatformFacade::GetClientLanguage())};

    std::vector<Locale> locales;
    for (const std::string& name : engine::PreferredLocales())
        locales.push_back(FromText(Text::FromUtf8(name)));
    // `GetCurrent` takes the front of this list without a check, so it must hold at least one
    // locale.
    if (locales.empty()) locales.push_back(Us);
    return locales;
}

const std::vector<Locale>& Locale::GetPreferred() {
    // A preference that is stored after this line has run takes effect only at the next start.
    static const std::vector<Locale> preferred = UserLocales();
    return preferred;
}

Text Locale::ToText() const {
    // The '-' is written only before a region, so that `FromText` reads the same locale back.
    return region.IsEmpty() ? language : language + u"-" + region;
}

Locale LocaleOfClientLanguage(const Text& language) {
    static const struct {
        Text language;
        Locale locale;
    } known[] = {
        {u"japanese", {u"ja", u"JP"}},
        {u"english", {u"en", u"US"}},
        {u"french", {u"fr", u"FR"}},
        {u"german", {u"de", u"DE"}},
        {u"italian", {u"it", u"IT"}},
        {u"spanish", {u"es", u"ES"}},
        {u"portuguese", {u"pt", u"PT"}},
        {u"brazilian", {u"pt", u"BR"}},
        {u"russian", {u"ru", u"RU"}},
        {u"korean", {u"ko", u"KR"}},
        {u"koreana", {u"ko", u"KR"}},
        {u"schinese", {u"zh", u"CN"}},
        {u"tchinese", {u"zh", u"TW"}},
        {u"thai", {u"th", u"TH"}},
    };
    // A name must match a row in full. "portuguese" and "brazilian" share the language pt and
    // differ in the region, while "korean" and "koreana" lead to the same locale.
    const auto found = std::find_if(
        std::begin(known), std::end(known), [&](const auto& row) { return row.language == language; });
    return found == std::end(known) ? Locale::Us : found->locale;
}

}  // namespace vorel
