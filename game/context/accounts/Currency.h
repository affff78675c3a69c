#pragma once

#include <cstdint>

namespace game {

/// What the player pays with. The tables hold these numbers.
enum class Currency : int32_t { Goodwill = 0, Money = 1, Tokens = 2 };

inline constexpr int CurrencyCount = 3;

}  // namespace game
