/*
 * Turns finished works into ground: it paints platforms and halls, registers them as zones, lays
 * tracks and mends the footpath that these cut through. New areas pass through LayStationZone or
 * LayTrackZone and end in FinishArea, while ExtendZoneStrip widens a zone that exists. Each paints
 * its tiles before closing gaps, because closing a gap reads what has been painted. The footpath
 * is the map's list of strip cells, which extensions shorten and FixStripTiles walks. A preview
 * changes only cell overrides and leaves the tiles alone.
 */
#include "game/map/zones/Layout.h"

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/saving/Records.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/MapLog.h"
#include "game/map/cells/RectEdits.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/storage/StageLoading.h"
#include "game/map/zones/Zones.h"

namespace game {

using vorel::GridDirection;

namespace {

constexpr int StepsRotation = 1;
constexpr int WithPier = 1, PierSpacing = 5;  // of a viaduct's rim
constexpr int BetweenTracks = 0;              // the crossing without rails

GridRect WholeRow(const GridMap& map, int floor, int y) {
    return {0, y, map.GetFloorWidth(floor), 1};
}

/// `beyond` is the row on the other side of the gap.
void CloseGap(GridMap& map, int floor, const GridRect& rect, int gap, int beyond) {
    // The first cell stands for the whole rectangle, so it must be painted, in one kind of ground,
    // before this runs. Any other kind there leaves the gap as it is.
    const ObjectKind near = map.RequireCell({floor, rect.x, rect.y}).GetKindEx(Occupant::Excluded);
    if (near != ObjectKind::Platform && near != ObjectKind::Hall) return;

    for (int x = rect.x; x < rect.x + rect.width; ++x) {
        const ObjectDefinition* const far = map.GetPartDefinitionAt(floor, x, beyond);
        if (!far) continue;
        // Platform tiles join two platforms; as soon as one side is a hall, or a floor opening
        // lies opposite, hall tiles do. This is decided column by column, so one gap can hold
        // both.
        if (near == ObjectKind::Platform && far->kind == ObjectKind::Platform)
            PlaceTile(map, {floor, x, gap}, map.FloorTileId(floor), 0);
        else if (far->kind == ObjectKind::Platform || far->kind == ObjectKind::Hall ||
                 far->id == ObjectId::FloorOpening)
            PlaceTile(map, {floor, x, gap}, ObjectId::Hall, map.FloorIndexPlusMargin(floor));
    }
}

void CloseGaps(GridMap& map, int floor, const GridRect& rect) {
    CloseGapBelow(map, floor, rect);
    CloseGapAbove(map, floor, rect);
}

void LayViaductRim(GridMap& map, int floor, int y) {
    const GridRect row = WholeRow(map, floor, y);
    Fill rim{.definitionId = ObjectId::ViaductRim, .sparedKind = ObjectKind::Platform};
    FillRect(map, floor, row, rim);
    // The second pass puts the rim with a pier on every fifth column, starting at column 0. It has
    // to follow the dense pass, which would otherwise cover the piers.
    rim.rotation = WithPier;
    rim.stepX = PierSpacing;
    FillRect(map, floor, row, rim);
}

void LayTrack(GridMap& map, const StationZone& platform) {
    const int floor = platform.GetFloor();
    const GridRect bounds = platform.GetBounds();
    // A platform whose side is neither Up nor Down has no track row beside it, so its own first
    // row is used and no post is placed. With platform rows 10 to 12 and side Down, the track is
    // row 13, the post stands in row 12 and the outer edging is row 14.
    const int y = platform.FindTrackY().value_or(bounds.y);
    const int outwards = platform.GetSide() == GridDirection::Up ? -1 : 1;
    if (platform.FindTrackY())
        map.PlaceDefinitionUnrotated(ObjectId::PlatformPost, {floor, bounds.x, y - outwards});

    map.zones.AddTrackRow(floor, y);
    if (floor > map.GroundFloorIndex()) {
        // The row towards the platform gets a rim as well, because the track's row runs across the
        // whole floor and beyond the platform's ends. LayViaductRim spares the platform's own
        // tiles.
        LayViaductRim(map, floor, y + outwards);
        LayViaductRim(map, floor, y - outwards);
    } else {
        FillRectDense(
            map, floor, WholeRow(map, floor, y + outwards), map.StripDefinitionId(floor), AlongTrack);
    }
}

void ConnectSteps(GridMap& map, const MapZone& zone) {
    const MapCell* const steps = map.GetCell(zone.GetPlaceOfSteps());
    // Runs for each new area, whether or not it has steps, so a place off the map, another tile or
    // a cell without an object simply ends it.
    if (!steps || steps->GetTileId() != ObjectId::Steps || !steps->GetOccupant()) return;
    map.RegisterLinkObject(*steps->GetOccupant());
    map.PlaceEntrance(*steps);
}

/// What follows for every new area: its site is built, the next one is offered, the footpath leads to it.
void FinishArea(GridMap& map, const MapZone& zone) {
    const int floor = zone.GetFloor();
    PlacePartAtSiteInRect(map, floor, zone.GetRecord().anchored);
    map.GetFloor(floor).RaiseFloorValue();
    // Keys on a floor run in sequence: finishing area 2 marks the record of area 3.
    map.zones.MarkZoneRecordArea(zone.GetRecordKey() + 1, floor);
    FixStripTiles(map);
    ConnectSteps(map, zone);
    map.UpdateScrollBounds();
}

// The flag and the list both describe the footpath and have to change together, or FixStripTiles
// would still visit cells that now belong to the zone.
void CoverFootpath(GridMap& map, int floor, const GridRect& strip) {
    for (MapCell* cell : map.CellsInRect(floor, strip)) {
        cell->ClearFlag(CellFlag::Strip);
        std::erase(map.GetStripCells(), cell);
    }
}

void MoveStepsOn(GridMap& map, const MapZone& zone) {
    const MapCell* const place = map.GetCell(zone.GetPlaceOfSteps());
    // Works standing on the new place are left alone, and no steps are built there for now.
    if (!place || place->GetTileId() == ObjectId::Works) return;
    map.PlaceDefinition(ObjectId::Steps, place->GetPosition(), StepsRotation);
    ConnectSteps(map, zone);
}

// Compares the ground beneath whatever stands on the cell, so a signal or barrier doesn't hide the
// tile. A null cell matches nothing.
bool IsTile(const MapCell* cell, int definitionId) {
    return cell && cell->GetTileIdEx(Occupant::Excluded) == definitionId;
}

bool IsCrossingWithRails(const MapCell* cell) {
    return IsTile(cell, ObjectId::Crossing) && cell->GetRotationEx(Occupant::Excluded) == AlongTrack;
}

void PlaceSignal(GridMap& map, CellPosition at) {
    map.PlaceDefinitionUnrotated(ObjectId::CrossingSignal, at);
    map.PlaceDefinitionUnrotated(ObjectId::CrossingBarrier, at.Moved(1, 0));
}

void RestoreFootpath(GridMap& map, const MapCell& cell) {
    if (cell.GetTileId() == ObjectId::Track)
        map.PlaceDefinition(ObjectId::Crossing, cell.GetPosition(), AlongTrack);
    else if (cell.GetTileId() == ObjectId::Verge)
        map.PlaceDefinitionUnrotated(ObjectId::Footpath, cell.GetPosition());
}

void CrossTrackBelow(GridMap& map, const MapCell& cell) {
    const CellPosition at = cell.GetPosition();
    const MapCell* const below = map.GetCell(at.Moved(0, 1));
    // Both cells beside the track must already be footpath, which is why RestoreFootpath runs over
    // the whole strip first. It also means that the row between them exists, so `below` is not
    // null.
    if (!IsTile(&cell, ObjectId::Footpath) || !IsTile(map.GetCell(at.Moved(0, 2)), ObjectId::Footpath))
        return;
    if (below->GetKind() != ObjectKind::Track) return;

    map.PlaceDefinition(ObjectId::Crossing, below->GetPosition(), AlongTrack);
    PlaceSignal(map, at);
    // The barrier of the lower signal will stand here, one cell to the signal's right, so the
    // ground is laid first.
    PlaceTile(map, at.Moved(1, 2), ObjectId::Grass, 0);
    PlaceSignal(map, at.Moved(0, 2));
}

void GuardCrossing(GridMap& map, const MapCell& cell) {
    if (!IsCrossingWithRails(&cell)) return;
    for (const int direction : {GridDirection::Up, GridDirection::Down}) {
        const MapCell* const beside = map.GetNeighbourCell(cell, direction);
        // A cell that already holds an object is skipped, so a signal placed from one crossing is
        // not placed again from the next, or on a later run.
        if (beside && !beside->GetOccupant()) PlaceSignal(map, beside->GetPosition());
    }
}

// Handles the cell between two parallel tracks. With crossings in rows 5 and 7, GuardCrossing has
// put a signal in row 6; it gives way to a crossing without rails, and the barrier to its right is
// removed.
void ClearBetweenCrossings(GridMap& map, const MapCell& cell) {
    if (!cell.GetOccupant() || !IsCrossingWithRails(map.GetNeighbourCell(cell, GridDirection::Up)) ||
        !IsCrossingWithRails(map.GetNeighbourCell(cell, GridDirection::Down)))
        return;

    PlaceTile(map, cell.GetPosition(), ObjectId::Crossing, BetweenTracks);
    MapCell* const barrier = map.GetNeighbourCell(cell, GridDirection::Right);
    if (!barrier) return;
    if (barrier->GetOccupant()) map.RemoveObjectAt(barrier);
    if (IsTile(barrier, ObjectId::Grass))
        map.PlaceDefinition(ObjectId::Verge, barrier->GetPosition(), AlongTrack);
}

}  // namespace

// `area` covers the platform only, without its track row. The zone must be added before LayTrack,
// which asks it for its side and bounds, and before FinishArea, which reads its record. Clearing
// the overrides ends any preview on this floor, so that the real tiles show.
void LayStationZone(GridMap& map, int key, int floor, int side, const GridRect& area) {
    PaintStrip(map, floor, area, side, map.FloorTileId(floor));
    const StationZone& platform = map.zones.AddStationZone({key, floor, area.ToInclusive()}, side);
    map.zones.MarkSubRanges(platform);
    CloseGaps(map, floor, area);
    LayTrack(map, platform);
    ClearCellOverrides(map, floor);
    FinishArea(map, platform);
    map.zones.UpdateLineMarks(platform);
}

// Lays a hall, so unlike LayStationZone it paints a single kind of tile and adds no track.
void LayTrackZone(GridMap& map, int key, int floor, const GridRect& area) {
    SetBaseInRect(map, floor, area, ObjectId::Hall, map.FloorIndexPlusMargin(floor));
    CloseGaps(map, floor, area);
    const TrackZone& hall = map.zones.AddTrackZone({key, floor, area.ToInclusive()});
    map.zones.MarkSubRanges(hall);
    FinishArea(map, hall);
}

// `strip` must be the zone's current sub-range in `direction`: the tiles are laid by `strip`, but
// the zone grows by the sub-range it has stored, and the two would part if they differed. Only
// Right and Left have sub-ranges, so other directions are logged and change nothing.
void ExtendZoneStrip(GridMap& map, MapZone& zone, int direction, const GridRect& strip) {
    if (direction != GridDirection::Right && direction != GridDirection::Left) {
        LogMap("no zone grows in direction ", direction);
        return;
    }
    const int floor = zone.GetFloor();
    ClearMarksInRect(map, floor, strip, CellMark::Closed);
    CoverFootpath(map, floor, strip);
    for (const MapCell* cell : map.CellsInRect(floor, strip)) {
        if (zone.GetLayoutKind() == LayoutKind::Hall) {
            PlaceTile(map, cell->GetPosition(), ObjectId::Hall, map.FloorIndexPlusMargin(floor));
        } else {
            PlaceTile(map,
                      cell->GetPosition(),
                      map.FloorTileId(floor),
                      PlatformRotation(strip, cell->GetY(), zone.GetSide()));
        }
    }
    // Only the strip is passed, as the rest of the zone had its gaps closed when it was laid.
    CloseGaps(map, floor, strip);

    zone.GrowBySubRange(direction);
    // Has to follow GrowBySubRange, since the place of the steps is derived from the zone's last
    // column. Growth to the left leaves that column, and so the steps, where they are.
    if (direction == GridDirection::Right && floor == map.GroundFloorIndex()) MoveStepsOn(map, zone);
    map.zones.MarkSubRanges(zone);
    if (const auto* const platform = dynamic_cast<const StationZone*>(&zone))
        map.zones.UpdateLineMarks(*platform);
    PlacePartAtSiteInRect(map, floor, strip.ToInclusive());
}

void CloseGapBelow(GridMap& map, int floor, const GridRect& rect) {
    // For rows 10 to 12 (y 10, height 3) the gap is row 13 and the row beyond it 14.
    CloseGap(map, floor, rect, rect.y + rect.height, rect.y + rect.height + 1);
}

void CloseGapAbove(GridMap& map, int floor, const GridRect& rect) {
    // For the same rows 10 to 12 the gap is row 9 and the row beyond it 8.
    CloseGap(map, floor, rect, rect.y - 1, rect.y - 2);
}

// Each pass covers the whole strip before the next begins, because later passes read what earlier
// ones did to neighbouring cells. Cells in areas not yet laid are skipped.
void FixStripTiles(GridMap& map) {
    for (const auto pass : {RestoreFootpath, CrossTrackBelow, GuardCrossing}) {
        for (const MapCell* cell : map.GetStripCells()) {
            if (map.IsCellLaid(*cell)) pass(map, *cell);
        }
    }
    // Comes last, as it looks for the signals that the passes above leave between two tracks.
    for (const MapCell* cell : map.GetStripCells()) ClearBetweenCrossings(map, *cell);
}

void PreviewZoneLayout(GridMap& map, int key, int floor, int side) {
    const ZoneRecord* const record = map.zones.FindZoneRecord(key, floor);
    if (!record) {
        LogMap("no area ", key, " to preview on floor ", floor);
        return;
    }
    const GridRect area = record->GetBounds();
    // The area includes the track's row, so the platform is one row shorter. For area rows 4 to 7,
    // Up gives track 4 and platform 5 to 7, while Down gives platform 4 to 6 and track 7.
    const GridRect platform{
        area.x, area.y + (side == GridDirection::Down ? 0 : 1), area.width, area.height - 1};
    const int trackY = side == GridDirection::Up ? area.y : record->anchored.y;

    // An earlier preview, perhaps with the track on the other side, must go first or its tiles
    // would remain among the new ones.
    ClearCellOverrides(map, floor);
    for (MapCell* cell : map.CellsInRect(floor, platform))
        cell->SetOverride(map.FloorTileId(floor), PlatformRotation(platform, cell->GetY(), side));
    // The track is shown across the floor's full width, not just the area's.
    for (MapCell* cell : map.GetFloor(floor).GetRow(trackY))
        cell->SetOverride(map.TrackTileId(floor), AlongTrack);
    map.context.presenter.InvalidateMapCache();
}

void OpenFloor(GridMap& map, int floor) {
    const ZoneRecord* const firstArea = map.zones.FindZoneRecord(0, floor);
    // Thrown before anything is changed, so a floor without an area of key 0 keeps its state.
    if (!firstArea) throw vorel::IndexError("map: floor " + std::to_string(floor) + " has no first area");

    map.SetFloorState(floor, FloorState::Open);
    SetMarksForTiles(map, floor, firstArea->GetBounds(), CellMark::Closed, {map.context.tables.closedAreaId});
    map.GetFloor(floor).RaiseFloorValue();
    map.context.shownFloors.RevealFloor(floor);
}

// The count rises only after OpenFloor has returned, so a floor that fails to open is not counted.
void ApplyMapOperationCounted(GridMap& map, int floor) {
    OpenFloor(map, floor);
    map.context.game[GameInt::FloorsOpened] += 1;
}

}  // namespace game
