/*
 * Holds the commands that run when a passenger reaches a reward level, and names them for display.
 * The lists in a record line up by index with `RewardLevels`, so a level is first turned into an
 * index and then into commands.
 */
#include "game/data/characters/CommandChoiceTable.h"

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/tables/TokenReader.h"

namespace game {

using vorel::Text;

void CommandChoiceTable::Parse(TokenReader& reader) {
    id = reader.NextInt();
    choices = Map(reader.NextIntArray3(), ToScriptRows<Command>);
    reader.Skip();
}

void CommandChoiceTable::RunChoice(GameContext& context, int level, int position, int character) {
    if (position == -1) return;
    const std::vector<CommandList>& choices = context.tables.levelRewards[position].choices;
    // Level 10 gives index 2; a level without a reward gives no valid index, and nothing runs.
    const int choice = FindIndex(RewardLevels, [&](int rewardLevel) { return rewardLevel == level; });
    if (IsValidIndex(choices, choice))
        context.scripts.RunCommandList(AppendArgument(choices[choice], character));
}

// Takes the list by value, so the argument goes onto a copy and the table stays unchanged for the
// next run.
CommandList CommandChoiceTable::AppendArgument(CommandList commands, int argument) {
    for (CommandRow& command : commands) command.operands.push_back(argument);
    return commands;
}

Text CommandChoiceTable::GetLabel(int choice) const {
    // The extra 0 also requires a first command, which `front` below depends on; that one alone
    // decides the label.
    if (!IsValidIndex(choices, choice, 0)) return u"";
    switch (choices[choice].front().code) {
        case Command::GiveGoods:
            return u"Brings a gift";
        case Command::GiveTokens:
            return u"Gives tokens";
        case Command::GivePoints:
            return u"Gives points";
        case Command::MoveIn:
            return u"Moves to town";
        case Command::Recommend:
            return u"Recommends staff";
        default:
            return u"";
    }
}

}  // namespace game
