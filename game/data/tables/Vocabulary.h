#pragma once

#include <cstdint>

#include "game/data/tables/EnumArray.h"
#include "library/foundation/text/Text.h"

// The words that several tables share. Their numbers are stored. Names for the player come untranslated.

namespace game {

enum class Rating : int32_t {
    Appeal,     // satisfaction that one use gives
    Stock,      // uses until the nightly refill; 0: never runs out
    Price,      // pennies for one use
    FareBonus,  // pennies added to the top fare of its platform's line
    Shelves,    // goods it can hold
    Rent,       // coins a night; above 0 it stays shut until it has a tenant
};
inline constexpr Rating AllRatings[] = {
    Rating::Appeal, Rating::Stock, Rating::Price, Rating::FareBonus, Rating::Shelves, Rating::Rent};
inline constexpr int RatingCount = 6;
template <typename T = int32_t>
using ByRating = EnumArray<Rating, T, RatingCount>;

vorel::Text GetRatingName(Rating rating);

/// What facilities, goods and passengers are about. The town has 0 to 100 of each.
enum class Interest : int32_t { None, Food, Fashion, Culture, Sport, Nature, Technology };
inline constexpr int InterestCount = 7;  // with `None`
template <typename T = int32_t>
using ByInterest = EnumArray<Interest, T, InterestCount>;

vorel::Text GetInterestName(Interest interest);

/// What a shop sells, and which tenants move in.
enum class Trade : int32_t {
    None = -1,
    Cafe,
    Boutique,
    Books,
    Kit,
    Greens,
    Repairs,
    Dining,
    Tailoring,
    Art,
    Gym,
    Pets,
    Science,
    Hotel,
};

/// The prices that staff can lower.
enum class PriceKind : int32_t { Objects, Goods, Cars, HiddenGoods, Extensions, Areas, Floors };
inline constexpr int PriceKindCount = 7;

vorel::Text GetPriceKindName(PriceKind kind);

enum class PassengerGroup : int32_t { Students, Commuters, Pensioners, Celebrities };
enum class Gender : int32_t { Men, Women };
inline constexpr PassengerGroup MixGroups[] = {
    PassengerGroup::Students, PassengerGroup::Commuters, PassengerGroup::Pensioners};
inline constexpr Gender AllGenders[] = {Gender::Men, Gender::Women};
/// Weights of who comes: `mix[group][gender]`. Celebrities are in no mix.
using PassengerMix = EnumArray<PassengerGroup, EnumArray<Gender, int32_t, 2>, 3>;

vorel::Text GetGroupName(PassengerGroup group);
vorel::Text GetGenderName(Gender gender);

/// What an object hands in. `Discovery` is in no table: a facility takes it on while it holds found goods.
enum class IncomeKind : int32_t { None, Money, Goodwill, Discovery, Points };

/// What a season's bonus applies to.
enum class IncomeSource : int32_t { Rent = 0, Takings = 1, Goodwill = 2, Points = 4 };

/// The rows of a rank's prize.
enum class PrizeType : int32_t { Money, Goods, Tokens, Goodwill };

/// Whether a car or a line suits its platform.
enum class Fit : int32_t { Fits, NeedsTunnel, NeedsDaylight };

/// A value that grows with a level, from the first level to the last.
struct LevelRange {
    int32_t At(int level, int topLevel) const;

    int32_t first = 0, last = 0;
};

}  // namespace game
