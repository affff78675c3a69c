#pragma once

#include <cstdint>

namespace vorel {

/// Which point of a text or picture lies at the given place: one flag across, one flag down. Without a flag
/// it is the left or the upper edge; of several the first in this order counts: centre, far edge.
namespace Anchor {
constexpr int32_t Left = 1, HCenter = 2, Right = 4, HorizontalMask = 7;
constexpr int32_t Top = 16, VCenter = 32, Bottom = 64, VerticalMask = 0x70;
constexpr int32_t LeftTop = Left | Top, Center = HCenter | VCenter;
}  // namespace Anchor

}  // namespace vorel
