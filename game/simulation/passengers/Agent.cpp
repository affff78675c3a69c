/*
 * Keeps a passenger's basic state and two ties to the map: a target cell and a reservation. The
 * target is remembered with the definition that stood there, so HasValidTarget can tell when
 * something else has taken its place. A reservation is also known to the cell and its facility, so
 * it has to end through ReleaseReservation. DropPlan gives up both, along with the queued
 * commands.
 */
#include "game/simulation/passengers/Agent.h"

#include <utility>

#include "game/context/GameContext.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/saving/Records.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/cells/ShownFloors.h"
#include "game/simulation/facilities/RatedMapObject.h"

namespace game {

// budget and stamina read type, which works because the class declares type ahead of them.
Agent::Agent(GridMap& map, int32_t id, int typeIndex)
    : context(map.context),
      map(map),
      id(id),
      typeIndex(typeIndex),
      type(&context.tables.characters[typeIndex]),
      budget(type->GetBudget()),
      stamina(type->GetStamina()) {}

Agent::Agent(GridMap& map) : Agent(map, 0, 0) {}

bool Agent::IsGuestToWin() const {
    return HasFlag(AgentFlag::ServiceGuest) && type->passengerGroup == PassengerGroup::Celebrities;
}

DisplayCategory Agent::GetDisplayCategory() const {
    // The order decides when several flags are set: Departing wins over ZoneChosen, and that over
    // FacilityChosen.
    if (HasFlag(AgentFlag::Departing)) return DisplayCategory::Entering;
    if (HasFlag(AgentFlag::ZoneChosen)) return DisplayCategory::BoundForTrain;
    if (!HasFlag(AgentFlag::FacilityChosen)) return DisplayCategory::Strolling;
    return type->isResident ? DisplayCategory::ResidentLeaving : DisplayCategory::Leaving;
}

void Agent::SetState(AgentState newState) {
    frame = 0;
    // However a ride ends, the car no longer hides the rider
    if (state == AgentState::InLift) ClearFlag(AgentFlag::HiddenInside);
    // Replaced only now, because the test above needs the old state.
    state = newState;
}

void Agent::SetPosition(vorel::IntPair point, int facing) {
    x = static_cast<float>(point.x);
    y = static_cast<float>(point.y);
    direction = facing;
}

bool Agent::IsOnMarkedFloor() const {
    return context.shownFloors.IsFloorShown(floor);
}

MapCell* Agent::FindCellUnder() const {
    return map.CellAtScreenPointAnchored(floor, x, y);
}

MapCell* Agent::FindGroundCell() const {
    return map.CellAtScreenPoint(floor, x, y);
}

bool Agent::HasReachedNeed(int32_t gain) const {
    return earned + gain >= type->GetSatisfactionGoal();
}

int Agent::EarnedPercent() const {
    const int goal = type->GetSatisfactionGoal();
    // A goal of 0 would divide by zero. 45 of 60 gives 75, and the result can pass 100.
    return goal > 0 ? earned * 100 / goal : 0;
}

void Agent::CountAsServed() const {
    ++context.game[GameInt::PassengersToday];
    ++context.game[GameInt::PassengersServed];
    ++context.profile[ProfileInt::PassengersServed];
    if (context.missions.IsActive() && context.missions.MatchesPassengerType(*type))
        context.missions.AddProgress(1);
}

void Agent::SetTarget(MapCell& cell) {
    // Choosing the same cell again keeps the route already planned.
    if (targetCell != &cell) routeLegs.clear();
    targetCell = &cell;
    targetDefinition = &cell.CellDefinition();
}

void Agent::ClearTarget() {
    targetCell = nullptr;
    routeLegs.clear();
}

bool Agent::HasValidTarget() {
    // Compares the addresses of definitions, so another object of the same definition still counts
    // as the target.
    if (targetCell && &targetCell->CellDefinition() != targetDefinition) ClearTarget();
    return targetCell != nullptr;
}

bool Agent::IsAtTargetArea() {
    const MapCell* cell = FindGroundCell();
    // HasValidTarget goes first: it may clear targetCell, which is dereferenced at the end.
    return HasValidTarget() && cell && map.IsInsideFloorBounds(floor, cell->GetX(), cell->GetY()) &&
           cell->GetRegion() == targetCell->GetRegion();
}

void Agent::ReleaseReservation() {
    // reservedCell is emptied at once, but slotIndex must last until FreeSlot has used it. A
    // second call finds no cell and only resets the fields.
    if (MapCell* cell = std::exchange(reservedCell, nullptr)) {
        cell->RemoveReserver(*this);
        if (RatedMapObject* facility = cell->GetOccupant()) facility->FreeSlot(slotIndex, id);
    }
    reservationKind = ReservationKind::None;
    reservedTileId = reservedFacing = queuePlace = slotIndex = -1;
    atQueueSpot = false;
}

void Agent::DropPlan() {
    ClearQueue();
    ClearTarget();
    ReleaseReservation();
}

}  // namespace game
