/*
 * Sends trains out by timetable and owns them until their run ends. Each `Tick` checks the
 * formation slots, creates a train where one is due and the platform is free, then updates all
 * running trains and drops those that are done. One frame counter drives every slot, and a flag
 * for each slot remembers a departure that had to wait. The forecasts for a platform or a point on
 * the track use the same counter and flags, so they must follow the same rules as the dispatch.
 */
#include "game/simulation/trains/TrainFleet.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/StoredArrays.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/trains/TrainServiceList.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/Simulation.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {
namespace {

using Serializer = vorel::BinarySerializer;

constexpr int UniformIntervalPercent = 70;
constexpr int CellsPerCar = 3;

/// Trains keep to the left: the side of the track decides from where they come.
TrainDirection DirectionFor(const StationZone& platform) {
    return platform.GetSide() == vorel::GridDirection::Up ? TrainDirection::UpLeft
                                                          : TrainDirection::DownRight;
}

/// Where the first car stops: at the far end of the platform.
vorel::IntPair GetStopCell(const StationZone& platform) {
    const int column = platform.FindFirstTrackColumn();
    // The two directions stop at opposite ends. Running up, a first column of 20 with 9 track
    // cells gives 20 - 9 + 3 = 14.
    if (DirectionFor(platform) == TrainDirection::DownRight) return {column, platform.GetAnchorY() + 1};
    return {column - platform.CountTrackCells() + CellsPerCar, platform.GetAnchorY() - platform.GetHeight()};
}

}  // namespace

// Leaves the formations alone. With the counter at 0, which every interval divides, each usable
// slot is due at the next `Tick`.
void TrainFleet::Reset() {
    frameCount = 0;
    trains.clear();
    dueFlags = {};
}

void TrainFleet::Tick() {
    // Comes before the updates, so a new train makes its first step in the tick that sends it.
    for (int slot = 0; slot < FormationTable::MaxFormations; ++slot) Dispatch(slot);
    for (auto train = trains.begin(); train != trains.end();)
        train = (*train)->Update() ? train + 1 : trains.erase(train);
    frameCount = (frameCount + 1) % INT32_MAX;
}

// More cars mean a longer wait. A line with 600 steps and three cars of 100 give 900, or 630 if
// the formation counts as uniform and long. Without a line only the cars count.
int TrainFleet::DispatchInterval(const TrainFormation& formation, const MapSpotDefinition* line) {
    int steps = line ? line->dispatchSteps : 0;
    for (int i = 0; i < formation.GetCarCount(); ++i) steps += formation.GetCarDefinition(i).intervalSteps;
    return formation.IsUniformLong() ? steps * UniformIntervalPercent / 100 : steps;
}

void TrainFleet::Dispatch(int slot) {
    const TrainFormation* formation = context.formations.GetSlots()[slot].get();
    if (!formation || formation->GetCarCount() == 0) return;
    const Zones& zones = context.FirstMap().zones;
    const StationZone* platform = zones.FindZoneByKey(formation->GetKey());
    const MapSpotDefinition* line = platform ? context.tables.lines.Find(platform->GetKind()) : nullptr;
    if (!line) return;

    // The flag outlasts this frame, so a train that finds its platform occupied goes as soon as it
    // is free. Several missed turns still make one train. The lower limit of 1 keeps the remainder
    // from dividing by 0.
    if (frameCount % std::max(DispatchInterval(*formation, line), 1) == 0) dueFlags[slot] = true;
    if (!dueFlags[slot] || IsPlatformOccupied(platform->GetKey())) return;

    // Cleared before the last checks: out of service hours, or without a track end to enter from,
    // the departure is dropped and not put off.
    dueFlags[slot] = false;
    const MapCell* entry = zones.FindTrackRowEnd(*platform);
    if (entry && IsInService(*line)) SendTrain(*formation, *platform, *entry);
}

bool TrainFleet::IsPlatformOccupied(int zoneKey) const {
    return std::ranges::any_of(trains, [=](const std::unique_ptr<Train>& train) {
        // A departing train no longer counts, so the next may come in behind it.
        return train->GetZoneKey() == zoneKey && train->OccupiesPlatform();
    });
}

/// After hours, trains go on as long as somebody has yet to get home.
bool TrainFleet::IsInService(const MapSpotDefinition& line) const {
    const int hour = context.calendar.CurrentHour();
    // The end hour is excluded: from 6 to 22, the last trains go out during hour 21.
    return (hour >= line.serviceStartHour && hour < line.serviceEndHour) ||
           context.simulation.CountCrowd() > 0;
}

void TrainFleet::SendTrain(const TrainFormation& formation, const StationZone& platform,
                           const MapCell& entry) {
    // Returns with the cars in place, which `Start` needs for the top speed.
    Train& train = CreateTrain(formation);
    train.Start(entry.GetScreenPoint(), DirectionFor(platform), GetStopCell(platform));
    context.services.AssignToTrain(train);
}

// The reference stays good while the list grows, because the list holds pointers. The train takes
// over the car types as they are now, so a later change to the formation's cars does not reach it.
Train& TrainFleet::CreateTrain(const TrainFormation& formation) {
    Train& train = *trains.emplace_back(
        std::make_unique<Train>(context.FirstMap(), formation.GetFloor(), formation.GetKey()));
    for (const CarTypeDefinition* car : formation.GetCarDefinitions()) train.AddCar(*car);
    return train;
}

