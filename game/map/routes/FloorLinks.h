#pragma once

#include <optional>
#include <span>
#include <vector>

#include "game/map/routes/FacingAnchor.h"
#include "library/foundation/values/Ref.h"

namespace game {

class Elevator;
class GridMap;
class RatedMapObject;

/// The stairs, steps and lifts of a map, as passages between its walk regions.
class FloorLinks {
public:
    explicit FloorLinks(GridMap& map) : map(map) {}

    std::span<const FacingAnchor> GetLinkRecords() const { return records; }
    /// Records the passage that an object gives, in place of an earlier record of it. What leads nowhere, and
    /// any other kind of object, gives none.
    void LinkFloorObject(const RatedMapObject& object);
    void UnlinkFloorObject(const RatedMapObject& object);

    // Lifts. A shaft is a pile of lift objects with one anchor and one rotation.

    const std::vector<vorel::Ref<Elevator>>& GetElevators() const { return elevators; }
    Elevator& AddElevator(int floor, int x, int y);
    /// Puts its riders out and forgets it; the shaft stays.
    void DropElevator(Elevator& elevator);
    Elevator* FindElevator(int floor, int x, int y) const;
    int GetShaftTopFloor(const Elevator& elevator) const;
    int GetShaftBottomFloor(const Elevator& elevator) const;
    void UpdateElevators();

    /// Tells the shaft's object on the car's floor that the car stands there, or no longer does.
    void AttachElevatorCar(Elevator& elevator);
    void DetachElevatorCar(const Elevator& elevator);

    // For the map

    /// Gives every shaft its lift, and links its storeys.
    void RebuildShafts();
    void WriteElevators(vorel::OutputStream& output) const;
    void ReadElevators(vorel::InputStream& input);

private:
    std::optional<FacingAnchor> MakeRecord(const RatedMapObject& object) const;
    int FindShaftEnd(const Elevator& elevator, int step) const;
    RatedMapObject* FindObjectAtCar(const Elevator& elevator) const;

    GridMap& map;
    std::vector<FacingAnchor> records;
    std::vector<vorel::Ref<Elevator>> elevators;
};

}  // namespace game
