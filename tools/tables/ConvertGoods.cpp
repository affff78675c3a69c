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

constexpr int StartsKnown = 1, Findable = 2;
constexpr Word GoodsFlags[] = {{"starts-known", StartsKnown}, {"findable", Findable}, {"asks-quantity", 4}};
constexpr Word Listings[] = {{"listed", 0}, {"hidden", 1}};
constexpr int Shop = 0, NotSold = 2;
constexpr Word Channels[] = {{"shop", Shop}, {"winter-sale", 1}, {"never", NotSold}};

constexpr int Shelf = 0, EndlessStock = 4, AppealBoost = 5;
constexpr Word Uses[] = {{"shelf", Shelf},
                         {"restock-floor", 1},
                         {"restock-all", 2},
                         {"endless-stock", EndlessStock},
                         {"appeal-boost", AppealBoost},
                         {"raise-object-level", 6},
                         {"raise-passenger-level", 7},
                         {"draw-car", 8},
                         {"draw-object", 9},
                         {"give-tokens", 10},
                         {"give-coins", 11},
                         {"keepsake", 12},
                         {"give-goodwill", 15},
                         {"fill-meter", 18}};

void WriteSale(const Record& goods, Row& row) {
    const int channel = goods.GetCode("sold", Channels, NotSold);
    const int currency = goods.GetCode("currency", Currencies, Goodwill);
    goods.Require(currency != Money, "goods cost goodwill or tokens");
    goods.Require(channel != Shop || currency == Goodwill, "the shop takes only goodwill");
    const int price = goods.GetNumber("cost", {}, 0);
    goods.Require(channel != Shop || price >= 2, "it must cost 2 or more, as the summer halves that");
    row << channel << currency << price;
}

Row WriteGoods(const Record& goods, int icon) {
    const int use = goods.GetCode("use", Uses, Shelf);
    const int hours = goods.GetNumber("hours", Positive, 0);
    goods.Require(hours > 0 || (use != EndlessStock && use != AppealBoost), "add hours: how long it lasts");
    const int flags = goods.GetFlags(GoodsFlags);
    const int owned = goods.GetNumber("owned", {}, 0);
    goods.Require(owned == 0 || (flags & StartsKnown),
                  "what is owned at the start has the flag starts-known");
    const Growth effect = goods.GetGrowth("effect", {}, 0);
    const Ints raises = goods.GetAmounts("raises", RaisedRatings, RatingCount);

    Row row(goods.id);
    row << goods.GetText("name", GoodsNameLetters) << goods.GetCode("listing", Listings, 0) << use;
    WriteSale(goods, row);
    row << Unused << Ints{effect.first, effect.last} << hours << GetTier(goods) << icon << owned
        << goods.GetCode("interest", Interests, 0) << goods.GetNumber("training", {}, 0);
    for (const Word& rating : RaisedRatings) row << raises[rating.code];
    return row << goods.GetNumber("weekday", {1, 7}, 0) << goods.GetText("description") << flags
               << InProfile::No;
}

}  // namespace

int GetTier(const Record& goods) {
    return goods.GetNumber("tier", Positive);
}

bool IsFindable(const Record& goods) {
    return (goods.GetFlags(GoodsFlags) & Findable) != 0;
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