// The peak is that of a single train, not of all together, and it never falls here.
void TrainFleet::UpdatePeakLoad() {
    int32_t& peak = context.game[GameInt::PeakTrainLoad];
    for (const std::unique_ptr<Train>& train : trains) peak = std::max(peak, train->CountPassengers());
}

// Null unless a train is in the middle of its exchange at this platform; open doors alone are not
// enough.
Train* TrainFleet::FindBoardingTrain(int zoneKey) const {
    for (const std::unique_ptr<Train>& train : trains)
        if (train->GetZoneKey() == zoneKey && train->GetState() == Train::State::Exchanging)
            return train.get();
    return nullptr;
}

bool TrainFleet::IsTrainNear(const MapCell& track, int steps) const {
    const Zones& zones = context.FirstMap().zones;
    // The track leads to its platform by way of the row; track without a platform has no trains to
    // wait for.
    const TrackRow* row = zones.FindTrackRow(track.GetFloor(), track.GetY());
    const StationZone* platform = row ? zones.FindStationZoneForRow(*row) : nullptr;
    if (!platform) return false;

    const int across = track.GetScreenPoint().x;
    const auto isNear = [&](const std::unique_ptr<Train>& train) {
        return train->GetZoneKey() == platform->GetKey() && train->IsNear(across);
    };
    // Either a running train is near, or one not yet sent will pass the point on its way in.
    // Points beyond the stop are left to the first test, since a train gets there only after its
    // stop.
    return std::ranges::any_of(trains, isNear) ||
           (Train::PassesComingIn(DirectionFor(*platform), GetStopCell(*platform), across) &&
            IsTrainDue(*platform, steps));
}

/// As far as the timetable tells.
bool TrainFleet::IsTrainDue(const StationZone& platform, int steps) const {
    const MapSpotDefinition* line = context.tables.lines.Find(platform.GetKind());
    // A train from coming in to closing its doors rules out a new one. One ready to depart does
    // not, as it is about to free the platform.
    const auto staysLonger = [&](const std::unique_ptr<Train>& train) {
        return train->GetZoneKey() == platform.GetKey() && train->OccupiesPlatform() &&
               train->GetState() != Train::State::ReadyToDepart;
    };
    if (!line || std::ranges::any_of(trains, staysLonger)) return false;

    for (int slot = 0; slot < FormationTable::MaxFormations; ++slot) {
        const TrainFormation* formation = context.formations.GetSlots()[slot].get();
        if (!formation || formation->GetCarCount() == 0 || formation->GetKey() != platform.GetKey()) continue;
        const int interval = std::max(DispatchInterval(*formation, line), 1);
        // With an interval of 900 at frame 2000, 200 have passed and 700 are left. The outer
        // remainder turns a full 900 into 0 when the frame is an exact multiple. A waiting flag
        // means no steps are left.
        const int stepsLeft = dueFlags[slot] ? 0 : (interval - frameCount % interval) % interval;
        // The first filled slot with this key decides. The comparison is strict, so 0 steps never
        // finds a train due.
        return stepsLeft < steps && IsInService(*line);
    }
    return false;
}

// Needs a platform with a line, a formation and at least one car with doors. The doors are those
// of the middle frame, wherever the car runs.
bool TrainFleet::IsPlatformServed(int zoneKey) const {
    const StationZone* platform = context.FirstMap().zones.FindZoneByKey(zoneKey);
    const vorel::Ref<TrainFormation> formation = context.formations.FindByKey(zoneKey);
    if (!platform || !platform->HasLine() || !formation) return false;
    return std::ranges::any_of(formation->GetCarTypeIds(), [this](int32_t car) {
        return !context.tables.cars[car].GetDoors(TrainCar::Middle).empty();
    });
}

// `Read` depends on this order: counter, flags, formations, trains.
void TrainFleet::Write(vorel::OutputStream& output) const {
    Serializer::WriteInt32(output, frameCount);
    WriteCount(output, dueFlags.size());
    for (const bool isDue : dueFlags) Serializer::WriteValue(output, isDue);
    context.formations.Write(output);
    WriteCount(output, trains.size());
    for (const std::unique_ptr<Train>& train : trains) train->Write(output);
}

void TrainFleet::Read(vorel::InputStream& input) {
    // Must come first: a save with fewer flags than slots leaves the rest unset, and the old
    // trains have to go.
    Reset();
    frameCount = Serializer::ReadInt32(input);
    const int32_t flagCount = ReadInRange(input, 0, FormationTable::MaxFormations, "number of trains");
    for (int32_t slot = 0; slot < flagCount; ++slot) dueFlags[slot] = Serializer::ReadBoolean(input);
    context.formations.Read(input);
    for (const vorel::Ref<TrainFormation>& formation : context.formations.GetSlots())
        if (formation && formation->IsUsed())
            CheckRange(formation->GetFloor(), 0, context.FirstMap().GetFloorCount() - 1, "floor of a train");
    for (int32_t left = ReadCount(input); left > 0; --left)
        trains.emplace_back(std::make_unique<Train>(context.FirstMap()))->Read(input);
}

}  // namespace game
