/*
 * Runs what a facility does step by step, and what happens when a passenger uses it. Tick drives
 * the timed work: the search for tenants, building, rating marks, the payout and a gate's flaps.
 * UseBy turns a visit into income, which waits in pendingIncome until PayoutStep counts it into
 * progress. Full units of progress become grades, and now and then a grade switches the mode to
 * Discovery, in which the next grade brings a find of goods.
 */
#include <algorithm>
#include <cstdlib>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/packs/Sheets.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Levels.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/saving/Records.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/DigitText.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/effects/FloatingSpritePool.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {
namespace {

constexpr int GatesOpenHour = 6;
constexpr int32_t FareStep = 10;  // pennies

constexpr int RatingChangeDelay = 30;  // steps
constexpr int RatingChangeHeight = 17;

constexpr size_t MaxPendingSales = 8;

constexpr int FirstDiscoveryGrade = 5;
constexpr int DiscoveryPercent = 70;
constexpr int DiscoveryTiers = 3;

/// A lesson is shown once, and not while a save is being loaded or another window is open.
bool IsLessonDue(const GameContext& context, const GridMap& map, int script) {
    return map.IsBuilt() && context.scripts.HasScriptNotRun(script) && context.presenter.IsPlaying();
}

}  // namespace

void RatedMapObject::Tick() {
    SearchForTenants();
    AdvanceBuilding();
    // While the object is being built, rating changes stay queued and are shown afterwards.
    if (!IsTimerRunning()) ShowRatingChanges();
    PayoutStep();
    if (definition->kind == ObjectKind::Gate) AnimateGate();
}

void RatedMapObject::SearchForTenants() {
    // A negative countdown means that no search runs. One starts when the list is empty and the
    // facility is to let, so a search that found nobody is followed by another.
    if (candidateCountdown < 0) {
        if (attachmentCandidates.empty() && IsToLet()) candidateCountdown = 0;
        return;
    }
    if (++candidateCountdown < CandidateSearchSteps) return;

    candidateCountdown = -1;
    attachmentCandidates = ListEntriesForObject(context, *this);
    context.scripts.RunEventScript(ScriptId::TenantsApply);
}

void RatedMapObject::AdvanceBuilding() {
    // The first test keeps a finished object from being placed again. A countdown of 1 drops to 0
    // in this step, and the object is placed.
    if (!IsTimerRunning() || --buildCountdown > 0) return;
    Place();
    context.floatingSprites.SpawnSprite(
        {.sheet = Sheet::Marks, .clip = Mark::Built, .target = weak_from_this()});
}

void RatedMapObject::ShowRatingChanges() {
    // Stacks the marks above the object: three changes stand at -51, -34 and -17. A price change
    // is skipped if the object doesn't earn money, and takes up no row.
    int y = -RatingChangeHeight * static_cast<int>(ratingChanges.size());
    for (const RatingChange& change : ratingChanges) {
        if (change.rating == Rating::Price && definition->incomeKind != IncomeKind::Money) continue;
        ShowRatingChange(change, y);
        y += RatingChangeHeight;
    }
    ratingChanges.clear();
}

void RatedMapObject::ShowRatingChange(const RatingChange& change, int y) {
    FloatingSpritePool& sprites = context.floatingSprites;
    const FloatingSprite* plate =
        sprites.SpawnSprite({.sheet = Sheet::Marks,
                             .clip = change.delta > 0 ? Mark::RatingUp : Mark::RatingDown,
                             .target = weak_from_this(),
                             .offsetY = y,
                             .delay = RatingChangeDelay});
    // Icon and number have the plate as their parent, so without it they are left out.
    if (!plate) return;

    const auto onPlate = [&](Sheet sheet, int32_t clip, vorel::IntPair offset) {
        return FloatingClip{.sheet = sheet,
                            .clip = clip,
                            .target = weak_from_this(),
                            .offsetX = offset.x,
                            .offsetY = y + offset.y,
                            .parent = plate,
                            .delay = RatingChangeDelay};
    };
    FloatingClip icon = onPlate(Sheet::Marks, Mark::RatingIcon, {1, 2});
    icon.frame = ToIndex(change.rating);
    sprites.SpawnSprite(icon);

    // The plate already shows the direction, so the number goes without a sign.
    const int32_t amount = std::abs(change.delta);
    const vorel::Text digits(std::u16string(DigitText::Grouped(amount).View()));
    sprites.SpawnNumber(onPlate(Sheet::Interface, DigitFont::Small, {57, 5}), digits, NumberAlignment::Right);
}

