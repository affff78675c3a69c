/*
 * Sells goods and turns owned ones into their effects. The shop side lists and prices goods by
 * `GetCost` and books what was bought; charging the wallet is left to the caller. On the using
 * side, `FindUseRefusal` answers first whether a use can go ahead, and the functions after it take
 * goods from the stock and apply the effect. It builds the same lists of cars and objects that the
 * draws pick from, so a draw is refused when its list is empty. Random amounts lie between the
 * goods' `leastEffect` and `mostEffect`.
 */
#include "game/data/goods/GoodsDeeds.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Numbers.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/cells/MapCell.h"
#include "game/simulation/facilities/RatedMapObject.h"

namespace game {

namespace {

constexpr int MostPerPurchase = 99;
constexpr int SoldDaily = 0;
constexpr int DrawsWithoutNotices = 10;

int RollEffect(GameContext& context, const GoodsDefinition& goods) {
    return context.random.RandomRange(goods.leastEffect, goods.mostEffect);
}

std::vector<const CarTypeDefinition*> ListDrawableCars(const GameContext& context) {
    std::vector<const CarTypeDefinition*> cars;
    for (const CarTypeDefinition& car : context.tables.cars) {
        if (car.IsUnlocked() && !car.HasFlag(CarFlag::Placeholder)) cars.push_back(&car);
    }
    return cars;
}

std::vector<const ObjectDefinition*> ListDrawableObjects(const GameContext& context) {
    std::vector<const ObjectDefinition*> objects;
    for (const ObjectDefinition& object : context.tables.objects) {
        // Objects already at their limit stay out here; `DrawObjects` drops those that get there
        // during a batch.
        if (object.IsUnlocked() && object.restockLevelPeriod > 0 && !object.IsUncounted() &&
            !object.IsAtLimit())
            objects.push_back(&object);
    }
    return objects;
}

std::vector<Reward> DrawCars(GameContext& context, int count) {
    const std::vector<const CarTypeDefinition*> cars = ListDrawableCars(context);
    std::vector<Reward> drawn;
    // A drawn car stays in the list, so one batch may hold it several times. An empty list ends
    // the loop at once instead of picking from nothing.
    while (std::ssize(drawn) < count && !cars.empty())
        drawn.push_back({RewardType::Car, PickRandom(context.random, cars)->id, 1});
    return drawn;
}

std::vector<Reward> DrawObjects(GameContext& context, int count) {
    std::vector<const ObjectDefinition*> objects = ListDrawableObjects(context);
    std::vector<Reward> drawn;
    while (std::ssize(drawn) < count && !objects.empty()) {
        const ObjectDefinition* object = PickRandom(context.random, objects);
        drawn.push_back({RewardType::Object, object->id, 1});
        // The draws of this batch aren't granted yet, so the object can't know of them and is told
        // their number, the newest included. Once that would reach its limit it leaves the list,
        // and the batch may end with fewer than `count`.
        const auto timesDrawn = static_cast<int>(std::ranges::count(drawn, object->id, &Reward::index));
        if (object->WouldReachLimit(timesDrawn)) std::erase(objects, object);
    }
    return drawn;
}

std::vector<Reward> OpenDraws(GameContext& context, GoodsDefinition& goods, int count) {
    const bool holdsCars = goods.use == GoodsUse::DrawCar;
    std::vector<Reward> drawn = holdsCars ? DrawCars(context, count) : DrawObjects(context, count);
    // Only what was drawn is paid for: if 5 are opened and the objects run out after 3, 3 goods
    // go.
    goods.RemoveCount(std::ssize(drawn));
    // The number opened decides, not the number drawn. An empty answer further down means that
    // nothing is left for the caller to grant.
    if (count < DrawsWithoutNotices) return drawn;

    for (const Reward& reward : drawn) GrantReward(context, reward);
    context.scripts.RunEventScript(holdsCars ? ScriptId::CarsDrawn : ScriptId::ObjectsDrawn);
    return {};
}

Reward OpenPurses(GameContext& context, GoodsDefinition& goods, int count, RewardType currency) {
    goods.RemoveCount(count);
    // Each purse has a roll of its own. The sum is kept in 64 bits and cut to the range of the
    // reward's amount only at the end.
    int64_t sum = 0;
    for (int i = 0; i < count; ++i) sum += RollEffect(context, goods);
    return {.type = currency, .amount = Saturate(sum)};
}

std::optional<int> RefuseIf(bool isRefused, int script) {
    return isRefused ? std::optional(script) : std::nullopt;
}

}  // namespace

// The shop

std::vector<GoodsDefinition*> ListShopGoods(GameContext& context) {
    const int today = context.calendar.CurrentWeekday();
    std::vector<GoodsDefinition*> onSale;
    for (GoodsDefinition& goods : context.tables.goods) {
        const bool isSoldToday = goods.saleWeekday == SoldDaily || goods.saleWeekday == today;
        if (goods.saleChannel == SaleChannel::Shop && goods.GetCost() > 0 && isSoldToday)
            onSale.push_back(&goods);
    }
    return onSale;
}

int CountAffordableGoods(GameContext& context, const GoodsDefinition& goods) {
    // The divisor is at least 1, so a cost of 0 can't divide by zero. With 1000 goodwill, a cost
    // of 30 gives 33, and a cost of 5 gives 200, cut to 99.
    return std::min(context.wallet.GetGoodwill() / std::max(goods.GetCost(), 1), MostPerPurchase);
}

void ReceiveBoughtGoods(GameContext& context, GoodsDefinition& goods, int count) {
    // The stock goes up before the script runs, so the script already finds the new goods there.
    goods.AddCount(count);
    context.scripts.RunEventScript(ScriptId::GoodsBought);
}

// Using

bool AreUsable(const GoodsDefinition& goods) {
    return goods.use != GoodsUse::Shelf && goods.use != GoodsUse::Keepsake;
}

std::optional<int> FindUseRefusal(GameContext& context, const GoodsDefinition& goods) {
    if (goods.GetCount() < 1) return ScriptId::GoodsOutOfStock;
    switch (goods.use) {
        using enum GoodsUse;
        case RestockFloor:
        case RestockAll:
            return RefuseIf(context.FirstMap().GetFacilities().empty(), ScriptId::NoFacilities);
        case DrawCar:
            return RefuseIf(ListDrawableCars(context).empty(), ScriptId::GoodsUnusable);
        case DrawObject:
            return RefuseIf(ListDrawableObjects(context).empty(), ScriptId::GoodsUnusable);
        case FillMeter:
            return RefuseIf(context.meter.HasActiveIndex() || context.meter.WillMeterFill(),
                            ScriptId::MeterBusy);
        // For these, having one in stock is enough here. Whether a passenger can rise is tested in
        // `LevelUpWithGoods`, which knows the passenger.
        case Banner:
        case EndlessStock:
        case AppealBoost:
        case RaiseObjectLevel:
        case RaisePassengerLevel:
        case GiveTokens:
        case GiveMoney:
        case GiveGoodwill:
            return std::nullopt;
        default:
            return ScriptId::GoodsUnusable;
    }
}

void RestockWithGoods(GameContext& context, GoodsDefinition& goods, std::optional<int> floor) {
    if (goods.GetCount() < 1) return;
    goods.RemoveCount(1);
    // Rolled once, so all facilities that are reached get the same percentage.
    const int percent = RollEffect(context, goods);
    for (RatedMapObject* facility : context.FirstMap().GetFacilities()) {
        if (floor && facility->GetAnchorCell()->GetFloor() != *floor) continue;
        // The share is of the full stock, not of what is missing: 30 percent of a full stock of 40
        // adds 12. Facilities with no stock to hold are passed over.
        if (const int fullStock = facility->ComputeStock(); fullStock > 0)
            facility->AddStock(fullStock * percent / 100);
    }
}

void LevelUpWithGoods(GameContext& context, GoodsDefinition& goods, CharacterDefinition& passenger) {
    // Tested before anything is taken, so a passenger who can't rise costs no goods.
    if (goods.GetCount() < 1 || passenger.IsMaxLevel() || passenger.IsLevelGateClosed()) return;
    goods.RemoveCount(1);
    passenger.LevelUp({.consume = false, .notify = false});
    // Has to follow `LevelUp`, since the level it reads picks the reward.
    CommandChoiceTable::RunChoice(context, passenger.level, passenger.levelRewards, passenger.id);
}

int FillMeterWithGoods(GameContext& context, GoodsDefinition& goods, int count) {
    // Time stands still in the menu, so what was used before may not be counted in yet
    const ValueMeter& meter = context.meter.GetMeter();
    const int32_t ahead = meter.GetCurrent() + meter.PendingTotal();
    // The percentage still missing. With a threshold of 200, 90 in the meter and 30 pending,
    // `ahead` is 120, or 60 percent, which leaves room for 40.
    const int room = 100 - PercentOfLongs(ahead, meter.GetThreshold());
    count = std::min(count, goods.GetCount());
    int used = 0, percent = 0;
    // Stops at the first item that reaches the room. With 40 to fill and rolls of 15, the third
    // brings 45, so 3 are used even if more were offered.
    for (; used < count && percent < room; ++used) percent += RollEffect(context, goods);

    // Shares are rounded down, which would leave a meter that was paid for in full one short
    if (percent >= room)
        context.meter.AddToMeter(meter.GetThreshold() - ahead);
    else
        context.meter.AddMeterPercent(percent);
    // Takes the number used, not the number offered; the rest stays in stock.
    goods.RemoveCount(used);
    return used;
}

std::vector<Reward> OpenGoods(GameContext& context, GoodsDefinition& goods, int count) {
    // Asking for more than there are opens all there are.
    count = std::min(count, goods.GetCount());
    if (count < 1) return {};
    switch (goods.use) {
        case GoodsUse::DrawCar:
        case GoodsUse::DrawObject:
            return OpenDraws(context, goods, count);
        case GoodsUse::GiveTokens:
            return {OpenPurses(context, goods, count, RewardType::Tokens)};
        case GoodsUse::GiveMoney:
            return {OpenPurses(context, goods, count, RewardType::Money)};
        case GoodsUse::GiveGoodwill:
            return {OpenPurses(context, goods, count, RewardType::Goodwill)};
        // Goods with another use are answered with no rewards and keep their count.
        default:
            return {};
    }
}

}  // namespace game
