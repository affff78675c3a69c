#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

#include "engine/files/Files.h"

/// The root of the source tree, from wherever the tests were started.
inline std::filesystem::path GetSourceFolder() {
    const auto program = std::filesystem::read_symlink("/proc/self/exe");  // build/PRESET/bin/tests
    return program.parent_path().parent_path().parent_path().parent_path();
}

/// The path counts from that root.
inline std::vector<uint8_t> ReadSourceFile(const std::filesystem::path& file) {
    return engine::Files::Read(GetSourceFolder() / file).value();
}
