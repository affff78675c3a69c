/*
 * Works out from the cells and the records what the map needs at run time, such as lists of
 * objects, shafts, fares, marks and cached predicates. The steps of the full rebuild lean on one
 * another and end by setting `built`. Later changes raise a revision and are passed on to the
 * routes, and the draw order is assigned anew only once that revision has moved on.
 */
#include <algorithm>

#include "game/context/GameContext.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/MapLog.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/DrawOrder.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/routes/Routes.h"
#include "game/map/zones/Layout.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/facilities/RatedMapObject.h"

namespace game {

namespace {

CellTest IsOfKind(ObjectKind kind) {
    return [kind](const MapCell& cell) { return cell.GetKind() == kind; };
}

CellTest HasCellFlag(CellFlag flag) {
    return [flag](const MapCell& cell) { return cell.HasFlag(flag); };
}

/// Whether the cell's area is being built, of which the works may leave out the track.
bool IsAreaInWork(const Zones& zones, const MapCell& cell) {
    return std::ranges::any_of(zones.GetZoneLinks(), [&](const AreaWorkRecord& work) {
        return work.floor == cell.GetFloor() && work.areaKey == cell.GetMarker();
    });
}

}  // namespace

void GridMap::RebuildRuntimeData() {
    // Comes first because it can still place things, which ListPlacedObjects then finds on the
    // cells.
    FinishFootpaths();
    ListPlacedObjects();
    UpdateScrollBounds();
    links.RebuildShafts();
    entranceCells = CollectCells(HasCellFlag(CellFlag::Entrance));

    zones.RebuildRuntimeData();
    MarkClosedAreas();
    for (const PlacedPartRecord& placement : partPlacements) LinkPlacementObjects(placement);
    RefreshFacilityValues(*this);
    // The fares build on the facility values, so those are refreshed before. The list of risen
    // fares is dropped here.
    TakeZoneMarkers(*this);
    RepairOrphanedWorks();

    // Follows the repair of orphaned works, which still changes the base of cells.
    for (const MapFloor& floor : floors) {
        for (MapCell* cell : floor.GetCells()) cell->StoreCachedPredicate();
    }
    built = true;
}

void GridMap::FinishFootpaths() {
    stripCells = CollectCells(HasCellFlag(CellFlag::Strip));
    FixStripTiles(*this);
    for (const MapCell* steps : CollectCells(IsOfKind(ObjectKind::Door))) {
        if (IsCellLaid(*steps)) PlaceEntrance(*steps);
    }

    const int ground = GroundFloorIndex();
    for (MapCell* cell : GetFloorCells(ground)) {
        if (cell->GetTileIdEx(Occupant::Excluded) == ObjectId::Hall)
            cell->SetPartRotation(FloorIndexPlusMargin(ground));
    }
}

std::vector<vorel::Ref<RatedMapObject>> GridMap::FindObjectsOnCells() const {
    std::vector<vorel::Ref<RatedMapObject>> found;
    // Only the anchor of an object passes this test, so an object of many cells is found once.
    for (const MapCell* anchor :
         CollectCells([](const MapCell& cell) { return cell.GetOccupant() && !cell.IsFootprintPart(); }))
        found.push_back(anchor->ShareOccupant());
    return found;
}

void GridMap::ListPlacedObjects() {
    placedObjects = FindObjectsOnCells();
    for (const vorel::Ref<RatedMapObject>& object : placedObjects) {
        // A running timer means unfinished building only as long as the object has no attachment.
        const bool isUnfinished = object->IsTimerRunning() && !object->GetAttachment();
        if (!isUnfinished) ListObject(*object);
    }
    // A second pass, so that the lists are already full when the first rating is worked out.
    for (const vorel::Ref<RatedMapObject>& object : placedObjects)
        object->RefreshRatings(RatedMapObject::Snapshot::Record, RatedMapObject::Changes::Silent);
}

void GridMap::MarkClosedAreas() {
    const auto isForSale = [&](const MapCell& cell) {
        return cell.GetTileIdEx(Occupant::Excluded) == context.tables.closedAreaId &&
               IsAreaLaidOrForSale(cell.GetMarker(), cell.GetFloor()) && !IsAreaInWork(zones, cell);
    };
    for (MapCell* cell : CollectCells(isForSale)) cell->SetMark(CellMark::Closed);
}

void GridMap::RepairOrphanedWorks() {
    // Works need a record with the same floor and area key. Without one, the tile is turned back
    // into a closed plot.
    const auto isOrphan = [&](const MapCell& cell) {
        return cell.GetTileId() == ObjectId::Works && !IsAreaInWork(zones, cell);
    };
    for (MapCell* cell : CollectCells(isOrphan)) {
        cell->SetBase(context.tables.plotId, 0);
        cell->SetMark(CellMark::Closed);
        LogMap("no works at ", cell->GetX(), ", ", cell->GetY(), " of floor ", cell->GetFloor());
    }
}

void GridMap::LinkPlacementObjects(const PlacedPartRecord& placement) {
    const std::vector<RatedMapObject*> gates = CollectOccupants(placement.cells, IsOfKind(ObjectKind::Gate));
    for (RatedMapObject* machine : CollectOccupants(placement.cells, IsOfKind(ObjectKind::TicketMachine))) {
        // Two machines and three entry gates in one placement make six ties; exit gates are left
        // out.
        for (RatedMapObject* gate : gates) {
            if (IsEntryGate(gate->GetDefinition())) machine->AddMemberObject(*gate);
        }
    }
}

// The draw order is renewed here only if NoteFloorChanged has raised the revision since it was
// last assigned.
void GridMap::RebuildFloorAfterEdit(int floor) {
    routes.RebuildFloorRoutes(floor);
    routes.BuildRegionGraph();
    EnsureDrawOrder();
}

void GridMap::NoteFloorChanged(int floor) {
    ++revision;
    routes.NoteFloorChanged(floor);
}

void GridMap::NoteGridChanged() {
    for (int floor = 0; floor < GetFloorCount(); ++floor) NoteFloorChanged(floor);
}

void GridMap::EnsureDrawOrder() {
    if (drawOrderRevision == revision) return;
    // Stored before the keys are assigned, so that a call from within that work returns at once.
    drawOrderRevision = revision;
    AssignDrawOrder(*this);
}

}  // namespace game
