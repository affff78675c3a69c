/*
 * These tests pin the bytes in which an event record is stored, and the text of its time. Writing,
 * reading back and writing again must give the same bytes, so a change of order or width shows up
 * here.
 */
#include <gtest/gtest.h>

#include <vector>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/time/DateCalendar.h"
#include "library/services/notices/ClientEventRecord.h"

namespace vorel {
namespace {

std::vector<uint8_t> Stored(const ClientEventRecord& record) {
    ByteArrayOutputStream output;
    record.Write(output);
    const Bytes bytes = output.ToByteArray();
    return {bytes.begin(), bytes.end()};
}

TEST(ClientEventRecord, KeepsItsStoredForm) {
    // The null text is stored as the length -1 without characters. The time 258 takes eight bytes
    // that end in 1, 2, as 256 + 2.
    ClientEventRecord record(u"n", nullptr, 3, -2);
    record.category = u"c";
    record.time = 258;
    record.flag = true;
    // clang-format off
    const std::vector<uint8_t> bytes = {0, 0, 0, 1, 'n',  255, 255, 255, 255,  0, 0, 0, 1, 'c',
                                        0, 0, 0, 0, 0, 0, 1, 2,  1,  0, 0, 0, 3,  255, 255, 255, 254};
    // clang-format on
    EXPECT_EQ(Stored(record), bytes);

    ClientEventRecord back;
    ByteArrayInputStream input(Bytes::Of(bytes));
    back.Read(input);
    EXPECT_EQ(Stored(back), bytes);
}

TEST(ClientEventRecord, TellsItsTimeIfItHasOne) {
    using enum ClientEventRecord::TimeForm;
    ClientEventRecord record;
    // Zero means that there is no time, so the text is empty rather than a date in 1970.
    record.time = 0;
    EXPECT_EQ(record.FormatTime(DateAndTime), u"");

    DateCalendar calendar;
    // The calendar counts months from 0, so month 1 is February.
    calendar.SetDateTimeSeconds(2024, 1, 9, 7, 30, 5);
    record.time = calendar.GetTimeInMillis();
    EXPECT_EQ(record.FormatTime(DateOnly), u"2024/02/09");
    EXPECT_EQ(record.FormatTime(DateAndTime), u"2024/02/09 07:30:05");
}

}  // namespace
}  // namespace vorel
