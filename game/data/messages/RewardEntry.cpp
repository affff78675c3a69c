#include "game/data/messages/RewardEntry.h"

#include "game/context/GameContext.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

const RewardDefinition& RewardEntry::GetDefinition() const {
    return GameContext::Instance().tables.notices[rewardIndex];
}

CharacterDefinition& RewardEntry::GetCharacterDefinition() const {
    return GameContext::Instance().tables.characters[characterIndex];
}

ProjectDefinition* RewardEntry::GetProjectDefinition() const {
    return GameContext::Instance().tables.projects.Find(projectIndex);
}

bool RewardEntry::NamesExistingRecords() const {
    const MasterDataTables& tables = GameContext::Instance().tables;
    return tables.notices.Find(rewardIndex) && tables.characters.Find(characterIndex) &&
           (projectIndex == -1 || GetProjectDefinition());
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
