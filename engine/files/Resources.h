#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {

class KeptFile;

/// Files shipped with the program, by name: parts joined by '/', below `Folders::Shipped` and never outside
/// it. Main thread only.
class Resources {
public:
    /// Nothing when there is no such file. Asking for names that don't exist is cheap.
    static std::optional<std::vector<uint8_t>> Load(const std::string& name);
    /// A file to be read piece by piece; null when there is none.
    static std::shared_ptr<const KeptFile> Keep(const std::string& name);
    static bool Exists(const std::string& name);

    /// Forgets which files there are: for tests that make some.
    static void Refresh();
};

}  // namespace engine
