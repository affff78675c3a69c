#pragma once

namespace game {

class Scripts;

/// The story's last day is under way: what will finish it is waiting.
bool IsStoryEnding(const Scripts& scripts);

}  // namespace game
