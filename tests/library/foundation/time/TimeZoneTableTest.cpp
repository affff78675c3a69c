/*
 * Checks how a compact zone listing is read into offsets in milliseconds, and that the table
 * filled from the real zones knows names which calendars treat as offset 0.
 */
#include <gtest/gtest.h>

#include "library/foundation/time/CalendarTimeZone.h"
#include "library/foundation/time/TimeZoneTable.h"

namespace vorel {
namespace {

constexpr int32_t Minute = 60'000, Hour = 60 * Minute;

TEST(TimeZoneTable, TakesTheLastOffsetOfEachZone) {
    // The line below West replaces its offset of 1 hour by -3:30, which is -210 minutes. Links may
    // precede their zone, and one to an unknown zone is dropped. 3:6:52 rounds to 187 minutes.
    const TimeZoneTable::Zones zones = TimeZoneTable::ReadZones(
        "5 - before any zone\nR d 1916 o - Jun 14 23s 1 S\nL West Port\nL Nowhere Lost\n"
        "Z West 1 - LMT 1884\n-3:30 C N%sT\n# 7\nZ East 3:6:52 - LMT\nZ Bad 1:x\n");
    const TimeZoneTable::Zones expected = {
        {Text(u"West"), -210 * Minute}, {Text(u"Port"), -210 * Minute}, {Text(u"East"), 187 * Minute}};
    EXPECT_EQ(zones, expected);
}

TEST(TimeZoneTable, KnowsTheZonesOfTheWorldButCalendarsDoNot) {
    TimeZoneTable::FillZoneTable();
    const TimeZoneTable::Zones& zones = TimeZoneTable::GetZoneTable();
    EXPECT_GE(zones.size(), 527);
    EXPECT_EQ(zones.at(TimeZoneTable::GetDefaultId()), CalendarTimeZone::GetDefault().GetRawOffset());
    EXPECT_EQ(zones.at(u"GB"), 0);
    // These names carry the reversed sign, so GMT+12 lies twelve hours behind.
    EXPECT_EQ(zones.at(u"Etc/GMT+12"), -12 * Hour);
    EXPECT_EQ(CalendarTimeZone(u"Etc/GMT+12").GetRawOffset(), 0);
}

}  // namespace
}  // namespace vorel
