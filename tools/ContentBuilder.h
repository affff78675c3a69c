#pragma once

#include <filesystem>
#include <vector>

/// Makes the folder that the game ships with from the sources in `content/`:
///
///     packs/NAME/    becomes NAME.pack; the files below it become its entries
///     sounds/        becomes sounds/, played by the instruments in instruments.txt
///     files/         is shipped as it is
///
/// The fonts come from the system. Files that start with a dot stay out. Only what changed is written, and
/// what has no source any more is deleted. Returns all files and folders that the result depends on.
std::vector<std::filesystem::path> BuildContent(const std::filesystem::path& sources,
                                                const std::filesystem::path& target);
