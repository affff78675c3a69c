/*
 * Reads conditions, commands and level rewards into rows of a code and its operands, which are
 * plain numbers. Tables pair each word with its code and with a function that reads what follows
 * the word; the three public readers find the entry, and ReadOperands runs its function. These
 * functions append to one list, so the order in which they read is the order of the operands in
 * the row. NextCharacter and FindCharacter serve other converters too and hold a character to the
 * role that is asked for.
 */
#include "tools/tables/Statements.h"

#include <algorithm>

#include "game/data/ids/DialogId.h"
#include "tools/tables/Words.h"

namespace tables {

namespace {

/// Reads what follows the word of a condition or command.
using Operands = void (*)(Values& values, Ints& operands);

// An entry of the tables below. The reader is a plain function pointer, so that one type covers
// them all and the tables can be constants; that is why ranges and kinds are template arguments
// and not parameters.
template <typename Code>
struct Statement {
    std::string_view name;
    Code code;
    Operands operands;
    // False unless an entry says otherwise, so a new condition is closed to projects until it is
    // marked.
    bool suitsProjects = false;
};

// For words that stand alone. ReadOperands calls the function without a test for null, so such
// entries need one too.
void Nothing(Values&, Ints&) {}

// Named without arguments in a table, it takes any number from 0 up; `Number<1, 12>` is a
// different function with the same signature.
template <int64_t Least = 0, int64_t Most = Range{}.most>
void Number(Values& values, Ints& operands) {
    operands.push_back(values.NextNumber({Least, Most}));
}

// Lets a string literal be a template argument, as in `Key<"goods">`, by copying its letters into
// the type's value. For that the members must stay public and the constructor not explicit. Size
// includes the closing zero, 6 for "goods", so the letters can be read as a string.
template <size_t Size>
struct KindName {
    constexpr KindName(const char (&name)[Size]) { std::copy_n(name, Size, letters); }
    char letters[Size];
};

// The source names a record by its key, but the row holds its id.
template <KindName Kind>
void Key(Values& values, Ints& operands) {
    operands.push_back(values.NextRecord(Kind.letters).id);
}

template <KindName Kind>
void KeyAndNumber(Values& values, Ints& operands) {
    Key<Kind>(values, operands);
    Number(values, operands);
}

// The length of the list tells whether the second part was there: `give-points 5` leaves one
// operand, and with a character behind it there are two.
template <Operands First, Operands Second>
void WithOptional(Values& values, Ints& operands) {
    First(values, operands);
    if (!values.AtEnd()) Second(values, operands);
}

// Unlike `Key<"character">`, this refuses a character who is no passenger.
void PassengerKey(Values& values, Ints& operands) {
    operands.push_back(NextCharacter(values, Role::Passenger).id);
}

// `year 3` gives the operand 3 alone; `year 3 or-later` adds AtLeast behind it. The words or-less
// and in-passing below work in the same way, by an extra operand.
void Year(Values& values, Ints& operands) {
    Number<1>(values, operands);
    if (values.Take("or-later")) operands.push_back(AtLeast);
}

template <int64_t Least = 0, int64_t Most = Range{}.most>
void NumberOrLess(Values& values, Ints& operands) {
    Number<Least, Most>(values, operands);
    if (values.Take("or-less")) operands.push_back(AtMost);
}

void Speech(Values& values, Ints& operands) {
    Key<"dialog">(values, operands);
    if (values.Take("in-passing")) operands.push_back(InPassing);
}

/// As `12:04`, in minutes.
void TimeOfDay(Values& values, Ints& operands) {
    const std::string_view time = values.NextWord("a time");
    const size_t colon = time.find(':');
    int64_t hour = 0, minute = 0;
    // The colon is tested first, as the parts around it can't be cut out without one. 12:04 gives
    // 12 * 60 + 4 = 724; the results run from 0 to 1439, and 24:00 is refused.
    const bool isTime = colon != time.npos && ReadNumber(time.substr(0, colon), hour) &&
                        ReadNumber(time.substr(colon + 1), minute) && hour >= 0 && hour < 24 && minute >= 0 &&
                        minute < 60;
    if (!isTime) values.Refuse(std::string(time) + " is no time like 12:04");
    operands.push_back(static_cast<int>(hour * 60 + minute));
}

constexpr Word<Land> LandKinds[] = {
    {"extension", Land::Extension}, {"area", Land::Area}, {"floor", Land::Floor}};

void LandToBuy(Values& values, Ints& operands) {
    operands.push_back(ToIndex(values.NextCode(LandKinds)));
}

void EntryOfMenu(Values& values, Ints& operands) {
    // The menu entry belongs in the second place, so the first must be filled.
    operands.push_back(Unused);
    operands.push_back(ToIndex(values.NextCode(MenuEntries)));
}

void PlainTemplate(Values& values, Ints& operands) {
    using enum TemplateLayout;
    // The layouts that can be shown without data. One that isn't listed here is refused, so a new
    // layout has to be added before scripts can announce it.
    constexpr TemplateLayout WithoutData[] = {Cheer, Gloom, Celebration, Stage, CarBackdrop};
    const Record& message = values.NextRecord("template");
    if (std::ranges::count(WithoutData, message.GetCode("layout", TemplateLayouts)) == 0)
        values.Refuse("the layout of " + message.key + " shows data that a script doesn't have");
    operands.push_back(message.id);
}

void NoticeWithoutProject(Values& values, Ints& operands) {
    const Record& notice = values.NextRecord("notice");
    const NoticeAction action = notice.GetCode("action", NoticeActions);
    // These two actions are refused while the source is read, as a script has no project to go
    // with them.
    if (action == NoticeAction::ProjectDelayed || action == NoticeAction::ProjectDone)
        values.Refuse("only projects post " + notice.key);
    operands.push_back(notice.id);
}

constexpr bool ForProjects = true;

// The word is what a source writes, while the row gets the code; the two need not be alike, as
// `after` and ScriptHasRun show. Entries are found by their word and carry their own code, so
// their order doesn't affect the rows.
constexpr Statement<Condition> AllConditions[] = {
    {"year", Condition::Year, Year, ForProjects},
    {"month", Condition::Month, Number<1, 12>, ForProjects},
    {"hour", Condition::Hour, NumberOrLess<0, 23>},
    {"peak-train-load", Condition::PeakTrainLoad, Number, ForProjects},
    {"passengers-inside", Condition::PassengersInside, Number, ForProjects},
    {"points", Condition::Points, Number, ForProjects},
    {"level", Condition::Level, NumberOrLess<1, 99>, ForProjects},
    {"goods-known", Condition::GoodsKnown, Number, ForProjects},
    {"goods-owned", Condition::GoodsOwned, KeyAndNumber<"goods">, ForProjects},
    {"crowd", Condition::Crowd, Number},
    {"car-types-unlocked", Condition::CarTypesUnlocked, Number},
    {"car-variety", Condition::CarVariety, Number, ForProjects},
    {"areas-added", Condition::AreasAdded, Number, ForProjects},
    {"facilities-finished", Condition::FacilitiesFinished, NumberOrLess, ForProjects},
    {"floors-ready", Condition::FloorsReady, NumberOrLess, ForProjects},
    {"always", Condition::Always, Key<"goods">},
    {"tokens", Condition::Tokens, NumberOrLess, ForProjects},
    {"goodwill", Condition::Goodwill, NumberOrLess, ForProjects},
    {"rank", Condition::Rank, KeyAndNumber<"stage">, ForProjects},
    {"on-stage", Condition::OnStage, Key<"stage">},
    {"platforms-added", Condition::PlatformsAdded, Number, ForProjects},
    {"halls-added", Condition::HallsAdded, Number, ForProjects},
    {"extensions-added", Condition::ExtensionsAdded, Number, ForProjects},
    {"sites-built", Condition::SitesBuilt, Number},
    {"upper-floor-ready", Condition::UpperFloorReady, Nothing, ForProjects},
    {"basement-ready", Condition::BasementReady, Nothing, ForProjects},
    {"staff-recommended", Condition::StaffRecommended, Number, ForProjects},
    {"passengers-met", Condition::PassengersMet, Number, ForProjects},
    {"object-types-unlocked", Condition::ObjectTypesUnlocked, Number, ForProjects},
    {"goods-discovered", Condition::GoodsDiscovered, Number},
    {"stages-unlocked", Condition::StagesUnlocked, Number},
    {"lines-unlocked", Condition::LinesUnlocked, Number},
    {"highest-passenger-level", Condition::HighestPassengerLevel, Number, ForProjects},
    {"after", Condition::ScriptHasRun, Key<"script">},
    {"residents", Condition::Residents, Number, ForProjects},
    {"gate-exits", Condition::GateExits, Number, ForProjects},
    {"town-wealth", Condition::TownWealth, Number, ForProjects},
    {"blocked-fronts", Condition::BlockedFronts, Number},
    {"passengers-served", Condition::PassengersServed, Number},
    {"line-in-use", Condition::LineInUse, Key<"line">, ForProjects},
    {"objects-built", Condition::ObjectsBuilt, KeyAndNumber<"object">, ForProjects},
    {"coins", Condition::Money, NumberOrLess},
    {"charters-completed", Condition::ServiceCompleted, KeyAndNumber<"charter">},
    {"stages-played", Condition::StagesPlayed, Number},
    {"regulars-full", Condition::CrewFull, Nothing},
    {"project-slots", Condition::ProjectSlots, Number},
    {"halls-bought", Condition::HallsBought, Number},
    {"months-of-service", Condition::MonthsOfService, Number},
    {"coins-for", Condition::CoinsForLand, LandToBuy},
    {"ground-taken", Condition::GroundTaken, Number<0, 100>},
    {"staff-hired", Condition::StaffHired, NumberOrLess},
};

// Here the word is the name of the field itself, not its first value, as ReadCommand looks it up.
constexpr Statement<Command> AllCommands[] = {
    {"give-goods", Command::GiveGoods, WithOptional<Key<"goods">, Key<"character">>},
    {"give-tokens", Command::GiveTokens, Number<1>},
    {"give-goodwill", Command::GiveGoodwill, Number<1>},
    {"unlock-line", Command::UnlockLine, Key<"line">},
    {"give-points", Command::GivePoints, WithOptional<Number<1>, Key<"character">>},
    {"show", Command::Say, Speech},
    {"pause", Command::Pause, Number<1>},
    {"show-letter", Command::ShowLetter, Key<"letter">},
    {"announce", Command::Announce, PlainTemplate},
    {"meet", Command::MeetCharacter, WithOptional<Key<"character">, Key<"goods">>},
    {"give-car", Command::GiveCar, Key<"car">},
    {"give-object", Command::GiveObject, Key<"object">},
    {"unlock-stage", Command::UnlockStage, Key<"stage">},
    {"post-notice", Command::PostNotice, NoticeWithoutProject},
    {"unlock-menu", Command::UnlockMenu, EntryOfMenu},
    {"move-in", Command::MoveIn, PassengerKey},
    {"recommend", Command::Recommend, PassengerKey},
    {"run", Command::RunScript, Key<"script">},
    {"give-coins", Command::GiveMoney, Number<1>},
    {"finish-story", Command::FinishStory, Nothing},
    {"wait", Command::Wait, Number<1>},
    {"wait-until", Command::WaitUntil, TimeOfDay},
    {"unlock-charter", Command::UnlockService, Key<"charter">},
};

// A narrower set than the commands, with the same codes but partly other operands: goods and
// points name no character, and move-in and recommend stand alone, where a script must name the
// passenger.
constexpr Statement<Command> LevelRewards[] = {
    {"give-goods", Command::GiveGoods, Key<"goods">},
    {"give-tokens", Command::GiveTokens, Number<1>},
    {"give-points", Command::GivePoints, Number<1>},
    {"move-in", Command::MoveIn, Nothing},
    {"recommend", Command::Recommend, Nothing},
};

template <typename Code>
ScriptRow<Code> ReadOperands(const Statement<Code>& statement, Values& values) {
    ScriptRow<Code> row{statement.code};
    statement.operands(values, row.operands);
    // Comes after the operands, since the optional ones are taken only if their words are still
    // there.
    values.End();
    return row;
}

}  // namespace

ConditionList ReadConditions(const Record& record, std::string_view name, Conditions allowed) {
    ConditionList rows;
    // Conditions may stand any number of times and keep their order; a record without any gives an
    // empty list.
    for (Values& values : record.ReadAll(name)) {
        const auto& condition = values.NextOf(AllConditions);
        // Checked before the operands are read, so a project hears first that the condition itself
        // is not for it.
        if (allowed == Conditions::OfProjects && !condition.suitsProjects)
            values.Refuse("a project can't wait for " + std::string(condition.name));
        rows.push_back(ReadOperands(condition, values));
    }
    return rows;
}

CommandRow ReadCommand(Values& values) {
    const std::string& name = values.GetField().name;
    const auto command = std::ranges::find(AllCommands, name, &Statement<Command>::name);
    // The end of the table is no entry, so this must come before the command is used. The refusal
    // lists the words that exist.
    if (command == std::end(AllCommands))
        values.Refuse('"' + name + "\" is none of " + ListNames(AllCommands));
    return ReadOperands(*command, values);
}

CommandRow ReadLevelReward(Values& values) {
    // NextOf takes the first word before ReadOperands starts, which leaves just the operands to
    // read.
    return ReadOperands(values.NextOf(LevelRewards), values);
}

const Record& NextCharacter(Values& values, Role role) {
    const Record& character = values.NextRecord("character");
    // A character without a role counts as Role::None and so is refused as staff and as passenger
    // alike.
    if (character.GetCode("role", Roles, Role::None) != role)
        values.Refuse(character.key + (role == Role::Staff ? " is no member of staff" : " is no passenger"));
    return character;
}

const Record* FindCharacter(const Record& record, std::string_view name, Role role) {
    // Null means only that the field is missing. A character of the wrong role is refused and
    // never comes back as null.
    if (!record.Has(name)) return nullptr;
    Values values = record.Read(name);
    const Record& character = NextCharacter(values, role);
    values.End();
    return &character;
}

}  // namespace tables
