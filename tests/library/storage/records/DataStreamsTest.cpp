#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/storage/records/DataInputStream.h"
#include "library/storage/records/DataOutputStream.h"
#include "tests/library/foundation/streams/TricklingStream.h"

using namespace vorel;

namespace {

std::vector<uint8_t> Written(const ByteArrayOutputStream& output) {
    const Bytes bytes = output.ToByteArray();
    return {bytes.begin(), bytes.end()};
}

}  // namespace

TEST(DataStreams, WriteTheStoredFormOfEveryValue) {
    const struct {
        const char* name;
        void (*write)(DataOutputStream&);
        std::vector<uint8_t> expected;
    } cases[] = {
        {"boolean", [](DataOutputStream& out) { out.WriteBoolean(true); }, {1}},
        {"byte keeps the low 8 bits", [](DataOutputStream& out) { out.WriteByte(0x1FE); }, {0xFE}},
        {"short keeps the low 16 bits", [](DataOutputStream& out) { out.WriteShort(0x1FFFE); }, {0xFF, 0xFE}},
        {"char", [](DataOutputStream& out) { out.WriteChar(u'\u99C5'); }, {0x99, 0xC5}},
        {"int", [](DataOutputStream& out) { out.WriteInt(0x01020304); }, {1, 2, 3, 4}},
        {"long", [](DataOutputStream& out) { out.WriteLong(-2); }, {255, 255, 255, 255, 255, 255, 255, 254}},
        {"float", [](DataOutputStream& out) { out.WriteFloat(-1.5f); }, {0xBF, 0xC0, 0, 0}},
        {"double", [](DataOutputStream& out) { out.WriteDouble(1.0); }, {0x3F, 0xF0, 0, 0, 0, 0, 0, 0}},
        {"text", [](DataOutputStream& out) { out.WriteUtf(u"a\u00E9"); }, {0, 3, 'a', 0xC3, 0xA9}},
        {"empty text", [](DataOutputStream& out) { out.WriteUtf(u""); }, {0, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        ByteArrayOutputStream bytes;
        DataOutputStream output(bytes);
        c.write(output);
        EXPECT_EQ(Written(bytes), c.expected);
    }
}

TEST(DataStreams, ReadBackWhatArrivesInPieces) {
    ByteArrayOutputStream bytes;
    DataOutputStream output(bytes);
    output.WriteByte(255);
    output.WriteByte(255);
    output.WriteShort(-2);
    output.WriteShort(-2);
    output.WriteInt(0x01020304);
    output.WriteInt(0x01020304);
    output.WriteLong(-5'000'000'000);
    output.WriteFloat(0.1f);
    output.WriteDouble(0.1);
    output.WriteUtf(u"Central Station");

    TricklingStream slow(bytes.ToByteArray());
    DataInputStream input(slow);
    EXPECT_EQ(input.ReadByte(), -1);
    EXPECT_EQ(input.ReadUnsignedByte(), 255);
    EXPECT_EQ(input.ReadShort(), -2);
    EXPECT_EQ(input.ReadUnsignedShort(), 65534);
    EXPECT_EQ(input.ReadInt(), 0x01020304);
    EXPECT_EQ(input.ReadIntLittleEndian(), 0x04030201);
    EXPECT_EQ(input.ReadLong(), -5'000'000'000);
    EXPECT_EQ(input.ReadFloat(), 0.1f);
    EXPECT_EQ(input.ReadDouble(), 0.1);
    EXPECT_EQ(input.ReadUtf(), Text(u"Central Station"));
    EXPECT_THROW(input.ReadBoolean(), EndOfStreamError);
}

TEST(DataStreams, EndInTheMiddleOfAValue) {
    ByteArrayInputStream three(Bytes{1, 2, 3});
    EXPECT_THROW(DataInputStream(three).ReadFloat(), EndOfStreamError);
    EXPECT_EQ(three.Available(), 0);

    ByteArrayInputStream cutText(Bytes{0, 4, 'a', 'b'});
    EXPECT_EQ(DataInputStream(cutText).ReadUtf(), Text(u"ab\0\0"));
}

TEST(DataStreams, RefuseATextBeyondItsLengthFieldAndWriteNothing) {
    ByteArrayOutputStream bytes;
    DataOutputStream output(bytes);
    output.WriteUtf(Text(std::u16string(65535, u'a')));
    EXPECT_EQ(bytes.Size(), 65537);
    EXPECT_THROW(output.WriteUtf(Text(std::u16string(65534, u'a') + u"\u00E9")), FormatError);
    EXPECT_EQ(bytes.Size(), 65537);
}

TEST(ByteArrayInputStream, ReadsItsRangeAndTellsTheEnd) {
    const Bytes target(4);
    ByteArrayInputStream input(Bytes{0, 1, 2, 3, 4, 5}, 1, 4);
    input.Mark(0);
    EXPECT_EQ(input.ReadIntoRange(target, 2, 2), 2);
    EXPECT_EQ(target[3], 2);
    EXPECT_EQ(input.ReadInto(target), 2);
    EXPECT_EQ(input.ReadInto(target), -1);
    EXPECT_EQ(input.ReadByte(), -1);

    input.Reset();
    EXPECT_EQ(input.Skip(10), 4);
    EXPECT_EQ(input.Skip(-1), 0);

    EXPECT_THROW(input.ReadIntoRange(target, 3, 2), IndexError);
    EXPECT_THROW(ByteArrayInputStream(Bytes{1, 2}, 1, 2), IndexError);
    EXPECT_THROW(ByteArrayInputStream(nullptr), NullError);
}

TEST(ByteArrayOutputStream, StartsOverAfterReset) {
    ByteArrayOutputStream output;
    output.WriteBytes({'a', 'b'});
    output.Reset();
    output.WriteRange({'x', 0xC3, 0xA9}, 1, 2);
    EXPECT_EQ(output.ToText(), Text(u"\u00E9"));
}
