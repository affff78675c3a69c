#include "tests/bot/RandomPlayer.h"

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/projects/ProjectWork.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/simulation/building/Building.h"
#include "tests/bot/Dispatcher.h"
#include "tests/bot/Land.h"
#include "tests/bot/Office.h"
#include "tests/bot/Purse.h"
#include "tests/bot/Selections.h"

namespace game {

namespace {

// Steps from one to the next, on average
constexpr int BuildPeriod = 60, ProjectPeriod = 300, CarPeriod = 1500, LandPeriod = 4000, CrewPeriod = 2500;

}  // namespace

RandomPlayer::RandomPlayer(GameContext& context, int64_t seed) : context(context) {
    dice.SetSeed(seed);
}

void RandomPlayer::Act() {
    if (dice.RandomInt(BuildPeriod) == 0) Build();
    if (dice.RandomInt(ProjectPeriod) == 0) StartProject();
    if (dice.RandomInt(CarPeriod) == 0) AddCar();
    if (dice.RandomInt(LandPeriod) == 0) BuyLand();
    if (dice.RandomInt(CrewPeriod) == 0) ChooseCrew(context);
}

void RandomPlayer::Build() {
    const ObjectDefinition* type = PickRandomOrNull(
        dice, Filter(ListBuildable(context, ObjectKind::Facility), [](const ObjectDefinition* one) {
            return one->IsUnlocked() && one->GetStock() > 0;
        }));
    if (!type) return;
    const Placement placement{type->id};
    const std::vector<MapCell*> places = context.FirstMap().CollectCells(
        [&](const MapCell& cell) { return CanPlaceAt(context, cell, placement); });
    PlaceObject(context, PickRandomOrNull(dice, places), placement, Pay::Money);
}

void RandomPlayer::StartProject() {
    ProjectBoard& board = context.projects;
    CollectEverything(context);
    ManageStaff(context, Purse(context));
    const int position = dice.RandomInt(board.GetOpenSlotCount());
    const auto category = static_cast<ProjectCategory>(dice.RandomInt(ProjectCategoryCount));
    const ProjectDefinition* project = PickRandomOrNull(dice, board.GetAvailableProjects(category));
    const ProjectSlot* slot = board.GetSlot(position);
    if (project && slot && !slot->IsWorking() &&
        context.wallet.TryPay(project->startCost, project->startCostCurrency))
        BeginProject(context, position, *project, Haste::No);
}

void RandomPlayer::AddCar() {
    Purse purse(context);
    ImproveTrains(context, purse);
}

/// On the ground floor, where it needs no stairs.
void RandomPlayer::BuyLand() {
    const GridMap& map = context.FirstMap();
    AssignLines(context);
    const auto areas =
        Filter(ListAreasForSale(map), [&](const ZoneRecord& area) { return map.IsFloorOpen(area.floor); });
    const std::vector<Extension> extensions = ListExtensionsForSale(map);
    if (!areas.empty() && dice.RandomPercentChance(50)) {
        const bool isPlatform = CountFreeZoneSlots(map) > 0 && dice.RandomPercentChance(50);
        if (context.wallet.TryPay(PriceOfArea(context, Opens::Area), Currency::Money))
            BeginArea(context, areas.front(), isPlatform ? LayoutKind::Platform : LayoutKind::Hall);
    } else if (!extensions.empty() && context.wallet.TryPay(ComputeExtensionPrice(map), Currency::Money)) {
        BeginExtension(context, PickRandom(dice, extensions));
    }
}

}  // namespace game
