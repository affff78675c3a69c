#pragma once

#include <filesystem>
#include <optional>

#include "engine/drawing/Font.h"

namespace engine {

/// Where a face is to be found.
struct FontFile {
    std::filesystem::path path;
    int face = 0;  // its number in the file

    friend bool operator==(const FontFile&, const FontFile&) = default;
};

/// The system's best font that draws the character in outlines; nothing when it has none.
std::optional<FontFile> FindSystemFont(char32_t character, FontStyle style);

}  // namespace engine
