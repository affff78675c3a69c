#pragma once

#include <cstdint>
#include <map>
#include <string_view>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// What the library knows of time zones, and of where the user is.
class TimeZoneTable {
public:
    using Zones = std::map<Text, int32_t>;  // milliseconds east of UTC, without summer time, by id

    static Text GetDefaultId() { return u"Asia/Tokyo"; }
    /// As calendars count, in milliseconds east of UTC: 9 hours for the default zone, 0 for every other.
    static int32_t GetRawOffset(const Text& id);

    // Nothing asks for these now

    /// The zones of the world, to look up; calendars don't. Empty until it is filled. Main thread only.
    static const Zones& GetZoneTable() { return zones; }
    /// From the system's database. Without one it raises an `IoError`.
    static void FillZoneTable();
    /// The zones in a source of that database, as they are today. Lines that can't be read are passed over.
    static Zones ReadZones(std::string_view source);
    /// Language and region, whatever the preferences name.
    static Array<Text> GetSystemLocaleParts();

private:
    static inline Zones zones;
};

}  // namespace vorel
