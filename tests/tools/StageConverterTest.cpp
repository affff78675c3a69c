/*
 * Feeds the stage converter a small legend and one valid stage, both held as text, and checks the
 * numbers it hands out, the content it stores and the mistakes it refuses. Most cases are that
 * same stage with one piece exchanged by Replaced, so a case shows just what differs. A converter
 * carries its numbers on from one AddStage to the next, which the first test relies on; the others
 * take a fresh one from MakeConverter for each conversion.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "library/foundation/values/Error.h"
#include "tools/stages/StageConverter.h"

namespace {

// A line holds a sign, a space and what the sign stands for, with an optional remark after `//`.
// The names of things, also those after `with`, are the keys of the table in MakeConverter.
constexpr std::string_view Legend = R"(_ Empty
. Grass
, Lawn  // a remark
= Pavement
< Pavement entrance
: Plot
? ClosedArea
P Platform
E Platform 1
# Track 1
- Verge 1
| Footpath
+ Crossing 1
D Footpath with Steps 1
b BookingHall
T Threshold
M BookingHall with TicketMachine 2
I BookingHall with EntryGate
O BookingHall with ExitGate
)";

constexpr std::string_view Stage = R"(main
0 <===========<
0 ,,,,,,,,,,,,,
0 ,,,,,,,,,,,,,
0 ,,,,,,,,,,,,,
0 ..PPP::::.|..
0 ..PPPD|||||..
0 ..EEE::::.|..
0 ##########+##
0 ----------|--
1 ..???::::.|..
1 ..???D|||||..
1 ..???::::....
1 ..???::::....
1 .............

site 0 at 2 3 origin 1 2
Mbb
_IO
_TT

before
,,,,,,,,,,,,,
,,,,,,,,,,,,,
object Statue 0 at 3 1

after
.............
)";

SourceFile Source(const std::string& name, std::string_view text) {
    return {name, name, {text.begin(), text.end()}};
}

StageConverter MakeConverter() {
    using enum game::ObjectKind;
    const auto floor = int(game::ObjectFlag::StaysBeneath), object = int(game::ObjectFlag::IsObject);
    return {Source("legend.txt", Legend),
            {
                {"Empty", {{Ground}, 0}},
                {"Grass", {{Ground, floor}, 1}},
                {"Track", {{Track}, 2}},
                {"Platform", {{Platform, floor, 1, 1, 12}, 3}},
                {"Plot", {{Unbuilt}, 4}},
                {"ClosedArea", {{Ground}, 5}},
                {"Pavement", {{Pavement, 0, 1, 1, 12}, 20}},
                {"BookingHall", {{Pavement, floor, 1, 1, 12}, 21}},
                {"Lawn", {{Ground, floor, 1, 1, 12}, 22}},
                {"Verge", {{Ground, floor}, 29}},
                {"Crossing", {{Pavement, floor}, 42}},
                {"Footpath", {{Pavement, floor}, 54}},
                {"Steps", {{Door, object}, 59}},
                {"Threshold", {{Pavement, 0, 1, 1, 12}, 63}},
                {"EntryGate", {{Gate, object}, 109}},
                {"TicketMachine", {{TicketMachine, object}, 111}},
                {"Statue", {{Scenery, object, 2, 2, 12}, 150, 4}},
                {"ExitGate", {{Gate, object}, 201}},
            }};
}

// Exchanges the first occurrence only. There has to be one: otherwise `replace` is given npos and
// throws std::out_of_range, which is not the FormatError that the refusals catch.
std::string Replaced(std::string_view text, std::string_view from, std::string_view to) {
    return std::string(text).replace(text.find(from), from.size(), to);
}

// The stored content has tabs between its numbers; with spaces the expected text stays readable.
std::string WithSpaces(std::string layout) {
    std::ranges::replace(layout, '\t', ' ');
    return layout;
}

TEST(StageConverter, NumbersTheLayoutsOfSeveralStagesAndTheirSteps) {
    StageConverter converter = MakeConverter();
    converter.AddStage(Source("first.stage", Stage), {});
    // Repeating `site 0` gives that site a second step, so one sequence gets two layouts. The
    // first stage has used up site layout 0 and sequences 0 to 2, so this one goes on with layouts
    // 1 and 2 and sequence 3.
    const std::string grown = Replaced(Stage, "before", "site 0 at 2 3 origin 1 2\nMbbM\n_IO_\n_TT_\nbefore");
    const StageColumns second = converter.AddStage(Source("second.stage", grown), {});

    EXPECT_EQ(second.mainLayout, 1);
    EXPECT_EQ(second.siteSequences, (std::vector{3}));
    EXPECT_EQ(second.growthSequences, (std::vector{4, 5}));
    EXPECT_EQ(converter.GetSequences().at(3).layouts, (std::vector{1, 2}));
    EXPECT_EQ(converter.GetEntries(StagePack::Sites).back().content, "0.layout\n1.layout\n2.layout\n");
}

TEST(StageConverter, StoresALargeObjectByItsNearCornerOverItsFloor) {
    StageConverter converter = MakeConverter();
    converter.AddStage(Source("a.stage", Stage), {});

    const std::string before = WithSpaces(converter.GetEntries(StagePack::Expansions).front().content);
    // 22 is the number of Lawn in the table of MakeConverter and 150 that of Statue: the floor is
    // stored as if nothing stood on it, and the object follows at the end.
    EXPECT_TRUE(before.starts_with("0 1 13 2 4 255 255 255 255 22 0 0 0 -1 22 0 0 0 -1 0 0 0 1 22 0 -1"))
        << before;
    EXPECT_TRUE(before.ends_with("-1 1 150 0 0 2 0 0")) << before;
}

TEST(StageConverter, AStagesOwnSignOverrulesTheLegendAndMayStandForALargeObject) {
    StageConverter byLine = MakeConverter(), bySign = MakeConverter();
    byLine.AddStage(Source("a.stage", Stage), {});
    // The legend has `b` as BookingHall, but the stage's own line makes it Lawn with Statue. It is
    // drawn in column 3 of row 1, the cell that `at 3 1` names, so both ways must give equal
    // content.
    const std::string drawn =
        Replaced(Stage, ",,,,,,,,,,,,,\nobject Statue 0 at 3 1", "sign b Lawn with Statue\n,,,b,,,,,,,,,");
    bySign.AddStage(Source("a.stage", drawn), {});

    EXPECT_EQ(bySign.GetEntries(StagePack::Expansions).front().content,
              byLine.GetEntries(StagePack::Expansions).front().content);
}

TEST(StageConverter, RefusesWhatAStationWouldTripOver) {
    const struct {
        const char *from, *to;
        int line;
        const char* fault;
    } cases[] = {
        {"..PPP::::.|..", "..PPP::::.|.", 6, "12 cells"},
        {"Mbb", "Mb!", 18, "no sign `!`"},
        {"Statue 0", "Statue 4", 25, "rotations 0 to 3"},
        {"at 3 1", "at 1 1", 23, "outer column"},
        {"at 3 1", "at 3 0", 25, "reaches outside"},
        {"<===========<", "<============", 2, "two entrances"},
        {"<===========<", "<=======,===<", 2, "street"},
        {"1 .............", "1 ......._.....", 15, "only sites"},
        {"1 .............", "2 .............", 15, "area 1 needs its key"},
        {"..EEE::::", "..EPE::::", 8, "`Platform 1` at 3 6"},
        {"##########+##", "##.#######+##", 9, "track runs across"},
        {"1 ..???::::....", "1 ..?.?::::....", 13, "`ClosedArea` at 3 11"},
        {"1 ..???::::.|..", "1 ..???:::..|..", 11, "in fours"},
        {"1 .............", "1 .......:.....", 15, "belongs to no area"},
        {"1 ..???D||", "1 ..???|||", 12, "`Steps 1` at 5 10"},
        {"----------|--", "-------------", 10, "`Footpath` at 10 8"},
        {"at 2 3", "at 2 4", 20, "covers `Platform`"},
        {"Mbb", "bbb", 17, "needs a ticket machine"},
        {"_TT", "_Tb", 19, "behind the gate at 2 1"},
        {"Mbb\n_IO\n_TT", "Mbbb\n_IOb\n_TTb", 17, "way round the gates"},
        {"Mbb", "M__", 17, "nobody can walk"},
        {"..PPP::::.|..", "..PPP::::=|..", 6, "two heights"},
        {"after\n.............", "after\n............", 27, "as wide as"},
        {"before", "site 2 at 2 3 origin 0 0", 22, "the next is 1"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.to);
        try {
            // Only a FormatError counts as a refusal. If AddStage returns, the next line reports
            // it; an exception of another type leaves the loop and fails the whole test.
            MakeConverter().AddStage(Source("a.stage", Replaced(Stage, c.from, c.to)), {});
            ADD_FAILURE() << "accepted";
        } catch (const vorel::FormatError& error) {
            const std::string message = error.what();
            EXPECT_TRUE(message.starts_with("a.stage:" + std::to_string(c.line) + ": ")) << message;
            EXPECT_NE(message.find(c.fault), std::string::npos) << message;
        }
    }
}

TEST(StageConverter, WantsRoomForTheLongestTrain) {
    // The same stage has room for two cars but not for three, which pins the limit from both
    // sides.
    EXPECT_NO_THROW(MakeConverter().AddStage(Source("a.stage", Stage), {.maxCars = 2}));
    EXPECT_THROW(MakeConverter().AddStage(Source("a.stage", Stage), {.maxCars = 3}), vorel::FormatError);
}

}  // namespace
