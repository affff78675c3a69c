/*
 * Checks what becomes of cars and money when a draft of the formation in slot 0 is edited and then
 * discarded or saved. The fixture first takes the starter cars out of the depot, so whatever is
 * owned at the end of a test came out of the draft or was added by that test.
 */
#include <gtest/gtest.h>

#include "game/context/accounts/Wallet.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/simulation/trains/FormationDraft.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/simulation/trains/TrainFormation.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

struct Draft : testing::Test {
    Draft() { starter.RemoveOwned(starter.GetOwned()); }

    TestGame game;
    GameContext& context = game.StartOn(FirstStage);
    CarTypeDefinition &starter = context.tables.cars[0], &other = context.tables.cars[1];
    FormationDraft draft{context, 0};
};

TEST_F(Draft, DiscardingMakesNoCarsOfAir) {
    draft.Remove(0);
    draft.Put(0, starter);  // the same one, back from the depot
    EXPECT_FALSE(draft.Put(1, other)) << "the depot has none";
    const Payment payment = ReceiveBoughtCar(other, Currency::Tokens);
    draft.Put(1, other, payment);
    draft.Remove(1);
    draft.Put(0, other);
    const int32_t tokens = context.wallet.GetTokens();

    draft.Discard();

    EXPECT_EQ(starter.GetOwned(), 0);
    EXPECT_EQ(other.GetOwned(), 0);
    // The bought car went from place 1 through the depot to place 0, yet discarding pays its price
    // back in tokens and leaves no car behind.
    EXPECT_EQ(context.wallet.GetTokens(), tokens + payment.amount);
    EXPECT_EQ(context.formations.GetSlot(0)->GetCarTypeIds(), std::vector<int32_t>{starter.id});
}

TEST_F(Draft, AFullTrainHasNoEmptyPlace) {
    starter.AddOwned(99);
    while (draft.CountFreePlaces() > 0) draft.Put(draft.CountCars(), starter);
    const int length = draft.CountCars();
    EXPECT_EQ(draft.CountPlaces(), length);
    EXPECT_FALSE(draft.Put(length, starter));

    draft.Remove(0);

    EXPECT_EQ(draft.CountPlaces(), length);
    // The remaining cars close up, so the gap is at the end and not at place 0.
    EXPECT_TRUE(draft.GetCarAt(length - 1).HasFlag(CarFlag::Placeholder));
}

TEST_F(Draft, SavingNoCarDissolvesTheTrain) {
    draft.Remove(0);
    EXPECT_EQ(draft.Save(), nullptr);
    EXPECT_EQ(context.formations.GetSlot(0), nullptr);
    EXPECT_EQ(starter.GetOwned(), 1);
}

}  // namespace
}  // namespace game
