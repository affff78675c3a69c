#pragma once

#include <vector>

#include "game/map/zones/MapZone.h"

namespace game {

class GameContext;

// The land that is for sale, and beginning works on it. Whoever has to pay does so first.

struct Extension {
    MapZone* zone;
    int direction;
};

/// Platforms, then halls.
std::vector<MapZone*> ListZones(const GridMap& map);
/// The next area of each open floor and, while floors are offered, the first of the closed ones next to them.
/// Nearest to the ground first.
std::vector<ZoneRecord> ListAreasForSale(const GridMap& map);
std::vector<Extension> ListExtensionsForSale(const GridMap& map);

void BeginArea(GameContext& context, const ZoneRecord& area, LayoutKind kind,
               int trackSide = vorel::GridDirection::Down);
void BeginExtension(GameContext& context, const Extension& extension);
/// All that are under way, at once.
void FinishWorks(GridMap& map);

}  // namespace game
