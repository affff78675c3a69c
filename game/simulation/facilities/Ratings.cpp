/*
 * Works out an object's ratings from its definition, bonuses, attachment and condition. They
 * aren't stored: each call computes them afresh. RefreshRatings rebuilds the condition and the
 * goods bonuses they rest on, charges for faults, and can record how far each rating moved.
 * Setting a goods slot refreshes at once, while QueueRefresh puts the object on the map's list.
 * The stock on hand is kept apart, with ComputeStock as the ceiling for adding and refilling.
 */
#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/simulation/building/PlacementChecks.h"
#include "game/simulation/facilities/FaultPenalty.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/foundation/maths/GridDirection.h"

namespace game {
namespace {

using vorel::GridDirection;

constexpr int TownInterestPerStrength = 20;

}  // namespace

int32_t RatedMapObject::GetAttachmentValue(Rating rating) const {
    return attachment ? attachment->ratingBonuses[rating] : 0;
}

int32_t RatedMapObject::SumBonuses(Rating rating) const {
    return baseValues[rating] + bonusValues[rating] + GetAttachmentValue(rating) +
           definition->GetRatingBonus(rating);
}

/// For the ratings whose bonuses are percent, added to the condition.
int32_t RatedMapObject::ScaleByBonuses(Rating rating) const {
    const int32_t own = definition->GetBaseRating(rating);
    // A base of 0 stays 0 whatever the bonuses; any other result is at least 1. Base 50, condition
    // 100 and bonuses 20 give 50 * 120 / 100 = 60.
    return own == 0 ? 0 : std::max(own * std::max(condition + SumBonuses(rating), 0) / 100, 1);
}

// Rounds down twice: condition 50 and bonuses 10 give 55 percent, and 55 percent of 35 (base plus
// factor) gives 19. Tenant::Without leaves out the attachment's share of the bonuses.
int32_t RatedMapObject::ComputeAppeal(Tenant tenant) const {
    const int32_t leftOut = tenant == Tenant::Without ? GetAttachmentValue(Rating::Appeal) : 0;
    const int32_t percent = std::max(condition * (100 + SumBonuses(Rating::Appeal) - leftOut) / 100, 0);
    return std::max(percent * (definition->GetBaseRating(Rating::Appeal) + GetDefinitionFactor()) / 100, 1);
}

int32_t RatedMapObject::ComputeStock() const {
    const int32_t own = definition->GetBaseRating(Rating::Stock);
    // Here the bonuses are units, not percent: base 10 and bonuses 4 at condition 50 give 7.
    return own == 0 ? 0 : std::max(condition * (own + SumBonuses(Rating::Stock)) / 100, 1);
}

int32_t RatedMapObject::ComputePrice() const {
    if (definition->kind == ObjectKind::Gate || definition->kind == ObjectKind::TicketMachine) return 0;
    return ScaleByBonuses(Rating::Price);
}

// Neither baseValues nor the attachment counts here. locationValue is already a hundredfold: with
// no bonus, condition 80, base 0 and a location fare of 3, the result is 80 * 300 / 100 = 240.
int32_t RatedMapObject::ComputeFareBonus() const {
    const int32_t percent = std::max((bonusValues[Rating::FareBonus] + 100) * condition / 100, 0);
    return std::max(percent * (definition->GetBaseRating(Rating::FareBonus) + locationValue) / 100, 0);
}

// Independent of condition and bonusValues, so goods can't change how many shelves count while
// their bonuses are being added up. The clamp also keeps the callers' first() within the slots.
int32_t RatedMapObject::ComputeShelves() const {
    if (!definition->HasFlag(ObjectFlag::HasRatings)) return 0;
    return std::clamp(
        definition->GetBaseRating(Rating::Shelves) + baseValues[Rating::Shelves], 0, GoodsSlotCount);
}

int32_t RatedMapObject::ComputeRent() const {
    return ScaleByBonuses(Rating::Rent);
}

int32_t RatedMapObject::GetRating(Rating rating) const {
    switch (rating) {
        case Rating::Appeal:
            return ComputeAppeal();
        case Rating::Stock:
            return ComputeStock();
        case Rating::Price:
            return ComputePrice();
        case Rating::Shelves:
            return ComputeShelves();
        case Rating::Rent:
            return ComputeRent();
        // Rating::FareBonus ends up here too, so its changes appear neither in ratingChanges nor
        // in ComputeGainsFrom.
        default:
            return 0;
    }
}

int32_t RatedMapObject::GetDefinitionFactor() const {
    return definition->GetSeasonAppeal();
}

int32_t RatedMapObject::ComputeDwellValue() const {
    return definition->interestStrength + matchingGoodsCount + GetMapAttributeValue();
}

int32_t RatedMapObject::GetMapAttributeValue() const {
    return GetAttributeTotal(map, ToIndex(definition->interest)) / TownInterestPerStrength;
}

// The flag keeps an object from being listed twice before its next refresh; the weak pointer
// doesn't keep it alive while it waits.
void RatedMapObject::QueueRefresh() {
    if (refreshQueued) return;
    refreshQueued = true;
    map.GetRefreshList().push_back(weak_from_this());
}

void RatedMapObject::RefreshRatings(Snapshot snapshot, Changes changes) {
    // Cleared ahead of the early return, or an unrated object could not be queued again.
    refreshQueued = false;
    if (!IsRated() || footprint.empty()) return;

    // Has to come before condition and bonusValues change. Without Record, the differences below
    // are measured from an earlier snapshot.
    if (snapshot == Snapshot::Record)
        for (const Rating rating : AllRatings) ratingSnapshot[rating] = GetRating(rating);

    // Starts over because SetFault only subtracts; otherwise the penalties would pile up from
    // refresh to refresh.
    condition = 100;
    CheckFrontRow();
    ApplyNeighbourEffects();
    ApplyGoodsBonuses();
    CheckCellKind();

    if (changes == Changes::Show)
        for (const Rating rating : AllRatings)
            if (const int32_t delta = GetRating(rating) - ratingSnapshot[rating])
                ratingChanges.push_back({rating, delta});

    if (!IsToLet() && ComputeFareBonus() > 0) map.AddPendingMarker();
}

bool RatedMapObject::IsRated() const {
    return definition->HasFlag(ObjectFlag::HasRatings) && definition->HasFlag(ObjectFlag::InBuildMenu);
}

// Clearing a fault doesn't give its penalty back; the reset in RefreshRatings does. Setting the
// same one twice charges twice.
void RatedMapObject::SetFault(ObjectFault fault, bool present) {
    faults = present ? faults | ToIndex(fault) : faults & ~ToIndex(fault);
    if (!present) return;
    const int penalty = fault == ObjectFault::FrontBlocked ? BlockedFrontPenalty : WrongFloorPenalty;
    condition = std::max(condition - penalty, 0);
}

void RatedMapObject::CheckFrontRow() {
    const bool isBlocked = IsFrontRowWithoutAccess();
    SetFault(ObjectFault::FrontBlocked, isBlocked);
    if (isBlocked && map.IsBuilt()) ++context.game[GameInt::BlockedFronts];  // not again at every load
}

bool RatedMapObject::IsFrontRowWithoutAccess() const {
    if (definition->kind != ObjectKind::Facility) return false;
    return IsFrontBlocked(
        map, GetAnchorCell()->GetFloor(), GetAnchoredRect().FromInclusive(), orientation, GivesAccess);
}

void RatedMapObject::CheckCellKind() {
    const bool isMisplaced = !IsCellAllowedForAgent(GetAnchorCell(), *definition);
    SetFault(ObjectFault::WrongFloor, isMisplaced);
    if (isMisplaced)
        PanToTell(definition->floorNeed == FloorNeed::Hall ? ScriptId::BelongsInHall
                                                           : ScriptId::BelongsOnPlatform);
}

void RatedMapObject::ApplyGoodsBonuses() {
    // Rebuilt from zero, so goods taken off the shelves leave no bonus behind. Goods in slots past
    // ComputeShelves don't count.
    bonusValues = {};
    matchingGoodsCount = 0;
    for (const int32_t goodsId : GetGoodsSlots().first(static_cast<size_t>(ComputeShelves()))) {
        if (goodsId == NoGoods) continue;
        const GoodsDefinition& goods = context.tables.goods[goodsId];
        AddGoodsBonuses(goods);
        if (goods.interest == definition->interest) ++matchingGoodsCount;
    }
}

void RatedMapObject::AddGoodsBonuses(const GoodsDefinition& goods) {
    bonusValues[Rating::Appeal] += goods.appealBonus;
    bonusValues[Rating::Stock] += goods.stockBonus;
    bonusValues[Rating::Rent] += goods.rentBonus;
    if (definition->incomeKind == IncomeKind::Money) bonusValues[Rating::Price] += goods.priceBonus;
}

// Tries the goods out on the live bonusValues: ratings before go in as negatives, ratings after
// are added, then the old bonuses are put back. Stock going from 14 to 17 gives -14 + 17 = 3.
ByRating<> RatedMapObject::ComputeGainsFrom(const GoodsDefinition& goods) {
    ByRating<> gains;
    for (const Rating rating : AllRatings) gains[rating] = -GetRating(rating);
    const ByRating<> present = bonusValues;
    AddGoodsBonuses(goods);
    for (const Rating rating : AllRatings) gains[rating] += GetRating(rating);
    bonusValues = present;
    return gains;
}

bool RatedMapObject::UpdateLocationValue() {
    const bool counts = definition->HasFlag(ObjectFlag::RaisesAllFares) ||
                        GetAnchorCell()->GetKindEx(Occupant::Excluded) == ObjectKind::Platform;
    const int32_t before = locationValue;
    locationValue = counts ? 100 * definition->GetLocationFare() : 0;
    return locationValue > before;
}

void RatedMapObject::SetGoodsSlot(int slot, int goodsId) {
    if (slot < 0 || slot >= GoodsSlotCount) return;
    goodsSlots[slot] = goodsId;
    RefreshRatings(Snapshot::Record, Changes::Show);
}

int RatedMapObject::CountFreeGoodsSlots() const {
    return static_cast<int>(
        std::ranges::count(GetGoodsSlots().first(static_cast<size_t>(ComputeShelves())), NoGoods));
}

int32_t RatedMapObject::AddStock(int32_t amount) {
    // The ceiling is never negative, as clamp requires. Stock above a ceiling that has sunk is
    // cut: 12 plus 0 under a limit of 10 becomes 10.
    return stock = std::clamp(stock + amount, 0, ComputeStock());
}

int32_t RatedMapObject::Restock() {
    return stock = ComputeStock();
}

void RatedMapObject::ConsumeStock(int32_t amount) {
    // Returning at 0 makes ShowOutOfStock run when the last of the stock goes, not on further
    // tries.
    if (stock <= 0 || (appliedGoods && appliedGoods->use == GoodsUse::EndlessStock)) return;
    stock = std::max(stock - amount, 0);
    if (stock == 0) ShowOutOfStock();
}

}  // namespace game
