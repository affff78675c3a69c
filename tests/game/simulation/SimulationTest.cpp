/*
 * Checks the simulation as a whole: equal seeds must lead to equal games, a saved game must load
 * unchanged, and the clock must set off its daily and yearly events at the right hours. The first
 * two compare byte snapshots of trains, passengers and facilities from a crowded station. The
 * clock tests use the quiet TestStation, where amounts and messages can be foreseen.
 */
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/saving/Saves.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Random.h"
#include "game/data/ids/ScriptId.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/trains/TrainFleet.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "tests/game/simulation/TestStation.h"

namespace game {
namespace {

constexpr int Ground = FiveFloors::Ground;

/// All that moves, as it would be saved.
std::vector<uint8_t> TakeSnapshot(const GameContext& context) {
    // The objects' own saving code is used, so two snapshots can differ only in what a save would
    // hold. The order of passengers counts as well, because they are written one after the other.
    vorel::ByteArrayOutputStream output;
    context.fleet.Write(output);
    for (const vorel::Ref<Agent>& passenger : context.FirstMap().GetAgents()) passenger->Write(output);
    for (const RatedMapObject* facility : context.FirstMap().GetFacilities()) facility->Write(output);
    const vorel::Bytes bytes = output.ToByteArray();
    return {bytes.begin(), bytes.end()};
}

/// Stalls on two floors, with stairs and a lift between them, and all the passengers that trains can bring.
void MakeBusy(FiveFloors& station) {
    // Comes first, since the upper stalls need a floor to stand on.
    station.LayHall(Ground + 1, 0);
    station.context.tables.objects[FiveFloors::BunTrolley].AddStock(2);
    for (const int floor : {Ground, Ground + 1})
        for (const int x : {33, 34})
            ASSERT_TRUE(station.Build(FiveFloors::BunTrolley, {floor, x, 8}, FiveFloors::Down));
    ASSERT_TRUE(station.Build(FiveFloors::Stairs, {Ground, 39, 9}, FiveFloors::Right));
    ASSERT_TRUE(station.Build(FiveFloors::Lift, {Ground, 43, 9}, FiveFloors::Down));
    station.context.meter.GetDeveloperSwitches().unlimitedVisitors = true;
}

TEST(Simulation, TheSameSeedGivesTheSameGame) {
    const auto play = [](int64_t seed) {
        FiveFloors station;
        // Set before anything is built, so that all later draws follow from this seed.
        station.context.random.SetSeed(seed);
        MakeBusy(station);
        station.game.Step(1000);
        return TakeSnapshot(station.context);
    };
    const std::vector<uint8_t> first = play(7);
    EXPECT_EQ(play(7), first);
    // Guards the check above: if the seed had no effect, equal snapshots would prove nothing.
    EXPECT_NE(play(8), first);
}

TEST(Simulation, ABusyStationIsLoadedAsItWasSavedAndPlaysOnToTheEndOfTheDay) {
    FiveFloors station;
    MakeBusy(station);
    GameContext& context = station.context;

    for (int round = 0; round < 12; ++round) {
        // An uneven stride, so that the saves at steps 83, 166 and on to 996 catch trains and
        // passengers in different phases.
        station.game.Step(83);
        const std::vector<uint8_t> saved = TakeSnapshot(context);
        // Counted apart from the snapshot and over all placed objects, to show that passengers are
        // tied to the objects they use again after loading.
        const int users = Sum(context.FirstMap().GetPlacedObjects(), &RatedMapObject::CountUsers);
        station.game.SaveAndReload();
        ASSERT_EQ(TakeSnapshot(context), saved) << "round " << round;
        ASSERT_EQ(Sum(context.FirstMap().GetPlacedObjects(), &RatedMapObject::CountUsers), users);
    }

    // The flow has to be cut off first and the evening set, or the station would keep filling and
    // never become empty.
    context.meter.GetDeveloperSwitches().unlimitedVisitors = false;
    context.game[GameInt::SecondOfDay] = HoursToSeconds(21);
    EXPECT_TRUE(
        station.game.StepUntil([&] { return context.FirstMap().GetAgents().empty(); }, StepsPerMonth / 2));
}

TEST(Clock, ADayIsAMonthWithItsCollectionsRestockingAndReport) {
    TestStation station;
    GameContext& context = station.context;
    RatedMapObject& trolley = station.Add(FiveFloors::BunTrolley, {Ground, 35, 8});
    const int32_t month = context.calendar.GetMonthIndex();
    const int64_t money = context.wallet.GetMoney();
    const auto stepToHour = [&](int hour) {
        return station.game.StepUntil([&] { return context.calendar.CurrentHour() == hour; }, StepsPerMonth);
    };
    trolley.ConsumeStock(trolley.GetStock());
    trolley.AddIncome(300);

    ASSERT_TRUE(stepToHour(14));
    EXPECT_EQ(context.wallet.GetMoney(), money);
    ASSERT_TRUE(stepToHour(15));
    // An income of 300 is worth 3 in the wallet, at 100 to one. It is a lower bound, as other
    // takings may be collected in the same hour.
    EXPECT_GE(context.wallet.GetMoney(), money + 3);

    ASSERT_TRUE(stepToHour(0));
    EXPECT_EQ(context.calendar.GetMonthIndex(), month + 1);
    // The report is for the month that has just ended, hence the index read at the start and not
    // the current one.
    EXPECT_EQ(station.game.CountShown(Shown::MonthReport, month), 1);
    EXPECT_EQ(context.simulation.GetMonthFigures().income, context.wallet.GetMoney() - money);

    ASSERT_TRUE(stepToHour(2));
    EXPECT_TRUE(context.saves.IsAutosaveRequested());
    // Still empty an hour before the restocking, which shows that the full stock at three o'clock
    // comes from that event.
    EXPECT_TRUE(trolley.NeedsRestock());
    ASSERT_TRUE(stepToHour(3));
    EXPECT_EQ(trolley.GetStock(), trolley.ComputeStock());
}

TEST(Clock, AYearHasFourSeasonsEachWithItsChartersAndEndsOnce) {
    TestStation station;
    GameContext& context = station.context;
    context.game[GameInt::Month] = 0;
    // Gives the day some passengers, so that the yearly total of 0 at the end comes from a reset
    // and not from a lack of visitors.
    context.game[GameInt::PassengersToday] = 5;

    for (int hour = 0; hour < HoursPerYear; ++hour) {
        // Moves only the clock, without stepping trains or passengers. A day counts as a month, so
        // a year of twelve days with 24 hours takes 288 rounds.
        context.simulation.AdvanceClock(SecondsPerHour);
        ASSERT_EQ(context.calendar.GetSeason(), context.calendar.CurrentSeason());
    }

    EXPECT_EQ(context.calendar.GetYearIndex(), 1);
    EXPECT_EQ(context.calendar.GetMonthIndex(), 0);
    EXPECT_EQ(context.game[GameInt::PassengersThisYear], 0);
    EXPECT_EQ(station.game.CountShown(Shown::MonthReport), 12);
    EXPECT_EQ(station.game.CountShown(Shown::ServicePlan), 4);
    EXPECT_EQ(station.game.CountShown(Shown::YearEnd), 1);
    EXPECT_EQ(station.game.CountShown(Shown::Text, ScriptId::FirstYearEnded), 1);
}

}  // namespace
}  // namespace game
