/*
 * Reads a staff bonus from the tables and puts it into words for the player. The bonus type
 * decides how everything else is read: what the entries of `targets` mean, which value counts as
 * no effect, and which format shows a change. Code that handles a type therefore has to agree
 * across the switches here and with the targets listed beside the enumerators.
 */
#include "game/data/characters/CharacterBonusDefinition.h"

#include <cstdlib>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/tables/TokenReader.h"

namespace game {

using vorel::Text;

namespace {

/// The value that changes nothing.
int GetNeutralValue(const CharacterBonusDefinition& bonus) {
    switch (bonus.bonusType) {
        case BonusType::None:
        case BonusType::FewerDelays:
        case BonusType::Fare:
        case BonusType::CarLevel:
            return 0;
        case BonusType::ObjectRating:
            // Use time is a percentage, unchanged at 100, while a rating is an amount added,
            // unchanged at 0.
            return bonus.ChangesUseTime() ? 100 : 0;
        default:
            return 100;
    }
}

Text GetChangeFormat(BonusType type) {
    switch (type) {
        case BonusType::None:
            return u"";
        case BonusType::FewerDelays:
        case BonusType::Discount:
            return u"-{0}% > -{1}%";
        case BonusType::CarLevel:
            return u"+{0} > +{1}";
        default:
            return u"{0}% > {1}%";
    }
}

Text DescribeObjectRating(const CharacterBonusDefinition& bonus) {
    const int interest = bonus.GetTarget(0);
    // The use time has to be told apart before the cast, because its code is one past the last
    // rating and names none.
    const Text what =
        bonus.ChangesUseTime() ? Text(u"Use time") : GetRatingName(static_cast<Rating>(bonus.GetTarget(1)));
    if (interest == CharacterBonusDefinition::AnyTarget) return FormatLocalized(u"All facilities: {0}", what);
    // The tab separates the two arguments that fill {0} and {1}; `FormatChange` passes its pair
    // the same way.
    return FormatLocalized(u"{0} facilities: {1}",
                           GetInterestName(static_cast<Interest>(interest)) + u"\t" + what);
}

Text DescribeCars(const CharacterBonusDefinition& bonus, const Text& format) {
    return FormatLocalized(format, GetCarKindName(static_cast<CarKind>(bonus.GetTarget(0))));
}

}  // namespace

// Each read moves the reader on, so the order here has to match the columns of the table.
void CharacterBonusDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    name = reader.NextString();
    bonusType = reader.NextEnum<BonusType>();
    targets = reader.NextIntArray();
    value = reader.NextRange();
    topLevel = reader.NextInt();
    experienceRate = reader.NextInt();
    description = reader.NextString();
    reader.Skip();
}

const CharacterBonusDefinition& CharacterBonusDefinition::GetDefault() {
    // Built once, on the first call, and shared by everyone without a bonus. Its type stays `None`
    // and its targets stay empty, so asking it for a target is an error.
    static const CharacterBonusDefinition none = [] {
        CharacterBonusDefinition bonus;
        bonus.name = u"No bonus";
        bonus.description = u"";
        return bonus;
    }();
    return none;
}

int CharacterBonusDefinition::GetTarget(int index) const {
    if (!IsValidIndex(targets, index)) ThrowOutside("bonus target", index, targets.size());
    return targets[index];
}

bool CharacterBonusDefinition::ChangesUseTime() const {
    // The type is tested first because other types may have no second target, and `GetTarget` does
    // not accept a missing one.
    return bonusType == BonusType::ObjectRating && GetTarget(1) == UseTimeTarget;
}

bool CharacterBonusDefinition::HelpsOnlyProjects() const {
    return bonusType == BonusType::ProjectSpeed || bonusType == BonusType::FewerDelays;
}

Text CharacterBonusDefinition::FormatChange(int before, int after) const {
    // Shows the distance from the neutral value, not the value itself: for a speed, 110 and 120
    // become "10% > 20%". The absolute value lets a discount work too, where 90 becomes 10 and the
    // format supplies the minus sign.
    const auto gain = [&](int64_t amount) { return FormatNumber(std::abs(amount - GetNeutralValue(*this))); };
    return FormatLocalized(GetChangeFormat(bonusType), gain(before) + u"\t" + gain(after));
}

Text CharacterBonusDefinition::DescribeTargets() const {
    switch (bonusType) {
        case BonusType::ProjectSpeed:
            return Localize(u"Project speed");
        case BonusType::ObjectAnimation:
            return Localize(u"Machine speed");
        case BonusType::FewerDelays:
            return Localize(u"Project delays");
        case BonusType::ObjectWalkSpeed:
            // Names only the first object, even when the bonus lists several.
            return FormatLocalized(u"{0}: Pace", context->tables.objects[GetTarget(0)].name);
        case BonusType::WalkSpeed:
            return FormatLocalized(u"{0}: Pace", DescribeCharacterTarget());
        case BonusType::BudgetAndStamina:
            return FormatLocalized(u"{0}: Spending, stamina", DescribeCharacterTarget());
        case BonusType::Fare:
            return FormatLocalized(u"{0}: Fare", DescribeCharacterTarget());
        case BonusType::Satisfaction:
            return FormatLocalized(u"{0}: Satisfaction", DescribeCharacterTarget());
        case BonusType::Discount:
            return FormatLocalized(u"{0}: Cost", GetPriceKindName(static_cast<PriceKind>(GetTarget(0))));
        case BonusType::ObjectRating:
            return DescribeObjectRating(*this);
        case BonusType::CarSpeed:
            return DescribeCars(*this, u"{0} cars: Speed");
        case BonusType::CarCapacity:
            return DescribeCars(*this, u"{0} cars: Capacity");
        case BonusType::CarLevel:
            return DescribeCars(*this, u"{0} cars: Level");
        default:
            // `None` ends here without reading a target, which the default bonus relies on.
            return u"";
    }
}

Text CharacterBonusDefinition::DescribeCharacterTarget() const {
    // Wrapped in lambdas so that a name is looked up only on the path that uses it.
    const auto group = [&] { return GetGroupName(static_cast<PassengerGroup>(GetTarget(0))); };
    const auto gender = [&] { return GetGenderName(static_cast<Gender>(GetTarget(1))); };
    // A target open to any gender is described by its group alone, one open to any group by its
    // gender alone, and otherwise both are joined by a slash.
    if (GetTarget(1) == AnyTarget) return Localize(group());
    if (GetTarget(0) == AnyTarget) return Localize(gender());
    return Localize(group()) + u"/" + Localize(gender());
}

}  // namespace game
