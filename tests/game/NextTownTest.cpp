/*
 * Plays a town by the windows until the next one is reached, twice over: a hall, the offer of an
 * upper floor, stairs and a trolley up there, then the end of the year. The inherited player works
 * the real screens, while clock, calendar, points and money are set straight in the context to
 * spare the waiting. The steps hand over to each other through ReadUntil, which leaves the field
 * or an expected window on top. Their order counts, as each needs what the one before has opened
 * or built.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/StageRecords.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/map/GridMap.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/zones/Zones.h"
#include "game/screens/views/Keys.h"
#include "game/simulation/building/Building.h"
#include "tests/bot/Land.h"
#include "tests/bot/Siting.h"
#include "tests/game/Newcomer.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

/// Does by the windows what takes a player from one town to the next.
class NextTown : public testing::Test, protected Newcomer {
protected:
    static constexpr int Stairs = 250;

    NextTown() : Newcomer(InputDevice::Mouse) {}

    /// Until that hour, and a little longer.
    void SkipTo(int hour) {
        // One second short of the hour, so that the clock crosses it while frames run and what
        // hangs on the hour happens as in play.
        Context().game[GameInt::SecondOfDay] = HoursToSeconds(hour) - 1;
        // Eight rounds of a second's frames each. What opens in one round is read away at the
        // start of the next, and what the last round brings by the call after the loop.
        for (int second = 0; second < 8; ++second) {
            ReadUntil(ScreenId::Field);
            game->Frame(GameScreenManager::FrameRate);
        }
        ReadUntil(ScreenId::Field);
    }

    void SkipWorks() {
        // Completes the works at once; the five frames let the game tell of it before that is read
        // away.
        FinishWorks(Context().FirstMap());
        game->Frame(5);
        ReadUntil(ScreenId::Field);
    }

    void Grow() {
        BeginHall(Context(), Context().FirstMap().GroundFloorIndex(), 1, Opens::Area);
        SkipWorks();
    }

    /// With a hall.
    void OpenFloor(int floor) {
        // Needs the offer of a floor among the notices, which the test checks before it calls
        // this. The map is held by reference, so the check further down sees the floor's new
        // state.
        const GridMap& map = Context().FirstMap();
        player->PointAt(int32_t{RegionGroup::Shortcut} | Shortcut::Notices);
        ReadUntil(WindowKind::NoticeDetail);  // the only one
        player->GoOn();
        player->Choose(RegionGroup::Cursor | 1);
        ReadUntil(WindowKind::FloorList);
        // The list runs from the top floor down, so the place is counted from its end: of three
        // floors, floor 2 stands at 0 and floor 0 at 2.
        player->Choose(RegionGroup::Cursor | (map.GetFloorCount() - 1 - floor));
        ReadUntil(WindowKind::Message);
        player->Choose(RegionGroup::Cursor | 0);
        ReadUntil(WindowKind::AreaMethodChoice);
        player->Choose(RegionGroup::Cursor | 1);
        ReadUntil(WindowKind::Message);
        player->Choose(RegionGroup::Cursor | 0);
        ReadUntil(ScreenId::Field);
        // The floor counts as open once the choice is made, before its works are done, so this can
        // be checked ahead of SkipWorks.
        ASSERT_TRUE(map.IsFloorOpen(floor));
        SkipWorks();
    }

    /// A hall hides what lies beneath it.
    void ShowOnly(int floor) {
        const ShownFloors& shown = Context().shownFloors;
        const auto toggle = [this](int other) {
            player->PointAt(RegionGroup::FloorButton | other);
            ReadUntil(ScreenId::Field);
        };
        // The wanted floor is shown before the others are hidden, so at no moment are all of them
        // hidden. The state is read anew before each toggle, as a press on a shown floor's button
        // would hide it.
        if (!shown.IsFloorShown(floor)) toggle(floor);
        for (int other = 0; other < Context().FirstMap().GetFloorCount(); ++other)
            if (other != floor && shown.IsFloorShown(other)) toggle(other);
    }

    void Build(const ObjectDefinition& object, const Site& site) {
        ShowOnly(site.anchor->GetFloor());
        TakeToBuild(object);
        // The placement is read again after each turn. The site's rotation has to be one that
        // turning reaches.
        FieldScreen& field = game->GetManager().GetFieldScreen();
        while (field.editor.GetPlacement().rotation != site.rotation) player->Give(CommandLabel::Rotate);
        field.camera.CenterOn(GetPointOf(*site.anchor));
        game->Frame(GameScreenManager::FrameRate);
        PutDownAt(*site.anchor);
        // Proves that the object landed on this very cell, not beside it.
        ASSERT_EQ(site.anchor->GetTileId(), object.id);
        game->FrameUntil([&] { return !site.anchor->IsOccupantTimerRunning(); }, 2000);
    }

    void FinishYear(int32_t points) {
        // Months count from 0, so this is the year's last. Only month and second are set, no day:
        // the test counts on the next second to close the year.
        Context().game[GameInt::Month] = MonthsPerYear - 1;
        Context().game[GameInt::PointsThisYear] = points;
        Context().game[GameInt::SecondOfDay] = SecondsPerDay - 1;
        game->Frame(GameScreenManager::FrameRate);
        ReadUntil(WindowKind::StageSelect);
    }

    void MoveTo(int town) {
        player->PointAt(RegionGroup::Cursor | town);
        player->Press(vorel::VirtualKey::Confirm);
        ReadUntil(WindowKind::StageActionMenu);
        player->Choose(RegionGroup::Cursor | 0);
        game->Frame(40);
        ReadUntil(ScreenId::Field);
    }
};

TEST_F(NextTown, IsReachedWithAShopUpstairsInEach) {
    constexpr int32_t EnoughPoints = 1'000'000;
    StartProgram();
    BeginGame();
    for (const int town : {0, 1}) {
        SCOPED_TRACE(town);
        ASSERT_EQ(Context().stages.GetCurrentStageId(), town);
        Context().wallet.AddMoney(100'000);
        Grow();
        SkipTo(9);
        ASSERT_TRUE(Context().rewards.Has(NoticeAction::OfferFloor));

        const GridMap& map = Context().FirstMap();
        const int upstairs = map.GroundFloorIndex() + 1;
        OpenFloor(upstairs);
        const MapZone& hall = *map.zones.FindTrackZoneByFloorAndKey(upstairs, 0);
        const ObjectDefinition& stairs = Context().tables.objects[Stairs];
        // The stairs come first: the trolley's site is then sought on a floor that already holds
        // them, and the check below needs a way up from the street.
        Build(stairs, FindLinkSite(Context(), stairs, hall)->site);
        const ObjectDefinition& trolley = Context().tables.objects[BunTrolley];
        const Site shop = FindSite(Context(), trolley, upstairs).value();
        Build(trolley, shop);
        EXPECT_TRUE(IsReachedFromStreet(*shop.anchor));

        FinishYear(EnoughPoints);
        MoveTo(town + 1);
    }
    // Each round moves one town on, from 0 to 1 and from 1 to 2.
    EXPECT_EQ(Context().stages.GetCurrentStageId(), 2);
}

}  // namespace
}  // namespace game
