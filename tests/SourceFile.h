#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

#include "engine/Files.h"

/// Reads a file of the source tree, from wherever the tests were started. The path counts from its root.
inline std::vector<uint8_t> ReadSourceFile(const std::filesystem::path& file) {
    const auto program = std::filesystem::read_symlink("/proc/self/exe");  // build/PRESET/tests/tests
    const auto root = program.parent_path().parent_path().parent_path().parent_path();
    return engine::Files::Read(root / file).value();
}
