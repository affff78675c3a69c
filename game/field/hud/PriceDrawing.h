#pragma once

#include <cstdint>

#include "game/context/accounts/Currency.h"

namespace vorel {
class Graphics2D;
}

namespace game {

/// What a price is written on.
enum class PriceGround { Dark, Light };
/// The `DigitFont` of a price: red when the player hasn't that much.
int32_t GetPriceFont(int64_t price, PriceGround ground, Currency currency = Currency::Money);

/// A coin and the amount behind it. `y` is the coin's top.
void DrawCoins(vorel::Graphics2D& g, int64_t coins, int32_t font, int x, int y);
void DrawCoinsCentred(vorel::Graphics2D& g, int64_t coins, int32_t font, int centreX, int y);

}  // namespace game
