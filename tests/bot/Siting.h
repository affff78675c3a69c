#pragma once

#include <optional>
#include <vector>

#include "game/map/cells/GridRect.h"

namespace game {

class GameContext;
class MapCell;
class MapZone;
class RatedMapObject;
struct ObjectDefinition;

// Where a careful player puts things: every front and every way through the station stays free.

struct Site {
    MapCell* anchor;
    int rotation;
};

bool IsReachedFromStreet(const MapCell& cell);
bool IsReachedFromStreet(GameContext& context, const MapZone& zone);

/// The place where a facility or an ornament has the best neighbours and wastes the least room. Without a
/// floor, on any.
std::optional<Site> FindSite(GameContext& context, const ObjectDefinition& definition,
                             std::optional<int> floor = {});

struct LinkSite {
    Site site;
    std::vector<RatedMapObject*> inTheWay;  // facilities and walkways that must go first
};

/// For stairs or a lift that join a zone to what is reached on the next floor towards the ground.
std::optional<LinkSite> FindLinkSite(GameContext& context, const ObjectDefinition& link, const MapZone& zone);

/// The row of a zone with the most room for a walkway.
GridRect FindAisle(GameContext& context, const ObjectDefinition& walkway, const MapZone& zone);

}  // namespace game
