/*
 * Decides where a passenger goes next: to a facility, an exit gate, a platform, an entrance to the
 * street, or out of the game. UpdateState looks after those who are idle, waiting, riding a lift
 * or lost, while DoDecide and DoDecideWithMood answer commands from the queue. Most choices end in
 * SetTarget, and PlanNextLeg is then asked for the way there. The flags FacilityChosen, ZoneChosen
 * and Leaving record that a choice has been made, and DecideByMood leaves such a choice alone.
 * GoToExit and GiveUp are the last resorts.
 */
#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/ids/Remark.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/effects/FloatingSpritePool.h"
#include "game/simulation/facilities/Elevator.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/passengers/Queues.h"
#include "game/simulation/trains/TrainFleet.h"

namespace game {
namespace {

using Op = AgentCommand::Op;
using Stance = AgentCommand::Stance;

constexpr vorel::Text GuestLeavesText = u"{0} is going home.";

// Steps
constexpr int RetryPeriod = 60;
constexpr int RiderCheckPeriod = 20;
constexpr int MoodSteps = 60;
constexpr int DismaySteps = 20;

constexpr size_t UsesPerNeighbourhood = 3;  // then the next facility may be anywhere

}  // namespace

void Agent::UpdateState() {
    switch (state) {
        case AgentState::Walking:
            if (commands.empty())
                UpdateIdle();
            else if (reservationKind == ReservationKind::Platform)
                UpdateOnPlatform();
            break;
        case AgentState::WaitingForTrain:
            UpdateOnPlatform();
            break;
        case AgentState::WaitingForLift:
            UpdateAtLiftDoor();
            break;
        case AgentState::InLift:
            UpdateInLift();
            break;
        case AgentState::Lost:
            if (commands.empty() && IsEvery(RetryPeriod)) UpdateLost();
            break;
    }
}

void Agent::UpdateIdle() {
    // A target that is already set comes first. Without one, a passenger with a positive queue
    // place stays put, and others look for a platform.
    if (targetCell)
        PlanNextLeg();
    else if (queuePlace <= 0)
        HeadForPlatform(FindCellUnder());
}

void Agent::UpdateOnPlatform() {
    if (IsEvery(RetryPeriod) && !context.fleet.IsPlatformServed(zoneKey)) Abandon();
}

void Agent::UpdateAtLiftDoor() {
    if (!targetCell) return RestartTowardsPlatform();

    MapCell* cell = FindCellUnder();
    if (!cell || cell->GetKind() != ObjectKind::Lift) {
        // The lift is gone from under the passenger. The queue is emptied before the new decision,
        // because that decision may push commands of its own.
        SetState(AgentState::Walking);
        ClearQueue();
        ReleaseReservation();
        DecideFromCell(cell);
    } else if (IsEvery(RetryPeriod)) {
        // The call is repeated for as long as the passenger waits, so one that came to nothing
        // does not strand anybody.
        if (Elevator* lift = map.links.FindElevator(floor, cell->GetX(), cell->GetY())) lift->Call(floor);
    }
}

void Agent::UpdateInLift() {
    if (!targetCell) return RestartTowardsPlatform();
    if (!IsEvery(RiderCheckPeriod)) return;

    const MapCell* cell = FindCellUnder();
    const Elevator* lift = cell ? map.links.FindElevator(floor, cell->GetX(), cell->GetY()) : nullptr;
    // Also catches a lift that still stands but no longer counts this passenger among its riders.
    if (!lift || !lift->IsRider(*this)) RestartTowardsPlatform();
}

void Agent::UpdateLost() {
    MapCell* cell = FindCellUnder();
    if (!cell || cell->GetRegion() == MapCell::NoRegion) return GiveUp();

    // AnyTime skips the night rule of ChooseZone, which would settle for the zone underfoot.
    HeadForPlatform(cell, ZoneChoice::AnyTime);
    if (PlanNextLeg()) return;

    // The player has until the station closes to build a way
    if (context.calendar.IsDaytime())
        ShowRemark(Remark::NoWay);
    else
        GiveUp();
}

void Agent::RestartTowardsPlatform() {
    SetState(AgentState::Walking);
    DropPlan();
    HeadForPlatform(FindCellUnder());
}

Agent::Flow Agent::DoDecide() {
    if (!DecideQuick()) {
        MapCell* cell = FindCellUnder();
        // The platform is tried only if no gate was found, and giving up comes last.
        if (!cell || !(ChooseExitGate(cell) || HeadForPlatform(cell))) GiveUp();
    }
    // Deciding may have emptied and refilled the queue. Finishing blindly would then remove the
    // first command of the new plan.
    return IsHead(Op::Decide) ? FinishCommand() : Flow::Continue;
}

Agent::Flow Agent::DoDecideWithMood() {
    const auto mood = static_cast<Mood>(Head().value);
    // The mood is read before this line, as the command goes with it. It goes before the decision,
    // which may fill the queue anew.
    FinishCommand();
    DecideByMood(FindCellUnder(), mood);
    return Flow::Hold;
}

/// Goes on towards the target. False: something new must be found.
bool Agent::DecideQuick() {
    // Waiting for a lift or riding in it is already part of a route, so there is nothing to
    // decide.
    if (state == AgentState::WaitingForLift || state == AgentState::InLift) return true;
    if (state != AgentState::Walking) return false;

    // At night the way home is chosen first, and may replace the target that is tested next.
    if (!context.calendar.IsDaytime()) DecideByMood(FindCellUnder(), GetMood());
    if (!targetCell) return false;
    ReleaseReservation();
    ClearQueue();
    return PlanNextLeg();
}

Mood Agent::GetMood() const {
    // The order settles overlaps: a resident is a Resident even at night, and a guest with neither
    // stamina nor budget is Tired, not SpentUp.
    if (type->isResident) return Mood::Resident;
    if (!context.calendar.IsDaytime()) return Mood::Night;
    if (stamina <= 0) return Mood::Tired;
    return budget > 0 ? Mood::WantsMore : Mood::SpentUp;
}

void Agent::DecideFromCell(MapCell* cell, RatedMapObject* lastUsed) {
    if (HasFlag(AgentFlag::Leaving)) return GoElsewhere(cell);
    const bool wantsMore = context.calendar.IsDaytime() && budget > 0 && stamina > 0;
    if (wantsMore && cell && ChooseFacility(*cell, lastUsed)) return;
    DecideByMood(cell, GetMood());
}

/// Home is through the gates for the satisfied and for residents, and by train for all others.
void Agent::DecideByMood(MapCell* cell, Mood mood) {
    // Without this, each further decision would pick a new way home and show the mood again.
    if (HasFlag(AgentFlag::FacilityChosen) || HasFlag(AgentFlag::ZoneChosen) || HasFlag(AgentFlag::Leaving))
        return;
    if (mood == Mood::Night) SetFlag(AgentFlag::DecidedAtNight);

    if (HasFlag(AgentFlag::Satisfied) || (type->isResident && !HasFlag(AgentFlag::Departing))) {
        // A platform is the fallback when no gate can be reached.
        if (!ChooseExitGate(cell)) HeadForPlatform(cell);
    } else {
        HeadForPlatform(cell);
        if (IsGuestToWin()) ReportGuestLeaving();
    }
    // The mood's number picks the frame, so the order of the enum has to match the pictures.
    context.floatingSprites.SpawnSprite({.sheet = Sheet::Marks,
                                         .clip = Mark::Mood,
                                         .target = weak_from_this(),
                                         .frame = ToIndex(mood),
                                         .lifetime = MoodSteps});
}

void Agent::ReportGuestLeaving() const {
    if (type->state == CharacterState::Known)
        TellOfGuest(GuestLeavesText);
    else
        context.scripts.RunEventScript(ScriptId::GuestLeaves, {.speaker = typeIndex});
}

bool Agent::ChooseFacility(MapCell& cell, RatedMapObject* lastUsed) {
    const std::vector<RatedMapObject*> candidates = Filter(
        ReachableFacilities(cell), [this](const RatedMapObject* object) { return CanUseObject(*object); });
    // With 1, 2, 4 or 5 definitions used, the last facility is passed on as the one to stay near.
    // With 0, 3 or 6 none is.
    const bool staysNear = usedDefinitions.size() % UsesPerNeighbourhood != 0;
    const RatedMapObject* facility =
        PickNearbyOrRandom(context.random, candidates, staysNear ? lastUsed : nullptr);
    if (facility) SetTarget(*facility->GetAnchorCell());
    return facility != nullptr;
}

bool Agent::CanUseObject(const RatedMapObject& object) const {
    // Compares definitions and not objects, so a second facility of the same definition is ruled
    // out too.
    return !Contains(usedDefinitions, object.GetDefinition().id) && object.IsOpen();
}

bool Agent::ChooseExitGate(MapCell* cell) {
    const auto isReachable = [cell](const RatedMapObject* gate) { return IsFacilityReachable(cell, *gate); };
    // Whoever stands on a gate takes that one, without a test of the way. Otherwise it is a random
    // one among the reachable.
    const RatedMapObject* gate =
        cell && cell->GetTileId() == ObjectId::ExitGate
            ? cell->GetOccupant()
            : PickRandomOrNull(context.random, Filter(map.GetObjects(ObjectList::ExitGates), isReachable));
    if (!gate) return false;

    SetTarget(*gate->GetAnchorCell());
    SetFlag(AgentFlag::FacilityChosen);
    return true;
}

/// False when no platform with a train can be reached.
bool Agent::ChooseZone(MapCell* cell, ZoneChoice choice) {
    // Set before the outcome is known, so it also stands when no platform is found.
    SetFlag(AgentFlag::ZoneChosen);
    if (choice == ZoneChoice::NearestAtNight && !context.calendar.IsDaytime()) {
        const StationZone* here =
            cell ? map.zones.FindZoneContaining(cell->GetFloor(), cell->GetX(), cell->GetY()) : nullptr;
        // The key is 0 outside of any zone, and the choice still counts as made. GoToZone then
        // answers for whether such a zone exists.
        zoneKey = here ? here->GetKey() : 0;
        return true;
    }
    const StationZone* platform = PickPlatform(context, cell);
    if (platform) zoneKey = platform->GetKey();
    return platform != nullptr;
}

bool Agent::GoToZone() {
    const StationZone* platform = map.zones.FindZoneByKey(zoneKey);
    if (platform) SetTarget(platform->PickBoardingCell());
    return platform != nullptr;
}

/// Or, failing that, for the street. False: the passenger is left without any plan.
bool Agent::HeadForPlatform(MapCell* cell, ZoneChoice choice) {
    ClearFlag(AgentFlag::Leaving);
    if (ChooseZone(cell, choice)) return GoToZone();
    // This leaves either a target or a queue that ends in End, hence the true below.
    GoToExit();
    return true;
}

bool Agent::TargetLinkedObject(const MapCell& cell) {
    const RatedMapObject* machine = cell.GetOccupant();
    if (!machine || machine->GetMemberObjects().empty()) return false;

    // The machine does not keep its gates alive, so the one picked may be gone. No other is tried
    // then.
    const vorel::Ref<RatedMapObject> gate = PickRandom(context.random, machine->GetMemberObjects()).lock();
    if (!gate || !gate->GetAnchorCell()) return false;
    SetTarget(*gate->GetAnchorCell());
    return true;
}

void Agent::GoElsewhere(MapCell* cell) {
    const auto isReachable = [cell](const MapCell* exit) { return IsCellReachable(cell, exit); };
    MapCell* exit = PickRandomOrNull(context.random, Filter(map.GetEntranceCells(), isReachable));
    // The exit is looked for before the old plan is dropped. GiveUp drops the plan itself.
    if (!exit) return GiveUp();

    DropPlan();
    SetFlag(AgentFlag::Leaving);
    SetState(AgentState::Walking);
    SetTarget(*exit);
}

void Agent::GoToExit() {
    DropPlan();
    homeCell = nullptr;
    PushCommand(AgentCommand::SetState(AgentState::Walking));
    // Unlike in GoElsewhere, the entrance is not tested for a way to it. If the map has none, the
    // passenger shows a remark, waits and ends.
    if (MapCell* exit = PickRandomOrNull(context.random, map.GetEntranceCells())) {
        SetTarget(*exit);
        SetFlag(AgentFlag::Leaving);
        return;
    }
    PushCommand(AgentCommand::Emote(Remark::NoWay));
    PushCommand(AgentCommand::Wait(DismaySteps, Stance::Animated));
    PushCommand(AgentCommand::End());
}

void Agent::GiveUp() {
    DropPlan();
    // Counted from the call that shows the remark, the wait takes 20 calls and the rise 11. They
    // share one, so End is reached in the 30th.
    PushCommand(AgentCommand::Emote(Remark::NoWay));
    PushCommand(AgentCommand::Wait(DismaySteps, Stance::Still));
    PushCommand(AgentCommand::Rise());
    PushCommand(AgentCommand::End());
    // Counted as gone at once, before the farewell has played.
    type->DecrementPresentCount();
}

}  // namespace game
