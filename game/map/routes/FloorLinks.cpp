/*
 * Turns stairs, doors and lift storeys into link records, and keeps the map's elevators. A record
 * is found again by its object's anchor position, and linking or unlinking is reported to the
 * map's routes. A lift's extent isn't stored here: it is worked out from the lift objects piled at
 * its x and y whenever it is needed. RebuildShafts ties the two lists together, adding a lift
 * where a shaft has none, linking the storeys and attaching cars that stand at doors.
 */
#include "game/map/routes/FloorLinks.h"

#include <algorithm>

#include "game/map/GridMap.h"
#include "game/map/MapLog.h"
#include "game/map/cells/Facing.h"
#include "game/map/routes/Routes.h"
#include "game/map/storage/MapStorage.h"
#include "game/simulation/facilities/Elevator.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/foundation/maths/GridDirection.h"

namespace game {

using vorel::GridDirection;

namespace {

// Cells from the foot to the head
constexpr int StairsRun = 3, EscalatorRun = 2;

/// The two cells at the foot of stairs, within their footprint.
struct Lanes {
    vorel::IntPair up, down;
};
// Each pair is a column and a row, while FindFootprintCell takes the row first. For facing 0 the
// way up starts at row 0, column 1, and the way down ends at row 0, column 0.
constexpr Lanes LanesByFacing[] = {{{1, 0}, {0, 0}}, {{1, 1}, {1, 0}}, {{0, 1}, {1, 1}}, {{0, 0}, {0, 1}}};

void SetSingleLane(FacingAnchor& link, MapCell* near, MapCell* far) {
    link.lowerEntryCell = link.lowerExitCell = near;
    link.upperEntryCell = link.upperExitCell = far;
}

void SetStairsLanes(FacingAnchor& link, const RatedMapObject& stairs) {
    const int run = stairs.GetDefinition().HasFlag(ObjectFlag::Escalator) ? EscalatorRun : StairsRun;
    const GridDirection::Offset front = GridDirection::NeighbourOffsets[link.facing];
    // The head lies behind the foot, one floor up. With a front of (1, 0), a foot at x = 10 has
    // its head at x = 7 for stairs and x = 8 for an escalator. A missing foot gives a null head.
    const auto headOf = [&](const MapCell* foot) {
        return foot ? stairs.GetMap().GetCell(foot->GetPosition().Moved(-run * front.x, -run * front.y, 1))
                    : nullptr;
    };
    const Lanes& lanes = LanesByFacing[link.facing];
    link.lowerEntryCell = stairs.FindFootprintCell(lanes.up.y, lanes.up.x);
    link.lowerExitCell = stairs.FindFootprintCell(lanes.down.y, lanes.down.x);
    link.upperExitCell = headOf(link.lowerEntryCell);
    link.upperEntryCell = headOf(link.lowerExitCell);
}

bool IsShaftAnchor(const MapCell* cell) {
    return cell && cell->GetOccupant() && cell->GetKind() == ObjectKind::Lift && !cell->IsFootprintPart();
}

}  // namespace

void FloorLinks::LinkFloorObject(const RatedMapObject& object) {
    const CellPosition at = object.GetAnchorCell()->GetPosition();
    std::erase_if(records, [&](const FacingAnchor& link) { return link.position == at; });
    if (const std::optional<FacingAnchor> link = MakeRecord(object)) records.push_back(*link);
    map.routes.NoteLinksChanged();
}

std::optional<FacingAnchor> FloorLinks::MakeRecord(const RatedMapObject& object) const {
    MapCell& anchor = *object.GetAnchorCell();
    FacingAnchor link{.position = anchor.GetPosition(), .definitionId = object.GetDefinition().id};
    switch (object.GetDefinition().kind) {
        case ObjectKind::Lift:
            link.linkType = LinkType::Lift;
            link.facing = GridDirection::Left;
            SetSingleLane(link, &anchor, map.GetCell(anchor.GetPosition().Moved(0, 0, 1)));
            break;
        case ObjectKind::Door: {
            MapCell* const own = object.GetFootprint().front();
            MapCell* const beside = map.GetNeighbourCell(*own, GridDirection::Left);
            if (!beside || beside->GetRegion() == MapCell::NoRegion) return std::nullopt;
            link.linkType = LinkType::Door;
            link.facing = GridDirection::Right;
            SetSingleLane(link, own, beside);
            break;
        }
        case ObjectKind::Stairs:
            link.facing = StairsRotation::GetFootSide(object.GetOrientation());
            if (link.facing >= 0 && link.facing < GridDirection::Count) SetStairsLanes(link, object);
            break;
        default:
            return std::nullopt;
    }
    // Checking the upper cells is enough: a head is null when its foot is, and the near cell of a
    // lift or door comes from the object itself. Stairs with a facing out of range arrive here
    // with all four cells null.
    if (link.upperEntryCell && link.upperExitCell) return link;
    LogMap("the link at ", anchor.GetX(), ", ", anchor.GetY(), " leads nowhere");
    return std::nullopt;
}

void FloorLinks::UnlinkFloorObject(const RatedMapObject& object) {
    const MapCell* const anchor = object.GetAnchorCell();
    if (!anchor) return;
    // The storey below a lift's has a record that leads up to this anchor, so it goes too: taking
    // away the storey on floor 3 also erases the link from floor 2.
    std::erase_if(records, [&](const FacingAnchor& link) {
        return link.position == anchor->GetPosition() ||
               (link.linkType == LinkType::Lift && link.upperExitCell == anchor);
    });
    map.routes.NoteLinksChanged();
}

Elevator& FloorLinks::AddElevator(int floor, int x, int y) {
    return *elevators.emplace_back(vorel::MakeRef<Elevator>(map, floor, x, y));
}

void FloorLinks::DropElevator(Elevator& elevator) {
    elevator.EjectAll();
    // All floors are searched, not just the shaft, and only pointers to this lift are cleared, as
    // another may stand at the same x and y.
    for (int floor = 0; floor < map.GetFloorCount(); ++floor) {
        const MapCell* const cell = map.GetCell(floor, elevator.GetShaftX(), elevator.GetShaftY());
        RatedMapObject* const storey = cell ? cell->GetOccupant() : nullptr;
        if (storey && storey->GetLinkedObject() == &elevator) storey->SetLinkedObject(nullptr);
    }
    // This comes last, since the list may hold the only reference; afterwards the elevator is
    // usable only through a reference held elsewhere.
    std::erase_if(elevators, [&](const vorel::Ref<Elevator>& listed) { return listed.get() == &elevator; });
}

Elevator* FloorLinks::FindElevator(int floor, int x, int y) const {
    for (const vorel::Ref<Elevator>& lift : elevators) {
        if (lift->GetShaftX() != x || lift->GetShaftY() != y) continue;
        if (floor >= GetShaftBottomFloor(*lift) && floor <= GetShaftTopFloor(*lift)) return lift.get();
    }
    return nullptr;
}

int FloorLinks::GetShaftTopFloor(const Elevator& elevator) const {
    return FindShaftEnd(elevator, 1);
}

int FloorLinks::GetShaftBottomFloor(const Elevator& elevator) const {
    return FindShaftEnd(elevator, -1);
}

int FloorLinks::FindShaftEnd(const Elevator& elevator, int step) const {
    const MapCell& home =
        map.RequireCell({elevator.GetBaseFloor(), elevator.GetShaftX(), elevator.GetShaftY()});
    // A missing cell ends the walk as well. With storeys of one rotation on floors 1 to 3 and the
    // base at 2, step 1 returns 3 and step -1 returns 1.
    for (int floor = home.GetFloor();; floor += step) {
        const MapCell* const next = map.GetCell(floor + step, home.GetX(), home.GetY());
        if (!IsShaftAnchor(next) || next->GetRotation() != home.GetRotation()) return floor;
    }
}

void FloorLinks::UpdateElevators() {
    for (size_t index = 0; index < elevators.size(); ++index) elevators[index]->Update();
}

RatedMapObject* FloorLinks::FindObjectAtCar(const Elevator& elevator) const {
    const MapCell* const cell =
        map.GetCell(elevator.GetCurrentFloor(), elevator.GetShaftX(), elevator.GetShaftY());
    return cell ? cell->GetOccupant() : nullptr;
}

void FloorLinks::AttachElevatorCar(Elevator& elevator) {
    if (RatedMapObject* const storey = FindObjectAtCar(elevator)) storey->SetLinkedObject(&elevator);
}

// Call this while the car's current floor is still the one it leaves, as that floor tells which
// storey to clear.
void FloorLinks::DetachElevatorCar(const Elevator& elevator) {
    if (RatedMapObject* const storey = FindObjectAtCar(elevator)) storey->SetLinkedObject(nullptr);
}

void FloorLinks::RebuildShafts() {
    // The lowest floor comes first, so that a new lift begins at the foot of its shaft
    for (const MapCell* storey : map.CollectCells([](const MapCell& cell) { return IsShaftAnchor(&cell); })) {
        const auto [floor, x, y] = storey->GetPosition();
        const Elevator* lift = FindElevator(floor, x, y);
        if (!lift) lift = &AddElevator(floor, x, y);
        // The top storey gets no link, as it has no storey above it: of floors 0 to 2, only 0 and
        // 1 are linked.
        if (floor < GetShaftTopFloor(*lift)) LinkFloorObject(*storey->GetOccupant());
    }
    for (const vorel::Ref<Elevator>& lift : elevators) {
        if (lift->IsAtDoors()) AttachElevatorCar(*lift);
    }
}

void FloorLinks::WriteElevators(vorel::OutputStream& output) const {
    WriteCount(output, elevators.size());
    for (const vorel::Ref<Elevator>& lift : elevators) lift->Write(output);
}

void FloorLinks::ReadElevators(vorel::InputStream& input) {
    for (int count = ReadCount(input, sizeof(int32_t)); count > 0; --count) {
        Elevator& lift = *elevators.emplace_back(vorel::MakeRef<Elevator>(map));
        lift.Read(input);
        // Tested only after the whole lift is read, so that the next one starts at the right place
        // in the stream. The map's cells must be loaded by now, or the lifts would be dropped.
        if (!IsShaftAnchor(map.GetCell(lift.GetBaseFloor(), lift.GetShaftX(), lift.GetShaftY())))
            elevators.pop_back();
    }
}

}  // namespace game
