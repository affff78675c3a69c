#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "tools/BuildCache.h"
#include "tools/painter/MapOrders.h"
#include "tools/painter/Studio.h"

/// Shows a modeller what the game gets, in one PNG file. A model at fault is shown as far as it can be, and
/// its fault is thrown once the file is written.
class Showroom {
public:
    Showroom(const std::filesystem::path& sources, const std::filesystem::path& cacheFolder);

    /// Each is a line of the model language. It is painted as the record that names it; without one, as what
    /// it looks like: a person, a car, or an object of the size of its footprint.
    void ShowModels(const std::vector<std::string>& lines, const std::filesystem::path& file) const;
    /// All `objects`, `people`, `cars` or `goods` of the tables.
    void ShowSheet(const std::string& kind, const std::filesystem::path& file) const;

private:
    const BuildCache cache;
    const painter::Studio studio;
    const MapOrders orders;
};
