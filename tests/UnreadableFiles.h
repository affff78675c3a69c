#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <string>
#include <vector>

#include "engine/files/Files.h"

/// As long as it lives, these files can't be read, as on a disk with a passing fault: they are there, and can
/// be renamed. Even root may not read files of more than a certain size.
class UnreadableFiles {
public:
    explicit UnreadableFiles(const std::vector<std::filesystem::path>& files) {
        for (const std::filesystem::path& file : files) {
            std::ifstream input(file, std::ios::binary);
            contents[file].assign(std::istreambuf_iterator<char>(input), {});
            std::filesystem::resize_file(file, Size);
        }
    }
    /// What has been written over one of them stays.
    ~UnreadableFiles() {
        for (const auto& [file, content] : contents)
            if (IsUnreadable(file)) std::ofstream(file, std::ios::binary) << content;
    }
    UnreadableFiles(const UnreadableFiles&) = delete;
    UnreadableFiles& operator=(const UnreadableFiles&) = delete;

    static bool IsUnreadable(const std::filesystem::path& file) {
        std::error_code missing;
        return std::filesystem::file_size(file, missing) == Size && !missing;
    }

private:
    static constexpr uintmax_t Size = engine::Files::MostBytes + 1;

    std::map<std::filesystem::path, std::string> contents;
};
