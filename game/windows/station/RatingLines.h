#pragma once

#include <vector>

#include "game/data/tables/Vocabulary.h"
#include "library/foundation/text/Text.h"

// What makes up a facility's ratings, in words. Translated.

namespace game {

struct GoodsDefinition;
class RatedMapObject;

/// "Appeal", "+5%".
struct RatingGain {
    vorel::Text rating, amount;
};

/// One thing that changes a rating: "Good", "Bench", "Appeal", "+5%".
struct RatingSource {
    vorel::Text verdict, cause;
    RatingGain gain;
};

/// The bonuses above 0, of the ratings that goods and tenants raise.
std::vector<RatingGain> ListGains(const ByRating<>& bonuses);
/// What the goods on its shelves add, to the ratings that it has.
std::vector<RatingGain> BuildRatingBonusRows(const RatedMapObject& facility);
std::vector<RatingGain> BuildGoodsBoostRows(const GoodsDefinition& goods);
/// Neighbours, faults, the season, the tenant and the town.
std::vector<RatingSource> BuildRatingSourceRows(const RatedMapObject& facility);

}  // namespace game
