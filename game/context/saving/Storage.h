#pragma once

namespace game {

/// Makes the saves and the shipped packs reachable by their numbers. Once, before any is read.
void OpenStorage();

}  // namespace game
