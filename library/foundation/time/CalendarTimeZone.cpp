/*
 * Pairs a zone's id with the fixed offset that `TimeZoneTable` gives for it. The constructor
 * raises an error for a missing id, while `GetTimeZone` tests the id first and returns nothing.
 */
#include "library/foundation/time/CalendarTimeZone.h"

#include "library/foundation/time/TimeZoneTable.h"
#include "library/foundation/values/Error.h"

namespace vorel {

CalendarTimeZone::CalendarTimeZone(const Text& id) : id(id), rawOffset(TimeZoneTable::GetRawOffset(id)) {
    if (id.IsNullOrEmpty()) throw FormatError("time zone: the id is missing");
}

CalendarTimeZone CalendarTimeZone::GetDefault() {
    return CalendarTimeZone(TimeZoneTable::GetDefaultId());
}

std::optional<CalendarTimeZone> CalendarTimeZone::GetTimeZone(const Text& id) {
    if (id.IsNullOrEmpty()) return std::nullopt;
    return CalendarTimeZone(id);
}

}  // namespace vorel
