/*
 * Takes a passenger from choosing a platform, lift or facility to being served there. ReserveAndGo
 * enters the passenger at the cell and queues the walk and the wait; DoWaitAtReservation then runs
 * step by step, finds a place in the queue and serves whoever is in front. The queue has no list
 * of its own: the order lies in the queuePlace of the cell's reservers, with -1 for no place and 0
 * for the front, and those waiting close gaps themselves.
 */
#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/ids/Remark.h"
#include "game/map/GridMap.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/facilities/Elevator.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/passengers/Queues.h"
#include "game/simulation/trains/TrainFleet.h"

namespace game {
namespace {

using Op = AgentCommand::Op;

constexpr int ComplaintPercent = 20;

bool IsOpenAtNight(int tileId) {
    return tileId == ObjectId::ExitGate || tileId == ObjectId::WideExitGate || tileId == ObjectId::Threshold;
}

}  // namespace

void Agent::ReserveAndGo(ReservationKind kind, MapCell& cell) {
    Reserve(kind, cell);
    // Someone already on the cell, with nobody else queued, is served at once without a walk or a
    // wait.
    if (&cell == FindGroundCell() && HighestQueuePlace(cell, this) == -1) {
        ClearQueue();
        queuePlace = 0;
        SetState(AgentState::Walking);
        UseReservedFacility();
        return;
    }
    PushCommand(AgentCommand::SetState(AgentState::Walking));
    PushWayToReservation();
    PushCommand(AgentCommand::WaitAtReservation(AgentCommand::EndlessPatience));
}

void Agent::Reserve(ReservationKind kind, MapCell& cell) {
    // A passenger holds one reservation at a time, so the old one goes first.
    ReleaseReservation();
    reservationKind = kind;
    reservedCell = &cell;
    // Remembered so that the wait can tell when something else has been built on the cell.
    reservedTileId = cell.GetTileId();
    cell.AddReserver(*this);
}

void Agent::PushWayToReservation() {
    const MapCell& cell = *reservedCell;
    if (reservationKind == ReservationKind::Platform) {
        if (const StationZone* platform = map.zones.FindZoneByKey(zoneKey))
            reservedFacing = platform->GetSide();
        PushCommand(AgentCommand::PathWalk(cell.GetScreenPoint()));
    } else if (reservationKind == ReservationKind::Lift) {
        reservedFacing = GetLiftFacing(cell);
        PushCommand(AgentCommand::PathWalk(GetLiftFront(cell, reservedFacing)));
    } else {
        reservedFacing = GetFacilityFacing(cell, *this);
        PushPath(GetFacilityFront(cell, *this));
    }
}

Agent::Flow Agent::DoWaitAtReservation() {
    if (!reservedCell) {
        Abandon();
        return Flow::Hold;
    }
    if (reservedCell->GetTileId() != reservedTileId) {
        LeaveChangedCell();
        return Flow::Hold;
    }
    // The place is taken on arrival, not when reserving, so those still on their way hold none.
    if (queuePlace == -1 && !TakeQueuePlace()) {
        LeaveLongQueue();
        return Flow::Continue;
    }
    if (!MoveTo(WaitingPosition(*this, reservedFacing))) return Flow::Hold;

    // Done on first reaching the spot only; the turn goes before the wait command, which stays in
    // the list.
    if (!atQueueSpot && reservedFacing != -1 && reservedFacing != direction)
        InsertFirst(AgentCommand::Turn(reservedFacing));
    atQueueSpot = true;
    // Covers 0, the front, and also -1, which TakeQueuePlace leaves when the facility has room.
    if (queuePlace < 1) return ServeAtFront();

    const bool isAtFacility =
        reservationKind != ReservationKind::Platform && reservationKind != ReservationKind::Lift;
    // At night those behind the front give up, except at the exits; queues for trains and lifts
    // remain.
    if (isAtFacility && !IsOpenAtNight(reservedTileId) && !context.calendar.IsDaytime())
        LeaveQueueAtNight();
    else
        MoveUpInQueue();
    return Flow::Hold;
}

void Agent::LeaveChangedCell() {
    // Taken before DropPlan, so that the next decision does not depend on the reservation.
    MapCell& cell = *reservedCell;
    const bool wasTicketMachine = reservedTileId == ObjectId::TicketMachine;
    DropPlan();
    SetState(AgentState::Walking);
    if (!wasTicketMachine)
        DecideFromCell(&cell, cell.GetOccupant());
    else if (const RatedMapObject* machine = PickTicketMachine(cell))
        SetTarget(*machine->GetAnchorCell());
}

/// False when the queue is too long. Where a place is free, there is no queue to join.
bool Agent::TakeQueuePlace() {
    if (reservationKind == ReservationKind::Platform || reservationKind == ReservationKind::Lift) {
        queuePlace = HighestQueuePlace(*reservedCell, this) + 1;
        return true;
    }
    const RatedMapObject* facility = reservedCell->GetOccupant();
    if (!facility) {
        queuePlace = 0;
        return true;
    }
    if (!facility->IsFull(type->gender)) return true;

    queuePlace = HighestQueuePlace(*reservedCell, this) + 1;
    const int limit = facility->GetDefinition().queueLimit;
    // A limit of 3 admits places 0, 1 and 2 and turns place 3 away; -1 means no limit.
    return limit == -1 || queuePlace < limit;
}

void Agent::LeaveLongQueue() {
    MapCell& cell = *reservedCell;
    // Entered in the same list as objects that were visited, though this one was not reached.
    usedDefinitions.push_back(reservedTileId);
    DropPlan();
    if (context.random.RandomPercentChance(ComplaintPercent))
        PushCommand(AgentCommand::Emote(ChanceSelect(context.random, 50, Remark::LongQueue, Remark::NoTime)));

    if (cell.GetKind() == ObjectKind::Gate && HasFlag(AgentFlag::FacilityChosen))
        HeadForPlatform(&cell);
    else
        DecideFromCell(&cell);
}

Agent::Flow Agent::ServeAtFront() {
    if (reservationKind == ReservationKind::Platform) return WaitForTrain();
    if (reservationKind == ReservationKind::Lift) return WaitForLift();
    // On false the wait command stays, and the next step tries again. On true it is removed, so
    // that commands added behind it get their turn.
    if (!UseReservedFacility()) return Flow::Hold;
    RemoveCommand(Op::WaitAtReservation);
    return Flow::Continue;
}

Agent::Flow Agent::WaitForTrain() {
    RemoveCommand(Op::WaitAtReservation);
    if (!TryBoardTrain()) SetState(AgentState::WaitingForTrain);
    return Flow::Hold;
}

bool Agent::TryBoardTrain() {
    Train* train = context.fleet.FindBoardingTrain(zoneKey);
    return train && train->Board(*this);
}

Agent::Flow Agent::WaitForLift() {
    RemoveCommand(Op::WaitAtReservation);
    Elevator* lift = map.links.FindElevator(floor, reservedCell->GetX(), reservedCell->GetY());
    if (!lift) {
        Abandon();
        return Flow::Hold;
    }
    lift->Call(floor);
    if (lift->TryBoard(*this)) return Flow::Hold;
    SetState(AgentState::WaitingForLift);
    return Flow::Continue;
}

void Agent::LeaveQueueAtNight() {
    // Asked while reservedCell is still at hand, before the plan is dropped.
    const bool isShutOut = IsShutOutAtNight(reservedCell->CellDefinition());
    DropPlan();
    if (isShutOut)
        GoElsewhere(FindCellUnder());
    else
        DecideByMood(FindCellUnder(), GetMood());
}

void Agent::MoveUpInQueue() {
    const std::span<Agent* const> queue = reservedCell->GetReservers();
    // A copy, because the loop below also lowers this passenger's own place and the comparison
    // must not shift with it.
    const int place = queuePlace;
    // With places 0, 2 and 3 taken, the one at 2 finds 1 empty, and 2 and 3 become 1 and 2.
    // Reservers still on their way have -1 and are left out.
    if (!Contains(queue, place - 1, &Agent::queuePlace)) {
        for (Agent* waiting : queue)
            if (waiting->queuePlace >= place) --waiting->queuePlace;
        return;
    }
    // Searched for rather than taken from the head, since a turn may just have been put in front.
    // Patience runs down only on steps when the queue does not move.
    int32_t& patience = std::ranges::find(commands, Op::WaitAtReservation, &AgentCommand::op)->counter;
    if (patience != AgentCommand::EndlessPatience && --patience <= 0) Abandon();
}

/// At the front of the queue. False: the wait goes on.
bool Agent::UseReservedFacility() {
    // ServeAtFront handles platforms and lifts itself, so these two branches serve the direct call
    // from ReserveAndGo.
    if (reservationKind == ReservationKind::Platform) {
        const StationZone* platform =
            map.zones.FindZoneContaining(floor, reservedCell->GetX(), reservedCell->GetY());
        if (platform) PushCommand(AgentCommand::Turn(platform->GetSide()));
        if (!TryBoardTrain()) SetState(AgentState::WaitingForTrain);
        return true;
    }
    if (reservationKind == ReservationKind::Lift) {
        SetState(AgentState::WaitingForLift);
        return true;
    }

    MapCell& cell = *reservedCell;
    // The facility may have gone since it was reserved; the passenger then decides anew from the
    // same cell.
    if (!cell.GetOccupant()) {
        DropPlan();
        DecideFromCell(&cell);
        return true;
    }
    if (IsShutOutAtNight(cell.CellDefinition()) && !context.calendar.IsDaytime()) {
        GoElsewhere(&cell);
        ShowRemark(Remark::Closed);
        return true;
    }
    return TakeUserSlot();
}

bool Agent::TakeUserSlot() {
    RatedMapObject& facility = *reservedCell->GetOccupant();
    const std::optional<int> slot = facility.FindFreeSlot(type->gender);
    if (!slot) return false;

    // The facility notes the id and the passenger the slot, and the two must match. Giving up the
    // queue place opens the gap through which those behind move up.
    facility.TakeSlot(*slot, id);
    slotIndex = *slot;
    queuePlace = -1;
    if (facility.GetDefinition().kind == ObjectKind::Gate)
        PushCommand(AgentCommand::Turn(vorel::GridDirection::Left));
    PushCommand(AgentCommand::UseObject());
    return true;
}

bool Agent::IsShutOutAtNight(const ObjectDefinition& definition) const {
    // Ticket machines are closed to everyone at night, gates only to those departing.
    return definition.kind == ObjectKind::TicketMachine ||
           (definition.kind == ObjectKind::Gate && HasFlag(AgentFlag::Departing));
}

void Agent::Abandon() {
    DropPlan();
    SetState(AgentState::Walking);
    if (homeCell)
        SetTarget(*homeCell);
    else
        GoToExit();
}

}  // namespace game
