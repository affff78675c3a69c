#include "tests/bot/Land.h"

#include <cstdlib>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/building/Building.h"

namespace game {

namespace {

using vorel::GridDirection;

bool IsForSale(const GridMap& map, const ZoneRecord& area) {
    if (map.IsFloorOpen(area.floor)) return CanBeginArea(map.context, area, Opens::Area);
    return CanBeginArea(map.context, area, Opens::AreaAndFloor) &&
           IsFloorReady(map, area.floor + (map.IsBasementIndex(area.floor) ? 1 : -1));
}

}  // namespace

std::vector<MapZone*> ListZones(const GridMap& map) {
    std::vector<MapZone*> zones;
    for (const auto& platform : map.zones.GetStationZones()) zones.push_back(platform.get());
    for (const auto& hall : map.zones.GetTrackZones()) zones.push_back(hall.get());
    return zones;
}

std::vector<ZoneRecord> ListAreasForSale(const GridMap& map) {
    auto areas =
        Filter(map.zones.GetZoneRecords(), [&](const ZoneRecord& area) { return IsForSale(map, area); });
    SortByKey(SortOrder::Ascending, areas, [&](const ZoneRecord& area) {
        return 2 * std::abs(area.floor - map.GroundFloorIndex()) + (map.IsBasementIndex(area.floor) ? 1 : 0);
    });
    return areas;
}

std::vector<Extension> ListExtensionsForSale(const GridMap& map) {
    std::vector<Extension> extensions;
    for (MapZone* zone : ListZones(map)) {
        for (const int direction : {GridDirection::Right, GridDirection::Left}) {
            if (map.zones.CanGrow(*zone, direction)) extensions.push_back({zone, direction});
        }
    }
    return extensions;
}

void BeginArea(GameContext& context, const ZoneRecord& area, LayoutKind kind, int trackSide) {
    const Opens opens = context.FirstMap().IsFloorOpen(area.floor) ? Opens::Area : Opens::AreaAndFloor;
    if (kind == LayoutKind::Platform)
        FinishAreaPlacement(context, area.floor, area.key, trackSide, opens);
    else
        BeginHall(context, area.floor, area.key, opens);
}

void BeginExtension(GameContext& context, const Extension& extension) {
    MapZone& zone = *extension.zone;
    const GridRect& strip = zone.GetSubRange(extension.direction);
    FinishZoneOpening(context, zone, context.FirstMap().RequireCell({zone.GetFloor(), strip.x, strip.y}));
}

void FinishWorks(GridMap& map) {
    while (!map.zones.GetZoneLinks().empty()) {
        const AreaWorkRecord work = map.zones.GetZoneLinks().front();
        map.zones.FinishZoneLinkFor(work.zoneListKind, work.floor, work.areaKey, work.direction);
    }
    map.zones.LayFinishedWorks();
}

}  // namespace game
