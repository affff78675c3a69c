#pragma once

#include <cstdint>

namespace game {

/// The animations of `characters`, which all people share.
namespace Pose {
enum : int32_t {
    Stand = 0,  // + the facing
    Walk = 4,   // + the facing
    Reach = 8,  // + the facing
    Face = 14,
    Cheer = 16,    // + the facing
    Sit = 32,      // + the facing
    Consume = 36,  // + the facing
    Admire = 40,   // + the facing
    Attend = 46,
};

inline constexpr int32_t All[] = {Stand, Walk, Reach, Face, Cheer, Sit, Consume, Admire, Attend};
}  // namespace Pose

}  // namespace game
