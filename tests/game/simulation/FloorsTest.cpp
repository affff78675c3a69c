/*
 * Sends passengers over stairs, steps and lifts between the floors of a test station and checks
 * what they do on the way. A test builds the links, lets SendTo or AddPassenger put somebody on
 * the map, then steps the game until a condition holds or the limit runs out. Visits are read from
 * the stall's use count. Agents are held by Ref where a test still looks at them after they have
 * left the map.
 */
#include <cstdlib>

#include "game/data/messages/MessageQueue.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/routes/UpperEnd.h"
#include "game/simulation/facilities/Elevator.h"
#include "tests/game/simulation/TestStation.h"

namespace game {
namespace {

using vorel::Ref;

constexpr int Ground = FiveFloors::Ground;
constexpr CellPosition Downstairs{Ground, 33, 16};
constexpr CellPosition Shaft{Ground, 40, 15};

/// Halls over the second and third area of the ground floor and those above it, with a stall on the top one.
struct Halls : TestStation {
    explicit Halls(int topFloor = Ground + 1) {
        for (int floor = Ground; floor <= topFloor; ++floor) {
            // The first area of the ground floor stays platform, so passengers have somewhere to
            // arrive and leave; on the floors above, it is hall like the rest.
            if (floor > Ground) LayHall(floor, 0);
            LayHall(floor, 1);
            LayHall(floor, 2);
        }
        stall = &Add(BunTrolley, {topFloor, 33, 13});
    }

    void AddLift(int topFloor, int rotation = Down) {
        // A piece of lift joins its floor to the one above, so the top floor gets none. For two
        // floors up, pieces stand on Ground and Ground + 1 and form one elevator.
        for (int floor = Ground; floor < topFloor; ++floor) Add(Lift, {floor, Shaft.x, Shaft.y}, rotation);
    }

