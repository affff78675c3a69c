#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "game/simulation/building/PlacementChecks.h"

namespace game {

/// Where an object could stand.
struct PossiblePlace {
    const MapCell* anchor = nullptr;
    int rotation = 0;
    std::vector<const RatedMapObject*> inTheWay;  // would have to move first
};

/// The nearest whose anchor passes the test, turned if need be, and on another floor if that one is full.
/// Never one where it, or a facility beside it, would have a blocked front. One that doesn't suit it comes
/// last of the free ones. It stands before facilities, or where people come in, only if no other is near.
/// Where none is free, it is one for which the least would have to move.
std::optional<PossiblePlace> FindNearestPlace(GameContext& context, const MapCell& from,
                                              const Placement& placement,
                                              const std::function<bool(const MapCell&)>& canBeChosen);

/// For stairs or a lift between the open floors and the first area of a closed one.
std::optional<PossiblePlace> FindWayToClosedFloor(GameContext& context, int floor);

}  // namespace game
