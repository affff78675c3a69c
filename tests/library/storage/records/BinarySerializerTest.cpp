/*
 * Pins the stored bytes of each kind of value and checks that they can be read back, over existing
 * objects as well, and that counts the data cannot hold are refused. Helpers write into a byte
 * array and read it from a stream that holds everything and from one that delivers slowly. Later
 * tests cover object numbers, the version header, whose version lives in the stream's context, and
 * deferred actions, which share one queue.
 */
#include <gtest/gtest.h>

#include <limits>
#include <string>
#include <vector>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/storage/records/BinarySerializer.h"
#include "library/storage/records/DeferredActions.h"
#include "tests/library/foundation/streams/TricklingStream.h"

using namespace vorel;

namespace {

// The underlying type has one byte, but the stored form of a value takes four, so South is written
// as 0, 0, 0, 3.
enum class Platform : uint8_t { North, South = 3 };

/// An amount that stores itself without a mark of its presence.
struct Amount {
    int64_t hundredths = 0;

    void Write(OutputStream& output) const { BinarySerializer::WriteInt64(output, hundredths); }
    void Read(InputStream& input) { hundredths = BinarySerializer::ReadInt64(input); }
    bool operator==(const Amount&) const = default;
};

// It writes only its number; the leading mark that tells an object from null comes from
// WriteOptional.
struct Ticket : BinarySerializable {
    Ticket() = default;
    explicit Ticket(int32_t number) : number(number) {}

    void Write(OutputStream& output) const override { BinarySerializer::WriteInt32(output, number); }
    void Read(InputStream& input) override { number = BinarySerializer::ReadInt32(input); }

    int32_t number = 0;
};

template <typename Write>
Bytes Stored(Write write) {
    ByteArrayOutputStream output;
    write(output);
    return output.ToByteArray();
}

std::vector<uint8_t> ToVector(const Bytes& bytes) {
    return {bytes.begin(), bytes.end()};
}

// Writes the array once and reads it from both streams. Zero bytes left over shows that the reader
// takes exactly what the writer produced, so that values stored after an array would still be
// found.
template <typename T>
Array<T> ThereAndBack(const Array<T>& array, int32_t countWidth) {
    // Whatever the stream tells of its length, and however it comes.
    const Bytes bytes =
        Stored([&](OutputStream& out) { BinarySerializer::WriteArray(out, array, countWidth); });
    ByteArrayInputStream whole(bytes);
    const Array<T> direct = BinarySerializer::ReadTypedArray<T>(whole, countWidth);
    EXPECT_EQ(whole.Available(), 0);

    TricklingStream slow(bytes);
    const Array<T> trickled = BinarySerializer::ReadTypedArray<T>(slow, countWidth);
    EXPECT_EQ(slow.Available(), 0);
    EXPECT_EQ(direct.Length(), trickled.Length());
    return trickled;
}

template <typename T>
void ExpectThereAndBack(const Array<T>& array) {
    // The count may take 1, 2, 4 or 8 bytes; the reader must be given the width the writer used,
    // since the stream does not tell it.
    for (const int32_t countWidth : {1, 2, 4, 8}) {
        SCOPED_TRACE(countWidth);
        const Array<T> back = ThereAndBack(array, countWidth);
        // Passing both ends makes a difference in length fail as well.
        EXPECT_TRUE(std::equal(array.begin(), array.end(), back.begin(), back.end()));
    }
}

}  // namespace

