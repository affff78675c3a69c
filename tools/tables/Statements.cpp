#include "tools/tables/Statements.h"

#include <algorithm>

#include "tools/tables/Words.h"

namespace tables {

namespace {

/// Reads what follows the word of a condition or command, and appends it to its row.
using Operands = void (*)(Values& values, Ints& row);

struct Statement {
    std::string_view name;
    int code;
    Operands operands;
    bool suitsProjects = false;
};

void Nothing(Values&, Ints&) {}

template <int64_t Least = 0, int64_t Most = Range{}.most>
void Number(Values& values, Ints& row) {
    row.push_back(values.NextNumber({Least, Most}));
}

template <size_t Size>
struct KindName {
    constexpr KindName(const char (&name)[Size]) { std::copy_n(name, Size, letters); }
    char letters[Size];
};

template <KindName Kind>
void Key(Values& values, Ints& row) {
    row.push_back(values.NextRecord(Kind.letters).id);
}

template <KindName Kind>
void KeyAndNumber(Values& values, Ints& row) {
    Key<Kind>(values, row);
    Number(values, row);
}

template <Operands First, Operands Second>
void WithOptional(Values& values, Ints& row) {
    First(values, row);
    if (!values.AtEnd()) Second(values, row);
}

void PassengerKey(Values& values, Ints& row) {
    row.push_back(NextCharacter(values, Passenger).id);
}

void Year(Values& values, Ints& row) {
    Number<1>(values, row);
    if (values.Take("or-later")) row.push_back(1);
}

void Holding(Values& values, Ints& row) {
    constexpr int AtMost = 2;
    Number(values, row);
    if (values.Take("or-less")) row.push_back(AtMost);
}

void MenuEntry(Values& values, Ints& row) {
    row.push_back(Unused);
    row.push_back(values.NextCode(MenuEntries));
}

void PlainTemplate(Values& values, Ints& row) {
    constexpr std::string_view WithoutData[] = {"cheer", "gloom", "celebration", "stage", "car-backdrop"};
    const Record& message = values.NextRecord("template");
    if (std::ranges::count(WithoutData, message.Read("layout").NextWord("a layout")) == 0)
        values.Refuse("the layout of " + message.key + " shows data that a script doesn't have");
    row.push_back(message.id);
}

void NoticeWithoutProject(Values& values, Ints& row) {
    const Record& notice = values.NextRecord("notice");
    const int action = notice.GetCode("action", NoticeActions);
    if (action == ProjectDelayed || action == ProjectDone) values.Refuse("only projects post " + notice.key);
    row.push_back(notice.id);
}

constexpr bool ForProjects = true;

constexpr Statement AllConditions[] = {
    {"year", 0, Year, ForProjects},
    {"month", 1, Number<1, 12>, ForProjects},
    {"hour", 2, Number<0, 23>},
    {"peak-train-load", 3, Number, ForProjects},
    {"passengers-inside", 4, Number, ForProjects},
    {"points", 5, Number, ForProjects},
    {"level", 6, Number<1, 99>, ForProjects},
    {"goods-known", 7, Number, ForProjects},
    {"goods-owned", 8, KeyAndNumber<"goods">, ForProjects},
    {"crowd", 9, Number},
    {"car-types-unlocked", 10, Number},
    {"car-variety", 11, Number, ForProjects},
    {"areas-added", 12, Number, ForProjects},
    {"facilities-finished", 13, Number, ForProjects},
    {"floors-ready", 14, Number, ForProjects},
    {"always", 15, Key<"goods">},
    {"tokens", 16, Holding, ForProjects},
    {"goodwill", 17, Holding, ForProjects},
    {"rank", 36, KeyAndNumber<"stage">, ForProjects},
    {"on-stage", 39, Key<"stage">},
    {"platforms-added", 40, Number, ForProjects},
    {"halls-added", 41, Number, ForProjects},
    {"extensions-added", 42, Number, ForProjects},
    {"sites-built", 43, Number},
    {"upper-floor-ready", 44, Nothing, ForProjects},
    {"basement-ready", 45, Nothing, ForProjects},
    {"staff-recommended", 46, Number, ForProjects},
    {"passengers-met", 47, Number, ForProjects},
    {"object-types-unlocked", 48, Number, ForProjects},
    {"goods-discovered", 49, Number},
    {"stages-unlocked", 50, Number},
    {"lines-unlocked", 51, Number},
    {"highest-passenger-level", 52, Number, ForProjects},
    {"after", 53, Key<"script">},
    {"residents", 54, Number, ForProjects},
    {"gate-exits", 55, Number, ForProjects},
    {"town-wealth", 56, Number, ForProjects},
    {"blocked-fronts", 57, Number},
    {"passengers-served", 58, Number},
    {"line-in-use", 60, Key<"line">, ForProjects},
    {"objects-built", 61, KeyAndNumber<"object">, ForProjects},
    {"coins", 62, Holding},
    {"charters-completed", 65, KeyAndNumber<"charter">},
    {"stages-played", 67, Number},
};

constexpr Statement AllCommands[] = {
    {"give-goods", Command::GiveGoods, WithOptional<Key<"goods">, Key<"character">>},
    {"give-tokens", Command::GiveTokens, Number<1>},
    {"give-goodwill", Command::GiveGoodwill, Number<1>},
    {"unlock-line", 18, Key<"line">},
    {"give-points", Command::GivePoints, WithOptional<Number<1>, Key<"character">>},
    {"show", Command::Say, Key<"dialog">},
    {"pause", 24, Number<1>},
    {"show-letter", Command::ShowLetter, Key<"letter">},
    {"announce", 26, PlainTemplate},
    {"meet", 27, WithOptional<Key<"character">, Key<"goods">>},
    {"give-car", 28, Key<"car">},
    {"give-object", 29, Key<"object">},
    {"unlock-stage", 30, Key<"stage">},
    {"post-notice", 34, NoticeWithoutProject},
    {"unlock-menu", 35, MenuEntry},
    {"move-in", Command::MoveIn, PassengerKey},
    {"recommend", Command::Recommend, PassengerKey},
    {"run", Command::RunScript, Key<"script">},
    {"give-coins", Command::GiveMoney, Number<1>},
    {"finish-story", 63, Nothing},
    {"wait", Command::Wait, Number<1>},
    {"unlock-charter", 66, Key<"charter">},
};

constexpr Statement LevelRewards[] = {
    {"give-goods", Command::GiveGoods, Key<"goods">},
    {"give-tokens", Command::GiveTokens, Number<1>},
    {"give-points", Command::GivePoints, Number<1>},
    {"move-in", Command::MoveIn, Nothing},
    {"recommend", Command::Recommend, Nothing},
};

const Statement& GetStatement(std::span<const Statement> known, std::string_view name, const Values& values) {
    std::string choice;
    for (const Statement& statement : known) {
        if (statement.name == name) return statement;
        choice += (choice.empty() ? "" : ", ") + std::string(statement.name);
    }
    values.Refuse('"' + std::string(name) + "\" is none of " + choice);
}

Ints ReadOperands(const Statement& statement, Values& values) {
    Ints row{statement.code};
    statement.operands(values, row);
    values.End();
    return row;
}

}  // namespace

Grid ReadConditions(const Record& record, std::string_view name, Conditions allowed) {
    Grid rows;
    for (Values& values : record.ReadAll(name)) {
        const Statement& condition = GetStatement(AllConditions, values.NextWord("a condition"), values);
        if (allowed == Conditions::OfProjects && !condition.suitsProjects)
            values.Refuse("a project can't wait for " + std::string(condition.name));
        rows.push_back(ReadOperands(condition, values));
    }
    return rows;
}

Ints ReadCommand(Values& values) {
    return ReadOperands(GetStatement(AllCommands, values.GetField().name, values), values);
}

Ints ReadLevelReward(Values& values) {
    return ReadOperands(GetStatement(LevelRewards, values.NextWord("a reward"), values), values);
}

const Record& NextCharacter(Values& values, int role) {
    const Record& character = values.NextRecord("character");
    if (character.GetCode("role", Roles, Nobody) != role)
        values.Refuse(character.key + (role == Staff ? " is no member of staff" : " is no passenger"));
    return character;
}

const Record* FindCharacter(const Record& record, std::string_view name, int role) {
    if (!record.Has(name)) return nullptr;
    Values values = record.Read(name);
    const Record& character = NextCharacter(values, role);
    values.End();
    return &character;
}

}  // namespace tables
