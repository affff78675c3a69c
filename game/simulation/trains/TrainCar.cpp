/*
 * Answers what one car of a train looks like, where it is drawn and how many it holds. Much of
 * this follows from its place in the train: index, car count and direction pick the frame, the
 * frame picks the doors, and a car without doors has no capacity. The train sets the position, so
 * the car must not outlive it.
 */
#include "game/simulation/trains/TrainCar.h"

#include "game/context/GameContext.h"
#include "game/context/saving/StoredArrays.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/simulation/trains/Train.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

TrainCar::TrainCar(Train& train, int index, const CarTypeDefinition& definition)
    : train(&train), index(index), definition(&definition) {}

bool TrainCar::IsDesignated() const {
    // A locomotive running alone has no such car, as no index is 1.
    return index == (train->GetCarDefinition(0).HasFlag(CarFlag::Locomotive) ? 1 : 0);
}

// Null off the map, which is how `Train::Move` notices that an end has left.
MapCell* TrainCar::CellUnder() const {
    return train->map.CellAtScreenPointAnchored(train->floor, x + 5, y + 5);
}

int TrainCar::GetFrame() const {
    const int count = train->GetCarCount();
    // A `singleCarFrame` of 0 means none is set, and the car is then drawn as the first of a
    // train.
    if (count == 1 && definition->singleCarFrame != 0) return definition->singleCarFrame;
    return FrameFor(index, count, train->direction, definition->HasFlag(CarFlag::Locomotive));
}

// Three cars running down get `LowerEnd`, `Middle`, `UpperEnd`. A locomotive at the back gets
// `Middle`, but one in front still gets an end, as index 0 is tested first.
TrainCar::Frame TrainCar::FrameFor(int index, int count, TrainDirection direction, bool isLocomotive) {
    const bool runsDown = direction == TrainDirection::DownRight;
    if (index == 0) return runsDown ? LowerEnd : UpperEnd;
    if (index != count - 1 || isLocomotive) return Middle;
    return runsDown ? UpperEnd : LowerEnd;
}

void TrainCar::UpdateDepth() {
    // Off the map the car keeps its last depth.
    if (const MapCell* cell = CellUnder()) depth = cell->GetDrawKeyAt(GetPoint().y - train->FloorOffset());
}

std::span<const vorel::IntPair> TrainCar::GetDoors() const {
    return definition->GetDoors(GetFrame());
}

bool TrainCar::HasDoors() const {
    return !GetDoors().empty();
}

Fit TrainCar::GetFit() const {
    return CarTypeFitsZone(train->context, definition->id, train->zoneKey);
}

int TrainCar::Capacity() const {
    return HasDoors() ? definition->GetCapacity(GetFit()) : 0;
}

void TrainCar::Write(vorel::OutputStream& output) const {
    vorel::BinarySerializer::WriteInt32(output, definition->id);
    WriteIntArrayBare(output, std::array{toAlight, boarded, staying});
}

// Restores type and passengers only; `Train::Read` places the car afterwards. The three counts
// come in the order in which `Write` puts them.
TrainCar TrainCar::Read(Train& train, int index, vorel::InputStream& input) {
    TrainCar car(train, index, train.context.tables.cars[vorel::BinarySerializer::ReadInt32(input)]);
    std::array<int32_t, 3> passengers{};
    ReadIntArrayBareInto(input, passengers);
    car.toAlight = passengers[0];
    car.boarded = passengers[1];
    car.staying = passengers[2];
    return car;
}

}  // namespace game
