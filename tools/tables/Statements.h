#pragma once

#include <string_view>

#include "tools/tables/Row.h"

namespace tables {

/// A project can tell the player only of some conditions.
enum class Conditions { All, OfProjects };

/// One row for each field of this name: `when level 4`.
Grid ReadConditions(const Record& record, std::string_view name, Conditions allowed = Conditions::All);

/// The codes of commands that the converters look for.
namespace Command {
constexpr int GiveGoods = 15, GiveTokens = 16, GiveGoodwill = 17, GivePoints = 19, Say = 23, ShowLetter = 25,
              MoveIn = 37, Recommend = 38, RunScript = 59, GiveMoney = 62, Wait = 64;
}

/// A command of a script or a notice: `give-goods sticky-bun`. The field's name is the command.
Ints ReadCommand(Values& values);
/// A passenger's gift for a level. Here the command is the first word, and the game adds the giver.
Ints ReadLevelReward(Values& values);

/// The next word names a character of this role.
const Record& NextCharacter(Values& values, int role);
/// Null where the field is missing.
const Record* FindCharacter(const Record& record, std::string_view name, int role);

}  // namespace tables
