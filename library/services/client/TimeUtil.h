#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"
#include "library/foundation/time/CalendarTimeZone.h"
#include "library/foundation/time/DateCalendar.h"

namespace vorel {

/// A length of time in its parts.
struct DurationParts {
    int32_t days = 0, hours = 0, minutes = 0, seconds = 0, milliseconds = 0;

    int64_t ToMillis() const;
    /// Carries what is beyond a part's range: 70 minutes become an hour and 10 minutes.
    void Normalize();

    friend bool operator==(const DurationParts&, const DurationParts&) = default;
};

/// A local date and time in its parts.
struct CalendarDate {
    int32_t year = 1970, month = 1, day = 1;
    int32_t hour = 0, minute = 0, second = 0, millisecond = 0;
    int32_t dayOfWeek = 4;  // 0 to 6, Sunday first; only `Normalize` keeps it right

    static CalendarDate FromCalendar(const DateCalendar& calendar);
    /// Carries what is beyond a part's range: the 32nd of January becomes the 1st of February.
    void Normalize();
    /// Moves on to the next such day, if it isn't one already.
    void MoveToDayOfWeek(int32_t wanted);

    friend bool operator==(const CalendarDate&, const CalendarDate&) = default;
};

/// The library's own clock, and texts for lengths of time. Main thread only, but for `NowMillis`.
class TimeUtil {
public:
    // The server's time moved by an offset, in milliseconds since the start of 1970

    static int64_t NowMillis();
    static int64_t GetOffsetMillis();
    static void SetOffsetMillis(int64_t offset);
    /// Since the first call.
    static float ElapsedMillis();

    static CalendarTimeZone GetTimeZone();
    static void SetTimeZone(const CalendarTimeZone& zone);
    static CalendarDate Now() { return ToCalendarDate(NowMillis()); }
    static CalendarDate ToCalendarDate(int64_t time);
    static int64_t ToMillis(const CalendarDate& date);
    static DurationParts ToDurationParts(int64_t duration);  // a negative one counts as none

    // Texts for durations in milliseconds, in the player's language

    enum class DurationForm {
        Words,  // the two greatest parts, such as "2 h 5 min"
        Clock,  // such as "1d 02:03:04"
    };
    static Text FormatDurationText(int64_t duration, DurationForm form);
    static Text FormatDuration(int64_t duration) { return FormatDurationText(duration, DurationForm::Words); }
    /// Such as "1:02:03", without what is 0 in front: 5 seconds are "05".
    static Text FormatClock(int64_t duration, bool forceHours, bool forceMinutes);

    struct UnitFormat {
        int32_t count = 2;      // of parts at most; the last one is rounded up
        bool withDays = true;   // else hours go beyond 24
        bool isPadded = false;  // parts of 0 are shown, and all but the first with two digits
        char16_t filler = u'0';
    };
    static Text FormatDurationUnits(int64_t duration, const UnitFormat& format);
};

}  // namespace vorel
