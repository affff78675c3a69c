#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"
#include "library/foundation/time/CalendarTimeZone.h"
#include "library/foundation/time/EpochDate.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

/// Reads and moves a date by its parts, in the local time of a zone. A copy reads and moves the same date.
class DateCalendar {
public:
    enum Field : int32_t {
        Year = 1,
        Month = 2,  // 0 to 11
        DayOfMonth = 5,
        DayOfYear = 6,
        DayOfWeek = 7,       // 1 to 7, Sunday first
        HalfOfDay = 9,       // 0 before noon, 1 from noon on
        HourOfHalfDay = 10,  // 0 to 11
        HourOfDay = 11,
        Minute = 12,
        Second = 13,
        Millisecond = 14,
    };

    /// Now, in the default zone.
    DateCalendar() : DateCalendar(CalendarTimeZone::GetDefault()) {}
    explicit DateCalendar(const CalendarTimeZone& zone) : date(MakeRef<EpochDate>()), zone(zone) {}

    int32_t Get(Field field) const;

    int64_t GetTimeInMillis() const { return date->GetTime(); }
    void SetTimeInMillis(int64_t milliseconds) { date->SetTime(milliseconds); }

    /// Fills the places of a pattern such as `{yyyy}-{MM}-{dd} {HH}:{mm}`; the source lists them all.
    Text ToText(const Text& pattern) const;

    // Nothing asks for these now

    static DateCalendar GetInstance() { return DateCalendar(); }
    static DateCalendar GetInstanceWithZone(const CalendarTimeZone& zone) { return DateCalendar(zone); }
    /// Moves the date by what the field lacks, so that a value beyond its range carries over: day 0 is the
    /// last of the month before. A day that the new month doesn't have becomes its last.
    void Set(Field field, int32_t value);
    void IncrementField(Field field) { Set(field, Get(field) + 1); }

    // One field after the other in the order written, each as `Set` does
    void SetDate(int32_t year, int32_t month, int32_t day);
    void SetDateTime(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute);
    void SetDateTimeSeconds(int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute,
                            int32_t second);

    EpochDate GetTime() const { return *date; }
    /// From now on this very object is read and moved.
    void SetTime(const Ref<EpochDate>& newDate);
    const CalendarTimeZone& GetTimeZone() const { return zone; }
    void SetTimeZone(const CalendarTimeZone& newZone) { zone = newZone; }

    // By the moment alone, whatever the zones
    bool After(const DateCalendar& other) const { return GetTimeInMillis() > other.GetTimeInMillis(); }
    bool Before(const DateCalendar& other) const { return GetTimeInMillis() < other.GetTimeInMillis(); }
    bool Equals(const DateCalendar& other) const { return GetTimeInMillis() == other.GetTimeInMillis(); }

private:
    EpochDate::DateTime LocalTime() const;

    Ref<EpochDate> date;
    CalendarTimeZone zone;
};

}  // namespace vorel
