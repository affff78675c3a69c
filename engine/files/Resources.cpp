#include "engine/files/Resources.h"

#include <unordered_set>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"

namespace engine {

namespace {

std::optional<std::unordered_set<std::string>> knownNames;

/// Names as the disk lists them: one that leads out of the folder, or is written another way, is none of
/// them.
const std::unordered_set<std::string>& Names() {
    if (!knownNames) {
        std::unordered_set<std::string> names;
        for (const auto& file : Files::List(Folders::Shipped())) names.insert(file.generic_string());
        knownNames = std::move(names);
    }
    return *knownNames;
}

}  // namespace

std::optional<std::vector<uint8_t>> Resources::Load(const std::string& name) {
    if (!Exists(name)) return std::nullopt;
    return Files::Read(Folders::Shipped() / name);
}

std::shared_ptr<const KeptFile> Resources::Keep(const std::string& name) {
    return Exists(name) ? Files::Keep(Folders::Shipped() / name) : nullptr;
}

bool Resources::Exists(const std::string& name) {
    return Names().contains(name);
}

void Resources::Refresh() {
    knownNames.reset();
}

}  // namespace engine
