/*
 * Puts animation files together byte by byte and checks how they are loaded. Shorts, Block and
 * operator+ build a file, and Load parses it from memory. The oldest files begin directly with the
 * number of tracks, version 1 with the byte 0xFF. Behind the tracks may follow named blocks, one
 * of which gives explicit boxes for frames. Boxes are compared as text, and damaged files have to
 * throw.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/animation/KeyframeData.h"

using namespace vorel;

namespace {

using Numbers = std::vector<uint8_t>;

// Works on a copy of the left side, so constants such as Smallest stay whole.
Numbers operator+(Numbers a, const Numbers& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// The file is read while KeyframeData is constructed, so a damaged one throws from here.
KeyframeData Load(const Numbers& file) {
    ByteArrayInputStream stream(Bytes::Of(file));
    return KeyframeData(stream);
}

std::string Describe(const IntRect& box) {
    return std::to_string(box.x) + " " + std::to_string(box.y) + " " + std::to_string(box.width) + " " +
           std::to_string(box.height);
}

constexpr AnimationTrack First(0), Second(1);

// Writes each number as two bytes, the higher first. Negative ones keep their two's complement: -2
// becomes FF FE, and 10001 becomes 27 11.
Numbers Shorts(std::initializer_list<int> values) {
    Numbers bytes;
    for (const int value : values) bytes.insert(bytes.end(), {uint8_t(value >> 8), uint8_t(value)});
    return bytes;
}

/// Version 1: one track of one frame with a picture of 32 x 32.
const Numbers Smallest =
    Numbers{0xFF} + Shorts({1, 1, 1, 0, 0, 0, 0}) + Numbers{0} + Shorts({0, 0, 32, 32}) + Numbers{0};

// The length takes two numbers, the first of them 0, so the content must stay below 65,536 bytes.
// The four letters of the name are part of the content and count in the length.
Numbers Block(const Numbers& content) {
    return Shorts({0, int(content.size())}) + content;
}

}  // namespace

TEST(KeyframeData, ReadsTheOldestFiles) {
    // Each track here is a row of twelve numbers. The picture of kind 7 is cut from 3 4 with a
    // size of 5 x 6 and placed at -2 1. Where its row ends in two mirror flags, that of the box
    // packs its colour.
    const KeyframeData data = Load(Shorts({2, 1,                                        // tracks, frames
                                           1, 99, 0, 7,  3, 4, 5, 6, -2, 1, 0,      1,  // a picture
                                           1, 99, 0, -2, 0, 0, 8, 9, 1,  2, 0x2011, 0x2233}));  // a box
    const AnimationPart picture = *data.Sample(0, First), box = *data.Sample(0, Second);
    EXPECT_EQ(picture.kind, 7);
    EXPECT_EQ(Describe(picture.GetSource()), "3 4 5 6");
    // The place comes from the keyframe, the size from the piece of the picture.
    EXPECT_EQ(Describe(picture.GetBox()), "-2 1 5 6");
    EXPECT_FALSE(picture.flipX);
    EXPECT_TRUE(picture.flipY);
    EXPECT_EQ(box.kind, AnimationPart::Box);
    EXPECT_EQ(box.blend, 1);
    EXPECT_EQ(box.color, ColorArgb(0x11, 0x22, 0x33, 0x80));
}

TEST(KeyframeData, LeavesWhatAKeyframeDoesNotSayAsItWas) {
    const KeyframeData data = Load(Numbers{0xFF} + Shorts({2, 1, 1, 0, 5, 0, 0}) + Numbers{1, 255, 1, 2, 3} +
                                   Shorts({7, 8, 9, 10}) + Numbers{3} +  // an opaque picture, mirrored
                                   Shorts({1, 0, -99, 300, -300}) + Numbers{0} + Shorts({1, 1}));  // a point
    const AnimationPart picture = *data.Sample(0, First), point = *data.Sample(0, Second);
    // The file names blending 1, but with an opacity of 255 it is read as 0.
    EXPECT_EQ(picture.blend, 0);
    EXPECT_TRUE(picture.flipX && picture.flipY);
    EXPECT_EQ(Describe(point.GetBox()), "300 -300 1 1");
    // A point states its place and size but no source, so the 7 of the picture read before it
    // remains, although that belongs to another track. Mirroring is not carried over.
    EXPECT_EQ(point.sourceX, 7);
    EXPECT_FALSE(point.flipX || point.flipY);
}

TEST(KeyframeData, TakesBoxesFromTheFile) {
    const Numbers boxes = {'B', 'N', 'D', 'S'};
    // Its length must be enough to skip it, since the name tells the reader nothing.
    const Numbers unknown = Block({'W', 'H', 'A', 'T', 1, 2, 3});
    // The block of boxes holds a count and four numbers for each box. With a single frame the
    // second box is left aside, and with none the explicit box falls back to that of the picture.
    const struct {
        const char* name;
        Numbers blocks;
        const char* explicitBox;
    } cases[] = {
        {"none", {}, "0 0 32 32"},
        {"behind an unknown block", unknown + Block(boxes + Shorts({1, -1, -2, 3, 4})), "-1 -2 3 4"},
        {"more than there are frames", Block(boxes + Shorts({2, 1, 2, 3, 4, 5, 6, 7, 8})), "1 2 3 4"},
        {"an empty block", Block(boxes + Shorts({0})) + unknown, "0 0 32 32"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const KeyframeData data = Load(Smallest + c.blocks);
        EXPECT_EQ(Describe(data.GetExplicitFrameBounds(0)), c.explicitBox);
        EXPECT_EQ(Describe(data.GetExplicitBounds()), c.explicitBox);
        // Explicit boxes do not touch the measured bounds, which remain those of the picture.
        EXPECT_EQ(Describe(data.GetFrameBounds(0)), "0 0 32 32");
    }
}

TEST(KeyframeData, RefusesDamagedFiles) {
    // Each shorter beginning of a valid file, the empty one included, has to be recognised as cut
    // off.
    for (size_t length = 0; length < Smallest.size(); ++length) {
        SCOPED_TRACE(length);
        EXPECT_THROW(Load(Numbers(Smallest.begin(), Smallest.begin() + ptrdiff_t(length))), Error);
    }
    // The least that a keyframe needs, without count and time, which the cases put in front: kind,
    // place, blending and size.
    const Numbers point = Shorts({-99, 0, 0}) + Numbers{0} + Shorts({1, 1});
    // Times from 10000 on ask for the mirrored pose, so no keyframe may have one, and 10001 frames
    // are too many. The keyframes out of order stand at 5 and then 4. A block has to be long
    // enough for its name and for the boxes it announces: 3 bytes cannot hold a name, and a count
    // of 1 with one number behind it is no box.
    const struct {
        const char* name;
        Numbers file;
    } cases[] = {
        {"unknown version", {0xFE, 0, 0, 0, 1}},
        {"no frames", Numbers{0xFF} + Shorts({0, 0})},
        {"more frames than times can name", Numbers{0xFF} + Shorts({0, 10001})},
        {"negative number of tracks", Numbers{0xFF} + Shorts({-1, 1})},
        {"negative number of keyframes", Numbers{0xFF} + Shorts({1, 1, -1})},
        {"keyframes out of order", Numbers{0xFF} + Shorts({1, 9, 2, 5}) + point + Shorts({4}) + point},
        {"keyframe before the beginning", Numbers{0xFF} + Shorts({1, 9, 1, -1}) + point},
        {"time that asks for a mirrored pose", Numbers{0xFF} + Shorts({1, 9, 1, 10000}) + point},
        {"unknown blending", Numbers{0xFF} + Shorts({1, 1, 1, 0, -99, 0, 0}) + Numbers{4} + Shorts({1, 1})},
        {"block longer than the file", Smallest + Shorts({0, 9}) + Numbers{'W', 'H', 'A', 'T'}},
        {"block without a name", Smallest + Shorts({0, 3}) + Numbers{1, 2, 3}},
        {"block too short for its boxes", Smallest + Block(Numbers{'B', 'N', 'D', 'S'} + Shorts({1, 0}))},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_THROW(Load(c.file), Error);
    }
}
