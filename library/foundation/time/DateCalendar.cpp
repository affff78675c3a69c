/*
 * Splits a shared moment into calendar fields, moves it by them, and writes it out as text. The
 * moment is kept in UTC: reading adds the zone's offset first, and `Set` takes it off again before
 * storing. `Set` itself builds on `Get`, since it moves the date by the difference between the
 * wanted and the present value. The setters of several fields are chains of `Set` calls, so their
 * order matters.
 */
#include "library/foundation/time/DateCalendar.h"

#include <algorithm>
#include <string>

#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

using namespace std::chrono;
using DateTime = EpochDate::DateTime;

// Counts months from year 0, so that a carry between years is plain division. 31 January 2024 plus
// 1 month gives 2024 * 12 + 0 + 1 = 24289, which is year 2024 and month 1 + 1 = 2; the day then
// drops from 31 to 29, the last of that February. The time of day is kept.
DateTime AddMonths(DateTime dateTime, int64_t count) {
    const sys_days day = floor<days>(dateTime);
    const year_month_day date(day);
    const int64_t target =
        int64_t{static_cast<int>(date.year())} * 12 + static_cast<unsigned>(date.month()) - 1 + count;
    // Tested before the division, so that the year handed to the calendar types is between 1 and
    // 9999.
    if (target < 1 * 12 || target >= 10000 * 12) throw IndexError("date: outside the years 1 to 9999");

    const year_month month = year(static_cast<int>(target / 12)) / static_cast<int>(target % 12 + 1);
    const year_month_day lastDay = month / last;
    return sys_days(month / std::min(date.day(), lastDay.day())) + (dateTime - day);
}

[[noreturn]] void ThrowField(int field) {
    throw IndexError("date: field " + std::to_string(field) + " is not supported");
}

Text PadDigits(int64_t value, size_t width = 1) {
    const std::string digits = std::to_string(value);
    // The inner minimum keeps the unsigned subtraction from wrapping round when the number is
    // longer than the width: 7 in width 2 gives "07", and 2024 in width 2 stays "2024".
    return Text::FromUtf8(std::string(width - std::min(width, digits.size()), '0') + digits);
}

constexpr Text ShortDayNames[] = {u"Sun", u"Mon", u"Tue", u"Wed", u"Thu", u"Fri", u"Sat"};
constexpr Text DayNames[] = {
    u"Sunday", u"Monday", u"Tuesday", u"Wednesday", u"Thursday", u"Friday", u"Saturday"};

}  // namespace

DateTime DateCalendar::LocalTime() const {
    return date->GetDateTime() + milliseconds(zone.GetRawOffset());
}

int32_t DateCalendar::Get(Field field) const {
    const DateTime local = LocalTime();
    // Rounds down rather than towards zero, so a moment before 1970 still has a time of day from 0
    // up: -1 ms is 23:59:59.999 of the day before.
    const sys_days day = floor<days>(local);
    const year_month_day parts(day);
    const hh_mm_ss time(local - day);
    const auto hour = static_cast<int32_t>(time.hours().count());

    switch (field) {
        case Year:
            return static_cast<int>(parts.year());
        case Month:
            return static_cast<int32_t>(static_cast<unsigned>(parts.month())) - 1;
        case DayOfMonth:
            return static_cast<int32_t>(static_cast<unsigned>(parts.day()));
        case DayOfYear:
            // Days since 1 January, counted from 1: 1 February is 31 days on and gives 32.
            return static_cast<int32_t>((day - sys_days(parts.year() / January / 1)).count()) + 1;
        case DayOfWeek:
            return static_cast<int32_t>(weekday(day).c_encoding()) + 1;
        case HalfOfDay:
            return hour / 12;
        case HourOfHalfDay:
            return hour % 12;
        case HourOfDay:
            return hour;
        case Minute:
            return static_cast<int32_t>(time.minutes().count());
        case Second:
            return static_cast<int32_t>(time.seconds().count());
        case Millisecond:
            return static_cast<int32_t>(time.subseconds().count());
    }
    ThrowField(field);
}

