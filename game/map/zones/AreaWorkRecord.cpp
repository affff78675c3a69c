/*
 * Saves and restores one piece of works under way. Write stores the zone being extended as its key
 * and floor, since a pointer can't be saved. Read keeps only that name, and ResolveZone turns it
 * into a pointer once the zones are loaded. Read takes the fields in exactly the order in which
 * Write puts them.
 */
#include "game/map/zones/AreaWorkRecord.h"

#include "game/map/storage/MapStorage.h"
#include "game/map/zones/Zones.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

void AreaWorkRecord::Write(vorel::OutputStream& output) const {
    BinarySerializer::WriteValue(output, recordKind);
    BinarySerializer::WriteValue(output, zoneListKind);
    WriteInts(output, {areaKey, floor, direction, counter});
    area.Write(output);
    BinarySerializer::WriteValue(output, zone != nullptr);
    if (zone) WriteInts(output, {zone->GetRecordKey(), zone->GetFloor()});
}

void AreaWorkRecord::Read(vorel::InputStream& input, const GridMap& map) {
    recordKind = static_cast<WorkKind>(ReadInRange(input, 0, 1, "the kind of works"));
    zoneListKind = static_cast<LayoutKind>(ReadInRange(input, 0, 1, "the kind of a zone"));
    areaKey = ReadInRange(input, 0, MapFloor::MaxSide, "an area's key");
    floor = ReadFloorIndex(input, map);
    direction = ReadInRange(input, NoDirection, vorel::GridDirection::Count - 1, "the side of works");
    counter = ReadInRange(input, 0, Duration, "the progress of works");
    area.Read(input);
    if (area.IsEmpty()) throw vorel::FormatError("map: works have no cells");
    RequireOnFloor(map, floor, area, "the area of works");
    // The braces evaluate from left to right, so the key is read before the floor, as Write stores
    // them.
    if (BinarySerializer::ReadBoolean(input))
        savedZone = ZoneName{BinarySerializer::ReadInt32(input), BinarySerializer::ReadInt32(input)};
}

MapZone* AreaWorkRecord::ResolveZone(const Zones& zones) {
    // Without a saved name the pointer stays as it is, so works that were never read from a save
    // keep their zone.
    if (!savedZone) return zone;
    if (zoneListKind == LayoutKind::Platform)
        zone = zones.FindZoneByFloorAndKey(savedZone->floor, savedZone->key);
    else
        zone = zones.FindTrackZoneByFloorAndKey(savedZone->floor, savedZone->key);
    return zone;
}

}  // namespace game
