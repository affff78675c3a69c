#include "game/simulation/trains/TrainFormation.h"

#include <algorithm>
#include <set>

#include "game/context/GameContext.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/zones/MapZone.h"
#include "game/simulation/StoredValues.h"

namespace game {
namespace {

using Serializer = vorel::BinarySerializer;

constexpr int LeastUniformCars = 5;

}  // namespace

void AddMix(PassengerMix& sum, const PassengerMix& mix) {
    for (const PassengerGroup group : MixGroups)
        for (const Gender gender : AllGenders) sum[group][gender] += mix[group][gender];
}

TrainFormation::TrainFormation(GameContext& context, std::span<const CarTypeDefinition* const> cars,
                               vorel::Text name)
    : context(context), name(std::move(name)) {
    SetCars(cars);
}

void TrainFormation::AssignToZone(const StationZone& zone) {
    floor = zone.GetFloor();
    key = zone.GetKey();
    if (zone.HasLine()) ++context.tables.lines[zone.GetKind()].trainsAssigned;
}

void TrainFormation::Unassign() {
    floor = key = Unassigned;
}

void TrainFormation::SetCars(std::span<const CarTypeDefinition* const> cars) {
    carTypeIds = Map(cars, &CarTypeDefinition::id);
}

void TrainFormation::SetCar(int index, const CarTypeDefinition& car) {
    carTypeIds.at(index) = car.id;
}

CarTypeDefinition& TrainFormation::GetCarDefinition(int index) const {
    return context.tables.cars[carTypeIds.at(index)];
}

std::vector<CarTypeDefinition*> TrainFormation::GetCarDefinitions() const {
    return Map(carTypeIds, [this](int32_t id) { return &context.tables.cars[id]; });
}

int TrainFormation::CountDistinctCarTypes() const {
    return static_cast<int>(std::set(carTypeIds.begin(), carTypeIds.end()).size());
}

bool TrainFormation::IsUniformLong() const {
    return GetCarCount() >= LeastUniformCars &&
           std::ranges::count(carTypeIds, carTypeIds.front()) == GetCarCount();
}

int32_t TrainFormation::SumFareBonus() const {
    return Sum(GetCarDefinitions(), &CarTypeDefinition::GetFareBonus);
}

PassengerMix TrainFormation::GetStatTable() const {
    PassengerMix sum;
    for (const int32_t id : carTypeIds)
        AddMix(sum, context.tables.cars[id].GetPassengerMix(CarTypeFitsZone(context, id, key)));
    return sum;
}

void TrainFormation::Write(vorel::OutputStream& output) const {
    WriteInts(output, {floor, key});
    WriteIntArrayBare(output, carTypeIds);
    Serializer::WriteString(output, name);
}

void TrainFormation::Read(vorel::InputStream& input) {
    floor = Serializer::ReadInt32(input);
    key = Serializer::ReadInt32(input);
    carTypeIds = ReadIntArrayBare(input);
    for (const int32_t id : carTypeIds)
        CheckRange(id, 0, context.tables.cars.GetSize() - 1, "car of a train");
    name = Serializer::ReadString(input);
    if (name.IsNull()) name = u"";
}

}  // namespace game
