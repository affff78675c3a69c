#include "game/data/scripts/StoryEnd.h"

#include <algorithm>

#include "game/context/values/CollectionUtil.h"
#include "game/data/scripts/Scripts.h"

namespace game {

bool IsStoryEnding(const Scripts& scripts) {
    return std::ranges::any_of(scripts.GetRequests(), [](const EventScriptRequest& request) {
        return Contains(request.commands, Command::FinishStory, &CommandRow::code);
    });
}

}  // namespace game
