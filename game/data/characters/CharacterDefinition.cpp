/*
 * Keeps the progress of each passenger kind and staff member, and works out their current figures
 * from it. Experience comes in through `AddExperience`, which calls `LevelUp`; that may close a
 * gate, and then levels stand still until `OpenLevelGate`. Budget, stamina and the like are not
 * stored but computed on each call from the level, the percentages set by staff and the season.
 * Progress is saved in two places: the level of staff goes with the profile, that of everyone else
 * with the game.
 */
#include "game/data/characters/CharacterDefinition.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Notices.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/Numbers.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/tables/TokenReader.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;
using vorel::IntCurveMath;

namespace {

/// How much better a passenger does in their own season.
namespace SeasonPercent {
// Percentages applied on top of those from staff, so 100 would mean no effect.
constexpr int Walk = 110, Budget = 120, Stamina = 120, Satisfaction = 150, Fare = 120;
}

constexpr int FirstGateLevel = 5;
constexpr int LevelsBetweenGates = 10;
constexpr int GoalBend = -75;  // the goal rises slowly at first
// Together with the extra one in `MaxPresentFor` this caps most groups at 50 and celebrities at
// 49.
constexpr int MostLevelsPresent = 49;
constexpr int32_t SpareValues[] = {5, 0};  // saves have room for them, and nothing reads them

}  // namespace

void CharacterDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    name = reader.NextString();
    passengerGroup = reader.NextEnum<PassengerGroup>();
    gender = reader.NextEnum<Gender>();
    role = reader.NextEnum<Role>();
    interest = reader.NextEnum<Interest>();
    season = reader.NextEnum<Season>();
    reader.Skip();
    bonusIndex = reader.NextInt();
    recommendedStaff = reader.NextInt();
    levelRewards = reader.NextInt();
    reader.ReadList(dialogs);
    motto = reader.NextString();
    image = reader.NextInt();
    icon = reader.NextInt();
    experienceRate = reader.NextInt();
    satisfactionGoal = reader.NextRange();
    stamina = reader.NextRange();
    wealth = reader.NextLongRange();
    budget = reader.NextLongRange();
    wage = reader.NextRange();
    hirePrice = reader.NextInt();
    // The result is dropped, but the read is still needed to bring the reader to the next column.
    reader.NextIntArray();  // unused
    firstHour = reader.NextInt();
    lastHour = reader.NextInt();
    reader.NextIntArray2();  // unused
    reader.NextIntArray();   // unused
    flags = reader.NextInt();
    arrivalThresholds = reader.NextIntArray();
    reader.Skip();
}

void CharacterDefinition::Reset() {
    // Set directly, so that the `SetState` below starts from a stranger and marks those known from
    // the start as new.
    state = CharacterState::Unknown;
    level = 1;
    experience = 0;
    hasRecommended = false;
    showsWelcome = true;
    isResident = HasFlag(CharacterFlag::StartsResident);
    levelGateClosed = false;
    ClearStaffBonuses();
    if (HasFlag(CharacterFlag::StartsKnown)) SetState(CharacterState::Known);
    if (HasFlag(CharacterFlag::StartsRecommending)) Recommend();
}

void CharacterDefinition::WriteGameState(vorel::OutputStream& output) const {
    BinarySerializer::WriteValue(output, state);
    BinarySerializer::WriteValue(output, isNew);
    // The opposite condition stands in `WriteProfileState`, so each level is stored in exactly one
    // of the two saves.
    WriteLevel(output, role != Role::Staff);
    for (const int32_t spare : SpareValues) BinarySerializer::WriteInt32(output, spare);
    BinarySerializer::WriteValue(output, showsWelcome);
    BinarySerializer::WriteValue(output, isResident);
    for (const int32_t value : {wealthBonus, arrivalsThisYear, faresThisYear})
        BinarySerializer::WriteInt32(output, value);
    BinarySerializer::WriteValue(output, levelGateClosed);
}

