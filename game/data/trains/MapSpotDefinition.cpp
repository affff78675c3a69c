/*
 * Holds the data of one railway line: its columns from the tables, its saved progress, and the
 * fares worked out from its platform. Parse must run before Reset, since Reset asks the flags it
 * read. The fares aren't part of the saved state; UpdateFare derives them again from the map.
 */
#include "game/data/trains/MapSpotDefinition.h"

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Numbers.h"
#include "game/data/tables/TokenReader.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/trains/FormationTable.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;
using vorel::IntCurveMath;

namespace {

constexpr int DaysToFullGain = 60;
constexpr int LeastFareSpread = 100;  // pennies from the low fare to the top one
constexpr int FareStep = 10;

// Adds the platform's own service value, the bonus of facilities anywhere on the map that raise
// all fares, and that of the formation with the platform's key. The last counts in hundreds: a
// bonus of 3 adds 300 pennies.
int SumFareBonus(GridMap& map, const StationZone& platform) {
    int pennies = platform.SumServiceValue();
    for (const RatedMapObject* facility : map.GetFacilities()) {
        if (facility->GetDefinition().HasFlag(ObjectFlag::RaisesAllFares))
            pennies += facility->ComputeFareBonus();
    }
    if (const auto formation = map.context.formations.FindByKey(platform.GetKey()))
        pennies += MapSpotDefinition::ToHundredths(formation->SumFareBonus());
    return pennies;
}

}  // namespace

void MapSpotDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    name = reader.NextString();
    reader.Skip().Skip();
    dispatchSteps = reader.NextInt();
    serviceStartHour = reader.NextInt();
    serviceEndHour = reader.NextInt();
    stars = reader.NextInt();
    trainCapacityCap = reader.NextInt();
    baseFare = reader.NextInt();
    maxFare = reader.NextInt();
    facilitiesForFull = reader.NextInt();
    appealForFull = reader.NextInt();
    reader.ReadList(passengerMix);
    reader.ExpectCount(InterestCount - 1);  // all but `None`
    for (int interest = 1; interest < InterestCount; ++interest)
        interestGains[static_cast<Interest>(interest)] = reader.NextInt();
    reputationNeeded = reader.NextIntArray();
    flags = reader.NextInt();
    reader.Skip();

    // Kept ready here, so GetPassengerMix can hand out a reference for a misfit too. Halves are
    // rounded down: a weight of 5 becomes 2, and 1 becomes 0.
    misfitMix = passengerMix;
    for (auto& group : misfitMix)
        for (int32_t& weight : group) weight /= 2;
}

void MapSpotDefinition::Reset() {
    unlocked = isNew = false;
    trainsAssigned = daysOnPlatform = daysInService = 0;
    // Such a line is marked new, yet isn't counted in LinesUnlocked.
    if (HasFlag(LineFlag::StartsUnlocked)) SetUnlocked(true);
}

void MapSpotDefinition::WriteGameState(vorel::OutputStream& output) const {
    BinarySerializer::WriteInt32(output, unlocked);
    BinarySerializer::WriteValue(output, isNew);
    for (const int32_t value : {trainsAssigned, daysOnPlatform, daysInService})
        BinarySerializer::WriteInt32(output, value);
}

void MapSpotDefinition::ReadGameState(vorel::InputStream& input) {
    // Set directly: SetUnlocked would mark the line as new and count it in LinesUnlocked once
    // more.
    unlocked = BinarySerializer::ReadInt32(input) == 1;
    isNew = BinarySerializer::ReadBoolean(input);
    trainsAssigned = BinarySerializer::ReadInt32(input);
    daysOnPlatform = BinarySerializer::ReadInt32(input);
    daysInService = BinarySerializer::ReadInt32(input);
}

void MapSpotDefinition::SetUnlocked(bool value) {
    if (value && !unlocked) {
        isNew = true;
        if (!HasFlag(LineFlag::StartsUnlocked)) ++context->game[GameInt::LinesUnlocked];
    }
    unlocked = value;
}

void MapSpotDefinition::AddDays(int days) {
    daysOnPlatform += days;
    daysInService += days;
}

int MapSpotDefinition::GetInterestGain(Interest interest) const {
    // Goes by daysInService, which ResetDaysOnPlatform leaves alone, so clearing the days on the
    // platform costs no gain.
    return IntCurveMath::EaseValue(0, interestGains[interest], DaysToFullGain, daysInService, 0);
}

std::optional<FareRise> MapSpotDefinition::UpdateFare(GridMap& map) {
    const int before = topFare;
    const int least = baseFare + LeastFareSpread;
    lowFare = baseFare;
    topFare = least;

    const StationZone* platform = map.zones.FindZoneByKind(id);
    if (!platform) return std::nullopt;

    // Rounded down to a step of 10, then kept between the least top fare and maxFare. With a base
    // fare of 150 and a bonus of 37, 250 + 37 gives 280 if maxFare allows it; coming from 250, the
    // rise is 30.
    topFare = Clamp((least + SumFareBonus(map, *platform)) / FareStep * FareStep, least, maxFare);
    if (topFare <= before) return std::nullopt;
    return FareRise{platform->GetKey(), topFare - before};
}

}  // namespace game
