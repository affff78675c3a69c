#pragma once

#include <algorithm>
#include <map>
#include <string>

#include "library/storage/files/StoragePaths.h"

namespace game {

/// What lies in the folder of the running game's saves, by name and as it is stored.
class SaveFolder {
public:
    SaveFolder() {
        const vorel::StoragePaths folder(vorel::DataKind::Saves);
        for (const vorel::Text& name : folder.ListFiles()) {
            const vorel::Bytes bytes = folder.ReadBytes(name);
            if (bytes.Length() > 0) files[name.ToUtf8()].assign(bytes.begin(), bytes.end());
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
