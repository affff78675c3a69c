#include "tests/bot/BusyStation.h"

#include <algorithm>
#include <vector>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/Levels.h"
#include "game/context/progress/Notices.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/progress/Visitors.h"
#include "game/context/saving/Records.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/storage/StageLoading.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/effects/FloatingSpritePool.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "game/simulation/trains/FormationTable.h"
#include "tests/bot/Land.h"
#include "tests/bot/Selections.h"
#include "tests/bot/Siting.h"
#include "tests/game/TestGame.h"

namespace game {

namespace {

constexpr int StationLevel = 30;
constexpr int StartHour = 10;
constexpr int StaffCount = 6;
constexpr int AreasPerPlatform = 3;
constexpr int FreeCellsPerFacility = 9;  // leaves room to see the crowd
constexpr int OneResidentIn = 8;

bool IsPassenger(const CharacterDefinition& character) {
    return character.role == Role::Passenger && character.passengerGroup != PassengerGroup::Celebrities;
}

void UnlockEverything(GameContext& context) {
    MasterDataTables& tables = context.tables;
    for (EventScript& script : tables.scripts) script.runCount = 1;
    for (int entry = 0; entry < MenuEntryCount; ++entry)
        context.unlocks.UnlockCategory(static_cast<MenuEntry>(entry), NewMark::No);
    for (StageDefinition& stage : tables.stages) stage.Unlock();
    for (MapSpotDefinition& line : tables.lines) line.SetUnlocked(true);
    for (TrainServiceDefinition& charter : tables.charters) charter.SetUnlocked(true);
    for (GoodsDefinition& goods : tables.goods) goods.AddCount(5);
    for (ObjectDefinition& object : tables.objects) {
        if (!object.HasFlag(ObjectFlag::InBuildMenu)) continue;
        object.SetUnlocked(true);
        object.AddStock(object.maxOwned);
    }
    for (CarTypeDefinition& car : tables.cars) {
        if (car.HasFlag(CarFlag::Placeholder)) continue;
        car.SetUnlocked(true);
        car.AddOwned(2);
    }
    context.wallet.AddMoney(250'000);
    context.wallet.AddGoodwill(2'500);
    context.wallet.AddTokens(250);
}

/// At levels that let about that many of them come.
void MeetEverybody(GameContext& context, int passengers) {
    const int level = std::clamp(
        passengers / CountWhere(context.tables.characters, IsPassenger), 1, CharacterDefinition::MaxLevel);
    for (CharacterDefinition& character : context.tables.characters) {
        if (character.role == Role::None) continue;
        character.SetState(CharacterState::Known);
        character.showsWelcome = false;
        if (!IsPassenger(character)) continue;
        character.level = level;
        character.isResident |= character.id % OneResidentIn == 0;
    }
    int slot = 0;
    for (const int32_t member : context.crew.PickSlotCandidates()) context.crew.SetSlot(member, slot++);
}

void GrowTown(GameContext& context) {
    for (int32_t& level = context.game[GameInt::Level]; level < StationLevel; ++level) {
        const LevelDefinition& ended = context.tables.levels[level - 1];
        if (ended.HasFlag(LevelFlag::GrowsTown)) LoadNextStagePart(context.FirstMap());
        if (ended.HasFlag(LevelFlag::GrowsSites)) RefreshAfterStagePart(context.FirstMap());
        context.game[GameInt::Points] = context.levels.LevelThreshold();
    }
}

void OpenAllLand(GameContext& context) {
    GridMap& map = context.FirstMap();
    const auto listAreas = [&] {
        OfferFloor(context);
        return ListAreasForSale(map);
    };
    for (auto areas = listAreas(); !areas.empty(); areas = listAreas()) {
        const ZoneRecord& area = areas.front();
        const bool isPlatform = area.key % AreasPerPlatform == AreasPerPlatform - 1 ||
                                !map.zones.FindZoneRecord(area.key + 1, area.floor);
        BeginArea(context,
                  area,
                  isPlatform && CountFreeZoneSlots(map) > 0 ? LayoutKind::Platform : LayoutKind::Hall);
        FinishWorks(map);
    }
    for (auto strips = ListExtensionsForSale(map); !strips.empty(); strips = ListExtensionsForSale(map)) {
        BeginExtension(context, strips.front());
        FinishWorks(map);
    }
}

void FinishBuilding(const GridMap& map) {
    for (const vorel::Ref<RatedMapObject>& object : ToList(map.GetPlacedObjects()))
        while (object->IsTimerRunning()) object->Tick();
}

bool BuildAtOnce(GameContext& context, const ObjectDefinition& definition, const Site& site) {
    const bool isPlaced =
        PlaceObject(context, site.anchor, {definition.id, site.rotation}, Pay::Nothing) == Placed::Yes;
    FinishBuilding(context.FirstMap());
    return isPlaced;
}

/// Every zone gets its stairs or escalator, and the second area of each floor a lift too.
void JoinFloors(GameContext& context) {
    const GridMap& map = context.FirstMap();
    std::vector<MapZone*> zones = ListZones(map);
    std::erase_if(zones, [&](const MapZone* zone) { return zone->GetFloor() == map.GroundFloorIndex(); });
    SortByKey(SortOrder::Ascending, zones, [&](const MapZone* zone) {
        return std::abs(zone->GetFloor() - map.GroundFloorIndex());
    });

    for (const ObjectKind kind : {ObjectKind::Stairs, ObjectKind::Lift}) {
        const std::vector<ObjectDefinition*> links = ListBuildable(context, kind);
        size_t built = 0;
        for (const MapZone* zone : zones) {
            if (kind == ObjectKind::Lift && zone->GetRecordKey() != 1) continue;
            const ObjectDefinition& link = *links[built % links.size()];
            if (const std::optional<LinkSite> found = FindLinkSite(context, link, *zone))
                built += BuildAtOnce(context, link, found->site) ? 1 : 0;
        }
    }
}

void FitOut(GameContext& context, RatedMapObject& facility) {
    if (facility.IsToLet()) {
        const std::vector<int32_t> tenants = ListEntriesForObject(context, facility);
        if (!tenants.empty())
            facility.MoveTenantIn(context.tables.tenants[PickRandom(context.random, tenants)]);
    }
    const std::vector<GoodsDefinition*> goods = ListAvailableItems(context, GoodsFilter::ForShelves);
    for (int shelf = 0; shelf < facility.ComputeShelves() - 1; ++shelf)
        facility.SetGoodsSlot(shelf, PickRandom(context.random, goods)->id);
}

/// With the types that were built least so far, the largest of them first.
void Furnish(GameContext& context, int floor) {
    const GridMap& map = context.FirstMap();
    const int room = CountWhere(map.GetFloorCells(floor), [](const MapCell* cell) {
        return cell->HasDefinitionFlag(ObjectFlag::BuildableOn);
    });
    auto types = Shuffle(context.random, ListBuildable(context, ObjectKind::Facility));
    SortByKey(SortOrder::Ascending, types, &ObjectDefinition::GetPlacedCount);
    types.resize(std::min<size_t>(types.size(), room / FreeCellsPerFacility));
    SortByKey(SortOrder::Descending, types, [](const ObjectDefinition* type) {
        return type->HasAura() ? 0 : type->width;
    });

    for (const ObjectDefinition* type : types) {
        const std::optional<Site> site = FindSite(context, *type, floor);
        if (site && BuildAtOnce(context, *type, *site)) FitOut(context, *site->anchor->GetOccupant());
    }
    FinishBuilding(map);
}

void RunTrains(GameContext& context) {
    const GridMap& map = context.FirstMap();
    auto cars = Shuffle(context.random, Select(context.tables.cars, [](const CarTypeDefinition& car) {
                            return car.IsUnlocked() && !car.HasFlag(CarFlag::Locomotive);
                        }));

    for (const vorel::Ref<StationZone>& platform : map.zones.GetStationZones()) {
        for (MapSpotDefinition& line : context.tables.lines) {
            const bool suits =
                line.HasFlag(LineFlag::Underground) == map.IsBasementIndex(platform->GetFloor());
            if (!platform->HasLine() && suits && !map.zones.FindZoneByKind(line.id))
                SetZoneKind(context, *platform, line);
        }
        const vorel::Ref<TrainFormation> train = context.formations.FindByKey(platform->GetKey());
        const auto fitting = std::ranges::find_if(cars, [&](const CarTypeDefinition* car) {
            return CarTypeFitsZone(context, car->id, platform->GetKey()) == Fit::Fits;
        });
        if (!train || cars.empty()) continue;
        const auto chosen = fitting == cars.end() ? cars.begin() : fitting;
        train->SetCars(std::vector(map.GetStageDefinition().maxCars, *chosen));
        cars.erase(chosen);
    }
}

void PutStaffToWork(GameContext& context) {
    ProjectBoard& board = context.projects;
    board.Rebuild(UnlockProjects::Yes);
    while (board.GetOpenSlotCount() < StaffCount) board.AddOpenSlot();
    int position = 0;
    for (const CharacterDefinition& character : context.tables.characters) {
        if (character.role != Role::Staff || position == StaffCount) continue;
        if (board.GetSlot(position)) board.RemoveSlot(position);
        board.OpenSlot(position, character.id);
        const auto& projects =
            board.GetAvailableProjects(static_cast<ProjectCategory>(position % ProjectCategoryCount));
        const ProjectDefinition* project = FindFirst(projects, [](const ProjectDefinition* listed) {
            return listed->state == ProjectState::Available;
        });
        if (project) board.StartProject(position, project->id);
        ++position;
    }
    board.ReapplyCharacterBonuses();
}

/// As if off a train, but at that cell.
void LetIn(GameContext& context, const MapCell& cell, int platformKey) {
    const CharacterDefinition& character =
        *PickRandom(context.random, Select(context.tables.characters, IsPassenger));
    const vorel::Ref<Agent> passenger = context.visitors.CreateVisitorAgent(context.FirstMap(), character.id);
    passenger->SetFloor(cell.GetFloor());
    passenger->SetPosition(cell.GetScreenPoint(), vorel::GridDirection::Down);
    passenger->SetZoneKey(platformKey);
    passenger->GetTypeDefinition().IncrementPresentCount();
    passenger->DecideFromCell(passenger->FindCellUnder());
}

bool HasFewerThan(const GridMap& map, int passengers) {
    return std::ssize(map.GetAgents()) < std::min(passengers, Agent::MaxAgents);
}

void SpreadCrowd(GameContext& context, int passengers) {
    const GridMap& map = context.FirstMap();
    const std::vector<MapCell*> floorCells = map.CollectCells([](const MapCell& cell) {
        return cell.HasDefinitionFlag(ObjectFlag::BuildableOn) && IsReachedFromStreet(cell);
    });
    while (HasFewerThan(map, passengers)) LetIn(context, *PickRandom(context.random, floorCells), 0);
}

/// So much building would start a rush, and bury the station under news of itself.
void CalmDown(GameContext& context) {
    for (const vorel::Ref<RatedMapObject>& object : context.FirstMap().GetPlacedObjects()) {
        object->RefreshRatings(RatedMapObject::Snapshot::Record, RatedMapObject::Changes::Silent);
        object->Restock();
        object->Tick();
    }
    context.notices.CollectZoneMarkers();
    context.notices.Reset();
    context.meter.Reset();
    context.messages.Reset();
    context.floatingSprites.Reset();
}

}  // namespace

void MakeBusyStation(GameContext& context, int passengers) {
    const GridMap& map = context.FirstMap();
    context.game[GameInt::SecondOfDay] = HoursToSeconds(StartHour);
    UnlockEverything(context);
    MeetEverybody(context, passengers);
    GrowTown(context);
    OpenAllLand(context);
    JoinFloors(context);
    for (int floor = 0; floor < map.GetFloorCount(); ++floor) Furnish(context, floor);
    RunTrains(context);
    CalmDown(context);
    PutStaffToWork(context);
    SpreadCrowd(context, passengers);
    context.shownFloors.ShowFloor(map.GroundFloorIndex());
}

void KeepBusy(GameContext& context, int passengers) {
    const GridMap& map = context.FirstMap();
    while (HasFewerThan(map, passengers)) {
        const vorel::Ref<StationZone> platform = PickRandom(context.random, map.zones.GetStationZones());
        LetIn(context, platform->PickBoardingCell(), platform->GetKey());
    }
}

}  // namespace game
