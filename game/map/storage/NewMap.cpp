/*
 * Turns a main layout into the map of a new game. The floors are first enlarged around the
 * station, whose new place becomes the visible rectangle; the steps after that take their
 * positions from it. Expansions, side margins and the first site are then laid on the ground
 * floor. Later the other floors are closed, the basements are set in rock, and the platforms found
 * become zones, on which the records of closed areas on the other floors depend.
 */
#include "game/map/storage/NewMap.h"

#include "game/context/GameContext.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/station/StageDefinition.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/cells/RectEdits.h"
#include "game/map/storage/StageLoading.h"
#include "game/map/zones/Zones.h"

namespace game {

using vorel::GridDirection;

namespace {

constexpr int GroundFloorValue = 2;  // its first area is laid, the second for sale

// Gives 0 when no expansion lies on that side, and the floors then get no rows there.
int CountRows(const std::vector<Expansion>& expansions, LayoutSide side) {
    int rows = 0;
    for (const Expansion& expansion : expansions)
        rows += expansion.side == side ? expansion.layout->GetFirstFloorHeight() : 0;
    return rows;
}

/// Makes room for the scenery on all four sides of the main layout.
void PadFloors(GridMap& map, int rowsBefore, int rowsAfter) {
    const MapFloor& ground = map.GetFloor(map.GroundFloorIndex());
    // A copy taken before the loop, which resizes the ground floor too. A ground floor of 20 rows
    // with 6 before and 4 after gives floors of 30 rows, with the station starting at row 6.
    const GridRect station{SideMargin, rowsBefore, ground.GetWidth(), ground.GetHeight()};
    const int rows = rowsBefore + station.height + rowsAfter;
    for (MapFloor& floor : map.GetFloors()) {
        floor.Resize(station.width, rows);
        floor.FillEmptySlots();
        // Done while the floor is still as wide as the station. After the second `Resize` the side
        // margins would already be part of the floor.
        floor.ResetUsableRect();
        floor.Resize(station.width + 2 * SideMargin, rows);
        floor.ShiftUsableRect(SideMargin, 0);
    }
    map.SetOffset({0, rowsBefore});
    // The layout was read with its corner at (0, 0); this brings it to the corner of `station`.
    map.ShiftAllFloors(0, 0, SideMargin, rowsBefore);
    map.SetVisibleRect(station);
}

/// So that passengers come and go out of sight.
void MoveEntrancesToEdges(GridMap& map) {
    for (MapCell* cell :
         map.CollectCells([](const MapCell& any) { return any.HasFlag(CellFlag::Entrance); })) {
        const MapFloor& floor = map.GetFloor(cell->GetFloor());
        // The first and last rows are edges already.
        if (cell->GetY() == 0 || cell->GetY() == floor.GetHeight() - 1) continue;
        cell->ClearFlag(CellFlag::Entrance);
        // `SideMargin` is the first column of the station, so an entrance there goes to the left
        // edge and one in any other column to the right.
        const int edge = cell->GetX() == SideMargin ? 0 : floor.GetWidth() - 1;
        floor.GetCell(edge, cell->GetY())->SetFlag(CellFlag::Entrance);
    }
}

// Each cell takes its marker from the ground floor's cell at the same x and y, which relies on all
// floors having one size.
void CloseFloor(GridMap& map, int floor) {
    map.SetFloorState(floor, FloorState::Closed);
    for (MapCell* cell : map.GetFloorCells(floor)) {
        cell->SetBase(map.context.tables.plotId, 0);
        cell->SetMarker(map.RequireCell({map.GroundFloorIndex(), cell->GetX(), cell->GetY()}).GetMarker());
    }
}

void SurroundWithRock(GridMap& map, int basement) {
    const GridRect& station = map.GetVisibleRect();
    // One column and one row larger than the station, so that a strip on its right and below it
    // stays free of rock.
    const GridRect pit{station.x, station.y, station.width + 1, station.height + 1};
    for (MapCell* cell : map.GetFloorCells(basement)) {
        if (pit.Contains(cell->GetX(), cell->GetY())) continue;
        cell->SetBase(ObjectId::RockBed, 0);
        map.PlaceDefinitionUnrotated(ObjectId::Rock, cell->GetPosition());
    }
}

void FindPlatforms(GridMap& map) {
    const auto isPlatform = [](const MapCell& cell) {
        return cell.GetKindEx(Occupant::Excluded) == ObjectKind::Platform;
    };
    for (const ZoneRecord& record : map.zones.BuildZoneRecords(isPlatform)) {
        const MapCell& anchor = map.RequireCell({record.floor, record.anchored.x, record.anchored.y});
        // The direction is not stored in the layout but told from the anchor's rotation: if it is
        // the one a platform ending in `Down` would have in that row, the zone gets `Down`,
        // otherwise `Up`.
        const bool endsInEdge = anchor.GetRotationEx(Occupant::Excluded) ==
                                PlatformRotation(record.GetBounds(), anchor.GetY(), GridDirection::Down);
        map.zones.AddStationZone(record, endsInEdge ? GridDirection::Down : GridDirection::Up);
    }
}

}  // namespace

vorel::Ref<GridMap> CreateFromStage(GameContext& context, int stageIndex) {
    const vorel::Ref<GridMap> map =
        LoadStage(context, DataFile::MainLayouts, context.tables.stages[stageIndex].mainLayout, stageIndex);
    if (map) SurroundWithTown(*map);
    return map;
}

void SurroundWithTown(GridMap& map) {
    const std::vector<Expansion> expansions = LoadExpansionMaps(map.context, map.GetStageIndex(), 0);
    PadFloors(map, CountRows(expansions, LayoutSide::Before), CountRows(expansions, LayoutSide::After));

    const GridRect& station = map.GetVisibleRect();
    for (const Expansion& expansion : expansions) {
        // Expansions after the station begin in the row below it; the others begin at the top of
        // the map.
        const int firstRow = expansion.side == LayoutSide::After ? station.y + station.height : 0;
        StampMap(map, *expansion.layout, {station.x, firstRow}, {});
    }
    MoveEntrancesToEdges(map);
    // Follows the stamping because it copies ground that is already laid. The site is built after
    // it, so that its tiles are not repeated in the margins.
    ExtendRowsSideways(map, 0, map.GetFirstFloorHeight());
    PlaceSitePart(map, 0, 0);
}

void InitFloorsForNewGame(GridMap& map) {
    const int ground = map.GroundFloorIndex();
    for (int floor = 0; floor < map.GetFloorCount(); ++floor) {
        if (floor != ground) CloseFloor(map, floor);
    }
    map.SetFloorState(ground, FloorState::Open);
    map.GetFloor(ground).SetFloorValue(GroundFloorValue);

    FindPlatforms(map);
    // The index of the ground floor is also the count of basements, as they are numbered from 0
    // below it.
    for (int basement = 0; basement < ground; ++basement) SurroundWithRock(map, basement);
    // The position in the stage's list is the number of the attribute.
    for (int interest = 0; const int32_t value : map.GetStageDefinition().baseInterests)
        map.SetAttribute(interest++, value);
}

void InitZoneRecordsForNewGame(GridMap& map) {
    const int closedArea = map.context.tables.closedAreaId;
    std::vector<ZoneRecord> areas = map.zones.BuildZoneRecords(
        [&](const MapCell& cell) { return cell.GetTileIdEx(Occupant::Excluded) == closedArea; });
    for (const ZoneRecord& area : areas) map.zones.AddZoneRecord(area);

    // Added only after the ground floor's records were made, so this area is repeated on the other
    // floors alone. It is a copy, and the zone keeps its own size: y 10 and height 3 become y 11
    // and height 4.
    if (!map.zones.GetStationZones().empty()) {
        ZoneRecord withTrack = map.zones.GetStationZones().front()->GetRecord();
        ++withTrack.anchored.y;
        ++withTrack.anchored.height;
        areas.push_back(withTrack);
    }
    for (int floor = 0; floor < map.GetFloorCount(); ++floor) {
        if (floor == map.GroundFloorIndex()) continue;
        for (const ZoneRecord& area : areas) {
            map.zones.AddZoneRecord({area.key, floor, area.anchored});
            // The tiles must match the record, since closed areas are recognised by this tile id.
            FillRectDense(map, floor, area.GetBounds(), closedArea, 0);
        }
    }
}

}  // namespace game
