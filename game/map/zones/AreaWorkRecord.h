#pragma once

#include <cstdint>
#include <optional>

#include "game/map/cells/GridRect.h"
#include "game/map/zones/MapZone.h"

namespace game {

class Zones;

enum class WorkKind : int32_t { Area = 0, Extension = 1 };

/// Works under way: an area that is being opened, or a strip by which a zone is being extended.
struct AreaWorkRecord {
    static constexpr int Duration = 2000;  // steps
    static constexpr int NoDirection = -1;

    /// How a save names a zone.
    struct ZoneName {
        int32_t key, floor;
    };

    WorkKind recordKind = WorkKind::Area;
    LayoutKind zoneListKind = LayoutKind::Platform;
    int32_t areaKey = 0;
    int32_t floor = 0;
    int32_t direction = NoDirection;  // the extension's sub-range, or the side of a new platform's track
    int32_t counter = 0;              // steps done
    GridRect area;
    MapZone* zone = nullptr;  // that is being extended
    std::optional<ZoneName> savedZone = {};

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input, const GridMap& map);
    /// After reading, when all zones are there.
    MapZone* ResolveZone(const Zones& zones);
};

}  // namespace game
