#pragma once

#include <array>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "game/map/cells/GridRect.h"
#include "game/map/cells/MapCell.h"
#include "game/map/cells/MapFloor.h"
#include "game/map/zones/PlacedPartRecord.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/values/Ref.h"

namespace game {

class Agent;
class FloorLinks;
class GameContext;
class RatedMapObject;
class Routes;
struct StageDefinition;
class Zones;

enum class FloorState : int32_t { Missing = 0, Closed = 1, Open = 2 };

/// Whether an object is there at once, or after its building time.
enum class Construction { Instant, Timed };

/// What is taken away for good gives back its goods, and stairs their stock; what is being moved keeps them.
enum class Removal { Demolish, Move };

/// The lists in which finished objects are found by their use.
enum class ObjectList { EntryGates, ExitGates, TicketMachines, Links, UpperStairs, Facilities };

/// A rectangle in map pixels.
struct ScreenRect {
    int left = 0, top = 0, width = 0, height = 0;

    friend bool operator==(const ScreenRect&, const ScreenRect&) = default;
};

/// A cell of the stage at which buildings are stamped onto the map, one layout for each step of growth.
struct PartSite {
    MapCell* cell = nullptr;
    int step = 0;
};

using CellTest = std::function<bool(const MapCell&)>;

bool IsEntryGate(const ObjectDefinition& definition);
/// Gives the player back objects that have been taken off the map.
void ReturnToStock(ObjectDefinition& definition, int count);

/// One station: its floors and cells, and all that stands and walks on them.
///
/// Routes, walk regions and draw order follow the cells by themselves: a change marks them stale, and the
/// next reader has them rebuilt.
class GridMap : public std::enable_shared_from_this<GridMap> {
    struct Members;
    const std::unique_ptr<Members> members;  // stands first: the references are bound to it

public:
    static constexpr int NoStage = -1;  // of a layout that is only copied from
    static constexpr int AttributeCount = 7;
    static constexpr int StandardFloorHeight = 90;

    explicit GridMap(GameContext& context, int stageEntry = 0, int stageIndex = 0);
    ~GridMap();

    GameContext& context;
    Zones& zones;
    FloorLinks& links;
    Routes& routes;

    // Stage and floor numbering

    int GetStageIndex() const { return stageIndex; }
    StageDefinition& GetStageDefinition() const;
    int GroundFloorIndex() const;
    int StageFloorSpan() const;
    bool IsBasementIndex(int floor) const { return floor < GroundFloorIndex(); }
    /// The floor's number plus 2: the variant of a hall's tile, and of the floor's label.
    int FloorIndexPlusMargin(int floor) const;
    int FloorTileId(int floor) const;  // of a platform
    int TrackTileId(int floor) const;
    int StripDefinitionId(int floor) const;  // of the verge behind a track

    // Floors

    int GetFloorCount() const { return static_cast<int>(floors.size()); }
    bool HasFloor(int floor) const { return floor >= 0 && floor < GetFloorCount(); }
    MapFloor& GetFloor(int floor);  // outside is an error
    const MapFloor& GetFloor(int floor) const;
    std::span<MapFloor> GetFloors() { return floors; }
    std::span<const MapFloor> GetFloors() const { return floors; }
    std::span<MapCell* const> GetFloorCells(int floor) const;  // row by row; none outside
    int GetFloorWidth(int floor) const { return HasFloor(floor) ? GetFloor(floor).GetWidth() : 0; }
    int GetFloorHeight(int floor) const { return HasFloor(floor) ? GetFloor(floor).GetHeight() : 0; }
    int GetFirstFloorWidth() const { return GetFloorWidth(0); }
    int GetFirstFloorHeight() const { return GetFloorHeight(0); }
    int GetMaxFloorWidth() const;
    int GetMaxFloorHeight() const;

    FloorState GetFloorState(int floor) const;
    bool IsFloorOpen(int floor) const { return GetFloorState(floor) == FloorState::Open; }
    void SetFloorState(int floor, FloorState state);
    bool IsAreaLaid(int areaKey, int floor) const;
    bool IsAreaLaidOrForSale(int areaKey, int floor) const;
    bool IsCellLaid(const MapCell& cell) const;

    void AddFloor(int width, int height);
    void RemoveFloor(int floor);
    void GrowAllFloors(int moreColumns, int moreRows);
    void ShiftAllFloors(int fromX, int fromY, int dx, int dy);

    // Cells. All that answer a pointer answer null outside the floors.

