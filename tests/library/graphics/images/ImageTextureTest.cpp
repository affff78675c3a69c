/*
 * Checks how a texture gains, keeps and loses its pixels: they are decoded on demand from bytes,
 * files or packs, dropped when undrawn for long or over a limit, and changed by painting and
 * resizing. The tests play the clock by writing GameConfig::FrameCounter, then draw or sweep, and
 * read from GetTexture whether the pixels are still there. An image with an encoded source can be
 * unloaded and prepared again; one painted in memory would lose its content. Limits, default keep
 * time and frame counter are static, so they outlive a single image.
 */
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/files/Files.h"
#include "engine/files/Resources.h"
#include "engine/pictures/ImageFile.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/images/EncodedImage.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/ImagePreload.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/packing/XorScrambler.h"
#include "tests/EnvironmentGuard.h"
#include "tests/MainThreadGuard.h"
#include "tests/TemporaryFolder.h"
#include "tests/library/graphics/MakePng.h"
#include "tools/PackWriter.h"

namespace vorel {
namespace {

constexpr ColorArgb Red(255, 0, 0), Blue(0, 0, 255), Clear;

/// One pixel of the first of two colours.
Bytes MakeGif() {
    return {'G', 'I', 'F', '8', '9', 'a', 1, 0, 1, 0, 0x80, 0, 0, 255,  255, 255, 0,  0,
            0,   ',', 0,   0,   0,   0,   1, 0, 1, 0, 0,    2, 2, 0x44, 1,   0,   ';'};
}

class ImageTextureTest : public testing::Test {
protected:
    // Without this the static limits would act on the images of later tests. Zero switches the two
    // cache limits off. The frame counter stays as the test left it.
    ~ImageTextureTest() override {
        ImageTexture::SetMaxCachedImages(0);
        ImageTexture::SetMaxCachedPixels(0);
        ImageTexture::SetDefaultKeepFrames(0);
    }

