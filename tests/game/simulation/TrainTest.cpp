/*
 * Runs trains through stops at the platform and checks their timing, whom they set down or take
 * along, how charters and their guests fare, and how often a formation is sent. Many tests get
 * hold of an approaching train with FillNextTrain, which overwrites its load before the doors
 * open, and then step to DoorsOpen to see what is left in the cars. Timetable and formation rules
 * are checked partly by direct calls, with figures set in the tables.
 */
#include <map>

#include "game/context/progress/StatusMeterPanel.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/trains/TrainServiceList.h"
#include "game/simulation/trains/TrainFleet.h"
#include "tests/game/simulation/TestStation.h"

namespace game {
namespace {

using State = Train::State;
using vorel::Ref;

constexpr int Ground = FiveFloors::Ground;

// The same car, repeated. The pointers lead into the tables of the context, which must outlive the
// list.
std::vector<const CarTypeDefinition*> StarterCars(const GameContext& context, int count) {
    return std::vector<const CarTypeDefinition*>(count, &context.tables.cars[CarId::Starter]);
}

/// So many sit in the next train of a platform that all doors are used.
Train& FillNextTrain(FiveFloors& station, int zoneKey) {
    // Serves both as the condition for stepping, where a null pointer means to go on, and as the
    // lookup afterwards. Only an approaching train will do, because its load can still be changed
    // before anybody gets off.
    const auto findTrain = [&]() -> Train* {
        for (const auto& train : station.context.fleet.GetTrains())
            if (train->GetZoneKey() == zoneKey && train->GetState() == State::Approaching) return train.get();
        return nullptr;
    };
    // Throws because the fatal assertions of GoogleTest need a function that returns nothing, and
    // this one returns a reference.
    if (!station.game.StepUntil(findTrain, TestStation::Trip)) throw vorel::Error("no train comes");
    Train& train = *findTrain();
    for (TrainCar& car : train.GetCars()) car.SetToAlight(3);
    // Replaces the whole service, so a guest that the train may have had is gone unless the caller
    // sets one.
    train.GetService() = {.characterType = CharacterId::DefaultTraveller, .passengerCount = 2};
    return train;
}

TEST(Train, GoesThroughItsStopStepByStepAndLeavesTheMap) {
    TestStation station;
    const auto& trains = station.context.fleet.GetTrains();
    ASSERT_TRUE(station.game.StepUntil([&] { return !trains.empty(); }, TestStation::Trip));
    EXPECT_LT(trains.front()->GetLabelAlpha(), 128) << "it fades in";
    // No second train may follow: the counting below looks at the front of the list and ends when
    // the list is empty.
    station.context.formations.FindByKey(0)->Unassign();

    std::map<State, int> steps;
    ASSERT_TRUE(station.game.StepUntil(
        [&] { return trains.empty() || ++steps[trains.front()->GetState()] == 0; }, TestStation::Trip));

    // From the halt to the departure these add up to 21 + 19 + 64 + 20 + 19 + 31 = 174 steps.
    EXPECT_EQ(steps[State::Stopped], 21);
    EXPECT_EQ(steps[State::DoorsOpening], 19);
    EXPECT_EQ(steps[State::Exchanging], 64);
    EXPECT_EQ(steps[State::DoorsOpen], 20);
    EXPECT_EQ(steps[State::DoorsClosing], 19);
    EXPECT_EQ(steps[State::ReadyToDepart], 31);
}

TEST(Train, StopsWithAllDoorsAtThePlatformFromEitherSideAtAnySpeed) {
    for (const int side : {FiveFloors::Up, FiveFloors::Down}) {
        for (const int speed : {1, 60, 200}) {
            SCOPED_TRACE(testing::Message() << "side " << side << ", speed " << speed);
            FiveFloors station;
            GameContext& context = station.context;
            // Both ends of the range are equal, so the train runs at exactly this speed. The stop
            // must be right for a crawl as well as for a train that covers a long way in each
            // step.
            context.tables.cars[CarId::Starter].speed = {speed, speed};
            for (CharacterDefinition& character : context.tables.characters) {
                character.state = CharacterState::Known;
                character.isResident = false;
            }
            ASSERT_TRUE(station.Build(FiveFloors::BunTrolley, {Ground, 35, 8}, FiveFloors::Down));
            StationZone& platform = station.LayPlatform(Ground, 1, side);
            // The line has to be unlocked before the platform can be given to it. Assigning it
            // also provides the formation that is looked up by the platform's key below.
            context.tables.lines[1].SetUnlocked(true);
            ASSERT_TRUE(SetZoneKind(context, platform, context.tables.lines[1]));
            context.formations.FindByKey(platform.GetKey())->SetCars(StarterCars(context, 4));

            const Train& train = FillNextTrain(station, platform.GetKey());
            ASSERT_TRUE(station.game.StepUntil([&] { return train.GetState() == State::DoorsOpen; },
                                               TestStation::Trip));

            for (const TrainCar& car : train.GetCars())
                EXPECT_LE(car.GetToAlight(), 1) << "car " << car.GetIndex();
            for (const Ref<Agent>& passenger : station.map.GetAgents())
                EXPECT_NE(passenger->GetState(), AgentState::Lost);
        }
    }
}

TEST(Train, TakesAWholeCrowdFromThePlatform) {
    TestStation station;
    // Spreads the crowd over the ten cells from x 34 to 43, fifteen on each.
    for (int i = 0; i < 150; ++i) station.AddPassenger({Ground, 34 + i % 10, 9});
    const auto& trains = station.context.fleet.GetTrains();

    ASSERT_TRUE(station.StepUntilEmpty(500));

    EXPECT_GE(station.context.game[GameInt::PeakTrainLoad], 150);
    // Capacity is no limit to boarding: the train leaves with at least five times its nominal
    // load.
    EXPECT_GE(trains.front()->LoadPercent(), 500);
}

TEST(Train, DropsOrdinaryPassengersWhenTheStationIsFullButNotThoseOfACharter) {
    TestStation station;
    station.Add(FiveFloors::BunTrolley, {Ground, 35, 8});
    for (CharacterDefinition& character : station.context.tables.characters) {
        character.state = CharacterState::Known;
        character.firstHour = 0;
    }
    Train& train = FillNextTrain(station, 0);
    // More than the other cars get, so that the front car clearly has people to drop.
    train.GetCars().front().SetToAlight(6);
    while (std::ssize(station.map.GetAgents()) < Agent::MaxAgents)
        station.AddPassenger({Ground, 40, 8}).lock()->PushCommand({.op = AgentCommand::Op::Halt});

    ASSERT_TRUE(
        station.game.StepUntil([&] { return train.GetState() == State::DoorsOpen; }, TestStation::Trip));

    EXPECT_LE(train.GetCars().front().GetToAlight(), 1);
    // The two riders of the charter were let in above the limit. The ordinary passengers left the
    // car's count without being counted as served.
    EXPECT_EQ(station.context.game[GameInt::PassengersServed], train.GetService().passengerCount);
}

TEST(Train, OfACharterBringsItsRidersAndItsGuest) {
    TestStation station;
    GameContext& context = station.context;
    const TrainServiceDefinition& charter = context.tables.charters[0];
    context.game[GameInt::Month] = charter.month;
    // Takes chance out of the guest's coming, so the wait below cannot fail by bad luck.
    context.meter.GetDeveloperSwitches().guestsAlwaysCome = true;
    context.services.Add(charter.id);

    ASSERT_TRUE(
        station.game.StepUntil([&] { return FindFlaggedAgent(station.map) != nullptr; }, TestStation::Trip));
    EXPECT_EQ(FindFlaggedAgent(station.map)->GetTypeIndex(), charter.guest);
    EXPECT_EQ(station.game.CountShown(Shown::ServiceArrival, charter.id), 1);

    ASSERT_TRUE(station.StepUntilEmpty());
    EXPECT_GT(context.game[GameInt::PassengersServed], 1);
    // There is nothing here to satisfy the guest, who therefore goes with a farewell text. The
    // satisfied guest further down leaves without it.
    EXPECT_EQ(station.game.CountShown(Shown::Text, ScriptId::GuestLeaves), 1);
}

TEST(Train, OfACharterBringsAboutAsManyCoinsAsItsOfferSays) {
    TestStation station;
    GameContext& context = station.context;
    const TrainServiceDefinition& charter = context.tables.charters[0];
    context.game[GameInt::Month] = charter.month;
    context.services.Add(charter.id);
    const int64_t offered = context.services.EstimateBudget(charter);

    std::map<const Agent*, int64_t> pennies;  // as they get off
    const auto areAllOff = [&] {
        for (const Ref<Agent>& passenger : station.map.GetAgents())
            if (passenger->HasFlag(AgentFlag::ServiceGuest))
                pennies.try_emplace(passenger.get(), passenger->GetBudget());
        return std::ssize(pennies) == context.services.GetServiceCount(charter);
    };
    ASSERT_TRUE(station.game.StepUntil(areAllOff, TestStation::Trip));

    int64_t brought = 0;
    // Rounds down for each passenger before adding: budgets of 250 and 199 bring 2 + 1 = 3 coins,
    // not 4.
    for (const auto& [passenger, budget] : pennies) brought += budget / 100;
    EXPECT_GT(offered, 0);
    // Budgets vary, so the offer is only an estimate: for 40 offered, anything from 20 to 60 will
    // do.
    EXPECT_NEAR(brought, offered, offered / 2);
}

TEST(Train, WithALocomotiveCarriesItsCharterInTheCarBehindAndAloneNobody) {
    TestStation station;
    GameContext& context = station.context;
    const CarTypeDefinition& locomotive = *std::ranges::find_if(
        context.tables.cars, [](const CarTypeDefinition& car) { return car.HasFlag(CarFlag::Locomotive); });
    TrainFormation& formation = *context.formations.FindByKey(0);
    formation.SetCar(0, locomotive);
    // A locomotive without cars has room for nobody, so the platform counts as not served although
    // a formation is assigned.
    EXPECT_FALSE(context.fleet.IsPlatformServed(0));

    formation.SetCars(StarterCars(context, 3));
    formation.SetCar(0, locomotive);
    // Clears trains put together before the change, so that the next one has the locomotive and
    // two cars.
    context.fleet.Reset();
    const Train& train = FillNextTrain(station, 0);
    ASSERT_TRUE(
        station.game.StepUntil([&] { return train.GetState() == State::DoorsOpen; }, TestStation::Trip));

    EXPECT_EQ(train.GetCars()[0].Capacity(), 0);
    // The locomotive has no capacity, so the car behind it is the first that can set anybody down.
    // It has gone from three to one by the time the doors are open.
    EXPECT_EQ(train.GetCars()[1].GetToAlight(), 1);
    EXPECT_EQ(context.game[GameInt::PassengersServed], train.GetService().passengerCount);
    EXPECT_TRUE(station.StepUntilEmpty());
}

TEST(Guest, WhoIsSatisfiedIsWonAndLeavesByTheGate) {
    TestStation station;
    GameContext& context = station.context;
    station.Add(FiveFloors::BunTrolley, {Ground, 35, 8});
    const TrainServiceDefinition& charter = context.tables.charters[0];
    CharacterDefinition& guest = context.tables.characters[charter.guest];
    guest.satisfactionGoal = {1, 1};
    ASSERT_EQ(guest.state, CharacterState::Unknown);
    // Leaves the guest as the only one aboard for the service, in place of the two riders set by
    // FillNextTrain.
    FillNextTrain(station, 0).GetService() = {.guestCharacterType = guest.id};

    ASSERT_TRUE(
        station.game.StepUntil([&] { return context.game[GameInt::GateExits] == 1; }, TestStation::Trip));

    EXPECT_NE(guest.state, CharacterState::Unknown);
    EXPECT_EQ(station.game.CountShown(Shown::Text, ScriptId::GuestLeaves), 0);
}

TEST(Rush, IsEarnedByBuildingEmptiesTheTrainsAndEnds) {
    FiveFloors station;
    GameContext& context = station.context;
    StatusMeterPanel& meter = context.meter;
    context.formations.FindByKey(0)->SetCars(StarterCars(context, 3));
    ASSERT_TRUE(station.Build(FiveFloors::BunTrolley, {Ground, 35, 8}, FiveFloors::Down));
    // Steps through exactly the length of a rush, so that the ordinary count and the count during
    // the rush cover equal times and can be compared.
    const auto countServedInARushsTime = [&] {
        const int32_t before = context.game[GameInt::PassengersServed];
        station.game.Step(StatusMeterPanel::RushSteps);
        return context.game[GameInt::PassengersServed] - before;
    };
    // Has no effect while the meter is not full, so the count that follows is for ordinary
    // traffic. The missing text confirms it.
    meter.TryStartEvent();
    const int usual = countServedInARushsTime();
    ASSERT_GT(meter.MeterPercent(), 0);
    ASSERT_EQ(station.game.CountShown(Shown::Text, ScriptId::RushBegun), 0);

    meter.AddMeterPercent(100);
    // The added percentage may take some steps to show on the meter, and a rush can start only
    // when it is full.
    ASSERT_TRUE(station.game.StepUntil([&] { return meter.IsMeterFull(); }, 100));
    meter.TryStartEvent();

    EXPECT_GT(countServedInARushsTime(), 2 * usual);
    // The rush is still on at the end of its counted steps and is over within five more. It has
    // used up the meter by then.
    EXPECT_TRUE(meter.HasActiveIndex());
    station.game.Step(5);
    EXPECT_FALSE(meter.HasActiveIndex());
    EXPECT_LT(meter.MeterPercent(), 10);
}

TEST(Timetable, SendsNoTrainAtNightUnlessSomebodyIsStillThere) {
    TestStation station;
    station.SetClock(22);
    station.game.Step(400);
    // Makes sure that night alone brings no train, so the one that comes later is due to the
    // straggler.
    ASSERT_TRUE(station.context.fleet.GetTrains().empty());

    const Ref<Agent> straggler = station.AddPassenger({Ground, 40, 9}).lock();

    ASSERT_TRUE(station.StepUntilEmpty());
    EXPECT_TRUE(straggler->HasFlag(AgentFlag::CrowdPace)) << "left by train";
}

TEST(Timetable, FiveCarsOfOneKindComeMoreOften) {
    TestStation station;
    GameContext& context = station.context;
    // With 100 for the line and 100 for each car, four cars give 100 + 4 * 100 = 500 and five give
    // 600. Five of one kind get 420, which is 70 percent of that; a single different car loses the
    // advantage.
    context.tables.cars[0].intervalSteps = context.tables.cars[1].intervalSteps = 100;
    MapSpotDefinition& line = context.tables.lines[0];
    line.dispatchSteps = 100;

    EXPECT_EQ(TrainFleet::DispatchInterval({context, StarterCars(context, 4), u""}, &line), 500);
    TrainFormation five(context, StarterCars(context, 5), u"");
    EXPECT_EQ(TrainFleet::DispatchInterval(five, &line), 420);
    five.SetCar(3, context.tables.cars[1]);
    EXPECT_EQ(TrainFleet::DispatchInterval(five, &line), 600);
}

TEST(Formations, AreNumberedOnAndRefuseATakenSlotOrAFullTable) {
    TestStation station;
    GameContext& context = station.context;
    FormationTable& formations = context.formations;
    const auto cars = StarterCars(context, 1);
    EXPECT_EQ(formations.CreateFormation(0, cars), nullptr);

    // Uses up a number and frees the slot again. The next formation is Train 03, so names go on
    // counting and are not given out twice.
    formations.Remove(*formations.CreateFormation(1, cars));
    EXPECT_EQ(formations.CreateFormation(1, cars)->GetName(), u"Train 03");
    EXPECT_EQ(formations.CountExisting(), 2);
    // The new formation exists but runs on no platform, so only the one from the start is in use.
    EXPECT_EQ(formations.CountUsed(), 1);

    // Fills the table until no slot is free. A new line needs a formation of its own, so assigning
    // one to the platform must then fail and say why.
    while (const std::optional<int> slot = formations.FirstFreeSlot())
        formations.CreateFormation(*slot, cars);
    StationZone& platform = station.LayPlatform(Ground, 1, FiveFloors::Up);
    EXPECT_FALSE(SetZoneKind(context, platform, context.tables.lines[1]));
    EXPECT_EQ(station.game.CountShown(Shown::Text, ScriptId::NoFormationSlot), 1);
}

}  // namespace
}  // namespace game
