#include "game/context/saving/Records.h"
#include "game/windows/goods/GoodsListWindow.h"
#include "game/windows/goods/QuantityWindow.h"
#include "game/windows/goods/ShopEntranceWindow.h"
#include "tests/gallery/Gallery.h"
#include "tests/game/People.h"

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

auto ShowList(GoodsListMode mode, Keys keys = {}) {
    return [=](PlayedGame& game) { Show(game, CreateGoodsList(mode), keys); };
}

auto ShowShop(Season season, Keys keys = {}) {
    return [=](PlayedGame& game) {
        game.GetContext().game[GameInt::Season] = ToIndex(season);
        Show(game, vorel::MakeRef<ShopEntranceWindow>(), keys);
    };
}

void ShowQuantityToUse(PlayedGame& game) {
    game.Open(CreateGoodsUseWindow(StockGoods(game.GetContext(), GoodsUse::DrawCar, 12)));
}

const Exhibits goodsExhibits = {
    {"goods-list", ShowList(GoodsListMode::Use, {SDLK_LEFT, SDLK_LEFT})},
    {"goods-list-end", ShowList(GoodsListMode::Use, {SDLK_UP, SDLK_UP, SDLK_UP})},
    {"goods-list-for-shelf", ShowList(GoodsListMode::PickForShelf)},
    {"goods-use", ShowQuantityToUse},
    {"goods-entrance-sale", ShowShop(Season::Summer)},
    {"goods-shop-sale", ShowShop(Season::Summer, {SDLK_RETURN})},
    {"goods-entrance", ShowShop(Season::Spring)},
    {"goods-shop", ShowShop(Season::Spring, {SDLK_RETURN, SDLK_UP})},
    {"goods-buy", ShowShop(Season::Spring, {SDLK_RETURN, SDLK_RETURN, SDLK_LEFT})},
};

}  // namespace
}  // namespace game
