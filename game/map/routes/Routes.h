#pragma once

#include <optional>
#include <span>
#include <vector>

#include "game/map/routes/FacingAnchor.h"
#include "game/map/routes/GridPathfinder.h"
#include "library/foundation/maths/Vectors.h"

namespace game {

class GridMap;
class RatedMapObject;

/// A walk region: cells of one floor between which one can walk without stairs, steps or a lift.
struct MapArea {
    int floor = 0;
    std::vector<int> neighbours;  // one link away
    int network = 0;              // shared by all regions that links join
};

enum class RegionSteps { BetweenFloors, Any };

/// How to get from here to there: through which regions, by which links, and over which cells.
class Routes {
public:
    explicit Routes(GridMap& map) : map(map), pathfinder(map) {}

    // Between regions

    std::span<const MapArea> GetWalkRegions();  // by id
    /// Whether `FindRegionRoute` would find one: much cheaper, and draws no random number.
    bool AreConnected(int startRegion, int targetRegion);
    /// From the target back to the start; empty when there is no way. Of equally short ones, any; but none
    /// through steps, while stairs and lifts will do.
    std::vector<int> FindRegionRoute(int startRegion, int targetRegion);
    std::vector<int> SearchRegionGraph(int startRegion, int targetRegion, RegionSteps steps);
    /// One leg for each change of region, in the order of travel. Nothing when one has no usable link.
    std::optional<std::vector<FacingAnchorEntry>> BuildLinkRoute(std::span<const int> regionRoute);
    /// The facilities that can be reached from a region. It holds until the map changes.
    const std::vector<RatedMapObject*>& GetFacilitiesFrom(int region);

    // On one floor

    std::span<const PathPoint> FindPath(int floor, vorel::IntPair startCell, vorel::IntPair targetCell) {
        return pathfinder.FindPath(floor, startCell, targetCell);
    }
    /// The points to walk along, from `start` to `target` themselves; those between are cell centres moved by
    /// `offset`. Empty when there is no way.
    std::vector<vorel::IntPair> FindScreenPath(int floor, vorel::IntPair start, vorel::IntPair target,
                                               vorel::IntPair offset);

    // Keeping up with the map. Nobody has to ask for a rebuild: every reader above sees to it.

    void NoteFloorChanged(int floor);
    void NoteLinksChanged() { graphIsStale = true; }  // or the list of facilities
    void EnsureRegions() {
        if (regionsAreStale) BuildWalkRegions();
    }

    void BuildWalkRegions();
    void BuildRegionGraph();
    void RebuildFloorRoutes(int floor);
    void RebuildAllRoutes();
    void ClearPathCaches() { pathfinder.ClearCache(); }

private:
    void EnsureGraph();
    bool IsRegion(int id) const { return id >= 0 && id < static_cast<int>(regions.size()); }
    MapArea& GetArea(int id) { return regions[static_cast<size_t>(id)]; }
    void NumberNetworks();
    std::vector<FacingAnchorEntry> FindLegsBetween(int from, int to) const;

    GridMap& map;
    GridPathfinder pathfinder;
    std::vector<MapArea> regions;
    std::vector<std::vector<RatedMapObject*>> facilitiesByNetwork;
    bool regionsAreStale = true, graphIsStale = true;
};

}  // namespace game
