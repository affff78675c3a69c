#include "tests/bot/WildPlayer.h"

#include <vector>

#include "game/context/GameContext.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/trains/TrainServiceList.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/trains/FormationTable.h"
#include "tests/bot/Land.h"
#include "tests/bot/Selections.h"
#include "tests/game/TestGame.h"

namespace game {

namespace {

using vorel::GridDirection;

constexpr int Reach = 3;  // cells by which it misses a zone, or a walkway runs

bool IsLink(const ObjectDefinition& object) {
    return object.kind == ObjectKind::Stairs || object.kind == ObjectKind::Lift;
}

}  // namespace

WildPlayer::WildPlayer(GameContext& context, int64_t seed) : context(context) {
    dice.SetSeed(seed);
}

void WildPlayer::Act() {
    static constexpr struct {
        void (WildPlayer::*make)();
        int everySteps;  // on average
    } Moves[] = {
        {&WildPlayer::Build, 8},
        {&WildPlayer::BuildLink, 12},
        {&WildPlayer::LayWalkway, 200},
        {&WildPlayer::Demolish, 30},
        {&WildPlayer::DemolishLinks, 4000},
        {&WildPlayer::Move, 15},
        {&WildPlayer::Equip, 20},
        {&WildPlayer::BuyLand, 400},
        {&WildPlayer::HurryWorks, 500},
        {&WildPlayer::ChangeLine, 600},
        {&WildPlayer::ChangeTrain, 1200},
        {&WildPlayer::ChangeCars, 500},
        {&WildPlayer::ChangeCrew, 300},
        {&WildPlayer::ChangeStaff, 700},
        {&WildPlayer::StartRush, 5000},
    };
    for (const auto& move : Moves)
        if (dice.RandomInt(move.everySteps) == 0) (this->*move.make)();
}

/// Under somebody's feet, or in or near a zone. May be null.
MapCell* WildPlayer::PickCell() {
    const GridMap& map = context.FirstMap();
    if (!map.GetAgents().empty() && dice.RandomPercentChance(40))
        return PickRandom(dice, map.GetAgents())->FindCellUnder();
    const MapZone& zone = *PickRandom(dice, ListZones(map));
    const GridRect bounds = zone.GetBounds();
    return map.GetCell(zone.GetFloor(),
                       bounds.x + dice.RandomRange(-Reach, bounds.width + Reach),
                       bounds.y + dice.RandomRange(-1, bounds.height));
}

RatedMapObject* WildPlayer::PickObject() {
    const MapCell* cell = PickCell();
    return IsSelectableCell(context, cell) ? cell->GetOccupant() : nullptr;
}

int WildPlayer::PickRotation(const ObjectDefinition& definition) {
    if (definition.HasFlag(ObjectFlag::FixedFacing)) return GridDirection::Down;
    if (definition.HasFlag(ObjectFlag::TwoFacings))
        return dice.RandomRange(GridDirection::Right, GridDirection::Down);
    return dice.RandomInt(GridDirection::Count);
}

void WildPlayer::Place(ObjectDefinition& definition) {
    definition.SetUnlocked(true);
    if (!definition.IsUncounted() && !definition.IsAtLimit()) definition.AddStock(1);
    PlaceObject(context, PickCell(), {definition.id, PickRotation(definition)}, Pay::Nothing);
}

void WildPlayer::Build() {
    if (dice.RandomPercentChance(3)) return Place(context.tables.objects[ObjectId::FloorOpening]);
    Place(*PickRandom(dice, ListBuildable(context, ObjectKind::Facility)));
}

void WildPlayer::BuildLink() {
    Place(*PickRandom(dice,
                      ListBuildable(context, ChanceSelect(dice, 60, ObjectKind::Stairs, ObjectKind::Lift))));
}

void WildPlayer::LayWalkway() {
    const MapCell* start = PickCell();
    if (!start) return;
    const MapCell* end = context.FirstMap().GetCellAtOffset(
        *start, dice.RandomRange(-Reach, Reach), dice.RandomRange(-Reach, Reach));
    ObjectDefinition& walkway = *PickRandom(dice, ListBuildable(context, ObjectKind::Walkway));
    walkway.SetUnlocked(true);
    if (end) PlaceArea(context, *start, *end, {walkway.id, PickRotation(walkway)}, Pay::Nothing);
}

void WildPlayer::Demolish() {
    RemoveAt(context, PickCell());
}

/// All of one floor, so that whoever is beyond them is cut off.
void WildPlayer::DemolishLinks() {
    const GridMap& map = context.FirstMap();
    for (MapCell* cell : map.GetFloorCells(dice.RandomInt(map.GetFloorCount())))
        if (IsLink(cell->CellDefinition())) RemoveAt(context, cell);
}

void WildPlayer::Move() {
    const RatedMapObject* object = PickObject();
    MapCell* target = PickCell();
    if (!object || !target) return;
    const ObjectDefinition& definition = object->GetDefinition();
    MoveObject(context, *target, {definition.id, PickRotation(definition), object});
}

void WildPlayer::Equip() {
    RatedMapObject* facility = PickObject();
    if (!facility || !facility->IsRated() || facility->IsTimerRunning()) return;
    GoodsDefinition& goods = context.tables.goods[dice.RandomInt(context.tables.goods.GetSize())];
    if (facility->IsToLet() && facility->CountCandidates() > 0) {
        AttachOption(context,
                     *facility,
                     context.tables.tenants[PickRandom(dice, facility->GetAttachmentCandidates())]);
    } else if (facility->GetAttachment() && dice.RandomPercentChance(20)) {
        facility->DetachObject();
    } else if (goods.use != GoodsUse::Shelf) {
        goods.AddCount(1);
        UseGoodsOn(context, facility->GetAnchorCell(), goods);
    } else if (facility->ComputeShelves() > 0) {
        const int shelf = dice.RandomInt(facility->ComputeShelves());
        TakeOffShelf(context, *facility, shelf);
        goods.AddCount(1);
        PutOnShelf(context, *facility, shelf, goods);
    }
}

void WildPlayer::BuyLand() {
    OfferFloor(context);
    AllowPlatform(context);
    const std::vector<ZoneRecord> areas = ListAreasForSale(context.FirstMap());
    const std::vector<Extension> extensions = ListExtensionsForSale(context.FirstMap());
    if (!areas.empty() && dice.RandomPercentChance(50)) {
        BeginArea(context,
                  PickRandom(dice, areas),
                  ChanceSelect(dice, 40, LayoutKind::Platform, LayoutKind::Hall),
                  ChanceSelect<int>(dice, 50, GridDirection::Up, GridDirection::Down));
    } else if (!extensions.empty()) {
        BeginExtension(context, PickRandom(dice, extensions));
    }
}

void WildPlayer::HurryWorks() {
    Zones& zones = context.FirstMap().zones;
    if (zones.GetZoneLinks().empty()) return;
    const AreaWorkRecord work = PickRandom(dice, zones.GetZoneLinks());
    zones.FinishZoneLinkFor(work.zoneListKind, work.floor, work.areaKey, work.direction);
}

void WildPlayer::ChangeLine() {
    const Zones& zones = context.FirstMap().zones;
    MapSpotDefinition& line = context.tables.lines[dice.RandomInt(context.tables.lines.GetSize())];
    if (context.formations.FindZoneKeyBySpot(line.id)) return;
    line.SetUnlocked(true);
    SetZoneKind(context, *PickRandom(dice, zones.GetStationZones()), line);
}

/// Takes a platform's train away, or gives it one that stands idle.
void WildPlayer::ChangeTrain() {
    FormationTable& formations = context.formations;
    const vorel::Ref<StationZone> platform = PickRandom(dice, context.FirstMap().zones.GetStationZones());
    if (const vorel::Ref<TrainFormation> train = formations.FindByKey(platform->GetKey())) {
        if (dice.RandomPercentChance(50))
            train->Unassign();
        else
            formations.Remove(*train);
    } else if (platform->HasLine()) {
        const vorel::Ref<TrainFormation> idle =
            FindFirst(formations.GetSlots(), [](const auto& slot) { return slot && !slot->IsUsed(); });
        if (idle)
            idle->AssignToZone(*platform);
        else
            formations.CreateStarterTrain(*platform);
    }
}

void WildPlayer::ChangeCars() {
    const vorel::Ref<StationZone> platform = PickRandom(dice, context.FirstMap().zones.GetStationZones());
    const vorel::Ref<TrainFormation> train = context.formations.FindByKey(platform->GetKey());
    if (!train) return;
    const auto types = Select(
        context.tables.cars, [](const CarTypeDefinition& car) { return !car.HasFlag(CarFlag::Placeholder); });
    std::vector<const CarTypeDefinition*> cars(
        dice.RandomRange(1, context.FirstMap().GetStageDefinition().maxCars));
    for (const CarTypeDefinition*& car : cars) car = PickRandom(dice, types);
    train->SetCars(cars);
}

/// Somebody new comes, and joins it.
void WildPlayer::ChangeCrew() {
    CharacterDefinition& passenger = *PickRandom(dice, ListCharacters(context, Role::Passenger));
    passenger.SetState(CharacterState::Known);
    if (passenger.IsLevelGateClosed()) passenger.OpenLevelGate();
    if (!context.crew.SlotsContain(passenger.id))
        context.crew.SetSlot(passenger.id, dice.RandomInt(Crew::SlotCount));
}

void WildPlayer::ChangeStaff() {
    ProjectBoard& board = context.projects;
    const int position = dice.RandomInt(board.AddOpenSlot());
    const ProjectSlot* slot = board.GetSlot(position);
    if (slot && slot->IsWorking()) return board.CompleteSlot(position);

    const CharacterDefinition& staff = *PickRandom(dice, ListCharacters(context, Role::Staff));
    if (staff.state != CharacterState::Working) board.ReplaceSlotCharacter(position, staff.id);
    board.Rebuild(UnlockProjects::Yes);
    const auto category = static_cast<ProjectCategory>(dice.RandomInt(ProjectCategoryCount));
    if (const ProjectDefinition* project = PickRandomOrNull(dice, board.GetAvailableProjects(category)))
        board.StartProject(position, project->id);
}

void WildPlayer::StartRush() {
    context.services.Add(dice.RandomInt(context.tables.charters.GetSize()));
    context.meter.TryStartEvent();
}

}  // namespace game