    MapCell* GetCell(int floor, int x, int y) const {
        return HasFloor(floor) ? floors[static_cast<size_t>(floor)].GetCell(x, y) : nullptr;
    }
    MapCell* GetCell(CellPosition at) const { return GetCell(at.floor, at.x, at.y); }
    MapCell& RequireCell(CellPosition at) const;  // none is an error
    /// `direction` is a `vorel::GridDirection`.
    MapCell* GetNeighbourCell(const MapCell& cell, int direction) const;
    MapCell* GetCellAtOffset(const MapCell& cell, int dx, int dy) const {
        return GetCell(cell.GetPosition().Moved(dx, dy));
    }
    const ObjectDefinition* GetPartDefinitionAt(int floor, int x, int y) const;

    bool IsInsideFloorArray(int floor, int x, int y) const;
    bool IsInsideFloorBounds(int floor, int x, int y) const;  // its usable rectangle
    bool IsInsideAnyFloorBounds(int x, int y) const;

    /// Row by row, in the part of the rectangle that lies on the floor; without one, on the whole floor.
    MapCell* FindCellInRect(int floor, const CellTest& test, std::optional<GridRect> rect = {}) const;
    std::vector<MapCell*> CellsInRect(int floor, const GridRect& rect) const;
    std::vector<MapCell*> CollectCells(const CellTest& test) const;  // of all floors
    /// Once for each cell that passes and has one.
    static std::vector<RatedMapObject*> CollectOccupants(std::span<MapCell* const> cells,
                                                         const CellTest& test);

    std::span<MapCell* const> GetEntranceCells() const { return entranceCells; }
    std::vector<MapCell*>& GetStripCells() { return stripCells; }  // the footpath
    const std::vector<MapCell*>& GetStripCells() const { return stripCells; }

    // On the screen. Points are map pixels within their floor, unless said; see also `Isometric.h`.

    int FloorOffsetPixels(int floor) const { return floor * floorPixelHeight; }
    MapCell* CellAtScreenPoint(int floor, float screenX, float screenY) const {
        const vorel::IntPair cell = ScreenToCell(static_cast<int>(screenX), static_cast<int>(screenY));
        return GetCell(floor, cell.x, cell.y);
    }
    /// Of an object, its anchor cell.
    MapCell* CellAtScreenPointAnchored(int floor, float screenX, float screenY) const;
    /// The box around the cells from one corner to the other, on all floors.
    ScreenRect GetCellsScreenRect(int x1, int y1, int x2, int y2) const;
    /// The middle of an anchored rectangle, lifted by its floor.
    vorel::IntPair GetMiddleOnScreen(int floor, const GridRect& anchored) const;

    const GridRect& GetVisibleRect() const { return visibleRect; }
    void SetVisibleRect(const GridRect& rect) { visibleRect = rect; }
    void SetOffset(vorel::IntPair cells) { offset = cells; }
    const ScreenRect& GetScrollBounds() const { return scrollBounds; }
    void UpdateScrollBounds();
    bool IsFreeScroll() const { return freeScroll; }  // for developers: no scroll limits
    void SetFreeScroll(bool on);

    // Placing and clearing (Placing.cpp)

    /// Lays a tile, or builds an object whose far corner is the cell, removing the objects in its way. Null
    /// outside the floor; a footprint that reaches outside is an error, and changes nothing.
    MapCell* PlaceDefinition(int definitionId, CellPosition at, int rotation,
                             Construction construction = Construction::Instant,
                             Removal removal = Removal::Demolish);
    MapCell* PlaceDefinitionUnrotated(int definitionId, CellPosition at,
                                      Construction construction = Construction::Instant) {
        return PlaceDefinition(definitionId, at, 0, construction);
    }
    void PlaceEntrance(const MapCell& steps);  // the mat beside them

    /// Without an occupant the cell loses its tile. Nothing for null.
    void RemoveObjectAt(MapCell* cell, Removal removal = Removal::Demolish);
    void RemoveUnlessFlagged(CellPosition at, std::optional<ObjectFlag> protection,
                             Removal removal = Removal::Demolish);
    void RemoveInRect(int floor, const GridRect& anchored, std::optional<ObjectFlag> protection);

    /// From the anchor of the lower end of stairs to that of the upper end; `facing` is half the rotation.
    static vorel::IntPair FloorLinkOffset(const ObjectDefinition& definition, int facing);
    /// Both ends of the stairs whose one end is anchored in the cell.
    void RemoveFloorLink(MapCell& anchor, Removal removal);
    /// The whole shaft, with its lift and its stock. False when no lift is anchored in the cell.
    bool RemoveElevator(MapCell& anchor);

    // Objects

    /// All, also those still being built. Walk it by index, or a copy, where objects may come or go.
    const std::vector<vorel::Ref<RatedMapObject>>& GetPlacedObjects() const { return placedObjects; }
    const std::vector<RatedMapObject*>& GetObjects(ObjectList list) const {
        return objectLists[static_cast<size_t>(list)];
    }
    const std::vector<RatedMapObject*>& GetFacilities() const { return GetObjects(ObjectList::Facilities); }
    /// Enters a finished object in the list of its kind, once; stairs and steps are linked too.
    void ListObject(RatedMapObject& object);
    void RegisterLinkObject(RatedMapObject& object);  // the same for stairs and steps only
    /// Takes it out of every list and link, while it still has its cells.
    void UnlistObject(RatedMapObject& object);

