#pragma once

#include <optional>
#include <vector>

#include "game/context/packs/DataFile.h"
#include "game/data/tables/SmallRecords.h"
#include "game/map/GridMap.h"
#include "library/foundation/lists/Array.h"
#include "library/foundation/values/Ref.h"

// Reads the layouts that ship with the game, and copies those of sites and expansions onto a station's map as
// its town grows.

namespace game {

/// Columns of scenery on either side of the main layout.
constexpr int SideMargin = 27;

/// Scenery before the main layout's first row, or after its last.
struct Expansion {
    vorel::Ref<GridMap> layout;
    LayoutSide side;
};

/// Null when the layout can't be read.
vorel::Ref<GridMap> LoadStage(GameContext& context, DataFile layouts, int entry, int stageIndex);
void ApplyStageBytes(GridMap& map, const vorel::Bytes& bytes);

const StagePartSequenceDefinition& GetSiteEntry(GameContext& context, int stageIndex, int siteIndex);
std::vector<const StagePartSequenceDefinition*> GetExpansionEntries(GameContext& context, int stageIndex);
/// Null where the step has no layout, or none that can be read.
vorel::Ref<GridMap> LoadSiteMap(GameContext& context, const StagePartSequenceDefinition& sequence, int step);
/// Without those that have no such layout.
std::vector<Expansion> LoadExpansionMaps(GameContext& context, int stageIndex, int step);

/// How a layout treats what it is stamped upon.
struct Stamping {
    std::optional<ObjectFlag> protection = {};  // ground with this flag is left alone
    bool refundsObjects = false;                // what stood there returns to the player's stock
};

/// Copies a layout onto the ground floor, with its first cell at `corner`.
void StampMap(GridMap& map, const GridMap& source, vorel::IntPair corner, const Stamping& stamping);
/// Repeats the first and last column of the layout outwards, in some rows of the ground floor.
void ExtendRowsSideways(GridMap& map, int firstRow, int rowCount);

/// False when the site has no layout for the step.
bool PlaceSitePart(GridMap& map, int siteIndex, int step);
/// Builds on the first site within an anchored rectangle, if there is one.
void PlacePartAtSiteInRect(GridMap& map, int floor, const GridRect& anchored);

/// Grows the town by one step. False when it has none left.
bool LoadNextStagePart(GridMap& map);
bool LoadStagePart(GridMap& map, int step);
/// Grows every site by one step.
void RefreshAfterStagePart(GridMap& map);

}  // namespace game