// Numbers are stored with the high byte first, and a length of -1 stands for null. The marks of
// presence differ: an object or an array as a value begins with 1 when it is there, but a grid
// begins with 0 when it is there and is a single 1 when null. The grid of one row holding 9 is
// therefore 0, then the row count 1, the row length 1 and the 9.
TEST(BinarySerializer, KeepsTheStoredFormOfEveryValue) {
    using S = BinarySerializer;
    const struct {
        const char* name;
        // A plain function pointer suffices because none of the lambdas below captures anything.
        void (*write)(OutputStream&);
        std::vector<uint8_t> expected;
    } cases[] = {
        {"int32", [](OutputStream& out) { S::WriteInt32(out, -2); }, {255, 255, 255, 254}},
        {"int64",
         [](OutputStream& out) { S::WriteInt64(out, 0x0102030405060708); },
         {1, 2, 3, 4, 5, 6, 7, 8}},
        {"single", [](OutputStream& out) { S::WriteSingle(out, 1.0f); }, {0x3F, 0x80, 0, 0}},
        {"null text", [](OutputStream& out) { S::WriteString(out, nullptr); }, {255, 255, 255, 255}},
        {"empty text", [](OutputStream& out) { S::WriteString(out, u""); }, {0, 0, 0, 0}},
        {"text", [](OutputStream& out) { S::WriteString(out, u"abc"); }, {0, 0, 0, 3, 'a', 'b', 'c'}},
        {"null bytes", [](OutputStream& out) { S::WriteByteArray(out, nullptr); }, {255, 255, 255, 255}},
        {"bytes",
         [](OutputStream& out) {
             S::WriteByteArray(out, {7, 8});
         },
         {0, 0, 0, 2, 7, 8}},
        {"object", [](OutputStream& out) { S::WriteOptional(out, MakeRef<Ticket>(5)); }, {1, 0, 0, 0, 5}},
        {"no object", [](OutputStream& out) { S::WriteOptional(out, Ref<Ticket>()); }, {0}},
        {"array in 1 byte",
         [](OutputStream& out) {
             // The count 2 takes one byte here, while each int16_t keeps its two: 0, 1 and then
             // 255, 255 for -1.
             S::WriteArray<int16_t>(out, {1, -1}, 1);
         },
         {2, 0, 1, 255, 255}},
        {"null array in 2 bytes",
         [](OutputStream& out) { S::WriteArray<Text>(out, nullptr, 2); },
         {255, 255}},
        {"flags",
         [](OutputStream& out) {
             S::WriteArray<bool>(out, {true, false});
         },
         {0, 0, 0, 2, 1, 0}},
        {"enumeration", [](OutputStream& out) { S::WriteValue(out, Platform::South); }, {0, 0, 0, 3}},
        {"value with a form of its own",
         [](OutputStream& out) { S::WriteValue(out, Amount{1}); },
         {0, 0, 0, 0, 0, 0, 0, 1}},
        {"array as a value",
         [](OutputStream& out) { S::WriteValue(out, Array<int8_t>{-1}); },
         {1, 0, 0, 0, 1, 255}},
        {"grid",
         [](OutputStream& out) { S::WriteIntGrid(out, {Array<int32_t>{9}}); },
         {0, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 9}},
        {"null grid", [](OutputStream& out) { S::WriteIntGrid(out, nullptr); }, {1}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(ToVector(Stored(c.write)), c.expected);
    }
}

TEST(BinarySerializer, ReadsNumbersAsTheyWereMeant) {
    // The reads below take 1, 1, 1, 4, 8 and 4 bytes, which uses up all nineteen. The last four,
    // 0x2710 or 10,000, give 1.0 because the scaled form counts ten-thousandths.
    ByteArrayInputStream input({0xFF, 0xFF, 2, 1, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x27, 0x10});
    EXPECT_EQ(BinarySerializer::ReadByte(input), -1);
    EXPECT_EQ(BinarySerializer::ReadUnsignedByte(input), 255);
    EXPECT_FALSE(BinarySerializer::ReadBoolean(input));  // only 1 is true
    EXPECT_EQ(BinarySerializer::ReadInt32LittleEndian(input), 1);
    EXPECT_EQ(BinarySerializer::ReadInt64LittleEndian(input), 1);
    EXPECT_EQ(BinarySerializer::ReadScaledSingle(input), 1.0f);
    // The stream is at its end, so even two bytes cannot be read.
    EXPECT_THROW(BinarySerializer::ReadInt16(input), EndOfStreamError);
}

TEST(BinarySerializer, ReadsBytesThatArriveInPieces) {
    std::vector<uint8_t> sent(200'000);
    for (size_t i = 0; i < sent.size(); ++i) sent[i] = static_cast<uint8_t>(i * 7);

    TricklingStream counted(Bytes::Of(sent));
    EXPECT_EQ(ToVector(BinarySerializer::ReadBytes(counted, 200'000)), sent);
    TricklingStream toEnd(Bytes::Of(sent));
    EXPECT_EQ(ToVector(BinarySerializer::ReadToEnd(toEnd)), sent);
    TricklingStream into(Bytes::Of(sent));
    // One byte longer than the request: the count, not the size of the buffer, decides how much is
    // read.
    const Bytes buffer(200'001);
    EXPECT_EQ(BinarySerializer::ReadBytesInto(into, buffer, 200'000), buffer);
    EXPECT_TRUE(std::equal(sent.begin(), sent.end(), buffer.begin()));

    // A length of -1 gives null and 0 gives an empty array. Both succeed although the stream is
    // used up, as no byte is needed.
    EXPECT_TRUE(BinarySerializer::ReadBytes(into, -1).IsNull());
    EXPECT_EQ(BinarySerializer::ReadBytes(into, 0).Length(), 0);
}

TEST(BinarySerializer, ReadsBackArraysOfEveryKind) {
    ExpectThereAndBack(Array<bool>{true, false, true});
    ExpectThereAndBack(Array<uint8_t>{0, 255});
    ExpectThereAndBack(Array<int8_t>{-128, 127});
    ExpectThereAndBack(Array<uint16_t>{1, 65535});
    ExpectThereAndBack(Array<int32_t>{1, std::numeric_limits<int32_t>::min()});
    ExpectThereAndBack(Array<uint64_t>{1, std::numeric_limits<uint64_t>::max()});
    ExpectThereAndBack(Array<float>{0.1f, -std::numeric_limits<float>::infinity()});
    ExpectThereAndBack(Array<double>{0.1, 1e300});
    // A character beyond ASCII, a null and an empty text, which are stored with different lengths.
    ExpectThereAndBack(Array<Text>{u"\u99C5", nullptr, u""});
    ExpectThereAndBack(Array<Platform>{Platform::South, Platform::North});
    ExpectThereAndBack(Array<Amount>{{-150}, {1}});

    // Each ticket read is a new object, so the numbers inside are compared instead of the
    // references.
    const Array<Ref<Ticket>> tickets = ThereAndBack(Array<Ref<Ticket>>{MakeRef<Ticket>(8), nullptr}, 4);
    EXPECT_EQ(tickets[0]->number, 8);
    EXPECT_EQ(tickets[1], nullptr);

    // Rows of different lengths: a null row must come back as null and an empty one as empty.
    const Array<Array<int16_t>> rows =
        ThereAndBack(Array<Array<int16_t>>{{1, 2}, nullptr, Array<int16_t>(0)}, 2);
    EXPECT_EQ(rows[0][1], 2);
    EXPECT_TRUE(rows[1].IsNull());
    EXPECT_EQ(rows[2].Length(), 0);

    std::vector<int32_t> many(100'000);
    // Larger products no longer fit in 32 bits and wrap, which brings in negative numbers and
    // varied high bytes.
    for (size_t i = 0; i < many.size(); ++i) many[i] = static_cast<int32_t>(i * 77'777);
    const Array<int32_t> back = ThereAndBack(Array<int32_t>::Of(many), 4);
    EXPECT_TRUE(std::equal(many.begin(), many.end(), back.begin(), back.end()));
}

// An array passed to ReadArray keeps its length whatever was stored. Reading {1, 2} over {10, 20,
// 30} leaves {1, 2, 30}; reading five numbers fills the three places and skips the other two, so
// the stream still ends up behind the array.
TEST(BinarySerializer, ReadsOverAnArrayThatIsThere) {
    const Array<int32_t> existing{10, 20, 30};
    const auto read = [&](const Array<int32_t>& stored) {
        ByteArrayInputStream input(
            Stored([&](OutputStream& out) { BinarySerializer::WriteArray(out, stored); }));
        const Array<int32_t> result = BinarySerializer::ReadArray(input, existing);
        EXPECT_EQ(input.Available(), 0);
        return result;
    };
    EXPECT_EQ(read({1, 2}), existing);
    EXPECT_EQ(existing[1], 2);
    EXPECT_EQ(existing[2], 30);
    EXPECT_EQ(read({5, 6, 7, 8, 9}), existing);
    EXPECT_EQ(existing[2], 7);
    // A stored null gives null as the result and leaves the existing array untouched.
    EXPECT_TRUE(read(nullptr).IsNull());
    EXPECT_EQ(existing[0], 5);

    // The count announces two numbers but only the 99 follows. The read must fail before it writes
    // into the array, so the first element remains 5.
    ByteArrayInputStream cut({0, 0, 0, 2, 0, 0, 0, 99});
    EXPECT_THROW(BinarySerializer::ReadArray(cut, existing), EndOfStreamError);
    EXPECT_EQ(existing[0], 5);
    EXPECT_EQ(BinarySerializer::ReadArray(cut, existing),
              existing);  // at the end: older data without the array
    // With no existing array to fall back on, a stream at its end gives null.
    EXPECT_TRUE(BinarySerializer::ReadTypedArray<int32_t>(cut).IsNull());
}

TEST(BinarySerializer, ReadsOverAnObjectThatIsThere) {
    Ticket ticket(4);
    // A mark of 1 with the number 9, then a mark of 0. The third read finds the stream at its end
    // and returns the object it was given, as for data stored before the object was added.
    ByteArrayInputStream input({1, 0, 0, 0, 9, 0});
    EXPECT_EQ(BinarySerializer::ReadOptionalInto(input, &ticket), &ticket);
    EXPECT_EQ(ticket.number, 9);
    EXPECT_EQ(BinarySerializer::ReadOptionalInto(input, &ticket), nullptr);
    EXPECT_EQ(BinarySerializer::ReadOptionalInto(input, &ticket), &ticket);
}

TEST(BinarySerializer, NamesObjectsByTheirNumbers) {
    const Ref<Ticket> first = MakeRef<Ticket>();
    // Not const, because the test gives up this reference later to let the ticket go.
    Ref<Ticket> second = MakeRef<Ticket>();
    const Bytes stored = Stored([&](OutputStream& out) {
        for (const Ref<Ticket>& ticket : {first, second, Ref<Ticket>(), first, second})
            BinarySerializer::WriteObjectId(out, ticket);
        // A number that was given to no object; -1 would not do, since it stands for null.
        BinarySerializer::WriteInt32(out, -2);
    });
    // Each number takes four bytes, so the third entry, the null one, begins at byte 8 and is -1.
    EXPECT_EQ(ToVector(Bytes::Of(stored.Range(8, 4))), (std::vector<uint8_t>{255, 255, 255, 255}));

    ByteArrayInputStream input(stored);
    for (const Ref<Ticket>& ticket : {first, second, Ref<Ticket>(), first})
        EXPECT_EQ(BinarySerializer::ReadObjectId<Ticket>(input), ticket);
    // The copies in the loops' lists are gone by now, so this was the last reference. The stored
    // number does not keep its object alive, and reading it must fail rather than return something
    // stale.
    second = nullptr;
    EXPECT_THROW(BinarySerializer::ReadObjectId<Ticket>(input), FormatError) << "gone";
    EXPECT_THROW(BinarySerializer::ReadObjectId<Ticket>(input), FormatError) << "never was";
}

// The largest count of each width is refused: one byte takes up to 126 elements and refuses 127,
// two bytes refuse 32767. The check comes before the first byte is written, so a refused array
// leaves the stream as it was.
TEST(BinarySerializer, RefusesAnArrayBeyondItsCountAndWritesNothing) {
    ByteArrayOutputStream output;
    EXPECT_THROW(BinarySerializer::WriteArray(output, Bytes(127), 1), IndexError);
    EXPECT_THROW(BinarySerializer::WriteArray(output, Bytes(32767), 2), IndexError);
    EXPECT_EQ(output.Size(), 0);
    BinarySerializer::WriteArray(output, Bytes(126), 1);
    EXPECT_EQ(output.ToByteArray()[0], 126);
}

TEST(BinarySerializer, RefusesCountsThatTheDataCannotHold) {
    // A count of 2,147,483,647 with five bytes behind it. Reading must fail with an error about
    // the data instead of trying to reserve room for that many elements.
    const Bytes huge{0x7F, 0xFF, 0xFF, 0xFF, 1, 2, 3, 4, 5};
    // The lowest int32_t. Of the negative counts -1 means null, so this one has to be refused as
    // malformed.
    const Bytes negative{0x80, 0, 0, 0};
    const struct {
        const char* name;
        void (*read)(InputStream&);
    } cases[] = {
        {"bytes", [](InputStream& in) { BinarySerializer::ReadByteArray(in); }},
        {"text", [](InputStream& in) { BinarySerializer::ReadString(in); }},
        {"numbers", [](InputStream& in) { BinarySerializer::ReadTypedArray<int64_t>(in); }},
        {"flags", [](InputStream& in) { BinarySerializer::ReadTypedArray<bool>(in); }},
        {"texts", [](InputStream& in) { BinarySerializer::ReadTypedArray<Text>(in); }},
        {"rows", [](InputStream& in) { BinarySerializer::ReadTypedArray<Array<int8_t>>(in); }},
        {"objects", [](InputStream& in) { BinarySerializer::ReadTypedArray<Ref<Ticket>>(in); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        ByteArrayInputStream known(huge);
        EXPECT_THROW(c.read(known), IoError);
        TricklingStream unknown(huge);
        EXPECT_THROW(c.read(unknown), IoError);
        ByteArrayInputStream below(negative);
        EXPECT_THROW(c.read(below), FormatError);
    }
}

// ReadHeader puts the version into the stream's context for as long as the returned scope lives.
// Where no valid header is found, the version is 0 and the stream stands at its first byte again,
// so data without a header can be read from the start.
TEST(BinarySerializer, HeaderTellsTheVersion) {
    const Bytes version5 = Stored([](OutputStream& out) {
        BinarySerializer::WriteHeader(out, 5);
        out.WriteByte(42);
    });
    // The version 1001 lies outside the accepted range, so its bytes count as ordinary data, and
    // the next read gives the first of them.
    const Bytes version1001 = Stored([](OutputStream& out) { BinarySerializer::WriteHeader(out, 1001); });
    const struct {
        const char* name;
        Bytes bytes;
        int32_t version, next;
    } cases[] = {
        {"with a header", version5, 5, 42},
        {"version out of range", version1001, 0, version1001[0]},
        {"other data", {1, 2, 3, 4, 5, 6, 7, 8}, 0, 1},
        {"too short for a header", {9, 9}, 0, 9},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        ByteArrayInputStream input(c.bytes);
        {
            // The scope must be held in a variable, since the context is emptied when it ends, as
            // the check after the block shows.
            const HeaderScope scope = BinarySerializer::ReadHeader(input);
            EXPECT_EQ(std::any_cast<int32_t>(input.CurrentContext()), c.version);
            EXPECT_EQ(input.ReadByte(), c.next);
        }
        EXPECT_FALSE(input.CurrentContext().has_value());
    }
}

TEST(BinarySerializer, RunsDeferredActionsAtTheEndOfTheirScope) {
    std::string done;
    // The name is captured by value because the action runs after this call has returned.
    const auto defer = [&](char name) { DeferredActions::Defer([&done, name] { done += name; }); };
    defer('a');
    DeferredActions::BeginDeferScope();
    // This action defers another one while the scope is being run. The new one goes to the end of
    // the queue, so b comes before c, and the same run still performs it.
    DeferredActions::Defer([&] { defer('c'); });
    defer('b');
    // Runs only what was deferred since the scope began; the a from before stays in the queue.
    DeferredActions::EndDeferScope();
    EXPECT_EQ(done, "bc");
    DeferredActions::EndDeferScope();  // no scope is open
    EXPECT_EQ(done, "bc");

    DeferredActions::Defer([] { throw Error("fails"); });
    // The waiting a runs first, then the failing action, whose error reaches the caller.
    EXPECT_THROW(DeferredActions::RunDeferred(), Error);
    EXPECT_EQ(done, "bca");
    // Empties the queue, so that nothing of this test can run in a later one.
    DeferredActions::ClearDeferred();
    DeferredActions::RunDeferred();
    EXPECT_EQ(done, "bca");
}
