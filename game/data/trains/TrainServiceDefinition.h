#pragma once

#include <cstdint>

#include "game/context/accounts/Currency.h"
#include "game/data/tables/DataRecord.h"
#include "game/data/tables/Vocabulary.h"
#include "library/foundation/text/Text.h"

namespace game {

enum class CharterFlag : int32_t { StartsUnlocked = 1 };

/// A charter train that the player can book for its month.
struct TrainServiceDefinition : FlaggedRecord<CharterFlag> {
    void Parse(TokenReader& reader) override;
    void Reset() override;
    void WriteGameState(vorel::OutputStream& output) const override;
    void ReadGameState(vorel::InputStream& input) override;

    bool IsUnlocked() const { return unlocked; }
    void SetUnlocked(bool value);

    vorel::Text name;
    int32_t month = 0;  // from 0
    Currency currency = Currency::Money;
    LevelRange price;  // this and the other ranges go by the station's level
    PassengerGroup passengerGroup = PassengerGroup::Students;
    Gender gender = Gender::Men;
    LevelRange riders;
    Interest interest = Interest::None;  // what draws the guest
    LevelRange interestNeeded;
    int32_t guest = -1;
    vorel::Text description;

    int32_t completionCount = 0;

private:
    bool unlocked = false;
};

}  // namespace game
