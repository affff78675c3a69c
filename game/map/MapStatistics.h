#pragma once

#include <optional>
#include <span>
#include <vector>

#include "game/data/trains/MapSpotDefinition.h"
#include "game/map/GridMap.h"

// The figures and lists that the rest of the game asks of a map.

namespace game {

class StationZone;
struct ZoneRecord;

// What the next one costs, in coins

int ComputeAreaPrice(const GridMap& map);
int ComputeExtensionPrice(const GridMap& map);
int ComputeFloorPrice(const GridMap& map);

// Areas and floors

int CountFreeZoneSlots(const GridMap& map);  // platforms that may still be begun
int CountFinishedAreas(const GridMap& map);
int CountFinishedExtensions(const GridMap& map);
int CountFinishedPlatforms(const GridMap& map);
int CountFinishedHalls(const GridMap& map);
int CountKeyedStationZones(const GridMap& map);  // platforms with a line

/// How much of its platforms and halls is built on.
int GetTakenGroundPercent(const GridMap& map);
/// Open, and its first area no longer being built.
bool IsFloorReady(const GridMap& map, int floor);
int CountReadyFloors(const GridMap& map);
/// The closed ones next to an open one.
std::vector<int> ListFloorsWithinReach(const GridMap& map);

bool IsFirstArea(const ZoneRecord* area);
bool IsLastAreaOnFloor(const GridMap& map, const ZoneRecord* area);
bool IsLastAreaOnGround(const GridMap& map, const ZoneRecord* area);
/// The area for sale that is nearest to the ground floor, above before below.
const ZoneRecord* FindFirstAreaOutward(const GridMap& map);

// Facilities and lines

int AverageAppeal(const GridMap& map);
int GetAttributeTotal(const GridMap& map, int interest);  // with what the lines add; at most 100
/// Who comes by the line of a platform; null without one.
const PassengerMix* GetZoneDefinitionValue(const GridMap& map, int zoneKey);
/// What facilities add to fares by their place, which also goes by the level of their kind.
void RefreshFacilityValues(GridMap& map);
void CountDownAttachments(GridMap& map, int seconds);
/// Works out the fares of all lines anew, and tells which have risen.
std::vector<FareRise> TakeZoneMarkers(GridMap& map);

// Passengers

/// Counts the passengers inside the station; also raises the record of the largest crowd.
int CountAgentsOnWalkCells(GridMap& map);
Agent* FindFlaggedAgent(const GridMap& map);  // the celebrity of a charter

/// Whether the ground is the kind of floor that the object needs. A missing cell is.
bool IsCellAllowedForAgent(const MapCell* cell, const ObjectDefinition& definition);

// What can be reached from a cell; from null, nothing

bool IsCellReachable(const MapCell* from, const MapCell* to);
bool IsZoneReachable(const MapCell* from, const StationZone& zone);
bool IsFacilityReachable(const MapCell* from, const RatedMapObject& object);
std::vector<StationZone*> ReachableStationZones(const MapCell* from);
const std::vector<RatedMapObject*>& ReachableFacilities(const MapCell& from);  // holds until the map changes

// What lies around a footprint, given as an anchored rectangle

/// Clockwise from the near corner. Ring 1 touches the footprint; every ring is square.
std::vector<MapCell*> RingCells(const GridMap& map, int floor, const GridRect& anchored, int ring,
                                std::optional<int> region = {});

/// Which of the objects in range count.
struct RangeFilter {
    bool onlyRated = false;
    std::optional<int> region = {};
    std::optional<std::span<RatedMapObject* const>> among = {};
};

/// The finished objects in the rings from 1 to `rings`, each once, the nearest first.
std::vector<RatedMapObject*> CollectFacilitiesInRange(const GridMap& map, int floor, const GridRect& anchored,
                                                      int rings, const RangeFilter& filter = {});

}  // namespace game
