/*
 * Drives one lift car through its states: idle, travelling, and doors opening, open and closing.
 * Update advances it by a step, and the floors in `requests` are served in the order they came,
 * the front one being the goal. Boarding adds a passenger to `riders` and requests a floor; once
 * the doors have opened, those who are where they need to be, or whom the lift can't help, are let
 * out. A rider counts only while listed and in state InLift.
 */
#include "game/simulation/facilities/Elevator.h"

#include <algorithm>

#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/tables/EnumArray.h"
#include "game/map/GridMap.h"
#include "game/map/routes/FloorLinks.h"
#include "game/simulation/StoredValues.h"
#include "game/simulation/passengers/Agent.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/foundation/maths/IntCurveMath.h"

namespace game {
namespace {

using vorel::GridDirection;
using vorel::IntCurveMath;
using vorel::IntPair;
using vorel::Ref;

// Steps
constexpr int DoorSteps = 3;
constexpr int OpenSteps = 20;
constexpr int TravelSteps = 3;  // however far
constexpr int SlideSteps = 10;

constexpr int CarFloorHeight = 12;

/// How one gets in and out, for a shaft whose door is on one side.
struct Doorway {
    int side;
    IntPair place;  // from the centre of the shaft's back cell
    IntPair stepOut;
};
constexpr Doorway Doorways[] = {{GridDirection::Right, {14, 18}, {30, 15}},
                                {GridDirection::Down, {-15, 14}, {-16, 8}}};

const Doorway* FindDoorway(const MapCell* shaft) {
    if (!shaft) return nullptr;
    const auto* found = std::ranges::find(Doorways, shaft->GetRotation(), &Doorway::side);
    return found == std::end(Doorways) ? nullptr : found;
}

}  // namespace

Elevator::Elevator(GridMap& map, int floor, int x, int y)
    : map(map), shaftX(x), shaftY(y), baseFloor(floor), currentFloor(floor) {}

void Elevator::Update() {
    switch (state) {
        case State::DoorsOpening:
            if (++stateTicks < DoorSteps) break;
            // The state comes first, as TryBoard refuses unless the doors are open. Unloading goes
            // before boarding, or a newcomer whom the lift can't take would be let out in the same
            // step.
            Enter(State::DoorsOpen);
            UnloadRiders();
            OfferBoarding();
            break;
        case State::DoorsOpen:
            if (++stateTicks >= OpenSteps) Enter(State::DoorsClosing);
            break;
        case State::DoorsClosing:
            if (++stateTicks >= DoorSteps) CloseDoors();
            break;
        case State::Travelling:
            if (++stateTicks >= TravelSteps) Arrive();
            break;
        case State::Idle:
            AnswerNextCall();
            break;
    }
}

void Elevator::Enter(State next) {
    state = next;
    stateTicks = 0;
}

void Elevator::AnswerNextCall() {
    if (requests.empty()) return Enter(State::Idle);
    // A request for the car's own floor opens the doors without a journey. Otherwise floors on the
    // way are passed by: from 2, with requests for 5 and then 3, the car goes to 5 and back to 3.
    if (requests.front() == currentFloor) return Arrive();
    Enter(State::Travelling);
    direction = requests.front() > currentFloor ? Direction::Up : Direction::Down;
}

void Elevator::CloseDoors() {
    map.links.DetachElevatorCar(*this);
    for (const Ref<Agent>& rider : LockRiders()) rider->SetFlag(AgentFlag::HiddenInside);
    AnswerNextCall();
}

void Elevator::Arrive() {
    Enter(State::DoorsOpening);
    // The request is taken off only now, so during the journey the front one remains the goal and
    // another call for that floor adds nothing. With no request, the doors open where the car
    // stands.
    if (!requests.empty()) {
        currentFloor = requests.front();
        requests.erase(requests.begin());
    }
    map.links.AttachElevatorCar(*this);
    for (const Ref<Agent>& rider : LockRiders()) {
        rider->SetFloor(currentFloor);
        rider->ClearFlag(AgentFlag::HiddenInside);
    }
}

void Elevator::Call(int floor) {
    if (!HasRequest(floor)) requests.push_back(floor);
}

bool Elevator::HasRequest(int floor) const {
    return Contains(requests, floor);
}

void Elevator::OfferBoarding() {
    const MapCell* door = FindShaftCell(currentFloor);
    if (!door) return;
    // A copy, since TryBoard releases the reservations that this list is made of.
    const std::vector<Agent*> queue(door->GetReservers().begin(), door->GetReservers().end());
    for (Agent* passenger : queue)
        if (passenger->GetState() == AgentState::WaitingForLift || passenger->IsAtQueueSpot())
            TryBoard(*passenger);
}

bool Elevator::TryBoard(Agent& passenger) {
    const MapCell* door = FindShaftCell(currentFloor);
    if (state != State::DoorsOpen || !door || passenger.GetReservedCell() != door) return false;

    passenger.RemoveCommand(AgentCommand::Op::WaitAtReservation);
    passenger.ReleaseReservation();
    // Has to come before AddRider: IsRider counts only passengers in this state, and
    // DropFormerRiders removes the others.
    passenger.SetState(AgentState::InLift);
    WalkIn(passenger);
    AddRider(passenger);
    return true;
}

void Elevator::WalkIn(Agent& passenger) const {
    const Doorway* doorway = FindDoorway(FindShaftCell(currentFloor));
    if (!doorway) return;
    passenger.PushCommand(AgentCommand::Step(CellToScreenPoint(shaftX - 1, shaftY - 1) + doorway->place));
    passenger.PushCommand(AgentCommand::Turn(doorway->side));
}

/// Who can't be taken anywhere is let out again.
void Elevator::RequestFloorOf(const Agent& rider) {
    // The target cell counts only when no legs are left. In a shaft from 0 to 4, a goal on 6
    // requests the current floor instead, so that the doors open again and LeavesHere can let the
    // rider out.
    const std::span<const FacingAnchorEntry> legs = rider.GetRouteLegs();
    const MapCell* goal =
        legs.empty() ? rider.GetTargetCell() : &legs.front().anchor.GetEntryCell(legs.front().way);
    Call(goal && Serves(goal->GetFloor()) ? goal->GetFloor() : currentFloor);
}

void Elevator::UnloadRiders() {
    std::vector<Ref<Agent>> leaving = LockRiders();
    std::erase_if(leaving, [this](const Ref<Agent>& rider) { return !LeavesHere(*rider); });

    // The first to leave doesn't wait, and each one after waits a spacing longer: with a spacing
    // of 4 the delays are 0, 4 and 8.
    const int spacing = IntCurveMath::EaseValue(5, 0, 100, static_cast<int32_t>(leaving.size()), 0);
    int delay = 0;
    for (const Ref<Agent>& rider : leaving) {
        ReleaseRider(*rider, delay);
        delay += spacing;
    }
    DropFormerRiders();
}

bool Elevator::LeavesHere(Agent& rider) const {
    if (!rider.HasValidTarget() || rider.IsAtTargetArea()) return true;

    if (const std::span<const FacingAnchorEntry> legs = rider.GetRouteLegs(); !legs.empty()) {
        const int goal = legs.front().anchor.GetEntryCell(legs.front().way).GetFloor();
        return goal == currentFloor || !Serves(goal);
    }

    // A served floor isn't enough: the shaft's cell there must share the target's region, or the
    // rider gets out at once. In a shaft from 0 to 4, with a target on 3 in the same region, the
    // rider stays in at 1 and leaves at 3.
    const MapCell& target = *rider.GetTargetCell();
    const MapCell* door = FindShaftCell(target.GetFloor());
    const bool takesRiderThere = Serves(target.GetFloor()) && door && door->GetRegion() == target.GetRegion();
    return !takesRiderThere || target.GetFloor() == currentFloor;
}

/// The rider steps out, waits for those before, and goes on.
void Elevator::ReleaseRider(Agent& rider, int delaySteps) const {
    MapCell* door = FindShaftCell(currentFloor);
    const IntPair inside = rider.GetPoint();
    rider.ClearQueue();
    if (!rider.PlanNextLeg()) {
        rider.SetState(AgentState::Walking);
        rider.DropPlan();
        rider.DecideFromCell(door);
    }
    // Inserted in reverse, since each goes to the front: the step out ends up before the wait, and
    // both before anything that planning has queued.
    rider.InsertFirst(AgentCommand::Wait(delaySteps, AgentCommand::Stance::Animated));
    if (const Doorway* doorway = FindDoorway(door))
        rider.InsertFirst(AgentCommand::Step(inside + doorway->stepOut));
}

void Elevator::EjectAll() {
    // Goes through the passengers of the whole map, as those waiting at a door are known by their
    // reservation and aren't in `riders`. That list is cleared last because IsRider looks in it.
    for (const Ref<Agent>& passenger : map.GetAgents()) {
        MapCell* door = FindShaftCell(passenger->GetFloor());
        const bool waitsHere =
            passenger->GetReservationKind() == ReservationKind::Lift && passenger->GetReservedCell() == door;
        if (!waitsHere && !IsRider(*passenger)) continue;

        passenger->SetState(AgentState::Walking);
        passenger->DropPlan();
        passenger->DecideFromCell(door);
    }
    riders.clear();
}

bool Elevator::IsRider(const Agent& passenger) const {
    const auto isPassenger = [&](const vorel::Weak<Agent>& rider) {
        return rider.lock().get() == &passenger;
    };
    return passenger.GetState() == AgentState::InLift && std::ranges::any_of(riders, isPassenger);
}

void Elevator::AddRider(Agent& passenger) {
    if (!IsRider(passenger)) riders.push_back(passenger.weak_from_this());
    RequestFloorOf(passenger);
}

void Elevator::DropFormerRiders() {
    std::erase_if(riders, [](const vorel::Weak<Agent>& name) {
        const Ref<Agent> rider = name.lock();
        return !rider || rider->GetState() != AgentState::InLift;
    });
}

std::vector<Ref<Agent>> Elevator::LockRiders() {
    DropFormerRiders();
    return {riders.begin(), riders.end()};
}

bool Elevator::Serves(int floor) const {
    return floor >= map.links.GetShaftBottomFloor(*this) && floor <= map.links.GetShaftTopFloor(*this);
}

MapCell* Elevator::FindShaftCell(int floor) const {
    return map.GetCell(floor, shaftX, shaftY);
}

int Elevator::CarHeight() const {
    return map.FloorOffsetPixels(currentFloor) + CarFloorHeight + TravelOffset();
}

int Elevator::TravelOffset() const {
    if (state != State::Travelling) return 0;
    const int storey = map.FloorOffsetPixels(direction == Direction::Up ? 1 : -1);
    // The slide covers one storey, however far the car goes. The journey ends at its third step,
    // so only the start of this curve of 10 steps is seen before the car is at its new floor.
    return IntCurveMath::EaseValue(0, storey, SlideSteps, stateTicks, 80);
}

// Read takes the values in this same order. Requests and riders aren't among them.
void Elevator::Write(vorel::OutputStream& output) const {
    WriteInts(output,
              {shaftX, shaftY, baseFloor, currentFloor, stateTicks, ToIndex(state), ToIndex(direction)});
}

void Elevator::Read(vorel::InputStream& input) {
    shaftX = ReadInRange(input, 0, map.GetMaxFloorWidth() - 1, "column of a lift");
    shaftY = ReadInRange(input, 0, map.GetMaxFloorHeight() - 1, "row of a lift");
    baseFloor = ReadInRange(input, 0, map.GetFloorCount() - 1, "floor of a lift");
    currentFloor = ReadInRange(input, 0, map.GetFloorCount() - 1, "floor of a lift");
    stateTicks = ReadInRange(input, 0, OpenSteps, "time of a lift");
    // Idle is the upper bound, so a state declared after it would fall outside the range.
    state = static_cast<State>(ReadInRange(input, 0, ToIndex(State::Idle), "state of a lift"));
    direction = vorel::BinarySerializer::ReadValue<Direction>(input);
}

}  // namespace game
