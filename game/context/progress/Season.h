#pragma once

#include <cstdint>

namespace game {

/// Spring is March to May. Tables and saves hold these numbers.
enum class Season : int32_t { Spring, Summer, Autumn, Winter };

inline constexpr int SeasonCount = 4;

}  // namespace game