    // Leaves the shared counter at the given frame, which has to be set before MarkDrawn. EXPECT
    // is used because the ASSERT macros cannot stand in a function that returns a value.
    static Ref<ImageTexture> DrawnAt(int32_t frame, int width, int height) {
        const auto image = ImageTexture::FromEncodedBytes(MakePng(width, height));
        GameConfig::FrameCounter = frame;
        EXPECT_TRUE(image->PrepareForDraw());
        image->MarkDrawn();
        return image;
    }
};

// With a keep time of 10, an image drawn in frame 100 survives the sweep at age 10 (frame 110) and
// goes at age 11 (frame 111). patient has 20 frames of its own, so it outlasts 111 but not 200.
TEST_F(ImageTextureTest, LetsGoOfWhatWasNotDrawnForLong) {
    ImageTexture::SetDefaultKeepFrames(10);
    const auto usual = DrawnAt(100, 2, 3), patient = DrawnAt(100, 1, 1), pinned = DrawnAt(100, 1, 1);
    patient->SetEvictable(true, 20);
    pinned->SetEvictable(false);
    // Neither has a source to load from again. The one made evictable is disposed as a whole by a
    // sweep, while painted stays.
    const auto painted = ImageTexture::Create(4, 4), copy = ImageTexture::Create(4, 4);
    copy->SetEvictable(true);

    GameConfig::FrameCounter = 110;
    ImageTexture::SweepExpired();
    EXPECT_TRUE(usual->GetTexture());
    GameConfig::FrameCounter = 111;
    ImageTexture::SweepExpired();
    EXPECT_FALSE(usual->GetTexture());
    EXPECT_TRUE(patient->GetTexture());
    EXPECT_TRUE(copy->IsDisposed());
    GameConfig::FrameCounter = 200;
    ImageTexture::SweepExpired();
    EXPECT_FALSE(patient->GetTexture());
    EXPECT_TRUE(pinned->GetTexture());
    EXPECT_TRUE(painted->GetTexture());

    EXPECT_EQ(usual->GetHeight(), 3);
    EXPECT_TRUE(usual->PrepareForDraw());
    EXPECT_EQ(usual->GetPixelColor(1, 2), Red);
    // The last MarkDrawn was in frame 100, 150 frames ago. Loading has to count as use too, or the
    // sweep would drop pixels fetched in this very frame.
    GameConfig::FrameCounter = 250;
    usual->Unload();
    usual->EnsureLoaded();
    ImageTexture::SweepExpired();
    EXPECT_TRUE(usual->GetTexture());
}

TEST_F(ImageTextureTest, IsPreloadedUnlessItHasGoneOnMeanwhile) {
    const MainThreadGuard mainThread;
    std::vector<Ref<ImageTexture>> images;
    for (int i = 0; i < 4; ++i) images.push_back(ImageTexture::FromEncodedBytes(MakePng(8, 4)));
    images.push_back(nullptr);

    ImagePreload preload(images);
    // Before Finish, image 1 loads itself, 2 is disposed and 3 loses the reference in this vector.
    // Finish has to fill 0, but must neither replace the texture of 1 nor revive 2.
    images[1]->PrepareForDraw();
    const auto ownPixels = images[1]->GetTexture();
    images[2]->Dispose();
    images[3] = nullptr;
    preload.Finish();

    ASSERT_TRUE(images[0]->GetTexture());
    EXPECT_TRUE(std::ranges::equal(images[0]->GetTexture()->Pixels(), ownPixels->Pixels()));
    EXPECT_EQ(images[1]->GetTexture(), ownPixels);
    EXPECT_FALSE(images[2]->GetTexture());
}

TEST_F(ImageTextureTest, KeepsTheLimits) {
    ImageTexture::SetMaxCachedImages(2);
    const auto large = DrawnAt(1, 100, 100), small = DrawnAt(2, 10, 10);
    const auto third = DrawnAt(4, 10, 10);
    EXPECT_FALSE(large->GetTexture());  // one frame of age outweighs its size
    EXPECT_TRUE(small->GetTexture());
    const auto fourth = DrawnAt(4, 10, 10);
    EXPECT_FALSE(small->GetTexture());

    ImageTexture::SetMaxCachedImages(0);
    // third and fourth hold 100 pixels each, 200 together and within the 250. newest adds 10,000,
    // so both go. It stays itself, though it alone is over the limit, as it is the one being
    // drawn.
    ImageTexture::SetMaxCachedPixels(250);
    const auto painted = ImageTexture::Create(100, 100);
    EXPECT_TRUE(painted->PrepareForDraw());
    const auto newest = DrawnAt(5, 100, 100);
    EXPECT_FALSE(third->GetTexture());
    EXPECT_FALSE(fourth->GetTexture());
    EXPECT_TRUE(painted->GetTexture());  // could not be loaded again
    EXPECT_TRUE(newest->GetTexture());
}

TEST_F(ImageTextureTest, WhatWasPaintedIsNeverLetGo) {
    const struct {
        const char* name;
        std::function<void(ImageTexture&)> paint;
    } cases[] = {
        {"fill", [](auto& image) { image.Fill(Blue); }},
        {"pixels",
         [](auto& image) {
             image.SetPixels({0, 0, 1, 1}, {Blue});
         }},
        {"replaced", [](auto& image) { image.ReplacePixels(ImageTexture::Create(3, 3)->GetTexture()); }},
        {"resized", [](auto& image) { image.Resize(2, 2); }},
    };
    ImageTexture::SetDefaultKeepFrames(10);
    ImageTexture::SetMaxCachedImages(1);
    // Each painted image meets three ways to lose its pixels: the limit of one, when a second
    // image is drawn; the sweep, at age 100; and a direct Unload.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const Ref<ImageTexture> image = DrawnAt(0, 4, 4);
        c.paint(*image);
        const auto painted = image->GetTexture();
        // The temporary image lives until the end of this statement, long enough to bring the
        // count to two.
        DrawnAt(100, 4, 4);
        ImageTexture::SweepExpired();
        image->Unload();
        EXPECT_EQ(image->GetTexture(), painted);
    }

