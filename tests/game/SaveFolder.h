#pragma once

#include <algorithm>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "engine/files/Files.h"
#include "library/storage/files/StoragePaths.h"

namespace game {

/// What lies among the saves, those of earlier games too, by name and as it is stored.
class SaveFolder {
public:
    SaveFolder() {
        const std::filesystem::path folder = vorel::StoragePaths::GetDirectory(vorel::DataKind::Saves);
        for (const std::filesystem::path& name : engine::Files::List(folder)) {
            const std::vector<uint8_t> bytes = engine::Files::Read(folder / name).value();
            if (!bytes.empty()) files[name].assign(bytes.begin(), bytes.end());
        }
    }

    /// Under whatever names.
    bool HoldsAllOf(const SaveFolder& other) const {
        return std::ranges::all_of(other.files, [this](const auto& wanted) {
            return std::ranges::any_of(files, [&](const auto& file) { return file.second == wanted.second; });
        });
    }

    friend bool operator==(const SaveFolder&, const SaveFolder&) = default;

private:
    std::map<std::string, std::string> files;
};

}  // namespace game
