/*
 * Checks texts that are painted into images: how long a cache keeps such images, what the
 * rasterizer paints, and how a Graphics2D draws them in place of labels. The cache is asked with a
 * key, a frame number and a function that makes the image when it has none. Frame numbers are
 * passed in by hand, so age can be tested without waiting.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/drawing/RecordingRenderer.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/letters/TextImageCache.h"
#include "library/graphics/letters/TextRasterizer.h"

namespace vorel {
namespace {

constexpr ColorArgb InkRed(255, 0, 0), InkBlue(0, 0, 255);

// The keys differ in the number alone, so each number stands for one image and the same number
// finds it again.
Ref<ImageTexture> GetNumberImage(TextImageCache& cache, int32_t number, int32_t frame) {
    return cache.Get(
        {BoxedInt::ToText(number), InkRed, 9, false}, frame, [] { return ImageTexture::Create(1, 1); });
}

int32_t CountSolidPixels(ImageTexture& image, ColorArgb color) {
    const Array<ColorArgb> pixels = image.GetPixels({0, 0, image.GetWidth(), image.GetHeight()});
    return static_cast<int32_t>(std::ranges::count(pixels.Span(), color));
}

TEST(TextImageCache, LetsGoOnlyOfWhatIsNoLongerDrawn) {
    TextImageCache cache;
    const Ref<ImageTexture> first = GetNumberImage(cache, 0, 0), second = GetNumberImage(cache, 1, 0);
    for (int32_t number = 2; number <= 100; ++number) GetNumberImage(cache, number, 0);
    // The images of frame 0 are only five frames old here, so the cache grows rather than drop
    // one.
    GetNumberImage(cache, 101, 5);
    EXPECT_FALSE(first->IsDisposed()) << "too many, but all in use";

    // Asking again makes this image as recent as frame 6. The second, last used in frame 0, is now
    // old enough to go when another is added.
    EXPECT_EQ(GetNumberImage(cache, 0, 6), first);
    GetNumberImage(cache, 102, 6);
    EXPECT_TRUE(second->IsDisposed());
    // Last used in frame 6, the image survives a purge 40 frames later and goes after 41.
    cache.Purge(46);
    EXPECT_EQ(std::ranges::count(ImageTexture::GetLive(), first), 1);
    cache.Purge(47);
    EXPECT_EQ(std::ranges::count(ImageTexture::GetLive(), first), 0);
    // The old image is still held by its reference, so a new one can't share its address.
    EXPECT_NE(GetNumberImage(cache, 0, 47), first);
}

TEST(TextImages, ArePaintedOnTheDesktopOnly) {
    const Ref<ImageTexture> letters = TextRasterizer::Render(u"Hall", InkRed, 30);
    const Ref<ImageTexture> outline = TextRasterizer::RenderOutlined(u"Hall", InkBlue, 30, 2, 1);
    ASSERT_TRUE(letters && outline);
    EXPECT_EQ(TextRasterizer::Measure(u"Hall\nA", 30).y, 80);
    EXPECT_GE(letters->GetWidth(), TextRasterizer::Measure(u"Hall", 30).x);
    EXPECT_GT(CountSolidPixels(*letters, InkRed), 100);
    EXPECT_GT(CountSolidPixels(*outline, InkBlue), CountSolidPixels(*letters, InkRed) * 3 / 2);
    // The outline of width 2 adds a margin on each side, so the letter pixel at 0, 0 lies at 2, 2
    // in the outline's image. It must be at least as opaque there, or gaps would show between
    // letters and outline.
    for (int32_t y = 0; y < letters->GetHeight(); ++y)
        for (int32_t x = 0; x < letters->GetWidth(); ++x)
            ASSERT_GE(outline->GetPixelColor(x + 2, y + 2).A(), letters->GetPixelColor(x, y).A());
    EXPECT_FALSE(TextRasterizer::Render(u"", InkRed, 30));

    // Off the desktop there is nothing to paint with: rendering gives null, which callers have to
    // expect, while measuring throws.
    GameConfig::DesktopMode = false;
    EXPECT_FALSE(TextRasterizer::Render(u"Hall", InkRed, 30));
    EXPECT_THROW(TextRasterizer::Measure(u"Hall", 30), NullError);
}

TEST(TextImages, AreDrawnInPlaceOfLettersAndPaintedOnce) {
    engine::RecordingRenderer renderer({400, 300});
    Graphics2D g(renderer);
    Graphics2D::SetOutlineWidth(1);
    const DrawingGuard mode = g.PushTextImageMode(true);
    const size_t imagesBefore = ImageTexture::GetLive().size();
    // Alpha goes into the vertex colours, not into the painted image. The second pass therefore
    // finds the same two images, outline and letters, and the number of live ones stays at two
    // more than before.
    for (const int32_t alpha : {255, 128}) {
        renderer.BeginFrame({400, 300});
        g.SetColor(ColorArgb(255, 0, 0, alpha));
        g.DrawStringOutlined(u"Hall", 100, 50, InkBlue);
        const auto calls = renderer.Calls();
        ASSERT_EQ(calls.size(), 2u);
        EXPECT_NEAR(calls[0].vertices.at(0).x, 99, 0.2);
        EXPECT_NEAR(calls[1].vertices.at(0).x, 100, 0.2);
        EXPECT_EQ(calls[1].vertices.at(0).colour.alpha, alpha);
        EXPECT_EQ(ImageTexture::GetLive().size(), imagesBefore + 2);
    }
    // The shared cache outlives the test and would keep its images alive.
    TextImageCache::Shared().Clear();
}

}  // namespace
}  // namespace vorel
