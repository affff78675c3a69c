/*
 * Answers what a cell is by asking its sources in turn: the occupant first, then a preview
 * override, then the base tile, with the layers as the ground under an occupant. Edits that alter
 * base, override, occupant or layers end in NoteChange, which reports the cell's floor to the map.
 * Region and draw key work the other way round: the map brings them up to date when somebody asks.
 * Placing an occupant can push the base down into the layers, and clearing it pulls the first
 * layer up again. Reading replays the ordinary setters, so the derived part comes out anew and
 * isn't stored.
 */
#include "game/map/cells/MapCell.h"

#include <algorithm>
#include <span>
#include <string>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/tables/TokenReader.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/Facing.h"
#include "game/map/routes/Routes.h"
#include "game/map/storage/MapStorage.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

namespace {

constexpr int NoDefinition = -1;
constexpr int NeighbourRings = 2;  // as far as one object's effect on another reaches
constexpr int MaxLayers = 16;

// The end is exclusive. Reading and removing pass the layer count; inserting passes one more, so
// that an index equal to the count appends.
void RequireLayerIndex(int index, int end) {
    if (index < 0 || index >= end)
        throw vorel::IndexError("map: a cell has no layer " + std::to_string(index));
}

}  // namespace

// The base points into the object table from the start and is never null, which lets the
// definition getters return references.
MapCell::MapCell(GridMap& map, CellPosition position)
    : map(map), base(&map.context.tables.objects[ObjectId::Empty]) {
    SetPosition(position);
}

MapCell::~MapCell() = default;

// Keeps the cached screenY in step: x 3 and y 1 give 60 pixels, less the lift of the floor. The
// map isn't told here, so a caller that moves cells has to report the change of the grid itself.
void MapCell::SetPosition(CellPosition newPosition) {
    position = newPosition;
    screenY = IsoScreenY(position.x, position.y) - map.FloorOffsetPixels(position.floor);
}

int MapCell::GetDrawHeight() const {
    return map.FloorOffsetPixels(position.floor) + (IsOccupantTimerRunning() ? 0 : CellDefinition().height);
}

ObjectDefinition& MapCell::CellDefinition() const {
    return occupant ? occupant->GetDefinition() : Tile();
}

// With Excluded, an occupied cell answers with its first layer that isn't empty, or with its own
// tile if there is none. Without an occupant both questions have the same answer.
ObjectDefinition& MapCell::CellDefinitionEx(Occupant occupantIs) const {
    if (!occupant) return Tile();
    if (occupantIs == Occupant::Included) return occupant->GetDefinition();
    if (!part) return Tile();
    return HoldsUpperEndOfStairs() ? *base : *part;  // a stairwell has no floor
}

// Reads the occupant without a check, so callers must make sure there is one first.
bool MapCell::HoldsUpperEndOfStairs() const {
    return occupant->GetDefinition().kind == ObjectKind::Stairs &&
           StairsRotation::IsUpperEnd(occupant->GetOrientation());
}

int MapCell::GetTileId() const {
    return CellDefinition().id;
}
int MapCell::GetTileIdEx(Occupant occupantIs) const {
    return CellDefinitionEx(occupantIs).id;
}
ObjectKind MapCell::GetKind() const {
    return CellDefinition().kind;
}
ObjectKind MapCell::GetKindEx(Occupant occupantIs) const {
    return CellDefinitionEx(occupantIs).kind;
}
bool MapCell::HasDefinitionFlag(ObjectFlag flag) const {
    return CellDefinition().HasFlag(flag);
}
// Asks the base itself, so a preview shown over an empty cell leaves it void.
bool MapCell::IsVoid() const {
    return !occupant && base->IsEmpty();
}

bool MapCell::IsUnderSky() const {
    if (occupant && HoldsUpperEndOfStairs()) {
        const MapCell* const foot = FindFootOfStairs();
        return foot && foot->IsUnderSky();
    }
    // The ground beneath the object decides, not the object: a roofless object on a covered tile
    // doesn't count as being under the sky.
    return !map.IsBasementIndex(position.floor) &&
           CellDefinitionEx(Occupant::Excluded).HasFlag(ObjectFlag::TakesSkyColour);
}

// Rounds down: 3 of 8 cells give 37. The upper end of stairs counts the footprint of the object at
// its foot, one floor down, and gives 0 when no foot is found.
int MapCell::GetPercentUnderSky() const {
    const MapCell* const ground = occupant && HoldsUpperEndOfStairs() ? FindFootOfStairs() : this;
    if (!ground || !ground->occupant) return IsUnderSky() ? 100 : 0;
    const std::span<MapCell* const> footprint = ground->occupant->GetFootprint();
    return CountWhere(footprint, [](const MapCell* cell) { return cell->IsUnderSky(); }) * 100 /
           static_cast<int>(footprint.size());
}

