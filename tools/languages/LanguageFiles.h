#pragma once

#include <map>
#include <span>
#include <string>

#include "tools/PackWriter.h"
#include "tools/languages/GameText.h"

namespace languages {

class Translation;

/// What the library reads to change the language, by name.
struct LanguageFiles {
    std::map<std::string, PackWriter> packs;
    std::map<std::string, std::string> files;
};

LanguageFiles MakeLanguageFiles(GameTexts texts, std::span<const Translation> translations);

}  // namespace languages
