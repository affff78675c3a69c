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
}  // namespace Pose

}  // namespace game
