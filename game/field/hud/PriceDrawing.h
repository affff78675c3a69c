#pragma once

#include <cstdint>

namespace vorel {
class Graphics2D;
}

namespace game {

/// The `DigitFont` of a price in coins: red when the player hasn't that many.
int32_t GetPriceFont(int64_t coins);

/// A coin and the amount behind it. `y` is the coin's top.
void DrawCoins(vorel::Graphics2D& g, int64_t coins, int32_t font, int x, int y);
void DrawCoinsCentred(vorel::Graphics2D& g, int64_t coins, int32_t font, int centreX, int y);

}  // namespace game
