/*
 * Follows passengers through whole visits: they are spawned or put on a cell, the simulation is
 * stepped until the map is empty or a condition holds, and then the counters of facilities, wallet
 * and context are read. Tests built on TestStation start with nobody else about, so they can
 * expect exact counts. A passenger is held as a Ref where its last state is read after it has
 * left, because the map gives up its own hold then.
 */
#include <algorithm>
#include <cstdlib>
#include <set>

#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/Levels.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/scripts/Scripts.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/trains/TrainFleet.h"
#include "tests/game/simulation/TestStation.h"

namespace game {
namespace {

using vorel::Ref;
using vorel::Weak;

constexpr CellPosition Stall{FiveFloors::Ground, 35, 8};
constexpr CellPosition OnPlatform{FiveFloors::Ground, 41, 9};

int FindPassengerOf(GameContext& context, Gender gender) {
    for (const CharacterDefinition& character : context.tables.characters)
        if (character.role == Role::Passenger && character.gender == gender) return character.id;
    // No definition has an id of -1, so a caller must be sure that the tables hold a passenger of
    // this gender.
    return -1;
}

TEST(FirstStation, ATrainBringsSomebodyWhoBuysABun) {
    TestGame game;
    GameContext& context = game.StartOn(FirstStage);
    MapCell* cell = game.FindFreeCell(FiveFloors::BunTrolley);
    ASSERT_EQ(PlaceObject(context, cell, {FiveFloors::BunTrolley}, Pay::Money), Placed::Yes);
    const RatedMapObject& trolley = *cell->GetOccupant();

    ASSERT_TRUE(game.StepUntil([&] { return trolley.GetGrade() > 0; }, StepsPerMonth / 4));
    // Read only after the trolley has been paid for, so its price cannot hide the income that
    // follows.
    const int64_t money = context.wallet.GetMoney();
    EXPECT_TRUE(game.StepUntil([&] { return context.wallet.GetMoney() > money; }, StepsPerMonth / 2));
    EXPECT_TRUE(game.StepUntil([&] { return context.FirstMap().GetAgents().empty(); }, StepsPerMonth));
    // The map emptied because night fell, not because of a lull between two trains.
    EXPECT_FALSE(context.calendar.IsDaytime());
}

TEST(Passenger, ComesFromTheStreetPaysAtTheGateAndTakesATrain) {
    TestStation station;
    CharacterDefinition& resident = station.context.tables.characters[CharacterId::DefaultTraveller];
    resident.state = CharacterState::Known;
    resident.isResident = true;
    // Opens the resident's hours for a single spawn. They are closed again right after it, or the
    // same resident could come a second time while the test steps and spoil the counts.
    resident.firstHour = 0;
    station.context.simulation.SpawnArrivingPassenger();
    resident.firstHour = HoursPerDay;
    ASSERT_EQ(station.map.GetAgents().size(), 1U);
    const Weak<Agent> passenger = station.map.GetAgents().front();

    const RatedMapObject& gate = *station.map.GetObjects(ObjectList::EntryGates).front();
    ASSERT_TRUE(station.game.StepUntil([&] { return gate.GetUseCount() == 1; }, TestStation::Trip));
    // Stepping stopped as soon as the gate counted its first use, so the ticket must have been
    // bought before the gate was passed.
    EXPECT_EQ(Sum(station.map.GetObjects(ObjectList::TicketMachines), &RatedMapObject::GetUseCount), 1);
    const MapSpotDefinition& line =
        station.context.tables.lines[station.map.zones.FindZoneByKey(0)->GetKind()];
    EXPECT_GE(gate.GetPendingIncome(), line.GetLowFare());
    // The resident's percentage raises only the upper bound: with a top fare of 200 and 150
    // percent, up to 300 may be pending.
    EXPECT_LE(gate.GetPendingIncome(), line.GetTopFare() * resident.GetFarePercent() / 100);

    ASSERT_TRUE(station.StepUntilEmpty());
    // The map held the last strong reference, so the weak one expires once the passenger is gone.
    EXPECT_TRUE(passenger.expired());
    EXPECT_EQ(station.context.game[GameInt::PassengersServed], 1);
    // Served but not counted at the gate on the way out, which means that the passenger left by
    // train.
    EXPECT_EQ(station.context.game[GameInt::GateExits], 0);
    EXPECT_EQ(resident.presentCount, 0);
}

TEST(Passenger, WhoFindsNoTicketMachineWalksDownTheStreetAndIsNotCounted) {
    TestStation station;
    CharacterDefinition& resident = station.context.tables.characters[CharacterId::DefaultTraveller];
    resident.state = CharacterState::Known;
    resident.isResident = true;
    resident.firstHour = 0;
    // Walks a copy, because demolishing a machine takes it out of the list that the map keeps.
    for (const RatedMapObject* machine : ToList(station.map.GetObjects(ObjectList::TicketMachines)))
        station.map.RemoveObjectAt(machine->GetAnchorCell(), Removal::Demolish);
    station.context.simulation.SpawnArrivingPassenger();
    resident.firstHour = HoursPerDay;
    const vorel::Ref<Agent> passenger = station.map.GetAgents().at(0);
    const MapCell* entrance = passenger->FindCellUnder();

    ASSERT_TRUE(station.StepUntilEmpty());

    EXPECT_TRUE(passenger->HasFlag(AgentFlag::PassingThrough));
    EXPECT_TRUE(passenger->FindCellUnder()->HasFlag(CellFlag::Entrance));
    // The way out is another entrance than the one they came in by: they walk on down the street
    // instead of turning back.
    EXPECT_NE(passenger->FindCellUnder()->GetX(), entrance->GetX());
    EXPECT_EQ(station.context.game[GameInt::PassengersServed], 0);
    EXPECT_EQ(resident.presentCount, 0);
}

TEST(Passenger, OfTheCrewEarnsGoodwillAndThenLeavesByTheGateForAPoint) {
    TestStation station;
    GameContext& context = station.context;
    const RatedMapObject& trolley = station.Add(FiveFloors::BunTrolley, Stall);
    context.crew.SetSlot(CharacterId::DefaultTraveller, 0);
    // A goal this low is reached with the one trolley there is, so a single visit earns both the
    // goodwill and the point.
    context.tables.characters[CharacterId::DefaultTraveller].satisfactionGoal = {1, 1};
    const int32_t goodwill = context.wallet.GetGoodwill();
    const int32_t points = context.levels.GetPoints();

    station.SendTo(trolley, OnPlatform);

    ASSERT_TRUE(station.StepUntilEmpty());
    EXPECT_EQ(context.wallet.GetGoodwill(), goodwill + 1);
    EXPECT_EQ(context.levels.GetPoints(), points + 1);
    EXPECT_EQ(context.game[GameInt::GateExits], 1);
    EXPECT_EQ(station.game.CountShown(Shown::Text, ScriptId::FirstPoint), 1);
}

TEST(Passenger, PaysFromTheBudgetAndUsesNoKindOfFacilityTwice) {
    TestStation station;
    const RatedMapObject& trolley = station.Add(FiveFloors::BunTrolley, Stall);
    const RatedMapObject& twin = station.Add(FiveFloors::BunTrolley, Stall.Moved(1, 0));
    const RatedMapObject& urn = station.Add(TestStation::TeaUrn, Stall.Moved(8, 0));
    const Ref<Agent> passenger = station.SendTo(trolley, OnPlatform).lock();
    // Money and stamina are made plentiful, so that neither can end the visit early. The twin then
    // stays unused only because its kind has been visited already. The budget must be read after
    // the scaling, as the final sum starts from it.
    passenger->ScaleBudget(1000);
    passenger->ScaleStamina(1000);
    const int32_t budget = passenger->GetBudget();

    ASSERT_TRUE(station.StepUntilEmpty());

    EXPECT_EQ(trolley.GetUseCount(), 1);
    EXPECT_EQ(twin.GetUseCount(), 0);
    EXPECT_EQ(urn.GetUseCount(), 1);
    EXPECT_EQ(passenger->GetBudget(), budget - trolley.ComputePrice() - urn.ComputePrice());
}

TEST(Passenger, AFamousGuestPraisesTheStationOnceAndNotWhileTheStoryEnds) {
    for (const bool isStoryEnding : {false, true}) {
        SCOPED_TRACE(isStoryEnding);
        TestStation station;
        GameContext& context = station.context;
        CharacterDefinition& guest = context.tables.characters[CharacterId::RarestCelebrity];
        guest.state = CharacterState::Known;
        guest.satisfactionGoal = {1, 1};
        // Queues the end of the story behind a wait of a month of steps, so the guest makes the
        // visit while the ending is still pending.
        if (isStoryEnding)
            context.scripts.RunCommandList({{Command::Wait, {StepsPerMonth}}, {Command::FinishStory}});
        const RatedMapObject& trolley = station.Add(FiveFloors::BunTrolley, Stall);
        const RatedMapObject& urn = station.Add(TestStation::TeaUrn, Stall.Moved(8, 0));
        const Ref<Agent> passenger = station.SendTo(trolley, OnPlatform, guest.id).lock();
        passenger->SetFlag(AgentFlag::ServiceGuest);
        passenger->ScaleBudget(1000);
        passenger->ScaleStamina(1000);

        // A message can stay in the queue for many steps and is seen again on each of them.
        // Collecting the sequence numbers in a set counts it once, while a second remark would add
        // a second number.
        std::set<int32_t> remarks;
        ASSERT_TRUE(station.game.StepUntil(
            [&] {
                for (const MessageEntry& entry : context.messages.GetEntries())
                    if (entry.GetMessage().value == guest.id) remarks.insert(entry.GetSequence());
                return station.map.GetAgents().empty();
            },
            2 * TestStation::Trip));
        // Both facilities were used, so there were two occasions for praise and one remark is a
        // real limit.
        ASSERT_EQ(trolley.GetUseCount() + urn.GetUseCount(), 2);
        EXPECT_EQ(remarks.size(), isStoryEnding ? 0U : 1U);
    }
}

TEST(Passenger, IsDrawnBesideThoseWhoWalkTheSameLineButNotAtACounter) {
    // The largest sideways shift in pixels, and further down also the number of steps allowed for
    // losing it at the counter.
    constexpr int Widest = 5;
    TestStation station;
    const RatedMapObject& stall = station.Add(FiveFloors::BunTrolley, {FiveFloors::Ground, 43, 9});
    std::vector<Ref<Agent>> group;
    for (int i = 0; i < 5; ++i) group.push_back(station.SendTo(stall, {FiveFloors::Ground, 34, 9}).lock());
    const auto getShift = [](const Agent& passenger) {
        // Adding the ground height cancels the lift of the floor, which leaves only the shift for
        // drawing. A point of (100, 200) on ground 12 high with feet at (103, 188) gives (3, -12)
        // + (0, 12) = (3, 0).
        return passenger.GetFeet() - passenger.GetPoint() + vorel::IntPair{0, passenger.GroundHeight()};
    };

    station.game.Step(20);
    std::set<int> sides;
    for (const Ref<Agent>& passenger : group) {
        // In the simulation all five stand on the very same point; they differ only in where they
        // are drawn.
        ASSERT_EQ(passenger->GetPoint(), group[0]->GetPoint());
        EXPECT_LE(std::abs(getShift(*passenger).x), Widest);
        sides.insert(getShift(*passenger).x);
    }
    // As many different shifts as passengers: no two are drawn on top of each other.
    EXPECT_EQ(sides.size(), group.size());

    const auto isServed = [](const Ref<Agent>& passenger) {
        return passenger->HasFlag(AgentFlag::InsideObject);
    };
    ASSERT_TRUE(
        station.game.StepUntil([&] { return std::ranges::any_of(group, isServed); }, TestStation::Trip));
    station.game.Step(Widest);
    EXPECT_EQ(getShift(**std::ranges::find_if(group, isServed)), (vorel::IntPair{0, 0}));
}

TEST(Queue, ServesOneAfterTheOtherAndTurnsAwayWhoeverFindsItFull) {
    TestStation station;
    const RatedMapObject& trolley = station.Add(FiveFloors::BunTrolley, Stall);
    const ObjectDefinition& definition = trolley.GetDefinition();
    for (int i = 0; i < 6; ++i) station.SendTo(trolley, OnPlatform);

    int longestQueue = 0;
    // The condition doubles as a probe. It runs while the game is stepped and records the longest
    // queue, which could not be told once everybody has left. Places count from 0, so somebody at
    // place 2 means a queue of three.
    const auto watchUntilEmpty = [&] {
        for (const Agent* waiting : trolley.GetAnchorCell()->GetReservers())
            longestQueue = std::max(longestQueue, waiting->GetQueuePlace() + 1);
        return station.map.GetAgents().empty();
    };
    ASSERT_TRUE(station.game.StepUntil(watchUntilEmpty, 2 * TestStation::Trip));

    EXPECT_EQ(longestQueue, definition.queueLimit);
    // Those at the counter and those who found a place in the queue are served, the rest go
    // without. With one slot and a queue of three, four of the six would buy.
    EXPECT_EQ(trolley.GetUseCount(), definition.userSlotCount + definition.queueLimit);
    EXPECT_EQ(trolley.CountUsers(), 0);
    EXPECT_TRUE(trolley.GetAnchorCell()->GetReservers().empty());
}

TEST(Queue, AtTheWashroomEachGenderWaitsForItsOwnDoor) {
    TestStation station;
    const RatedMapObject& washroom = station.Add(TestStation::Washroom, Stall.Moved(0, 1), FiveFloors::Right);
    const int man = FindPassengerOf(station.context, Gender::Men);
    station.SendTo(washroom, OnPlatform, man);
    station.SendTo(washroom, OnPlatform, man);

    ASSERT_TRUE(station.game.StepUntil([&] { return washroom.CountUsers() > 0; }, TestStation::Trip));
    // Gives the second man time to arrive. There is still one user after that, although the
    // women's side is free, so he waits for the men's door.
    station.game.Step(5);

    EXPECT_EQ(washroom.CountUsers(), 1);
    EXPECT_FALSE(washroom.IsFull(Gender::Women));
    EXPECT_TRUE(station.game.StepUntil([&] { return washroom.GetUseCount() == 2; }, TestStation::Trip));
}

TEST(Passenger, ComesBackIntoSightWhenTheFacilityIsTakenFromAroundThem) {
    TestStation station;
    RatedMapObject& washroom = station.Add(TestStation::Washroom, Stall.Moved(0, 1), FiveFloors::Right);
    const Ref<Agent> user = station.SendTo(washroom, OnPlatform).lock();
    station.SendTo(washroom, OnPlatform);
    // Waits until somebody is really hidden and not just using the washroom, since otherwise the
    // removal would have nobody to bring back.
    ASSERT_TRUE(station.game.StepUntil(
        [&] {
            return washroom.CountUsers() > 0 &&
                   std::ranges::any_of(station.map.GetAgents(), [](const auto& agent) {
                       return agent->HasFlag(AgentFlag::HiddenInside);
                   });
        },
        TestStation::Trip));

    // The washroom reference is not to be used from here on; what follows looks at the passengers
    // alone.
    ASSERT_TRUE(RemoveAt(station.context, washroom.GetAnchorCell()));
    station.game.Step();

    for (const Ref<Agent>& passenger : station.map.GetAgents()) {
        EXPECT_FALSE(passenger->HasFlag(AgentFlag::HiddenInside));
        EXPECT_EQ(passenger->GetAlpha(), 255);
    }
    EXPECT_TRUE(station.StepUntilEmpty());
}

TEST(Passenger, GetsNothingFromASoldOutStall) {
    TestStation station;
    RatedMapObject& trolley = station.Add(FiveFloors::BunTrolley, Stall);
    // Leaves exactly one portion: from a stock of 20, 19 are taken. The first buyer empties the
    // stall and closes it for the second.
    trolley.ConsumeStock(trolley.GetStock() - 1);
    station.SendTo(trolley, OnPlatform);
    station.SendTo(trolley, OnPlatform);

    ASSERT_TRUE(station.StepUntilEmpty());

    EXPECT_EQ(trolley.GetUseCount(), 1);
    EXPECT_FALSE(trolley.IsOpen());
}

TEST(Passenger, FromTheStreetIsTurnedAwayAtNight) {
    TestStation station;
    station.SetClock(22, 30);
    const RatedMapObject& gate = *station.map.GetObjects(ObjectList::EntryGates).front();
    const Ref<Agent> late = station.SendTo(gate, gate.GetAnchorCell()->GetPosition().Moved(0, -1)).lock();
    // Set by hand, because this passenger is put in front of the gate instead of being spawned
    // from the street.
    late->SetFlag(AgentFlag::Departing);

    ASSERT_TRUE(station.StepUntilEmpty());

    EXPECT_TRUE(late->HasFlag(AgentFlag::Leaving));
    EXPECT_EQ(gate.GetUseCount(), 0);
}

TEST(Passenger, WalksHomeWhenThePlatformLosesItsTrain) {
    TestStation station;
    std::vector<Ref<Agent>> waiting;
    for (int i = 0; i < 40; ++i) waiting.push_back(station.AddPassenger(OnPlatform).lock());
    station.game.Step(100);

    // Both calls are needed: one takes the formation off the platform, the other clears the trains
    // already under way, which could still pick up those waiting.
    station.context.formations.FindByKey(0)->Unassign();
    station.context.fleet.Reset();

    ASSERT_TRUE(station.StepUntilEmpty());

    // Everybody ended on an entrance cell, so nobody was carried off by a train.
    for (const Ref<Agent>& passenger : waiting)
        EXPECT_TRUE(passenger->FindCellUnder()->HasFlag(CellFlag::Entrance));
}

TEST(Passenger, WalksFasterAtNightAndOnACarpet) {
    const auto stepsToCross = [](int hour, bool carpet) {
        TestStation station;
        if (carpet)
            PlaceArea(station.context,
                      station.Cell(FiveFloors::Ground, 33, 9),
                      station.Cell(FiveFloors::Ground, 43, 9),
                      {TestStation::RedCarpet},
                      Pay::Nothing);
        station.SetClock(hour);
        const Ref<Agent> walker = station.AddPassenger({FiveFloors::Ground, 33, 9}).lock();
        walker->PushCommand(AgentCommand::Step(station.Cell(FiveFloors::Ground, 43, 9).GetScreenPoint()));
        walker->PushCommand(AgentCommand::End());
        int steps = 0;
        while (walker->Tick()) ++steps;
        return steps;
    };
    EXPECT_NEAR(stepsToCross(12, false), 150, 1);  // ten cells of 33.5 pixels at 2.23
    // 335 pixels in 120 steps are about 2.79 a step, a quarter faster than on the bare floor. At
    // night 100 steps make 3.35, which is half as fast again.
    EXPECT_NEAR(stepsToCross(12, true), 120, 1);
    EXPECT_NEAR(stepsToCross(23, false), 100, 1);
}

TEST(Commands, AHalfTurnTakesThreeStepsAndAWaitOfOneNone) {
    TestStation station;
    const Ref<Agent> passenger = station.AddPassenger(OnPlatform).lock();
    passenger->PushCommand(AgentCommand::Turn(FiveFloors::Up));
    passenger->PushCommand(AgentCommand::Wait(1, AgentCommand::Stance::Still));
    passenger->PushCommand(AgentCommand::End());

    EXPECT_TRUE(passenger->Tick());
    EXPECT_EQ(passenger->GetDirection(), FiveFloors::Right);
    EXPECT_TRUE(passenger->Tick());
    // The third tick completes the turn from Down over Right to Up, passes the wait of one and
    // reaches the end command, all at once. A wait that took a tick of its own would return true
    // here.
    EXPECT_FALSE(passenger->Tick());
    EXPECT_EQ(passenger->GetDirection(), FiveFloors::Up);
}

}  // namespace
}  // namespace game
