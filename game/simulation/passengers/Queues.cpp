/*
 * Works out where waiting passengers stand and which way they look, and picks platforms, ticket
 * machines and facilities at random. WaitingPosition joins the parts: it reads the reservation and
 * the place from the passenger, finds the front of the queue and steps back from it. Nothing is
 * stored here; reservations and places are read from the cells and agents, so a result holds only
 * until those change.
 */
#include "game/simulation/passengers/Queues.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/ids/ObjectId.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/Facing.h"
#include "game/map/zones/MapZone.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/trains/TrainFleet.h"
#include "library/foundation/maths/GridDirection.h"

namespace game {
namespace {

using vorel::GridDirection;
using vorel::IntPair;

constexpr int LastPlaceShown = 2;  // all behind it stand on the same spot
constexpr int NearbyRings = 2;

// Pixels from one who waits to the next
constexpr IntPair PlatformSpacing{10, 5};
constexpr IntPair GateSpacing{14, 7};

// Starting at -1 tells an empty cell from one where somebody holds place 0.
int HighestPlaceOn(const MapCell& cell, const Agent* excluded) {
    int highest = -1;
    for (const Agent* agent : cell.GetReservers())
        if (agent != excluded) highest = std::max(highest, agent->GetQueuePlace());
    return highest;
}

// The neighbour is null at the edge of the map, which counts as no threshold.
bool HasThresholdInFront(const MapCell& gate) {
    const MapCell* front = gate.GetMap().GetNeighbourCell(gate, GridDirection::Down);
    return front && front->GetTileId() == ObjectId::Threshold;
}

// The result is an index into the approach points: gates use 0 with a threshold in front and 1
// without, washrooms go by gender, and the rest use 0.
int ChooseApproachPoint(const MapCell& cell, const Agent& passenger) {
    const ObjectDefinition& definition = cell.CellDefinition();
    if (definition.kind == ObjectKind::Gate) return HasThresholdInFront(cell) ? 0 : 1;
    return definition.id == ObjectId::Washroom ? ToIndex(passenger.GetTypeDefinition().gender) : 0;
}

IntPair StepBack(IntPair front, int facing, int place, IntPair spacing) {
    // An invalid facing leaves the passenger at the front, and keeps the index within
    // NeighbourOffsets.
    if (facing < 0 || facing >= GridDirection::Count) return front;
    const auto [dx, dy] = GridDirection::NeighbourOffsets[facing];
    // Turns grid steps into screen pixels. Place 5 is clamped to 2; with an offset of (1, 0) and
    // PlatformSpacing the passenger stands (20, 10) short of the front.
    const int steps = std::clamp(place, 0, LastPlaceShown);
    return front - IntPair{(dx - dy) * steps * spacing.x, (dx + dy) * steps * spacing.y};
}

}  // namespace

// An object that covers several cells has one queue, so the places on its whole footprint are
// compared, not just those on the given cell.
int HighestQueuePlace(const MapCell& cell, const Agent* excluded) {
    const RatedMapObject* object = cell.GetOccupant();
    if (!object) return HighestPlaceOn(cell, excluded);

    int highest = -1;
    for (const MapCell* part : object->GetFootprint())
        highest = std::max(highest, HighestPlaceOn(*part, excluded));
    return highest;
}

IntPair GetFacilityFront(const MapCell& cell, const Agent& passenger) {
    // The point found is relative to the cell's isometric origin. Definitions without one fall
    // back on the cell's own screen point.
    const ObjectPoint* point =
        cell.CellDefinition().GetApproachPoint(ChooseApproachPoint(cell, passenger), cell.GetRotation());
    return point ? IsoScreenPoint(cell.GetX(), cell.GetY()) + IntPair{point->x, point->y}
                 : cell.GetScreenPoint();
}

IntPair GetLiftFront(const MapCell& cell, int facing) {
    return cell.GetScreenPoint() + IntPair{facing == GridDirection::Left ? 22 : -22, -12};
}

int GetFacilityFacing(const MapCell& cell, const Agent& passenger) {
    const ObjectDefinition& definition = cell.CellDefinition();
    // Down when both or neither hold: a threshold in front and a departing passenger, or no
    // threshold and one who isn't departing. Otherwise Up.
    if (definition.kind == ObjectKind::Gate)
        return HasThresholdInFront(cell) == passenger.HasFlag(AgentFlag::Departing) ? GridDirection::Down
                                                                                    : GridDirection::Up;
    if (definition.kind == ObjectKind::TicketMachine) return Opposite(cell.GetRotation());
    return definition.GetApproachFacing(0, cell.GetRotation());
}

int GetLiftFacing(const MapCell& cell) {
    return cell.GetRotation() == GridDirection::Right ? GridDirection::Left : GridDirection::Up;
}

IntPair WaitingPosition(const Agent& passenger, int facing) {
    // The passenger must hold a reservation, because its cell is dereferenced here.
    const MapCell& cell = *passenger.GetReservedCell();
    const int place = passenger.GetQueuePlace();
    switch (passenger.GetReservationKind()) {
        case ReservationKind::Platform:
            return StepBack(cell.GetScreenPoint(), facing, place, PlatformSpacing);
        // The place is not used at a lift, so all who wait there with the same facing get the same
        // spot.
        case ReservationKind::Lift:
            return GetLiftFront(cell, facing);
        default:
            // Only gates and ticket machines spread their queue out. Elsewhere place 0 is passed
            // on, and everybody waits at the front.
            const bool formsLine =
                cell.GetKind() == ObjectKind::Gate || cell.GetKind() == ObjectKind::TicketMachine;
            return StepBack(GetFacilityFront(cell, passenger), facing, formsLine ? place : 0, GateSpacing);
    }
}

StationZone* PickPlatform(const GameContext& context, const MapCell* from) {
    const auto isServed = [&](const StationZone* platform) {
        return context.fleet.IsPlatformServed(platform->GetKey());
    };
    return PickRandomOrNull(context.random, Filter(ReachableStationZones(from), isServed));
}

RatedMapObject* PickTicketMachine(const MapCell& from) {
    const GridMap& map = from.GetMap();
    // The anchor cell decides for the whole machine, whatever regions its other cells lie in.
    const auto isInRegion = [&](const RatedMapObject* machine) {
        return machine->GetAnchorCell()->GetRegion() == from.GetRegion();
    };
    return PickRandomOrNull(map.context.random,
                            Filter(map.GetObjects(ObjectList::TicketMachines), isInRegion));
}

RatedMapObject* PickNearbyOrRandom(Random& random, std::span<RatedMapObject* const> candidates,
                                   const RatedMapObject* near) {
    const MapCell* anchor = near ? near->GetAnchorCell() : nullptr;
    // Narrows the candidates to rated ones on the floor and in the region of `near`, within the
    // rings around it. When `near` is null, has no anchor, or has no such neighbour, the draw
    // falls through to all candidates.
    if (anchor && !candidates.empty()) {
        const std::vector<RatedMapObject*> nearby =
            CollectFacilitiesInRange(near->GetMap(),
                                     anchor->GetFloor(),
                                     near->GetAnchoredRect(),
                                     NearbyRings,
                                     {.onlyRated = true, .region = anchor->GetRegion(), .among = candidates});
        if (!nearby.empty()) return PickRandom(random, nearby);
    }
    return PickRandomOrNull(random, candidates);
}

}  // namespace game
