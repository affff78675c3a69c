#include "game/context/progress/Crew.h"
#include "game/context/progress/Unlocks.h"
#include "game/data/goods/GoodsDeeds.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/map/GridMap.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/windows/goods/GoodsListWindow.h"
#include "game/windows/goods/GoodsShopWindow.h"
#include "tests/game/data/SaveAndLoad.h"
#include "tests/game/windows/PeopleWindows.h"

namespace game {
namespace {

class GoodsWindows : public PeopleWindows {
protected:
    /// With these alone in stock, and the cursor on them.
    GoodsDefinition& OpenListOn(GoodsUse use, int count) {
        for (GoodsDefinition& goods : context.tables.goods) goods.RemoveCount(goods.GetCount());
        GoodsDefinition& goods = StockGoods(context, use, count);
        game.Open(CreateGoodsList(GoodsListMode::Use));
        return goods;
    }
};

TEST_F(GoodsWindows, TheShopSellsTheChosenQuantity) {
    const GoodsDefinition& goods = *ListShopGoods(context).at(0);
    const int count = goods.GetCount(), goodwill = wallet.GetGoodwill();
    game.Open(vorel::MakeRef<GoodsShopWindow>());

    Tap({SDLK_RETURN, SDLK_RIGHT});
    Click(RegionType::SilentHold, KeyWidgetValue(vorel::VirtualKey::Right));
    ConfirmUntil(WindowKind::GoodsShop);

    EXPECT_EQ(goods.GetCount(), count + 3);
    EXPECT_EQ(wallet.GetGoodwill(), goodwill - 3 * goods.GetCost());
}

TEST_F(GoodsWindows, WithoutGoodwillTokensBuyOne) {
    const GoodsDefinition& goods = *ListShopGoods(context).at(0);
    const int count = goods.GetCount(), tokens = wallet.GetTokens();
    wallet.SubtractGoodwill(wallet.GetGoodwill());
    game.Open(vorel::MakeRef<GoodsShopWindow>());

    Tap({SDLK_RETURN});
    ConfirmUntil(WindowKind::Message);
    Tap({SDLK_LEFT});  // the question begins on No
    ConfirmUntil(WindowKind::GoodsShop);

    EXPECT_EQ(goods.GetCount(), count + 1);
    EXPECT_EQ(wallet.GetTokens(), tokens - goods.GetCost());
}

TEST_F(GoodsWindows, TokensAreOnlyOfferedWhenTheySuffice) {
    wallet.SubtractGoodwill(wallet.GetGoodwill());
    wallet.SubtractTokens(wallet.GetTokens());
    game.Open(vorel::MakeRef<GoodsShopWindow>());

    Tap({SDLK_RETURN, SDLK_RETURN});
    for (int taps = 0; taps < 20; ++taps) {
        EXPECT_FALSE(game.Shows(WindowKind::Message));
        Tap({SDLK_RETURN});
    }
}

TEST_F(GoodsWindows, GoodsAreNewFromTheirArrivalUntilThePlayerHasLooked) {
    GoodsDefinition& buns = *ListShopGoods(context).at(0);
    for (GoodsDefinition& goods : context.tables.goods) {
        goods.RemoveCount(goods.GetCount());
        goods.Reset();
    }
    ASSERT_TRUE(buns.IsKnown());
    const auto look = [&] {
        game.Open(CreateGoodsList(GoodsListMode::Use));
        Tap({SDLK_ESCAPE});
    };
    const auto isAnyNew = [&] { return context.unlocks.HasNewInCategory(MenuEntry::Goods); };

    EXPECT_FALSE(isAnyNew());
    look();
    buns.AddCount(1);
    EXPECT_TRUE(isAnyNew());
    look();
    EXPECT_FALSE(isAnyNew());

    SaveAndLoad(buns, &GoodsDefinition::WriteProfileState, &GoodsDefinition::ReadProfileState);
    EXPECT_FALSE(isAnyNew());
}

TEST_F(GoodsWindows, PursesPayOneSumAndGoingBackUsesNone) {
    GoodsDefinition& purses = OpenListOn(GoodsUse::GiveMoney, 4);
    purses.leastEffect = purses.mostEffect = 100;
    const int64_t money = wallet.GetMoney();

    Tap({SDLK_RETURN, SDLK_ESCAPE});
    EXPECT_EQ(purses.GetCount(), 4);
    Tap({SDLK_RETURN, SDLK_LEFT, SDLK_RETURN});
    ConfirmUntil(WindowKind::GoodsList);

    EXPECT_EQ(purses.GetCount(), 1);
    EXPECT_EQ(wallet.GetMoney(), money + 300);
}

TEST_F(GoodsWindows, ADeliveryRestocksTheChosenFloor) {
    RatedMapObject& facility =
        **std::ranges::find_if(context.FirstMap().GetFacilities(), &RatedMapObject::ComputeStock);
    facility.ConsumeStock(facility.GetStock());
    const GoodsDefinition& delivery = OpenListOn(GoodsUse::RestockFloor, 1);

    Tap({SDLK_RETURN, SDLK_ESCAPE});
    EXPECT_EQ(delivery.GetCount(), 1);
    Tap({SDLK_RETURN, SDLK_RETURN});

    EXPECT_EQ(delivery.GetCount(), 0);
    EXPECT_EQ(facility.GetStock(), facility.ComputeStock() * delivery.mostEffect / 100);
}

TEST_F(GoodsWindows, ATicketRaisesAPassengerButNotThroughAGate) {
    const CharacterDefinition& passenger = context.tables.characters[context.crew.GetSlotRowEntry(0)];
    const GoodsDefinition& tickets = OpenListOn(GoodsUse::RaisePassengerLevel, 9);
    const int firstLevel = passenger.level;

    for (int used = 0; used < 9 && !passenger.IsLevelGateClosed(); ++used) {
        Tap({SDLK_RETURN, SDLK_RETURN});
        ConfirmUntil(WindowKind::GoodsList);
    }
    Tap({SDLK_RETURN, SDLK_RETURN});

    EXPECT_TRUE(game.Shows(WindowKind::Message));
    EXPECT_EQ(passenger.level, 5);
    EXPECT_EQ(tickets.GetCount(), 9 - (passenger.level - firstLevel));
}

TEST_F(GoodsWindows, ABoxHoldsACarOrAFacility) {
    const auto countAll = [&] {
        int count = 0;
        for (const CarTypeDefinition& car : context.tables.cars) count += car.GetOwned();
        for (const ObjectDefinition& object : context.tables.objects)
            if (!object.IsUncounted()) count += object.GetStock();
        return count;
    };
    for (const GoodsUse use : {GoodsUse::DrawCar, GoodsUse::DrawObject}) {
        SCOPED_TRACE(ToIndex(use));
        CloseWindows(game);
        const int before = countAll();
        const GoodsDefinition& boxes = OpenListOn(use, 1);

        Tap({SDLK_RETURN});
        ConfirmUntil(WindowKind::GoodsList);

        EXPECT_EQ(countAll(), before + 1);
        EXPECT_EQ(boxes.GetCount(), 0);
    }
}

TEST_F(GoodsWindows, AimedGoodsWaitForTheirFacilityOnTheMap) {
    const GoodsDefinition& polish = OpenListOn(GoodsUse::AppealBoost, 1);

    Tap({SDLK_RETURN});

    EXPECT_TRUE(game.Shows(ScreenId::Field));
    EXPECT_EQ(game.GetManager().GetFieldScreen().editor.GetMode(), EditMode::UseItem);
    EXPECT_EQ(polish.GetCount(), 1);
}

}  // namespace
}  // namespace game
