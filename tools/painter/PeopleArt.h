#pragma once

#include <vector>

#include "tools/painter/Studio.h"

namespace painter {

/// The cells of a character's image. The upper row looks down to the right, the lower one up to the right.
constexpr Box PersonCell{0, 0, 30, 41};
enum class Column { Stand, LeftStride, RightStride, Reach, Sit, Cheer, Count };

/// The entries of the pack `characters`. To all but `Face` and `Attend` the facing is added.
enum class Pose {
    Stand = 0,
    Walk = 4,
    Reach = 8,
    Face = 14,
    Cheer = 16,
    Sit = 32,
    Consume = 36,
    Admire = 40,
    Attend = 46
};

/// Each has one image.
Commission CommissionCharacter(const ModelOrder& order);
Commission CommissionHost(const ModelOrder& order);

/// What people hold, in the order of the image of `props`; that begins with the shadow that all share.
std::vector<Commission> CommissionProps();
Image ComposeProps(const std::vector<Artwork>& props);

/// The animations of the pack `characters`, by their numbers.
std::vector<Flipbook> MakePoses();

}  // namespace painter
