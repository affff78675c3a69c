#pragma once

#include <filesystem>
#include <memory>

#include "engine/drawing/Font.h"
#include "engine/files/Folders.h"
#include "tests/EnvironmentGuard.h"

/// The game's font as the system has it, so that no content need be built for a test.
inline std::shared_ptr<engine::Font> LoadTestFont(engine::FontStyle style = engine::FontStyle::Normal) {
    const std::filesystem::path system = "/usr/share/fonts/truetype/migmix";
    const std::filesystem::path content = engine::Folders::Cache() / "content";
    if (!std::filesystem::exists(content / "fonts")) {
        std::filesystem::create_directories(content / "fonts");
        std::filesystem::create_symlink(system / "migmix-1p-regular.ttf", content / "fonts/test.ttf");
        std::filesystem::create_symlink(system / "migmix-1p-bold.ttf", content / "fonts/test-bold.ttf");
    }

    const EnvironmentGuard guard("CONCOURSE_CONTENT", content.c_str());
    return engine::Font::Load("test", style);
}
