#pragma once

#include <cstdint>
#include <vector>

#include "game/context/progress/Season.h"
#include "game/data/tables/DataRecord.h"
#include "game/data/tables/Vocabulary.h"
#include "library/foundation/text/Text.h"

namespace game {

struct CharacterBonusDefinition;

enum class Role : int32_t { None, Passenger, Staff };
enum class CharacterState : int32_t { Unknown, Known, Working, Arriving };
enum class CharacterDialog : int32_t { Arrived, Hired, Dismissed, Recommends };
enum class CharacterFlag : int32_t {
    StartsKnown = 1,
    StartsRecommending = 2,
    StartsResident = 4,
    Attendant = 16,
};

/// A kind of passenger, a member of staff, or somebody who only speaks.
struct CharacterDefinition : FlaggedRecord<CharacterFlag> {
    static constexpr int MaxLevel = 99;

    struct LevelUpOptions {
        bool consume = true;  // it costs the experience needed
        bool notify = true;   // a card tells of it
    };

    void Parse(TokenReader& reader) override;
    void Reset() override;
    void WriteGameState(vorel::OutputStream& output) const override;
    void ReadGameState(vorel::InputStream& input) override;
    void WriteProfileState(vorel::OutputStream& output) const override;
    void ReadProfileState(vorel::InputStream& input) override;

    void SetState(CharacterState newState);
    /// Makes its `recommendedStaff` hireable.
    void Recommend();
    bool HasRecommended() const { return hasRecommended; }

    // Level. At level 5 and at every tenth a gate closes, which goodwill opens.

    static int ExperienceForLevel(int level, int rate) { return 3 + rate * (level - 1) / 100; }
    int GetExperienceForNextLevel() const { return ExperienceForLevel(level, experienceRate); }
    int GetExperiencePercent() const;
    bool AddExperience(int points);        // true: the level rose
    bool LevelUp(LevelUpOptions options);  // true: it has reached the last level
    bool IsMaxLevel() const { return level >= MaxLevel; }
    bool IsLevelGateClosed() const { return levelGateClosed; }
    void OpenLevelGate();
    int NextGateLevel() const;
    static int LevelGatePrice(int level) { return (level - 4) * (level - 4) + 24; }

    // As a passenger: by level, staff and season

    bool IsKnownPassenger() const { return role == Role::Passenger && state == CharacterState::Known; }
    int GetBudget() const;  // pennies for one visit
    int GetStamina() const;
    int GetSatisfactionGoal() const;
    int GetWealth() const;  // coins
    void AddWealthBonus(int coins) { wealthBonus += coins; }
    int GetWalkPercent() const;
    int GetSatisfactionPercent() const;
    int GetFarePercent() const;
    void ClearStaffBonuses();

    static int MaxPresentFor(int level, PassengerGroup group);
    int GetMaxPresentCount() const { return MaxPresentFor(level, passengerGroup); }
    int IncrementPresentCount();  // both answer the new count
    int DecrementPresentCount();

    // As a member of staff

    int GetWageAtLevel(int atLevel, int topLevel) const { return wage.At(atLevel, topLevel); }
    int GetWageMin() const { return wage.first; }
    /// One that does nothing for those who have none.
    const CharacterBonusDefinition& GetBonusDefinition() const;

    // Columns

    vorel::Text name;
    PassengerGroup passengerGroup = PassengerGroup::Students;
    Gender gender = Gender::Men;
    Role role = Role::None;
    Interest interest = Interest::None;
    Season season = Season::Spring;  // in which it does better
    int32_t bonusIndex = -1;
    int32_t recommendedStaff = -1;
    int32_t levelRewards = -1;
    EnumArray<CharacterDialog, int32_t, 4> dialogs;
    vorel::Text motto;
    int32_t image = 0;  // in the pack `characters`
    int32_t icon = -1;  // -1: its figure is drawn
    int32_t experienceRate = 0;
    LevelRange satisfactionGoal, stamina, wealth, budget;
    LevelRange wage;  // coins a day
    int32_t hirePrice = 0;
    int32_t firstHour = 0, lastHour = 23;    // of its visits, both inclusive
    std::vector<int32_t> arrivalThresholds;  // by stage: the weight in the station's mix that brings it

    // State

    CharacterState state = CharacterState::Unknown;
    int32_t level = 1;
    int32_t experience = 0;
    bool showsWelcome = true;
    bool isResident = false;
    int32_t arrivalsThisYear = 0;
    int32_t faresThisYear = 0;
    int32_t presentCount = 0;  // on the map

    // What staff makes of it

    int32_t walkPercent = 100, satisfactionPercent = 100, farePercent = 100;
    int32_t staminaPercent = 100, budgetPercent = 100;

private:
    int InSeason(int percent, int seasonPercent) const;
    void WriteLevel(vorel::OutputStream& output, bool keptHere) const;
    void ReadLevel(vorel::InputStream& input);

    bool hasRecommended = false;
    bool levelGateClosed = false;
    int32_t wealthBonus = 0;
};

}  // namespace game
