/*
 * Works the windows for composing trains, placing them on platforms and booking charters by keys,
 * mouse and passing frames, then reads the outcome from the game's context. The editor changes a
 * draft, and the formation slot and the stock of cars follow when it is saved. Slot 0 holds the
 * train that the stage begins with, a single car, and many tests build on that. Tests that need
 * another platform, an empty stock or unlocked types arrange this before they open a window, since
 * the window starts from that state.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/trains/TrainServiceList.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "game/screens/views/Keys.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/simulation/trains/TrainFormation.h"
#include "game/windows/station/ZoneKindWindow.h"
#include "game/windows/trains/FormationEditorWindow.h"
#include "game/windows/trains/FormationListWindow.h"
#include "game/windows/trains/FormationPlacementWindow.h"
#include "game/windows/trains/ServiceArrivalWindow.h"
#include "game/windows/trains/ServicePlanWindow.h"
#include "tests/bot/Land.h"
#include "tests/game/RichStation.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

struct TrainWindows : testing::Test {
    TrainWindows() {
        game.EnterStage(FirstStage);
        SkipLessons(Context());
        CloseWindows(game);
    }

    static GameContext& Context() { return PlayedGame::GetContext(); }
    static CarTypeDefinition& Starter() { return Context().tables.cars[0]; }

    // Six frames pass after each key, so that a window opened by one key is there to take the
    // next.
    void Tap(std::initializer_list<SDL_Keycode> keys) {
        for (const SDL_Keycode key : keys) {
            game.Tap(key);
            game.Frame(6);
        }
    }
    // Finds the region by where it is shown at this moment, so the window must have been drawn
    // with it. The value joins a group with an index, as in RegionGroup::TabCursor | 1.
    void Click(RegionType::Id type, int32_t value) {
        game.Click(game.PlaceOf(type, value));
        game.Frame(6);
    }

    PlayedGame game;
};

TEST_F(TrainWindows, ACarIsAddedByKeys) {
    const int stock = Starter().GetOwned();
    game.Open(vorel::MakeRef<FormationListWindow>());
    Tap({SDLK_RETURN, SDLK_RETURN, SDLK_RETURN});
    ASSERT_TRUE(game.Shows(WindowKind::CarExchange));
    Tap({SDLK_RETURN});
    EXPECT_EQ(Context().formations.GetSlot(0)->GetCarCount(), 1) << "not yet saved";

    Tap({SDLK_x});

    EXPECT_TRUE(game.Shows(WindowKind::FormationNotice));
    EXPECT_EQ(Context().formations.GetSlot(0)->GetCarCount(), 2);
    // GetOwned counts the cars in stock, so one that joins a train leaves it.
    EXPECT_EQ(Starter().GetOwned(), stock - 1);
}

TEST_F(TrainWindows, ACarIsRemovedByAKey) {
    const CarTypeDefinition* const cars[] = {&Starter(), &Starter()};
    Context().formations.GetSlot(0)->SetCars(cars);
    game.Open(CreateFormationEditor(0));
    // The editor opens on the empty place behind the last car. Up goes to that car, y takes it off
    // and x saves, which leaves one of the two.
    Tap({SDLK_UP, SDLK_y, SDLK_x});
    EXPECT_EQ(Context().formations.GetSlot(0)->GetCarCount(), 1);
}

TEST_F(TrainWindows, WhatChangesNothingSaysWhy) {
    game.Open(CreateFormationEditor(0));
    Tap({SDLK_y});
    EXPECT_TRUE(game.Shows(WindowKind::TextNotice)) << "the empty place has no car to remove";
    CloseWindows(game);

    game.Open(CreateFormationEditor(0));
    Tap({SDLK_UP, SDLK_RETURN});
    EXPECT_TRUE(game.Shows(WindowKind::TextNotice)) << "the same car is there already";
}

TEST_F(TrainWindows, ACarIsExchangedByMouse) {
    CarTypeDefinition& other = Context().tables.cars[1];
    // Unlocked and with one in stock, the second type can be taken without buying it.
    other.SetUnlocked(true);
    other.AddOwned(1);
    game.Open(CreateFormationEditor(0));
    Click(RegionType::HeldChoice, RegionGroup::Cursor | 0);
    // Cell 1 is the second type in the list, while the click before chose place 0 of the train.
    Click(RegionType::GridCell, RegionGroup::TabCursor | 1);
    ASSERT_TRUE(game.Shows(WindowKind::CarExchange));
    Click(RegionType::Choice, RegionGroup::Cursor);
    Click(RegionType::Button, KeyWidgetValue(ButtonKey::Primary));

    // Still one car, but of the other type: it was exchanged and not added.
    EXPECT_EQ(Context().formations.GetSlot(0)->GetCarTypeIds(), std::vector<int32_t>{other.id});
}

TEST_F(TrainWindows, TheWheelScrollsTheCarsOrTheTrainUnderThePointer) {
    // Ten types make the list longer than its view, otherwise there would be nothing to scroll.
    for (int car = 0; car < 10; ++car) Context().tables.cars[car].SetUnlocked(true);
    const auto window = CreateFormationEditor(0);
    game.Open(window);
    const auto turnWheel = [&](vorel::IntPair place, int direction) {
        game.MoveMouse(place.x, place.y);
        for (int notch = 0; notch < 8; ++notch) {
            game.Wheel(direction);
            game.Frame(2);
        }
    };
    const auto isFirstCarShown = [&] {
        // A cell scrolled out of view has no region, so a missing first cell shows that the list
        // has moved.
        return game.FindRegion(RegionType::GridCell, RegionGroup::TabCursor) != nullptr;
    };
    // Both places are looked up before the wheel turns, because the first cells and their regions
    // move with the list.
    const vorel::IntPair cars = game.PlaceOf(RegionType::GridCell, RegionGroup::TabCursor | 1);
    const vorel::IntPair train = game.PlaceOf(RegionType::HeldChoice, RegionGroup::Cursor);
    const int32_t chosen = window->GetSettingById(RegionGroup::Cursor);

    turnWheel(cars, -1);
    EXPECT_FALSE(isFirstCarShown());
    turnWheel(cars, 1);
    EXPECT_TRUE(isFirstCarShown());
    // Over the list, the wheel must leave the chosen place of the train alone. Over the train it
    // is the other way round: the choice goes to 0 and the list stays at its start.
    EXPECT_EQ(window->GetSettingById(RegionGroup::Cursor), chosen);

    turnWheel(train, 1);
    EXPECT_EQ(window->GetSettingById(RegionGroup::Cursor), 0);
    EXPECT_TRUE(isFirstCarShown());
}

TEST_F(TrainWindows, ACarThatWasBoughtIsRefundedOnLeaving) {
    // With no starter left in stock, adding one means buying it.
    Starter().RemoveOwned(Starter().GetOwned());
    // AddMoney returns the new balance, which covers the price of one car. After the purchase the
    // wallet must hold that balance less the price, and after leaving the full balance again.
    const int64_t money = Context().wallet.AddMoney(Starter().GetCost());
    game.Open(CreateFormationEditor(0));
    Tap({SDLK_RETURN});
    Click(RegionType::Choice, RegionGroup::Cursor);
    ASSERT_TRUE(game.Shows(WindowKind::FormationEditor));
    ASSERT_EQ(Context().wallet.GetMoney(), money - Starter().GetCost());

    // Leaving with an unsaved change brings up a question, and Right with Return picks the answer
    // that drops the draft.
    Tap({SDLK_e, SDLK_RIGHT, SDLK_RETURN});

    EXPECT_TRUE(game.Shows(ScreenId::Field));
    EXPECT_EQ(Context().wallet.GetMoney(), money);
    // The refunded car must not stay in stock, or the player would have both the car and the
    // money.
    EXPECT_EQ(Starter().GetOwned(), 0);
}

TEST_F(TrainWindows, ATrainThatWasOnlyLookedAtIsLeftWithoutAQuestion) {
    game.Open(CreateFormationEditor(0));
    // Moving about changes nothing in the draft, so Escape leads straight back to the field.
    Tap({SDLK_DOWN, SDLK_RIGHT, SDLK_ESCAPE});
    EXPECT_TRUE(game.Shows(ScreenId::Field));
}

TEST_F(TrainWindows, ANewTrainTakesThePlatformFromTheOld) {
    // The key of a formation is that of its platform. It is read now, because slot 0 gives it up
    // later.
    const int platform = Context().formations.GetSlot(0)->GetKey();
    game.Open(vorel::MakeRef<FormationListWindow>());
    // Down goes to the second slot, and the rest leads through the editor to the car choice.
    Tap({SDLK_DOWN, SDLK_RETURN, SDLK_RETURN, SDLK_RETURN});
    Click(RegionType::Button, KeyWidgetValue(ButtonKey::Primary));
    Tap({SDLK_RETURN, SDLK_RETURN, SDLK_RIGHT, SDLK_RETURN});
    ASSERT_TRUE(game.Shows(WindowKind::FormationPlacement));

    Tap({SDLK_RETURN});
    EXPECT_TRUE(Context().formations.GetSlot(0)->IsUsed()) << "it asks first";
    // The question about replacing the old train does not start on yes, so Left has to come before
    // Return.
    Tap({SDLK_LEFT, SDLK_RETURN});

    EXPECT_EQ(Context().formations.GetSlot(1)->GetKey(), platform);
    EXPECT_FALSE(Context().formations.GetSlot(0)->IsUsed());
}

/// A second one, without a line.
StationZone& AddPlatform(PlayedGame& game) {
    GameContext& context = game.GetContext();
    AllowPlatform(context);
    GridMap& map = context.FirstMap();
    BeginArea(context, ListAreasForSale(map).at(0), LayoutKind::Platform);
    FinishWorks(map);
    // The finished area becomes a zone only when it is laid. Until then the list holds just the
    // platform of the stage, and at(1) below would throw.
    map.zones.LayFinishedWorks();
    CloseWindows(game);
    return *map.zones.GetStationZones().at(1);
}

TEST_F(TrainWindows, ATrainIsFirstOfferedThePlatformThatHasNone) {
    StationZone& platform = AddPlatform(game);
    MapSpotDefinition& line = *std::ranges::find_if(
        Context().tables.lines, [](const auto& candidate) { return IsLineFree(Context(), candidate); });
    // The platform comes without a line and is given a free one here, so that it can take a train.
    ASSERT_TRUE(SetZoneKind(Context(), platform, line));
    const vorel::Ref<TrainFormation> train = Context().formations.GetSlot(1);
    // Without a platform of its own, the train has to be offered one.
    train->Unassign();

    game.Open(CreateFormationPlacement(train));
    // A single Return suffices because the empty platform is chosen first. Were it the occupied
    // one, the train in slot 0 would be at stake, hence the last check.
    Tap({SDLK_RETURN});
    EXPECT_EQ(train->GetKey(), platform.GetKey());
    EXPECT_TRUE(Context().formations.GetSlot(0)->IsUsed());
}

TEST_F(TrainWindows, ALineIsFirstOfferedThePlatformThatHasNone) {
    const StationZone& platform = AddPlatform(game);
    // Noted to show that the platform which already had a line keeps it.
    const int kindOfFirst = Context().FirstMap().zones.GetStationZones().at(0)->GetKind();
    // No zone is named, so the window asks for one after the kind has been chosen.
    game.Open(CreateZoneKindWindow(nullptr));
    while (game.Shows(WindowKind::ZoneKind)) Tap({SDLK_DOWN, SDLK_RETURN});
    ASSERT_TRUE(game.Shows(WindowKind::ZoneChoice));
    Tap({SDLK_RETURN, SDLK_LEFT, SDLK_RETURN});

    EXPECT_TRUE(platform.HasLine());
    EXPECT_EQ(Context().FirstMap().zones.GetStationZones().at(0)->GetKind(), kindOfFirst);
}

TEST_F(TrainWindows, OnlyWhoCanProvideATrainIsKeptInTheList) {
    Context().formations.SetSlot(0, nullptr);
    game.Open(vorel::MakeRef<FormationListWindow>());
    // The player still has the means to provide a train, so the list stays open although no train
    // is left.
    Tap({SDLK_e, SDLK_RETURN});
    ASSERT_TRUE(game.Shows(WindowKind::FormationList));

    // Without cars in stock, money or tokens no train can be provided, and holding the player in
    // the list would leave no way on. The same key now leads out.
    for (CarTypeDefinition& car : Context().tables.cars) car.RemoveOwned(car.GetOwned());
    Context().wallet.SubtractMoney(Context().wallet.GetMoney());
    Context().wallet.SubtractTokens(Wallet::MaxBalance);
    Tap({SDLK_e});

    EXPECT_TRUE(game.Shows(ScreenId::Field));
}

TEST_F(TrainWindows, TheChosenCharterIsBooked) {
    GiveRiches(Context());
    for (TrainServiceDefinition& charter : Context().tables.charters) charter.SetUnlocked(true);
    game.Open(vorel::MakeRef<ServicePlanWindow>());
    Tap({SDLK_RETURN});
    // An unanswered offer is gone after 430 frames at the latest, as the next test shows. Waiting
    // 500 proves that an answer stops that countdown.
    game.Frame(500);
    ASSERT_TRUE(game.Shows(WindowKind::ServicePlan)) << "it waits, once the player has answered";

    Tap({SDLK_UP, SDLK_RETURN});

    ASSERT_EQ(Context().services.GetBookings().size(), 1u);
    const int month = Context().tables.charters[Context().services.GetBookings()[0].service].month;
    // SeasonOfMonth takes a number one higher than the month stored with the charter. The booked
    // charter must fall into the current season.
    EXPECT_TRUE(Context().calendar.IsSeason(SeasonOfMonth(month + 1)));
}

TEST_F(TrainWindows, AnUnansweredOfferGoesByItself) {
    game.Open(vorel::MakeRef<ServicePlanWindow>());
    // The offer must outlast 390 frames and be gone within 40 more, so its end lies between frames
    // 391 and 430.
    EXPECT_FALSE(game.FrameUntil([&] { return game.Shows(ScreenId::Field); }, 390));
    EXPECT_TRUE(game.FrameUntil([&] { return game.Shows(ScreenId::Field); }, 40));
    EXPECT_TRUE(Context().services.GetBookings().empty());
}

TEST_F(TrainWindows, TheChartersAreDeclinedByKeys) {
    for (const SDL_Keycode key : {SDLK_ESCAPE, SDLK_y}) {
        game.Open(vorel::MakeRef<ServicePlanWindow>());
        // Return first moves on from the offer to the list of charters, and either key then
        // declines there.
        Tap({SDLK_RETURN, key});
        EXPECT_FALSE(game.Shows(WindowKind::ServicePlan));
        EXPECT_TRUE(Context().services.GetBookings().empty());
    }
}

TEST_F(TrainWindows, AGuestHasAPageOfTheirOwn) {
    // No character is given, only a guest. The first Return turns to the guest's page within the
    // same window, so it is the second that closes it.
    game.Open(CreateServiceArrival(
        {.service = 0, .character = -1, .count = 3, .guest = CharacterId::RarestCelebrity}));
    game.Frame(120);
    Tap({SDLK_RETURN});
    game.Frame(120);
    ASSERT_TRUE(game.Shows(WindowKind::ServiceArrival));
    Tap({SDLK_RETURN});
    EXPECT_TRUE(game.Shows(ScreenId::Field));
}

}  // namespace
}  // namespace game