// The link offset leads from the foot up to the other end, so it is subtracted, starting from the
// anchor because any cell of the footprint may ask. With an anchor at floor 2, x 10, y 8 and an
// offset of 0, -3, the foot is at floor 1, x 10, y 11.
const MapCell* MapCell::FindFootOfStairs() const {
    const vorel::IntPair up =
        GridMap::FloorLinkOffset(CellDefinition(), StairsRotation::GetFootSide(GetRotation()));
    return map.GetCell(GetAnchorCell().position.Moved(-up.x, -up.y, -1));
}

// Follows the same precedence as CellDefinition, so that a rotation belongs to the tile that is
// reported with it.
int MapCell::GetRotation() const {
    if (occupant) return occupant->GetOrientation();
    return overrideTile ? overrideRotation : baseRotation;
}

int MapCell::GetRotationEx(Occupant occupantIs) const {
    if (occupant && occupantIs == Occupant::Excluded && !HoldsUpperEndOfStairs()) return partRotation;
    return GetRotation();
}

void MapCell::SetBase(int definitionId, int rotation) {
    ObjectDefinition* const definition =
        &map.context.tables.objects[definitionId == NoDefinition ? ObjectId::Empty : definitionId];
    // Laying the same tile again must not mark the floor as changed. Comparing addresses is
    // enough, since definitions are entries of one table.
    if (definition == base && rotation == baseRotation) return;
    base = definition;
    baseRotation = rotation;
    NoteChange();
}

void MapCell::SetRotation(int rotation) {
    if (rotation == (occupant ? occupant->GetOrientation() : baseRotation)) return;
    if (occupant)
        occupant->SetOrientation(rotation);
    else
        baseRotation = rotation;
    NoteChange();
}

// Base and layers stay untouched. The preview shows only where Tile is asked, so an occupant hides
// it from the short forms.
void MapCell::SetOverride(int definitionId, int rotation) {
    overrideTile = &map.context.tables.objects[definitionId];
    overrideRotation = rotation;
    NoteChange();
}

void MapCell::ClearOverride() {
    // Only a cell that really had a preview reports a change, which keeps clearing a whole floor
    // cheap.
    if (std::exchange(overrideTile, nullptr)) NoteChange();
}

void MapCell::SetOccupant(vorel::Ref<RatedMapObject> object) {
    RestoreOccupant(std::move(object));
    if (!occupant) return;
    // The base must be copied to the layers before the next step empties it. It goes behind layers
    // that are already there. A base without this flag is dropped and doesn't come back when the
    // object goes.
    if (base->HasFlag(ObjectFlag::StaysBeneath)) AddLayer(base->id, baseRotation);
    SetBase(ObjectId::Empty, 0);
}

void MapCell::RestoreOccupant(vorel::Ref<RatedMapObject> object) {
    occupant = std::move(object);
    NoteChange();
}

void MapCell::ClearOccupant() {
    // Has to run while the occupant is still here, since its definition gives the size of the area
    // to search. The refresh at the end marks the neighbours again, this time around the uncovered
    // base.
    MarkNearbyObjects();
    RestoreOccupant(nullptr);
    if (layers.empty()) {
        SetBase(ObjectId::Empty, 0);
    } else {
        // The front layer is read into the base first; removing it beforehand would lose it.
        SetBase(layers.front().definitionId, layers.front().rotation);
        RemoveLayer(0);
    }
    RefreshCachedPredicate();
}

// An occupant that has no anchor yet makes the cell its own anchor, so IsFootprintPart is false
// for it.
const MapCell& MapCell::GetAnchorCell() const {
    const MapCell* const anchor = occupant ? occupant->GetAnchorCell() : nullptr;
    return anchor ? *anchor : *this;
}

MapCell& MapCell::GetAnchorCell() {
    MapCell* const anchor = occupant ? occupant->GetAnchorCell() : nullptr;
    return anchor ? *anchor : *this;
}

bool MapCell::IsOccupantTimerRunning() const {
    return occupant && occupant->IsTimerRunning();
}
bool MapCell::IsOccupantToLet() const {
    return occupant && occupant->IsToLet();
}
int MapCell::GetOccupantProgress() const {
    return occupant ? occupant->GetBuildFrame() : 0;
}

CellLayer MapCell::GetLayer(int index) const {
    RequireLayerIndex(index, GetLayerCount());
    return layers[static_cast<size_t>(index)];
}

bool MapCell::FirstLayerIs(int definitionId) const {
    return !layers.empty() && layers.front().definitionId == definitionId;
}

void MapCell::AddLayer(int definitionId, int rotation) {
    InsertLayer(definitionId, rotation, GetLayerCount());
}

