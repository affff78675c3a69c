#include "game/data/projects/ProjectDefinition.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/saving/StoredArrays.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/tables/TokenReader.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;
using vorel::Text;

namespace {

constexpr int DelayHoursPerToken = 4;

}  // namespace

Text GetProjectCategoryName(ProjectCategory category) {
    static const EnumArray<ProjectCategory, Text, ProjectCategoryCount> Names{
        u"Car", u"Facility", u"Campaign"};
    return Names[category];
}

void ProjectDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    name = reader.NextString();
    category = reader.NextEnum<ProjectCategory>();
    subject = reader.NextInt();
    amount = reader.NextInt();
    description = reader.NextString();
    reader.Skip().Skip();
    startCostCurrency = reader.NextEnum<Currency>();
    startCost = reader.NextInt();
    workHours = reader.NextInt();
    conditions = ToScriptRows<Condition>(reader.NextIntArray2());
    reader.Skip();
    unlockCost = reader.NextInt();
    delayNotice = reader.NextInt();
    bonusNotice = reader.NextInt();
    normalNotice = reader.NextInt();
    bonusChance = reader.NextInt();
    delayChance = reader.NextInt();
    delayHours = reader.NextInt();
    reader.ReadList(campaignEffects);
    reader.Skip();
    extraTexts = reader.NextStringArray();
    flags = reader.NextInt();
    reader.Skip();
}

void ProjectDefinition::WriteGameState(vorel::OutputStream& output) const {
    BinarySerializer::WriteValue(output, state);
    BinarySerializer::WriteValue(output, isNew);
}

void ProjectDefinition::ReadGameState(vorel::InputStream& input) {
    state = static_cast<ProjectState>(
        ReadInRange(input, 0, ToIndex(ProjectState::Done), "the state of a project"));
    isNew = BinarySerializer::ReadBoolean(input);
}

void ProjectDefinition::SetState(ProjectState newState) {
    if (state == ProjectState::Locked && newState == ProjectState::Available) isNew = true;
    state = newState;
}

int ProjectDefinition::GetDelayCancelPrice() const {
    return std::max(delayHours / DelayHoursPerToken, 1);
}

Text ProjectDefinition::GetLinkedName() const {
    const MasterDataTables& tables = context->tables;
    if (category == ProjectCategory::Car) return tables.cars[subject].name;
    if (category == ProjectCategory::Object) return tables.objects[subject].name;
    return extraTexts.empty() ? Text(u"") : extraTexts.front();
}

}  // namespace game
