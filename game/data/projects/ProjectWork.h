#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/values/Ref.h"

// What the player does with staff, projects and their notices. Those that answer a bool take their price in
// tokens themselves, or tell the player that there are too few. For the others the price has been paid.

namespace game {

class GameContext;
class ProjectSlot;
struct CharacterDefinition;
struct ProjectDefinition;
struct RewardEntry;

// Staff

/// The staff who were recommended and aren't at work. They are known from then on.
std::vector<CharacterDefinition*> ListHireableStaff(GameContext& context);
/// In place of whoever has the slot. Nothing comes of it while either of them is at work.
void HireStaff(GameContext& context, int position, CharacterDefinition& staff);
/// With their farewell. Nothing comes of it while they work on a project.
void DismissStaff(GameContext& context, int position);
/// Ends the welcome of all who are new in a slot. False: nobody was.
bool ClearWelcomes(GameContext& context);
bool BuyProjectSlot(GameContext& context);

// Projects

inline constexpr int32_t HasteTokens = 5;
/// Whether a project is finished at once, for that many tokens more.
enum class Haste { No, Yes };

/// False: so many messages wait to be shown that the project's own might find no room.
bool CanBeginProject(GameContext& context);
/// Nothing comes of it unless the project is available, and the slot's member idle.
void BeginProject(GameContext& context, int position, const ProjectDefinition& project, Haste haste);
bool HurryProject(GameContext& context, ProjectSlot& slot);
/// Makes it available whatever its conditions.
bool BuyProjectUnlock(GameContext& context, ProjectDefinition& project);

// Notices

/// Hands over the result of a project, or a gift. Other notices only tell something, and stay.
void AcceptNotice(GameContext& context, const vorel::Ref<RewardEntry>& entry);
enum class CaughtUp { Yes, TooFewTokens, NotLate };
/// Undoes the delay that the notice tells of, for tokens. Unless these are too few, the notice goes.
CaughtUp CancelProjectDelay(GameContext& context, const RewardEntry& entry);

}  // namespace game
