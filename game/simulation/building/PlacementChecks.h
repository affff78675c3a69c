#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "game/map/cells/GridRect.h"

namespace game {

class GameContext;
class GridMap;
class MapCell;
struct ObjectDefinition;
class RatedMapObject;

/// What the player holds over the map.
struct Placement {
    int definitionId = 0;
    int rotation = 2;
    const RatedMapObject* moved = nullptr;  // an object that is being moved may overlap itself
};

/// Stairs and lifts stand on two floors.
bool JoinsFloors(const ObjectDefinition& definition);

/// Which end of stairs is meant; all else has only the lower.
enum class End { Lower, Upper };

/// A cell that an object needs, on its own floor or, for stairs and lifts, on the one above.
struct NeededCell {
    CellPosition at;
    bool isFree = true;
    const RatedMapObject* inTheWay = nullptr;  // null, too, where the ground doesn't suit
};

/// The cells that must be free, by their far corner. Those of stairs include the row before them.
GridRect GetPlacementRect(const MapCell& cell, const ObjectDefinition& definition, int rotation, End end);

/// The one check of preview and click.
std::vector<NeededCell> CheckPlacement(GameContext& context, const MapCell& cell, const Placement& placement);
bool CanPlaceAt(GameContext& context, const MapCell& cell, const Placement& placement);

/// One cell by itself, whatever the rest of the footprint meets. `cell` may be null.
bool CanPlaceOnCell(GameContext& context, const MapCell* cell, const Placement& placement);
/// The stairs that begin or end right before the cell; null: none.
const RatedMapObject* FindFacingLink(const MapCell& cell);

/// A facility serves nobody unless a cell of its front gives access.
bool GivesAccess(const MapCell& cell);
bool IsFrontBlocked(const GridMap& map, int floor, const GridRect& area, int side,
                    const std::function<bool(const MapCell&)>& givesAccess);

/// What nobody would reach any more, once the object stands there.
struct BlockedFronts {
    bool own = false;
    std::vector<const RatedMapObject*> others;
    bool standsBeforeOthers = false;  // even if people get past it
};
BlockedFronts FindBlockedFronts(GameContext& context, const MapCell& cell, const Placement& placement);

/// The free cells of a straight line from `start`, along the longer way to `end`. Nothing when the two lie
/// on different floors.
std::optional<std::vector<MapCell*>> GetLineRangeCells(GameContext& context, const MapCell& start,
                                                       const MapCell& end, int definitionId);

/// Whether land that is for sale counts: only while the player chooses some.
enum class LandForSale { Ignored, Selectable };
bool IsSelectableCell(GameContext& context, const MapCell* cell, LandForSale land = LandForSale::Ignored);

}  // namespace game
