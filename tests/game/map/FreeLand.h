/*
 * Gives map tests a started game and short ways to lay halls and platforms, extend them and place
 * objects. The constructor starts the stage and unlocks the objects. The laying methods open the
 * floor if needed, begin the work and then complete it through FinishWorks, so that the zone can
 * be looked up by floor and key straight away.
 */
#pragma once

#include "game/context/GameContext.h"
#include "game/data/station/StageDefinition.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/zones/Layout.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/building/Building.h"
#include "tests/game/TestGame.h"

namespace game {

/// A new game in which land is laid at once and for nothing, and no facility is locked.
struct FreeLand {
    /// Whether the rows of scenery before and after the station are there.
    enum class Town { Whole, LeftOut };

    // Start already uses game here, so game must stay declared before context, and context before
    // map.
    explicit FreeLand(int stage, Town town = Town::Whole) : context(Start(game, stage, town)) {}

    static constexpr int Up = vorel::GridDirection::Up, Right = vorel::GridDirection::Right,
                         Down = vorel::GridDirection::Down, Left = vorel::GridDirection::Left;

    // Records of the table `objects`
    static constexpr int BunTrolley = 126, SoupCounter = 115, Stairs = 250, Escalator = 252, Lift = 254;

    MapCell& Cell(int floor, int x, int y) const { return map.RequireCell({floor, x, y}); }
    int GroundAt(int floor, int x, int y) const { return Cell(floor, x, y).GetTileIdEx(Occupant::Excluded); }
    bool ReachesFromStreet(const MapCell& cell) const {
        // The search starts from the first entrance cell, so the map needs at least one.
        return IsCellReachable(map.GetEntranceCells()[0], &cell);
    }

    void FinishWorks() const {
        while (!map.zones.GetZoneLinks().empty()) {
            // A copy, since finishing the link is what takes it off the list and would leave a
            // reference dangling.
            const AreaWorkRecord work = map.zones.GetZoneLinks().front();
            map.zones.FinishZoneLinkFor(work.zoneListKind, work.floor, work.areaKey, work.direction);
        }
        // Comes after the loop, once no link is pending.
        map.zones.LayFinishedWorks();
    }

    // Has an effect besides its answer: a closed floor is offered first, so that the area can open
    // together with it.
    Opens WhatOpens(int floor) const {
        if (map.IsFloorOpen(floor)) return Opens::Area;
        OfferFloor(context);
        return Opens::AreaAndFloor;
    }

    MapZone& LayHall(int floor, int key) const {
        BeginHall(context, floor, key, WhatOpens(floor));
        FinishWorks();
        // The zone must exist by now, as the result of the search is not checked for null.
        return *map.zones.FindTrackZoneByFloorAndKey(floor, key);
    }

    StationZone& LayPlatform(int floor, int key, int side) const {
        // Platforms have to be allowed before one is placed; halls skip this step.
        AllowPlatform(context);
        FinishAreaPlacement(context, floor, key, side, WhatOpens(floor));
        FinishWorks();
        return *map.zones.FindZoneByFloorAndKey(floor, key);
    }

    void GrowFully(MapZone& zone) const {
        for (const int direction : {Right, Left}) {
            // Each round opens one more piece and finishes its work before the range is looked at
            // again, until nothing is left on that side.
            while (!zone.GetSubRange(direction).IsEmpty()) {
                map.zones.OpenZoneSubRange(zone, direction);
                FinishWorks();
            }
        }
    }

    /// Waits until it is finished.
    bool Build(int definitionId, CellPosition anchor, int rotation) {
        MapCell& cell = map.RequireCell(anchor);
        // An object may also keep the cell one floor up busy, so both timers are awaited; above is
        // null where there is no such cell.
        const MapCell* const above = map.GetCell(anchor.Moved(0, 0, 1));
        // If the placement is refused, this returns false without stepping the game.
        return PlaceObject(context, &cell, {definitionId, rotation}, Pay::Nothing) == Placed::Yes &&
               game.StepUntil(
                   [&] {
                       return !cell.IsOccupantTimerRunning() && !(above && above->IsOccupantTimerRunning());
                   },
                   AreaWorkRecord::Duration);
    }

    TestGame game;
    GameContext& context;
    GridMap& map = context.FirstMap();

private:
    static GameContext& Start(TestGame& game, int stage, Town town) {
        // The sequences must go before StartOn, so that the stage starts without them.
        if (town == Town::LeftOut) game.GetContext().tables.stages[stage].growthSequences.clear();
        GameContext& context = game.StartOn(stage);
        for (ObjectDefinition& object : context.tables.objects) object.SetUnlocked(true);
        return context;
    }
};

}  // namespace game
