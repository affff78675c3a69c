#pragma once

#include <optional>
#include <vector>

#include "library/foundation/maths/Rect.h"

namespace game {

/// How far most signs may rise above their place.
constexpr int SignReach = 30;

/// Where the signs over people and facilities lie in one frame, so that none covers another. Who asks first
/// keeps the place.
class SignPlaces {
public:
    void Clear() { taken.clear(); }

    /// By how much the sign must rise to be free, `reach` at most. Nothing: there is no room, so it has to
    /// wait.
    std::optional<int> Take(vorel::IntRect box, int reach = 0);

private:
    std::vector<vorel::IntRect> taken;
};

}  // namespace game
