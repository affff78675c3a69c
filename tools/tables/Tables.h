#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "tools/PackWriter.h"
#include "tools/languages/GameText.h"
#include "tools/painter/MapOrders.h"

class MapPacks;

struct ConvertedTables {
    std::map<std::string, PackWriter> packs;  // `tables` and the three of the layouts, by their names
    languages::GameTexts texts;               // all in them that players read
};

/// Converts `tables/` and `stages/` below `sources`. On the way it has `mapPacks` paint what the records
/// name.
ConvertedTables ConvertTables(const std::filesystem::path& sources, MapPacks& mapPacks);

/// What the records would have painted.
MapOrders ReadMapOrders(const std::filesystem::path& sources);