    /// Objects to be rated anew, because something near them has changed.
    std::vector<vorel::Weak<RatedMapObject>>& GetRefreshList() { return refreshList; }
    /// Notes that an object has come, gone or changed what it adds to the fares.
    void AddPendingMarker() { hasPendingMarkers = true; }
    bool HasPendingMarkers() const { return hasPendingMarkers; }
    void ClearPendingMarkers() { hasPendingMarkers = false; }

    // Passengers

    std::vector<vorel::Ref<Agent>>& GetAgents() { return agents; }  // oldest first
    const std::vector<vorel::Ref<Agent>>& GetAgents() const { return agents; }

    // The town around the station

    int GetPartStep() const { return partStep; }
    void SetPartStep(int step) { partStep = step; }
    std::span<PartSite> GetPartSites() { return partSites; }
    std::optional<int> FindPartSite(const MapCell& cell) const;
    bool IsPartSite(const MapCell& cell) const { return FindPartSite(cell).has_value(); }
    bool HasPartPlacement(int siteIndex) const;
    int CountPartPlacements() const { return static_cast<int>(partPlacements.size()); }
    void RecordPartPlacement(PlacedPartRecord placement);  // in place of the site's earlier one

    int GetAttribute(int interest) const;  // the town's own, without what the lines add
    void SetAttribute(int interest, int value);

    // What is derived from the cells (Rebuild.cpp)

    /// Once, when the map has been set up or read.
    void RebuildRuntimeData();
    bool IsBuilt() const { return built; }
    /// Does now what the next readers would have done.
    void RebuildFloorAfterEdit(int floor);
    void NoteFloorChanged(int floor);
    /// Rises with every change of a cell's tile or occupant: for whoever keeps something derived from them.
    uint32_t GetRevision() const { return revision; }
    void EnsureDrawOrder();

    // Stored forms (MapSaving.cpp)

    void ApplyStageTokens(TokenReader& reader);
    void Write(vorel::OutputStream& output) const;
    /// Into a new map. The rebuild must follow.
    void Read(vorel::InputStream& input);

    // Nothing asks for these now

    std::vector<RatedMapObject*> CollectOccupantsOnFloor(int floor, const CellTest& test) const {
        return CollectOccupants(GetFloorCells(floor), test);
    }
    void SetFloorPixelHeight(int pixels);

private:
    friend class MapFloor;

    MapCell& MakeCell(CellPosition at) { return cellArena.emplace_back(*this, at); }
    void NoteGridChanged();

    void BuildObject(ObjectDefinition& definition, CellPosition anchor, int rotation,
                     Construction construction, Removal removal);

    void FinishFootpaths();
    std::vector<vorel::Ref<RatedMapObject>> FindObjectsOnCells() const;
    void ListPlacedObjects();
    void MarkClosedAreas();
    void RepairOrphanedWorks();
    static void LinkPlacementObjects(const PlacedPartRecord& placement);

    void ReadFloors(vorel::InputStream& input);
    void WritePartSites(vorel::OutputStream& output) const;
    void ReadPartSites(vorel::InputStream& input, std::span<const int32_t> steps);
    void CheckAgainstStage() const;

    int stageEntry, stageIndex;
    int partStep = 0;  // of the expansions' growth
    bool built = false;

    std::deque<MapCell> cellArena;  // every cell ever made: others may still name those that a floor dropped
    std::vector<MapFloor> floors;
    std::vector<FloorState> floorStates;
    int floorPixelHeight = StandardFloorHeight;
    uint32_t revision = 0;
    std::optional<uint32_t> drawOrderRevision;

    GridRect visibleRect;   // the station, without the scenery around it
    vorel::IntPair offset;  // by which the layout was shifted, in cells
    ScreenRect scrollBounds;
    bool freeScroll = false;

    std::vector<MapCell*> entranceCells, stripCells;
    std::vector<PartSite> partSites;
    std::vector<PlacedPartRecord> partPlacements;
    std::array<int32_t, AttributeCount> attributes{};

    std::vector<vorel::Ref<RatedMapObject>> placedObjects;
    std::array<std::vector<RatedMapObject*>, static_cast<size_t>(ObjectList::Facilities) + 1> objectLists;
    std::vector<vorel::Weak<RatedMapObject>> refreshList;
    bool hasPendingMarkers = false;

    std::vector<vorel::Ref<Agent>> agents;
};

}  // namespace game
