#include "library/services/client/TimeUtil.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <optional>

#include "engine/program/Clock.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/services/client/SyncedClock.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr int64_t UnitSeconds[] = {86'400, 3600, 60, 1};
constexpr Text UnitTexts[] = {u"{0} d", u"{0} h", u"{0} min", u"{0} s"};
constexpr Text DaySuffix = u"d ";

std::atomic<int64_t> offsetMillis = 0;

std::optional<CalendarTimeZone>& Zone() {
    static std::optional<CalendarTimeZone> zone;
    return zone;
}

Text TwoDigits(int32_t number) {
    return TextTools::PadNumberLeft(number, 2, u'0');
}

DateCalendar ToCalendar(const CalendarDate& date, const CalendarTimeZone& zone) {
    DateCalendar calendar(zone);
    calendar.Set(DateCalendar::DayOfMonth, 1);  // or a short month would change a late day of today
    calendar.SetDateTimeSeconds(date.year, date.month - 1, date.day, date.hour, date.minute, date.second);
    calendar.Set(DateCalendar::Millisecond, date.millisecond);
    return calendar;
}

}  // namespace

DurationParts TimeUtil::ToDurationParts(int64_t duration) {
    const int64_t rest = std::max<int64_t>(duration, 0);
    return {static_cast<int32_t>(rest / 86'400'000),
            static_cast<int32_t>(rest / 3'600'000 % 24),
            static_cast<int32_t>(rest / 60'000 % 60),
            static_cast<int32_t>(rest / 1000 % 60),
            static_cast<int32_t>(rest % 1000)};
}

int64_t DurationParts::ToMillis() const {
    return (((days * int64_t{24} + hours) * 60 + minutes) * 60 + seconds) * 1000 + milliseconds;
}

void DurationParts::Normalize() {
    *this = TimeUtil::ToDurationParts(ToMillis());
}

CalendarDate CalendarDate::FromCalendar(const DateCalendar& calendar) {
    return {calendar.Get(DateCalendar::Year),
            calendar.Get(DateCalendar::Month) + 1,
            calendar.Get(DateCalendar::DayOfMonth),
            calendar.Get(DateCalendar::HourOfDay),
            calendar.Get(DateCalendar::Minute),
            calendar.Get(DateCalendar::Second),
            calendar.Get(DateCalendar::Millisecond),
            calendar.Get(DateCalendar::DayOfWeek) - 1};
}

void CalendarDate::Normalize() {
    *this = FromCalendar(ToCalendar(*this, CalendarTimeZone::GetDefault()));
}

void CalendarDate::MoveToDayOfWeek(int32_t wanted) {
    day += (wanted - dayOfWeek + 7) % 7;
    Normalize();
}

int64_t TimeUtil::NowMillis() {
    return SyncedClock::GetTimeMillis() + offsetMillis;
}
int64_t TimeUtil::GetOffsetMillis() {
    return offsetMillis;
}
void TimeUtil::SetOffsetMillis(int64_t offset) {
    offsetMillis = offset;
}

float TimeUtil::ElapsedMillis() {
    static const int64_t First = engine::Clock::SteadyNanoseconds();
    return static_cast<float>(engine::Clock::SteadyNanoseconds() - First) / 1'000'000;
}

CalendarTimeZone TimeUtil::GetTimeZone() {
    return Zone().value_or(CalendarTimeZone::GetDefault());
}
void TimeUtil::SetTimeZone(const CalendarTimeZone& zone) {
    Zone() = zone;
}

CalendarDate TimeUtil::ToCalendarDate(int64_t time) {
    DateCalendar calendar(GetTimeZone());
    calendar.SetTimeInMillis(std::max<int64_t>(time, 0));
    return CalendarDate::FromCalendar(calendar);
}
int64_t TimeUtil::ToMillis(const CalendarDate& date) {
    return ToCalendar(date, GetTimeZone()).GetTimeInMillis();
}

Text TimeUtil::FormatDurationText(int64_t duration, DurationForm form) {
    const DurationParts parts = ToDurationParts(duration);
    if (form == DurationForm::Clock)
        return (parts.days > 0 ? BoxedInt::ToText(parts.days) + DaySuffix : Text(u"")) +
               TwoDigits(parts.hours) + u":" + TwoDigits(parts.minutes) + u":" + TwoDigits(parts.seconds);

    const int32_t values[] = {parts.days, parts.hours, parts.minutes, parts.seconds};
    size_t first = 0;
    while (first + 1 < std::size(values) && values[first] == 0) ++first;
    Text text = TextResources::TranslateWithNumber(UnitTexts[first], values[first]);
    if (first + 1 < std::size(values) && values[first + 1] > 0)
        text += u" " + TextResources::TranslateWithNumber(UnitTexts[first + 1], values[first + 1]);
    return text;
}

Text TimeUtil::FormatClock(int64_t duration, bool forceHours, bool forceMinutes) {
    const DurationParts parts = ToDurationParts(duration);
    const bool hasHours = forceHours || parts.days > 0 || parts.hours > 0;
    Text text = u"";
    if (parts.days > 0) text += BoxedInt::ToText(parts.days) + DaySuffix;
    if (hasHours) text += (parts.days > 0 ? TwoDigits(parts.hours) : BoxedInt::ToText(parts.hours)) + u":";
    if (hasHours || forceMinutes || parts.minutes > 0)
        text += (hasHours ? TwoDigits(parts.minutes) : BoxedInt::ToText(parts.minutes)) + u":";
    return text + TwoDigits(parts.seconds);
}

Text TimeUtil::FormatDurationUnits(int64_t duration, const UnitFormat& format) {
    constexpr size_t UnitCount = std::size(UnitSeconds);
    const size_t largest = format.withDays ? 0 : 1;
    int64_t seconds = std::max<int64_t>(duration, 0) / 1000;
    const auto findFirst = [&] {
        size_t unit = largest;
        while (unit + 1 < UnitCount && seconds < UnitSeconds[unit]) ++unit;
        return unit;
    };

    const size_t count = static_cast<size_t>(std::max(format.count, 1));
    const int64_t step = UnitSeconds[std::min(findFirst() + count, UnitCount) - 1];
    seconds = (seconds + step - 1) / step * step;  // which can bring a larger unit to the front

    const size_t first = findFirst();
    Text text = u"";
    for (size_t unit = first; unit < std::min(first + count, UnitCount); ++unit) {
        const int64_t value = seconds / UnitSeconds[unit];
        seconds %= UnitSeconds[unit];
        if (unit == first) {
            text = TextResources::TranslateWithNumber(UnitTexts[unit], value);
            continue;
        }
        if (value == 0 && !format.isPadded) continue;
        if (!TextResources::IsBaseLanguage()) text += u" ";
        text += format.isPadded ? TextResources::TranslateWithArgs(
                                      UnitTexts[unit], TextTools::PadNumberLeft(value, 2, format.filler))
                                : TextResources::TranslateWithNumber(UnitTexts[unit], value);
    }
    return text;
}

}  // namespace vorel
