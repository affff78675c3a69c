/*
 * Puts an object on the map, finishes it, hands on its state and takes it away. BeginBuilding
 * gives it a definition and cells, and Place finishes it, at once or after the countdown; loading
 * claims the cells through RestoreOnCells instead. These steps share the footprint, which runs row
 * by row, so its front is the near corner and its back the anchor. An object must already be held
 * by a shared reference when it takes its cells, since it hands them shared_from_this.
 */
#include "game/simulation/facilities/RatedMapObject.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/Settings.h"
#include "game/context/accounts/Income.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/tables/TokenReader.h"
#include "game/map/GridMap.h"
#include "game/map/cells/Facing.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/effects/FloatingSpritePool.h"
#include "game/simulation/passengers/Agent.h"

namespace game {
namespace {

constexpr int LastBuildFrame = 29;

}  // namespace

// The shelves need filling here, because 0 is the id of real goods and can't mean empty.
RatedMapObject::RatedMapObject(GridMap& map) : context(map.context), map(map) {
    goodsSlots.fill(NoGoods);
}

// An escalator whose foot side lies along x swaps its sides: 1 wide and 3 deep becomes 3 by 1.
vorel::IntPair RatedMapObject::FootprintSize(const ObjectDefinition& definition, int orientation) {
    const bool isTurned =
        definition.HasFlag(ObjectFlag::Escalator) && IsAlongX(StairsRotation::GetFootSide(orientation));
    return isTurned ? vorel::IntPair{definition.depth, definition.width}
                    : vorel::IntPair{definition.width, definition.depth};
}

void RatedMapObject::SetDefinition(int definitionId, int newOrientation) {
    ObjectDefinition& newDefinition = context.tables.objects[definitionId];
    // The same definition and orientation again must not reset stock and mode. Any other change
    // does, even a mere turn; SetOrientation turns the object without that.
    if (definition == &newDefinition && orientation == newOrientation) return;

    definition = &newDefinition;
    orientation = newOrientation;
    stock = definition->GetBaseRating(Rating::Stock);
    mode = definition->incomeKind;
    appliedEffects.clear();
    neighbourSources.clear();
    for (const Rating rating : AllRatings) ratingSnapshot[rating] = definition->GetBaseRating(rating);
    // The attendant isn't stored in saves, so a loaded shop draws one anew.
    if (definitionId == ObjectId::StaffedShop) ChooseAttendant();
}

void RatedMapObject::ChooseAttendant() {
    std::vector<int32_t> attendants;
    for (const CharacterDefinition& character : context.tables.characters)
        if (character.HasFlag(CharacterFlag::Attendant)) attendants.push_back(character.id);
    if (!attendants.empty()) characterId = PickRandom(context.random, attendants);
}

void RatedMapObject::BeginBuilding(int definitionId, int newOrientation, MapCell& anchor) {
    SetDefinition(definitionId, newOrientation);
    buildTicks = definition->buildSteps;
    // With rent, the countdown isn't started here. DetachObject sets the search for tenants going,
    // and MoveTenantIn starts the building time later.
    if (HasRent())
        DetachObject();  // it is built when a tenant moves in
    else
        buildCountdown = buildTicks;

    const vorel::IntPair size = FootprintSize(*definition, orientation);
    // The anchor is the far corner, so the near one lies size - 1 cells back: 3 by 2 cells at
    // anchor x 10, y 7 begin at x 8, y 6.
    FindFootprint(anchor.GetPosition().Moved(1 - size.x, 1 - size.y), size);
    for (MapCell* cell : footprint) cell->SetOccupant(shared_from_this());
}

void RatedMapObject::FindFootprint(CellPosition nearCorner, vorel::IntPair size) {
    // Collected apart, so that the old footprint stays whole if a cell can't be had and
    // RequireCell throws.
    std::vector<MapCell*> cells;
    for (int row = 0; row < size.y; ++row)
        for (int column = 0; column < size.x; ++column)
            cells.push_back(&map.RequireCell(nearCorner.Moved(column, row)));
    footprint = std::move(cells);
    footprintWidth = size.x;
}

void RatedMapObject::RestoreOnCells() {
    // All cells are checked before the first is taken, so a clash leaves none of them half
    // claimed.
    if (std::ranges::any_of(footprint, &MapCell::GetOccupant))
        throw vorel::FormatError("map: two objects stand on one cell");
    for (MapCell* cell : footprint) cell->RestoreOccupant(shared_from_this());
    ResetUserSlots();
}

void RatedMapObject::LoadFromStageText(TokenReader& tokens) {
    const int32_t definitionId = tokens.NextInt();
    SetDefinition(definitionId, tokens.NextInt());
    // The tokens must come as floor, x, y; braces keep the reads in that order.
    const CellPosition nearCorner{tokens.NextInt(), tokens.NextInt(), tokens.NextInt()};
    FindFootprint(nearCorner, {definition->width, definition->depth});
    RestoreOnCells();
}

void RatedMapObject::Place(Refresh refresh) {
    buildCountdown = 0;
    ResetUserSlots();
    for (MapCell* cell : footprint) cell->RefreshCachedPredicate();
    // While the map itself is still being put together, the object gets no list entry, ratings or
    // serial number from here.
    if (!map.IsBuilt()) return;

    map.ListObject(*this);
    if (refresh == Refresh::Deferred)
        QueueRefresh();
    else
        RefreshRatings(Snapshot::Keep, Changes::Show);

    const bool raisesFares = UpdateLocationValue();
    // A facility to let gets no number yet. Place runs again when the tenant's building time is
    // over, and then numbers it.
    if (!IsToLet()) {
        if (raisesFares) {
            map.AddPendingMarker();
            ShowFareBonus();
        }
        // Counted up before it is assigned, so the first of a definition gets one more than the
        // stored count.
        serialNumber = ++definition->builtCount;
    }
    context.presenter.InvalidateMapCache();
}

void RatedMapObject::ShowFareBonus() {
    FloatingSpritePool& sprites = context.floatingSprites;
    const auto showMark = [&](int32_t mark, int offsetY) {
        return sprites.SpawnSprite(
            {.sheet = Sheet::Marks, .clip = mark, .target = weak_from_this(), .offsetY = offsetY});
    };
    showMark(Mark::ValueUp, 5);
    // An object that raises all fares needs no platform number. Otherwise the number is shown for
    // the platform around the anchor, and left out if there is none.
    if (definition->HasFlag(ObjectFlag::RaisesAllFares)) {
        showMark(Mark::ForAllPlatforms, -14);
        return;
    }

    const CellPosition at = GetAnchorCell()->GetPosition();
    const StationZone* platform = map.zones.FindZoneContaining(at.floor, at.x, at.y);
    if (!platform) return;
    sprites.SpawnNumber({.sheet = Sheet::Interface,
                         .clip = DigitFont::Normal,
                         .target = weak_from_this(),
                         .offsetX = LanguageMatchesList() ? 11 : 32,
                         .offsetY = -12,
                         .parent = showMark(Mark::ForPlatform, -14)},
                        FormatNumber(platform->GetKey() + 1),
                        NumberAlignment::Center);
}

void RatedMapObject::Remove(Goods goods) {
    // Cells and lists own the object, so clearing them could destroy it in the middle of this
    // method.
    const vorel::Ref<RatedMapObject> keptAlive = shared_from_this();
    map.UnlistObject(*this);
    // Must come before the footprint is cleared, because the users are found through its cells.
    ReleaseUsers();
    for (MapCell* cell : footprint) cell->ClearOccupant();
    footprint.clear();
    // With Keep, the shelves stay filled for CopyStateTo to hand on; returning the goods as well
    // would count them twice.
    if (goods == Goods::Return) {
        ReturnGoods();
        context.income.CollectLast(*this);
    }
    // CopyStateTo doesn't hand on a find, so it is counted in for Keep as well as Return.
    if (foundGoodsId != NoGoods) context.tables.goods[foundGoodsId].AddCount(1);  // a find isn't lost
    linkedObject = nullptr;
    map.AddPendingMarker();
}

// A cell can be reserved by passengers who don't hold a slot here, and those are left alone. The
// loop runs over a copy, so releasing a reservation may change the cell's own list.
void RatedMapObject::ReleaseUsers() {
    for (const MapCell* cell : footprint)
        for (Agent* agent : ToList(cell->GetReservers()))
            if (Contains(userSlots, agent->GetId())) agent->ReleaseReservation();
    ResetUserSlots();
}

void RatedMapObject::ReturnGoods() {
    for (int32_t& goodsId : goodsSlots) {
        if (goodsId != NoGoods) context.tables.goods[goodsId].AddCount(1);
        // Emptied after counting, so a second call returns nothing more.
        goodsId = NoGoods;
    }
}

// The other object must have its definition before this call: SetDefinition would reset the stock
// again, and BeginBuilding can drop the tenant. Users, cells and a running building time are not
// handed on.
void RatedMapObject::CopyStateTo(RatedMapObject& other) const {
    other.goodsSlots = goodsSlots;
    other.bonusValues = bonusValues;  // else they would show as a rise
    other.stock = stock;
    other.serialNumber = serialNumber;
    other.useCount = useCount;
    other.animationFrame = animationFrame;
    other.progress = progress;
    other.pendingIncome = pendingIncome;
    other.ticksSincePayout = ticksSincePayout;
    other.grade = grade;
    other.attachment = attachment;
    other.attachmentCandidates = attachmentCandidates;
    other.candidateCountdown = candidateCountdown;
    other.appliedGoods = appliedGoods;
    other.appliedGoodsSeconds = appliedGoodsSeconds;
}

// Needs a footprint, so it must not be called after Remove.
GridRect RatedMapObject::GetAnchoredRect() const {
    const MapCell& anchor = *footprint.back();
    return {anchor.GetX(), anchor.GetY(), definition->width, definition->depth};
}

MapCell* RatedMapObject::FindFootprintCell(int row, int column) const {
    const int index = row * footprintWidth + column;
    // The column needs its own check, as an index alone would slip into the next row: with a width
    // of 3, row 0 and column 3 give index 3, which is row 1, column 0.
    return column >= 0 && column < footprintWidth && IsValidIndex(footprint, index) ? footprint[index]
                                                                                    : nullptr;
}

int RatedMapObject::GetBuildFrame() const {
    // Eased over the steps done so far: with 60 steps in all and 15 left, it asks for the frame at
    // step 45.
    return vorel::IntCurveMath::EaseValue(0, LastBuildFrame, buildTicks, buildTicks - buildCountdown, 0);
}

void RatedMapObject::AddMemberObject(RatedMapObject& gate) {
    const auto isGate = [&](const vorel::Weak<RatedMapObject>& member) {
        return member.lock().get() == &gate;
    };
    // A member that no longer exists locks to null and so matches no gate.
    if (std::ranges::none_of(memberObjects, isGate)) memberObjects.push_back(gate.weak_from_this());
}

void RatedMapObject::ResetUserSlots() {
    // Sizes the slots by the definition and drops whoever held one, so passengers with a
    // reservation must be released first, as ReleaseUsers does.
    userSlots.assign(static_cast<size_t>(definition->GetUserSlotCount()), NoUser);
}

std::vector<int32_t> RatedMapObject::ListUserIds() const {
    return Filter(userSlots, [](int32_t user) { return user != NoUser; });
}

int RatedMapObject::CountUsers() const {
    return CountWhere(userSlots, [](int32_t user) { return user != NoUser; });
}

std::optional<int> RatedMapObject::FindFreeSlot(Gender gender) const {
    // In a washroom the gender is the slot's index. If that slot is taken the answer is empty,
    // even when the other is free.
    const int slot = definition->id == ObjectId::Washroom
                         ? ToIndex(gender)
                         : FindIndex(userSlots, [](int32_t user) { return user == NoUser; });
    if (!IsValidIndex(userSlots, slot) || userSlots[slot] != NoUser) return std::nullopt;
    return slot;
}

void RatedMapObject::TakeSlot(int slot, int32_t agentId) {
    if (IsValidIndex(userSlots, slot) && userSlots[slot] == NoUser) userSlots[slot] = agentId;
}

void RatedMapObject::FreeSlot(int slot, int32_t agentId) {
    // The id is compared because the slot may have been reset and taken by another passenger in
    // the meantime.
    if (IsValidIndex(userSlots, slot) && userSlots[slot] == agentId) userSlots[slot] = NoUser;
}

bool RatedMapObject::IsOpen() const {
    return !IsTimerRunning() && !IsToLet() && !NeedsRestock();
}

// Setting the countdown makes IsTimerRunning true, so Tick counts the building time down and then
// calls Place. With a tenant attached the facility is no longer to let, and SearchForTenants
// starts no new search.
void RatedMapObject::MoveTenantIn(const ObjectOptionDefinition& tenant) {
    attachment = &tenant;
    buildCountdown = buildTicks = definition->buildSteps;
    attachmentCandidates.clear();
    candidateCountdown = -1;
    GetAnchorCell()->StoreCachedPredicate();
}

void RatedMapObject::DetachObject() {
    attachment = nullptr;
    // 0 and not -1: the search for a new tenant is under way from the next tick.
    candidateCountdown = 0;
    attachmentCandidates.clear();
}

}  // namespace game
