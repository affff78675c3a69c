/*
 * Decides which base language the program starts in and answers what is selected now. The start
 * index comes from the configuration or the system locale and goes into the first tables through
 * AtStart. Later answers are read from the current tables, so they follow a change of language.
 */
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/PrefsStore.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/PreferenceKeys.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/TextTables.h"
#include "library/text/translation/TranslationCache.h"

namespace vorel {

namespace {

// Either the region or the language is enough for index 0; all other locales give 1.
int32_t IndexByLocale(const Locale& locale) {
    return locale == Locale::Japan || locale == Locale::Japanese ? 0 : 1;
}

// A configured index other than -1 wins. Otherwise the locale decides only if both settings allow
// it; if one is off, the index is 0.
int32_t DecideIndex() {
    if (GameConfig::LanguageIndex != -1) return GameConfig::LanguageIndex;
    if (!GameConfig::LanguageEnabled[0] || !GameConfig::LanguageFromSystemLocale) return 0;
    return IndexByLocale(Locale::GetCurrent());
}

}  // namespace

TextTables TextTables::AtStart() {
    TextTables tables;
    tables.decidedIndex = DecideIndex();
    return tables;
}

int32_t TextResources::GetLanguageIndex() {
    return Cache().GetLanguageIndex();
}

// A forced index, which is -1 when there is none, wins over the given locale.
int32_t TextResources::LanguageIndexForLocale(const Locale& locale) {
    const int32_t forced = Tables()->forcedIndex;
    return forced != -1 ? forced : IndexByLocale(locale);
}

Text TextResources::CurrentLanguageCode() {
    return Tables()->LanguageCode();
}

int32_t TextResources::GetLanguageNumber() {
    return LanguageCatalog::NumberOf(CurrentLanguageCode());
}

bool TextResources::IsLanguageFamily() {
    return LanguageCatalog::WritesWithoutSpaces(CurrentLanguageCode());
}

bool TextResources::IsSecondLanguageFamily() {
    return LanguageCatalog::IsKorean(CurrentLanguageCode());
}

// The ending of the host decides first: "shop.example.jp" gives true, "shop.example.com" false.
// Title 122 skips the host, and what no rule settles depends on the current language.
bool TextResources::IsBaseLanguageHost() {
    const Text host = StringUtil::ToLowerCase(PlatformFacade::GetCachedHostValue());
    if (GameConfig::TitleNumber != 122) {
        if (host.EndsWith(BaseLanguages[0].code) || host.EndsWith(u".jp")) return true;
        if (host.EndsWith(BaseLanguages[1].code) || host.EndsWith(u".com")) return false;
        if (GameConfig::TitleNumber == 8) return true;
    }
    return IsBaseLanguage();
}

Text TextResources::GetPerLanguageTextAt(int32_t index) {
    if (index < 0 || index > 1) throw IndexError("language: no base language " + std::to_string(index));
    return BaseLanguages[index].code;
}

Array<Text> TextResources::GetFallbackCodes() {
    return Tables()->fallbackCodes;
}

// This is the selector as it was chosen, such as "builtin:ja" or a file name, not a language code.
Text TextResources::GetRequestedLanguageCode() {
    return Tables()->requestedSelector;
}

// The selector of the last stored download, which stays when another language is chosen later;
// null when there is none.
Text TextResources::GetStoredPreference() {
    return PrefsStore::GetString(PreferenceKeys::DownloadedCode, nullptr);
}

bool TextResources::IsDefaultCodeSegmentMode() {
    // One reference for all three conditions, so that they are judged on the same tables even if
    // new ones are set meanwhile.
    const Ref<const TextTables> tables = Tables();
    return tables->LanguageIndex() != 0 && tables->LanguageCode() == BaseLanguages[1].code &&
           tables->translates;
}

bool TextResources::IsDebugMode() {
    return GameConfig::DevelopmentMode;
}

}  // namespace vorel
