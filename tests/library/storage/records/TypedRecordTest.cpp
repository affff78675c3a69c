#include <gtest/gtest.h>

#include <algorithm>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/storage/records/BinarySerializer.h"
#include "library/storage/records/TypedRecord.h"

using namespace vorel;

namespace {

Ref<TypedRecord> MakeStation() {
    const auto platform = MakeRef<TypedRecord>(nullptr, Array<int32_t>{7}, nullptr, nullptr, nullptr);
    return MakeRef<TypedRecord>(Array<Ref<TypedRecord>>{platform},
                                Array<int32_t>{1, 2, 3},
                                Array<int64_t>{-5'000'000'000},
                                Array<Text>{u"\u99C5", u""},
                                Array<Bytes>{Bytes{1, 2}, Bytes(0)});
}

/// The stored form of a record with one field, whose elements follow.
Bytes OneField(int32_t type, int32_t count, const Bytes& elements = Bytes(0)) {
    ByteArrayOutputStream output;
    for (const int32_t number : {1, type, count}) BinarySerializer::WriteInt32(output, number);
    output.WriteBytes(elements);
    return output.ToByteArray();
}

}  // namespace

TEST(TypedRecord, ComesBackWhole) {
    TypedRecord record;
    record.ReadFromBytes(MakeStation()->ToBytes());

    EXPECT_EQ(record.Records()[0]->Ints()[0], 7);
    EXPECT_EQ(record.GetCount(TypedRecordFieldType::Ints), 3);
    EXPECT_EQ(record.Ints()[2], 3);
    EXPECT_EQ(record.Longs()[0], -5'000'000'000);
    EXPECT_EQ(record.Texts()[0], Text(u"\u99C5"));
    EXPECT_EQ(record.Texts()[1], Text(u""));
    EXPECT_EQ(record.ByteArrays()[0][1], 2);
    EXPECT_EQ(record.ByteArrays()[1].Length(), 0);

    const Bytes again = record.ToBytes();
    const Bytes first = MakeStation()->ToBytes();
    EXPECT_TRUE(std::equal(again.begin(), again.end(), first.begin(), first.end()));
    EXPECT_EQ(TypedRecord().ToBytes().Length(), 44);
}

TEST(TypedRecord, FillsTheArraysOfANewerGame) {
    const TypedRecord stored(nullptr, {1, 2, 3}, nullptr, nullptr, nullptr);

    TypedRecord longer(nullptr, {9, 9, 9, 9, 9}, nullptr, {u"kept"}, nullptr);
    longer.ReadFromBytes(stored.ToBytes());
    EXPECT_EQ(longer.Ints()[2], 3);
    EXPECT_EQ(longer.Ints()[3], 9);
    EXPECT_EQ(longer.Texts()[0], Text(u"kept"));

    TypedRecord shorter(nullptr, {9, 9}, nullptr, nullptr, nullptr);
    shorter.ReadFromBytes(stored.ToBytes());
    EXPECT_EQ(shorter.GetCount(TypedRecordFieldType::Ints), 2);
    EXPECT_EQ(shorter.Ints()[1], 2);
}

TEST(TypedRecord, ReadsNestedRecordsOverCopiesOfTheirDefaults) {
    const auto defaults = MakeRef<TypedRecord>(nullptr, Array<int32_t>{5, 6}, nullptr, nullptr, nullptr);
    TypedRecord record({defaults}, nullptr, nullptr, nullptr, nullptr);
    record.ReadFromBytes(MakeStation()->ToBytes());
    EXPECT_EQ(record.Records()[0]->Ints()[0], 7);
    EXPECT_EQ(record.Records()[0]->Ints()[1], 6);
    EXPECT_EQ(defaults->Ints()[0], 5);
}

TEST(TypedRecord, LenientReadingTakesWhatFits) {
    const Bytes stored = MakeStation()->ToBytes();
    TypedRecord record(Array<Ref<TypedRecord>>(0), nullptr, nullptr, nullptr, nullptr);
    EXPECT_THROW(record.ReadFromBytes(stored), IndexError);
    record.ReadFromBytesLenient(stored);
    EXPECT_EQ(record.Longs()[0], -5'000'000'000);

    const Bytes fieldCountOnly{0, 0, 0, 5};
    EXPECT_NO_THROW(record.ReadFromBytesLenient(fieldCountOnly));
    EXPECT_THROW(record.ReadFromBytes(fieldCountOnly), EndOfStreamError);
}

TEST(TypedRecord, CopiesShareNothing) {
    const Ref<TypedRecord> original = MakeStation();
    const Ref<TypedRecord> copy = original->Clone();
    original->Ints()[0] = 100;
    original->ByteArrays()[0][0] = 100;
    original->Records()[0]->Ints()[0] = 100;
    EXPECT_EQ(copy->Ints()[0], 1);
    EXPECT_EQ(copy->ByteArrays()[0][0], 1);
    EXPECT_EQ(copy->Records()[0]->Ints()[0], 7);

    original->ClearByteArrays();
    EXPECT_EQ(original->GetCount(TypedRecordFieldType::ByteArrays), 2);
    EXPECT_EQ(original->ByteArrays()[0].Length(), 0);
}

TEST(TypedRecord, RefusesToWriteANullTextOrRecord) {
    EXPECT_THROW(TypedRecord(nullptr, nullptr, nullptr, Array<Text>(1), nullptr).ToBytes(), NullError);
    TypedRecord record(Array<Ref<TypedRecord>>(1), nullptr, nullptr, nullptr, nullptr);
    EXPECT_NO_THROW(record.ToBytes());  // setting made an empty record of the null one
    record.Records()[0] = nullptr;
    EXPECT_THROW(record.ToBytes(), NullError);
}

TEST(TypedRecord, RefusesDamagedData) {
    Bytes nested(0);
    for (int depth = 0; depth < 1000; ++depth) {
        ByteArrayOutputStream element;
        BinarySerializer::WriteByteArray(element, nested);
        nested = OneField(TypedRecordFieldType::Records, 1, element.ToByteArray());
    }
    const struct {
        const char* name;
        Bytes bytes;
    } cases[] = {
        {"more ints than data", OneField(TypedRecordFieldType::Ints, 0x7FFFFFFF, {0, 0, 0, 1})},
        {"more texts than data", OneField(TypedRecordFieldType::Texts, 0x7FFFFFFF)},
        {"a byte array longer than the data", OneField(TypedRecordFieldType::ByteArrays, 1, {127, 0, 0, 0})},
        {"a null text", OneField(TypedRecordFieldType::Texts, 1, {255, 255, 255, 255})},
        {"a negative count", OneField(TypedRecordFieldType::Ints, -1)},
        {"an unknown kind of values", OneField(5, 1)},
        {"records without end", nested},
        {"nothing", Bytes(0)},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_THROW(TypedRecord().ReadFromBytes(c.bytes), Error);
    }
    EXPECT_NO_THROW(TypedRecord().ReadFromBytes(OneField(5, 0)));
}
