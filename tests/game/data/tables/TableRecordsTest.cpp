#include <gtest/gtest.h>

#include "game/context/accounts/Wallet.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/trains/TrainServiceList.h"
#include "tests/game/data/BareRules.h"
#include "tests/game/data/SaveAndLoad.h"

namespace game {
namespace {

struct TableRecordsTest : testing::Test, BareRules {};

TEST_F(TableRecordsTest, APassengerStopsAtALevelGateUntilItIsOpened) {
    CharacterDefinition& passenger = Fill(tables.characters, 1)[0];
    passenger.experienceRate = 100;

    EXPECT_TRUE(passenger.AddExperience(3 + 4 + 5 + 6));
    EXPECT_FALSE(passenger.AddExperience(1000));
    EXPECT_EQ(passenger.level, 5);
    EXPECT_EQ(passenger.GetExperiencePercent(), 100);

    passenger.OpenLevelGate();
    EXPECT_EQ(passenger.level, 6);
    EXPECT_EQ(passenger.experience, 0);

    int gates = 0;
    for (; passenger.AddExperience(2000) && !passenger.IsMaxLevel(); ++gates) passenger.OpenLevelGate();
    EXPECT_EQ(gates, 9);
    EXPECT_EQ(passenger.level, 99);
}

TEST_F(TableRecordsTest, OnlyTheWantedPassengerRaisesAFacilitysLevel) {
    ObjectDefinition& stall = Fill(tables.objects, 1)[0];
    stall.maxLevel = 3;
    stall.levelUseCharacter = 7;
    stall.ratingRanges[Rating::Appeal] = {10, 10};
    stall.Reset();
    context.profile[ProfileInt::BriefNotices] = 0;
    const auto use = [&](int character, int times) {
        for (; times > 0; --times) stall.RecordUse(character);
        return stall.level;
    };

    EXPECT_EQ(use(8, 50), 1);
    EXPECT_EQ(use(7, 4), 2);
    EXPECT_EQ(use(7, 8), 2);
    EXPECT_EQ(use(7, 100), 3);
    EXPECT_EQ(windows.Take().size(), 2u);
    EXPECT_EQ(stall.GetBaseRating(Rating::Appeal), 13);
}

TEST_F(TableRecordsTest, PricesRiseWithEachOnePlacedAndHalveInTheirSeason) {
    ObjectDefinition& stall = Fill(tables.objects, 1)[0];
    stall.firstPrice = 100;
    stall.priceRise = 20;
    stall.AddPlaced(1);
    GoodsDefinition& goods = Fill(tables.goods, 1)[0];
    goods.price = 40;
    goods.saleChannel = SaleChannel::Shop;

    context.game[GameInt::Season] = ToIndex(Season::Spring);
    EXPECT_EQ(stall.GetPriceForCount(2), 60 + 70);
    EXPECT_EQ(goods.GetCost(), 40);
    context.game[GameInt::Season] = ToIndex(Season::Summer);
    EXPECT_EQ(stall.GetPriceForCount(2), 120 + 140);
    EXPECT_EQ(goods.GetCost(), 20);
    goods.currency = Currency::Tokens;
    EXPECT_EQ(goods.GetCost(), 40);
}

TEST_F(TableRecordsTest, ChartersAreBookedAllOrNotAtAll) {
    for (TrainServiceDefinition& charter : Fill(tables.charters, 3)) {
        charter.price = {600, 600};
        charter.SetUnlocked(charter.id < 2);
    }
    context.game[GameInt::Season] = ToIndex(Season::Winter);
    context.profile[ProfileLong::Money] = 1000;

    EXPECT_FALSE(context.services.Book(std::vector{2})) << "it is locked";
    EXPECT_FALSE(context.services.Book(std::vector{0, 1}));
    EXPECT_EQ(context.wallet.GetMoney(), 1000);
    EXPECT_TRUE(context.services.Book(std::vector{1}));
    EXPECT_EQ(context.wallet.GetMoney(), 400);

    context.game[GameInt::Season] = ToIndex(Season::Spring);
    EXPECT_FALSE(context.services.Book(std::vector{0})) << "it rides in winter";

    SaveAndLoad(context.services);
    ASSERT_EQ(context.services.GetBookings().size(), 1u);
    EXPECT_EQ(context.services.GetBookings()[0].service, 1);
}

TEST(CarFit, MetrosNeedTunnelsAndAllOthersDaylight) {
    const struct {
        const char* name;
        CarKind kind;
        CarSurroundings surroundings;
        FitTests tests;
        Fit expected;
    } cases[] = {
        {"metro at home", CarKind::Metro, {true, true}, {}, Fit::Fits},
        {"its line above ground", CarKind::Metro, {true, false}, {}, Fit::NeedsTunnel},
        {"the floor doesn't count", CarKind::Metro, {true, false}, {.floor = false}, Fit::Fits},
        {"local in a basement", CarKind::Local, {false, true}, {}, Fit::NeedsDaylight},
        {"local on a metro's line", CarKind::Local, {true, false}, {}, Fit::NeedsDaylight},
        {"the line doesn't count", CarKind::Local, {true, false}, {.line = false}, Fit::Fits},
    };
    for (const auto& c : cases) {
        CarTypeDefinition car;
        car.carKind = c.kind;
        EXPECT_EQ(CarTypeState(car, c.surroundings, c.tests), c.expected) << c.name;
    }
}

}  // namespace
}  // namespace game
