/*
 * Gives the names of the shared enums and the value of a range at a level. Each list of names
 * stands in the numeric order of its enum, so both must change together.
 */
#include "game/data/tables/Vocabulary.h"

#include "library/foundation/maths/IntCurveMath.h"

namespace game {

using vorel::IntCurveMath;
using vorel::Text;

Text GetRatingName(Rating rating) {
    static const ByRating<Text> Names{u"Appeal", u"Stock", u"Price", u"Fare bonus", u"Shelves", u"Rent"};
    return Names[rating];
}

Text GetInterestName(Interest interest) {
    static const ByInterest<Text> Names{
        u"None", u"Food", u"Fashion", u"Culture", u"Sport", u"Nature", u"Tech"};
    return Names[interest];
}

Text GetPriceKindName(PriceKind kind) {
    static const EnumArray<PriceKind, Text, PriceKindCount> Names{
        u"Building", u"Goods", u"Cars", u"Rare goods", u"Extensions", u"New areas", u"New floors"};
    return Names[kind];
}

Text GetGroupName(PassengerGroup group) {
    static const EnumArray<PassengerGroup, Text, 4> Names{u"Students", u"Workers", u"Seniors", u"Stars"};
    return Names[group];
}

Text GetGenderName(Gender gender) {
    static const EnumArray<Gender, Text, 2> Names{u"Men", u"Women"};
    return Names[gender];
}

int32_t LevelRange::At(int level, int topLevel) const {
    // Levels count from 1 but steps from 0: level 3 of 5 is step 2 of 4, and level 1 is step 0.
    return IntCurveMath::EaseValue(first, last, topLevel - 1, level - 1, 0);
}

}  // namespace game