void CharacterDefinition::ReadGameState(vorel::InputStream& input) {
    // The upper bound is the last enumerator; a state added after `Arriving` has to raise it, or
    // saves that hold it will not pass the check.
    state = static_cast<CharacterState>(
        ReadInRange(input, 0, ToIndex(CharacterState::Arriving), "the state of a character"));
    isNew = BinarySerializer::ReadBoolean(input);
    ReadLevel(input);
    // Passes over the two 32-bit spares that the writer puts here. From here on, as before, order
    // and width must match `WriteGameState`.
    input.Skip(sizeof(SpareValues));
    showsWelcome = BinarySerializer::ReadBoolean(input);
    isResident = BinarySerializer::ReadBoolean(input);
    wealthBonus = BinarySerializer::ReadInt32(input);
    arrivalsThisYear = BinarySerializer::ReadInt32(input);
    faresThisYear = BinarySerializer::ReadInt32(input);
    levelGateClosed = BinarySerializer::ReadBoolean(input);
}

void CharacterDefinition::WriteProfileState(vorel::OutputStream& output) const {
    WriteLevel(output, role == Role::Staff);
    BinarySerializer::WriteValue(output, hasRecommended);
}

void CharacterDefinition::ReadProfileState(vorel::InputStream& input) {
    ReadLevel(input);
    hasRecommended = BinarySerializer::ReadBoolean(input);
}

void CharacterDefinition::WriteLevel(vorel::OutputStream& output, bool keptHere) const {
    // The flag is written even when nothing follows, because `ReadLevel` needs it to know whether
    // two numbers come next.
    BinarySerializer::WriteValue(output, keptHere);
    if (!keptHere) return;
    BinarySerializer::WriteInt32(output, level);
    BinarySerializer::WriteInt32(output, experience);
}

void CharacterDefinition::ReadLevel(vorel::InputStream& input) {
    // Leaves level and experience as they are, since the other save holds them.
    if (BinarySerializer::ReadByte(input) == 0) return;
    // Keeps a stored number within the levels that exist: 0 becomes 1, and 120 becomes 99.
    level = Clamp(BinarySerializer::ReadInt32(input), 1, MaxLevel);
    experience = std::max(BinarySerializer::ReadInt32(input), 0);
}

void CharacterDefinition::SetState(CharacterState newState) {
    const bool wasStranger = state == CharacterState::Unknown || state == CharacterState::Arriving;
    // Someone who goes from `Working` back to `Known` is no stranger, so they are neither marked
    // new nor counted again.
    if (wasStranger && newState == CharacterState::Known) {
        isNew = true;
        // Those known from the start were never met in play, so they do not add to the count.
        if (!HasFlag(CharacterFlag::StartsKnown)) ++context->game[GameInt::PassengersMet];
    }
    state = newState;
}

void CharacterDefinition::Recommend() {
    hasRecommended = true;
    if (!HasFlag(CharacterFlag::StartsRecommending)) ++context->profile[ProfileInt::StaffRecommended];
    if (recommendedStaff != -1) context->tables.characters[recommendedStaff].isNew = true;
}

int CharacterDefinition::GetExperiencePercent() const {
    // At level 11 with a rate of 250 the next level needs 3 + 250 * 10 / 100 = 28, so 7 points
    // show as 25. The lower bound of 1 keeps the divisor above zero.
    return experience * 100 / std::max(GetExperienceForNextLevel(), 1);
}

bool CharacterDefinition::AddExperience(int points) {
    if (levelGateClosed) {
        // Behind a closed gate experience fills up to what the next level needs and waits there.
        experience = Clamp(experience + points, 0, GetExperienceForNextLevel());
        return false;
    }
    const int before = level;
    // Goes point by point because the need can change with each level. At a rate of 100, 8 points
    // from level 1 pay 3 and then 4, which leaves level 3 with 1 point.
    for (int i = 0; i < points && !IsMaxLevel(); ++i) {
        if (++experience >= GetExperienceForNextLevel()) LevelUp({});
    }
    return level > before;
}