    const auto opaque = ImageTexture::FromEncodedBytes(MakePng(4, 4), {.format = ImageFormat::Opaque});
    opaque->EnsureLoaded();  // which makes its pixels opaque, and is no painting
    opaque->Unload();
    EXPECT_FALSE(opaque->GetTexture());
    EXPECT_TRUE(opaque->PrepareForDraw());
}

TEST_F(ImageTextureTest, IsMadeFromColoursOrFromAStream) {
    // The alpha of the input is ignored: red with alpha 0 reads back as opaque Red.
    const auto image = ImageTexture::FromRgbPixels({ColorArgb(255, 0, 0, 0), Blue}, 1, 2);
    std::array<ColorArgb, 2> colors;
    image->GetPixelsInto({0, 0, 1, 2}, colors);
    EXPECT_EQ(colors, (std::array{Red, Blue}));
    EXPECT_THROW(image->GetPixelsInto({0, 0, 1, 2}, std::span(colors).first(1)), IndexError);
    // The last argument is the index of the first colour to use, so 1 skips Red. Two pixels from
    // index 1 would need three colours, hence the IndexError below.
    image->SetPixels({0, 0, 1, 1}, {Red, Blue}, 1);
    EXPECT_EQ(image->GetPixelColor(0, 0), Blue);
    EXPECT_THROW(image->SetPixels({0, 0, 1, 2}, {Red, Blue}, 1), IndexError);
    // The pixels are given away and there is no encoded source, so preparing has to answer false.
    image->ReleaseTexture();
    EXPECT_FALSE(image->PrepareForDraw());

    ByteArrayInputStream input(MakePng(5, 3));
    EXPECT_EQ(ImageTexture::LoadFromStream(input)->GetWidth(), 5);
}

TEST_F(ImageTextureTest, MixesThePixelsAroundAPlace) {
    const auto image = ImageTexture::Create(2, 2);
    image->SetPixels({0, 0, 2, 2}, {Red, Blue, Clear, Blue});
    // The rows are Red, Blue and Clear, Blue. At x = 0.2 red keeps 0.8 x 255 = 204 and blue gets
    // 51. At y = 0.2 just alpha falls to 204, since colours are weighted by alpha. Places outside
    // are clamped, so (9, -9) reads pixel (1, 0).
    const struct {
        const char* name;
        float x, y;
        ColorArgb expected;
    } cases[] = {
        {"on a pixel", 1, 0, Blue},
        {"across", 0.2f, 0, ColorArgb(204, 0, 51)},
        {"a transparent one adds no colour", 0, 0.2f, ColorArgb(255, 0, 0, 204)},
        {"beyond the edges", 9, -9, Blue},
        {"nowhere", std::nanf(""), 0, Red},
    };
    for (const auto& c : cases) EXPECT_EQ(image->GetPixelBilinear(c.x, c.y), c.expected) << c.name;
    EXPECT_EQ(ImageTexture::CreateEmpty()->GetPixelBilinear(0, 0), ColorArgb(255, 255, 255));

    image->Resize(4, 1, Filter::Point);
    EXPECT_TRUE(std::ranges::equal(image->GetPixels({0, 0, 4, 1}), std::vector{Red, Red, Blue, Blue}));
}

TEST_F(ImageTextureTest, LoadsAgainFromEverySource) {
    const TemporaryFolder home;
    const EnvironmentGuard data("XDG_DATA_HOME", home.Path().c_str());
    const EnvironmentGuard content("CONCOURSE_CONTENT", home.Path().c_str());
    const Bytes palette = {1, 2, 3};
    // A part of the whole picture, in the only cell
    const Bytes cells = {1, 1, 1, 1, 1, 0xFF, 0xFF, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 1};
    const std::map<std::string, Bytes> files = {
        {"dot.gif", MakeGif()}, {"dot.pal", palette}, {"dot.cells", cells}, {"red.png", MakePng(5, 6)}};
    PackWriter pack;
    for (const auto& [name, bytes] : files) {
        engine::Files::Write(home / name, bytes.Span());
        pack.Add({}, name, bytes.Span());
    }
    engine::Resources::Refresh();
    // Pushed before the pack is saved and popped after the last load, since writing and reading
    // must use the same key.
    XorScrambler::PushKey({7, 1, 200});
    SaveDataFile::InitDefaultStorage();
    SaveDataFile::SaveData(0, 3, pack.ToBytes());

    const struct {
        const char* name;
        Ref<ImageTexture> image;
        ColorArgb color;
        // dot.gif has a .cells file of the same base name beside it, in the folder and in the
        // pack; red.png has none.
        bool hasCells;
    } cases[] = {
        {"bytes", ImageTexture::FromEncodedBytes(MakePng(5, 6)), Red, false},
        {"file", ImageTexture::FromFile(u"red.png"), Red, false},
        {"file and palette", ImageTexture::FromFileWithPalette(u"dot.gif", u"dot.pal"), {1, 2, 3}, true},
        {"pack", ImageTexture::FromPackEntry(0, 3, u"red.png", nullptr), Red, false},
        {"pack and palette", ImageTexture::FromPackEntry(0, 3, u"dot.gif", u"dot.pal"), {1, 2, 3}, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // The second round has to bring pixels, palette and cells back after Unload.
        for (int i = 0; i < 2; ++i) {
            EXPECT_TRUE(c.image->PrepareForDraw());
            EXPECT_EQ(c.image->GetPixelColor(0, 0), c.color);
            EXPECT_EQ(c.image->GetCells() != nullptr, c.hasCells);
            c.image->Unload();
            EXPECT_FALSE(c.image->GetTexture());
        }
    }
    EXPECT_FALSE(ImageTexture::FromFile(u"missing.png")->PrepareForDraw());

    ImagePack::CloseDataFilePacks();
    XorScrambler::PopKey();
}

TEST_F(ImageTextureTest, SurvivesDamagedSources) {
    const Bytes whole = MakePng(20, 10);
    constexpr int32_t EndMark = 12;  // can be missed
    for (int32_t length = 0; length < whole.Length() - EndMark; length += 7) {
        SCOPED_TRACE(length);
        const Bytes cut = Bytes::Of(whole.Range(0, length));
        EXPECT_THROW(ImageTexture::LoadFromBytes(cut), Error);
        // FromEncodedBytes puts off decoding, so damage shows as false from PrepareForDraw, not as
        // an Error. The second call checks that a failed image copes with another attempt.
        const auto image = ImageTexture::FromEncodedBytes(cut);
        EXPECT_FALSE(image->PrepareForDraw());
        EXPECT_FALSE(image->PrepareForDraw());
        ReplacePalette(Bytes::Of(MakeGif().Range(0, std::min(length, 12))), nullptr);
    }
}

TEST_F(ImageTextureTest, TellsHowMuchItCovers) {
    // Alpha 2 beside an opaque pixel still gives CutOut, so it counts as not there. Alpha 254
    // beside 128 gives Translucent, where an opaque neighbour gives Mixed, so it does not count as
    // opaque.
    const ColorArgb half(9, 9, 9, 128), faint(9, 9, 9, 2), almost(9, 9, 9, 254);
    const struct {
        const char* name;
        ColorArgb left, right;
        AlphaClass expected;
    } cases[] = {
        {"opaque", Red, Blue, AlphaClass::Opaque},
        {"there or not", Red, faint, AlphaClass::CutOut},
        {"glass", half, almost, AlphaClass::Translucent},
        {"soft edge", Red, half, AlphaClass::Mixed},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const auto image = ImageTexture::Create(2, 1);
        EXPECT_EQ(image->GetAlphaClass(), AlphaClass::CutOut);
        image->SetPixels({0, 0, 2, 1}, {c.left, c.right});
        EXPECT_EQ(image->GetAlphaClass(), c.expected);
    }
    EXPECT_EQ(
        ImageTexture::LoadFromBytes(MakePng(2, 2, half), {.format = ImageFormat::Opaque})->GetAlphaClass(),
        AlphaClass::Opaque);
}

TEST_F(ImageTextureTest, ReadsAndWritesAreasFromTheTop) {
    const auto image = ImageTexture::Create(3, 3);
    image->SetPixels({1, 0, 2, 2}, {Red, Blue, Blue, Red});
    EXPECT_EQ(image->GetPixelColor(1, 0), Red);
    EXPECT_EQ(image->GetPixelColor(1, 1), Blue);
    EXPECT_EQ(image->GetPixelColor(1, 2), Clear);
    EXPECT_TRUE(std::ranges::equal(image->GetPixels({0, 0, 3, 1}), std::vector{Clear, Red, Blue}));

    image->SetColorKeyTransparent(true, Blue);
    EXPECT_EQ(image->GetPixelColor(1, 1).A(), 0);
    EXPECT_EQ(image->GetPixelColor(1, 0), Red);

    // The first reaches x = 4 in a width of 3, the second starts left of the image, and in the
    // third y + height would overflow int32_t, so a bounds check must not simply add them.
    for (const IntRect& outside : {IntRect{2, 0, 2, 1}, IntRect{-1, 0, 1, 1}, IntRect{0, 2147483647, 1, 1}}) {
        EXPECT_THROW(image->GetPixels(outside), IndexError);
        EXPECT_THROW(image->FillRect(outside, Red), IndexError);
    }
    EXPECT_THROW(image->SetPixels({0, 0, 3, 3}, {Red}), IndexError);
    image->Dispose();
    EXPECT_TRUE(image->GetPixels({0, 0, 0, 0}).IsNull());
}

TEST_F(ImageTextureTest, ResizesWithoutShiftOrFringe) {
    const auto image = ImageTexture::Create(4, 2);
    image->Fill(Red);
    image->FillRect({2, 0, 2, 2}, ColorArgb(0, 255, 0, 0));  // green, but nobody sees it
    // Mixing has to weigh colours by alpha, or the hidden green would tint the border, which
    // doubling moves from x = 2 to x = 4.
    image->ResizeRegion(8, 4, {0, 0, 4, 2});
    for (int32_t x = 0; x < 8; ++x) {
        SCOPED_TRACE(x);
        const ColorArgb pixel = image->GetPixelColor(x, 3);
        EXPECT_EQ(pixel.G(), 0);
        EXPECT_EQ(pixel.A() + image->GetPixelColor(7 - x, 0).A(), 255);  // the edge stays in the middle
    }

    // Half of 101 x 51 is 50.5 x 25.5; the fractions are dropped.
    const auto odd = ImageTexture::Create(101, 51);
    odd->ResizePercent(50);
    EXPECT_EQ(odd->GetWidth(), 50);
    EXPECT_EQ(odd->GetHeight(), 25);
    odd->Fill(Blue);
    for (const int32_t side : {1, 37, 1}) {
        odd->Resize(side, side);
        EXPECT_EQ(odd->GetPixelColor(side - 1, side - 1), Blue);
    }
    // By now the image is 1 x 1, so the region in the third call is too wide. A refused call must
    // leave the size as it was.
    EXPECT_THROW(odd->Resize(0, 5), Error);
    EXPECT_THROW(odd->Resize(5, 1 << 20), Error);
    EXPECT_THROW(odd->ResizeRegion(5, 5, {0, 0, 2, 1}), Error);
    EXPECT_EQ(odd->GetWidth(), 1);
}

TEST_F(ImageTextureTest, ReadsSizesFromHeaders) {
    // A JPEG frame header gives the height before the width, high byte first: 1, 2 is 0x102 and 3,
    // 4 is 0x304. Cut to 14 bytes, it ends inside the height and the answer is an empty size.
    const Bytes jpeg = {0xFF, 0xD8, 0xFF, 0xE0, 0, 4, 0, 0, 0xFF, 0xC0, 0, 11, 8, 1, 2, 3, 4, 0};
    EXPECT_EQ(ReadEncodedSize(MakePng(300, 7)), (engine::Size{300, 7}));
    EXPECT_EQ(ReadEncodedSize(MakeGif()), (engine::Size{1, 1}));
    EXPECT_EQ(ReadEncodedSize(jpeg), (engine::Size{0x304, 0x102}));
    EXPECT_EQ(ReadEncodedSize(Bytes::Of(jpeg.Range(0, 14))), engine::Size());
    EXPECT_EQ(ReadEncodedSize({'B', 'M'}), engine::Size());
}

}  // namespace
}  // namespace vorel
