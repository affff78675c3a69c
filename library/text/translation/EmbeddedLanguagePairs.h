#pragma once

#include <unordered_map>

#include "library/foundation/text/Text.h"

namespace vorel {

/// Which texts the pairs go from.
enum class EmbeddedTexts { AsWritten, OfSecondLanguage };

/// Translations into a language that come with the program, whatever the language's own files say. None when
/// the program brings none for it.
std::unordered_map<Text, Text> LoadEmbeddedLanguagePairs(const Text& code, EmbeddedTexts from);

}  // namespace vorel
