#pragma once

#include <cstdint>
#include <vector>

#include "game/data/tables/DataRecord.h"
#include "game/data/tables/Vocabulary.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"

namespace game {

enum class CarKind : int32_t { Local, Express, Metro, HighSpeed, Sleeper, Panorama, Heritage, Novelty };
enum class CarFlag : int32_t { Placeholder = 1, StartsUnlocked = 2, Locomotive = 4 };

vorel::Text GetCarKindName(CarKind kind);

/// A kind of railway car.
struct CarTypeDefinition : FlaggedRecord<CarFlag> {
    void Parse(TokenReader& reader) override;
    void Reset() override;
    void AfterProfileRead() override;
    void WriteGameState(vorel::OutputStream& output) const override;
    void ReadGameState(vorel::InputStream& input) override;
    void WriteProfileState(vorel::OutputStream& output) const override;
    void ReadProfileState(vorel::InputStream& input) override;

    bool IsUnlocked() const { return unlocked; }
    void SetUnlocked(bool value);
    int GetOwned() const { return ownedCount; }  // in the depot
    int AddOwned(int count);                     // both answer the new count
    int RemoveOwned(int count) { return AddOwned(-count); }
    int GetCost() const;

    // A misfit is half as fast and holds half as many
    int GetSpeed(Fit fit) const;
    int GetCapacity(Fit fit) const;
    int GetFareBonus() const { return fareBonus.At(level, maxLevel); }  // hundreds of pennies
    const PassengerMix& GetPassengerMix(Fit fit) const { return fit == Fit::Fits ? passengerMix : misfitMix; }
    /// Frames 0 and 2 are the ends of a train, 1 its middle. Without doors it carries nobody.
    const std::vector<vorel::IntPair>& GetDoors(int frame) const;
    void ClearStaffBonuses() { speedPercent = capacityPercent = 100; }

    // Columns

    CarKind carKind = CarKind::Local;
    vorel::Text name;
    int32_t bodyAnimation = 0, bodyImage = 0;
    int32_t litImage = -1;      // its windows at night; -1: none
    int32_t intervalSteps = 0;  // added to the time between trains
    LevelRange speed, capacity;
    int32_t initialLevel = 1, maxLevel = 1;
    LevelRange fareBonus;
    PassengerMix passengerMix;
    int32_t price = 0;  // coins, before discounts
    int32_t initialOwned = 0;
    int32_t singleCarFrame = 0;                            // its frame when alone; 0: as usual
    std::vector<std::vector<vorel::IntPair>> doorLayouts;  // by frame
    int32_t iconColumn = 0, iconRow = 0;

    // State

    int32_t level = 1;
    int32_t speedPercent = 100, capacityPercent = 100;  // by staff

private:
    PassengerMix misfitMix;
    int32_t ownedCount = 0;
    bool unlocked = false;
};

}  // namespace game
