#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "game/data/trains/CarTypeDefinition.h"
#include "library/foundation/text/Text.h"

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

class GameContext;
class StationZone;

void AddMix(PassengerMix& sum, const PassengerMix& mix);

/// A train as the player has put it together, and the platform that it serves. Windows may keep it.
class TrainFormation {
public:
    static constexpr int Unassigned = -1;

    /// For `Read` to fill.
    explicit TrainFormation(GameContext& context) : context(context) {}
    TrainFormation(GameContext& context, std::span<const CarTypeDefinition* const> cars, vorel::Text name);

    const vorel::Text& GetName() const { return name; }
    void SetName(vorel::Text newName) { name = std::move(newName); }

    /// Of its platform, or `Unassigned`.
    int GetKey() const { return key; }
    int GetFloor() const { return floor; }
    bool IsUsed() const { return key != Unassigned; }
    void AssignToZone(const StationZone& zone);
    void Unassign();

    void SetCars(std::span<const CarTypeDefinition* const> cars);
    void SetCar(int index, const CarTypeDefinition& car);
    int GetCarCount() const { return static_cast<int>(carTypeIds.size()); }
    const std::vector<int32_t>& GetCarTypeIds() const { return carTypeIds; }
    CarTypeDefinition& GetCarDefinition(int index) const;
    std::vector<CarTypeDefinition*> GetCarDefinitions() const;

    int CountDistinctCarTypes() const;
    /// At least five cars, all alike: such a train comes more often.
    bool IsUniformLong() const;
    int32_t SumFareBonus() const;
    /// Who its cars bring to its platform.
    PassengerMix GetStatTable() const;

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    GameContext& context;
    int floor = Unassigned;
    int key = Unassigned;
    std::vector<int32_t> carTypeIds;
    vorel::Text name = u"";
};

}  // namespace game
