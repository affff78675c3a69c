#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "game/data/tables/DataRecord.h"
#include "game/data/tables/Vocabulary.h"
#include "library/foundation/text/Text.h"

namespace game {

class GridMap;

enum class LineFlag : int32_t { StartsUnlocked = 1, Underground = 2 };

struct FareRise {
    int32_t zoneKey = 0;
    int32_t pennies = 0;
};

/// A railway line, which serves one platform.
struct MapSpotDefinition : FlaggedRecord<LineFlag> {
    void Parse(TokenReader& reader) override;
    void Reset() override;
    void WriteGameState(vorel::OutputStream& output) const override;
    void ReadGameState(vorel::InputStream& input) override;

    bool IsUnlocked() const { return unlocked; }
    void SetUnlocked(bool value);

    void AddDays(int days);
    void ResetDaysOnPlatform() { daysOnPlatform = 0; }
    int GetDaysOnPlatform() const { return daysOnPlatform; }
    int GetDaysInService() const { return daysInService; }
    /// What its days in service have added to the town.
    int GetInterestGain(Interest interest) const;
    const PassengerMix& GetPassengerMix(Fit fit) const { return fit == Fit::Fits ? passengerMix : misfitMix; }

    // A passenger pays between these two, in pennies
    int GetLowFare() const { return lowFare; }
    int GetTopFare() const { return topFare; }
    /// Works them out from the train and the facilities of its platform.
    std::optional<FareRise> UpdateFare(GridMap& map);
    static constexpr int ToHundredths(int value) { return value * 100; }

    vorel::Text name;
    int32_t dispatchSteps = 2;                          // between trains, before the cars add theirs
    int32_t serviceStartHour = 0, serviceEndHour = 24;  // the end is exclusive
    int32_t stars = 0;
    int32_t trainCapacityCap = 1;
    int32_t baseFare = 0, maxFare = 0;
    int32_t facilitiesForFull = 1;  // that fill its trains
    int32_t appealForFull = 1;      // the share that alights is the mean appeal over this
    PassengerMix passengerMix;
    ByInterest<> interestGains;
    std::vector<int32_t> reputationNeeded;  // by stage; 0: not on that stage

    int32_t trainsAssigned = 0;

private:
    PassengerMix misfitMix;
    bool unlocked = false;
    int32_t daysOnPlatform = 0, daysInService = 0;
    int32_t lowFare = 0, topFare = 0;
};

}  // namespace game
