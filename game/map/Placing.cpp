/*
 * Puts definitions on the cells of the map and takes them off again. A definition becomes either
 * an object, which covers a footprint and may take time to build, or merely the new base of one
 * cell. The anchor of a footprint is its cell with the highest x and y, so loops run up to it or
 * back from it. Listing an object is a step of its own, which also tells the routes that links
 * have changed. Stairs and lifts reach over several floors and so have their own removal.
 */
#include <string>

#include "game/context/GameContext.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/cells/Facing.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/routes/Routes.h"
#include "game/simulation/facilities/Elevator.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/foundation/maths/GridDirection.h"

namespace game {

using vorel::GridDirection;

namespace {

constexpr int MatRotation = 1;

bool MakesObject(const ObjectDefinition& definition) {
    return definition.HasFlag(ObjectFlag::IsObject) || definition.kind == ObjectKind::Walkway;
}

// No value means that the object is kept in no list. Of a pair of stairs only the lower end goes
// to Links, so ListObject hands the pair to the floor links once.
std::optional<ObjectList> FindListFor(const RatedMapObject& object) {
    const ObjectDefinition& definition = object.GetDefinition();
    switch (definition.kind) {
        case ObjectKind::Facility:
            if (!definition.HasFlag(ObjectFlag::HasRatings)) return std::nullopt;
            return ObjectList::Facilities;
        case ObjectKind::Stairs:
            return StairsRotation::IsUpperEnd(object.GetOrientation()) ? ObjectList::UpperStairs
                                                                       : ObjectList::Links;
        case ObjectKind::Gate:
            return IsEntryGate(definition) ? ObjectList::EntryGates : ObjectList::ExitGates;
        case ObjectKind::TicketMachine:
            return ObjectList::TicketMachines;
        case ObjectKind::Door:
            return ObjectList::Links;
        default:
            return std::nullopt;
    }
}

void AddOnce(std::vector<RatedMapObject*>& list, RatedMapObject& object) {
    if (!Contains(list, &object)) list.push_back(&object);
}

}  // namespace

bool IsEntryGate(const ObjectDefinition& definition) {
    return definition.id == ObjectId::EntryGate || definition.id == ObjectId::WideEntryGate;
}

void ReturnToStock(ObjectDefinition& definition, int count) {
    definition.RemovePlaced(count);  // first: the two together have a limit
    definition.AddStock(count);
}

// Gives null for a position off the floor, else the cell at the anchor, which is created if need
// be. Only the anchor is checked here; BuildObject sees to the rest of the footprint.
MapCell* GridMap::PlaceDefinition(int definitionId, CellPosition at, int rotation, Construction construction,
                                  Removal removal) {
    MapFloor& floor = GetFloor(at.floor);
    if (!floor.Contains(at.x, at.y)) return nullptr;

    MapCell& cell = floor.EnsureCell(at.x, at.y);
    ObjectDefinition& definition = context.tables.objects[definitionId];
    if (MakesObject(definition)) {
        BuildObject(definition, at, rotation, construction, removal);
    } else {
        cell.SetBase(definitionId, rotation);
        cell.RefreshCachedPredicate();
    }
    return &cell;
}

void GridMap::BuildObject(ObjectDefinition& definition, CellPosition anchor, int rotation,
                          Construction construction, Removal removal) {
    const vorel::IntPair size = RatedMapObject::FootprintSize(definition, rotation);
    const GridRect footprint = GridRect{anchor.x, anchor.y, size.x, size.y}.FromInclusive();
    // Only the low side can stick out, as the anchor has the highest x and y and PlaceDefinition
    // has checked it. This throws before an old occupant is removed.
    if (footprint.x < 0 || footprint.y < 0)
        throw vorel::IndexError("map: object " + std::to_string(definition.id) +
                                " would reach off the floor");

    MapFloor& floor = GetFloor(anchor.floor);
    for (int y = footprint.y; y <= anchor.y; ++y) {
        for (int x = footprint.x; x <= anchor.x; ++x) {
            MapCell& cell = floor.EnsureCell(x, y);
            if (cell.GetOccupant()) RemoveObjectAt(&cell, removal);
        }
    }

    const auto object = vorel::MakeRef<RatedMapObject>(*this);
    object->BeginBuilding(definition.id, rotation, RequireCell(anchor));
    // Until `built` is set, ListPlacedObjects gathers this list from the cells and replaces what
    // it held.
    if (built) placedObjects.push_back(object);

    // If no timer runs after BeginBuilding, there is nothing to wait for, and the object is placed
    // now. Otherwise it stays under construction.
    if (construction == Construction::Instant)
        object->Place(RatedMapObject::Refresh::Deferred);
    else if (!object->IsTimerRunning())
        object->Place(RatedMapObject::Refresh::Now);
    else
        RequireCell(anchor).StoreCachedPredicate();
}

void GridMap::PlaceEntrance(const MapCell& steps) {
    const MapCell* const beside = GetNeighbourCell(steps, GridDirection::Left);
    if (beside && beside->GetTileId() != ObjectId::WayOutMat)
        PlaceDefinition(ObjectId::WayOutMat, beside->GetPosition(), MatRotation);
}

void GridMap::RemoveObjectAt(MapCell* cell, Removal removal) {
    if (!cell) return;
    // The reference held here keeps the object alive during its removal, even if the map's own
    // list lets go of it.
    if (const vorel::Ref<RatedMapObject> object = cell->ShareOccupant())
        object->Remove(removal == Removal::Move ? RatedMapObject::Goods::Keep
                                                : RatedMapObject::Goods::Return);
    else
        cell->ClearOccupant();
}

void GridMap::RemoveUnlessFlagged(CellPosition at, std::optional<ObjectFlag> protection, Removal removal) {
    MapCell& cell = RequireCell(at);
    // The flag is looked up with the occupant left out, so it is the ground that protects what
    // stands on it.
    if (protection && cell.CellDefinitionEx(Occupant::Excluded).HasFlag(*protection)) return;
    RemoveObjectAt(&cell, removal);
}

void GridMap::RemoveInRect(int floor, const GridRect& anchored, std::optional<ObjectFlag> protection) {
    for (int row = 0; row < anchored.height; ++row) {
        // With the anchor at 5, 7 and a size of 2 by 3, this takes x 5 and 4 in the rows 7, 6 and
        // 5.
        for (int column = 0; column < anchored.width; ++column)
            RemoveUnlessFlagged({floor, anchored.x - column, anchored.y - row}, protection);
    }
}

// The way from the lower end to the upper one, in cells, by the side of the foot. Stairs with
// facing 1 whose lower end is at 6, 4 have the upper one at 4, 4, a floor higher. Other kinds get
// zero.
vorel::IntPair GridMap::FloorLinkOffset(const ObjectDefinition& definition, int facing) {
    constexpr vorel::IntPair OfStairs[] = {{0, 2}, {-2, 0}, {0, -2}, {2, 0}};
    constexpr vorel::IntPair OfEscalators[] = {{0, 1}, {-2, 0}, {0, -2}, {1, 0}};
    if (definition.kind != ObjectKind::Stairs) return {};
    CheckRange(facing, 0, GridDirection::Count - 1, "the facing of stairs");
    return definition.HasFlag(ObjectFlag::Escalator) ? OfEscalators[facing] : OfStairs[facing];
}

void GridMap::RemoveFloorLink(MapCell& anchor, Removal removal) {
    const bool isUpperEnd = StairsRotation::IsUpperEnd(anchor.GetRotation());
    const vorel::IntPair up =
        FloorLinkOffset(anchor.CellDefinition(), StairsRotation::GetFootSide(anchor.GetRotation()));
    const int way = isUpperEnd ? -1 : 1;
    MapCell* otherEnd = GetCell(anchor.GetPosition().Moved(way * up.x, way * up.y, way));
    // Something other than stairs may stand at that place, and it has to stay.
    if (otherEnd && otherEnd->GetKind() != ObjectKind::Stairs) otherEnd = nullptr;

    const MapCell* const lowerEnd = isUpperEnd ? otherEnd : &anchor;
    // A pair is one piece of stock, counted at its lower end. A move returns nothing.
    if (lowerEnd && removal == Removal::Demolish) ReturnToStock(lowerEnd->CellDefinition(), 1);
    RemoveObjectAt(otherEnd, removal);
    RemoveObjectAt(&anchor, removal);
}

bool GridMap::RemoveElevator(MapCell& anchor) {
    const int x = anchor.GetX(), y = anchor.GetY();
    const Elevator* const found = links.FindElevator(anchor.GetFloor(), x, y);
    if (!found || anchor.GetKind() != ObjectKind::Lift) return false;

    const int bottom = links.GetShaftBottomFloor(*found), top = links.GetShaftTopFloor(*found);
    // A shaft from floor 1 to floor 4 gives back 3 pieces. Both ends are read before the removals,
    // while the shaft is still whole.
    ReturnToStock(anchor.CellDefinition(), top - bottom);
    for (int floor = bottom; floor <= top; ++floor) RemoveObjectAt(GetCell(floor, x, y));

    // Two shafts that have grown together have two lifts
    for (const vorel::Ref<Elevator>& lift : std::vector(links.GetElevators())) {
        // The loop runs over a copy of the list, because DropElevator takes lifts out of the real
        // one.
        const bool inShaft = lift->GetBaseFloor() >= bottom && lift->GetBaseFloor() <= top;
        if (inShaft && lift->GetShaftX() == x && lift->GetShaftY() == y) links.DropElevator(*lift);
    }
    return true;
}

void GridMap::ListObject(RatedMapObject& object) {
    const std::optional<ObjectList> list = FindListFor(object);
    if (!list) return;
    if (*list == ObjectList::Links)
        RegisterLinkObject(object);
    else
        AddOnce(objectLists[static_cast<size_t>(*list)], object);
    routes.NoteLinksChanged();
}

void GridMap::RegisterLinkObject(RatedMapObject& object) {
    AddOnce(objectLists[static_cast<size_t>(ObjectList::Links)], object);
    links.LinkFloorObject(object);
}

void GridMap::UnlistObject(RatedMapObject& object) {
    links.UnlinkFloorObject(object);
    for (std::vector<RatedMapObject*>& list : objectLists) std::erase(list, &object);
    routes.NoteLinksChanged();
    // Comes last, since it may drop the final reference to the object, which the lines above still
    // use.
    std::erase_if(placedObjects,
                  [&](const vorel::Ref<RatedMapObject>& placed) { return placed.get() == &object; });
}

}  // namespace game