    // Points at a facility on this map, so it must not be used once that map has been replaced by
    // a reload.
    RatedMapObject* stall;
};

TEST(Stairs, CarryPeopleUpAndDownWithoutAJumpWhicheverWayTheyFace) {
    for (const int stairs : {FiveFloors::Stairs, FiveFloors::Escalator}) {
        for (int facing = 0; facing < 4; ++facing) {
            SCOPED_TRACE(testing::Message() << "object " << stairs << ", facing " << facing);
            Halls station;
            station.Add(stairs, {Ground, 39, 17}, facing);
            const Ref<Agent> passenger = station.SendTo(*station.stall, Downstairs).lock();

            int height = passenger->GroundHeight(), greatestJump = 0;
            const auto hasBeenUpAndDown = [&] {
                // Measured before the condition is evaluated, so the last step counts too. The
                // difference is between one step and the next.
                greatestJump = std::max(greatestJump, std::abs(passenger->GroundHeight() - height));
                height = passenger->GroundHeight();
                // The floor alone isn't enough: on the stairs a passenger may already count as
                // being on the ground floor, so the flag has to be clear as well.
                return station.stall->GetUseCount() == 1 && passenger->GetFloor() == Ground &&
                       !passenger->HasFlag(AgentFlag::OnFloorLink);
            };
            ASSERT_TRUE(station.game.StepUntil(hasBeenUpAndDown, TestStation::Trip));

            EXPECT_LE(greatestJump, 8);
            EXPECT_TRUE(station.StepUntilEmpty());
        }
    }
}

TEST(Stairs, ShowTheirRidersFromEitherFloorAndCoverNobodyWhoClimbsAway) {
    constexpr int BesideTheUpperFlight = 60;  // pixels above the lower floor
    for (const int stairs : {FiveFloors::Stairs, FiveFloors::Escalator}) {
        for (const int facing : {FiveFloors::Right, FiveFloors::Down}) {
            for (const int shownFloor : {Ground, Ground + 1}) {
                SCOPED_TRACE(testing::Message()
                             << "object " << stairs << ", facing " << facing << ", floor " << shownFloor);
                Halls station;
                const MapCell& lowerEnd = *station.Add(stairs, {Ground, 39, 17}, facing).GetAnchorCell();
                // The newest link comes last, so it is taken right after the stairs are built; the
                // check below confirms that it is theirs.
                const FacingAnchor& link = station.map.links.GetLinkRecords().back();
                ASSERT_EQ(link.definitionId, stairs);
                const Ref<Agent> passenger = station.SendTo(*station.stall, Downstairs).lock();
                station.context.shownFloors.ShowFloor(shownFloor);

                int stepsOnStairs = 0;
                const auto checkStep = [&] {
                    const bool rides = passenger->HasFlag(AgentFlag::OnFloorLink);
                    // A rider is visible from both floors, anybody else just from the floor they
                    // are on.
                    EXPECT_EQ(passenger->IsInSight(), rides || passenger->GetFloor() == shownFloor);
                    if (!rides) return station.stall->GetUseCount() == 1 && passenger->GetFloor() == Ground;
                    ++stepsOnStairs;
                    passenger->UpdateDepth();
                    const int height = passenger->GroundHeight() - station.map.FloorOffsetPixels(Ground);
                    // Up to a height of 59 the rider is compared with the lower end of the stairs,
                    // from 60 on with the upper end. A smaller depth than that cell's draw key
                    // would put the stairs in front of the rider.
                    const MapCell& beneath = height < BesideTheUpperFlight ? lowerEnd : *FindUpperEnd(link);
                    EXPECT_GT(passenger->GetDepth(), beneath.GetDrawKey()) << "at a height of " << height;
                    return false;
                };
                ASSERT_TRUE(station.game.StepUntil(checkStep, TestStation::Trip));
                // Proves that the passenger did ride, since the depth check is skipped for steps
                // off the stairs.
                EXPECT_GT(stepsOnStairs, 40);
            }
        }
    }
}

TEST(Stairs, SayThatTheyBeginOneFloorLowerWhereNothingLiesAbove) {
    Halls station;
    // The station has halls up to Ground + 1, so stairs from there would lead to a floor that
    // isn't laid.
    EXPECT_FALSE(station.Build(FiveFloors::Stairs, {Ground + 1, 39, 17}, FiveFloors::Down));
    EXPECT_TRUE(station.context.messages.HasTextMessage(u"It leads up, so hide this floor and begin below."));
}

TEST(Stairs, ThatAreGoneAreNotClimbedByThoseWhoWereOnTheirWay) {
    Halls station;
    RatedMapObject& stairs = station.Add(FiveFloors::Stairs, {Ground, 42, 17});
    const Ref<Agent> passenger = station.SendTo(*station.stall, Downstairs).lock();
    // Long enough to set out, too short to reach the stairs, so the planned route still leads over
    // them when they go.
    station.game.Step(20);

    ASSERT_TRUE(RemoveAt(station.context, stairs.GetAnchorCell()));

    // StepUntil returns false when the limit runs out, so here false is the wanted result: at no
    // step was the passenger on another floor.
    EXPECT_FALSE(station.game.StepUntil([&] { return passenger->GetFloor() != Ground; }, TestStation::Trip));
    EXPECT_TRUE(station.map.GetAgents().empty());
}

TEST(Stairs, HaveTheLightOfTheirFootAtBothEnds) {
    TestStation station;
    station.LayHall(Ground + 1, 0);
    station.Add(FiveFloors::Stairs, {Ground, 40, 9}, FiveFloors::Right);
    station.Add(BunTrolley, {Ground, 34, 9});
    const FacingAnchor& link = station.map.links.GetLinkRecords().back();

    EXPECT_TRUE(station.Cell(Ground, 40, 9).IsUnderSky());
    // The upper end lies in a hall, yet it takes its light from the foot on the open platform; the
    // hall cell beside it stays dark.
    EXPECT_TRUE(FindUpperEnd(link)->IsUnderSky());
    EXPECT_FALSE(station.Cell(Ground + 1, 43, 9).IsUnderSky()) << "the hall above";
    EXPECT_TRUE(station.Cell(Ground, 34, 9).IsUnderSky()) << "a stall on the platform";
}

TEST(Stairs, AreLitInPartWhereTheyStandHalfInAHall) {
    TestStation station;
    // Platform meets hall just where the stairs will stand, so half of their foot is in the open.
    // Both ends must then give 50, while plain platform gives 100 and plain hall 0.
    station.LayPlatform(Ground, 1, FiveFloors::Up);
    station.LayHall(Ground, 2);
    for (int area = 0; area < 3; ++area) station.LayHall(Ground + 1, area);
    station.Add(FiveFloors::Stairs, {Ground, 40, 17}, FiveFloors::Right);
    const MapCell& foot = station.Cell(Ground, 40, 17);

    EXPECT_EQ(foot.GetPercentUnderSky(), 50);
    EXPECT_EQ(FindUpperEnd(station.map.links.GetLinkRecords().back())->GetPercentUnderSky(), 50);
    EXPECT_EQ(station.Cell(Ground, 34, 9).GetPercentUnderSky(), 100) << "bare platform";
    EXPECT_EQ(station.Cell(Ground, 34, 19).GetPercentUnderSky(), 0) << "bare hall";
}

TEST(Steps, LeadFromThePlatformOverTheCrossingToAHallAndBack) {
    TestStation station;
    station.LayHall(Ground, 1);
    const RatedMapObject& stall = station.Add(FiveFloors::BunTrolley, {Ground, 40, 13});
    const Ref<Agent> passenger = station.SendTo(stall, {Ground, 40, 9}).lock();

    ASSERT_TRUE(station.StepUntilEmpty());

    EXPECT_EQ(stall.GetUseCount(), 1);
    // Can still be asked after the station has emptied, because the Ref keeps the agent alive.
    EXPECT_TRUE(passenger->HasFlag(AgentFlag::CrowdPace)) << "left by train";
}

TEST(Lift, TakesSeveralOverTwoFloorsAndBringsThemBack) {
    for (const int rotation : {FiveFloors::Right, FiveFloors::Down}) {
        SCOPED_TRACE(rotation);
        Halls station(Ground + 2);
        station.AddLift(Ground + 2, rotation);
        // The two pieces, one above the other, must work as a single elevator.
        ASSERT_EQ(station.map.links.GetElevators().size(), 1U);
        std::vector<Ref<Agent>> riders;
        for (int i = 0; i < 3; ++i)
            riders.push_back(station.SendTo(*station.stall, Downstairs.Moved(i, 0)).lock());

        ASSERT_TRUE(station.StepUntilEmpty());

        EXPECT_EQ(station.stall->GetUseCount(), 3);
        for (const Ref<Agent>& rider : riders) {
            EXPECT_TRUE(rider->HasFlag(AgentFlag::CrowdPace)) << "left by train";
            // A rider who stayed hidden after getting out would be left invisible.
            EXPECT_FALSE(rider->HasFlag(AgentFlag::HiddenInside));
        }
        EXPECT_EQ(station.map.links.GetElevators().front()->GetState(), Elevator::State::Idle);
    }
}

TEST(Lift, IsWalkedRoundByThoseWhoPass) {
    Halls station;
    station.AddLift(Ground + 1);
    // Start, shaft and stall share a row, with the shaft at column 40 between 35 and 44, so the
    // straight way would lead through it.
    const RatedMapObject& stall = station.Add(BunTrolley, {Ground, 44, Shaft.y});
    const Ref<Agent> passenger = station.SendTo(stall, {Ground, 35, Shaft.y}).lock();

    ASSERT_TRUE(station.game.StepUntil(
        [&] {
            // Stands inside the condition so that it is checked at each step and not just on
            // arrival.
            EXPECT_NE(passenger->FindCellUnder()->GetKind(), ObjectKind::Lift);
            return stall.GetUseCount() == 1;
        },
        TestStation::Trip));
}

TEST(Lift, AnswersCallsInTheirOrderAndEachOnce) {
    Halls station(Ground + 2);
    station.AddLift(Ground + 2);
    Elevator& lift = *station.map.links.GetElevators().front();
    // The top floor is called twice. The second call finds the first still waiting and adds
    // nothing, so the lift stops there once and then on the floor below.
    for (const int floor : {Ground + 2, Ground + 1, Ground + 2}) lift.Call(floor);

    std::vector<int> stops;
    for (int step = 0; step < 200; ++step) {
        lift.Update();
        // Counts a stop at the first tick with open doors; later ticks of the same stop would list
        // it again.
        if (lift.GetState() != Elevator::State::DoorsOpen || lift.GetStateTicks() > 0) continue;
        stops.push_back(lift.GetCurrentFloor());
        // The cell on the floor reached must be linked to this lift, or nobody could board there.
        EXPECT_EQ(station.Cell(stops.back(), Shaft.x, Shaft.y).GetOccupant()->GetLinkedObject(), &lift);
    }

    EXPECT_EQ(stops, (std::vector{Ground + 2, Ground + 1}));
}

TEST(Lift, BringsALoneRiderOnAfterALoad) {
    Halls station;
    station.AddLift(Ground + 1);
    // Copied before the reload, because the stall is looked up by position on the new map.
    const CellPosition stall = station.stall->GetAnchorCell()->GetPosition();
    // Held weakly, so the test doesn't keep the agent of the old map alive past the reload.
    const vorel::Weak<Agent> rider = station.SendTo(*station.stall, Downstairs);
    ASSERT_TRUE(station.game.StepUntil([&] { return rider.lock()->GetState() == AgentState::InLift; },
                                       TestStation::Trip));

    const GridMap& loaded = station.game.SaveAndReload().FirstMap();

    const RatedMapObject& upstairs = *loaded.RequireCell(stall).GetOccupant();
    EXPECT_TRUE(station.game.StepUntil([&] { return upstairs.GetUseCount() == 1; }, TestStation::Trip));
}

TEST(Lift, PutsItsRidersOutWhenItIsRemoved) {
    Halls station;
    station.AddLift(Ground + 1);
    const Ref<Agent> rider = station.SendTo(*station.stall, Downstairs).lock();
    ASSERT_TRUE(
        station.game.StepUntil([&] { return rider->HasFlag(AgentFlag::HiddenInside); }, TestStation::Trip));

    // Removing the piece while somebody is inside must let the rider out; one left hidden inside
    // would keep the station from ever emptying.
    ASSERT_TRUE(RemoveAt(station.context, &station.map.RequireCell(Shaft)));

    EXPECT_FALSE(rider->HasFlag(AgentFlag::HiddenInside));
    EXPECT_TRUE(station.StepUntilEmpty());
}

TEST(Passenger, CutOffUpstairsGoesOnWhenAWayIsBuilt) {
    Halls station;
    const Ref<Agent> passenger = station.AddPassenger({Ground + 1, 35, 15}).lock();
    station.game.Step(300);
    // Without a way down the passenger has to be lost first, so that the stairs are what sets them
    // going again.
    ASSERT_EQ(passenger->GetState(), AgentState::Lost);

    station.Add(FiveFloors::Stairs, {Ground, 39, 17});

    ASSERT_TRUE(station.StepUntilEmpty());
    EXPECT_EQ(passenger->GetFloor(), Ground);
}

TEST(Passenger, CutOffUpstairsGivesUpWhenTheStationCloses) {
    Halls station;
    // Two hours before the hour expected at the end. No stairs are built, so the map can empty
    // only if the passenger gives up.
    station.SetClock(20);
    station.AddPassenger({Ground + 1, 35, 15});

    ASSERT_TRUE(station.StepUntilEmpty());

    EXPECT_EQ(station.context.calendar.CurrentHour(), 22);
}

}  // namespace
}  // namespace game
