#include "tests/bot/Dispatcher.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/trains/TrainServiceList.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/trains/FormationDraft.h"
#include "game/simulation/trains/FormationTable.h"
#include "tests/bot/Purse.h"
#include "tests/bot/Selections.h"
#include "tests/bot/Siting.h"

namespace game {

namespace {

constexpr int CellsPerCar = 3;

int GetSeats(GameContext& context, const CarTypeDefinition& car, const StationZone& platform) {
    return car.GetCapacity(CarTypeFitsZone(context, car.id, platform.GetKey()));
}

/// The roomiest that is in the depot or can be spared; null when there is none.
CarTypeDefinition* ChooseCar(GameContext& context, const Purse& purse, const StationZone& platform) {
    auto cars = Filter(ListKnownCars(context), [&](const CarTypeDefinition* car) {
        return !car->HasFlag(CarFlag::Locomotive) &&
               (car->GetOwned() > 0 || purse.CanSpare(4 * car->GetCost()));
    });
    SortByKey(SortOrder::Descending, cars, [&](const CarTypeDefinition* car) {
        return GetSeats(context, *car, platform);
    });
    return cars.empty() ? nullptr : cars.front();
}

bool ImproveTrain(GameContext& context, Purse& purse, int slot, const StationZone& platform) {
    FormationDraft draft(context, slot);
    const auto seatsOf = [&](const CarTypeDefinition* car) { return GetSeats(context, *car, platform); };
    if (Sum(draft.GetCars(), seatsOf) >= context.tables.lines[platform.GetKind()].trainCapacityCap)
        return false;
    CarTypeDefinition* car = ChooseCar(context, purse, platform);
    if (!car) return false;

    int place = draft.CountCars();
    if (draft.CountFreePlaces() == 0 || (place + 1) * CellsPerCar > platform.GetWidth()) {
        const auto smallest = std::ranges::min_element(draft.GetCars(), {}, seatsOf);
        if (seatsOf(*smallest) >= seatsOf(car)) return false;
        place = static_cast<int>(smallest - draft.GetCars().begin());
    }
    std::optional<Payment> payment;
    if (car->GetOwned() == 0 && purse.Pay(car->GetCost())) payment = ReceiveBoughtCar(*car, Currency::Money);
    if (!draft.Put(place, *car, payment)) return false;
    draft.Save();
    return true;
}

}  // namespace

void AssignLines(GameContext& context) {
    const GridMap& map = context.FirstMap();
    for (const vorel::Ref<StationZone>& platform : map.zones.GetStationZones()) {
        if (platform->HasLine() || !IsReachedFromStreet(context, *platform)) continue;
        auto lines = Select(context.tables.lines, [&](const MapSpotDefinition& line) {
            return IsLineFree(context, line) && !map.zones.FindZoneByKind(line.id);
        });
        SortByKey(SortOrder::Descending, lines, [&](const MapSpotDefinition* line) {
            return line->HasFlag(LineFlag::Underground) == map.IsBasementIndex(platform->GetFloor());
        });
        if (!lines.empty()) SetZoneKind(context, *platform, *lines.front());
    }
}

void ImproveTrains(GameContext& context, Purse& purse) {
    for (int slot = 0; slot < FormationTable::MaxFormations; ++slot) {
        const vorel::Ref<TrainFormation> train = context.formations.GetSlot(slot);
        const StationZone* platform =
            train ? context.FirstMap().zones.FindZoneByKey(train->GetKey()) : nullptr;
        if (platform && platform->HasLine() && ImproveTrain(context, purse, slot, *platform)) return;
    }
}

void BookCharters(GameContext& context, const Purse& purse) {
    const auto wanted = Select(context.tables.charters, [&](const TrainServiceDefinition& charter) {
        return context.services.CanBook(charter) &&
               context.tables.characters[charter.guest].state == CharacterState::Unknown &&
               purse.IsTrifle(context.services.GetServicePrice(charter));
    });
    if (!wanted.empty()) context.services.Book(Map(wanted, &TrainServiceDefinition::id));
}

}  // namespace game
