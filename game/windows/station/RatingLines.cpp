/*
 * Turns the bonuses and penalties of a facility or of goods into translated rows of text for
 * display. Gains go through ListGains, which keeps only bonuses above 0, in a fixed order of
 * ratings. The sources of a facility's ratings are gathered by a short-lived SourceList, group
 * after group. Nothing is stored between calls, so callers have to build the rows again when the
 * facility changes.
 */
#include "game/windows/station/RatingLines.h"

#include <initializer_list>

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/simulation/facilities/FaultPenalty.h"
#include "game/simulation/facilities/RatedMapObject.h"

namespace game {

using vorel::Text;

namespace {

constexpr Text Good = u"Good", Bad = u"Bad";
constexpr Text FrontBlocked = u"Front blocked";
constexpr Text BelongsInHall = u"Needs a hall", BelongsOnPlatform = u"Needs a platform";
constexpr Text InSeason = u"In season", Tenant = u"Tenant", TownTaste = u"The town's taste";
constexpr Text Percent = u"{0}%";

// The order here is the order of the rows, and the number of entries limits how many ListGains can
// return.
constexpr Rating RaisedRatings[] = {Rating::Appeal, Rating::Stock, Rating::Price, Rating::Rent};

// Only amounts above 0 get a sign added; a negative one relies on the sign from its own
// formatting.
Text WithSign(int32_t amount, const Text& text) {
    return amount > 0 ? u"+" + text : text;
}

RatingGain InUnits(const Text& name, int32_t amount) {
    return {Localize(name), WithSign(amount, FormatNumber(amount))};
}

RatingGain InPercent(Rating rating, int32_t amount) {
    return {Localize(GetRatingName(rating)), WithSign(amount, FormatLocalizedNumber(Percent, amount))};
}

// Stock and shelves are counted in pieces, the others in percent: 3 becomes "+3" for stock but
// "+3%" for appeal.
RatingGain DescribeBonus(Rating rating, int32_t amount) {
    const bool isCounted = rating == Rating::Stock || rating == Rating::Shelves;
    return isCounted ? InUnits(GetRatingName(rating), amount) : InPercent(rating, amount);
}

/// Gathers the lines of one facility.
class SourceList {
public:
    // Keeps a reference, so the facility has to outlive the list. The only use builds and drops it
    // in one expression.
    explicit SourceList(const RatedMapObject& facility) : facility(facility) {}

    // Can be called only on a temporary, because it moves the rows out and leaves the list spent.
    // The order of the calls is the order on the page.
    std::vector<RatingSource> Build() && {
        AddNeighbours();
        AddFaults();
        AddSeasonAndTenant();
        AddTown();
        return std::move(sources);
    }

private:
    // A facility without rent gets no rows about rent, whatever its neighbours or faults would do
    // to it.
    bool Counts(Rating rating) const { return rating != Rating::Rent || facility.HasRent(); }
    void Add(const Text& verdict, const Text& cause, const RatingGain& gain) {
        sources.push_back({Localize(verdict), Localize(cause), gain});
    }

    void AddNeighbours() {
        const MasterDataTables& tables = GameContext::Instance().tables;
        // Each applied effect comes with its ring, which FormatEffect needs to word the amount.
        for (const auto [effectId, ring] : facility.GetAppliedEffects()) {
            const ObjectEffectDefinition& effect = tables.neighbours[effectId];
            if (Counts(effect.rating))
                Add(effect.GetSignLabel(),
                    effect.GetNeighbourName(),
                    {effect.GetKindLabel(), effect.FormatEffect(ring)});
        }
        for (const int id : facility.GetNeighbourSources()) {
            const ObjectDefinition& neighbour = tables.objects[id];
            // One neighbour may give several rows, one for each rating that its aura raises.
            for (const Rating rating : AllRatings)
                if (neighbour.aura[rating] > 0 && Counts(rating))
                    Add(Good, neighbour.name, DescribeBonus(rating, neighbour.aura[rating]));
        }
    }

    // `percent` is passed as a positive number and negated here, so 20 reads "-20%".
    void AddPenalty(const Text& cause, int percent, std::initializer_list<Rating> ratings) {
        for (const Rating rating : ratings)
            if (Counts(rating)) Add(Bad, cause, InPercent(rating, -percent));
    }

    void AddFaults() {
        using enum Rating;
        // The two faults are independent: a facility with both gets the rows of both, and appeal
        // then appears twice.
        if (facility.HasFlag(ObjectFault::FrontBlocked))
            AddPenalty(FrontBlocked, BlockedFrontPenalty, {Appeal, Stock, Price, Rent});
        if (!facility.HasFlag(ObjectFault::WrongFloor)) return;
        const bool needsHall = facility.GetDefinition().floorNeed == FloorNeed::Hall;
        AddPenalty(needsHall ? BelongsInHall : BelongsOnPlatform,
                   WrongFloorPenalty,
                   {Appeal, Price, FareBonus, Rent});
    }

    void AddSeasonAndTenant() {
        // Calls InUnits directly, since DescribeBonus would show appeal as a percentage.
        if (const int32_t appeal = facility.GetDefinitionFactor(); appeal > 0)
            Add(Good, InSeason, InUnits(GetRatingName(Rating::Appeal), appeal));
        // A tenant can also lower a rating, so the verdict follows the sign; a bonus of 0 gives no
        // row.
        for (const Rating rating : AllRatings)
            if (const int32_t bonus = facility.GetAttachmentValue(rating))
                Add(bonus > 0 ? Good : Bad, Tenant, DescribeBonus(rating, bonus));
    }

    void AddTown() {
        if (const int32_t strength = facility.GetMapAttributeValue(); strength > 0)
            Add(Good, TownTaste, InUnits(GetInterestName(facility.GetDefinition().interest), strength));
    }

    const RatedMapObject& facility;
    std::vector<RatingSource> sources;
};

}  // namespace

std::vector<RatingGain> ListGains(const ByRating<>& bonuses) {
    std::vector<RatingGain> gains;
    for (const Rating rating : RaisedRatings)
        if (bonuses[rating] > 0) gains.push_back(DescribeBonus(rating, bonuses[rating]));
    return gains;
}

std::vector<RatingGain> BuildRatingBonusRows(const RatedMapObject& facility) {
    // Starts at 0 throughout, so a rating that the facility lacks is dropped by ListGains even if
    // its goods would raise it.
    ByRating<> bonuses = {};
    for (const Rating rating : RaisedRatings)
        if (facility.GetRating(rating) > 0) bonuses[rating] = facility.GetBonusValue(rating);
    return ListGains(bonuses);
}

std::vector<RatingGain> BuildGoodsBoostRows(const GoodsDefinition& goods) {
    ByRating<> bonuses = {};
    bonuses[Rating::Appeal] = goods.appealBonus;
    bonuses[Rating::Stock] = goods.stockBonus;
    bonuses[Rating::Price] = goods.priceBonus;
    bonuses[Rating::Rent] = goods.rentBonus;
    return ListGains(bonuses);
}

std::vector<RatingSource> BuildRatingSourceRows(const RatedMapObject& facility) {
    return SourceList(facility).Build();
}

}  // namespace game
