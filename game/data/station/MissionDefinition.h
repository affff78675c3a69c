#pragma once

#include <cstdint>

#include "game/context/accounts/Currency.h"
#include "game/data/tables/DataRecord.h"
#include "game/data/tables/Vocabulary.h"

namespace game {

enum class MissionType : int32_t { ServePassengers, UseObject, EarnMoney, EarnGoodwill };
enum class MissionState : int32_t { Open, Started, Done };

/// A task for one day of the real month.
struct MissionDefinition : DataRecord {
    void Parse(TokenReader& reader) override;
    void Reset() override { missionState = MissionState::Open; }
    void WriteProfileState(vorel::OutputStream& output) const override;
    void ReadProfileState(vorel::InputStream& input) override;

    int GetTarget() const { return EaseByPlayerLevel(target); }
    int GetReward() const { return EaseByPlayerLevel(reward); }
    int EaseByPlayerLevel(LevelRange range) const;

    int32_t dayOfMonth = 1;
    MissionType missionType = MissionType::ServePassengers;
    int32_t subject = -1;  // passengers: group x 2 + gender, or -1 for all; else the object, or -1
    LevelRange target;
    Currency rewardCurrency = Currency::Goodwill;
    LevelRange reward;

    MissionState missionState = MissionState::Open;
};

}  // namespace game