void DateCalendar::Set(Field field, int32_t value) {
    // Widened to 64 bits before subtracting, so that an extreme value can't overflow. `Get` also
    // raises the error for an unknown field, before anything moves.
    const int64_t difference = int64_t{value} - Get(field);
    const auto move = [&]() -> DateTime {
        const DateTime local = LocalTime();
        switch (field) {
            case Year:
                return AddMonths(local, difference * 12);
            case Month:
                return AddMonths(local, difference);
            case DayOfMonth:
            case DayOfYear:
            case DayOfWeek:
                // A day of the week moves within the week that begins on Sunday: from Wednesday
                // (4) to 1 is -3 days, the Sunday before.
                return local + days(difference);
            case HalfOfDay:
                return local + hours(difference * 12);
            case HourOfHalfDay:
            case HourOfDay:
                return local + hours(difference);
            case Minute:
                return local + minutes(difference);
            case Second:
                return local + seconds(difference);
            case Millisecond:
                return local + milliseconds(difference);
        }
        ThrowField(field);
    };
    *date = EpochDate(move() - milliseconds(zone.GetRawOffset()));
}

void DateCalendar::SetDate(int32_t year, int32_t month, int32_t day) {
    // The day comes last because the steps before may shorten it. From 31 January 2023, the call
    // (2023, 1, 15) first gives 28 February, then 15 February; the month counts from 0.
    Set(Year, year);
    Set(Month, month);
    Set(DayOfMonth, day);
}

void DateCalendar::SetDateTime(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute) {
    SetDate(year, month, day);
    Set(HourOfDay, hour);
    Set(Minute, minute);
}

void DateCalendar::SetDateTimeSeconds(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute,
                                      int32_t second) {
    SetDateTime(year, month, day, hour, minute);
    Set(Second, second);
}

void DateCalendar::SetTime(const Ref<EpochDate>& newDate) {
    if (!newDate) throw NullError("calendar: no date");
    date = newDate;
}

Text DateCalendar::ToText(const Text& pattern) const {
    const int32_t year = Get(Year), month = Get(Month) + 1, day = Get(DayOfMonth);
    const int32_t hour = Get(HourOfDay), halfDayHour = Get(HourOfHalfDay);
    const int32_t minute = Get(Minute), second = Get(Second);
    const int32_t weekday = Get(DayOfWeek) - 1;

    // Each place includes its braces, so `{M}` is not found inside `{MM}` and the shorter names
    // need no special order. Every value is worked out, whether the pattern asks for it or not.
    const struct {
        Text place, value;
    } places[] = {
        {u"{yyyy}", PadDigits(year, 4)},
        {u"{yy}", PadDigits(year % 100, 2)},
        {u"{MM}", PadDigits(month, 2)},
        {u"{M}", PadDigits(month)},
        {u"{dd}", PadDigits(day, 2)},
        {u"{d}", PadDigits(day)},
        {u"{HH}", PadDigits(hour, 2)},
        {u"{H}", PadDigits(hour)},
        {u"{hh}", PadDigits(halfDayHour, 2)},
        {u"{h}", PadDigits(halfDayHour)},
        {u"{a}", Get(HalfOfDay) == 0 ? Text(u"AM") : Text(u"PM")},
        {u"{mm}", PadDigits(minute, 2)},
        {u"{m}", PadDigits(minute)},
        {u"{ss}", PadDigits(second, 2)},
        {u"{s}", PadDigits(second)},
        {u"{SSS}", PadDigits(Get(Millisecond), 3)},
        {u"{EEE}", ShortDayNames[weekday]},
        {u"{EEEE}", DayNames[weekday]},
        {u"{E}", ShortDayNames[weekday]},
        {u"{z}", zone.GetId()},
        {u"{zz}", zone.GetId()},
        {u"{zzz}", zone.GetId()},
        {u"{t}", PadDigits(GetTimeInMillis())},
    };
    Text result = pattern;
    for (const auto& [place, value] : places) result = result.Replace(place, value);
    return result;
}

}  // namespace vorel
