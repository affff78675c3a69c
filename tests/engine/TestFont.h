/*
 * Links two system fonts into a content folder in the cache and loads one of them through
 * Font::Load, with CONCOURSE_CONTENT pointing there for that call only.
 */
#pragma once

#include <cstdlib>
#include <filesystem>
#include <memory>

#include "engine/Folders.h"
#include "engine/Font.h"

/// The game's font as the system has it, so that no content need be built for a test.
inline std::shared_ptr<engine::Font> LoadTestFont(engine::FontStyle style = engine::FontStyle::Normal) {
    const std::filesystem::path system = "/usr/share/fonts/truetype/migmix";
    const std::filesystem::path content = engine::Folders::Cache() / "content";
    // The links are made only while the fonts folder is absent, because creating a link that
    // already exists would throw.
    if (!std::filesystem::exists(content / "fonts")) {
        std::filesystem::create_directories(content / "fonts");
        std::filesystem::create_symlink(system / "migmix-1p-regular.ttf", content / "fonts/test.ttf");
        std::filesystem::create_symlink(system / "migmix-1p-bold.ttf", content / "fonts/test-bold.ttf");
    }

    const char* set = std::getenv("CONCOURSE_CONTENT");
    // A copy, because setenv may invalidate the string that getenv returned.
    const std::string before = set ? set : "";
    setenv("CONCOURSE_CONTENT", content.c_str(), 1);
    auto font = engine::Font::Load("test", style);
    if (set) {
        setenv("CONCOURSE_CONTENT", before.c_str(), 1);
    } else {
        unsetenv("CONCOURSE_CONTENT");
    }
    return font;
}
