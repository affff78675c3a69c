#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "game/context/accounts/Currency.h"
#include "library/foundation/values/Ref.h"

namespace game {

struct CarTypeDefinition;
class GameContext;
class TrainFormation;

/// The types that can join a train, in the order of the table.
std::vector<CarTypeDefinition*> ListKnownCars(GameContext& context);

/// What a car has cost.
struct Payment {
    int32_t amount;
    Currency currency;
};
/// Into the depot, once it is paid for in coins or tokens.
Payment ReceiveBoughtCar(CarTypeDefinition& car, Currency paidIn);

/// The train of a slot while it is edited. Cars leave the depot and return to it at once, but the train
/// itself changes only when the draft is saved. While there is room, an empty place follows the last car.
class FormationDraft {
public:
    FormationDraft(GameContext& context, int slot);

    const TrainFormation* GetFormation() const { return formation.get(); }  // null: the slot is empty
    int GetZoneKey() const;
    const std::vector<CarTypeDefinition*>& GetCars() const { return cars; }
    int CountCars() const { return static_cast<int>(cars.size()); }
    int CountFreePlaces() const { return maxCars - CountCars(); }
    int CountPlaces() const { return CountCars() + (CountFreePlaces() > 0 ? 1 : 0); }
    bool IsEmptyPlace(int place) const { return place >= CountCars(); }
    /// The placeholder, at the empty place.
    CarTypeDefinition& GetCarAt(int place) const;

    /// Takes the car from the depot. A payment is for having bought it just now. False: there is none, or no
    /// place for one more.
    bool Put(int place, CarTypeDefinition& car, std::optional<Payment> payment = {});
    void Remove(int place);
    bool HasChanges() const { return !changes.empty(); }

    /// Null: it has no car, and the slot is empty now.
    vorel::Ref<TrainFormation> Save();
    /// Leaves depot and wallet as they were.
    void Discard();

private:
    struct Change {
        CarTypeDefinition* added;    // null: none
        CarTypeDefinition* removed;  // likewise
        std::optional<Payment> payment;
    };

    void Undo(const Change& change);

    GameContext& context;
    const int slot;
    const int maxCars;
    vorel::Ref<TrainFormation> formation;
    std::vector<CarTypeDefinition*> cars;
    std::vector<Change> changes;  // the oldest first
};

}  // namespace game
