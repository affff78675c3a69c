#include <algorithm>

#include "game/data/ids/Remark.h"
#include "game/data/station/ObjectDefinition.h"
#include "tools/painter/MapPacks.h"
#include "tools/tables/Catalogue.h"
#include "tools/tables/GoodsTraits.h"
#include "tools/tables/ObjectTraits.h"
#include "tools/tables/Statements.h"
#include "tools/tables/TableSet.h"
#include "tools/tables/Words.h"

namespace tables {

namespace {

constexpr int ObjectNameLetters = 14, FloorHeight = 12, MostShelves = 10;

constexpr Word<BuildTab> Tabs[] = {{"shops", BuildTab::Shops},
                                   {"services", BuildTab::Services},
                                   {"decor", BuildTab::Decor},
                                   {"ways", BuildTab::Ways}};
constexpr Word<IncomeKind> Incomes[] = {
    {"coins", IncomeKind::Money}, {"goodwill", IncomeKind::Goodwill}, {"points", IncomeKind::Points}};
constexpr Word<FloorNeed> Floors[] = {
    {"platform", FloorNeed::Platform}, {"hall", FloorNeed::Hall}, {"any", FloorNeed::Any}};

constexpr Word<UseStep> UseSteps[] = {{"remark", UseStep::Emote},
                                      {"act", UseStep::Act},
                                      {"stay", UseStep::WaitUseTime},
                                      {"wait", UseStep::Wait}};
constexpr Word<UseAction> Actions[] = {{"reach", UseAction::Reach},
                                       {"consume", UseAction::Consume},
                                       {"sit", UseAction::Sit},
                                       {"admire", UseAction::Admire}};
constexpr Word<int> Remarks[] = {{"any-minute", Remark::Waiting1},
                                 {"is-it-late", Remark::Waiting2},
                                 {"nice-day", Remark::Waiting3},
                                 {"la-la-la", Remark::Waiting4},
                                 {"here-we-are", Remark::Arrived1},
                                 {"at-last", Remark::Arrived2},
                                 {"which-way", Remark::Arrived3}};

Ints ReadUseStep(Values& values) {
    const UseStep step = values.NextCode(UseSteps);
    Ints row{Unused, ToIndex(step)};
    if (step == UseStep::Act) {
        row.push_back(ToIndex(values.NextCode(Actions)));
    } else if (step == UseStep::Wait) {
        row.push_back(values.NextNumber(Positive));
    } else {
        do row.push_back(values.NextCode(Remarks));
        while (!values.AtEnd());
    }
    values.End();
    return row;
}

Grid ReadUseScript(const Record& object, const ObjectTraits& traits) {
    Grid script;
    for (Values& values : object.ReadAll("use")) script.push_back(ReadUseStep(values));
    if (!traits.IsUsable()) {
        object.Require(script.empty(), "nobody can use it, so it has no field use");
        return script;
    }
    const auto has = [&](UseStep step) {
        return std::ranges::any_of(script, [&](const Ints& row) { return row[1] == ToIndex(step); });
    };
    object.Require(has(UseStep::Act) || has(UseStep::WaitUseTime) || has(UseStep::Wait),
                   "add a use that takes time: act, stay or wait");
    object.Require(!has(UseStep::WaitUseTime) || object.Has("use-steps"),
                   "add use-steps: how long its users stay");
    object.Require(traits.userSlots > 0, "add users: how many can use it at once");
    script.push_back({Unused, ToIndex(UseStep::End)});
    return script;
}

Grid ReadRatingRanges(const Record& object) {
    Grid ranges;
    for (const Rating rating : AllRatings) {
        const Range range = rating == Rating::Shelves ? Range{0, MostShelves} : Range{};
        const Growth growth = object.GetGrowth(NameOf(rating, Ratings), range, 0);
        ranges.push_back({growth.first, growth.last});
    }
    return ranges;
}

/// A number, or a word for -1.
int ReadCount(const Record& object, std::string_view name, std::string_view endless, int fallback) {
    if (!object.Has(name)) return fallback;
    return object.Read(name).Take(endless) ? None : object.GetNumber(name, {0, 999});
}

void CheckLink(const Catalogue& catalogue, const Record& object, const ObjectTraits& traits) {
    object.Require(traits.width == 2 && traits.depth == 2, "stairs and lifts have size 2");
    if (traits.kind == ObjectKind::Lift) {
        object.Require(traits.Has(ObjectFlag::TwoFacings), "a lift has the flag two-facings");
        return;
    }
    const Record* upperEnd = catalogue.Find("object", object.id + 1);
    object.Require(upperEnd, "the next number belongs to its upper end");
    const ObjectTraits upper = ReadTraits(*upperEnd);
    const int depth = traits.Has(ObjectFlag::Escalator) ? 1 : 2;
    upperEnd->Require(upper.kind == ObjectKind::Stairs && upper.width == 2 && upper.depth == depth &&
                          upper.height == 0 && !upper.Has(ObjectFlag::InBuildMenu),
                      "an upper end is of the kind stairs, has size 2 " + std::to_string(depth) +
                          " and no height, and isn't in the build menu");
}

void CheckShape(const Catalogue& catalogue, const Record& object, const ObjectTraits& traits) {
    if (traits.kind == ObjectKind::Facility)
        object.Require(traits.width == traits.depth && traits.width != 3, "a facility has size 1, 2 or 4");
    if (!traits.Has(ObjectFlag::InBuildMenu)) return;
    object.Require(object.Has("tab"), "add tab: where it stands in the build menu");
    object.Require(traits.height == FloorHeight, "what the player builds stands at height 12");
    if (traits.kind == ObjectKind::Stairs || traits.kind == ObjectKind::Lift)
        CheckLink(catalogue, object, traits);
}

bool IsUndemanding(const Record& tenant) {
    return tenant.GetNumber("needs-points", {}, 0) == 0 && tenant.GetNumber("needs-appeal", {}, 0) == 0;
}

void CheckRent(const Catalogue& catalogue, const Record& object, const ObjectTraits& traits) {
    if (object.GetGrowth("rent", {}, 0).last == 0) return;
    object.Require(traits.width > 1, "what is to let has size 2 or 4");
    object.GetNumber("build-steps", Positive);
    const Trade trade = object.GetCode("trade", Trades);
    const auto movesIn = [&](const Record& tenant) {
        return tenant.GetCode("trade", Trades) == trade && IsUndemanding(tenant);
    };
    object.Require(catalogue.Count("tenant", movesIn) > 0, "its trade needs a tenant without demands");
}

int ReadGoodsTier(const Catalogue& catalogue, const Record& object) {
    const int highest = object.GetNumber("finds", {}, 0);
    for (int tier = std::max(highest - 2, 1); tier <= highest; ++tier) {
        const auto isFound = [&](const Record& goods) { return GetTier(goods) == tier && IsFindable(goods); };
        object.Require(catalogue.Count("goods", isFound) > 0,
                       "there are no findable goods of tier " + std::to_string(tier));
    }
    return highest;
}

void WriteLevels(const Record& object, Row& row) {
    const int maxLevel = object.GetNumber("max-level", Positive, 1);
    const Record* regular = FindCharacter(object, "regular", Role::Passenger);
    object.Require(regular || maxLevel == 1, "add regular: the passenger whose visits raise its level");
    row << maxLevel << IdOf(regular) << object.GetNumber("level-uses", {25}, 100);
}

void WriteSupply(const Record& object, Row& row) {
    const int owned = ReadCount(object, "owned", "uncounted", None);
    row << owned << object.GetNumber("most-owned", {owned}, std::max(owned, 0))
        << object.GetNumber("restock-every", {}, 0);
}

Row WriteObject(const Catalogue& catalogue, const Record& object, const MapPictures::Object& picture) {
    const ObjectTraits traits = ReadTraits(object);
    CheckShape(catalogue, object, traits);
    CheckRent(catalogue, object, traits);

    Row row(object.id);
    row << object.GetText("name", ObjectNameLetters) << traits.kind
        << object.GetCode("tab", Tabs, BuildTab::None) << picture.animation << picture.glowAnimation
        << ReadUseScript(object, traits) << traits.width << traits.depth << traits.height
        << object.GetCode("interest", Interests, Interest::None)
        << object.GetNumber("interest-strength", {}, 0);
    WriteLevels(object, row);
    row << (object.Has("description") ? object.GetText("description") : NoText)
        << object.GetNumber("refills-budget", Percent, 0) << object.GetNumber("refills-stamina", Percent, 0)
        << object.GetNumber("stamina-cost", {}, 0) << ReadCount(object, "queue", "endless", 0)
        << object.GetNumbers("cost", 2) << ReadRatingRanges(object)
        << object.GetGrowth("platform-fare", {}, 0)
        << object.GetAmounts("season-appeal", Seasons, SeasonCount) << object.GetNumber("build-steps", {}, 0)
        << traits.userSlots << object.GetNumber("path-cost", {1, 4999}, 1)
        << object.GetPair("use-steps", Positive, 0) << object.GetNumber("walk-speed", Positive, 100);
    WriteSupply(object, row);
    row << object.GetCode("earns", Incomes, IncomeKind::None)
        << object.GetNumber("pennies-per-unit", Positive, 1) << ReadGoodsTier(catalogue, object)
        << object.GetCode("trade", Trades, Trade::None) << object.GetCode("floor", Floors, FloorNeed::Any)
        << object.GetAmounts("aura", NeighbourRatings, RatingCount) << traits.flags << InProfile::No;
    return row;
}

void WriteNeighbours(const Record& object, Table& neighbours) {
    for (Values& values : object.ReadAll("beside")) {
        const Record& neighbour = values.NextRecord("object");
        if (!ReadTraits(object).IsRated()) values.Refuse(object.key + " has no ratings to change");
        if (!ReadTraits(neighbour).Has(ObjectFlag::IsObject)) values.Refuse(neighbour.key + " is a tile");
        const Rating rating = values.NextCode(NeighbourRatings);
        const int amount = values.NextNumber(AnyNumber);
        if (amount == 0) values.Refuse("0 changes nothing");
        const int flags = values.Take("halved") ? ToIndex(EffectFlag::HalvedAtDistance) : 0;
        values.End();
        neighbours.emplace_back(static_cast<int>(neighbours.size()))
            << object.id << neighbour.id << rating << amount << flags;
    }
}

Row WriteTenant(const Record& tenant) {
    return Row(tenant.id) << tenant.GetText("name") << tenant.GetRecord("owner", "character").id
                          << tenant.GetCode("trade", Trades) << tenant.GetNumber("stars", {1, 3})
                          << tenant.GetAmounts("raises", RaisedRatings, RatingCount)
                          << tenant.GetNumber("needs-points", {}, 0)
                          << tenant.GetNumber("needs-appeal", {}, 0) << NoText << InProfile::No;
}

/// The game finds these by their kind or flag.
void CheckOneOfEach(const Catalogue& catalogue) {
    const auto requireOne = [&](const std::string& what, auto matches) {
        const int count =
            catalogue.Count("object", [&](const Record& object) { return matches(ReadTraits(object)); });
        catalogue.Require(count == 1, "exactly one object has the " + what);
    };
    for (const ObjectKind kind : {ObjectKind::Unbuilt, ObjectKind::Hall})
        requireOne("kind " + NameOf(kind, ObjectKinds),
                   [&](const ObjectTraits& traits) { return traits.kind == kind; });
    using enum ObjectFlag;
    for (const ObjectFlag flag : {BareGround, ClosedArea, FloorOpening, RemoveTool})
        requireOne("flag " + NameOf(flag, ObjectFlags),
                   [&](const ObjectTraits& traits) { return traits.Has(flag); });
}

}  // namespace

void ConvertObjects(const Catalogue& catalogue, const MapPictures& pictures, TableSet& set) {
    CheckOneOfEach(catalogue);
    for (const Record& object : catalogue.All("object")) {
        set.objects.push_back(WriteObject(catalogue, object, pictures.objects.at(object.id)));
        WriteNeighbours(object, set.neighbours);
    }
    for (const Record& tenant : catalogue.All("tenant")) set.tenants.push_back(WriteTenant(tenant));
}

}  // namespace tables
