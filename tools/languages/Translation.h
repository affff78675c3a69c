#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "tools/languages/GameText.h"

struct SourceFile;

namespace languages {

/// The game's texts in one language, from a PO file that is named after its code.
class Translation {
public:
    explicit Translation(const SourceFile& source);
    /// All of the folder's PO files.
    static std::vector<Translation> ReadAll(const std::filesystem::path& folder);

    const std::string& GetCode() const { return code; }
    /// What the language calls itself.
    const std::string& GetName() const { return name; }

    /// Null where the English text must do: none is there, or it is marked fuzzy, or it has a fault. An entry
    /// with a context (`msgctxt`) is for that alone.
    const std::string* Find(const std::string& english, std::string_view context = {}) const;
    /// A line for each text that is missing or at fault, and for each that the game no longer has.
    std::vector<std::string> ListFaults(const GameTexts& allEnglish) const;

private:
    std::string code, name;
    struct Key {
        std::string english, context;
        auto operator<=>(const Key&) const = default;
    };

    std::map<Key, std::string> texts;
};

/// The file from which a translation begins, and by which `msgmerge` brings one up to date.
std::string WriteTemplate(const GameTexts& texts);

}  // namespace languages
