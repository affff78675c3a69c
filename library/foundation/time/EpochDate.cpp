/*
 * Holds a moment to the years 1 to 9999 in UTC. The millisecond constructor and setter lead to
 * `SetDateTime`, where the range is checked.
 */
#include "library/foundation/time/EpochDate.h"

#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

using namespace std::chrono;

constexpr EpochDate::DateTime First = sys_days(year(1) / January / 1);
// The first moment no longer allowed, so the last millisecond of 9999 still passes.
constexpr EpochDate::DateTime EndOfDates = sys_days(year(10000) / January / 1);

// Rounding down keeps this between 0 and one day, before 1970 too.
milliseconds TimeOfDay(EpochDate::DateTime dateTime) {
    return dateTime - floor<days>(dateTime);
}

}  // namespace

EpochDate::EpochDate() : EpochDate(SystemUtil::CurrentTimeMillis()) {}

void EpochDate::SetDateTime(DateTime newDateTime) {
    dateTime = {};
    if (newDateTime < First || newDateTime >= EndOfDates)
        throw IndexError("date: outside the years 1 to 9999");
    dateTime = newDateTime;
}

bool EpochDate::Equals(const EpochDate& other) const {
    return TimeOfDay(dateTime) == TimeOfDay(other.dateTime);
}

}  // namespace vorel
