#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "tools/languages/GameText.h"

namespace languages {

class Translation;

/// The context of words that are painted into a picture: the same word in a text may need another
/// translation.
inline constexpr std::string_view PictureContext = "picture";

/// The words of a drawing: each `<text>` that holds a letter.
GameTexts FindWordsInDrawing(std::string_view svg, const std::string& file);

/// The words of all drawings in `packs/`.
GameTexts GatherPictureWords(const std::filesystem::path& sources);

/// The drawing in another language, with each word made to fit its place. `<use href="#dot"/>` shows `dot-de`
/// in German, where the drawing has that. Nothing: it looks as in English.
std::optional<std::string> TranslateDrawing(std::string_view svg, const Translation& translation);

}  // namespace languages
