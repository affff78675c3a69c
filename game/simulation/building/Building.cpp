#include "game/simulation/building/Building.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Notices.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Numbers.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/cells/Facing.h"
#include "game/map/cells/RectEdits.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/zones/Layout.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/trains/FormationTable.h"

namespace game {
namespace {

using vorel::Text;

constexpr Text NoRoomText = u"No room here. Choose free floor that is lit up.";
constexpr Text NoRoomBeyondText = u"No room on {0}, where it leads.";
constexpr Text InTheWayText = u"In the way: {0}";
constexpr Text NothingAboveText = u"It leads up, so hide this floor and begin below.";
constexpr Text OutOfStockText = u"None left to build: {0}";
constexpr Text LineStartText = u"{0}: choose where it begins.";

constexpr int64_t CoinsPerToken = 10;

bool LeadsNowhere(GameContext& context, const MapCell& cell, const Placement& placement) {
    return JoinsFloors(context.tables.objects[placement.definitionId]) &&
           !cell.GetMap().IsFloorOpen(cell.GetFloor() + 1);
}

std::vector<const RatedMapObject*> ListObjectsInTheWay(const std::vector<NeededCell>& needed) {
    std::vector<const RatedMapObject*> objects;
    for (const NeededCell& cell : needed)
        if (cell.inTheWay && !Contains(objects, cell.inTheWay)) objects.push_back(cell.inTheWay);
    return objects;
}

Text ExplainRefusal(GameContext& context, const MapCell& cell, const Placement& placement,
                    const std::vector<NeededCell>& needed) {
    if (LeadsNowhere(context, cell, placement)) return Localize(NothingAboveText);
    if (const auto objects = ListObjectsInTheWay(needed); !objects.empty())
        return FormatLocalized(InTheWayText, ListNames(objects));
    const int floor = std::ranges::find(needed, false, &NeededCell::isFree)->at.floor;
    if (floor == cell.GetFloor()) return Localize(NoRoomText);
    return FormatLocalized(NoRoomBeyondText, FloorLabel(cell.GetMap(), floor));
}

bool CanPlaceHere(GameContext& context, const MapCell& cell, const Placement& placement) {
    const std::vector<NeededCell> needed = CheckPlacement(context, cell, placement);
    if (std::ranges::all_of(needed, &NeededCell::isFree)) return true;
    context.messages.PushMessage({.text = ExplainRefusal(context, cell, placement, needed), .held = true});
    return false;
}

Placed PayFor(GameContext& context, int64_t coins, Pay pay) {
    if (pay == Pay::Tokens)
        return context.wallet.TryPay(PriceInTokens(coins), Currency::Tokens) ? Placed::Yes
                                                                             : Placed::TooFewTokens;
    if (pay == Pay::Money) {
        if (!context.wallet.CanAffordMoney(coins)) return Placed::TooLittleMoney;
        context.wallet.SubtractMoney(coins);
    }
    return Placed::Yes;
}

/// Answers what it adds to the rush meter.
int32_t TakeFromStock(GameContext& context, ObjectDefinition& definition) {
    const int32_t meterAmount = context.meter.ComputeObjectAmount(definition);
    context.stages.PushRecentId(definition.id);
    definition.RemoveStock(1);
    definition.AddPlaced(1);
    return meterAmount;
}

void PutStairs(GridMap& map, CellPosition at, const ObjectDefinition& stairs, int facing,
               Construction construction) {
    const vorel::IntPair offset = GridMap::FloorLinkOffset(stairs, facing);
    map.PlaceDefinition(
        stairs.id + 1, at.Moved(offset.x, offset.y, 1), StairsRotation::OfUpperEnd(facing), construction);
    map.PlaceDefinition(stairs.id, at, StairsRotation::OfLowerEnd(facing), construction);
}

void PutLift(GridMap& map, CellPosition at, const Placement& placement, Construction construction) {
    for (const CellPosition storey : {at, at.Moved(0, 0, 1)})
        if (map.RequireCell(storey).GetKind() != ObjectKind::Lift)
            map.PlaceDefinition(placement.definitionId, storey, placement.rotation, construction);

    Elevator* lift = map.links.FindElevator(at.floor, at.x, at.y);
    if (!lift) lift = &map.links.AddElevator(at.floor, at.x, at.y);
    for (int floor = map.links.GetShaftBottomFloor(*lift); floor < map.links.GetShaftTopFloor(*lift); ++floor)
        map.links.LinkFloorObject(*map.RequireCell({floor, at.x, at.y}).GetOccupant());
}

void PutOnMap(GameContext& context, const MapCell& cell, const Placement& placement) {
    GridMap& map = context.FirstMap();
    const ObjectDefinition& definition = context.tables.objects[placement.definitionId];
    const CellPosition at = cell.GetPosition();
    const Construction construction = placement.moved ? Construction::Instant : Construction::Timed;

    if (definition.kind == ObjectKind::Stairs)
        PutStairs(map, at, definition, placement.rotation, construction);
    else if (definition.kind == ObjectKind::Lift)
        PutLift(map, at, placement, construction);
    else if (definition.kind == ObjectKind::Hall)
        map.PlaceDefinition(definition.id, at, map.FloorIndexPlusMargin(at.floor));
    else
        map.PlaceDefinition(definition.id, at, placement.rotation, construction);
    context.presenter.InvalidateMapCache();
}

bool TakeOffMap(GameContext& context, MapCell* cell, Removal removal) {
    if (!IsSelectableCell(context, cell) || cell->HasDefinitionFlag(ObjectFlag::Permanent)) return false;

    GridMap& map = context.FirstMap();
    MapCell& anchor = cell->GetAnchorCell();
    ObjectDefinition& definition = anchor.CellDefinition();
    if (definition.kind == ObjectKind::Stairs) {
        map.RemoveFloorLink(anchor, removal);
    } else if (definition.kind == ObjectKind::Lift) {
        if (!map.RemoveElevator(anchor)) return false;
    } else {
        map.RemoveObjectAt(&anchor, removal);
        if (removal == Removal::Demolish) ReturnToStock(definition, 1);
    }
    context.presenter.InvalidateMapCache();
    return true;
}

GoodsUsed ApplyTimedGoods(GameContext& context, RatedMapObject& facility, GoodsDefinition& goods,
                          int script) {
    if (!facility.ApplyGoods(goods)) return GoodsUsed::No;
    goods.RemoveCount(1);
    context.scripts.RunEventScript(script);
    return GoodsUsed::Yes;
}

GoodsUsed RaiseLevel(ObjectDefinition& definition, GoodsDefinition& goods) {
    if (definition.maxLevel < 2) return GoodsUsed::No;
    if (definition.level >= definition.maxLevel) return GoodsUsed::AtTopLevel;
    definition.LevelUp();
    goods.RemoveCount(1);
    return GoodsUsed::Yes;
}

/// A closed area, once its floor is open. Null: it isn't for sale.
const ZoneRecord* TakeArea(GameContext& context, int floor, int areaKey, Opens opens) {
    GridMap& map = context.FirstMap();
    const ZoneRecord* area = map.zones.FindZoneRecord(areaKey, floor);
    if (!area || !CanBeginArea(context, *area, opens)) return nullptr;
    if (opens == Opens::AreaAndFloor) ApplyMapOperationCounted(map, floor);
    return area;
}

void AnnounceArea(GameContext& context, const AreaWorkRecord& works, Opens opens) {
    const vorel::IntPair middle = context.FirstMap().GetMiddleOnScreen(works.floor, works.area.ToInclusive());
    context.shownFloors.RevealFloor(works.floor);
    ++context.game[GameInt::AreasBought];
    if (opens == Opens::Area) {
        context.scripts.RunEventScript(ScriptId::AreaBegun);
        return;
    }
    context.rewards.RemoveLastByKey(NoticeAction::OfferFloor);
    context.presenter.PanTo(middle, PanNotice::No, {});
    context.scripts.RunEventScript(ScriptId::FloorBegun);
}

}  // namespace

int64_t GetPlacementPrice(GameContext& context, int definitionId, int count) {
    return context.tables.objects[definitionId].GetPriceForCount(count);
}

int32_t PriceInTokens(int64_t coins) {
    return std::max(Saturate(coins / CoinsPerToken), 1);
}

void TellNoRoom(GameContext& context) {
    context.messages.PushMessage({.text = Localize(NoRoomText)});
}

Text DescribeShortage(const ObjectDefinition& definition) {
    return FormatLocalized(OutOfStockText, definition.name);
}

Text ListNames(std::span<const RatedMapObject* const> objects) {
    constexpr size_t MostNames = 2;  // that a message has room for
    Text names = u"";
    for (const RatedMapObject* object : objects.first(std::min(objects.size(), MostNames))) {
        const MapCell& cell = *object->GetAnchorCell();
        if (!names.IsNullOrEmpty()) names += u", ";
        names += Localize(object->GetDefinition().name) + u" (" + FloorLabel(cell.GetMap(), cell.GetFloor()) +
                 u")";
    }
    return names;
}

Placed PlaceObject(GameContext& context, MapCell* cell, const Placement& placement, Pay pay) {
    if (!context.tables.objects[placement.definitionId].IsOffered()) return Placed::NotOffered;
    if (!cell) return Placed::NoRoom;

    Placement chosen = placement;
    const bool closesOpening = chosen.definitionId == ObjectId::FloorOpening &&
                               cell->GetTileIdEx(Occupant::Excluded) == ObjectId::FloorOpening;
    if (closesOpening) chosen.definitionId = ObjectId::Hall;
    if (!CanPlaceHere(context, *cell, chosen)) return Placed::NoRoom;

    ObjectDefinition& definition = context.tables.objects[chosen.definitionId];
    if (!definition.IsInStock()) {
        context.messages.PushMessage({.text = DescribeShortage(definition)});
        return Placed::OutOfStock;
    }
    if (const Placed paid = PayFor(context, definition.GetNextPrice(), pay); paid != Placed::Yes) return paid;

    context.meter.AddToMeter(TakeFromStock(context, definition));
    PutOnMap(context, *cell, chosen);
    context.scripts.RunEventScript(ScriptId::FirstPlaced);
    return Placed::Yes;
}

Placed PlaceArea(GameContext& context, const MapCell& start, const MapCell& end, const Placement& placement,
                 Pay pay) {
    ObjectDefinition& definition = context.tables.objects[placement.definitionId];
    if (!definition.IsOffered() || definition.kind != ObjectKind::Walkway) return Placed::NotOffered;

    const auto cells = GetLineRangeCells(context, start, end, placement.definitionId);
    if (!cells || cells->empty()) return Placed::NoRoom;

    const int64_t price = definition.GetPriceForCount(static_cast<int>(cells->size()));
    if (const Placed paid = PayFor(context, price, pay); paid != Placed::Yes) return paid;

    int32_t meterAmount = 0;
    for (const MapCell* cell : *cells) {
        meterAmount += TakeFromStock(context, definition);
        PutOnMap(context, *cell, placement);
    }
    context.meter.AddToMeter(meterAmount);
    context.scripts.RunEventScript(ScriptId::FirstPlaced);
    AskForLineStart(context, definition);
    return Placed::Yes;
}

void AskForLineStart(GameContext& context, const ObjectDefinition& walkway) {
    context.messages.ReleaseHeld();
    context.messages.PushMessage({.text = FormatLocalized(LineStartText, walkway.name), .held = true});
}

bool CanBeMoved(const RatedMapObject& object) {
    const ObjectDefinition& definition = object.GetDefinition();
    const bool isUpperEnd =
        definition.kind == ObjectKind::Stairs && StairsRotation::IsUpperEnd(object.GetOrientation());
    return object.GetAnchorCell() && !object.IsTimerRunning() && !definition.HasFlag(ObjectFlag::Immovable) &&
           definition.kind != ObjectKind::Lift && !isUpperEnd;
}

bool MoveObject(GameContext& context, MapCell& cell, const Placement& placement) {
    if (!placement.moved || !CanBeMoved(*placement.moved) || !CanPlaceHere(context, cell, placement))
        return false;

    const vorel::Ref<const RatedMapObject> old = placement.moved->shared_from_this();
    if (!TakeOffMap(context, old->GetAnchorCell(), Removal::Move)) return false;

    const int32_t builtCount = old->GetDefinition().builtCount;
    PutOnMap(context, cell, placement);
    old->GetDefinition().builtCount = builtCount;  // it isn't another one
    old->CopyStateTo(*cell.GetOccupant());
    return true;
}

bool RemoveAt(GameContext& context, MapCell* cell) {
    return TakeOffMap(context, cell, Removal::Demolish);
}

RatedMapObject* FindGoodsTarget(const MapCell* cell) {
    RatedMapObject* facility =
        cell && cell->HasDefinitionFlag(ObjectFlag::Selectable) ? cell->GetOccupant() : nullptr;
    return facility && facility->IsRated() ? facility : nullptr;
}

GoodsUsed UseGoodsOn(GameContext& context, MapCell* cell, GoodsDefinition& goods) {
    RatedMapObject* facility = FindGoodsTarget(cell);
    if (!facility || goods.GetCount() < 1) return GoodsUsed::No;

    switch (goods.use) {
        case GoodsUse::Banner:
            return ApplyTimedGoods(context, *facility, goods, ScriptId::BannerApplied);
        case GoodsUse::EndlessStock:
            return ApplyTimedGoods(context, *facility, goods, ScriptId::EndlessStockApplied);
        case GoodsUse::AppealBoost:
            return ApplyTimedGoods(context, *facility, goods, ScriptId::AppealBoostApplied);
        case GoodsUse::RaiseObjectLevel:
            return RaiseLevel(facility->GetDefinition(), goods);
        default:
            return GoodsUsed::No;
    }
}

bool PutOnShelf(GameContext& context, RatedMapObject& facility, int shelf, GoodsDefinition& goods) {
    const bool isFree = shelf >= 0 && shelf < facility.ComputeShelves() &&
                        facility.GetGoodsSlots()[shelf] == RatedMapObject::NoGoods;
    if (!isFree || goods.use != GoodsUse::Shelf || goods.GetCount() < 1) return false;
    facility.SetGoodsSlot(shelf, goods.id);
    goods.RemoveCount(1);
    context.scripts.RunEventScript(ScriptId::GoodsInstalled);
    return true;
}

void TakeOffShelf(GameContext& context, RatedMapObject& facility, int shelf) {
    GoodsDefinition* goods = context.tables.goods.Find(facility.GetGoodsSlots()[shelf]);
    if (!goods) return;
    facility.ClearGoodsSlot(shelf);
    goods->AddCount(1);
}

void CollectFoundGoods(GameContext& context, RatedMapObject& facility) {
    if (facility.GetFoundGoodsId() == RatedMapObject::NoGoods) return;
    context.notices.AddGoodsBubble(facility);
    context.tables.goods[facility.GetFoundGoodsId()].AddCount(1);
    facility.ClearFoundGoods();
    context.scripts.RunEventScript(ScriptId::GoodsCollected);
}

bool AttachOption(GameContext& context, RatedMapObject& facility, const ObjectOptionDefinition& tenant) {
    if (!facility.GetAnchorCell() || !Contains(facility.GetAttachmentCandidates(), tenant.id)) return false;
    facility.MoveTenantIn(tenant);
    context.presenter.InvalidateMapCache();
    return true;
}

bool CanOpenFloor(GameContext& context, int floor) {
    return context.rewards.Has(NoticeAction::OfferFloor) &&
           Contains(ListFloorsWithinReach(context.FirstMap()), floor);
}

bool CanBeginArea(GameContext& context, const ZoneRecord& area, Opens opens) {
    return opens == Opens::Area ? context.FirstMap().IsAreaLaidOrForSale(area.key, area.floor)
                                : IsFirstArea(&area) && CanOpenFloor(context, area.floor);
}

bool HasTenant(const RatedMapObject& facility) {
    return facility.HasRent() && !facility.IsToLet() && !facility.IsTimerRunning();
}

bool CanChangeTenant(GameContext& context, const RatedMapObject& facility) {
    return HasTenant(facility) && ListEntriesForObject(context, facility).size() > 1;
}

void DismissTenant(GameContext& context, RatedMapObject& facility) {
    if (!CanChangeTenant(context, facility)) return;
    facility.DetachObject();
    context.presenter.InvalidateMapCache();
}

int64_t PriceOfArea(GameContext& context, Opens opens) {
    const GridMap& map = context.FirstMap();
    return int64_t{ComputeAreaPrice(map)} + (opens == Opens::AreaAndFloor ? ComputeFloorPrice(map) : 0);
}

void FinishZoneOpening(GameContext& context, MapZone& zone, const MapCell& cell) {
    Zones& zones = context.FirstMap().zones;
    const std::optional<int> side = zone.FindSubRange(cell.GetX(), cell.GetY());
    if (!side || !zones.CanGrow(zone, *side)) return;
    zones.OpenZoneSubRange(zone, *side);
    ++context.game[GameInt::ExtensionsBought];
}

void FinishAreaPlacement(GameContext& context, int floor, int areaKey, int side, Opens opens) {
    GridMap& map = context.FirstMap();
    if (CountFreeZoneSlots(map) < 1) return;
    const ZoneRecord* area = TakeArea(context, floor, areaKey, opens);
    if (!area) return;

    ClearMarksInRect(map, floor, area->GetBounds(), CellMark::Closed);
    GridRect platform = area->anchored;  // less the row of its track
    --platform.height;
    if (side == vorel::GridDirection::Down) --platform.y;
    AnnounceArea(context, map.zones.OpenZoneArea(areaKey, floor, platform, side), opens);
}

void BeginHall(GameContext& context, int floor, int areaKey, Opens opens) {
    if (!TakeArea(context, floor, areaKey, opens)) return;
    if (const AreaWorkRecord* works = context.FirstMap().zones.OpenTrackArea(areaKey, floor))
        AnnounceArea(context, *works, opens);
}

bool IsLineFree(GameContext& context, const MapSpotDefinition& line) {
    return line.IsUnlocked() && !context.formations.FindZoneKeyBySpot(line.id);
}

bool SetZoneKind(GameContext& context, StationZone& platform, MapSpotDefinition& line) {
    if (!IsLineFree(context, line)) return false;
    line.isNew = false;
    line.ResetDaysOnPlatform();
    platform.SetKind(line.id);
    if (!context.formations.FindByKey(platform.GetKey()) &&
        !context.formations.CreateStarterTrain(platform)) {
        context.scripts.RunEventScript(ScriptId::NoFormationSlot);
        return false;
    }
    context.notices.CollectZoneMarkers();
    context.presenter.InvalidateMapCache();
    return true;
}

}  // namespace game