void RatedMapObject::ShowOutOfStock() {
    const int32_t mark = definition->HasFlag(ObjectFlag::WearsOut) ? Mark::OutOfOrder : Mark::SoldOut;
    context.floatingSprites.SpawnSprite({.sheet = Sheet::Marks, .clip = mark, .target = weak_from_this()});
}

// Up to eight sales wait separately. A further one is merged into the last, which becomes a new
// PendingAmount: 100 pennies waiting and 30 more give a total and a rest of 130 at age 0. No
// counting is disturbed by that, since PayoutStep advances the front alone.
void RatedMapObject::AddIncome(int32_t pennies) {
    if (pendingIncome.size() < MaxPendingSales)
        pendingIncome.push_back({pennies});
    else
        pendingIncome.back() = {pendingIncome.back().rest + pennies};
}

// Counts in the front sale while the others wait unchanged. A sale of 0 pennies is used up in one
// step, yet still resets ticksSincePayout.
void RatedMapObject::PayoutStep() {
    ticksSincePayout = std::min(ticksSincePayout + 1, PayoutAfterglowSteps);
    if (pendingIncome.empty()) return;

    // Each share is the drop in rest, so the shares add up to the exact sale, however the curve
    // rounds.
    AddProgress(pendingIncome.front().Advance());
    if (pendingIncome.front().rest > 0) return;
    ticksSincePayout = 0;
    pendingIncome.erase(pendingIncome.begin());
}

// Empties progress, waiting sales and grade as it reads them, so nothing is paid twice. With 2
// grades, 50 pennies of progress, 100 waiting and a threshold of 100 it answers 2 + 150 / 100 = 3,
// and the last 50 pennies are dropped. The sum is kept in 64 bits, and the lower limit of 1
// prevents a division by zero.
int32_t RatedMapObject::SettleSales() {
    int64_t pennies = std::exchange(progress, 0);
    for (const PendingAmount& sale : std::exchange(pendingIncome, {})) pennies += sale.rest;
    return std::exchange(grade, 0) + static_cast<int32_t>(pennies / std::max(GetProgressThreshold(), 1));
}

void RatedMapObject::AddProgress(int32_t pennies) {
    progress += pennies;
    const int32_t threshold = GetProgressThreshold();
    // One share can fill several units: at a threshold of 100, a progress of 320 gives three
    // grades and leaves 20. Without the test for a threshold above 0 the loop would not end.
    for (; threshold > 0 && progress >= threshold; progress -= threshold) AddGrade();
}

void RatedMapObject::AddGrade() {
    ++grade;
    if (mode == IncomeKind::Discovery) return FindGoods();

    // The count belongs to the definition, so its objects share it, and each discovery makes the
    // next one rarer: the chance comes at every 5th grade at first, and at every 6th after one
    // discovery.
    const int gradesPerDiscovery = std::max(FirstDiscoveryGrade + definition->discoveryCount, 1);
    if (definition->goodsTier > 0 && grade % gradesPerDiscovery == 0 &&
        context.random.RandomPercentChance(DiscoveryPercent)) {
        mode = IncomeKind::Discovery;
        ++definition->discoveryCount;
    }
}

void RatedMapObject::FindGoods() {
    const int topTier = std::max(definition->goodsTier, 1);
    // Reaches over three tiers at most: a top tier of 5 gives the bounds 3 and 5, a top tier of 2
    // gives 1 and 2.
    const int tier = context.random.RandomRange(std::max(topTier - DiscoveryTiers + 1, 1), topTier);
    std::vector<int32_t> findable;
    for (const GoodsDefinition& goods : context.tables.goods)
        if (goods.HasFlag(GoodsFlag::Findable) && goods.tier == tier) findable.push_back(goods.id);
    if (!findable.empty()) foundGoodsId = PickRandom(context.random, findable);

    EndDiscoveryMode();
    PanToTell(ScriptId::GoodsFound);
}

void RatedMapObject::EndDiscoveryMode() {
    if (mode == IncomeKind::Discovery) mode = definition->incomeKind;
}

void RatedMapObject::PanToTell(int script) const {
    if (!IsLessonDue(context, map, script)) return;
    context.presenter.PanTo(
        map.GetMiddleOnScreen(GetAnchorCell()->GetFloor(), GetAnchoredRect()), PanNotice::No, {});
    context.scripts.RunEventScript(script);
}

int32_t RatedMapObject::GetProgressThreshold() const {
    return definition->takingsPerUnit;
}

// Rounded down: 250 of 400 pennies give 62. Without a threshold there is nothing to fill, hence 0.
int RatedMapObject::GetProgressPercent() const {
    const int32_t threshold = GetProgressThreshold();
    return threshold > 0 ? progress * 100 / threshold : 0;
}

