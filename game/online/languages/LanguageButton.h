#pragma once

#include <cstdint>
#include <functional>

#include "library/foundation/maths/Vectors.h"

namespace vorel {
class Graphics2D;
struct InputEvent;
}  // namespace vorel

// The way to the language screen. Where the game has but one language, there is no button.

namespace game {

using LanguageListener = std::function<void()>;  // called after a change; stored, so it captures weakly

/// In the corner of the view that the anchor names, or in the middle of an edge.
void DrawLanguageButton(vorel::Graphics2D& g, int32_t anchor);
void DrawLanguageButtonAt(vorel::Graphics2D& g, vorel::IntPair middle);
/// False: the event was the button's.
bool HandleLanguageButton(const vorel::InputEvent& event, const LanguageListener& onChanged);
void OpenLanguageScreen(const LanguageListener& onChanged);

}  // namespace game
