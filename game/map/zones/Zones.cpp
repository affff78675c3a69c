/*
 * Holds a station's closed areas, opened platforms and halls, and track rows, and answers
 * questions about them by searching its lists from front to back. An area leaves the closed
 * records when works begin on it and comes back as a platform or hall once it is laid. An opened
 * zone can then grow on each side that has a strip of land and no works. Closed records and zones
 * are written to a save, but track rows are not: `RebuildRuntimeData` finds them again from the
 * map's cells and renews the marks, so it has to run after the zones and works are read.
 */
#include "game/map/zones/Zones.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/MapLog.h"
#include "game/map/cells/RectEdits.h"
#include "game/map/storage/MapStorage.h"

namespace game {

using vorel::GridDirection;

namespace {

// Returns the first match in list order, or null. The list goes on owning the zone, so callers get
// a plain pointer.
template <typename Zone, typename Test>
Zone* FindZone(const std::vector<vorel::Ref<Zone>>& zones, Test test) {
    const auto found = std::ranges::find_if(zones, [&](const vorel::Ref<Zone>& zone) { return test(*zone); });
    return found == zones.end() ? nullptr : found->get();
}

auto IsArea(int floor, int areaKey) {
    // Captures copies, since the test outlives this function's parameters. Both values are needed
    // because the keys start again from 0 on each floor.
    return [=](const MapZone& zone) { return zone.GetFloor() == floor && zone.GetRecordKey() == areaKey; };
}

auto CanGrowOver(const MapCell& cell) {
    // Holds the cell by reference, so the test must be used while the cell exists. It asks whether
    // a strip was found, not which one, so a strip of direction 0 counts as well.
    return [&cell](const MapZone& zone) {
        return zone.GetFloor() == cell.GetFloor() && zone.FindSubRange(cell.GetX(), cell.GetY());
    };
}

/// How many cells in a line pass the test, from a far corner on towards the first column or row.
int MeasureRun(const MapFloor& floor, const MapCell& corner, int direction, const CellTest& test) {
    const GridDirection::Offset step = GridDirection::NeighbourOffsets[direction];
    // Length 0 is the corner itself, so a corner that passes the test gives at least 1. A missing
    // cell ends the run just as a failing one does, which stops the loop at the edge of the floor.
    for (int length = 0;; ++length) {
        const MapCell* const cell =
            floor.GetCell(corner.GetX() + length * step.x, corner.GetY() + length * step.y);
        if (!cell || !test(*cell)) return length;
    }
}

TrackRow RowAcross(const GridMap& map, int floor, int y) {
    // Both ends are inclusive: a floor 20 cells wide gives columns 0 to 19, and the row's bounds
    // are 19 - 0 + 1 = 20 wide again.
    return {floor, 0, y, map.GetFloorWidth(floor) - 1, y};
}

}  // namespace

const ZoneRecord* Zones::FindZoneRecord(int key, int floor) const {
    const auto found = std::ranges::find_if(
        zoneRecords, [&](const ZoneRecord& record) { return record.key == key && record.floor == floor; });
    return found == zoneRecords.end() ? nullptr : &*found;
}

std::optional<ZoneRecord> Zones::RemoveZoneRecordFor(int key, int floor) {
    const ZoneRecord* const found = FindZoneRecord(key, floor);
    if (!found) return std::nullopt;
    // Copied first, because the erase moves the following records down and `found` would then show
    // another one.
    const ZoneRecord record = *found;
    zoneRecords.erase(zoneRecords.begin() + (found - zoneRecords.data()));
    return record;
}

std::vector<ZoneRecord> Zones::BuildZoneRecords(const CellTest& test) const {
    std::vector<ZoneRecord> records;
    // Keeps the other cells of a rectangle already found from starting a smaller one of their own.
    const auto isTaken = [&](const MapCell& cell) {
        return std::ranges::any_of(records, [&](const ZoneRecord& record) {
            return record.floor == cell.GetFloor() && record.GetBounds().Contains(cell.GetX(), cell.GetY());
        });
    };
    for (const MapFloor& floor : map.GetFloors()) {
        // Backwards, so that every rectangle is met at its far corner
        for (auto slot = floor.GetCells().rbegin(); slot != floor.GetCells().rend(); ++slot) {
            const MapCell* const corner = *slot;
            if (!corner || !test(*corner) || isTaken(*corner)) continue;
            // Only the edges through the far corner are measured; the cells inside are not tested.
            // From a corner at (10, 5), passing cells back to column 7 and up to row 3 give a
            // width of 4 and a height of 3. Two areas that touch along such an edge would be
            // measured as one, so the test has to tell them apart.
            const int width = MeasureRun(floor, *corner, GridDirection::Left, test);
            const int height = MeasureRun(floor, *corner, GridDirection::Up, test);
            // The marker on the corner cell becomes the area's key, so it must already hold that
            // number.
            records.push_back(
                {corner->GetMarker(), floor.GetIndex(), {corner->GetX(), corner->GetY(), width, height}});
        }
    }
    return records;
}

void Zones::MarkZoneRecordArea(int key, int floor) {
    if (const ZoneRecord* const record = FindZoneRecord(key, floor))
        SetMarksForTiles(map, floor, record->GetBounds(), CellMark::Closed, {});
    else
        LogMap("no area ", key, " to mark on floor ", floor);
}

// Looks at exactly this floor, not at those below it. Opened areas have already left the closed
// records, so they do not add to the count.
int Zones::CountZoneRecordsBelowFloorValue(int floor) const {
    return CountWhere(zoneRecords, [&](const ZoneRecord& record) {
        return record.floor == floor && map.IsAreaLaidOrForSale(record.key, floor);
    });
}

int Zones::CountAllZoneRecordsBelowFloorValue() const {
    int count = 0;
    for (int floor = 0; floor < map.GetFloorCount(); ++floor) count += CountZoneRecordsBelowFloorValue(floor);
    return count;
}

StationZone& Zones::AddStationZone(const ZoneRecord& record, int side) {
    // The number is the platform's place in the list. `ReadZones` insists on the same rule, so
    // platforms must stay in the order in which they were added.
    const int key = static_cast<int>(stationZones.size());
    return *stationZones.emplace_back(vorel::MakeRef<StationZone>(map, record, key, side));
}

StationZone* Zones::FindZoneByKey(int key) const {
    return FindZone(stationZones, [&](const StationZone& zone) { return zone.GetKey() == key; });
}

// Asking for `NoLine` finds the first platform that has no line yet.
StationZone* Zones::FindZoneByKind(int line) const {
    return FindZone(stationZones, [&](const StationZone& zone) { return zone.GetKind() == line; });
}

StationZone* Zones::FindZoneByFloorAndKey(int floor, int areaKey) const {
    return FindZone(stationZones, IsArea(floor, areaKey));
}

StationZone* Zones::FindZoneContaining(int floor, int x, int y) const {
    return FindZone(stationZones, [&](const StationZone& zone) {
        return zone.GetFloor() == floor && zone.GetBounds().Contains(x, y);
    });
}

StationZone* Zones::FindZoneBySubRangeCell(const MapCell& cell) const {
    return FindZone(stationZones, CanGrowOver(cell));
}

TrackZone& Zones::AddTrackZone(const ZoneRecord& record) {
    return *trackZones.emplace_back(vorel::MakeRef<TrackZone>(map, record));
}

TrackZone* Zones::FindTrackZoneByFloorAndKey(int floor, int areaKey) const {
    return FindZone(trackZones, IsArea(floor, areaKey));
}

TrackZone* Zones::FindTrackZoneBySubRangeCell(const MapCell& cell) const {
    return FindZone(trackZones, CanGrowOver(cell));
}

int Zones::CountFreeSubRangesOf(const MapZone& zone) const {
    int count = 0;
    for (int side = 0; side < MapZone::SubRangeCount; ++side) count += CanGrow(zone, side) ? 1 : 0;
    return count;
}

// Works are looked up by kind, floor, key and side, so an extension under way blocks its own side
// only. A hall with strips on both sides and works on the left still counts one free side.
bool Zones::CanGrow(const MapZone& zone, int side) const {
    return !zone.GetSubRange(side).IsEmpty() &&
           !FindZoneLink(zone.GetLayoutKind(), zone.GetFloor(), zone.GetRecordKey(), side);
}

int Zones::CountFreeStationSubRanges(int floor) const {
    int count = 0;
    for (const auto& zone : stationZones)
        count += zone->GetFloor() == floor ? CountFreeSubRangesOf(*zone) : 0;
    return count;
}

int Zones::CountFreeTrackSubRanges(int floor) const {
    int count = 0;
    for (const auto& zone : trackZones) count += zone->GetFloor() == floor ? CountFreeSubRangesOf(*zone) : 0;
    return count;
}

int Zones::CountFreeSubRanges(int floor) const {
    return CountFreeStationSubRanges(floor) + CountFreeTrackSubRanges(floor);
}

int Zones::CountAllFreeSubRanges() const {
    int count = 0;
    for (int floor = 0; floor < map.GetFloorCount(); ++floor) count += CountFreeSubRanges(floor);
    return count;
}

void Zones::MarkSubRanges(const MapZone& zone) {
    // Strips are passed on whether or not works have begun on them. The tile list names only the
    // plot and the footpath, not the tile of a building site.
    for (int direction = 0; direction < MapZone::SubRangeCount; ++direction) {
        SetMarksForTiles(map,
                         zone.GetFloor(),
                         zone.GetSubRange(direction),
                         CellMark::Closed,
                         {map.context.tables.plotId, ObjectId::Footpath});
    }
}

const TrackRow* Zones::AddTrackRow(int floor, int y) {
    // The first column stands for the whole row here, as a row always spans the full width of its
    // floor.
    if (!map.IsInsideFloorArray(floor, 0, y)) {
        LogMap("no row ", y, " for a track on floor ", floor);
        return nullptr;
    }
    // Does not look for a row already laid there, so a caller has to add each row once. The
    // returned pointer lasts until the next row is added.
    const TrackRow& row = trackRows.emplace_back(RowAcross(map, floor, y));
    SetBaseInRect(map, floor, row.GetBounds(), map.TrackTileId(floor), AlongTrack);
    return &row;
}

const TrackRow* Zones::FindTrackRow(int floor, int y) const {
    const auto found = std::ranges::find_if(
        trackRows, [&](const TrackRow& row) { return row.floor == floor && row.y0 == y; });
    return found == trackRows.end() ? nullptr : &*found;
}

// Null when the platform faces no row, and also when no track is listed at the row it faces.
const TrackRow* Zones::FindTrackRowFor(const StationZone& zone) const {
    const std::optional<int> y = zone.FindTrackY();
    return y ? FindTrackRow(zone.GetFloor(), *y) : nullptr;
}

StationZone* Zones::FindStationZoneForRow(const TrackRow& row) const {
    return FindZone(stationZones, [&](const StationZone& zone) {
        // A platform that faces no row has an empty value here, which equals no number, so it is
        // never matched.
        return zone.GetFloor() == row.floor && zone.FindTrackY() == row.y0;
    });
}

MapCell* Zones::FindTrackRowEnd(const StationZone& zone) const {
    const TrackRow* const row = FindTrackRowFor(zone);
    if (!row) return nullptr;
    // The side of the track decides the end: on a floor 20 cells wide, a platform with its track
    // below gets column 0, and one with its track above gets column 19.
    return zone.GetSide() == GridDirection::Down ? map.GetCell(row->floor, row->x0, row->y0)
                                                 : map.GetCell(row->floor, row->x1, row->y1);
}

std::vector<MapCell*> Zones::ListTrackRowEnds() const {
    std::vector<MapCell*> ends;
    for (const TrackRow& row : trackRows) {
        // Rows that no platform faces are left out, so there can be fewer ends than rows. A
        // platform without a line still counts.
        if (const StationZone* const zone = FindStationZoneForRow(row))
            ends.push_back(FindTrackRowEnd(*zone));
    }
    return ends;
}

// Works from the platform's present line, so it has to be called again once that changes. If the
// track row is not listed, only the platform's own cells are updated.
void Zones::UpdateLineMarks(const StationZone& zone) {
    const auto update = [&](const GridRect& rect, TileIds tiles) {
        if (zone.HasLine())
            ClearMarksInRect(map, zone.GetFloor(), rect, CellMark::NoLine);
        else
            SetMarksForTiles(map, zone.GetFloor(), rect, CellMark::NoLine, tiles);
    };
    update(zone.GetBounds(), {ObjectId::Platform, ObjectId::BasementPlatform});
    if (const TrackRow* const row = FindTrackRowFor(zone))
        update(row->GetBounds(), {ObjectId::Track, ObjectId::BasementTrack});
}

void Zones::RebuildRuntimeData() {
    // The rows have to come first: `UpdateLineMarks` looks up each platform's row, and without it
    // the track would get no marks.
    FindTrackRows();
    for (const auto& platform : stationZones) {
        UpdateLineMarks(*platform);
        MarkSubRanges(*platform);
    }
    for (const auto& hall : trackZones) MarkSubRanges(*hall);
    // Works refer to zones that exist only once the lists are filled, so their links are resolved
    // here and not while reading.
    for (AreaWorkRecord& work : works) work.ResolveZone(*this);
}

void Zones::FindTrackRows() {
    // Clearing first lets this run again without listing rows twice.
    trackRows.clear();
    for (const MapCell* first : map.CollectCells([](const MapCell& cell) { return cell.GetX() == 0; })) {
        // The cell in column 0 speaks for its whole row, since `AddTrackRow` lays track across the
        // full width. Whatever stands on the cell is ignored, so an object there does not hide the
        // track.
        if (first->GetKindEx(Occupant::Excluded) != ObjectKind::Track) continue;
        trackRows.push_back(RowAcross(map, first->GetFloor(), first->GetY()));
    }
}

void Zones::WriteZones(vorel::OutputStream& output) const {
    // The order is closed records, halls, platforms, each list after its count. `ReadZones` reads
    // the same order, so the two must change together.
    WriteCount(output, zoneRecords.size());
    for (const ZoneRecord& record : zoneRecords) record.Write(output);
    WriteCount(output, trackZones.size());
    for (const auto& hall : trackZones) hall->Write(output);
    WriteCount(output, stationZones.size());
    for (const auto& platform : stationZones) platform->Write(output);
}

void Zones::ReadZones(vorel::InputStream& input) {
    for (int count = ReadCount(input, sizeof(int32_t)); count > 0; --count)
        zoneRecords.emplace_back().Read(input, map);
    // Each zone is created with only its map and gets its contents from `Read`. The lists are
    // added to, not cleared, so they should be empty beforehand.
    for (int count = ReadCount(input, sizeof(int32_t)); count > 0; --count)
        trackZones.emplace_back(vorel::MakeRef<TrackZone>(map))->Read(input);
    for (int key = 0, count = ReadCount(input, sizeof(int32_t)); key < count; ++key) {
        stationZones.emplace_back(vorel::MakeRef<StationZone>(map))->Read(input);
        // Both limits are the same number, so a platform's stored number must equal its position:
        // the third one read has to be 2.
        CheckRange(stationZones.back()->GetKey(), key, key, "a platform's number");
    }
}

}  // namespace game
