/*
 * Holds a station's floors in a vector and keeps what depends on a floor's index in step with it:
 * the states, the index each floor stores itself and the scroll limits. Adding or removing a floor
 * therefore ends in the same two steps, noting the change and working out the limits anew. Other
 * parts turn cells into boxes on the screen and look after the building sites, their placements
 * and the town's attributes. `GetFloor` throws for a floor that does not exist, while
 * `GetFloorCells` and `GetFloorState` answer empty and `Missing`.
 */
#include "game/map/GridMap.h"

#include <algorithm>
#include <string>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/routes/Routes.h"
#include "game/map/zones/Zones.h"

namespace game {

namespace {

constexpr int FreeScrollReach = 9999;  // pixels

void RequireFloor(const GridMap& map, int floor) {
    if (!map.HasFloor(floor)) throw vorel::IndexError("map: there is no floor " + std::to_string(floor));
}

}  // namespace

// Made before every other member of the map, so the constructors of these three may keep the
// reference they get but must not read the map through it yet.
struct GridMap::Members {
    explicit Members(GridMap& map) : zones(map), links(map), routes(map) {}

    Zones zones;
    FloorLinks links;
    Routes routes;
};

GridMap::GridMap(GameContext& context, int stageEntry, int stageIndex)
    : members(std::make_unique<Members>(*this)),
      context(context),
      zones(members->zones),
      links(members->links),
      routes(members->routes),
      stageEntry(stageEntry),
      stageIndex(stageIndex) {}

// Defaulted here because the `unique_ptr` needs `Members` to be complete. As the first member
// declared it is destroyed last, after the map's floors and cells.
GridMap::~GridMap() = default;

MapFloor& GridMap::GetFloor(int floor) {
    RequireFloor(*this, floor);
    return floors[static_cast<size_t>(floor)];
}

const MapFloor& GridMap::GetFloor(int floor) const {
    RequireFloor(*this, floor);
    return floors[static_cast<size_t>(floor)];
}

std::span<MapCell* const> GridMap::GetFloorCells(int floor) const {
    return HasFloor(floor) ? GetFloor(floor).GetCells() : std::span<MapCell* const>();
}

int GridMap::GetMaxFloorWidth() const {
    int widest = 0;
    for (const MapFloor& floor : floors) widest = std::max(widest, floor.GetWidth());
    return widest;
}

int GridMap::GetMaxFloorHeight() const {
    int highest = 0;
    for (const MapFloor& floor : floors) highest = std::max(highest, floor.GetHeight());
    return highest;
}

// The list of states may be shorter than that of the floors, since adding a floor does not
// lengthen it; what lies beyond its end counts as missing.
FloorState GridMap::GetFloorState(int floor) const {
    const bool known = floor >= 0 && floor < std::ssize(floorStates);
    return known ? floorStates[static_cast<size_t>(floor)] : FloorState::Missing;
}

void GridMap::SetFloorState(int floor, FloorState state) {
    RequireFloor(*this, floor);
    floorStates.resize(floors.size(), FloorState::Missing);
    floorStates[static_cast<size_t>(floor)] = state;
}

void GridMap::AddFloor(int width, int height) {
    // The count is read before the floor goes in, so it is the new floor's index. The vector may
    // move its floors here: references from `GetFloor` must not be kept across the call.
    floors.push_back(MapFloor(*this, GetFloorCount(), width, height));
    NoteGridChanged();
    UpdateScrollBounds();
}

// The floors above slide down by one: when floor 1 of four goes, the old 2 and 3 become 1 and 2.
// Their states must slide too, or the old floor 2 would take over the state of the one removed.
void GridMap::RemoveFloor(int floor) {
    if (!HasFloor(floor)) return;
    floors.erase(floors.begin() + floor);
    if (floor < std::ssize(floorStates)) floorStates.erase(floorStates.begin() + floor);
    for (int above = floor; above < GetFloorCount(); ++above) GetFloor(above).SetIndex(above);
    NoteGridChanged();
    UpdateScrollBounds();
}

void GridMap::GrowAllFloors(int moreColumns, int moreRows) {
    for (MapFloor& floor : floors) {
        floor.Resize(floor.GetWidth() + moreColumns, floor.GetHeight() + moreRows);
        floor.ResetUsableRect();
    }
}

void GridMap::ShiftAllFloors(int fromX, int fromY, int dx, int dy) {
    offset = offset + vorel::IntPair{dx, dy};
    for (MapFloor& floor : floors) floor.ShiftCells(fromX, fromY, dx, dy);
}

void GridMap::SetFloorPixelHeight(int pixels) {
    floorPixelHeight = pixels;
    for (MapFloor& floor : floors) floor.SetIndex(floor.GetIndex());
}

MapCell* GridMap::CellAtScreenPointAnchored(int floor, float screenX, float screenY) const {
    MapCell* const cell = CellAtScreenPoint(floor, screenX, screenY);
    return cell ? &cell->GetAnchorCell() : nullptr;
}

// On the screen x runs to the right and y to the left, and both run down, so the mixed corners
// give the sides. The first corner must be the smaller in x and y. The topmost floor lifts the
// top: by 180 pixels for three floors of 90.
ScreenRect GridMap::GetCellsScreenRect(int x1, int y1, int x2, int y2) const {
    const int left = IsoScreenX(x1, y2), right = IsoScreenX(x2, y1) + CellWidth;
    const int top = IsoScreenY(x1, y1) - FloorOffsetPixels(GetFloorCount() - 1);
    const int bottom = IsoScreenY(x2, y2) + CellHeight - 1;
    return {left, top, right - left, bottom - top};
}

vorel::IntPair GridMap::GetMiddleOnScreen(int floor, const GridRect& anchored) const {
    const GridRect near = anchored.FromInclusive();
    const int left = IsoScreenX(near.x, anchored.y), right = IsoScreenX(anchored.x, near.y) + CellWidth;
    const int top = IsoScreenY(near.x, near.y), bottom = IsoScreenY(anchored.x, anchored.y) + CellHeight - 1;
    return {left + (right - left) / 2, top + (bottom - top) / 2 - FloorOffsetPixels(floor)};
}

void GridMap::UpdateScrollBounds() {
    if (freeScroll) {
        scrollBounds = {-FreeScrollReach, -FreeScrollReach, 2 * FreeScrollReach, 2 * FreeScrollReach};
        return;
    }
    const ScreenRect station = GetCellsScreenRect(
        visibleRect.x, visibleRect.y, visibleRect.x + visibleRect.width, visibleRect.y + visibleRect.height);
    const vorel::IntPair view = context.presenter.GetViewSizeInMap();
    // Half a view is added on each side: a station from 100 to 700 in a view 400 wide gives limits
    // from -100 to 900. `SetVisibleRect` does not do this itself, so call here after it.
    scrollBounds = {
        station.left - view.x / 2, station.top - view.y / 2, station.width + view.x, station.height + view.y};
}

void GridMap::SetFreeScroll(bool on) {
    freeScroll = on;
    UpdateScrollBounds();
}

// Compares addresses, not positions. The index found is the key under which placements are
// recorded, so the order of the sites must not change while there are any.
std::optional<int> GridMap::FindPartSite(const MapCell& cell) const {
    const auto found = std::ranges::find(partSites, &cell, &PartSite::cell);
    if (found == partSites.end()) return std::nullopt;
    return static_cast<int>(found - partSites.begin());
}

bool GridMap::HasPartPlacement(int siteIndex) const {
    return Contains(partPlacements, siteIndex, &PlacedPartRecord::anchorKey);
}

void GridMap::RecordPartPlacement(PlacedPartRecord placement) {
    std::erase_if(partPlacements,
                  [&](const PlacedPartRecord& earlier) { return earlier.anchorKey == placement.anchorKey; });
    // Linking works on the stored record, because the parameter has been moved from by then.
    LinkPlacementObjects(partPlacements.emplace_back(std::move(placement)));
}

int GridMap::GetAttribute(int interest) const {
    return attributes[static_cast<size_t>(CheckRange(interest, 0, AttributeCount - 1, "an interest"))];
}

void GridMap::SetAttribute(int interest, int value) {
    attributes[static_cast<size_t>(CheckRange(interest, 0, AttributeCount - 1, "an interest"))] = value;
}

}  // namespace game
