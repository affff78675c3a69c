#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

/// A file of `content/` on its way into the game.
struct SourceFile {
    std::filesystem::path path;  // on the disk
    std::string name;            // for the game: parts joined by '/'
    std::vector<uint8_t> bytes;

    std::string_view AsText() const { return {reinterpret_cast<const char*>(bytes.data()), bytes.size()}; }
    /// Of the pack to which the file belongs.
    std::filesystem::path PackFolder() const;
    /// Ends the build with the file, the line (0: the whole file) and the fault.
    [[noreturn]] void Refuse(int line, const std::string& fault) const;
};

/// Refuses names that the game would never find, whatever carries them.
void CheckName(const SourceFile& source, const std::string& name);
