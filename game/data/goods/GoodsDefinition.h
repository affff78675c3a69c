#pragma once

#include <cstdint>

#include "game/context/accounts/Currency.h"
#include "game/data/tables/DataRecord.h"
#include "game/data/tables/Vocabulary.h"
#include "library/foundation/text/Text.h"

namespace game {

enum class GoodsListing : int32_t { Listed, Hidden };
enum class SaleChannel : int32_t { Shop, WinterSale, NotSold };
enum class GoodsState : int32_t { Unknown, Known };
enum class GoodsFlag : int32_t { StartsKnown = 1, Findable = 2, AsksQuantity = 4 };

enum class GoodsUse : int32_t {
    Shelf = 0,
    RestockFloor = 1,
    RestockAll = 2,
    Banner = 3,
    EndlessStock = 4,
    AppealBoost = 5,
    RaiseObjectLevel = 6,
    RaisePassengerLevel = 7,
    DrawCar = 8,
    DrawObject = 9,
    GiveTokens = 10,
    GiveMoney = 11,
    Keepsake = 12,  // and what only trains staff
    GiveGoodwill = 15,
    FillMeter = 18,
};

/// An item: for a shelf, to train staff, or to use up.
struct GoodsDefinition : FlaggedRecord<GoodsFlag> {
    static constexpr int MaxCount = 999'999'999;

    void Parse(TokenReader& reader) override;
    void Reset() override;
    void WriteProfileState(vorel::OutputStream& output) const override;
    void ReadProfileState(vorel::InputStream& input) override;

    bool IsKnown() const { return state == GoodsState::Known; }
    void SetState(GoodsState newState);
    int GetCount() const { return ownedCount; }
    /// Whether the player has got some since he last looked.
    bool HasArrived() const { return isNew && ownedCount > 0; }
    void AddCount(int count);    // and makes it known
    int RemoveCount(int count);  // answers what is left
    int GetCost() const;

    // Columns

    vorel::Text name;
    GoodsListing listing = GoodsListing::Listed;
    GoodsUse use = GoodsUse::Shelf;
    SaleChannel saleChannel = SaleChannel::NotSold;
    Currency currency = Currency::Goodwill;
    int32_t price = 0;
    int32_t leastEffect = 0, mostEffect = 0;  // an amount, or percent, as its use has it
    int32_t effectHours = 0;
    int32_t tier = 1;
    int32_t icon = 0;
    int32_t initialCount = 0;
    Interest interest = Interest::None;
    int32_t trainingPoints = 0;
    int32_t appealBonus = 0, stockBonus = 0, priceBonus = 0, rentBonus = 0;  // while on a shelf
    int32_t saleWeekday = 0;                                                 // of the real calendar; 0: daily
    vorel::Text description;

    // Nothing asks for these now

    int GetBasePercent() const;

private:
    GoodsState state = GoodsState::Unknown;
    int32_t ownedCount = 0;
};

}  // namespace game
