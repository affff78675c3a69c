#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {

/// Under which names the text service keeps its settings in the `PrefsStore`.
struct PreferenceKeys {
    static constexpr Text Language = u"language";                     // its selector
    static constexpr Text LanguageFitsLocale = u"language.fits";      // 1: chosen for the user's locale
    static constexpr Text Locale = u"language.locale";                // at the last start
    static constexpr Text DownloadedCode = u"language.downloaded";    // the selector of the downloaded file
    static constexpr Text DownloadFlag = u"language.downloaded.new";  // 1: its download is to be reported
    static constexpr Text LanguageCount = u"language.count";          // when the player last saw the list

    // For developers
    static constexpr Text ExportedLanguage = u"language.export";    // a code; empty: the present language
    static constexpr Text ShippedTables = u"language.test.tables";  // "on": see `LoadShippedTables`
};

}  // namespace vorel
