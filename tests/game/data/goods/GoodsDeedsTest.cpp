#include <gtest/gtest.h>

#include "game/context/progress/Calendar.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/data/goods/GoodsDeeds.h"
#include "game/data/ids/ScriptId.h"
#include "tests/game/People.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

class GoodsDeeds : public testing::Test {
protected:
    int CountCars() const {
        int count = 0;
        for (const CarTypeDefinition& car : context.tables.cars) count += car.GetOwned();
        return count;
    }

    TestGame game;
    GameContext& context = game.StartOn(FirstStage);
};

TEST_F(GoodsDeeds, TheShopFollowsTheRealWeek) {
    GoodsDefinition& goods = *ListShopGoods(context).at(0);
    const int today = context.calendar.CurrentWeekday();

    goods.saleWeekday = today;
    EXPECT_EQ(std::ranges::count(ListShopGoods(context), &goods), 1);
    goods.saleWeekday = today % 7 + 1;
    EXPECT_EQ(std::ranges::count(ListShopGoods(context), &goods), 0);
}

TEST_F(GoodsDeeds, NineDrawsWaitForTheirNoticesButTenAreGivenAtOnce) {
    GoodsDefinition& keys = StockGoods(context, GoodsUse::DrawCar, 20);
    const int cars = CountCars();

    EXPECT_EQ(OpenGoods(context, keys, 9).size(), 9u);
    EXPECT_EQ(CountCars(), cars);
    EXPECT_TRUE(OpenGoods(context, keys, 10).empty());
    EXPECT_EQ(CountCars(), cars + 10);
    EXPECT_EQ(keys.GetCount(), 1);
}

TEST_F(GoodsDeeds, DrawsStopAtTheLimitAndKeepTheRest) {
    ObjectDefinition* only = nullptr;
    for (ObjectDefinition& object : context.tables.objects) {
        if (!object.IsUnlocked()) continue;  // nothing that can't be built is drawn
        if (!only && object.restockLevelPeriod > 0 && !object.IsUncounted()) only = &object;
        if (&object != only) object.restockLevelPeriod = 0;
    }
    ASSERT_TRUE(only);
    only->maxOwned = only->GetStock() + only->GetPlacedCount() + 2;
    GoodsDefinition& crates = StockGoods(context, GoodsUse::DrawObject, 5);

    for (const Reward& reward : OpenGoods(context, crates, 5)) GrantReward(context, reward);

    EXPECT_TRUE(only->IsAtLimit());
    EXPECT_EQ(crates.GetCount(), 3);
    EXPECT_EQ(FindUseRefusal(context, crates), ScriptId::GoodsUnusable);
}

TEST_F(GoodsDeeds, TheMeterTakesNoMoreThanFillsIt) {
    GoodsDefinition& goods = StockGoods(context, GoodsUse::FillMeter, 9);
    goods.leastEffect = goods.mostEffect = 30;

    EXPECT_EQ(FillMeterWithGoods(context, goods, 1), 1);
    EXPECT_EQ(FillMeterWithGoods(context, goods, 8), 3) << "the first counts, though not yet counted in";

    EXPECT_EQ(goods.GetCount(), 5);
    EXPECT_EQ(FindUseRefusal(context, goods), ScriptId::MeterBusy);
}

}  // namespace
}  // namespace game
