#include "game/data/projects/ProjectSlot.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/Numbers.h"
#include "game/context/values/Random.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

namespace {

constexpr int DelayProgress = 50;
constexpr int NoDelay = -1;

int64_t GetWorkSeconds(const ProjectDefinition& project) {
    return int64_t{project.workHours} * SecondsPerHour;
}

int GetNeedOf(const CharacterDefinition& staff) {
    return std::max(
        ProjectSlot::ComputeExperienceNeed(staff.level, staff.GetBonusDefinition().experienceRate), 1);
}

}  // namespace

void ProjectSlot::StartProject(int projectIndex) {
    const ProjectDefinition* definition = context->tables.projects.Find(projectIndex);
    if (!definition) return;

    project = projectIndex;
    delayed = false;
    const int speedPercent = std::max(context->projects.GetSpeedPercent(definition->category), 1);
    remaining = std::max(Saturate(GetWorkSeconds(*definition) * 100 / speedPercent), 1);

    const int chance =
        std::max(100 - context->projects.GetDelayReduction(), 0) * definition->delayChance / 100;
    midwayMark = context->random.RandomPercentChance(chance) ? DelayProgress : NoDelay;
    bonusResult = context->random.RandomPercentChance(definition->bonusChance);
}

ProjectDefinition* ProjectSlot::GetProject() const {
    return context->tables.projects.Find(project);
}

int ProjectSlot::GetProgressPercent() const {
    const ProjectDefinition* definition = GetProject();
    return definition ? 100 - PercentOfLongs(remaining, GetWorkSeconds(*definition)) : 100;
}

int64_t ProjectSlot::GetDelaySeconds() const {
    return int64_t{context->tables.projects[project].delayHours} * SecondsPerHour;
}

void ProjectSlot::Delay() {
    remaining = Saturate(remaining + GetDelaySeconds());
    midwayMark = NoDelay;
    delayed = true;
}

int ProjectSlot::CancelDelay() {
    // A second is left, since only work that runs can finish
    if (IsWorking()) remaining = std::max(Saturate(remaining - GetDelaySeconds()), 1);
    delayed = false;
    return Saturate(GetDelaySeconds());
}

void ProjectSlot::Finish() {
    remaining = -1;
    delayed = false;
}

CharacterDefinition& ProjectSlot::GetCharacter() const {
    return context->tables.characters[character];
}

int ProjectSlot::GetCharacterLevel() const {
    return GetCharacter().level;
}

const CharacterBonusDefinition& ProjectSlot::GetBonusDefinition() const {
    return GetCharacter().GetBonusDefinition();
}

int ProjectSlot::GetTopLevel() const {
    return GetBonusDefinition().topLevel;
}

int ProjectSlot::GetBonusValue() const {
    return GetBonusDefinition().GetValueAtLevel(GetCharacterLevel());
}

int ProjectSlot::GetDailyCost() const {
    return GetCharacter().GetWageAtLevel(GetCharacterLevel(), GetTopLevel());
}

int ProjectSlot::GetExperienceNeed() const {
    return GetNeedOf(GetCharacter());
}

int ProjectSlot::GetExperiencePercent() const {
    return GetCharacterExperiencePercent(GetCharacter());
}

int ProjectSlot::GetCharacterExperiencePercent(const CharacterDefinition& staff) {
    return Saturate(int64_t{staff.experience} * 100 / GetNeedOf(staff));
}

bool ProjectSlot::AddExperience(int points) {
    CharacterDefinition& staff = GetCharacter();
    const int before = staff.level;
    for (int i = 0; i < points && !IsAtMaxLevel(); ++i) {
        if (++staff.experience >= GetExperienceNeed()) GainLevel();
    }
    return staff.level > before;
}

void ProjectSlot::GainLevel() {
    CharacterDefinition& staff = GetCharacter();
    staff.experience -= GetExperienceNeed();
    ++staff.level;
    if (IsAtMaxLevel()) staff.experience = GetExperienceNeed();
    context->projects.ReapplyCharacterBonuses();

    // Unlike the other bonuses, this one stays when its bringer leaves
    const CharacterBonusDefinition& bonus = GetBonusDefinition();
    if (bonus.bonusType != BonusType::CarLevel) return;
    for (CarTypeDefinition& car : context->tables.cars) {
        if (ToIndex(car.carKind) == bonus.GetTarget(0)) ++car.level;
    }
}

void ProjectSlot::Write(vorel::OutputStream& output) const {
    for (const int32_t value : {character, project, remaining, midwayMark})
        BinarySerializer::WriteInt32(output, value);
    BinarySerializer::WriteValue(output, bonusResult);
    BinarySerializer::WriteValue(output, delayed);
}

void ProjectSlot::Read(vorel::InputStream& input) {
    const MasterDataTables& tables = context->tables;
    character = ReadInRange(input, 0, tables.characters.GetSize() - 1, "a hired character");
    project = ReadInRange(input, -1, tables.projects.GetSize() - 1, "the project of a slot");
    remaining = BinarySerializer::ReadInt32(input);
    midwayMark = BinarySerializer::ReadInt32(input);
    bonusResult = BinarySerializer::ReadBoolean(input);
    delayed = BinarySerializer::ReadBoolean(input);
    if (project == -1) Finish();
}

}  // namespace game
