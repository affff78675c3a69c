#include "game/windows/goods/GoodsDrawing.h"

#include "game/context/values/Formatting.h"
#include "game/data/goods/GoodsDefinition.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/drawing/Panels.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/windows/WindowDrawing.h"

namespace game {

using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text PercentGain = u"{0} +{1}%", PlainGain = u"{0} +{1}";

}  // namespace

std::vector<Text> BuildStatLines(const GoodsDefinition& goods) {
    std::vector<Text> lines;
    const auto add = [&](Rating rating, int32_t bonus, const Text& pattern) {
        if (bonus != 0)
            lines.push_back(FormatLocalized(pattern, GetRatingName(rating) + u"\t" + FormatNumber(bonus)));
    };
    add(Rating::Appeal, goods.appealBonus, PercentGain);
    add(Rating::Stock, goods.stockBonus, PlainGain);
    add(Rating::Price, goods.priceBonus, PercentGain);
    add(Rating::Rent, goods.rentBonus, PercentGain);
    return lines;
}

std::vector<Text> BuildGainLines(const GoodsDefinition& goods, RatedMapObject& facility) {
    std::vector<Text> lines;
    const auto add = [&](const Text& name, int32_t gain) {
        if (gain > 0) lines.push_back(FormatLocalized(PlainGain, name + u"\t" + FormatGrouped(gain)));
    };
    const ByRating<> gains = facility.ComputeGainsFrom(goods);
    for (const Rating rating : AllRatings) add(GetRatingName(rating), gains[rating]);
    const Interest interest = facility.GetDefinition().interest;
    add(GetInterestName(interest), interest != Interest::None && goods.interest == interest ? 1 : 0);
    return lines;
}

void DrawGoodsCell(Graphics2D& g, GoodsDefinition& goods, int x, int y) {
    DrawGoodsIcon(g, goods, x, y, {.count = true, .shadeWhenNone = true, .newMark = true});
}

void DrawGoodsCellFrame(Graphics2D& g, int x, int y, int frames) {
    constexpr vorel::ColorArgb Hollow;
    DrawLayeredFrame(g,
                     Inset({x, y, GoodsCellSize, GoodsCellSize}, -1 - Bob(frames)),
                     {Palette::BrassShade, Palette::Brass, Hollow});
}

void DrawGoodsShelf(Graphics2D& g, int x, int y) {
    FillRectColor(g, {x, y, 217, 40}, Palette::White);
    DrawLayeredFrame(g, {x + 2, y + 3, 213, 34}, Palette::GoodsBox);
}

}  // namespace game
