/*
 * Moves passengers between a train and its platform. PrepareArrival turns capacity, line,
 * facilities and time of day into numbers for each car; UnloadStep then lets people off door by
 * door, and CallWaitingPassengers sends those on the platform to the nearest door. The cars'
 * counters link the steps, so PrepareArrival has to run before the first UnloadStep. Passengers
 * who get off are counted as present with their character type, and boarding takes that back.
 */
#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/progress/Visitors.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/Remark.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/trains/TrainServiceList.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/passengers/Queues.h"
#include "game/simulation/trains/Train.h"
#include "library/foundation/program/GameConfig.h"

namespace game {
namespace {

using vorel::IntPair;

constexpr int32_t AlightEmotes[] = {Remark::Arrived1, Remark::Arrived2, Remark::Arrived3};
constexpr int AlightEmotePercent = 10;
constexpr int MaxHesitationSteps = 4;

constexpr int LeastLoadPercent = 50;
constexpr int MostAlightPercent = 50;
constexpr int AlightPercentWithoutFacilities = 10;
constexpr int CelebrityPercent = 10;
constexpr int DeveloperAlightCount = 50;
constexpr int CrowdThatBoardsAtOnce = 100;  // from then on, not only the front of each queue

/// Points at a door, from where the car's picture has it. A train that runs down-right shows its far side.
struct CarDoorway {
    IntPair boarding, alighting;
    IntPair toPlatform;  // from the point of alighting
};

CarDoorway GetDoorway(TrainDirection direction) {
    return direction == TrainDirection::UpLeft ? CarDoorway{{0, 12}, {-4, 14}, {-15, 7}}
                                               : CarDoorway{{30, -3}, {30, -3}, {15, -7}};
}

// The share of the usual load that arrives in each band. Night gives 0, which PrepareArrival still
// raises to one passenger a car.
int TimeBandPercent(TimeBand band) {
    switch (band) {
        case TimeBand::Dawn:
            return 80;
        case TimeBand::Morning:
        case TimeBand::Afternoon:
            return 120;
        case TimeBand::Night:
            return 0;
        default:
            return 100;
    }
}

// Enough for comparing distances, so no root is taken.
int64_t SquaredDistance(IntPair a, IntPair b) {
    const int64_t dx = a.x - b.x, dy = a.y - b.y;
    return dx * dx + dy * dy;
}

}  // namespace

int Train::CountPassengers() const {
    return Sum(cars, &TrainCar::CountPassengers);
}

int Train::Capacity() const {
    return Sum(cars, &TrainCar::Capacity);
}

int Train::LoadPercent() const {
    const int capacity = Capacity();
    // A train without room counts as empty, which also avoids dividing by zero.
    return capacity > 0 ? CountPassengers() * 100 / capacity : 0;
}

const MapSpotDefinition* Train::FindLine() const {
    const StationZone* platform = map.zones.FindZoneByKey(zoneKey);
    return platform ? context.tables.lines.Find(platform->GetKind()) : nullptr;
}

// The line limits what a long train can bring: beyond its cap, more room adds no arrivals. Without
// a line the result is 0.
int Train::CappedCapacity() const {
    const MapSpotDefinition* line = FindLine();
    return line ? std::min(Capacity(), line->trainCapacityCap) : 0;
}

int Train::ArrivingPassengers() const {
    const MapSpotDefinition* line = FindLine();
    if (!line) return 0;
    const int facilities = static_cast<int>(map.GetFacilities().size());
    // With 12 facilities on a line that asks for 40, the share is 30 and is raised to 50. In the
    // morning that becomes 50 * 120 / 100 = 60, so a capped capacity of 200 brings 120 passengers.
    const int loadPercent =
        std::max(facilities * 100 / std::max(line->facilitiesForFull, 1), LeastLoadPercent);
    return CappedCapacity() * (loadPercent * TimeBandPercent(context.calendar.TimeBand()) / 100) / 100;
}

int Train::AlightPercent() const {
    const MapSpotDefinition* line = FindLine();
    // Without facilities there is no appeal to average, so a fixed small share gets off.
    if (!line || map.GetFacilities().empty()) return AlightPercentWithoutFacilities;
    // An average appeal of 30 on a line that asks for 100 gives 30 percent; one of 80 would give
    // 80 and is cut to 50.
    return std::min(AverageAppeal(map) * 100 / std::max(line->appealForFull, 1), MostAlightPercent);
}

int Train::AlightingTotal() const {
    return ArrivingPassengers() * AlightPercent() / 100;
}

void Train::PrepareArrival() {
    // Both shares are rounded down but are at least 1: 120 arriving and 36 alighting over 5 cars
    // make 24 and 7 a car. The train must have a car, since its count is the divisor.
    const int arrivingPerCar = std::max(ArrivingPassengers() / GetCarCount(), 1);
    const int alightingPerCar = std::max(AlightingTotal() / GetCarCount(), 1);
    for (TrainCar& car : cars) car.PrepareArrival(arrivingPerCar, alightingPerCar);
}

void TrainCar::PrepareArrival(int arriving, int alighting) {
    // Clears what the last stop left. A car without doors keeps these zeros and takes no part in
    // the exchange.
    toAlight = boarded = staying = 0;
    if (!HasDoors()) return;

    StatusMeterPanel& meter = train->context.meter;
    // While the meter has an active index, the whole capacity gets off and nobody is counted as
    // staying.
    if (meter.HasActiveIndex()) {
        toAlight = Capacity();
        return;
    }
    toAlight = alighting + 1;  // the last place is kept for a celebrity
    // With 24 arriving and 7 alighting, toAlight is 8 and 16 stay. The developer switch below
    // comes later and changes toAlight alone.
    staying = arriving - toAlight;
    if (vorel::GameConfig::DevelopmentMode && meter.GetDeveloperSwitches().unlimitedVisitors)
        toAlight = DeveloperAlightCount;
}

// Each door gets at most one try a call. The count is tested again at each door because AlightAt
// lowers it.
void TrainCar::UnloadStep() {
    for (const IntPair door : GetDoors())
        if (toAlight > 0) AlightAt(GetPoint() + door + GetDoorway(train->direction).alighting);
}

/// Who can't get off now stays, and is tried again.
void TrainCar::AlightAt(IntPair door) {
    const GameContext& context = train->context;
    const IntPair platformPoint = door + GetDoorway(train->direction).toPlatform;
    const MapCell* cell = train->map.CellAtScreenPointAnchored(
        train->floor, static_cast<float>(platformPoint.x), static_cast<float>(platformPoint.y));
    // A door beyond the end of the platform lets nobody out and leaves the count for the other
    // doors.
    if (!cell || cell->GetKindEx(Occupant::Excluded) != ObjectKind::Platform) return;

    const std::optional<Traveller> traveller = PickTraveller();
    if (!traveller) return;
    const std::vector<RatedMapObject*>& facilities = ReachableFacilities(*cell);
    // Ordinary travellers need an open facility within reach, while charter guests get off without
    // one.
    if (!traveller->cameWithCharter && std::ranges::none_of(facilities, &RatedMapObject::IsOpen)) return;
    // Outside the daytime only residents get off, and this holds for charter guests too.
    if (!context.calendar.IsDaytime() && !context.tables.characters[traveller->characterId].isResident)
        return;

    // Counted before the test for a full station: ordinary travellers then use up the count
    // without an agent being made, so unloading still comes to an end. Charter guests are let in
    // beyond the limit.
    --toAlight;
    const bool isStationFull = std::ssize(train->map.GetAgents()) >= Agent::MaxAgents;
    if (isStationFull && !traveller->cameWithCharter) return;
    Agent& passenger = LetOff(*traveller, door);
    SendIntoStation(passenger, platformPoint, Filter(facilities, &RatedMapObject::IsOpen));
}

std::optional<TrainCar::Traveller> TrainCar::PickTraveller() {
    const GameContext& context = train->context;
    Train::Service& service = train->service;
    const bool isDesignated = IsDesignated();
    // Reading the guest's type also resets it to -1, so this guest is picked once and comes before
    // all others.
    if (isDesignated && service.guestCharacterType != -1)
        return Traveller{std::exchange(service.guestCharacterType, -1), true};

    std::optional<int32_t> character;
    // The last place goes to a celebrity or to nobody. When the draw fails, toAlight stays at 1
    // and the next try draws again.
    if (toAlight == 1) {
        if (context.random.RandomPercentChance(CelebrityPercent))
            character = context.visitors.PickPresentVisitor();
    } else if (isDesignated && service.characterType != -1 && toAlight <= service.passengerCount + 1) {
        // The + 1 leaves out the celebrity's place: with a passengerCount of 3, the charter fills
        // the tries at which toAlight is 4, 3 and 2.
        return Traveller{service.characterType, true};
    } else if (const MapSpotDefinition* line = train->FindLine()) {
        character = context.visitors.PickVisitingCharacter(line->id);
    }
    return character ? std::optional(Traveller{*character}) : std::nullopt;
}

Agent& TrainCar::LetOff(const Traveller& traveller, IntPair door) const {
    const GameContext& context = train->context;
    const vorel::Ref<Agent> passenger =
        context.visitors.CreateVisitorAgent(train->map, traveller.characterId);
    passenger->SetPosition(door, vorel::GridDirection::Down);
    passenger->SetFloor(train->floor);
    passenger->SetZoneKey(train->zoneKey);
    if (traveller.cameWithCharter) {
        // Charter guests are marked and get their stamina and budget scaled by the same
        // percentage.
        passenger->SetFlag(AgentFlag::ServiceGuest);
        passenger->ScaleStamina(TrainServiceList::NeedsPercent);
        passenger->ScaleBudget(TrainServiceList::NeedsPercent);
    }
    if (passenger->IsGuestToWin()) {
        // The floor is shown before the view turns to the passenger who stands on it.
        context.shownFloors.ShowFloor(train->floor);
        context.presenter.FocusOnAgent(passenger);
    }

    CharacterDefinition& character = passenger->GetTypeDefinition();
    character.IncrementPresentCount();
    ++character.arrivalsThisYear;
    passenger->CountAsServed();
    return *passenger;
}

// Queues the first commands in order: off the train, perhaps an emote, then a random pause of up
// to 4 steps so that a group doesn't set off as one.
void TrainCar::SendIntoStation(Agent& passenger, IntPair platformPoint,
                               std::span<RatedMapObject* const> facilities) const {
    Random& random = train->context.random;
    passenger.PushCommand(AgentCommand::Step(platformPoint));
    if (random.RandomPercentChance(AlightEmotePercent))
        passenger.PushCommand(AgentCommand::Emote(PickRandom(random, AlightEmotes)));
    passenger.PushCommand(
        AgentCommand::Wait(random.RandomRange(0, MaxHesitationSteps), AgentCommand::Stance::Animated));

    // The list can be empty only for charter guests, because AlightAt turns others away when
    // nothing is open. They decide by mood instead of getting a target.
    if (const RatedMapObject* facility = PickRandomOrNull(random, facilities))
        passenger.SetTarget(*facility->GetAnchorCell());
    else
        passenger.PushCommand(AgentCommand::DecideWithMood(Mood::WantsMore));
}

void Train::CallWaitingPassengers() {
    // Those in state WaitingForTrain are called in any case. A crowd of 100, or the end of the
    // daytime, adds those who stand at their spot in the platform queue.
    const bool allBoard =
        context.simulation.CountCrowd() >= CrowdThatBoardsAtOnce || !context.calendar.IsDaytime();
    for (const vorel::Ref<Agent>& passenger : map.GetAgents()) {
        if (passenger->GetZoneKey() != zoneKey) continue;
        const bool isInQueue = passenger->GetState() == AgentState::Walking && passenger->IsAtQueueSpot() &&
                               passenger->GetReservationKind() == ReservationKind::Platform;
        if (passenger->GetState() == AgentState::WaitingForTrain || (isInQueue && allBoard))
            Board(*passenger);
    }
}

bool Train::Board(Agent& passenger) {
    // Boarding works only during the exchange, on the train's floor and from an existing cell.
    // False leaves the passenger unchanged.
    if (state != State::Exchanging || passenger.GetFloor() != floor || !passenger.FindCellUnder())
        return false;

    const IntPair from = passenger.GetPoint();
    TrainCar* nearestCar = nullptr;
    IntPair nearestDoor;
    for (TrainCar& car : cars) {
        for (const IntPair offset : car.GetDoors()) {
            const IntPair door = car.GetPoint() + offset + GetDoorway(direction).boarding;
            // Keeps the nearest door over all cars; at equal distance the one found first stays.
            if (nearestCar && SquaredDistance(door, from) >= SquaredDistance(nearestDoor, from)) continue;
            nearestCar = &car;
            nearestDoor = door;
        }
    }
    // No car has a door. This has to come before the changes below, so that the passenger keeps
    // the reservation.
    if (!nearestCar) return false;

    // The car counts the passenger now, before the walk to the door is done.
    nearestCar->AddBoarded(1);
    passenger.ReleaseReservation();
    passenger.ClearQueue();
    // Makes WalkSpeed use the crowd paces, so that boarding goes faster the fuller the station is.
    passenger.SetFlag(AgentFlag::CrowdPace);
    passenger.SetState(AgentState::Walking);
    passenger.PushCornerWalk(from, nearestDoor, AgentCommand::Corner::AlongXFirst);
    passenger.PushCommand(AgentCommand::End());
    // Balances the increment in LetOff: the passenger no longer counts as present, though the
    // agent still has to walk to the door.
    passenger.GetTypeDefinition().DecrementPresentCount();
    return true;
}

}  // namespace game
