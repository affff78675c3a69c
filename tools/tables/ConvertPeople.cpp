/*
 * Turns the catalogue's characters into rows of the characters table, once the cast as a whole has
 * passed its checks. ConvertPeople runs CheckCast, then WriteCharacter for one record after
 * another. While a row is being built, its helpers append to other tables: staff add to
 * staffBonuses, passengers to levelRewards, and speeches go to the dialogs. The row keeps only the
 * numbers these helpers answer, so a helper must answer exactly the line it has just added. The
 * order of the << operands is the order of the columns.
 */
#include <algorithm>
#include <set>

#include "game/data/characters/CharacterBonusDefinition.h"
#include "game/data/characters/CommandChoiceTable.h"
#include "tools/painter/MapPacks.h"
#include "tools/tables/Catalogue.h"
#include "tools/tables/Dialogs.h"
#include "tools/tables/Statements.h"
#include "tools/tables/TableSet.h"
#include "tools/tables/Words.h"

namespace tables {

namespace {

constexpr int PersonNameLetters = 12, MottoLetters = 38;
/// In the order of `CharacterDialog`.
constexpr const char* Occasions[] = {"on-arrival", "on-hiring", "on-leaving", "on-recommending"};

constexpr Word<CharacterFlag> CharacterFlags[] = {{"starts-known", CharacterFlag::StartsKnown},
                                                  {"starts-recommending", CharacterFlag::StartsRecommending},
                                                  {"starts-resident", CharacterFlag::StartsResident},
                                                  {"attendant", CharacterFlag::Attendant}};

constexpr Word<PriceKind> PriceKinds[] = {{"objects", PriceKind::Objects},
                                          {"goods", PriceKind::Goods},
                                          {"cars", PriceKind::Cars},
                                          {"hidden-goods", PriceKind::HiddenGoods},
                                          {"extensions", PriceKind::Extensions},
                                          {"areas", PriceKind::Areas},
                                          {"floors", PriceKind::Floors}};

// These stand in a target list where a code would. UseTime also changes how WriteBonus limits the
// bonus's value.
constexpr int Any = CharacterBonusDefinition::AnyTarget, UseTime = CharacterBonusDefinition::UseTimeTarget;

// The word "any" is tried first. Only when it is not there is the next word looked up among the
// given words.
int NextCodeOrAny(Values& values, const auto& words) {
    return values.Take("any") ? Any : ToIndex(values.NextCode(words));
}

// Gives a bonus without targets a reader of its own, so WriteBonus can call readTargets without
// asking whether there is one.
Ints NoTargets(Values&) {
    return {};
}

// The word table is a template argument, not a parameter, so that each use has the plain signature
// that Bonus::readTargets stores.
template <const auto& Words>
Ints OneOf(Values& values) {
    return {ToIndex(values.NextCode(Words))};
}

// Takes objects until the values run out, so nothing else can follow them in the field. The loop
// reads before it asks for the end, so a bonus that names no object goes to NextRecord instead of
// getting an empty list.
Ints SomeObjects(Values& values) {
    Ints objects;
    do objects.push_back(values.NextRecord("object").id);
    while (!values.AtEnd());
    return objects;
}

// Answers a group and then a gender, as a braced list is evaluated from left to right. `any men`
// gives Any and the code of men; `any any` is refused, since it would narrow nothing down.
Ints SomePassengers(Values& values) {
    const Ints targets{NextCodeOrAny(values, Groups), NextCodeOrAny(values, Genders)};
    if (targets == Ints{Any, Any}) values.Refuse("name a group or a gender");
    return targets;
}

// The interest comes first and the rating second. WriteBonus looks for UseTime at the back of this
// list, so the order matters.
Ints SomeRating(Values& values) {
    return {NextCodeOrAny(values, Interests),
            values.Take("use-time") ? UseTime : ToIndex(values.NextCode(RaisedRatings))};
}

// One word that may open a `bonus` field, with the way to read the words after it and the kind of
// value it takes.
struct Bonus {
    std::string_view name;
    BonusType code;
    // Has to take all the words that belong to the targets, because WriteBonus calls End right
    // after it.
    Ints (*readTargets)(Values&);
    bool isFactor;  // 100 changes nothing, and 0 would stop what it scales
};

// Where the last column is true, bonus-value must be in Positive; the others take the default
// range. The entry object-rating says false, but WriteBonus treats it as a factor when its target
// is use-time.
constexpr Bonus Bonuses[] = {
    {"project-speed", BonusType::ProjectSpeed, OneOf<ProjectCategories>, true},
    {"object-animation", BonusType::ObjectAnimation, SomeObjects, true},
    {"object-walk-speed", BonusType::ObjectWalkSpeed, SomeObjects, true},
    {"fewer-delays", BonusType::FewerDelays, NoTargets, false},
    {"walk-speed", BonusType::WalkSpeed, SomePassengers, true},
    {"budget-and-stamina", BonusType::BudgetAndStamina, SomePassengers, true},
    {"fare", BonusType::Fare, SomePassengers, false},
    {"satisfaction", BonusType::Satisfaction, SomePassengers, true},
    {"discount", BonusType::Discount, OneOf<PriceKinds>, true},
    {"object-rating", BonusType::ObjectRating, SomeRating, false},
    {"car-speed", BonusType::CarSpeed, OneOf<CarKinds>, true},
    {"car-capacity", BonusType::CarCapacity, OneOf<CarKinds>, true},
    {"car-level", BonusType::CarLevel, OneOf<CarKinds>, false},
};

/// Answers the bonus's line.
int WriteBonus(const Record& staff, Table& bonuses) {
    Values values = staff.Read("bonus");
    const Bonus& bonus = values.NextOf(Bonuses);
    const Ints targets = bonus.readTargets(values);
    values.End();
    // The code is compared before back() is called, because the list from NoTargets is empty and
    // has no last element. `object-rating any use-time` ends in UseTime and so needs a positive
    // value, while the same bonus on another rating does not.
    const bool isFactor =
        bonus.isFactor || (bonus.code == BonusType::ObjectRating && targets.back() == UseTime);

    // The size before the append is the new row's line: with 4 rows there, this one becomes number
    // 4. It differs from the character's id, as only staff add rows here.
    const int id = static_cast<int>(bonuses.size());
    bonuses.emplace_back(id) << staff.GetText("bonus-name") << bonus.code << targets
                             << staff.GetPair("bonus-value", isFactor ? Positive : Range{})
                             << staff.GetNumber("top-level", {1, 99})
                             << staff.GetNumber("training-rate", Positive) << staff.GetText("bonus-text")
                             << InProfile::No;
    return id;
}

/// Answers the rewards' line.
int WriteLevelRewards(const Record& passenger, Table& rewards) {
    std::vector<CommandList> choices;
    // Each reward level gets a list, even an empty one, so that a list's place tells which level
    // it belongs to.
    for (const int level : CommandChoiceTable::RewardLevels) {
        CommandList& commands = choices.emplace_back();
        for (Values& values : passenger.ReadAll("at-level-" + std::to_string(level))) {
            commands.push_back(ReadLevelReward(values));
            // The reward itself does not say who is recommended; that is in the `recommends`
            // field, which WriteCharacter puts into the passenger's row.
            if (commands.back().code == Command::Recommend && !passenger.Has("recommends"))
                passenger.Refuse("add recommends: whom it makes hireable");
        }
    }
    const int id = static_cast<int>(rewards.size());
    rewards.emplace_back(id) << choices << InProfile::No;
    return id;
}

/// An occasion that never comes for a character has its first speech.
Ints WriteSpeeches(const Record& character, Role role, Dialogs& dialogs) {
    // These conditions read as "if, then": the left side lets other roles pass, and the right side
    // is what this role needs.
    character.Require(role != Role::Passenger || character.Has("on-arrival"),
                      "add on-arrival: its first words");
    character.Require(role != Role::Staff || (character.Has("on-hiring") && character.Has("on-leaving")),
                      "add what it says on-hiring and on-leaving");
    character.Require(character.Has("recommends") == character.Has("on-recommending"),
                      "recommends and on-recommending go together");
    Ints speeches;
    for (const char* occasion : Occasions) {
        // The placeholder keeps the places in step with Occasions when an occasion is skipped. A
        // speech found below overwrites it.
        speeches.push_back(None);
        if (!character.Has(occasion)) continue;
        Values values = character.Read(occasion);
        speeches.back() = dialogs.Add(character, character.id, values);
    }
    // Fills the gaps with the first real speech: {None, 7, 8, None} becomes {7, 7, 8, 7}. A
    // character that says nothing at all, which is possible for one that is neither passenger nor
    // staff, gets 0 in all places.
    const auto first = std::ranges::find_if(speeches, [](int speech) { return speech != None; });
    std::ranges::replace(speeches, None, first == speeches.end() ? 0 : int{*first});
    return speeches;
}

// Checks which flags may stand together with the role and with `recommends`, then answers all of
// them in one number. The flag attendant is open to any role.
int ReadFlags(const Record& character, Role role) {
    using enum CharacterFlag;
    const auto has = [&](CharacterFlag flag) { return character.HasFlag(CharacterFlags, flag); };
    character.Require(
        role == Role::Passenger || !(has(StartsKnown) || has(StartsRecommending) || has(StartsResident)),
        "these flags are for passengers");
    character.Require(!has(StartsRecommending) || character.Has("recommends"), "add recommends");
    return character.GetFlags(CharacterFlags);
}

// Appends the middle columns of the character's row, so it has to be called after the picture
// columns and before the grid that follows them.
void WriteNeeds(const Record& character, Row& row) {
    constexpr Range Wealth{0, 10'000'000}, Budget{1, 1'000'000}, Hours{0, 23};
    row << character.GetNumber("experience-rate", {}, 0) << character.GetGrowth("goal", Positive, 1)
        << character.GetGrowth("stamina", Positive, 1) << character.GetGrowth("wealth", Wealth, 0)
        << character.GetGrowth("budget", Budget, 1) << character.GetGrowth("wage", {}, 0)
        << character.GetNumber("hiring-cost", {}, 0) << Ints{} << character.GetGrowth("hours", Hours, 0);
}

Row WriteCharacter(const Catalogue& catalogue, const Record& character, const MapPictures::Character& picture,
                   Dialogs& dialogs, TableSet& set) {
    // The role decides which side tables get a row: a bonus for staff, level rewards for a
    // passenger. The other column holds None, and a character without a role has None in both.
    const Role role = character.GetCode("role", Roles, Role::None);
    Row row(character.id);
    row << character.GetText("name", PersonNameLetters)
        << character.GetCode("group", Groups, PassengerGroup::Students)
        << character.GetCode("gender", Genders, Gender::Men) << role
        << character.GetCode("interest", Interests, Interest::None)
        << character.GetCode("season", Seasons, Season::Spring) << Unused
        << (role == Role::Staff ? WriteBonus(character, set.staffBonuses) : None)
        << IdOf(FindCharacter(character, "recommends", Role::Staff))
        << (role == Role::Passenger ? WriteLevelRewards(character, set.levelRewards) : None)
        << WriteSpeeches(character, role, dialogs) << character.GetText("motto", MottoLetters)
        << picture.image << picture.icon;
    WriteNeeds(character, row);
    // The parentheses around the stage count and the weight matter: they make one weight for each
    // stage, so 3 stages and a weight of 5 give {5, 5, 5}. Braces would make a list of just those
    // two numbers.
    return row << Grid{} << Ints{} << ReadFlags(character, role)
               << Ints(catalogue.All("stage").size(), character.GetNumber("comes-at-weight", {}, 0))
               << InProfile::No;
}

// Holds the rules that no single record can show, because they count or compare characters.
void CheckCast(const Catalogue& catalogue) {
    using enum CharacterFlag;
    // Counts the characters that have all the given flags at once, so {StartsKnown,
    // StartsResident} needs both on the same one.
    const auto countWith = [&](std::initializer_list<CharacterFlag> flags) {
        return catalogue.Count("character", [&](const Record& one) {
            return std::ranges::all_of(flags,
                                       [&](CharacterFlag flag) { return one.HasFlag(CharacterFlags, flag); });
        });
    };
    catalogue.Require(countWith({StartsKnown}) >= 2, "the first crew needs two passengers with starts-known");
    catalogue.Require(countWith({StartsKnown, StartsResident}) > 0,
                      "a known passenger must be starts-resident");
    catalogue.Require(countWith({StartsRecommending}) > 0, "a passenger must be starts-recommending");
    catalogue.Require(countWith({Attendant}) == 1, "exactly one character is the attendant");

    // The defaults for group and gender must stay the same as in WriteCharacter. Otherwise a
    // record that leaves them out would be counted here as someone other than the row describes.
    const auto fillsMixes = [](const Record& one) {
        return one.HasFlag(CharacterFlags, StartsKnown) &&
               one.GetCode("group", Groups, PassengerGroup::Students) == PassengerGroup::Students &&
               one.GetCode("gender", Genders, Gender::Men) == Gender::Men;
    };
    catalogue.Require(catalogue.Count("character", fillsMixes) > 0,
                      "one of the students' men must be starts-known");

    // Compares records by address. The insert answers false when an earlier character already
    // recommends the same one, so each can be recommended once at most.
    std::set<const Record*> recommended;
    for (const Record& character : catalogue.All("character"))
        if (const Record* staff = character.FindRecord("recommends", "character"))
            character.Require(recommended.insert(staff).second, "another recommends " + staff->key + " too");
}

}  // namespace

void ConvertPeople(const Catalogue& catalogue, const MapPictures& pictures, Dialogs& dialogs, TableSet& set) {
    CheckCast(catalogue);
    for (const Record& character : catalogue.All("character"))
        set.characters.push_back(
            WriteCharacter(catalogue, character, pictures.characters.at(character.id), dialogs, set));
}

}  // namespace tables
