#include <algorithm>
#include <set>

#include "tools/painter/MapPacks.h"
#include "tools/tables/Catalogue.h"
#include "tools/tables/Dialogs.h"
#include "tools/tables/Statements.h"
#include "tools/tables/TableSet.h"
#include "tools/tables/Words.h"

namespace tables {

namespace {

constexpr int PersonNameLetters = 12, MottoLetters = 38;
constexpr int RewardLevels[] = {3, 5, 10, 20, 30, 40, 50, 60, 70, 80, 90, 99};
constexpr const char* Occasions[] = {"on-arrival", "on-hiring", "on-leaving", "on-recommending"};

constexpr int StartsMet = 1, StartsRecommending = 2, StartsResident = 4, Attendant = 16;
constexpr int PassengerFlags = StartsMet | StartsRecommending | StartsResident;
constexpr Word CharacterFlags[] = {{"starts-known", StartsMet},
                                   {"starts-recommending", StartsRecommending},
                                   {"starts-resident", StartsResident},
                                   {"attendant", Attendant}};

constexpr Word PriceKinds[] = {{"objects", 0},
                               {"goods", 1},
                               {"cars", 2},
                               {"hidden-goods", 3},
                               {"extensions", 4},
                               {"areas", 5},
                               {"floors", 6}};

int NextCodeOrAny(Values& values, Vocabulary words) {
    return values.Take("any") ? None : values.NextCode(words);
}

Ints NoTargets(Values&) {
    return {};
}

template <const auto& Words>
Ints OneOf(Values& values) {
    return {values.NextCode(Words)};
}

Ints SomeObjects(Values& values) {
    Ints objects;
    do objects.push_back(values.NextRecord("object").id);
    while (!values.AtEnd());
    return objects;
}

Ints SomePassengers(Values& values) {
    const Ints targets{NextCodeOrAny(values, Groups), NextCodeOrAny(values, Genders)};
    if (targets == Ints{None, None}) values.Refuse("name a group or a gender");
    return targets;
}

constexpr int UseTime = 6;

Ints SomeRating(Values& values) {
    return {NextCodeOrAny(values, Interests),
            values.Take("use-time") ? UseTime : values.NextCode(RaisedRatings)};
}

struct BonusType {
    std::string_view name;
    int code;
    Ints (*readTargets)(Values&);
    bool isFactor;  // 100 changes nothing, and 0 would stop what it scales
};

constexpr BonusType BonusTypes[] = {
    {"project-speed", 1, OneOf<ProjectCategories>, true},
    {"object-animation", 2, SomeObjects, true},
    {"object-walk-speed", 3, SomeObjects, true},
    {"fewer-delays", 4, NoTargets, false},
    {"walk-speed", 5, SomePassengers, true},
    {"budget-and-stamina", 6, SomePassengers, true},
    {"fare", 7, SomePassengers, false},
    {"satisfaction", 8, SomePassengers, true},
    {"discount", 9, OneOf<PriceKinds>, true},
    {"object-rating", 10, SomeRating, false},
    {"car-speed", 11, OneOf<CarKinds>, true},
    {"car-capacity", 12, OneOf<CarKinds>, true},
    {"car-level", 13, OneOf<CarKinds>, false},
};

/// Answers the bonus's line.
int WriteBonus(const Record& staff, Table& bonuses) {
    Values values = staff.Read("bonus");
    const auto type = std::ranges::find(BonusTypes, values.NextWord("a kind of bonus"), &BonusType::name);
    if (type == std::end(BonusTypes)) values.Refuse("the README beside the tables lists the kinds of bonus");
    const Ints targets = type->readTargets(values);
    values.End();
    const bool isFactor = type->isFactor || (type->readTargets == SomeRating && targets.back() == UseTime);

    const int id = static_cast<int>(bonuses.size());
    bonuses.emplace_back(id) << staff.GetText("bonus-name") << type->code << targets
                             << staff.GetPair("bonus-value", isFactor ? Positive : Range{})
                             << staff.GetNumber("top-level", {1, 99})
                             << staff.GetNumber("training-rate", Positive) << staff.GetText("bonus-text")
                             << InProfile::No;
    return id;
}

/// Answers the rewards' line.
int WriteLevelRewards(const Record& passenger, Table& rewards) {
    std::vector<Grid> choices;
    for (const int level : RewardLevels) {
        Grid& commands = choices.emplace_back();
        for (Values& values : passenger.ReadAll("at-level-" + std::to_string(level))) {
            commands.push_back(ReadLevelReward(values));
            if (commands.back()[0] == Command::Recommend && !passenger.Has("recommends"))
                passenger.Refuse("add recommends: whom it makes hireable");
        }
    }
    const int id = static_cast<int>(rewards.size());
    rewards.emplace_back(id) << choices << InProfile::No;
    return id;
}

/// An occasion that never comes for a character has its first speech.
Ints WriteSpeeches(const Record& character, int role, Dialogs& dialogs) {
    character.Require(role != Passenger || character.Has("on-arrival"), "add on-arrival: its first words");
    character.Require(role != Staff || (character.Has("on-hiring") && character.Has("on-leaving")),
                      "add what it says on-hiring and on-leaving");
    character.Require(character.Has("recommends") == character.Has("on-recommending"),
                      "recommends and on-recommending go together");
    Ints speeches;
    for (const char* occasion : Occasions) {
        speeches.push_back(None);
        if (!character.Has(occasion)) continue;
        Values values = character.Read(occasion);
        speeches.back() = dialogs.Add(character.id, values);
    }
    const auto first = std::ranges::find_if(speeches, [](int speech) { return speech != None; });
    std::ranges::replace(speeches, None, first == speeches.end() ? 0 : int{*first});
    return speeches;
}

int ReadFlags(const Record& character, int role) {
    const int flags = character.GetFlags(CharacterFlags);
    character.Require(role == Passenger || !(flags & PassengerFlags), "these flags are for passengers");
    character.Require(!(flags & StartsRecommending) || character.Has("recommends"), "add recommends");
    return flags;
}

void WriteNeeds(const Record& character, Row& row) {
    constexpr Range Wealth{0, 10'000'000}, Budget{1, 1'000'000}, Hours{0, 23};
    row << character.GetNumber("experience-rate", {}, 0) << character.GetGrowth("goal", Positive, 1)
        << character.GetGrowth("stamina", Positive, 1) << character.GetGrowth("wealth", Wealth, 0)
        << character.GetGrowth("budget", Budget, 1) << character.GetGrowth("wage", {}, 0)
        << character.GetNumber("hiring-cost", {}, 0) << Ints{} << character.GetGrowth("hours", Hours, 0);
}

Row WriteCharacter(const Catalogue& catalogue, const Record& character, const MapPictures::Character& picture,
                   Dialogs& dialogs, TableSet& set) {
    const int role = character.GetCode("role", Roles, Nobody);
    Row row(character.id);
    row << character.GetText("name", PersonNameLetters) << character.GetCode("group", Groups, 0)
        << character.GetCode("gender", Genders, 0) << role << character.GetCode("interest", Interests, 0)
        << character.GetCode("season", Seasons, 0) << Unused
        << (role == Staff ? WriteBonus(character, set.staffBonuses) : None)
        << IdOf(FindCharacter(character, "recommends", Staff))
        << (role == Passenger ? WriteLevelRewards(character, set.levelRewards) : None)
        << WriteSpeeches(character, role, dialogs) << character.GetText("motto", MottoLetters)
        << picture.image << picture.icon;
    WriteNeeds(character, row);
    return row << Grid{} << Ints{} << ReadFlags(character, role)
               << Ints(catalogue.All("stage").size(), character.GetNumber("comes-at-weight", {}, 0))
               << InProfile::No;
}

void CheckCast(const Catalogue& catalogue) {
    const auto countWith = [&](int flags) {
        return catalogue.Count(
            "character", [&](const Record& one) { return (one.GetFlags(CharacterFlags) & flags) == flags; });
    };
    catalogue.Require(countWith(StartsMet) >= 2, "the first crew needs two passengers with starts-known");
    catalogue.Require(countWith(StartsMet | StartsResident) > 0, "a known passenger must be starts-resident");
    catalogue.Require(countWith(StartsRecommending) > 0, "a passenger must be starts-recommending");
    catalogue.Require(countWith(Attendant) == 1, "exactly one character is the attendant");

    const auto fillsMixes = [](const Record& one) {
        return (one.GetFlags(CharacterFlags) & StartsMet) && one.GetCode("group", Groups, 0) == 0 &&
               one.GetCode("gender", Genders, 0) == 0;
    };
    catalogue.Require(catalogue.Count("character", fillsMixes) > 0,
                      "one of the students' men must be starts-known");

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
