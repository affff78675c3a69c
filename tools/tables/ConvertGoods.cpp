#include "game/data/goods/GoodsDefinition.h"
#include "tools/painter/MapPacks.h"
#include "tools/tables/Catalogue.h"
#include "tools/tables/GoodsTraits.h"
#include "tools/tables/TableSet.h"
#include "tools/tables/Words.h"

namespace tables {

namespace {

constexpr int GoodsNameLetters = 14;
constexpr size_t PicturedGoods = 10;  // an introduction shows so many
constexpr int GiftTiers = 3;          // passengers give goods of these

constexpr Word<GoodsFlag> GoodsFlags[] = {{"starts-known", GoodsFlag::StartsKnown},
                                          {"findable", GoodsFlag::Findable},
                                          {"asks-quantity", GoodsFlag::AsksQuantity}};
constexpr Word<GoodsListing> Listings[] = {{"listed", GoodsListing::Listed},
                                           {"hidden", GoodsListing::Hidden}};
constexpr Word<SaleChannel> Channels[] = {
    {"shop", SaleChannel::Shop}, {"winter-sale", SaleChannel::WinterSale}, {"never", SaleChannel::NotSold}};
constexpr Word<GoodsUse> Uses[] = {{"shelf", GoodsUse::Shelf},
                                   {"restock-floor", GoodsUse::RestockFloor},
                                   {"restock-all", GoodsUse::RestockAll},
                                   {"endless-stock", GoodsUse::EndlessStock},
                                   {"appeal-boost", GoodsUse::AppealBoost},
                                   {"raise-object-level", GoodsUse::RaiseObjectLevel},
                                   {"raise-passenger-level", GoodsUse::RaisePassengerLevel},
                                   {"draw-car", GoodsUse::DrawCar},
                                   {"draw-object", GoodsUse::DrawObject},
                                   {"give-tokens", GoodsUse::GiveTokens},
                                   {"give-coins", GoodsUse::GiveMoney},
                                   {"keepsake", GoodsUse::Keepsake},
                                   {"give-goodwill", GoodsUse::GiveGoodwill},
                                   {"fill-meter", GoodsUse::FillMeter}};

void WriteSale(const Record& goods, Row& row) {
    const SaleChannel channel = goods.GetCode("sold", Channels, SaleChannel::NotSold);
    const Currency currency = goods.GetCode("currency", Currencies, Currency::Goodwill);
    goods.Require(currency != Currency::Money, "goods cost goodwill or tokens");
    goods.Require(channel != SaleChannel::Shop || currency == Currency::Goodwill,
                  "the shop takes only goodwill");
    const int price = goods.GetNumber("cost", {}, 0);
    goods.Require(channel != SaleChannel::Shop || price >= 2,
                  "it must cost 2 or more, as the summer halves that");
    row << channel << currency << price;
}

Row WriteGoods(const Record& goods, int icon) {
    const GoodsUse use = goods.GetCode("use", Uses, GoodsUse::Shelf);
    const int hours = goods.GetNumber("hours", Positive, 0);
    goods.Require(hours > 0 || (use != GoodsUse::EndlessStock && use != GoodsUse::AppealBoost),
                  "add hours: how long it lasts");
    const int owned = goods.GetNumber("owned", {}, 0);
    goods.Require(owned == 0 || goods.HasFlag(GoodsFlags, GoodsFlag::StartsKnown),
                  "what is owned at the start has the flag starts-known");
    const Growth effect = goods.GetGrowth("effect", {}, 0);
    const Ints raises = goods.GetAmounts("raises", RaisedRatings, RatingCount);

    Row row(goods.id);
    row << goods.GetText("name", GoodsNameLetters) << goods.GetCode("listing", Listings, GoodsListing::Listed)
        << use;
    WriteSale(goods, row);
    row << Unused << Ints{effect.first, effect.last} << hours << GetTier(goods) << icon << owned
        << goods.GetCode("interest", Interests, Interest::None) << goods.GetNumber("training", {}, 0);
    for (const auto& rating : RaisedRatings) row << raises[ToIndex(rating.code)];
    return row << goods.GetNumber("weekday", {1, 7}, 0) << goods.GetText("description")
               << goods.GetFlags(GoodsFlags) << InProfile::No;
}

}  // namespace

int GetTier(const Record& goods) {
    return goods.GetNumber("tier", Positive);
}

bool IsFindable(const Record& goods) {
    return goods.HasFlag(GoodsFlags, GoodsFlag::Findable);
}

void ConvertGoods(const Catalogue& catalogue, const MapPictures& pictures, TableSet& set) {
    catalogue.Require(catalogue.All("goods").size() >= PicturedGoods, "there must be at least 10 goods");
    for (int tier = 1; tier <= GiftTiers; ++tier)
        catalogue.Require(
            catalogue.Count("goods", [&](const Record& goods) { return GetTier(goods) == tier; }) > 0,
            "there must be goods of tier " + std::to_string(tier));
    for (const Record& goods : catalogue.All("goods"))
        set.goods.push_back(WriteGoods(goods, pictures.goodsIcons.at(goods.id)));
}

}  // namespace tables
