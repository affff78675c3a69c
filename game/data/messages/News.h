#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace game {

class GameContext;

inline constexpr int32_t NewsNotice = 22;

/// What the player may want to know, and needn't stop for: it passes over the map, line after line, and can
/// be read again among the notices.
void TellInPassing(GameContext& context, int speaker, const vorel::Text& text);

}  // namespace game
