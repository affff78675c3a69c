/*
 * Checks that recorded input frames and the files stored with them survive writing and reading,
 * that damaged data is refused, and that the first layout can still be read.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/InputRecording.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

InputRecording Sample(const std::filesystem::path& fileName = "saves/slot") {
    // The values differ from one another, so fields read in the wrong order would show. The second
    // frame keeps the defaults, and the second file covers a length of zero.
    RecordedFrame click{.scrollY = -1, .mouseX = 10.5f, .mouseY = 20, .wheelAxis = -0.2f, .resumeFlag = true};
    click.buttonHeld = {true, false};
    click.buttonDown = {true, false};
    click.buttonUp = {false, true};
    return {.frames = {click, RecordedFrame()}, .files = {{fileName, {1, 2, 3}}, {"empty", Bytes(0)}}};
}

TEST(InputRecording, ComesBackWhole) {
    const InputRecording read = InputRecording::Read(Sample().Write());
    EXPECT_FALSE(read.isLegacy);
    EXPECT_EQ(read.frames, Sample().frames);
    ASSERT_EQ(read.files.size(), 2u);
    EXPECT_EQ(read.files[0].name, "saves/slot");
    EXPECT_TRUE(std::ranges::equal(read.files[0].bytes, Bytes{1, 2, 3}));
}

TEST(InputRecording, RefusesWhatIsDamaged) {
    const Bytes sound = Sample().Write();
    // Cuts the data at each length from nothing to one byte short. The general Error is enough, as
    // the place of the cut may decide which kind is thrown.
    for (int32_t length = 0; length < sound.Length(); ++length)
        EXPECT_THROW(InputRecording::Read(Bytes::Of(sound.Range(0, length))), Error) << length;

    // A single byte too many is refused as well, so the data has to be used up exactly.
    Bytes longer(sound.Length() + 1);
    std::ranges::copy(sound, longer.begin());
    EXPECT_THROW(InputRecording::Read(longer), FormatError);

    // Refused are names that are empty, absolute, lead out of the folder or stand for a folder.
    // saves/../../slot goes down one level and up two, so it ends outside.
    for (const char* name : {"", "/etc/passwd", "../saves/slot", "saves/../../slot", "saves/", "."})
        EXPECT_THROW(InputRecording::Read(Sample(name).Write()), FormatError) << name;
}

TEST(InputRecording, ReadsTheFirstForm) {
    constexpr int32_t FrameCount = 11;
    ByteArrayOutputStream output;
    BinarySerializer::WriteInt32(output, FrameCount);
    // A frame is five floats and three flag bytes, 23 bytes in all. The floats hold their own
    // positions, so a mouseX of 2 shows that it was read from the third, and buttonUp comes from
    // the third flag.
    for (int32_t frame = 0; frame < FrameCount; ++frame) {
        for (int32_t value = 0; value < 5; ++value)
            BinarySerializer::WriteSingle(output, static_cast<float>(value));
        for (const int32_t flag : {1, 0, 1}) output.WriteByte(flag);
    }
    const InputRecording read = InputRecording::Read(output.ToByteArray());
    EXPECT_TRUE(read.isLegacy);
    ASSERT_EQ(read.frames.size(), 11u);
    EXPECT_EQ(read.frames.back().mouseX, 2);
    EXPECT_TRUE(read.frames.back().buttonUp[0]);
}

}  // namespace
}  // namespace vorel
