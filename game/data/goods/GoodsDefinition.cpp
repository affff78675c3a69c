/*
 * Holds one kind of goods: its columns from the table, and how many the player owns and whether
 * they are known. `Parse` has to come before `Reset`, which starts from the parsed count and
 * flags; a profile then replaces that state. Later changes of the count go through `AddCount` and
 * `RemoveCount`, which keep it from 0 to `MaxCount`. The cost is worked out anew at each call from
 * the listed price and the current percentage.
 */
#include "game/data/goods/GoodsDefinition.h"

#include "game/context/GameContext.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Numbers.h"
#include "game/data/goods/Prices.h"
#include "game/data/tables/TokenReader.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

namespace {

PriceKind GetPriceKind(GoodsListing listing) {
    return listing == GoodsListing::Hidden ? PriceKind::HiddenGoods : PriceKind::Goods;
}

bool IsOnSale(const GameContext& context, SaleChannel channel) {
    if (channel != SaleChannel::Shop && channel != SaleChannel::WinterSale) return false;
    const Sale sale = channel == SaleChannel::Shop ? Sale::ShopGoods : Sale::WinterGoods;
    return context.unlocks.IsPriceInSeason(sale);
}

}  // namespace

void GoodsDefinition::Parse(TokenReader& reader) {
    // The reads follow the order of the table's columns, so moving one shifts all that come after
    // it.
    id = reader.NextInt();
    name = reader.NextString();
    listing = reader.NextEnum<GoodsListing>();
    use = reader.NextEnum<GoodsUse>();
    saleChannel = reader.NextEnum<SaleChannel>();
    currency = reader.NextEnum<Currency>();
    price = static_cast<int32_t>(reader.NextLong());
    reader.Skip();
    reader.ExpectCount(2);
    leastEffect = reader.NextInt();
    mostEffect = reader.NextInt();
    effectHours = reader.NextInt();
    tier = reader.NextInt();
    icon = reader.NextInt();
    initialCount = reader.NextInt();
    interest = reader.NextEnum<Interest>();
    trainingPoints = reader.NextInt();
    appealBonus = reader.NextInt();
    stockBonus = reader.NextInt();
    priceBonus = reader.NextInt();
    rentBonus = reader.NextInt();
    saleWeekday = reader.NextInt();
    description = reader.NextString();
    flags = reader.NextInt();
    reader.Skip();
}

void GoodsDefinition::Reset() {
    state = GoodsState::Unknown;
    ownedCount = initialCount;
    // Goes through `SetState` from `Unknown`, so the goods are marked as new but not counted as
    // discovered.
    if (HasFlag(GoodsFlag::StartsKnown)) SetState(GoodsState::Known);
}

void GoodsDefinition::WriteProfileState(vorel::OutputStream& output) const {
    // `ReadProfileState` reads these in the same order.
    BinarySerializer::WriteValue(output, state);
    BinarySerializer::WriteInt32(output, ownedCount);
}

void GoodsDefinition::ReadProfileState(vorel::InputStream& input) {
    // Set directly, because `SetState` would count the discovery again at every load.
    state = BinarySerializer::ReadValue<GoodsState>(input);
    ownedCount = Clamp(BinarySerializer::ReadInt32(input), 0, MaxCount);
    if (ownedCount > 0) isNew = false;  // what the player already had
}

void GoodsDefinition::SetState(GoodsState newState) {
    // Only the step from unknown to known counts, so getting more of known goods changes neither
    // the mark nor the record.
    if (state == GoodsState::Unknown && newState == GoodsState::Known) {
        isNew = true;
        if (!HasFlag(GoodsFlag::StartsKnown)) ++context->game[GameInt::GoodsDiscovered];
    }
    state = newState;
}

void GoodsDefinition::AddCount(int count) {
    // Added in 64 bits: 999,999,999 owned and 2,000,000,000 more would overflow an int, but end at
    // `MaxCount` here.
    ownedCount = Clamp(Saturate(int64_t{ownedCount} + count), 0, MaxCount);
    SetState(GoodsState::Known);
}

int GoodsDefinition::RemoveCount(int count) {
    // Removing more than there are leaves 0.
    ownedCount = Clamp(Saturate(int64_t{ownedCount} - count), 0, MaxCount);
    return ownedCount;
}

int GoodsDefinition::GetBasePercent() const {
    return context->meter.GetPercentage(GetPriceKind(listing));
}

int GoodsDefinition::GetCost() const {
    // Prices in tokens know neither discount nor sale.
    if (currency == Currency::Tokens) return price;
    const int percent = GetPricePercent(*context, GetPriceKind(listing), IsOnSale(*context, saleChannel));
    // Rounded down: a price of 250 at 45 percent costs 112.
    return Saturate(int64_t{price} * percent / 100);
}

}  // namespace game
