#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {

/// Where an export puts the records that an older translation file has translated already.
enum class ReusedTexts { AmongOthers, Apart };

/// A translation file for translators to work on.
struct TranslationExport {
    Text fileName;
    Text mainText;
    Text secondText;  // null: none; else the records that need no more work
};

/// What `TextResources::MergeTranslations` makes of an export.
struct MergedTranslations {
    Text suffix;  // for the file's name; null: none
    Text firstText;
    Text secondText;  // empty: none
};

}  // namespace vorel
