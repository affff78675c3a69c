/*
 * Works out figures and answers from the state of a map: prices, counts of finished works, appeal,
 * crowds, and what can be reached or lies near. Prices rise with the counters of purchases kept in
 * the game and then pass through the meter's percentage. Questions of reach compare the regions of
 * two cells through the map's routes, and searches nearby walk square rings outwards from a
 * footprint. Most functions only read; the exceptions refresh facilities, age their goods, update
 * fares and record the largest crowd.
 */
#include "game/map/MapStatistics.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/saving/Records.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/station/StageDefinition.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/routes/Routes.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "library/foundation/maths/IntCurveMath.h"

namespace game {

using vorel::GridDirection;

namespace {

constexpr int MaxInterest = 100;

// Multiplies in 64 bits, as a large price times the percentage may not fit an `int`. The division
// drops the fraction: 999 at 90 percent becomes 899.
int Discounted(const GridMap& map, int64_t price, PriceKind kind) {
    return static_cast<int>(price * map.context.meter.GetPercentage(kind) / 100);
}

// `bought` starts at 0, so the curve's length is one less than the number of steps: of 5 steps,
// the fifth is priced when 4 have been bought.
int RisingPrice(int first, int last, int steps, int bought) {
    return vorel::IntCurveMath::EaseValue(first, last, steps - 1, bought, 0);
}

int CountWorks(const GridMap& map, WorkKind kind) {
    return map.zones.CountZoneLinks(LayoutKind::Platform, kind) +
           map.zones.CountZoneLinks(LayoutKind::Hall, kind);
}

// Tries the keys from 0 up to the one for sale and takes the first that has a record; with a floor
// value of 3 these are 0, 1 and 2. The check for the floor comes first because the loop's
// condition throws without one, and `FindFirstAreaOutward` does ask for floors outside the map.
const ZoneRecord* FindAreaForSale(const GridMap& map, int floor) {
    if (!map.HasFloor(floor)) return nullptr;
    for (int key = 0; map.IsAreaLaidOrForSale(key, floor); ++key) {
        if (const ZoneRecord* const area = map.zones.FindZoneRecord(key, floor)) return area;
    }
    return nullptr;
}

bool IsInsideStation(const MapCell& cell) {
    // The tile is read without its occupant, so a passenger beside or within a facility still
    // counts as inside when the ground there belongs to the station.
    const int tile = cell.GetTileIdEx(Occupant::Excluded);
    if (tile == ObjectId::Hall || tile == ObjectId::Platform || tile == ObjectId::BasementPlatform ||
        tile == ObjectId::Footpath)
        return true;
    const ObjectKind kind = cell.GetKind();
    return kind == ObjectKind::Stairs || kind == ObjectKind::Lift || kind == ObjectKind::Door;
}

// Passes over objects whose timer is running. The bounds are those of any floor, not just the
// cell's own, and a filter without `among` sets no limit on the objects.
RatedMapObject* CollectFacilityAt(const MapCell& cell, const RangeFilter& filter) {
    RatedMapObject* const object = cell.GetOccupant();
    if (!object || object->IsTimerRunning()) return nullptr;
    if (!cell.GetMap().IsInsideAnyFloorBounds(cell.GetX(), cell.GetY())) return nullptr;
    if (filter.onlyRated && !cell.HasDefinitionFlag(ObjectFlag::HasRatings)) return nullptr;
    if (filter.among && !Contains(*filter.among, object)) return nullptr;
    return object;
}

}  // namespace

int ComputeAreaPrice(const GridMap& map) {
    const StageDefinition& stage = map.GetStageDefinition();
    const int price = RisingPrice(stage.areaPriceFirst,
                                  stage.areaPriceLast,
                                  stage.areaPriceSteps,
                                  map.context.game[GameInt::AreasBought]);
    return Discounted(map, price, PriceKind::Areas);
}

int ComputeExtensionPrice(const GridMap& map) {
    const StageDefinition& stage = map.GetStageDefinition();
    const int price = RisingPrice(stage.extensionPriceFirst,
                                  stage.extensionPriceLast,
                                  stage.extensionPriceSteps,
                                  map.context.game[GameInt::ExtensionsBought]);
    return Discounted(map, price, PriceKind::Extensions);
}

int ComputeFloorPrice(const GridMap& map) {
    const StageDefinition& stage = map.GetStageDefinition();
    // Held in 64 bits so that the product below cannot overflow an `int`. A base of 1000 and a
    // step of 500 make 2000 after two floors, or 1600 at 80 percent.
    const int64_t opened = map.context.game[GameInt::FloorsOpened];
    return Discounted(map, stage.floorPriceBase + stage.floorPriceStep * opened, PriceKind::Floors);
}

// Works in progress already take a slot. With 5 lines unlocked, 4 steps in the stage, 2 platforms
// and 1 area being built, min(5, 4) - 3 leaves 1. The result never falls below 0.
int CountFreeZoneSlots(const GridMap& map) {
    int lines = 0;
    for (const MapSpotDefinition& line : map.context.tables.lines) lines += line.IsUnlocked() ? 1 : 0;
    const int taken = static_cast<int>(map.zones.GetStationZones().size()) +
                      map.zones.CountZoneLinks(LayoutKind::Platform, WorkKind::Area);
    return std::max(std::min(lines, map.GetStageDefinition().areaPriceSteps) - taken, 0);
}

// The counter of purchases includes areas still being built, so the works on platforms and halls
// are taken off again.
int CountFinishedAreas(const GridMap& map) {
    return map.context.game[GameInt::AreasBought] - CountWorks(map, WorkKind::Area);
}

int CountFinishedExtensions(const GridMap& map) {
    return map.context.game[GameInt::ExtensionsBought] - CountWorks(map, WorkKind::Extension);
}

int CountFinishedPlatforms(const GridMap& map) {
    return map.context.game[GameInt::PlatformsBought] -
           map.zones.CountZoneLinks(LayoutKind::Platform, WorkKind::Area);
}

int CountFinishedHalls(const GridMap& map) {
    return map.context.game[GameInt::HallsBought] -
           map.zones.CountZoneLinks(LayoutKind::Hall, WorkKind::Area);
}

int CountKeyedStationZones(const GridMap& map) {
    return CountWhere(map.zones.GetStationZones(), &StationZone::HasLine);
}

// Looks only at hall and platform tiles of the ground floor, and reads them beneath their
// occupants. The percentage is rounded down, 3 of 8 giving 37, and a floor without such tiles
// gives 0 instead of a division by zero.
int GetTakenGroundPercent(const GridMap& map) {
    int cells = 0, taken = 0;
    for (const MapCell* cell : map.GetFloorCells(map.GroundFloorIndex())) {
        const int tile = cell->GetTileIdEx(Occupant::Excluded);
        if (tile != ObjectId::Hall && tile != ObjectId::Platform) continue;
        ++cells;
        taken += cell->GetOccupant() ? 1 : 0;
    }
    return taken * 100 / std::max(cells, 1);
}

// An open floor is not ready while its first area, the one with key 0, is still being built; works
// on later areas do not matter.
bool IsFloorReady(const GridMap& map, int floor) {
    return map.IsFloorOpen(floor) &&
           std::ranges::none_of(map.zones.GetZoneLinks(), [&](const AreaWorkRecord& work) {
               return work.recordKind == WorkKind::Area && work.areaKey == 0 && work.floor == floor;
           });
}

int CountReadyFloors(const GridMap& map) {
    int count = 0;
    for (int floor = 0; floor < map.GetFloorCount(); ++floor) count += IsFloorReady(map, floor) ? 1 : 0;
    return count;
}

std::vector<int> ListFloorsWithinReach(const GridMap& map) {
    std::vector<int> floors;
    for (int floor = 0; floor < map.GetFloorCount(); ++floor) {
        // The neighbours of the lowest and the highest floor may lie outside the map: their state
        // is then `Missing`, which is not open.
        if (map.GetFloorState(floor) == FloorState::Closed &&
            (map.IsFloorOpen(floor - 1) || map.IsFloorOpen(floor + 1)))
            floors.push_back(floor);
    }
    return floors;
}

bool IsFirstArea(const ZoneRecord* area) {
    return area && area->key == 0;
}

// Keys run without gaps as far as this test goes: an area is the last when the next key has no
// record. Null is never the last.
bool IsLastAreaOnFloor(const GridMap& map, const ZoneRecord* area) {
    return area && !map.zones.FindZoneRecord(area->key + 1, area->floor);
}

bool IsLastAreaOnGround(const GridMap& map, const ZoneRecord* area) {
    return IsLastAreaOnFloor(map, area) && area->floor == map.GroundFloorIndex();
}

// The ground comes first, then the floor above before the one below at each distance: with ground
// 1 of four floors the order is 1, 2, 0, 3. Distances up to the floor count reach every floor from
// any ground, and those outside the map are skipped.
const ZoneRecord* FindFirstAreaOutward(const GridMap& map) {
    const int ground = map.GroundFloorIndex();
    for (int distance = 0; distance < map.GetFloorCount(); ++distance) {
        for (const int floor : {ground + distance, ground - distance}) {
            if (const ZoneRecord* const area = FindAreaForSale(map, floor)) return area;
        }
    }
    return nullptr;
}

int AverageAppeal(const GridMap& map) {
    const std::vector<RatedMapObject*>& facilities = map.GetFacilities();
    // Without this the division below would be by zero.
    if (facilities.empty()) return 0;
    int64_t sum = 0;
    for (const RatedMapObject* facility : facilities) {
        if (facility->GetDefinition().HasFlag(ObjectFlag::InBuildMenu)) sum += facility->ComputeAppeal();
    }
    return static_cast<int>(sum / std::ssize(facilities));
}

// The cap applies to the sum, not to its parts: 70 from the town with gains of 20 and 25 gives
// 100, not 115.
int GetAttributeTotal(const GridMap& map, int interest) {
    int total = map.GetAttribute(interest);
    for (const MapSpotDefinition& line : map.context.tables.lines)
        total += line.GetInterestGain(static_cast<Interest>(interest));
    return std::min(total, MaxInterest);
}

const PassengerMix* GetZoneDefinitionValue(const GridMap& map, int zoneKey) {
    const StationZone* const platform = map.zones.FindZoneByKey(zoneKey);
    // Must come before the lookup, since the platform's kind serves as the index of its line.
    if (!platform || !platform->HasLine()) return nullptr;
    const MapSpotDefinition& line = map.context.tables.lines[platform->GetKind()];
    return &line.GetPassengerMix(CheckDefinitionZonePlacement(map.context, line));
}

// Marks the map when a facility's value has changed, so that the fares can be worked out again.
// `TakeZoneMarkers` clears the mark and so belongs after this.
void RefreshFacilityValues(GridMap& map) {
    for (RatedMapObject* facility : map.GetFacilities())
        if (facility->UpdateLocationValue()) map.AddPendingMarker();
}

void CountDownAttachments(GridMap& map, int seconds) {
    for (RatedMapObject* facility : map.GetFacilities()) facility->AgeAppliedGoods(seconds);
}

std::vector<FareRise> TakeZoneMarkers(GridMap& map) {
    std::vector<FareRise> rises;
    for (MapSpotDefinition& line : map.context.tables.lines) {
        if (const std::optional<FareRise> rise = line.UpdateFare(map)) rises.push_back(*rise);
    }
    // Cleared last, once each line has been updated, so a mark set during the updates goes too.
    map.ClearPendingMarkers();
    return rises;
}

// More than a count: it also raises the recorded peak when the crowd is larger, so calling it
// changes the game's state. Passengers whose point lies on no cell are left out.
int CountAgentsOnWalkCells(GridMap& map) {
    int count = 0;
    for (const vorel::Ref<Agent>& agent : map.GetAgents()) {
        const MapCell* const cell = map.CellAtScreenPoint(agent->GetFloor(), agent->GetX(), agent->GetY());
        if (cell && IsInsideStation(*cell)) ++count;
    }
    int32_t& peak = map.context.game[GameInt::PeakCrowd];
    peak = std::max(peak, count);
    return count;
}

// The list is kept oldest first, so the oldest that fits is answered.
Agent* FindFlaggedAgent(const GridMap& map) {
    for (const vorel::Ref<Agent>& agent : map.GetAgents()) {
        if (agent->HasFlag(AgentFlag::ServiceGuest) &&
            agent->GetTypeDefinition().passengerGroup == PassengerGroup::Celebrities)
            return agent.get();
    }
    return nullptr;
}

// No cell counts as allowed, so callers that need one must check for it themselves. Every need
// other than `Any` and `Platform` asks for a hall, and the kind is read beneath the occupant.
bool IsCellAllowedForAgent(const MapCell* cell, const ObjectDefinition& definition) {
    if (!cell || definition.floorNeed == FloorNeed::Any) return true;
    const ObjectKind needed =
        definition.floorNeed == FloorNeed::Platform ? ObjectKind::Platform : ObjectKind::Hall;
    return cell->GetKindEx(Occupant::Excluded) == needed;
}

// Both cells must belong to the same map, as the regions are compared through the routes of the
// first. A null on either side means unreachable, which lets the functions below pass on lookups
// that found nothing.
bool IsCellReachable(const MapCell* from, const MapCell* to) {
    return from && to && from->GetMap().routes.AreConnected(from->GetRegion(), to->GetRegion());
}

bool IsZoneReachable(const MapCell* from, const StationZone& zone) {
    return from && IsCellReachable(
                       from, from->GetMap().GetCell(zone.GetFloor(), zone.GetAnchorX(), zone.GetAnchorY()));
}

bool IsFacilityReachable(const MapCell* from, const RatedMapObject& object) {
    return IsCellReachable(from, object.GetAnchorCell());
}

std::vector<StationZone*> ReachableStationZones(const MapCell* from) {
    std::vector<StationZone*> reachable;
    if (!from) return reachable;
    for (const vorel::Ref<StationZone>& platform : from->GetMap().zones.GetStationZones()) {
        if (IsZoneReachable(from, *platform)) reachable.push_back(platform.get());
    }
    return reachable;
}

// Passes on a reference instead of a copy. Do not keep it across changes to the map, after which
// the routes are rebuilt.
const std::vector<RatedMapObject*>& ReachableFacilities(const MapCell& from) {
    return from.GetMap().routes.GetFacilitiesFrom(from.GetRegion());
}

// Walks once round the footprint at the distance `ring`, starting at its near corner. The ring is
// a square sized by the footprint's width alone. A width of 2 and ring 1 give sides of 2 + 2 - 1 =
// 3 steps, so 12 cells, which is a square of 4 by 4 without the 2 by 2 inside. Cells off the floor
// or in another region are left out.
std::vector<MapCell*> RingCells(const GridMap& map, int floor, const GridRect& anchored, int ring,
                                std::optional<int> region) {
    const GridRect footprint = anchored.FromInclusive();
    const int side = footprint.width + 2 * ring - 1;
    CellPosition at{floor, footprint.x - ring, footprint.y - ring};

    std::vector<MapCell*> cells;
    cells.reserve(static_cast<size_t>(GridDirection::Count * side));
    for (const int direction :
         {GridDirection::Right, GridDirection::Down, GridDirection::Left, GridDirection::Up}) {
        const auto [dx, dy] = GridDirection::NeighbourOffsets[direction];
        // Each side stops one short of its far corner, from which the next side starts, so no
        // corner is taken twice.
        for (int step = 0; step < side; ++step, at = at.Moved(dx, dy)) {
            MapCell* const cell = map.GetCell(at);
            if (cell && (!region || cell->GetRegion() == *region)) cells.push_back(cell);
        }
    }
    return cells;
}

std::vector<RatedMapObject*> CollectFacilitiesInRange(const GridMap& map, int floor, const GridRect& anchored,
                                                      int rings, const RangeFilter& filter) {
    std::vector<RatedMapObject*> found;
    // Starts at 1, next to the footprint, so nearer facilities come first in the result.
    for (int ring = 1; ring <= rings; ++ring) {
        for (const MapCell* cell : RingCells(map, floor, anchored, ring, filter.region)) {
            RatedMapObject* const object = CollectFacilityAt(*cell, filter);
            // A facility that covers several cells is met again, in this ring or a later one, but
            // keeps its first place.
            if (object && !Contains(found, object)) found.push_back(object);
        }
    }
    return found;
}

}  // namespace game
