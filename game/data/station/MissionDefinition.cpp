#include "game/data/station/MissionDefinition.h"

#include "game/context/GameContext.h"
#include "game/context/progress/Levels.h"
#include "game/data/tables/TokenReader.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

namespace {

constexpr int HardestLevel = 50;

}  // namespace

void MissionDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    dayOfMonth = reader.NextInt();
    missionType = reader.NextEnum<MissionType>();
    subject = reader.NextInt();
    target = reader.NextRange();
    rewardCurrency = reader.NextEnum<Currency>();
    reward = reader.NextRange();
}

void MissionDefinition::WriteProfileState(vorel::OutputStream& output) const {
    BinarySerializer::WriteValue(output, missionState);
}

void MissionDefinition::ReadProfileState(vorel::InputStream& input) {
    missionState = BinarySerializer::ReadValue<MissionState>(input);
}

int MissionDefinition::EaseByPlayerLevel(LevelRange range) const {
    return range.At(context->levels.GetLevel(), HardestLevel);
}

}  // namespace game
