#pragma once

#include <vector>

#include "tools/painter/Studio.h"

namespace painter {

/// The cells of a character's image. The upper row looks down to the right, the lower one up to the right.
constexpr Box PersonCell{0, 0, 30, 41};
enum class Column { Stand, LeftStride, RightStride, Reach, Sit, Cheer, Count };

/// Each has one image.
Commission CommissionCharacter(const ModelOrder& order);
Commission CommissionHost(const ModelOrder& order);

/// What people hold, in the order of the image of `props`; that begins with the shadow that all share.
std::vector<Commission> CommissionProps();
Image ComposeProps(const std::vector<Artwork>& props);

/// The animations of the pack `characters`, which the game calls `Pose`.
std::vector<Flipbook> MakePoses();

}  // namespace painter
