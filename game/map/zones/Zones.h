#pragma once

#include <span>
#include <vector>

#include "game/map/GridMap.h"
#include "game/map/zones/AreaWorkRecord.h"
#include "game/map/zones/MapZone.h"
#include "library/foundation/values/Ref.h"

namespace game {

/// The areas of a station: closed ones, platforms, halls, the tracks, and the works that turn one into the
/// other. Zones keep their address; what else is found here holds only until the next change.
class Zones {
public:
    explicit Zones(GridMap& map) : map(map) {}

    // Closed areas

    const std::vector<ZoneRecord>& GetZoneRecords() const { return zoneRecords; }
    const ZoneRecord* FindZoneRecord(int key, int floor) const;
    void AddZoneRecord(const ZoneRecord& record) { zoneRecords.push_back(record); }
    std::optional<ZoneRecord> RemoveZoneRecordFor(int key, int floor);
    /// Cuts the solid rectangles of cells that pass the test out of all floors.
    std::vector<ZoneRecord> BuildZoneRecords(const CellTest& test) const;
    void MarkZoneRecordArea(int key, int floor);  // as the one that can be bought next

    int CountZoneRecordsBelowFloorValue(int floor) const;  // that can be bought now
    int CountAllZoneRecordsBelowFloorValue() const;

    // Platforms

    const std::vector<vorel::Ref<StationZone>>& GetStationZones() const { return stationZones; }
    StationZone& AddStationZone(const ZoneRecord& record, int side);
    StationZone* FindZoneByKey(int key) const;  // by the platform's number
    StationZone* FindZoneByKind(int line) const;
    StationZone* FindZoneByFloorAndKey(int floor, int areaKey) const;
    StationZone* FindZoneByKeyAndFloor(int areaKey, int floor) const {
        return FindZoneByFloorAndKey(floor, areaKey);
    }
    StationZone* FindZoneContaining(int floor, int x, int y) const;
    StationZone* FindZoneBySubRangeCell(const MapCell& cell) const;

    // Halls

    const std::vector<vorel::Ref<TrackZone>>& GetTrackZones() const { return trackZones; }
    TrackZone& AddTrackZone(const ZoneRecord& record);
    TrackZone* FindTrackZoneByFloorAndKey(int floor, int areaKey) const;
    TrackZone* FindTrackZoneBySubRangeCell(const MapCell& cell) const;

    // Extensions that can be bought

    int CountFreeStationSubRanges(int floor) const;
    int CountFreeTrackSubRanges(int floor) const;
    int CountFreeSubRanges(int floor) const;
    int CountAllFreeSubRanges() const;
    void MarkSubRanges(const MapZone& zone);
    /// Whether there is land on that side, on which no works have begun.
    bool CanGrow(const MapZone& zone, int side) const;

    // Tracks

    /// Lays the row, unless it lies outside the floor.
    const TrackRow* AddTrackRow(int floor, int y);
    const TrackRow* FindTrackRow(int floor, int y) const;
    const TrackRow* FindTrackRowFor(const StationZone& zone) const;
    StationZone* FindStationZoneForRow(const TrackRow& row) const;
    /// The cell at which the platform's trains enter the map.
    MapCell* FindTrackRowEnd(const StationZone& zone) const;
    std::vector<MapCell*> ListTrackRowEnds() const;
    /// Marks a platform and its track while it has no line, and clears the marks once it has one.
    void UpdateLineMarks(const StationZone& zone);

    // Works (ZoneWorks.cpp)

    std::span<const AreaWorkRecord> GetZoneLinks() const { return works; }
    const AreaWorkRecord* FindZoneLink(LayoutKind kind, int floor, int areaKey, int direction) const;
    int CountZoneLinks(LayoutKind kind, WorkKind workKind) const;

    /// Begins a platform whose track will lie on `side`.
    const AreaWorkRecord& OpenZoneArea(int key, int floor, const GridRect& anchored, int side);
    /// Begins a hall. Null when there is no such closed area.
    const AreaWorkRecord* OpenTrackArea(int key, int floor);
    /// Begins an extension.
    void OpenZoneSubRange(MapZone& zone, int direction);

    void TickZoneLinks();
    /// Ends works before their time. Like all that end, they are laid when the camera has arrived.
    void FinishZoneLinkFor(LayoutKind kind, int floor, int areaKey, int direction);
    /// Lays what still waits for the camera. A save must not be made without: it has no place for those.
    void LayFinishedWorks();
    void RunFloorEventScript(int floor);

    // For the map

    void RebuildRuntimeData();
    void WriteZones(vorel::OutputStream& output) const;
    void ReadZones(vorel::InputStream& input);
    void WriteWorks(vorel::OutputStream& output) const;
    void ReadWorks(vorel::InputStream& input);

private:
    int CountFreeSubRangesOf(const MapZone& zone) const;
    void FindTrackRows();

    const AreaWorkRecord& AddZoneLink(const AreaWorkRecord& work);
    void RemoveStepsBeside(const MapZone& zone);
    void FinishZoneLink(size_t index);
    void PanToFinishedWork(const AreaWorkRecord& work);
    void ShowFinishingEffect(const AreaWorkRecord& work);
    void LayFinishedWork(vorel::Ref<AreaWorkRecord> work);

    GridMap& map;
    std::vector<ZoneRecord> zoneRecords;
    std::vector<vorel::Ref<TrackZone>> trackZones;
    std::vector<vorel::Ref<StationZone>> stationZones;
    std::vector<TrackRow> trackRows;
    std::vector<AreaWorkRecord> works;
    std::vector<vorel::Ref<AreaWorkRecord>> finishedWorks;  // the camera is on its way to them
};

}  // namespace game
