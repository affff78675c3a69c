/*
 * Checks how durations are written, how parts of times and dates carry over, and that separated
 * values can be read back. The duration tests set a form that cuts off what it doesn't show
 * against one that rounds it up. The codec tests use texts that contain the separators and quoting
 * signs themselves.
 */
#include <gtest/gtest.h>

#include "library/services/client/TimeUtil.h"
#include "library/services/requests/SeparatedValueCodec.h"

namespace vorel {
namespace {

constexpr int64_t Second = 1000, Minute = 60 * Second, Hour = 60 * Minute, Day = 24 * Hour;

TEST(TimeUtil, WritesDurations) {
    const struct {
        // A negative duration is written as zero. The words show two units at most and leave out a
        // zero: 1 h 0 min 3 s becomes "1 h". The short clock drops leading units that are zero.
        int64_t duration;
        Text words, clock, shortClock;
    } cases[] = {
        {-5, u"0 s", u"00:00:00", u"00"},
        {5 * Second, u"5 s", u"00:00:05", u"05"},
        {62 * Second, u"1 min 2 s", u"00:01:02", u"1:02"},
        {Hour + 3 * Second, u"1 h", u"01:00:03", u"1:00:03"},
        {Day + Hour + Minute + Second, u"1 d 1 h", u"1d 01:01:01", u"1d 01:01:01"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(TimeUtil::FormatDuration(c.duration), c.words);
        EXPECT_EQ(TimeUtil::FormatDurationText(c.duration, TimeUtil::DurationForm::Clock), c.clock);
        EXPECT_EQ(TimeUtil::FormatClock(c.duration, false, false), c.shortClock);
    }
    EXPECT_EQ(TimeUtil::FormatClock(5 * Second, true, true), u"0:00:05");
}

TEST(TimeUtil, RoundsTheLastUnitUp) {
    const struct {
        // The rest is rounded up into the last unit shown and may carry on from there: 23 h 59 min
        // 59 s becomes 23 h 60 min, then 24 h, then "1 d", unless days are switched off. Padding
        // keeps units that are zero.
        int64_t duration;
        TimeUtil::UnitFormat format;
        Text expected;
    } cases[] = {
        {Hour - 500, {.count = 1}, u"1 h"},
        {2 * Hour - Second, {.count = 2}, u"2 h"},
        {Day - Second, {.count = 2}, u"1 d"},
        {Day - Second, {.count = 2, .withDays = false}, u"24 h"},
        {Hour + Second, {.count = 2}, u"1 h 1 min"},
        {Hour + 5 * Second, {.count = 3, .isPadded = true}, u"1 h 00 min 05 s"},
        {0, {}, u"0 s"},
    };
    for (const auto& c : cases) EXPECT_EQ(TimeUtil::FormatDurationUnits(c.duration, c.format), c.expected);
}

TEST(TimeUtil, CarriesPartsBeyondTheirRange) {
    DurationParts duration{.minutes = 125};
    duration.Normalize();
    EXPECT_EQ(duration, (DurationParts{.hours = 2, .minutes = 5}));

    CalendarDate date{.year = 2027, .month = 2, .day = 31};
    date.Normalize();
    // February 2027 has 28 days, so its 31st is March 3, a Wednesday, written here as 3 * 100 + 3.
    EXPECT_EQ(date.month * 100 + date.day, 303);
    EXPECT_EQ(date.dayOfWeek, 3);
    date.MoveToDayOfWeek(2);
    // Moves forward only: the Tuesday after March 3 is March 9, not March 2.
    EXPECT_EQ(date.month * 100 + date.day, 309);
    EXPECT_EQ(TimeUtil::ToCalendarDate(TimeUtil::ToMillis(date)), date);
}

TEST(SeparatedValueCodec, ReadsBackWhatItWrites) {
    const Text texts[] = {u"", u"a,b&c@d", u"\\\"", u"x"};
    for (const Text& text : texts)
        EXPECT_EQ(SeparatedValueCodec::Unquote(SeparatedValueCodec::Quote(text)), text);

    const Array<Text> pair = {texts[1], texts[2]}, single = {texts[3]};
    const Text line = SeparatedValueCodec::JoinNestedGroups({{pair, single}, {single}});
    const auto parsed = SeparatedValueCodec::ParseNestedGroups(line);
    EXPECT_EQ(SeparatedValueCodec::JoinNestedGroups(parsed), line);
    // Single values are checked too, since a wrong split could still join back into the same line.
    EXPECT_EQ(parsed[0][0][1], texts[2]);
    EXPECT_EQ(parsed[1][0][0], texts[3]);
    EXPECT_EQ(SeparatedValueCodec::ParseGroups(SeparatedValueCodec::JoinGroups({single, pair}))[1][0],
              texts[1]);
    EXPECT_EQ(SeparatedValueCodec::Parse(SeparatedValueCodec::Join(pair))[1], texts[2]);
}

}  // namespace
}  // namespace vorel
