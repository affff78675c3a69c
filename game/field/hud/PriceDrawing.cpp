#include "game/field/hud/PriceDrawing.h"

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/values/DigitText.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"

namespace game {
namespace {

constexpr int CoinRoom = 16;

}  // namespace

int32_t GetPriceFont(int64_t price, PriceGround ground, Currency currency) {
    const bool isLight = ground == PriceGround::Light;
    if (GameContext::Instance().wallet.CanAfford(price, currency))
        return isLight ? DigitFont::Dark : DigitFont::Normal;
    return isLight ? DigitFont::DarkTooDear : DigitFont::TooDear;
}

void DrawCoins(vorel::Graphics2D& g, int64_t coins, int32_t font, int x, int y) {
    DrawInterfacePicture(g, x, y, InterfacePicture::Coin);
    DrawGroupedNumber(g, coins, font, x + CoinRoom, y + 1);
}

void DrawCoinsCentred(vorel::Graphics2D& g, int64_t coins, int32_t font, int centreX, int y) {
    const int width = CoinRoom + MeasureNumberTextWidth(DigitText::Grouped(coins).View(), font);
    DrawCoins(g, coins, font, centreX - width / 2, y);
}

}  // namespace game
