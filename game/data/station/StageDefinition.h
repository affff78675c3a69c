#pragma once

#include <cstdint>
#include <vector>

#include "game/context/progress/Season.h"
#include "game/data/tables/DataRecord.h"
#include "game/data/tables/Vocabulary.h"
#include "library/foundation/text/Text.h"

namespace game {

enum class StageFlag : int32_t { HasSnow = 1, StartsUnlocked = 2, KeepsSnow = 4 };

/// A town with its station; also a save slot.
struct StageDefinition : FlaggedRecord<StageFlag> {
    void Parse(TokenReader& reader) override;
    void Reset() override;
    void WriteGameState(vorel::OutputStream& output) const override;
    void ReadGameState(vorel::InputStream& input) override;

    // Kept in the profile's summary of the stage
    void Unlock();
    bool IsUnlocked() const;

    bool HasSnowIn(Season season) const {
        return HasFlag(season == Season::Winter ? StageFlag::HasSnow : StageFlag::KeepsSnow);
    }

    vorel::Text name;
    vorel::Text defaultStationName;
    int32_t mainLayout = 0;
    std::vector<int32_t> siteSequences;    // one for each site of the layout
    std::vector<int32_t> growthSequences;  // the two expansions
    int32_t picture = 0;
    int32_t basementCount = 0;
    int32_t highestFloorNumber = 0;  // the ground floor is 0
    int32_t startPoints = 0;
    int32_t labelBase = 0;
    int32_t restartPrice = -1;  // tokens; -1: free
    int32_t areaPriceFirst = 0, areaPriceLast = 0;
    int32_t areaPriceSteps = 1;  // also the limit of platforms
    int32_t areaHastePrice = 0;  // tokens
    int32_t extensionPriceFirst = 0, extensionPriceLast = 0, extensionPriceSteps = 1;
    int32_t extensionHastePrice = 0;  // tokens
    int32_t floorPriceBase = 0, floorPriceStep = 0;
    int32_t minZoom = 100;
    int32_t rankScoreBase = 0;
    int32_t prizeCarType = 0;
    int32_t maxCars = 1;
    ByInterest<> baseInterests;
    std::vector<int32_t> comments;

    bool prizeGiven = false;  // for the first place, once a game
};

}  // namespace game
