#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "game/data/scripts/ScriptRows.h"
#include "game/data/tables/DataRecord.h"
#include "library/foundation/text/Text.h"

namespace game {

/// What a passenger gives on reaching certain levels.
struct CommandChoiceTable : DataRecord {
    static constexpr std::array<int32_t, 12> RewardLevels{3, 5, 10, 20, 30, 40, 50, 60, 70, 80, 90, 99};

    void Parse(TokenReader& reader) override;

    /// Runs what the record at this position (-1: none) has for the level, as a gift of the character.
    static void RunChoice(GameContext& context, int level, int position, int character);
    static CommandList AppendArgument(CommandList commands, int argument);
    /// What the choice gives, in a word or two; empty when it gives nothing.
    vorel::Text GetLabel(int choice) const;

    std::vector<CommandList> choices;  // one for each of `RewardLevels`
};

}  // namespace game