void RatedMapObject::RestartAnimation() {
    if (definition->kind == ObjectKind::Gate) animationFrame = 0;
}

/// The last frame shows it shut for the night.
void RatedMapObject::AnimateGate() {
    const int shutFrame =
        context.sheets.GetAnimation(Sheet::Objects, definition->animationIndex).GetPeriod() - 1;
    // At opening time the frame still equals shutFrame, so the other branch passes the end at once
    // and sets -1.
    if (context.calendar.CurrentHour() < GatesOpenHour) {
        animationFrame = shutFrame;
    } else if (animationFrame >= 0) {
        // Whole frames per step, and at least one: 250 percent moves two, 50 percent still moves
        // one.
        animationFrame += std::max(definition->animationPercent / 100, 1);
        if (animationFrame >= shutFrame) animationFrame = -1;
    }
}

void RatedMapObject::UseBy(Agent& passenger) {
    ++useCount;
    if (ComputeStock() > 0) ConsumeStock(1);

    if (mode != IncomeKind::None) {
        // Gates don't charge a price: a departing passenger pays a drawn fare, and anyone else
        // counts as an exit.
        if (definition->kind != ObjectKind::Gate)
            AddIncome(ComputePrice());
        else if (passenger.HasFlag(AgentFlag::Departing))
            CountEntry(passenger);
        else
            CountExit(passenger);
    }
    definition->RecordUse(passenger.GetTypeIndex());
}

// Draws between the line's low and top fare, scaled by the passenger type's percentage, then
// rounds down to whole steps of 10, with 10 as the minimum. Fares of 150 to 250 at 50 percent give
// 75 to 125, and a draw of 117 becomes 110. Without a platform or a line the fare is 0.
int32_t RatedMapObject::DrawFare(const Agent& passenger) const {
    const StationZone* platform = map.zones.FindZoneByKey(passenger.GetZoneKey());
    if (!platform || !platform->HasLine()) return 0;

    const MapSpotDefinition& line = context.tables.lines[platform->GetKind()];
    const int percent = passenger.GetTypeDefinition().GetFarePercent();
    const int32_t least = line.GetLowFare() * percent / 100;
    const int32_t fare =
        context.random.RandomRange(least, std::max(line.GetTopFare() * percent / 100, least));
    return std::max(fare / FareStep * FareStep, FareStep);
}

void RatedMapObject::CountEntry(const Agent& passenger) {
    AddIncome(DrawFare(passenger));
    ++passenger.GetTypeDefinition().faresThisYear;
    passenger.CountAsServed();
}

void RatedMapObject::CountExit(Agent& passenger) {
    AddIncome(0);  // shows the panel
    // Once the points reach the threshold an exit earns nothing more, but it is still counted
    // below.
    if (context.levels.GetPoints() < context.levels.LevelThreshold()) {
        context.levels.AddLevelPoints(1, Counted::Yes);
        AddIncome(1);
        TellOfFirstPoint(passenger);
    }
    ++context.game[GameInt::GateExits];
    passenger.GetTypeDefinition().DecrementPresentCount();
}

void RatedMapObject::TellOfFirstPoint(Agent& passenger) const {
    if (!IsLessonDue(context, map, ScriptId::FirstPoint)) return;
    const vorel::IntPair head =
        passenger.GetPoint() - vorel::IntPair{0, definition->height + passenger.GroundHeight() + 10};
    // The callback holds a weak reference: it doesn't keep the passenger alive, and does nothing
    // if the passenger has gone by then.
    context.presenter.PanTo(
        head, PanNotice::No, [&presenter = context.presenter, followed = passenger.weak_from_this()] {
            if (const vorel::Ref<Agent> agent = followed.lock()) presenter.FocusOnAgent(agent);
        });
    context.scripts.RunEventScript(ScriptId::FirstPoint);
}

bool RatedMapObject::ApplyGoods(const GoodsDefinition& goods) {
    if (appliedGoods) return false;
    // Keeps a pointer, so the goods must outlive their effect, as entries of the tables do.
    appliedGoods = &goods;
    appliedGoodsSeconds = HoursToSeconds(goods.effectHours);
    return true;
}

// Ask appliedGoods whether goods are at work, not the seconds, which may end below 0.
void RatedMapObject::AgeAppliedGoods(int seconds) {
    if (!appliedGoods) return;
    appliedGoodsSeconds -= seconds;
    if (appliedGoodsSeconds <= 0) appliedGoods = nullptr;
}

}  // namespace game
