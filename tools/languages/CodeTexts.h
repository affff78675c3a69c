#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "tools/languages/GameText.h"

namespace languages {

/// What one file of C++ tells the player: each `u"…"` that holds a word, and "{0}" or a capital at its
/// head, unless its statement logs or throws. A comment in the statement or above it overrules that:
/// "Translators: …" takes all of its texts and becomes their remark, "Not translated" takes none.
GameTexts FindTextsInCode(std::string_view code, const std::string& file);

/// The files of `game/` that speak to players, as seen from the root of the project.
std::vector<std::filesystem::path> ListCodeFiles(const std::filesystem::path& project);

/// The texts of all those files, and the library's own.
GameTexts GatherCodeTexts(const std::filesystem::path& project);

}  // namespace languages
