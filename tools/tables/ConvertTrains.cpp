/*
 * Turns the car, line and charter records of the catalogue into rows of three tables.
 * ConvertTrains drives it: for each kind it first checks the rules that span several records, then
 * writes one row per record. The Write functions check the rules within a record while they read
 * it, and a line's row also draws on the stages, which say how much reputation it needs there.
 * Columns have no names in a row, so their order must match what reads the table: one added,
 * dropped or moved shifts all behind it.
 */
#include <algorithm>
#include <set>

#include "game/data/ids/RecordIds.h"
#include "game/data/trains/MapSpotDefinition.h"
#include "game/data/trains/TrainServiceDefinition.h"
#include "tools/painter/MapPacks.h"
#include "tools/tables/Catalogue.h"
#include "tools/tables/Statements.h"
#include "tools/tables/TableSet.h"
#include "tools/tables/Words.h"

namespace tables {

namespace {

// GetFlags ORs these codes into one number, which goes into the row, so each flag needs a bit of
// its own. The same holds for the two lists below.
constexpr Word<CarFlag> CarFlags[] = {{"placeholder", CarFlag::Placeholder},
                                      {"starts-unlocked", CarFlag::StartsUnlocked},
                                      {"locomotive", CarFlag::Locomotive}};
constexpr Word<LineFlag> LineFlags[] = {{"starts-unlocked", LineFlag::StartsUnlocked},
                                        {"underground", LineFlag::Underground}};
constexpr Word<CharterFlag> CharterFlags[] = {{"starts-unlocked", CharterFlag::StartsUnlocked}};

/// Who comes: six weights, for the men and the women of students, workers and seniors.
Grid ReadMix(const Record& record, Range range) {
    Values values = record.Read("mix");
    Grid mix(OrdinaryGroups.size());
    // Braces evaluate from left to right, so the first number of a pair is the men's. `mix 1 2 3 4
    // 5 6` becomes {1, 2}, {3, 4}, {5, 6}.
    for (Ints& group : mix) group = {values.NextNumber(range), values.NextNumber(range)};
    values.End();
    return mix;
}

bool IsPlaceholder(const Record& car) {
    return car.HasFlag(CarFlags, CarFlag::Placeholder);
}

// One grid per door layout, with a pair of coordinates per door. As each list is written behind
// its count, a single layout with doors at 3,4 and 5,4 takes the columns 1 2 2 3 4 2 5 4.
std::vector<Grid> WriteDoors(const Record& car, const MapPictures::Car& picture) {
    std::vector<Grid> layouts;
    for (const auto& doors : picture.doorLayouts) {
        car.Require(!doors.empty() || car.HasFlag(CarFlags, CarFlag::Locomotive) || IsPlaceholder(car),
                    "its model has no door, so it would carry nobody");
        Grid& layout = layouts.emplace_back();
        for (const auto& [x, y] : doors) layout.push_back({x, y});
    }
    return layouts;
}

Row WriteCar(const Record& car, const MapPictures::Car& picture) {
    constexpr int FrameWhenAlone = 2;  // the cab looks at the viewer
    // Read ahead of the row because it is also the upper bound of first-level. Where both fields
    // are missing, both are 1.
    const int maxLevel = car.GetNumber("max-level", Positive, 1);
    // Each growth fills two columns, the lowest level's value and then the highest's. The cost
    // stops at a hundredth of the greatest number, so that a hundred times the cost still stays
    // within the range.
    return Row(car.id) << car.GetCode("kind", CarKinds) << car.GetText("name") << picture.bodyAnimation
                       << picture.bodyImage << picture.litImage << car.GetNumber("interval-steps")
                       << car.GetGrowth("speed") << car.GetGrowth("capacity")
                       << car.GetNumber("first-level", {1, maxLevel}, 1) << maxLevel
                       << car.GetGrowth("fare-bonus", {}, 0) << ReadMix(car, Positive)
                       << car.GetNumber("cost", {2, Range{}.most / 100}) << car.GetNumber("owned", {}, 0)
                       << FrameWhenAlone << WriteDoors(car, picture) << picture.iconColumn << picture.iconRow
                       << car.GetFlags(CarFlags) << InProfile::No;
}

void CheckCars(const Catalogue& catalogue) {
    const Record& starter = catalogue.Get("car", CarId::Starter);
    // Compares the whole set of flags instead of asking for one, so any further flag on the
    // starter is refused too.
    starter.Require(starter.GetFlags(CarFlags) == ToIndex(CarFlag::StartsUnlocked) &&
                        starter.GetCode("kind", CarKinds) != CarKind::Metro,
                    "it is every new platform's train: starts-unlocked, no other flag, and no metro");
    catalogue.Require(catalogue.Count("car", IsPlaceholder) == 1, "exactly one car is the placeholder");
}

bool StartsUnlocked(const Record& line) {
    return line.HasFlag(LineFlags, LineFlag::StartsUnlocked);
}

/// The stages list their lines: `line market-loop 40`.
Ints ReadReputationNeeded(const Catalogue& catalogue, const Record& line) {
    Ints needed;
    // Gives one number per stage, in the catalogue's order, and 0 where the stage doesn't list the
    // line. With three stages of which the second alone has `line market-loop 40`, that line gets
    // 0, 40, 0.
    for (const Record& stage : catalogue.All("stage")) {
        needed.push_back(0);
        for (Values& values : stage.ReadAll("line")) {
            // Compares addresses, as the line passed in and the one found by its key are the same
            // record of the catalogue. Entries of other lines are still read to their end.
            const bool isThis = &values.NextRecord("line") == &line;
            const int reputation = values.NextNumber(Positive);
            values.End();
            if (isThis) needed.back() = reputation;
        }
        stage.Require(needed.back() > 0 || !StartsUnlocked(line),
                      "add the line " + line.key + ", which starts unlocked everywhere");
    }
    return needed;
}

Row WriteLine(const Catalogue& catalogue, const Record& line) {
    const Growth hours = line.GetGrowth("hours", {0, 24});
    // GetGrowth already refuses falling hours such as `22 2`; this also refuses equal ones, and
    // with them a single number, which counts for both.
    line.Require(hours.first < hours.last, "its hours end before they begin");
    const Growth fare = line.GetGrowth("fare");
    // `200 300` just passes and `200 299` doesn't. A single fare has a difference of 0 and is
    // refused.
    line.Require(fare.last - fare.first >= 100, "its top fare must be at least 100 above the lowest");
    const Grid mix = ReadMix(line, {});
    line.Require(std::ranges::any_of(mix, [](const Ints& group) { return std::ranges::max(group) >= 2; }),
                 "a weight of its mix must be 2 or more, as a misfit halves them");
    // Indexed by the code of the interest, with 0 for those not named. The row leaves out the slot
    // of code 0, so code 1 comes first in its list.
    const Ints gains = line.GetAmounts("brings", Interests, InterestCount);

    // NoText and Unused hold the places of columns that the game drops; without them the later
    // columns would move.
    return Row(line.id) << line.GetText("name") << NoText << Unused << line.GetNumber("dispatch-steps", {2})
                        << hours << line.GetNumber("stars", {0, 5})
                        << line.GetNumber("capacity-cap", Positive) << fare
                        << line.GetNumber("facilities-for-full", Positive)
                        << line.GetNumber("appeal-for-full", Positive) << mix
                        << Ints(gains.begin() + 1, gains.end()) << ReadReputationNeeded(catalogue, line)
                        << line.GetFlags(LineFlags) << InProfile::No;
}

int GetMonthIndex(const Record& charter) {
    return charter.GetNumber("month", {1, 12}) - 1;
}

Row WriteCharter(const Record& charter) {
    const Record* guest = FindCharacter(charter, "guest", Role::Passenger);
    // A missing guest is null and fails here before it is looked into. A guest without a group
    // counts as a student and fails as well. Refuse doesn't return, so the row below can use the
    // guest's id.
    charter.Require(
        guest && guest->GetCode("group", Groups, PassengerGroup::Students) == PassengerGroup::Celebrities,
        "its guest must be one of the stars");
    return Row(charter.id) << charter.GetText("name") << Unused << GetMonthIndex(charter)
                           << charter.GetCode("currency", Currencies, Currency::Money)
                           << charter.GetGrowth("cost") << charter.GetCode("group", OrdinaryGroups)
                           << charter.GetCode("gender", Genders) << charter.GetGrowth("riders", Positive)
                           << charter.GetCode("interest", Interests)
                           << charter.GetGrowth("interest-needed", Positive) << guest->id
                           << charter.GetText("description") << charter.GetFlags(CharterFlags);
}

void CheckCharterMonths(const Catalogue& catalogue) {
    std::set<int> months, seasons;
    for (const Record& charter : catalogue.All("charter")) {
        const int month = GetMonthIndex(charter);
        // The insertion fails if the month is taken already, so there can be at most twelve
        // charters.
        charter.Require(months.insert(month).second, "another charter has this month");
        // Moves December in front of January, so that seasons are blocks of three: index 11
        // (December) gives 12 % 12 / 3 = 0, as do 0 and 1, while 2 (March) gives 3 / 3 = 1 and 10
        // (November) gives 11 / 3 = 3.
        seasons.insert((month + 1) % 12 / 3);
    }
    catalogue.Require(seasons.size() == SeasonCount, "every season needs a charter");
}

}  // namespace

void ConvertTrains(const Catalogue& catalogue, const MapPictures& pictures, TableSet& set) {
    CheckCars(catalogue);
    for (const Record& car : catalogue.All("car"))
        set.cars.push_back(WriteCar(car, pictures.cars.at(car.id)));

    // ReadReputationNeeded makes every stage list such a line.
    catalogue.Require(catalogue.Count("line", StartsUnlocked) > 0, "a line must be starts-unlocked");
    for (const Record& line : catalogue.All("line")) set.lines.push_back(WriteLine(catalogue, line));

    CheckCharterMonths(catalogue);
    for (const Record& charter : catalogue.All("charter")) set.charters.push_back(WriteCharter(charter));
}

}  // namespace tables
