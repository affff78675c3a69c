#include "game/data/station/StageDefinition.h"

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/data/tables/TokenReader.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

void StageDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    name = reader.NextString();
    defaultStationName = reader.NextString();
    mainLayout = reader.NextInt();
    siteSequences = reader.NextIntArray();
    growthSequences = reader.NextIntArray();
    picture = reader.NextInt();
    basementCount = reader.NextInt();
    highestFloorNumber = reader.NextInt();
    startPoints = reader.NextInt();
    labelBase = reader.NextInt();
    restartPrice = reader.NextInt();
    areaPriceFirst = reader.NextInt();
    areaPriceLast = reader.NextInt();
    areaPriceSteps = reader.NextInt();
    areaHastePrice = reader.NextInt();
    extensionPriceFirst = reader.NextInt();
    extensionPriceLast = reader.NextInt();
    extensionPriceSteps = reader.NextInt();
    extensionHastePrice = reader.NextInt();
    floorPriceBase = reader.NextInt();
    floorPriceStep = reader.NextInt();
    minZoom = reader.NextInt();
    rankScoreBase = reader.NextInt();
    prizeCarType = reader.NextInt();
    maxCars = reader.NextInt();
    reader.ReadList(baseInterests);
    comments = reader.NextIntArray();
    flags = reader.NextInt();
}

void StageDefinition::Reset() {
    prizeGiven = false;
    if (HasFlag(StageFlag::StartsUnlocked)) Unlock();
}

void StageDefinition::WriteGameState(vorel::OutputStream& output) const {
    BinarySerializer::WriteValue(output, prizeGiven);
}

void StageDefinition::ReadGameState(vorel::InputStream& input) {
    prizeGiven = BinarySerializer::ReadBoolean(input);
}

void StageDefinition::Unlock() {
    if (IsUnlocked()) return;
    context->profile.GetStage(id)[StageInt::Unlocked] = 1;
    isNew = true;
    if (!HasFlag(StageFlag::StartsUnlocked)) ++context->game[GameInt::StagesUnlocked];
}

bool StageDefinition::IsUnlocked() const {
    return context->profile.GetStage(id)[StageInt::Unlocked] == 1;
}

}  // namespace game
