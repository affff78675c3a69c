#pragma once

#include <filesystem>
#include <string>
#include <vector>

/// Makes the folder that the game ships with from the sources in `content/`:
///
///     packs/NAME/    becomes NAME.pack; the files below it become its entries
///     sounds/        becomes sounds/, played by the instruments in instruments.txt
///     tables/        with stages/ becomes the packs of the tables and the layouts
///     models/        are painted as the tables ask, into the packs of the map, and into drawings
///     languages/     with the texts of the tables and of ../game becomes the files of the languages
///     files/         is shipped as it is
///
/// The fonts come from the system. Files that start with a dot stay out. Only what changed is written, and
/// what has no source any more is deleted. What takes long to make is kept in the cache folder. Returns all
/// files and folders with which the result is up to date, its own among them, but for the game's code.
std::vector<std::filesystem::path> BuildContent(const std::filesystem::path& sources,
                                                const std::filesystem::path& target,
                                                const std::filesystem::path& cacheFolder);

/// All texts of the code and the tables, as a PO file without translations.
std::string MakeTranslationTemplate(const std::filesystem::path& sources,
                                    const std::filesystem::path& cacheFolder);
