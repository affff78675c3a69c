#pragma once

#include <cstdint>
#include <optional>

#include "library/foundation/text/Text.h"

namespace vorel {

/// The time zone of a `DateCalendar`: a name and a fixed distance from UTC, the same all year. The zone of
/// the machine plays no part, so that a date means the same for every player and for the server.
class CalendarTimeZone {
public:
    /// Every zone but the default one keeps UTC. An empty or null id raises a `FormatError`.
    explicit CalendarTimeZone(const Text& id);

    static CalendarTimeZone GetDefault();

    const Text& GetId() const { return id; }            // also the name to show
    int64_t GetRawOffset() const { return rawOffset; }  // milliseconds east of UTC

    // Nothing asks for these now

    /// Nothing where the constructor would raise an error.
    static std::optional<CalendarTimeZone> GetTimeZone(const Text& id);

private:
    Text id;
    int64_t rawOffset;
};

}  // namespace vorel
