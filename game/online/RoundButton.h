#pragma once

#include <cstdint>

#include "library/foundation/maths/Vectors.h"

namespace vorel {
class Graphics2D;
struct InputEvent;
}  // namespace vorel

// The small buttons that lead to online screens. Each is known by a widget's value of no group.

namespace game {

/// A `vorel::CommonPattern`, in units of the view. False: it takes no touches now.
bool DrawRoundButton(vorel::Graphics2D& g, int32_t pattern, vorel::IntPair middle, int32_t value);
bool IsOnRoundButton(const vorel::InputEvent& event, int32_t value);

}  // namespace game
