/*
 * Tests a calendar that keeps an instant in milliseconds since 1970 and reads or writes it as
 * fields of a time zone. Months count from 0, weekdays from 1 for Sunday. A field set beyond its
 * range carries over into the others, and a day that the new month lacks becomes its last day.
 * Years before 1 or after 9999 are refused. Results are mostly compared as text written from a
 * pattern.
 */
#include <gtest/gtest.h>

#include "library/foundation/time/DateCalendar.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

// Takes the month counted from 0. SetDateTime is given no seconds or milliseconds, so setting the
// instant to 0 first makes these 0 in every run.
DateCalendar At(int32_t year, int32_t month, int32_t day, int32_t hour = 0, int32_t minute = 0) {
    DateCalendar calendar(CalendarTimeZone(u"UTC"));
    calendar.SetTimeInMillis(0);
    calendar.SetDateTime(year, month, day, hour, minute);
    return calendar;
}

constexpr Text Form = u"{yyyy}-{MM}-{dd} {HH}:{mm}:{ss}.{SSS}";

TEST(DateCalendar, ReadsLocalTime) {
    const int64_t hour = 60 * 60 * 1000;
    // The default zone is nine hours ahead of UTC here: instant 0 reads as 9 o'clock, and 15 hours
    // later it is midnight of the 2nd there but 15 o'clock of the 1st in UTC. The instant -1 has
    // to round down into 1969, to hour 23 of day 365, rather than give negative fields. Hours of a
    // half day run from 0, so 15 o'clock is hour 3 of half 1.
    const struct {
        const char* name;
        CalendarTimeZone zone;
        int64_t milliseconds;
        int32_t year, month, day, dayOfYear, dayOfWeek, half, halfDayHour, hour;
    } cases[] = {
        {"start of 1970", CalendarTimeZone::GetDefault(), 0, 1970, 0, 1, 1, 5, 0, 9, 9},
        {"midnight in the zone", CalendarTimeZone::GetDefault(), 15 * hour, 1970, 0, 2, 2, 6, 0, 0, 0},
        {"the same in UTC", CalendarTimeZone(u"UTC"), 15 * hour, 1970, 0, 1, 1, 5, 1, 3, 15},
        {"before 1970", CalendarTimeZone(u"UTC"), -1, 1969, 11, 31, 365, 4, 1, 11, 23},
        {"leap year's end", CalendarTimeZone(u"UTC"), 1735603200000, 2024, 11, 31, 366, 3, 0, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        DateCalendar calendar(c.zone);
        calendar.SetTimeInMillis(c.milliseconds);
        EXPECT_EQ(calendar.Get(DateCalendar::Year), c.year);
        EXPECT_EQ(calendar.Get(DateCalendar::Month), c.month);
        EXPECT_EQ(calendar.Get(DateCalendar::DayOfMonth), c.day);
        EXPECT_EQ(calendar.Get(DateCalendar::DayOfYear), c.dayOfYear);
        EXPECT_EQ(calendar.Get(DateCalendar::DayOfWeek), c.dayOfWeek);
        EXPECT_EQ(calendar.Get(DateCalendar::HalfOfDay), c.half);
        EXPECT_EQ(calendar.Get(DateCalendar::HourOfHalfDay), c.halfDayHour);
        EXPECT_EQ(calendar.Get(DateCalendar::HourOfDay), c.hour);
    }
}

TEST(DateCalendar, CarriesOverWhatIsBeyondAField) {
    // Month 12 is January of the next year and -1 December of the year before. Day 0 is the day
    // before the 1st, so 15 March 2024 becomes 29 February. Weeks begin on Sunday, so Wednesday 3
    // January goes back to 31 December. Setting the half of the day to 1 moves 8:30 by twelve
    // hours.
    const struct {
        const char* name;
        DateCalendar calendar;
        DateCalendar::Field field;
        int32_t value;
        Text expected;
    } cases[] = {
        {"shorter month", At(2023, 0, 31), DateCalendar::Month, 1, u"2023-02-28 00:00:00.000"},
        {"leap day lost", At(2024, 1, 29), DateCalendar::Year, 2025, u"2025-02-28 00:00:00.000"},
        {"month 12", At(2023, 5, 15), DateCalendar::Month, 12, u"2024-01-15 00:00:00.000"},
        {"month -1", At(2023, 5, 15), DateCalendar::Month, -1, u"2022-12-15 00:00:00.000"},
        {"day 0", At(2024, 2, 15), DateCalendar::DayOfMonth, 0, u"2024-02-29 00:00:00.000"},
        {"first day of the year", At(2024, 2, 15), DateCalendar::DayOfYear, 1, u"2024-01-01 00:00:00.000"},
        {"Wednesday to Sunday", At(2024, 0, 3), DateCalendar::DayOfWeek, 1, u"2023-12-31 00:00:00.000"},
        {"afternoon", At(2024, 0, 3, 8, 30), DateCalendar::HalfOfDay, 1, u"2024-01-03 20:30:00.000"},
        {"hour 24", At(2024, 0, 3, 8, 30), DateCalendar::HourOfDay, 24, u"2024-01-04 00:30:00.000"},
        {"minute -1", At(2024, 0, 3, 8, 30), DateCalendar::Minute, -1, u"2024-01-03 07:59:00.000"},
        {"millisecond 1000", At(2024, 0, 3), DateCalendar::Millisecond, 1000, u"2024-01-03 00:00:01.000"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        DateCalendar calendar = c.calendar;
        calendar.Set(c.field, c.value);
        EXPECT_EQ(calendar.ToText(Form), c.expected);
    }

    DateCalendar fromThe31st = At(2024, 0, 31);
    // The month is set before the day: 31 January becomes 29 February, and day 30 is then one past
    // the end of that month, which gives 1 March.
    fromThe31st.SetDate(2024, 1, 30);
    EXPECT_EQ(fromThe31st.ToText(u"{M}/{d}"), u"3/1") << "the day is lost on the way and moved on again";
}

TEST(DateCalendar, RefusesWhatItCannotHold) {
    DateCalendar calendar = At(9999, 11, 31);
    const int64_t before = calendar.GetTimeInMillis();
    EXPECT_THROW(calendar.Set(DateCalendar::DayOfMonth, 32), IndexError);
    // So many months lie far beyond year 9999; the sum must be caught and not wrap around into a
    // valid date.
    EXPECT_THROW(calendar.Set(DateCalendar::Month, INT32_MAX), IndexError);
    EXPECT_THROW(calendar.Set(DateCalendar::Year, 0), IndexError);
    EXPECT_THROW(calendar.Set(static_cast<DateCalendar::Field>(8), 1), IndexError);
    // A refused Set leaves the instant untouched, whereas the refused SetTimeInMillis below leaves
    // the calendar at 0.
    EXPECT_EQ(calendar.GetTimeInMillis(), before);
    EXPECT_THROW(calendar.SetTimeInMillis(INT64_MAX), IndexError);
    EXPECT_EQ(calendar.GetTimeInMillis(), 0);
}

TEST(DateCalendar, SharesTheDateItIsGiven) {
    const auto date = MakeRef<EpochDate>(0);
    DateCalendar calendar;
    // The calendar keeps this very object, so moving the calendar by a second moves date as well.
    // GetTime is copied into a value, which stays at 0.
    calendar.SetTime(date);
    const EpochDate copy = calendar.GetTime();
    calendar.IncrementField(DateCalendar::Second);
    EXPECT_EQ(date->GetTime(), 1000);
    EXPECT_EQ(copy.GetTime(), 0);
}

TEST(DateCalendar, FillsEveryPlaceOfAPattern) {
    // Year 987 and the one-digit values make the padding visible: {yyyy} fills up to 0987, {yy}
    // keeps the last two digits, and single letters do not pad.
    DateCalendar calendar = At(987, 6, 4, 15, 5);
    calendar.Set(DateCalendar::Second, 9);
    calendar.Set(DateCalendar::Millisecond, 7);
    EXPECT_EQ(calendar.ToText(u"{yyyy} {yy} {MM} {M} {dd} {d}"), u"0987 87 07 7 04 4");
    EXPECT_EQ(calendar.ToText(u"{HH} {H} {hh} {h} {a} {mm} {m} {ss} {s} {SSS}"),
              u"15 15 03 3 PM 05 5 09 9 007");
    // Letters outside braces are copied, so the word day keeps its d. {t} is the instant in
    // milliseconds.
    EXPECT_EQ(At(2024, 0, 3).ToText(u"{EEE}, {EEEE} {z} {t}, day"), u"Wed, Wednesday UTC 1704240000000, day");
}

}  // namespace
}  // namespace vorel
