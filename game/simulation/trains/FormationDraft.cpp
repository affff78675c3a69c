/*
 * Edits the cars of one slot as a draft. Put and Remove move cars between the depot counts and the
 * local list at once, and log each step in `changes`. From there either Save hands the list to the
 * formation table and clears the log, or Discard walks the log backwards to restore depot and
 * wallet.
 */
#include "game/simulation/trains/FormationDraft.h"

#include <utility>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Notices.h"
#include "game/context/values/Numbers.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/simulation/trains/TrainFormation.h"

namespace game {

std::vector<CarTypeDefinition*> ListKnownCars(GameContext& context) {
    std::vector<CarTypeDefinition*> known;
    for (CarTypeDefinition& car : context.tables.cars)
        if (car.IsUnlocked() && !car.HasFlag(CarFlag::Placeholder)) known.push_back(&car);
    return known;
}

// Nothing is charged here. The result tells what was paid, the plain cost in money or StepForCount
// of it in tokens, so that Put can log it for a refund.
Payment ReceiveBoughtCar(CarTypeDefinition& car, Currency paidIn) {
    car.AddOwned(1);
    const int32_t cost = car.GetCost();
    return {paidIn == Currency::Money ? cost : StepForCount(cost), paidIn};
}

FormationDraft::FormationDraft(GameContext& context, int slot)
    : context(context),
      slot(slot),
      maxCars(context.FirstMap().GetStageDefinition().maxCars),
      formation(context.formations.GetSlot(slot)) {
    if (formation) cars = formation->GetCarDefinitions();
}

int FormationDraft::GetZoneKey() const {
    return formation ? formation->GetKey() : TrainFormation::Unassigned;
}

CarTypeDefinition& FormationDraft::GetCarAt(int place) const {
    return IsEmptyPlace(place) ? context.tables.cars[context.tables.placeholderCarId] : *cars.at(place);
}

bool FormationDraft::Put(int place, CarTypeDefinition& car, std::optional<Payment> payment) {
    // Replacing a car needs no free place, but the new car must be in the depot in either case.
    if (car.GetOwned() < 1 || (IsEmptyPlace(place) && CountFreePlaces() < 1)) return false;
    // The null entry gives the exchange below something to replace, so adding and replacing share
    // one path and `removed` is null for an added car.
    if (IsEmptyPlace(place)) cars.push_back(nullptr);
    CarTypeDefinition* removed = std::exchange(cars.at(place), &car);
    if (removed) removed->AddOwned(1);
    car.RemoveOwned(1);
    changes.push_back({&car, removed, payment});
    return true;
}

void FormationDraft::Remove(int place) {
    CarTypeDefinition* removed = cars.at(place);
    cars.erase(cars.begin() + place);
    removed->AddOwned(1);
    changes.push_back({nullptr, removed, std::nullopt});
}

vorel::Ref<TrainFormation> FormationDraft::Save() {
    context.scripts.RunEventScript(ScriptId::FormationSaved);
    // Makes the edits final: a later Discard finds nothing to undo.
    changes.clear();
    // Saving a draft without cars dissolves the train. If the slot had none to begin with, the
    // table is left alone and no TrainDissolved script runs.
    if (cars.empty()) {
        if (!formation) return nullptr;
        context.formations.Remove(*formation);
        context.scripts.RunEventScript(ScriptId::TrainDissolved);
        return nullptr;
    }
    if (formation)
        formation->SetCars(cars);
    else
        formation = context.formations.CreateFormation(slot, cars);
    context.notices.CollectZoneMarkers();
    return formation;
}

void FormationDraft::Discard() {
    // The last first: the depot counts no less than nothing, so any other order would make cars of air
    for (; !changes.empty(); changes.pop_back()) Undo(changes.back());
}

void FormationDraft::Undo(const Change& change) {
    // A car bought for this draft entered the depot and left it again through Put, so its count is
    // already right. It is paid back below instead of being returned to the depot.
    if (change.added && !change.payment) change.added->AddOwned(1);
    if (change.removed) change.removed->RemoveOwned(1);
    if (!change.payment) return;
    if (change.payment->currency == Currency::Money)
        context.wallet.AddMoney(change.payment->amount);
    else
        context.wallet.AddTokens(change.payment->amount);
}

}  // namespace game