bool CharacterDefinition::LevelUp(LevelUpOptions options) {
    if (levelGateClosed) return false;

    // Has to come before the level rises, since the cost is that of the level being left.
    if (options.consume) experience = std::max(experience - GetExperienceForNextLevel(), 0);
    level = std::min(level + 1, MaxLevel);
    // Closes on arriving at 5, 10, 20 and so on up to 90; the last level, 99, has no gate.
    levelGateClosed = level == FirstGateLevel || level % LevelsBetweenGates == 0;
    if (options.notify) context->notices.AddLevelUpNotice(id);
    // A full bar at the last level, so `GetExperiencePercent` gives 100 there.
    if (IsMaxLevel()) experience = GetExperienceForNextLevel();
    return IsMaxLevel();
}

void CharacterDefinition::OpenLevelGate() {
    // Must come first, because `LevelUp` refuses while the gate is closed. Experience that filled
    // up while waiting then buys the next level at once, without a notice.
    levelGateClosed = false;
    if (experience >= GetExperienceForNextLevel()) LevelUp({.notify = false});
    context->scripts.RunEventScript(ScriptId::LevelGateOpened);
}

int CharacterDefinition::NextGateLevel() const {
    if (level < FirstGateLevel) return FirstGateLevel;
    // Gives the next ten strictly above the level: 5 gives 10, and 10 gives 20. From 90 on the
    // result would be 100, so it is held at 99.
    return std::min((level / LevelsBetweenGates + 1) * LevelsBetweenGates, MaxLevel);
}

int CharacterDefinition::InSeason(int percent, int seasonPercent) const {
    // The two percentages multiply: 110 from staff and 120 from the season make 132.
    return context->calendar.IsSeason(season) ? percent * seasonPercent / 100 : percent;
}

int CharacterDefinition::GetBudget() const {
    return budget.At(level, MaxLevel) * InSeason(budgetPercent, SeasonPercent::Budget) / 100;
}

int CharacterDefinition::GetStamina() const {
    return stamina.At(level, MaxLevel) * InSeason(staminaPercent, SeasonPercent::Stamina) / 100;
}

int CharacterDefinition::GetSatisfactionGoal() const {
    // Counting from 0 puts level 1 at the start of the curve and level 99 at its end, with level
    // 50 halfway, at 49 of 98.
    return IntCurveMath::EaseValue(
        satisfactionGoal.first, satisfactionGoal.last, MaxLevel - 1, level - 1, GoalBend);
}

int CharacterDefinition::GetWealth() const {
    return wealth.At(level, MaxLevel) + wealthBonus;
}

int CharacterDefinition::GetWalkPercent() const {
    return InSeason(walkPercent, SeasonPercent::Walk);
}

int CharacterDefinition::GetSatisfactionPercent() const {
    return InSeason(satisfactionPercent, SeasonPercent::Satisfaction);
}

int CharacterDefinition::GetFarePercent() const {
    return InSeason(farePercent, SeasonPercent::Fare);
}

void CharacterDefinition::ClearStaffBonuses() {
    // 100 leaves the base figures unchanged, so staff effects have to be applied again after this.
    walkPercent = satisfactionPercent = farePercent = staminaPercent = budgetPercent = 100;
}

int CharacterDefinition::MaxPresentFor(int level, PassengerGroup group) {
    // Level 1 allows 2 of a group but only 1 celebrity.
    return std::min(level, MostLevelsPresent) + (group == PassengerGroup::Celebrities ? 0 : 1);
}

int CharacterDefinition::IncrementPresentCount() {
    // Stops at the limit for the current level, and the counterpart below stops at 0, so the count
    // stays in range even if calls do not pair up.
    presentCount = std::min(presentCount + 1, GetMaxPresentCount());
    return presentCount;
}

int CharacterDefinition::DecrementPresentCount() {
    presentCount = std::max(presentCount - 1, 0);
    return presentCount;
}

const CharacterBonusDefinition& CharacterDefinition::GetBonusDefinition() const {
    if (bonusIndex == -1) return CharacterBonusDefinition::GetDefault();
    return context->tables.staffBonuses[bonusIndex];
}

}  // namespace game
