#include "game/context/saving/Records.h"
#include "game/windows/goods/GoodsListWindow.h"
#include "game/windows/goods/GoodsShopWindow.h"
#include "game/windows/goods/QuantityWindow.h"
#include "tests/gallery/Gallery.h"
#include "tests/game/People.h"
#include "tests/game/RichStation.h"

namespace game {
namespace {

using Keys = std::vector<SDL_Keycode>;

void Show(PlayedGame& game, const vorel::Ref<GameWindow>& window, const Keys& keys) {
    game.Open(window);
    for (const SDL_Keycode key : keys) {
        game.Tap(key);
        game.Frame(6);
    }
}

auto ShowList(Keys keys) {
    return [=](PlayedGame& game) { Show(game, CreateGoodsList(GoodsListMode::Use), keys); };
}

void ShowListForShelf(PlayedGame& game) {
    game.Open(CreateGoodsListForShelf(GetShop(game.GetContext(), Shop::Let)));
}

auto ShowShop(Season season, Keys keys = {}) {
    return [=](PlayedGame& game) {
        game.GetContext().game[GameInt::Season] = ToIndex(season);
        Show(game, vorel::MakeRef<GoodsShopWindow>(), keys);
    };
}

void ShowQuantityToUse(PlayedGame& game) {
    game.Open(CreateGoodsUseWindow(StockGoods(game.GetContext(), GoodsUse::DrawCar, 12)));
}

const Exhibits goodsExhibits = {
    {"goods-list", ShowList({SDLK_LEFT, SDLK_LEFT})},
    {"goods-list-end", ShowList({SDLK_UP, SDLK_UP, SDLK_UP})},
    {"goods-list-for-shelf", ShowListForShelf},
    {"goods-use", ShowQuantityToUse},
    {"goods-shop-sale", ShowShop(Season::Summer)},
    {"goods-shop", ShowShop(Season::Spring, {SDLK_UP})},
    {"goods-buy", ShowShop(Season::Spring, {SDLK_RETURN, SDLK_LEFT})},
};

}  // namespace
}  // namespace game
