#pragma once

#include <string_view>

#include "game/data/characters/CharacterDefinition.h"
#include "game/data/scripts/ScriptRows.h"
#include "tools/tables/Record.h"

namespace tables {

/// A project can tell the player only of some conditions.
enum class Conditions { All, OfProjects };

/// One row for each field of this name: `when level 4`.
game::ConditionList ReadConditions(const Record& record, std::string_view name,
                                   Conditions allowed = Conditions::All);

/// A command of a script or a notice: `give-goods sticky-bun`. The field's name is the command.
game::CommandRow ReadCommand(Values& values);
/// A passenger's gift for a level. Here the command is the first word, and the game adds the giver.
game::CommandRow ReadLevelReward(Values& values);

/// The next word names a character of this role.
const Record& NextCharacter(Values& values, game::Role role);
/// Null where the field is missing.
const Record* FindCharacter(const Record& record, std::string_view name, game::Role role);

}  // namespace tables
