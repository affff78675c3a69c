#pragma once

#include <set>
#include <string>

namespace game {

/// What a click on a widget of the last frame reaches although nothing of it is seen there.
std::set<std::string> FindMisledClicks();

}  // namespace game
