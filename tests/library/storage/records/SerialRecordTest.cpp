#include <gtest/gtest.h>

#include "library/storage/records/SerialRecord.h"

using namespace vorel;

TEST(SerialRecord, KnowsTheVersionThatIsBeingRead) {
    SerialRecord record(3);
    const Bytes old{0, 0, 0, 2, 77};
    {
        VersionedInputStream input = SerialRecord::OpenReader(&record, old);
        EXPECT_EQ(record.CurrentVersion(), 2);
        EXPECT_EQ(record.OpenWriter().ToByteArray()[3], 2);
        EXPECT_EQ(input.ReadByte(), 77);

        VersionedInputStream inner = SerialRecord::OpenReader(&record, {0, 0, 0, 1});
        EXPECT_EQ(record.CurrentVersion(), 1);
        inner.Close();
        inner.Close();
        EXPECT_EQ(record.CurrentVersion(), 2);
    }
    EXPECT_EQ(record.CurrentVersion(), 3);
}

TEST(SerialRecord, RefusesNewerData) {
    SerialRecord record(3);
    EXPECT_THROW(SerialRecord::OpenReader(&record, {0, 0, 0, 4}), FormatError);
    EXPECT_THROW(SerialRecord::OpenReader(&record, {0, 0, 0}), EndOfStreamError);
    EXPECT_EQ(record.CurrentVersion(), 3);
    EXPECT_EQ(SerialRecord::OpenReader(nullptr, {0, 0, 0, 4, 9}).ReadByte(), 9);
}
