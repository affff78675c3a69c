#pragma once

#include <cstdint>

#include "library/storage/files/ResourcePack.h"

namespace game {

/// The numbered packs that ship with the game.
enum class DataFile : int32_t {
    Tables,
    Scenes,
    Audio,
    Interface,
    Objects,  // in spring
    Characters,
    Props,
    Trains,
    Labels,
    Marks,
    MainLayouts,
    SiteLayouts,
    ExpansionLayouts,
    Title,
    Spare,
    SummerObjects,
    AutumnObjects,
    WinterObjects,
    Panels,
    Cursors,
    Count,
};

/// The kinds of `vorel::SaveDataFile`.
inline constexpr int32_t SaveFileKind = 0, DataFileKind = 1;

/// Tells the library which shipped file has which number. Once, before any is loaded.
void NameDataFiles();

/// Raises an error that names the file when it is missing.
vorel::ResourcePack OpenDataFile(DataFile file);

}  // namespace game
