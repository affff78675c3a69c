#include "library/foundation/CalendarTimeZone.h"

#include "library/foundation/Error.h"

namespace vorel {
namespace {

constexpr Text DefaultId = u"Asia/Tokyo";
constexpr int64_t DefaultOffset = 9 * 60 * 60 * 1000;

}  // namespace

CalendarTimeZone::CalendarTimeZone(const Text& id) : id(id), rawOffset(id == DefaultId ? DefaultOffset : 0) {
    if (id.IsNullOrEmpty()) throw FormatError("time zone: the id is missing");
}

CalendarTimeZone CalendarTimeZone::GetDefault() {
    return CalendarTimeZone(DefaultId);
}

std::optional<CalendarTimeZone> CalendarTimeZone::GetTimeZone(const Text& id) {
    if (id.IsNullOrEmpty()) return std::nullopt;
    return CalendarTimeZone(id);
}

}  // namespace vorel
