#pragma once

#include <algorithm>
#include <filesystem>
#include <initializer_list>
#include <optional>
#include <string_view>

#include "engine/files/Folders.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"

namespace game {

/// As long as it lives, a program that starts lacks some of its shipped files.
class ContentWithout {
public:
    explicit ContentWithout(std::initializer_list<std::string_view> missing) {
        for (const auto& entry : std::filesystem::directory_iterator(engine::Folders::Shipped())) {
            const std::filesystem::path name = entry.path().filename();
            if (std::ranges::find(missing, name.native()) == missing.end())
                std::filesystem::create_symlink(entry.path(), content / name);
        }
        shipped.emplace("CONCOURSE_CONTENT", content.Path().c_str());
    }

private:
    const TemporaryFolder content;
    std::optional<EnvironmentGuard> shipped;
};

}  // namespace game
