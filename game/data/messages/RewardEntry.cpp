#include "game/data/messages/RewardEntry.h"

#include "game/context/GameContext.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

const RewardDefinition& RewardEntry::GetDefinition(const GameContext& context) const {
    return context.tables.notices[rewardIndex];
}

CharacterDefinition& RewardEntry::GetCharacterDefinition(const GameContext& context) const {
    return context.tables.characters[characterIndex];
}

ProjectDefinition* RewardEntry::GetProjectDefinition(const GameContext& context) const {
    return context.tables.projects.Find(projectIndex);
}

bool RewardEntry::NamesExistingRecords(const GameContext& context) const {
    const MasterDataTables& tables = context.tables;
    return tables.notices.Find(rewardIndex) && tables.characters.Find(characterIndex) &&
           (projectIndex == -1 || GetProjectDefinition(context));
}

void RewardEntry::Write(vorel::OutputStream& output) const {
    for (const int32_t value : {year, month, rewardIndex, characterIndex, projectIndex})
        BinarySerializer::WriteInt32(output, value);
    BinarySerializer::WriteString(output, text);
    BinarySerializer::WriteValue(output, seen);
    BinarySerializer::WriteValue(output, granted);
}

void RewardEntry::Read(vorel::InputStream& input) {
    for (int32_t* value : {&year, &month, &rewardIndex, &characterIndex, &projectIndex})
        *value = BinarySerializer::ReadInt32(input);
    text = BinarySerializer::ReadString(input);
    seen = BinarySerializer::ReadBoolean(input);
    granted = BinarySerializer::ReadBoolean(input);
}

}  // namespace game
