/*
 * Checks placing, moving, removing and running facilities on a small test station, where a
 * position is a floor, a column and a row. CanPlaceAt, CheckPlacement, FindBlockedFronts and
 * FindNearestPlace are asked what would happen, while PlaceObject, PlaceArea, MoveObject and
 * RemoveAt change the map and keep wallet, stock and goods in step with it. The later tests drive
 * the simulation with game.Step and StepUntil and read the effect off the facility, the wallet or
 * the notices shown. Definitions live in the context's tables and are shared by facilities of one
 * type, so changing one there changes them all for that station.
 */
#include "game/context/accounts/Wallet.h"
#include "game/context/saving/Records.h"
#include "game/data/goods/GoodsDeeds.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/ids/TemplateId.h"
#include "game/data/messages/MessageQueue.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/building/PlaceSearch.h"
#include "tests/game/simulation/TestStation.h"

namespace game {
namespace {

constexpr int Ground = FiveFloors::Ground;
constexpr int Trolley = FiveFloors::BunTrolley;
// Lies on the platform: two rows further on is the platform's edge and three rows further on the
// track, which the placement cases rely on.
constexpr CellPosition Stall{Ground, 35, 8};
// Is hall ground only after LayHall(Ground, 1), so a test must lay that hall before it builds
// here.
constexpr CellPosition InHall{Ground, 38, 14};

// Returns a reference into the context's table, so AddCount on the result changes the stock that
// the game itself sees. The search result is dereferenced unchecked: the table must hold goods
// with this use.
GoodsDefinition& FindGoods(GameContext& context, GoodsUse use) {
    return *std::ranges::find(context.tables.goods, use, &GoodsDefinition::use);
}

TEST(Placement, NeedsRoomOnEveryFloorThatItTouches) {
    TestStation station;
    station.LayHall(Ground, 1);
    station.LayHall(Ground + 1, 0);
    station.LayHall(Ground + 1, 1);
    station.Add(Trolley, Stall);
    station.Add(FiveFloors::Stairs, {Ground, 37, 15}, FiveFloors::Right);
    station.Add(FiveFloors::Lift, {Ground, 43, 15});

    // The placements are only asked about, not built, so the cases don't influence each other and
    // may stand in any order. Footprints reach back from the anchor: a soup counter anchored one
    // column and one row past the stall still overlaps it, and one anchored at 0, 0 would leave
    // the map. A lift is two columns wide, so next to the one at column 43, column 42 collides and
    // column 41 fits.
    const struct {
        const char* name;
        Placement placement;
        CellPosition at;
        bool fits;
    } cases[] = {
        {"on the platform", {Trolley}, Stall.Moved(1, 0), true},
        {"on another", {Trolley}, Stall, false},
        {"half on another", {FiveFloors::SoupCounter}, Stall.Moved(1, 1), false},
        {"on the platform's edge", {Trolley}, Stall.Moved(0, 2), false},
        {"on the track", {Trolley}, Stall.Moved(0, 3), false},
        {"in the map's corner", {FiveFloors::SoupCounter}, {Ground, 0, 0}, false},
        {"at the foot of stairs", {Trolley}, {Ground, 38, 15}, false},
        {"beside stairs", {Trolley}, {Ground, 37, 16}, true},
        {"stairs to a closed floor", {FiveFloors::Stairs, FiveFloors::Right}, {Ground + 1, 40, 10}, false},
        {"stairs in the map's corner", {FiveFloors::Stairs, FiveFloors::Down}, {Ground, 0, 0}, false},
        {"a lift where one is", {FiveFloors::Lift}, {Ground, 43, 15}, false},
        {"a lift half on another", {FiveFloors::Lift}, {Ground, 42, 15}, false},
        {"a lift beside another", {FiveFloors::Lift}, {Ground, 41, 15}, true},
        {"a lift on the top floor", {FiveFloors::Lift}, {Ground + 2, 41, 15}, false},
        {"an opening upstairs", {ObjectId::FloorOpening}, {Ground + 1, 40, 14}, true},
        {"an opening in the ground", {ObjectId::FloorOpening}, {Ground, 40, 14}, false},
    };
    for (const auto& c : cases) {
        // Adds the case's name to a failure, which would otherwise show only two differing
        // booleans.
        SCOPED_TRACE(c.name);
        EXPECT_EQ(CanPlaceAt(station.context, station.map.RequireCell(c.at), c.placement), c.fits);
    }
}

TEST(Placement, TellsWhatIsInTheWayAndOnWhichFloor) {
    TestStation station;
    station.LayHall(Ground, 1);
    station.LayHall(Ground + 1, 0);
    station.LayHall(Ground + 1, 1);
    // Stairs built at column 40 and facing right need cells on the floor above too; column 37 up
    // there is one of them, and the stall added below occupies it.
    const CellPosition stairs{Ground, 40, 15}, upstairs{Ground + 1, 37, 15};
    station.Add(Trolley, upstairs);

    const std::vector<NeededCell> needed = CheckPlacement(
        station.context, station.map.RequireCell(stairs), {FiveFloors::Stairs, FiveFloors::Right});
    // The result lists free cells as well as blocked ones, so the blocked one must be the stall's
    // cell upstairs and no other.
    for (const NeededCell& cell : needed) EXPECT_EQ(cell.isFree, !(cell.at == upstairs));

    EXPECT_FALSE(station.Build(FiveFloors::Stairs, stairs, FiveFloors::Right));
    // The floor in the message counts the ground floor as 1F, so Ground + 1 reads as 2F.
    EXPECT_TRUE(station.context.messages.HasTextMessage(u"In the way: Bun Trolley (2F)"));
}

/// The stalls that would have to go for stairs to the closed floor above.
std::vector<const RatedMapObject*> ListObstaclesToStairs(const TestStation& station) {
    const auto way = FindWayToClosedFloor(station.context, Ground + 1);
    // A null result means that no stairs fit even after clearing stalls away. Throwing keeps that
    // apart from an empty list, which means that the way is already free.
    if (!way) throw vorel::Error("no stairs could ever lead there");
    return way->inTheWay;
}

TEST(PlaceSearch, NamesWhatMustMoveBeforeAFullPlatformHasRoomForStairs) {
    TestStation station;
    EXPECT_TRUE(ListObstaclesToStairs(station).empty());

    // Asks anew for each cell, so stalls set down earlier in the loop count as obstacles for the
    // later ones. The stalls go straight onto the map, without a Pay as PlaceObject would want.
    for (const MapCell* cell : station.map.GetFloorCells(Ground))
        if (CanPlaceAt(station.context, *cell, {Trolley}))
            station.map.PlaceDefinitionUnrotated(Trolley, cell->GetPosition());
    const auto obstacles = ListObstaclesToStairs(station);
    // Must stop the test here: with an empty list the loop below would remove nothing and the last
    // check would pass without proving anything.
    ASSERT_FALSE(obstacles.empty());

    // Each stall's anchor is read before that stall is removed; the pointers are not used again
    // afterwards, and the final check asks for a fresh list.
    for (const RatedMapObject* stall : obstacles)
        ASSERT_TRUE(RemoveAt(station.context, stall->GetAnchorCell()));
    EXPECT_TRUE(ListObstaclesToStairs(station).empty());
}

TEST(PlaceSearch, FindsTheNearestFreePlaceAndTurnsStairsForIt) {
    TestStation station;
    station.LayHall(Ground + 1, 0);
    station.Add(Trolley, Stall);
    const auto find = [&](const Placement& placement) {
        // Dereferenced at once, so this helper suits only searches that are bound to find a place.
        // The predicate accepts any cell, which leaves the choice to the search's own rules.
        return *FindNearestPlace(
            station.context, station.map.RequireCell(Stall), placement, [](const MapCell&) { return true; });
    };
    // With the stall itself at column 35, row 8, the nearest place is column 34 in the same row.
    EXPECT_EQ(find({Trolley}).anchor->GetPosition(), Stall.Moved(-1, 0)) << "neither behind it nor before it";

    const Placement across = {FiveFloors::Stairs, FiveFloors::Down};
    const PossiblePlace place = find(across);
    EXPECT_TRUE(place.inTheWay.empty());
    // The wanted rotation is a preference that the search may give up. A caller must therefore
    // build with place.rotation, as the next check does, and not with the rotation it asked for.
    EXPECT_NE(place.rotation, across.rotation) << "the platform is too narrow";
    EXPECT_TRUE(CanPlaceAt(station.context, *place.anchor, {across.definitionId, place.rotation}));
}

TEST(PlaceSearch, KeepsClearOfWherePeopleComeIn) {
    TestStation station;
    for (const int wayIn : {+ObjectId::WayOutMat, +ObjectId::Threshold}) {
        // Takes the first ground floor cell whose tile is the entrance in question; the station
        // must have one of each kind, as the result is dereferenced.
        const MapCell& from = *station.map.FindCellInRect(
            Ground, [wayIn](const MapCell& cell) { return cell.GetTileId() == wayIn; });
        const PossiblePlace place =
            *FindNearestPlace(station.context, from, {Trolley}, [](const MapCell&) { return true; });
        const int columns = std::abs(place.anchor->GetX() - from.GetX());
        const int rows = std::abs(place.anchor->GetY() - from.GetY());
        // The larger of the two distances must exceed 1, which rules out the entrance cell and the
        // eight around it. An anchor one column and one row away gives 1 and fails; two columns
        // away in the same row gives 2 and passes.
        EXPECT_GT(std::max(columns, rows), 1) << wayIn;
    }
}

TEST(PlaceSearch, LeavesAFullFloorForTheNext) {
    TestStation station;
    station.LayHall(Ground + 1, 0);
    // Fills the ground floor until no cell takes another stall, so that the search has to go on to
    // the hall laid above.
    for (const MapCell* cell : station.map.GetFloorCells(Ground))
        if (CanPlaceAt(station.context, *cell, {Trolley}))
            station.map.PlaceDefinitionUnrotated(Trolley, cell->GetPosition());

    const auto place = FindNearestPlace(
        station.context, station.map.RequireCell(Stall), {Trolley}, [](const MapCell&) { return true; });
    ASSERT_TRUE(place);
    // The search can also return a place with stalls still in the way; an empty list shows that it
    // preferred the free floor above to clearing one here.
    EXPECT_TRUE(place->inTheWay.empty());
    EXPECT_EQ(place->anchor->GetFloor(), Ground + 1);
}

TEST(PlaceSearch, KeepsAllFrontsFree) {
    TestStation station;
    station.Add(Trolley, Stall);
    const auto findNext = [&] {
        return FindNearestPlace(
            station.context, station.map.RequireCell(Stall), {Trolley, FiveFloors::Down}, [](const MapCell&) {
                return true;
            });
    };
    // Starts at 1 for the stall added above, which the loop doesn't build.
    int built = 1;
    // Ends when no place is found or when the next one would need something cleared away. It
    // builds with the rotation that the search returned, since that may differ from the one asked
    // for.
    for (auto next = findNext(); next && next->inTheWay.empty(); next = findNext(), ++built) {
        const BlockedFronts blocked =
            FindBlockedFronts(station.context, *next->anchor, {Trolley, next->rotation});
        // Checked before building, because the new stall could have its own front blocked or stand
        // before the front of a neighbour.
        ASSERT_TRUE(!blocked.own && blocked.others.empty());
        station.Add(Trolley, next->anchor->GetPosition(), next->rotation);
    }
    // Guards against a search that gives up early, which the loop above would accept.
    EXPECT_GT(built, 10);
    for (const MapCell* cell : station.map.GetFloorCells(Ground))
        for (const int rotation : {FiveFloors::Right, FiveFloors::Down}) {
            // The counterpart to the loop above: a cell that still has room for a stall must have
            // been passed over for a reason, namely that building there would block a front.
            if (!CanPlaceAt(station.context, *cell, {Trolley, rotation})) continue;
            const BlockedFronts blocked = FindBlockedFronts(station.context, *cell, {Trolley, rotation});
            EXPECT_TRUE(blocked.own || !blocked.others.empty()) << cell->GetX() << ", " << cell->GetY();
        }
}

TEST(PlaceSearch, KeepsAFrontFreeOnGroundThatDoesNotSuitIt) {
    TestStation station;
    GameContext& context = station.context;
    // Makes the platform the wrong ground for stalls, so the search can't rely on a place that
    // suits the stall in full and must still look after its front.
    context.tables.objects[Trolley].floorNeed = FloorNeed::Hall;
    const auto isOnPlatform = [](const MapCell& cell) {
        // Leaves the occupant out, so that the kind is that of the ground and not of something
        // standing on it.
        return cell.GetKindEx(Occupant::Excluded) == ObjectKind::Platform;
    };
    int besideFence = 0;
    for (const MapCell* cell : station.map.GetFloorCells(Ground))
        for (int rotation = 0; rotation < vorel::GridDirection::Count; ++rotation) {
            const Placement wanted = {Trolley, rotation};
            // Keeps just those platform cells where a stall has room but its own front would be
            // blocked in this rotation. From these the search has to move or turn the stall.
            if (!isOnPlatform(*cell) || !CanPlaceAt(context, *cell, wanted) ||
                !FindBlockedFronts(context, *cell, wanted).own)
                continue;
            ++besideFence;
            const PossiblePlace place = *FindNearestPlace(context, *cell, wanted, isOnPlatform);
            EXPECT_FALSE(FindBlockedFronts(context, *place.anchor, {Trolley, place.rotation}).own);
        }
    // Without a single such start the loop would have checked nothing.
    EXPECT_GT(besideFence, 0);
}

TEST(Building, CostsMoneyOrTokensAndOneOfTheStock) {
    FiveFloors station;
    GameContext& context = station.context;
    Wallet& wallet = context.wallet;
    const ObjectDefinition& trolley = context.tables.objects[Trolley];
    const auto place = [&](int column, Pay pay) {
        return PlaceObject(context, station.map.GetCell(Stall.Moved(column, 0)), {Trolley}, pay);
    };
    // The steps below count on exactly two: one bought with money, one with tokens, and none left
    // for the third attempt.
    ASSERT_EQ(trolley.GetStock(), 2);

    // Leaves exactly the price of one trolley: subtracting money minus price from money gives the
    // price, so the purchase must bring the wallet to 0.
    wallet.SubtractMoney(wallet.GetMoney() - trolley.GetNextPrice());
    EXPECT_EQ(place(0, Pay::Money), Placed::Yes);
    EXPECT_EQ(wallet.GetMoney(), 0);

    wallet.SubtractTokens(wallet.GetTokens());
    // Both refusals must leave the stock alone. One trolley is left at this point, and if a failed
    // attempt took it, the purchase with tokens below would be out of stock.
    EXPECT_EQ(place(1, Pay::Money), Placed::TooLittleMoney);
    EXPECT_EQ(place(1, Pay::Tokens), Placed::TooFewTokens);
    // The price in tokens is a tenth of that in money, so a price of 200 would be 20 tokens. It is
    // read again here because it is the price of the next one, after one has been built.
    wallet.AddTokens(trolley.GetNextPrice() / 10);
    EXPECT_EQ(place(1, Pay::Tokens), Placed::Yes);
    EXPECT_EQ(wallet.GetTokens(), 0);

    // Stock counts even where nothing is paid. Removing the first trolley puts one back, and the
    // same call then succeeds.
    EXPECT_EQ(place(2, Pay::Nothing), Placed::OutOfStock);
    EXPECT_TRUE(RemoveAt(context, station.map.GetCell(Stall)));
    EXPECT_EQ(place(2, Pay::Nothing), Placed::Yes);
    // Entry gates stay where they are: RemoveAt reports false instead of removing them.
    EXPECT_FALSE(RemoveAt(context, station.map.GetObjects(ObjectList::EntryGates).front()->GetAnchorCell()));
}

TEST(Building, WhatIsLockedCanBeMovedButNotBuilt) {
    TestStation station;
    GameContext& context = station.context;
    const RatedMapObject& trolley = station.Add(Trolley, Stall);
    // Locked only after the trolley stands; what is already built keeps its place.
    for (const int type : {Trolley, TestStation::RedCarpet}) context.tables.objects[type].SetUnlocked(false);
    MapCell& cell = station.map.RequireCell(Stall.Moved(2, 0));

    EXPECT_EQ(PlaceObject(context, &cell, {Trolley}, Pay::Nothing), Placed::NotOffered);
    EXPECT_EQ(PlaceArea(context, cell, cell, {TestStation::RedCarpet}, Pay::Nothing), Placed::NotOffered);
    // A refusal must leave the cell empty, and the move below needs it free.
    EXPECT_EQ(cell.GetOccupant(), nullptr);
    // The third member names the facility to be moved, which turns the placement from a purchase
    // into a move and lets it pass the lock.
    EXPECT_TRUE(MoveObject(context, cell, {Trolley, FiveFloors::Down, &trolley}));
}

TEST(Building, MovingKeepsWhatAFacilityHasAndRemovingReturnsItsGoods) {
    TestStation station;
    GameContext& context = station.context;
    station.LayHall(Ground, 1);
    RatedMapObject& counter = station.Add(FiveFloors::SoupCounter, InHall);
    GoodsDefinition& goods = FindGoods(context, GoodsUse::Shelf);
    goods.AddCount(2);
    ASSERT_TRUE(PutOnShelf(context, counter, 0, goods));
    EXPECT_FALSE(PutOnShelf(context, counter, 0, goods)) << "that shelf is taken";
    // Using up stock and filling a shelf gives the counter values that a newly built one would not
    // have, so the comparison after the move can tell a kept state from a fresh one.
    counter.ConsumeStock(5);
    const int32_t stock = counter.GetStock(), appeal = counter.ComputeAppeal();
    // Read after the shelf took its goods, so this is the count without the piece that lies on the
    // shelf.
    const int owned = goods.GetCount(), inStock = counter.GetDefinition().GetStock();
    // One column to the right, so the new footprint overlaps the counter's old one. The move must
    // not treat the counter as an obstacle to itself.
    MapCell& overlapping = station.map.RequireCell(InHall.Moved(1, 0));

    ASSERT_TRUE(MoveObject(context, overlapping, {FiveFloors::SoupCounter, FiveFloors::Down, &counter}));
    station.game.Step();

    // Fetched anew from the cell, because the reference from before the move need not be the
    // facility that now stands there.
    const RatedMapObject& moved = *overlapping.GetOccupant();
    EXPECT_EQ(station.map.GetFacilities().size(), 1U);
    // The counter's former left column must be plain hall again.
    EXPECT_EQ(station.GroundAt(Ground, InHall.x - 1, InHall.y), ObjectId::Hall);
    EXPECT_EQ(moved.GetStock(), stock);
    EXPECT_EQ(moved.ComputeAppeal(), appeal);
    EXPECT_EQ(moved.GetDefinition().GetStock(), inStock);
    EXPECT_EQ(goods.GetCount(), owned);

    ASSERT_TRUE(RemoveAt(context, &overlapping));
    // The piece from the shelf comes back, so the count is one above what it was while the shelf
    // held it.
    EXPECT_EQ(goods.GetCount(), owned + 1);
}

TEST(Building, AMovedFacilityRaisesFaresByItsNewPlaceAndKeepsItsNumber) {
    TestStation station;
    station.LayHall(Ground, 1);
    const RatedMapObject* tap = &station.Add(TestStation::WaterTap, Stall);
    const int number = tap->GetSerialNumber();
    const auto moveTo = [&](CellPosition at) {
        MapCell& cell = station.map.RequireCell(at);
        EXPECT_TRUE(MoveObject(station.context, cell, {TestStation::WaterTap, FiveFloors::Down, tap}));
        // The pointer is renewed after each move, since the next move and the checks need the
        // facility that stands there now.
        tap = cell.GetOccupant();
    };
    EXPECT_GT(tap->GetLocationValue(), 0);

    moveTo(InHall);
    // The same tap is worth nothing to fares in the hall but something on the platform, so the
    // value follows the place and isn't carried along.
    EXPECT_EQ(tap->GetLocationValue(), 0);
    moveTo(Stall);
    EXPECT_GT(tap->GetLocationValue(), 0);

    EXPECT_EQ(tap->GetSerialNumber(), number);
    // Two moves have happened by now, yet the next tap gets the very next number: a move uses none
    // up.
    EXPECT_EQ(station.Add(TestStation::WaterTap, InHall).GetSerialNumber(), number + 1);
}

TEST(Building, AWalkwayRunsStraightAlongTheLongerWayAndSkipsWhatStandsThere) {
    TestStation station;
    station.Add(Trolley, Stall);

    // From column 37, row 8 to column 34, row 9 is three columns but one row, so the walkway keeps
    // to row 8 and covers columns 37 to 34. The stall at 35 is skipped, which leaves three pieces
    // of carpet.
    ASSERT_EQ(PlaceArea(station.context,
                        station.Cell(Ground, 37, 8),
                        station.Cell(Ground, 34, 9),
                        {TestStation::RedCarpet},
                        Pay::Nothing),
              Placed::Yes);

    EXPECT_EQ(station.context.tables.objects[TestStation::RedCarpet].GetPlacedCount(), 3);
    EXPECT_EQ(station.Cell(Ground, 34, 8).GetTileId(), TestStation::RedCarpet);
    EXPECT_EQ(station.map.GetCell(Stall)->GetTileId(), Trolley);
}

TEST(Building, AWalkwayCanBeTakenUpAgain) {
    TestStation station;
    MapCell& cell = station.Cell(Ground, 34, 8);
    const int ground = cell.GetTileId();
    ASSERT_EQ(PlaceArea(station.context, cell, cell, {TestStation::RedCarpet}, Pay::Nothing), Placed::Yes);
    EXPECT_TRUE(RemoveAt(station.context, &cell));
    // The ground from before the carpet must return, not some default tile.
    EXPECT_EQ(cell.GetTileId(), ground);
}

TEST(Building, AnOpeningLaidOnAnOpeningBringsTheHallBack) {
    TestStation station;
    station.LayHall(Ground + 1, 0);
    MapCell& cell = station.Cell(Ground + 1, 40, 9);

    // The same call is made twice: on hall it cuts an opening, and on that opening it lays hall
    // again.
    for (const int expected : {ObjectId::FloorOpening, ObjectId::Hall}) {
        ASSERT_EQ(PlaceObject(station.context, &cell, {ObjectId::FloorOpening}, Pay::Nothing), Placed::Yes);
        EXPECT_EQ(cell.GetTileId(), expected);
    }
}

TEST(Ratings, FollowTheNeighboursAsTheyComeAndGo) {
    TestStation station;
    station.LayHall(Ground, 1);
    const RatedMapObject& trolley = station.Add(Trolley, InHall);
    const auto effects = station.context.tables.GetEffectsOn(Trolley);
    // The effects are held as pointers, hence the extra dereference. The trolley's definition must
    // list the tea urn as a neighbour, or the search has nothing to point at.
    const auto* teaEffect =
        *std::ranges::find(effects, TestStation::TeaUrn, &ObjectEffectDefinition::neighbour);
    const int32_t alone = trolley.ComputeAppeal();

    // Three columns away is out of reach, so the base value stays 0; one column away adds exactly
    // the amount in the table. The far urn stays to the end and must not count then either.
    station.Add(TestStation::TeaUrn, InHall.Moved(3, 0));
    EXPECT_EQ(trolley.GetBaseValue(Rating::Appeal), 0) << "too far";
    station.Add(TestStation::TeaUrn, InHall.Moved(1, 0));
    EXPECT_EQ(trolley.GetBaseValue(Rating::Appeal), teaEffect->amount);
    EXPECT_GT(trolley.ComputeAppeal(), alone);

    const MapCell& front = *station.map.GetCell(InHall.Moved(0, 1));
    // Asked before the urn is built: the answer must already name the trolley whose front it would
    // block.
    EXPECT_EQ(FindBlockedFronts(station.context, front, {TestStation::TeaUrn}).others,
              std::vector<const RatedMapObject*>{&trolley});
    station.Add(TestStation::TeaUrn, InHall.Moved(0, 1));
    EXPECT_TRUE(trolley.HasFlag(ObjectFault::FrontBlocked));
    EXPECT_EQ(trolley.GetCondition(), 10);
    // A blocked front takes away the neighbour's bonus as well, although the urn beside the
    // trolley is still there.
    EXPECT_EQ(trolley.GetBaseValue(Rating::Appeal), 0);

    RemoveAt(station.context, station.map.GetCell(InHall.Moved(0, 1)));
    RemoveAt(station.context, station.map.GetCell(InHall.Moved(1, 0)));
    station.game.Step(2);  // the first brings the lesson on blocked fronts
    EXPECT_EQ(trolley.ComputeAppeal(), alone);
}

TEST(Ratings, RaiseFaresMoreWithTheLevel) {
    TestStation station;
    const RatedMapObject& tap = station.Add(TestStation::WaterTap, Stall);
    const int32_t atFirst = tap.GetLocationValue();

    // The level belongs to the definition, not to the tap, so raising it here takes effect on the
    // tap already built.
    ObjectDefinition& definition = tap.GetDefinition();
    while (definition.level < definition.maxLevel) definition.LevelUp();

    EXPECT_GT(tap.GetLocationValue(), atFirst);
}

TEST(Ratings, SufferOnTheWrongFloorWhichIsToldOnce) {
    TestStation station;
    station.context.tables.objects[Trolley].floorNeed = FloorNeed::Hall;

    const RatedMapObject& trolley = station.Add(Trolley, Stall);
    // A second stall on the wrong floor, there to show that the notice isn't repeated: the counts
    // below must stay at 1.
    station.Add(Trolley, Stall.Moved(1, 0));

    EXPECT_EQ(trolley.GetCondition(), 70);
    EXPECT_EQ(station.game.CountShown(Shown::Pan), 1);
    EXPECT_EQ(station.game.CountShown(Shown::Text, ScriptId::BelongsInHall), 1);
}

TEST(Tenant, AppliesMovesInAndPaysRent) {
    TestStation station;
    GameContext& context = station.context;
    station.LayHall(Ground, 1);
    RatedMapObject& unit = station.Add(TestStation::CafeUnit, InHall);
    ASSERT_TRUE(unit.IsToLet());
    ASSERT_TRUE(station.game.StepUntil([&] { return unit.CountCandidates() > 0; }, 110));
    // A candidate is an index into the table of tenants, not a tenant itself.
    const ObjectOptionDefinition& tenant = context.tables.tenants[unit.GetAttachmentCandidates().front()];
    const auto isOtherTrade = [&](const ObjectOptionDefinition& other) {
        return other.trade != tenant.trade;
    };

    // A tenant of a trade other than the candidate's is refused, and the unit must still be free
    // to take the right one afterwards.
    EXPECT_FALSE(AttachOption(context, unit, *std::ranges::find_if(context.tables.tenants, isOtherTrade)));
    ASSERT_TRUE(AttachOption(context, unit, tenant));

    EXPECT_FALSE(unit.IsOpen());
    ASSERT_TRUE(station.game.StepUntil([&] { return unit.IsOpen(); }, unit.GetDefinition().buildSteps));
    // The opened shop takes the unit's place in the list and isn't added beside it.
    EXPECT_EQ(station.map.GetFacilities().size(), 1U);
    const int64_t money = context.wallet.GetMoney();
    // Set just before the hour so that a few steps carry the clock past it. The money was read
    // before, and the check asks for at least the rent because other income may arrive in the same
    // steps.
    station.SetClock(22, 59);
    station.game.Step(10);
    EXPECT_GE(context.wallet.GetMoney(), money + unit.ComputeRent());
}

TEST(Takings, AreCountedInBitByBitAndEveryFewGradesFindGoods) {
    TestStation station;
    RatedMapObject& trolley = station.Add(Trolley, Stall);
    // Income waits to be counted in step by step: after 10 steps no progress shows yet, and after
    // 31 all of it is in. With 100 to a grade, 150 makes grade 1 and half of the next.
    trolley.AddIncome(150);
    station.game.Step(10);
    EXPECT_EQ(trolley.GetProgressPercent(), 0);
    station.game.Step(21);
    EXPECT_EQ(trolley.GetGrade(), 1);
    EXPECT_EQ(trolley.GetProgressPercent(), 50);

    for (int sale = 0; sale < 30; ++sale) trolley.AddIncome(100);

    EXPECT_TRUE(
        station.game.StepUntil([&] { return trolley.GetFoundGoodsId() != RatedMapObject::NoGoods; }, 1000));
    EXPECT_EQ(trolley.GetMode(), IncomeKind::Money);
    EXPECT_EQ(station.game.CountShown(Shown::Text, ScriptId::GoodsFound), 1);

    // The id is looked up while the trolley still stands; the goods belong to the table and so
    // outlast its removal.
    const GoodsDefinition& found = station.context.tables.goods[trolley.GetFoundGoodsId()];
    const int owned = found.GetCount();
    ASSERT_TRUE(RemoveAt(station.context, station.map.GetCell(Stall)));
    // Goods found but not yet picked up go to the owner when the facility is removed.
    EXPECT_EQ(found.GetCount(), owned + 1);
}

TEST(Takings, OfAFacilityThatIsRemovedAreCollected) {
    TestStation station;
    RatedMapObject& trolley = station.Add(Trolley, Stall);
    trolley.AddIncome(trolley.GetProgressThreshold());
    ASSERT_TRUE(station.game.StepUntil([&] { return trolley.GetGrade() == 1; }, 100));
    trolley.AddIncome(3 * trolley.GetProgressThreshold());  // not counted in yet
    const int64_t money = station.context.wallet.GetMoney();
    ASSERT_TRUE(RemoveAt(station.context, station.map.GetCell(Stall)));
    // One for the grade already reached and three for the income still waiting, so removal must
    // settle both.
    EXPECT_EQ(station.context.wallet.GetMoney(), money + 4);
}

TEST(Takings, OfACrowdAreAllInSoonAfterItsLastSale) {
    TestStation station;
    RatedMapObject& trolley = station.Add(Trolley, Stall);

    // There is one tick for each sale and 300 afterwards, so 500 grades must fit into 800 ticks,
    // less than two ticks each. Counting at one slow pace would never catch up; it has to quicken
    // with the amount waiting.
    for (int sale = 0; sale < 500; ++sale) {
        trolley.AddIncome(trolley.GetProgressThreshold());
        trolley.Tick();
    }
    for (int step = 0; step < 300; ++step) trolley.Tick();

    EXPECT_EQ(trolley.GetGrade(), 500);
}

TEST(Goods, RaiseEveryFacilityOfAKindUpToItsTopLevel) {
    TestStation station;
    // Turns brief notices off so that each level is announced with the template counted at the
    // end.
    station.context.profile[ProfileInt::BriefNotices] = 0;
    const RatedMapObject& trolley = station.Add(Trolley, Stall);
    const RatedMapObject& other = station.Add(Trolley, Stall.Moved(6, 0));
    const int32_t appeal = other.ComputeAppeal();
    const int levelsLeft = trolley.GetDefinition().maxLevel - trolley.GetDefinition().level;
    GoodsDefinition& goods = FindGoods(station.context, GoodsUse::RaiseObjectLevel);
    // Brings the count to exactly one more than needed, whatever it was. With 4 levels left and 7
    // in hand this adds -2, which gives 5.
    goods.AddCount(levelsLeft + 1 - goods.GetCount());

    for (int level = 0; level < levelsLeft; ++level)
        ASSERT_EQ(UseGoodsOn(station.context, trolley.GetAnchorCell(), goods), GoodsUsed::Yes);

    EXPECT_EQ(UseGoodsOn(station.context, trolley.GetAnchorCell(), goods), GoodsUsed::AtTopLevel);
    // The refused use must not consume the spare piece.
    EXPECT_EQ(goods.GetCount(), 1);
    // This trolley was never a target; it gains because both share one definition.
    EXPECT_GT(other.ComputeAppeal(), appeal);
    EXPECT_EQ(station.game.CountShown(Shown::Template, TemplateId::ObjectLevelUp), levelsLeft);
}

TEST(Goods, RaiseAPassengerWithoutTakingExperience) {
    TestStation station;
    CharacterDefinition& passenger = station.context.tables.characters[CharacterId::DefaultTraveller];
    GoodsDefinition& goods = FindGoods(station.context, GoodsUse::RaisePassengerLevel);
    // Brings the count to exactly 1, whatever it was before.
    goods.AddCount(1 - goods.GetCount());
    passenger.AddExperience(1);

    LevelUpWithGoods(station.context, goods, passenger);

    EXPECT_EQ(passenger.level, 2);
    // The experience gained earlier is neither spent on the level nor reset by it.
    EXPECT_EQ(passenger.experience, 1);
    EXPECT_EQ(goods.GetCount(), 0);
}

TEST(Goods, KeepTheStockFromFallingForTheirHoursAndOnlyOneAtATime) {
    TestStation station;
    RatedMapObject& trolley = station.Add(Trolley, Stall);
    GoodsDefinition& goods = FindGoods(station.context, GoodsUse::EndlessStock);
    goods.AddCount(2 - goods.GetCount());

    EXPECT_EQ(UseGoodsOn(station.context, trolley.GetAnchorCell(), goods), GoodsUsed::Yes);
    // Refused while the first still works, and the refusal costs nothing, so one of the two is
    // left.
    EXPECT_EQ(UseGoodsOn(station.context, trolley.GetAnchorCell(), goods), GoodsUsed::No);
    EXPECT_EQ(goods.GetCount(), 1);
    trolley.ConsumeStock(1);
    // The sale must not lower the stock from its full value while the effect lasts.
    EXPECT_EQ(trolley.GetStock(), trolley.ComputeStock());

    // Moves the clock on by exactly the length of the effect, so the next sale counts again.
    station.context.simulation.AdvanceClock(HoursToSeconds(goods.effectHours));
    trolley.ConsumeStock(1);
    EXPECT_EQ(trolley.GetStock(), trolley.ComputeStock() - 1);
}

}  // namespace
}  // namespace game
