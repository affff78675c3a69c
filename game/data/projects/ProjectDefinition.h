#pragma once

#include <cstdint>
#include <vector>

#include "game/context/accounts/Currency.h"
#include "game/data/scripts/ScriptRows.h"
#include "game/data/tables/DataRecord.h"
#include "game/data/tables/EnumArray.h"
#include "library/foundation/text/Text.h"

namespace game {

enum class ProjectCategory : int32_t { Car, Object, Campaign };
inline constexpr int ProjectCategoryCount = 3;
enum class ProjectState : int32_t { Locked, Available, InProgress, Done };
enum class ProjectFlag : int32_t { Hidden = 1 };

enum class CampaignEffect : int32_t {
    Wealth = 0,        // of each known passenger
    NewPassenger = 2,  // a character, or -1
    Reputation = 3,
    Points = 6,
};

vorel::Text GetProjectCategoryName(ProjectCategory category);

/// Work for a member of staff.
struct ProjectDefinition : FlaggedRecord<ProjectFlag> {
    void Parse(TokenReader& reader) override;
    void Reset() override { state = ProjectState::Locked; }
    void WriteGameState(vorel::OutputStream& output) const override;
    void ReadGameState(vorel::InputStream& input) override;

    void SetState(ProjectState newState);
    int GetDelayCancelPrice() const;  // tokens
    /// The name of what it makes.
    vorel::Text GetLinkedName() const;

    vorel::Text name;
    ProjectCategory category = ProjectCategory::Car;
    int32_t subject = 0;  // the car or object it makes; of a campaign the character pictured
    int32_t amount = 0;
    vorel::Text description;
    Currency startCostCurrency = Currency::Goodwill;
    int32_t startCost = 0;
    int32_t workHours = 1;
    ConditionList conditions;  // none: open from the start
    int32_t unlockCost = 0;    // tokens to skip them
    int32_t delayNotice = 0, bonusNotice = 0, normalNotice = 0;
    int32_t bonusChance = 0, delayChance = 0;  // percent
    int32_t delayHours = 1;
    EnumArray<CampaignEffect, int32_t, 7> campaignEffects;
    std::vector<vorel::Text> extraTexts;  // the first names a campaign's result

    ProjectState state = ProjectState::Locked;
    int32_t orderNumber = 0;  // from 1, among the listed ones of its category
};

}  // namespace game
