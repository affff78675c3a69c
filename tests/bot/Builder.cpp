#include "tests/bot/Builder.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/CollectionUtil.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "tests/bot/Land.h"
#include "tests/bot/Purse.h"
#include "tests/bot/Selections.h"
#include "tests/bot/Siting.h"

namespace game {

namespace {

constexpr int LastHourOfNight = 5;
constexpr int FacilitiesPerOrnament = 6;
constexpr int ExtensionsPerArea = 3;  // that give as much room
constexpr int BetterPercent = 180;    // of the worth of what it replaces

/// Pennies of takings in a day, when it sells out.
int GetTakings(const ObjectDefinition& type) {
    return type.incomeKind == IncomeKind::Money
               ? type.GetBaseRating(Rating::Stock) * type.GetBaseRating(Rating::Price)
               : 0;
}

int GetWorth(const ObjectDefinition& type) {
    return type.GetBaseRating(Rating::Appeal) + 3 * type.aura[Rating::Appeal];
}

/// Of the two that a way towards the ground joins.
int GetLowerFloor(const GridMap& map, const MapZone& zone) {
    return zone.GetFloor() - (map.IsBasementIndex(zone.GetFloor()) ? 0 : 1);
}

bool HasLinkTowardsGround(const GridMap& map, const MapZone& zone) {
    const auto leadsUp = [&](const MapCell& cell) {
        if (cell.GetKind() == ObjectKind::Stairs) return cell.GetRotation() % 2 == 0;
        return cell.GetKind() == ObjectKind::Lift &&
               map.RequireCell(cell.GetPosition().Moved(0, 0, 1)).GetKind() == ObjectKind::Lift;
    };
    return map.FindCellInRect(GetLowerFloor(map, zone), leadsUp, zone.GetBounds()) != nullptr;
}

bool IsDeserted(GameContext& context) {
    return !context.calendar.IsDaytime() &&
           (context.simulation.CountCrowd() == 0 || context.calendar.CurrentHour() == LastHourOfNight);
}

int64_t GetPrice(GameContext& context, const ZoneRecord& area) {
    return PriceOfArea(context,
                       context.FirstMap().IsFloorOpen(area.floor) ? Opens::Area : Opens::AreaAndFloor);
}

std::optional<ZoneRecord> FindCheapestArea(GameContext& context) {
    const std::vector<ZoneRecord> areas = ListAreasForSale(context.FirstMap());
    if (areas.empty()) return std::nullopt;
    return std::ranges::min(areas, {}, [&](const ZoneRecord& area) { return GetPrice(context, area); });
}

/// The last land waits for the lines that the town still promises: each brings more than a hall would.
bool IsLandKeptForLines(GameContext& context) {
    const int town = context.stages.GetCurrentStageId();
    const auto isToCome = [town](const MapSpotDefinition& line) {
        return !line.IsUnlocked() && line.reputationNeeded.at(town) != 0;
    };
    return std::ssize(context.FirstMap().zones.GetZoneRecords()) <=
           std::ranges::count_if(context.tables.lines, isToCome);
}

/// Only the rich don't wait to see how far the last ones go.
bool MayBeginWorks(GameContext& context) {
    const GridMap& map = context.FirstMap();
    const auto works = std::ssize(map.zones.GetZoneLinks());
    return works == 0 || context.wallet.CanAffordMoney(works * ComputeAreaPrice(map));
}

}  // namespace

void Builder::Think() {
    purse.SaveFor(0);
    ForgetOldRefusals();
    if (JoinZones() || (taste == Taste::Comfort && LayWalkway())) return;
    if (LetUnits() || MakeRoomForLine() || BuildFacility() || MakeRoomForFacilities()) return;
    MakeWayForBetter();
}

void Builder::ForgetOldRefusals() {
    const uint32_t revision = context.FirstMap().GetRevision();
    if (std::exchange(searchedRevision, revision) == revision) return;
    std::erase_if(withoutRoom, [this](const ObjectDefinition* type) {
        return type->GetStock() == 0 || FindSite(context, *type).has_value();
    });
}

bool Builder::SaveUpFor(int64_t coins) {
    if (purse.Pay(coins)) return true;
    if (purse.IsWorthSavingFor(coins)) purse.SaveFor(coins);
    return false;
}

bool Builder::JoinZones() {
    const GridMap& map = context.FirstMap();
    return std::ranges::any_of(ListZones(map), [&](const MapZone* zone) {
        return zone->GetFloor() != map.GroundFloorIndex() && !HasLinkTowardsGround(map, *zone) && Join(*zone);
    });
}

bool Builder::Join(const MapZone& zone) {
    const ObjectDefinition* link = ListBuildable(context, ObjectKind::Stairs).front();
    const ObjectKind better = taste == Taste::Comfort ? ObjectKind::Lift : ObjectKind::Stairs;
    for (const ObjectDefinition* type : ListBuildable(context, better))
        if (type->IsUnlocked() && purse.IsTrifle(type->GetNextPrice())) link = type;
    return BuildLink(*link, zone);
}

bool Builder::BuildLink(const ObjectDefinition& link, const MapZone& zone) {
    const std::optional<LinkSite> found = FindLinkSite(context, link, zone);
    if (!found) return false;
    if (!purse.CanSpare(link.GetNextPrice())) return true;
    for (const RatedMapObject* facility : found->inTheWay) RemoveAt(context, facility->GetAnchorCell());
    return PlaceObject(context, found->site.anchor, {link.id, found->site.rotation}, Pay::Money) ==
           Placed::Yes;
}

/// Where nothing more has room.
bool Builder::LayWalkway() {
    const GridMap& map = context.FirstMap();
    const auto walkways = Filter(ListBuildable(context, ObjectKind::Walkway), &ObjectDefinition::IsUnlocked);
    if (walkways.empty() || withoutRoom.empty()) return false;
    const ObjectDefinition& walkway = *walkways.back();
    const auto isWalkway = [](const MapCell& cell) { return cell.GetKind() == ObjectKind::Walkway; };
    for (const MapZone* zone : ListZones(map)) {
        if (!purse.IsTrifle(walkway.GetPriceForCount(zone->GetWidth()))) return false;
        if (map.FindCellInRect(zone->GetFloor(), isWalkway, zone->GetBounds())) continue;
        const GridRect aisle = FindAisle(context, walkway, *zone);
        if (aisle.IsEmpty()) continue;
        const MapCell& start = map.RequireCell({zone->GetFloor(), aisle.x, aisle.y});
        const MapCell& end = map.RequireCell({zone->GetFloor(), aisle.x + aisle.width - 1, aisle.y});
        return PlaceArea(context, start, end, {walkway.id}, Pay::Money) == Placed::Yes;
    }
    return false;
}

/// To the applicant with the most stars.
bool Builder::LetUnits() {
    for (const vorel::Ref<RatedMapObject>& unit : context.FirstMap().GetPlacedObjects()) {
        if (!unit->IsToLet() || unit->CountCandidates() == 0) continue;
        const int32_t tenant = std::ranges::max(unit->GetAttachmentCandidates(), {}, [this](int32_t id) {
            return context.tables.tenants[id].stars;
        });
        return AttachOption(context, *unit, context.tables.tenants[tenant]);
    }
    return false;
}

/// What is in stock, by its worth for the price; a type that stands already counts for less.
std::vector<ObjectDefinition*> Builder::ListWanted() const {
    auto types = Filter(ListBuildable(context, ObjectKind::Facility), &ObjectDefinition::IsUnlocked);
    if (taste == Taste::BestBuy)
        types = {std::ranges::max(types, {}, [](const ObjectDefinition* type) { return GetTakings(*type); })};

    const std::vector<RatedMapObject*>& standing = context.FirstMap().GetFacilities();
    const int ornaments =
        CountWhere(standing, [](const RatedMapObject* one) { return one->GetDefinition().HasAura(); });
    const bool wantsOrnament = (ornaments + 1) * FacilitiesPerOrnament <= std::ssize(standing);
    std::erase_if(types, [&](const ObjectDefinition* type) {
        return type->GetStock() == 0 || (type->HasAura() && !wantsOrnament);
    });
    SortByKey(SortOrder::Descending, types, [](const ObjectDefinition* type) {
        return GetWorth(*type) * (GetTakings(*type) > 0 ? 3 : 2) * 100 / (1 + type->GetPlacedCount());
    });
    return types;
}

bool Builder::BuildFacility() {
    for (const ObjectDefinition* type : ListWanted()) {
        if (!purse.CanSpare(type->GetNextPrice()) || Contains(withoutRoom, type)) continue;
        if (const std::optional<Site> site = FindSite(context, *type))
            return PlaceObject(context, site->anchor, {type->id, site->rotation}, Pay::Money) == Placed::Yes;
        withoutRoom.push_back(type);
    }
    return false;
}

/// Puts what has no room in the place of a much poorer facility of its size.
bool Builder::MakeWayForBetter() {
    for (const ObjectDefinition* type : ListWanted()) {
        if (!Contains(withoutRoom, type) || type->HasAura() || !purse.IsTrifle(type->GetNextPrice()))
            continue;
        const RatedMapObject* poorer =
            FindFirst(context.FirstMap().GetFacilities(), [&](const RatedMapObject* one) {
                const ObjectDefinition& old = one->GetDefinition();
                return old.width == type->width && !old.HasAura() && old.GetPlacedCount() > 1 &&
                       GetWorth(old) * BetterPercent / 100 <= GetWorth(*type) &&
                       IsCellAllowedForAgent(one->GetAnchorCell(), *type);
            });
        if (!poorer) continue;
        const Site site{poorer->GetAnchorCell(), poorer->GetOrientation()};
        RemoveAt(context, site.anchor);
        return PlaceObject(context, site.anchor, {type->id, site.rotation}, Pay::Money) == Placed::Yes;
    }
    return false;
}

/// It becomes a platform when a line waits for one, as long as the halls keep up.
bool Builder::BuyArea(const ZoneRecord& area) {
    const GridMap& map = context.FirstMap();
    if (!SaveUpFor(GetPrice(context, area))) return false;
    const bool hallsKeepUp = map.zones.GetTrackZones().size() + 1 >= map.zones.GetStationZones().size();
    BeginArea(
        context, area, CountFreeZoneSlots(map) > 0 && hallsKeepUp ? LayoutKind::Platform : LayoutKind::Hall);
    return true;
}

bool Builder::MakeRoomForLine() {
    const std::optional<ZoneRecord> area = FindCheapestArea(context);
    return area && CountFreeZoneSlots(context.FirstMap()) > 0 && MayBeginWorks(context) && BuyArea(*area);
}

bool Builder::MakeRoomForFacilities() {
    if (withoutRoom.empty() || !MayBeginWorks(context)) return false;
    const std::optional<ZoneRecord> area =
        IsLandKeptForLines(context) ? std::nullopt : FindCheapestArea(context);
    std::vector<Extension> extensions = ListExtensionsForSale(context.FirstMap());
    const int64_t extensionPrice = ComputeExtensionPrice(context.FirstMap());
    if (area && (extensions.empty() || GetPrice(context, *area) <= ExtensionsPerArea * extensionPrice))
        return BuyArea(*area);
    if (extensions.empty()) return false;

    // The works shut the steps, and would trap whoever is inside
    if (purse.IsWorthSavingFor(extensionPrice)) purse.SaveFor(extensionPrice);
    if (!IsDeserted(context) || !purse.Pay(extensionPrice)) return false;
    std::ranges::stable_partition(extensions, [](const Extension& extension) {
        return extension.zone->GetLayoutKind() == LayoutKind::Hall;
    });
    BeginExtension(context, extensions.front());
    return true;
}

}  // namespace game
