#pragma once

#include <span>

#include "library/foundation/maths/Vectors.h"

namespace game {

class Agent;
class GameContext;
class MapCell;
class Random;
class RatedMapObject;
class StationZone;

/// The last place that anybody but `excluded` holds at the cell, or at the object on it; -1: none.
int HighestQueuePlace(const MapCell& cell, const Agent* excluded);

/// Where the front of the queue at a facility or a lift stands, in map pixels.
vorel::IntPair GetFacilityFront(const MapCell& cell, const Agent& passenger);
vorel::IntPair GetLiftFront(const MapCell& cell, int facing);
/// Which way a passenger looks while waiting at a facility or a lift.
int GetFacilityFacing(const MapCell& cell, const Agent& passenger);
int GetLiftFacing(const MapCell& cell);

/// Where a passenger waits at the reserved cell, behind those who are ahead.
vorel::IntPair WaitingPosition(const Agent& passenger, int facing);

/// Any with a train that can be reached from the cell; null when there is none.
StationZone* PickPlatform(const GameContext& context, const MapCell* from);
/// Any that can be walked to from the cell without stairs or steps; null when there is none.
RatedMapObject* PickTicketMachine(const MapCell& from);

/// One of the candidates, if possible within two cells of `near`, which may be null. Null: there are none.
RatedMapObject* PickNearbyOrRandom(Random& random, std::span<RatedMapObject* const> candidates,
                                   const RatedMapObject* near);

}  // namespace game