// Ids and rotations are narrowed to 16 bits, the same width in which Write stores them.
void MapCell::InsertLayer(int definitionId, int rotation, int index) {
    RequireLayerIndex(index, GetLayerCount() + 1);
    const ObjectDefinition& definition = map.context.tables.objects[definitionId];
    layers.insert(layers.begin() + index,
                  {static_cast<int16_t>(definition.id), static_cast<int16_t>(rotation)});
    RecomputePart();
}

void MapCell::RemoveLayer(int index) {
    RequireLayerIndex(index, GetLayerCount());
    layers.erase(layers.begin() + index);
    RecomputePart();
}

// Runs after each insertion or removal, as either can change which layer comes first. With an
// empty layer in front of tile 12, the part is tile 12. A rotation given through SetPartRotation
// is lost here.
void MapCell::RecomputePart() {
    const auto found = std::ranges::find_if(
        layers, [](const CellLayer& layer) { return layer.definitionId != ObjectId::Empty; });
    part = found == layers.end() ? nullptr : &map.context.tables.objects[found->definitionId];
    partRotation = part ? found->rotation : 0;
    NoteChange();
}

void MapCell::NoteChange() {
    map.NoteFloorChanged(position.floor);
}

int MapCell::GetRegion() const {
    // The stored number may be stale after an edit, so the regions are brought up to date before
    // it is read.
    map.routes.EnsureRegions();
    return region;
}

int MapCell::GetDrawKey() const {
    map.EnsureDrawOrder();
    return drawKey;
}

bool MapCell::ComputeCachedPredicate() const {
    // Only the anchor cell answers for an object of several cells; the others say no.
    if (IsFootprintPart()) return false;
    const ObjectDefinition& definition = CellDefinition();
    return IsOccupantTimerRunning() || definition.HasFlag(ObjectFlag::Animated) ||
           definition.HasFlag(ObjectFlag::Escalator) || definition.kind == ObjectKind::Lift ||
           definition.kind == ObjectKind::Gate;
}

void MapCell::RefreshCachedPredicate() {
    StoreCachedPredicate();
    MarkNearbyObjects();
}

// Queues the objects around for a new rating, but not the cell's own occupant.
void MapCell::MarkNearbyObjects() {
    if (!map.IsBuilt()) return;  // the rebuild will rate them all

    const ObjectDefinition& definition = occupant ? occupant->GetDefinition() : *base;
    const GridRect footprint{position.x, position.y, definition.width, definition.depth};
    for (RatedMapObject* object : CollectFacilitiesInRange(map, position.floor, footprint, NeighbourRings)) {
        if (object != occupant.get()) object->QueueRefresh();
    }
}

void MapCell::ReadTokens(TokenReader& reader) {
    // Read into a local first, because C++ doesn't fix the order in which arguments are evaluated,
    // and id and rotation could otherwise be swapped. The layers below are read the same way.
    const int definitionId = reader.NextInt();
    SetBase(definitionId, reader.NextInt());
    flags = reader.NextInt();
    for (int count = CheckRange(reader.NextInt(), 0, MaxLayers, "a cell's layers"); count > 0; --count) {
        const int layerId = reader.NextInt();
        AddLayer(layerId, reader.NextInt());
    }
    marker = reader.NextInt();
    // Must follow the reading of the flags, which overwrites them all. The saved form needs no
    // such step, as its flags already hold the strip.
    if (definitionId == ObjectId::Footpath || definitionId == ObjectId::Crossing) SetFlag(CellFlag::Strip);
}

// Writes the base even while a preview covers it. Occupant, marks, region and draw key are left
// out. The order must match Read.
void MapCell::Write(vorel::OutputStream& output) const {
    WriteInts(output, {base->id, baseRotation, flags, GetLayerCount()});
    for (const CellLayer& layer : layers) {
        BinarySerializer::WriteInt16(output, layer.definitionId);
        BinarySerializer::WriteInt16(output, layer.rotation);
    }
    BinarySerializer::WriteInt32(output, marker);
}

// Expects a cell without layers, because AddLayer appends to what is there.
void MapCell::Read(vorel::InputStream& input) {
    const int32_t definitionId = BinarySerializer::ReadInt32(input);
    SetBase(definitionId, BinarySerializer::ReadInt32(input));
    flags = BinarySerializer::ReadInt32(input);
    for (int count = ReadInRange(input, 0, MaxLayers, "a cell's layers"); count > 0; --count) {
        const int16_t layerId = BinarySerializer::ReadInt16(input);
        AddLayer(layerId, BinarySerializer::ReadInt16(input));
    }
    marker = BinarySerializer::ReadInt32(input);
}

}  // namespace game
