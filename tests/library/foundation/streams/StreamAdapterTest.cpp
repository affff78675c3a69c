/*
 * Checks the bridge between the library's streams and those of the standard library, in both
 * directions. Wrap turns a standard buffer into a library stream, and StreamAdapter lets a
 * standard stream work on a library one. What matters is the position: a byte that was only looked
 * at must not count as read.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <istream>
#include <string>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/streams/StreamAdapter.h"
#include "library/foundation/text/StringUtil.h"
#include "library/storage/records/DataInputStream.h"
#include "library/storage/records/DataOutputStream.h"
#include "tests/TemporaryFolder.h"

namespace vorel {
namespace {

// Hands over ownership of the buffer, as Wrap expects. A failed open is reported but doesn't end
// the test.
std::unique_ptr<std::streambuf> Open(const std::filesystem::path& path, std::ios::openmode mode) {
    auto file = std::make_unique<std::filebuf>();
    EXPECT_TRUE(file->open(path, mode));
    return file;
}

TEST(StreamAdapter, WrapsAFileOfTheStandardLibrary) {
    const TemporaryFolder folder;
    const auto output = OutputStream::Wrap(Open(folder / "numbers", std::ios::out));
    // The high half goes first, so the eight bytes read back as the integers 1 and 2.
    DataOutputStream(*output).WriteLong(0x0000000100000002);
    output->Close();
    EXPECT_THROW(output->WriteByte(0), IoError);

    const auto input = InputStream::Wrap(Open(folder / "numbers", std::ios::in));
    DataInputStream numbers(*input);
    EXPECT_EQ(numbers.ReadInt(), 1);
    ASSERT_TRUE(numbers.MarkSupported());
    // The limit of 0 doesn't keep Reset from going back over the four bytes read since, even after
    // the end was hit.
    numbers.Mark(0);
    EXPECT_EQ(numbers.ReadInt(), 2);
    EXPECT_THROW(numbers.ReadInt(), EndOfStreamError);
    numbers.Reset();
    EXPECT_EQ(numbers.Available(), 4);

    // On Linux this device refuses each write for lack of space. The single byte is still
    // buffered, so the error comes out only on closing.
    const auto fullDisk = OutputStream::Wrap(Open("/dev/full", std::ios::out));
    fullDisk->WriteByte(1);
    EXPECT_THROW(fullDisk->Close(), IoError);
}

TEST(StreamAdapter, ReadsAndSeeksForTheStandardLibrary) {
    ByteArrayInputStream bytes(StringUtil::ToUtf8Bytes(u"12 lift"));
    StreamAdapter adapter(bytes);
    std::istream input(&adapter);
    int number = 0;
    input >> number;  // has looked at the space
    EXPECT_EQ(number, 12);
    EXPECT_EQ(input.tellg(), 2);

    std::string rest(3, '?');
    // The byte that was looked at must come first in the read that follows, hence the space in "
    // li".
    input.peek();
    input.read(rest.data(), 3);
    EXPECT_EQ(rest, " li");
    EXPECT_EQ(input.seekg(-1, std::ios::end).get(), 't');
    // The text has seven bytes, so position 8 lies beyond its end.
    EXPECT_TRUE(input.seekg(8).fail());
}

TEST(StreamAdapter, CountsWhereItCannotSeek) {
    // An endless source that can't go back; the adapter has to count the bytes taken by itself.
    struct : InputStream {
        size_t Read(std::span<uint8_t> target) override { return target[0] = 1; }
        int32_t Available() const override { return 0; }
    } bytes;
    StreamAdapter adapter(bytes);
    std::istream input(&adapter);
    input.get();
    input.peek();
    EXPECT_EQ(input.tellg(), 1);
    EXPECT_TRUE(input.seekg(0).fail());
}

TEST(StreamAdapter, WritesOverWhatItSeeksBackTo) {
    ByteArrayOutputStream bytes;
    StreamAdapter adapter(bytes);
    std::ostream output(&adapter);
    output << "gate " << 12;
    // Overwrites one letter and leaves the rest in place; the text is up to date without a flush.
    output.seekp(0).put('G');
    EXPECT_EQ(bytes.ToText(), u"Gate 12");
    // Starts on the "2", replaces it and then adds one more byte to the array.
    output.seekp(-1, std::ios::end) << "00";
    EXPECT_EQ(bytes.ToText(), u"Gate 100");
}

}  // namespace
}  // namespace vorel
