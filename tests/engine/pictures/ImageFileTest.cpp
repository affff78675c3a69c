#include <gtest/gtest.h>

#include "engine/pictures/ImageFile.h"
#include "engine/program/Error.h"
#include "tests/SourceFile.h"

namespace engine {

TEST(ImageFile, PngKeepsEveryPixel) {
    Image image = {{3, 2}, {}};
    for (int i = 0; i < 3 * 2 * 4; ++i) image.pixels.push_back(static_cast<uint8_t>(i * 11));

    const Image decoded = DecodeImage(EncodePng(image));

    EXPECT_EQ(decoded.size, image.size);
    EXPECT_EQ(decoded.pixels, image.pixels);
}

TEST(ImageFile, InterlacedPngOfSixteenBitsKeepsItsRowsAndGreys) {
    const Image image = DecodeImage(ReadSourceFile("tests/fuzz/seeds/ImageFile/deep-interlaced.png"));

    ASSERT_EQ(image.size, (Size{4, 4}));
    for (size_t i = 0; i < image.pixels.size(); ++i)
        EXPECT_EQ(image.pixels[i], i % 4 == 3 ? 255 : i / 16 * 0x40) << "byte " << i;
}

TEST(ImageFile, InterlacedGifKeepsRowsAndTransparency) {
    const Image image = DecodeImage(ReadSourceFile("tests/fuzz/seeds/ImageFile/interlaced.gif"));

    ASSERT_EQ(image.size, (Size{4, 5}));
    std::vector<uint8_t> expected(4 * 5 * 4);
    const auto paint = [&](size_t x, size_t y, std::vector<uint8_t> colour) {
        std::copy(colour.begin(), colour.end(), &expected[(y * 4 + x) * 4]);
    };
    paint(1, 0, {255, 0, 0, 255});
    paint(2, 3, {0, 0, 255, 255});
    EXPECT_EQ(image.pixels, expected);
}

TEST(ImageFile, JpegHasItsColours) {
    for (const char* name : {"baseline.jpg", "progressive.jpg"}) {
        SCOPED_TRACE(name);
        const Image image =
            DecodeImage(ReadSourceFile(std::filesystem::path("tests/fuzz/seeds/ImageFile") / name));
        ASSERT_EQ(image.size, (Size{8, 8}));
        const uint8_t* top = image.pixels.data();
        const uint8_t* bottom = &image.pixels[7 * 8 * 4];
        EXPECT_GT(top[0], 200);
        EXPECT_LT(top[2], 60);
        EXPECT_EQ(top[3], 255);
        EXPECT_LT(bottom[0], 60);
        EXPECT_GT(bottom[2], 200);
    }
}

TEST(ImageFile, ACutFileNeverGivesMadeUpPixels) {
    for (const char* name : {"alpha.png", "baseline.jpg", "progressive.jpg", "interlaced.gif"}) {
        const std::vector<uint8_t> file =
            ReadSourceFile(std::filesystem::path("tests/fuzz/seeds/ImageFile") / name);
        const Image whole = DecodeImage(file);
        int refused = 0;
        for (size_t length = 0; length < file.size(); ++length) {
            try {
                EXPECT_EQ(DecodeImage(std::span(file).first(length)).pixels, whole.pixels)
                    << name << " " << length;
            } catch (const FormatError&) {
                ++refused;
            }
        }
        EXPECT_GT(refused, static_cast<int>(file.size()) * 3 / 4) << name;
    }
}

TEST(ImageFile, RefusesMeasuresThatTheFileCannotHold) {
    std::vector<uint8_t> gif = ReadSourceFile("tests/fuzz/seeds/ImageFile/interlaced.gif");
    const auto setScreen = [&](int width, int height) {
        gif[6] = static_cast<uint8_t>(width);
        gif[7] = static_cast<uint8_t>(width >> 8);
        gif[8] = static_cast<uint8_t>(height);
        gif[9] = static_cast<uint8_t>(height >> 8);
    };
    setScreen(16385, 1);
    EXPECT_THROW(DecodeImage(gif), FormatError);
    setScreen(16384, 16384);
    EXPECT_THROW(DecodeImage(gif), FormatError);
    setScreen(16384, 1);
    EXPECT_EQ(DecodeImage(gif).size, (Size{16384, 5}));
}

TEST(ImageFile, RefusesMorePixelsThanTheCallerCanUse) {
    for (const char* name : {"alpha.png", "baseline.jpg", "interlaced.gif"}) {
        const std::vector<uint8_t> file =
            ReadSourceFile(std::filesystem::path("tests/fuzz/seeds/ImageFile") / name);
        const Size size = DecodeImage(file).size;
        const int64_t pixels = int64_t{size.width} * size.height;
        EXPECT_EQ(DecodeImage(file, pixels).size, size) << name;
        EXPECT_THROW(DecodeImage(file, pixels - 1), FormatError) << name;
    }
}

namespace {

/// One black square of 8 x 8 pixels, told again by each scan.
std::vector<uint8_t> MakeJpeg(int scans) {
    std::vector<uint8_t> file = {0xFF, 0xD8, 0xFF, 0xDB, 0, 67, 0};
    file.insert(file.end(), 64, 1);
    const uint8_t frame[] = {0xFF, 0xC2, 0, 11, 8, 0, 8, 0, 8, 1, 1, 0x11, 0};
    const uint8_t codes[] = {0xFF, 0xC4, 0, 20, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    const uint8_t scan[] = {0xFF, 0xDA, 0, 8, 1, 1, 0, 0, 0, 0, 0x7F};
    file.insert(file.end(), std::begin(frame), std::end(frame));
    file.insert(file.end(), std::begin(codes), std::end(codes));
    for (int i = 0; i < scans; ++i) file.insert(file.end(), std::begin(scan), std::end(scan));
    file.insert(file.end(), {0xFF, 0xD9});
    return file;
}

}  // namespace

TEST(ImageFile, GivesUpOnAJpegOfEndlessScans) {
    EXPECT_EQ(DecodeImage(MakeJpeg(20)).size, (Size{8, 8}));
    EXPECT_THROW(DecodeImage(MakeJpeg(200)), FormatError);
}

}  // namespace engine
