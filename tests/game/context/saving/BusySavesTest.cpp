/*
 * Plays a busy station with a career bot, saves it at regular steps and checks that loading and
 * saving again gives the same records. SaveWhilePlaying collects the saves first;
 * ExpectNothingLost then feeds them one by one through LoadAndSave in the same context and
 * compares them slot by slot and as bytes. The KeptSave tests start from a stored game instead,
 * load it with Continue and check that it plays on, that its acquaintances are remembered
 * elsewhere and that a setting outlives a reload.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "game/context/Settings.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Visitors.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/map/GridMap.h"
#include "game/map/routes/FloorLinks.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/trains/TrainFleet.h"
#include "library/storage/records/TypedRecord.h"
#include "tests/bot/BusyStation.h"
#include "tests/bot/Career.h"
#include "tests/saves/KeptGame.h"

namespace game {
namespace {

using vorel::Bytes;
using vorel::TypedRecord;

struct Save {
    Bytes profile, station;
};

Save MakeSave(GameContext& context) {
    if (!context.saves.SaveGameWithRetry()) throw vorel::Error("the game can't be saved");
    return {context.profile.GetRecord()->ToBytes(), context.game.GetRecord()->ToBytes()};
}

// Both loads take their bytes from the given save and not from the folder, so a save can be loaded
// long after later ones were written. The running game is ended first, so what MakeSave returns
// stems from those bytes.
Save LoadAndSave(GameContext& context, const Save& save) {
    context.saves.EndGame();
    context.saves.LoadProfile(save.profile);
    context.saves.LoadGame(BusyStage, save.station);
    return MakeSave(context);
}

// The loops go slot by slot so that a failure names the slot that differs. They are bounded by the
// lengths of the first record; the comparison of all bytes at the end also catches a second record
// with more slots.
void ExpectSame(const TypedRecord& before, const TypedRecord& after) {
    for (int slot = 0; slot < before.Ints().Length(); ++slot)
        EXPECT_EQ(before.Ints()[slot], after.Ints()[slot]) << "number " << slot;
    for (int slot = 0; slot < before.ByteArrays().Length(); ++slot)
        EXPECT_TRUE(std::ranges::equal(before.ByteArrays()[slot], after.ByteArrays()[slot]))
            << "block " << slot;
    EXPECT_TRUE(std::ranges::equal(before.ToBytes(), after.ToBytes()));
}

/// But for the profile's note that it was ever loaded. The real time stands still here.
void ExpectSame(const Save& before, const Save& after) {
    // Both slots are set to 1 in the expected record alone, so the later save must hold 1 there
    // whatever the earlier one held.
    const vorel::Ref<TypedRecord> profile = Profile::Parse(before.profile);
    for (const ProfileInt slot : {ProfileInt::WasLoaded, ProfileInt::LightingWasOn})
        profile->Ints()[ToIndex(slot)] = 1;
    ExpectSame(*profile, *Profile::Parse(after.profile));
    ExpectSame(*GameRecord::Parse(before.station), *GameRecord::Parse(after.station));
}

/// Of 1,000 steps in which somebody builds, moves and removes.
std::vector<Save> SaveWhilePlaying(Career& career, int everySteps) {
    GameContext& context = career.GetContext();
    std::vector<Save> saves;
    bool liftsMoved = false, trainsMoved = false, objectsRose = false;
    for (int step = 1; step <= 1000; ++step) {
        career.PlayStep();
        if (step % everySteps != 0) continue;
        // With everySteps at 125 this happens at steps 125, 250 and so on to 1000, which gives
        // eight saves.
        saves.push_back(MakeSave(context));

        const GridMap& map = context.FirstMap();
        liftsMoved |= std::ranges::count(map.GetAgents(), AgentState::InLift, &Agent::GetState) > 0;
        trainsMoved |= !context.fleet.GetTrains().empty();
        objectsRose |= std::ranges::any_of(map.GetPlacedObjects(), &RatedMapObject::IsTimerRunning);
    }
    // Guards the test itself: if no saved moment had a passenger in a lift, a train or a running
    // object timer, equal records would prove little about them.
    EXPECT_TRUE(liftsMoved && trainsMoved && objectsRose);
    return saves;
}

void ExpectNothingLost(int everySteps) {
    Career career({.strategy = Strategy::Wild, .stage = BusyStage, .busyPassengers = 400});
    GameContext& context = career.GetContext();
    // The range is evaluated once, so all 1000 steps are played before the first save is loaded.
    // The counter grows inside the trace message, which makes the first save "step 125" when
    // everySteps is 125.
    for (int step = 0; const Save& save : SaveWhilePlaying(career, everySteps)) {
        SCOPED_TRACE(testing::Message() << "step " << (step += everySteps));
        const Save again = LoadAndSave(context, save);
        ExpectSame(save, again);
        // A second round, because a first load might settle something that only then stays the
        // same.
        ExpectSame(again, LoadAndSave(context, again));
        if (testing::Test::HasFailure()) return;
        // Moves the station away from the saved state, so the next load has to replace a game that
        // went on.
        career.GetGame().Step(10);
    }
    // The bot goes on from the last save loaded, not from where its own play had ended.
    for (int step = 0; step < 1000; ++step) career.PlayStep();
}

TEST(BusySaves, LoseNothing) {
    ExpectNothingLost(125);
}

// Takes minutes: --gtest_also_run_disabled_tests
TEST(BusySaves, DISABLED_LoseNothingAtAnyStep) {
    ExpectNothingLost(1);
}

TEST(KeptSave, IsStillLoadedAndPlaysOn) {
    KeptGame kept;
    GameContext& context = kept.context;
    ASSERT_EQ(context.saves.Continue(), LoadResult::Loaded);

    const GridMap& map = context.FirstMap();
    EXPECT_EQ(map.GetStageIndex(), KeptGame::Stage);
    EXPECT_GT(context.wallet.GetMoney(), 100'000);
    EXPECT_GE(map.GetAgents().size(), 40u);
    EXPECT_FALSE(map.links.GetElevators().empty());

    const int32_t served = context.game[GameInt::PassengersServed];
    Audit audit(context);
    for (int step = 0; step < 1000; ++step) {
        kept.game.Step();
        audit.Watch();
    }
    EXPECT_GT(context.game[GameInt::PassengersServed], served);
}

TEST(KeptSave, HasItsPassengersRememberedInOtherTowns) {
    KeptGame kept;
    GameContext& context = kept.context;
    ASSERT_EQ(context.saves.Continue(), LoadResult::Loaded);
    std::vector<const CharacterDefinition*> known;
    for (const CharacterDefinition& character : context.tables.characters)
        if (character.role == Role::Passenger && character.state == CharacterState::Known)
            known.push_back(&character);
    kept.game.SaveAndReload();

    // The passengers were noted before the reload, and another town is entered after it, so the
    // meetings must come from what was saved and not from the station at hand.
    ASSERT_EQ(context.saves.EnterStage(FirstStage), LoadResult::Started);
    // Without enough known passengers the loop below would pass while checking next to nothing.
    ASSERT_GT(known.size(), 10u);
    for (const CharacterDefinition* character : known)
        EXPECT_TRUE(context.visitors.HasEverMet(*character)) << character->name;
}

TEST(KeptSave, BeginsWithBriefNoticesUntilThePlayerChoosesOthers) {
    KeptGame kept;
    GameContext& context = kept.context;
    EXPECT_TRUE(context.settings.AreNoticesBrief());

    ASSERT_EQ(context.saves.Continue(), LoadResult::Loaded);
    context.profile[ProfileInt::BriefNotices] = 0;
    kept.game.SaveAndReload();
    EXPECT_FALSE(context.settings.AreNoticesBrief());
}

}  // namespace
}  // namespace game
