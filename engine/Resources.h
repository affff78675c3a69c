#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace engine {

/// Files shipped with the program, by name: parts joined by '/', below `Folders::Shipped` and never outside
/// it. Main thread only.
class Resources {
public:
    /// Nothing when there is no such file. Asking for names that don't exist is cheap.
    static std::optional<std::vector<uint8_t>> Load(const std::string& name);
    /// As `Files::ReadInto`.
    static bool LoadInto(const std::string& name, const std::function<uint8_t*(size_t size)>& makeRoom);
    static bool Exists(const std::string& name);

    /// Forgets which files there are: for tests that make some.
    static void Refresh();
};

}  // namespace engine
