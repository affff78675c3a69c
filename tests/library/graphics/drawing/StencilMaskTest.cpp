/*
 * Checks that a stencil mask holds back the same pixels on the screen, in a batch and in layers. A
 * case draws through a mask into the top row, whose first eight pixels are read back as letters
 * and compared with one expected string. The same table of cases runs in each way of drawing, on a
 * shared renderer and Graphics2D, so a frame has to begin from reset state. Two smaller tests
 * cover a frame in which only the mask differs, and the memory that masks need once a first frame
 * has run.
 */
#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>
#include <string>

#include "engine/drawing/RecordingRenderer.h"
#include "engine/program/Application.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/RenderLayer.h"
#include "library/graphics/images/ImageTexture.h"
#include "tests/AllocationCounter.h"

using namespace vorel;

namespace {

constexpr ColorArgb Red(255, 0, 0), Green(0, 255, 0), Blue(0, 0, 255);
// Wider than the eight pixels that are read, so a fill of this size covers the whole row and any
// gap in it comes from the mask or the clip.
constexpr int Side = 32;

class StencilMaskTest : public testing::Test {
protected:
    // This body runs before the members are destroyed, so the layers go while the application and
    // its renderer still exist.
    ~StencilMaskTest() override { RenderLayer::ReleaseAll(); }

    /// The first pixels of the top row, by the first letter of their colour.
    std::string ReadRow() {
        uint8_t pixels[8][4];
        renderer.ReadPixels(nullptr, {0, 0, 8, 1}, {pixels[0], sizeof pixels});
        std::string row;
        // The first nonzero channel decides and alpha is ignored, so the expected strings are
        // clear only for pure colours.
        for (const auto& pixel : pixels) row += pixel[0] ? 'R' : pixel[1] ? 'G' : pixel[2] ? 'B' : '.';
        return row;
    }
    Graphics2D& BeginFrame() {
        renderer.BeginFrame(application.GetWindow().GetSize());
        // Cases leave state behind, such as a clip rectangle or the green of the letters; without
        // the reset it would reach the next case.
        screen.ResetState();
        screen.ClearTarget();
        return screen;
    }
    void ShowLayer(const LayerDrawCallback& draw, const LayerSubLayerCallback& drawSubLayers) {
        const auto layer = RenderLayer::Create(draw, drawSubLayers, [] { return LayerSize{Side, Side}; });
        // The second frame renders a layer that has been rendered before, and its row has to come
        // out the same.
        for (int frame = 0; frame < 2; ++frame) {
            BeginFrame();
            layer->RenderNow();
        }
        screen.DrawImage(layer->GetImage(), 0, 0);
    }

    engine::Application application{{.size = {640, 480}}};
    engine::Renderer& renderer = application.GetWindow().GetRenderer();
    DeviceCanvas device;
    Graphics2D screen{renderer};
};

/// Lets `write` make a mask, and fills the row through it.
void FillMasked(Graphics2D& g, bool skipClip, ColorArgb color, const std::function<void()>& write) {
    // The guard lives to the end of the function, so the mask still holds for the fill, and it is
    // also undone when `write` throws.
    const DrawingGuard mask = g.BeginStencilMask(skipClip);
    write();
    g.EndStencilMask();
    g.FillRectColored(0, 0, Side, Side, color);
}

TEST_F(StencilMaskTest, HoldsBackTheSameOnTheScreenInBatchesAndInLayers) {
    const auto holed = ImageTexture::Create(3, 1);
    holed->Fill(Blue);
    // Byte 7 is the last of the second pixel's four (4 + 3), its alpha, so the picture has a hole
    // in its middle.
    holed->GetTexture()->Pixels()[7] = 0;
    const struct {
        const char* name;
        std::function<void(Graphics2D&)> draw;
        const char* expected;
    } cases[] = {
        {"shapes of any colour and blending",
         [](auto& g) {
             // Pixels 1 and 2 count although their colour is almost transparent, and pixel 5
             // although another blending is set: the mask records coverage, not colour.
             FillMasked(g, true, Red, [&] {
                 g.FillRectColored(1, 0, 2, 1, ColorArgb(0, 0, 255, 1));
                 const DrawingGuard blend = g.PushBlend(2, 0, 255);
                 g.FillRect(5, 0, 1, 1);
             });
         },
         ".RR..R.."},
        {"the clip with a hole",
         [](auto& g) {
             g.SetClipRect(1, 0, 6, 1);
             FillMasked(g, false, Red, [&] {
                 // With skipClip false the mask starts out as the clip, pixels 1 to 6. The clip is
                 // then reset, 2 to 4 are taken out and 3 is put back, which leaves 1, 3, 5 and 6.
                 g.ResetClip();
                 g.SetStencilWriteMode(false);
                 g.FillRect(2, 0, 3, 1);
                 g.SetStencilWriteMode(true);
                 g.FillRect(3, 0, 1, 1);
             });
         },
         ".R.R.RR."},
        {"a picture",
         [&](auto& g) { FillMasked(g, true, Red, [&] { g.DrawImage(holed, 2, 0); }); },
         "..R.R..."},
        {"one after the other, and none at last",
         [](auto& g) {
             FillMasked(g, true, Red, [&] { g.FillRect(0, 0, 3, 1); });
             // Pixel 3 and 4 were outside the first mask; they turn green only if nothing of it is
             // left.
             FillMasked(g, true, Green, [&] { g.FillRect(2, 0, 3, 1); });
             g.FillRectColored(7, 0, 1, 1, Blue);
         },
         "RRGGG..B"},
        {"letters",
         [](auto& g) {
             const DrawingGuard mask = g.BeginStencilMask(true);
             g.FillRect(4, 0, 2, 1);
             g.EndStencilMask();
             const DrawingGuard size = g.PushFontSize(30);
             g.SetColor(Green);
             g.DrawLetters(u"\u25A0", -10, -15);
         },
         "....GG.."},
        {"an error while it is written",
         [](auto& g) {
             // The exception leaves before the red fill, and the blue pixel after it shows that no
             // half-written mask stays in force.
             EXPECT_THROW(FillMasked(g, true, Red, [] { throw std::runtime_error("torn"); }),
                          std::runtime_error);
             g.FillRectColored(1, 0, 1, 1, Blue);
         },
         ".B......"},
        {"not allowed",
         [](auto& g) {
             // With stencil clipping off, even a mask into which nothing was written holds nothing
             // back, so the whole row is red.
             const DrawingGuard off = g.PushStencilClipping(false);
             FillMasked(g, true, Red, [] {});
         },
         "RRRRRRRR"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        c.draw(BeginFrame());
        EXPECT_EQ(ReadRow(), c.expected) << "on the screen";

        BeginFrame().BeginBatch();
        c.draw(screen);
        screen.EndBatch();
        EXPECT_EQ(ReadRow(), c.expected) << "in a batch";

        // One callback fits both parameters of ShowLayer, so the same case is drawn as a layer's
        // own content and then through its sub-layers.
        const auto drawIntoLayer = [&](Graphics2D& g, RenderLayer&) {
            g.SetStencilClipping(true);
            c.draw(g);
            return true;
        };
        ShowLayer(drawIntoLayer, nullptr);
        EXPECT_EQ(ReadRow(), c.expected) << "in a layer";
        ShowLayer(nullptr, drawIntoLayer);
        EXPECT_EQ(ReadRow(), c.expected) << "kept in a sub-layer";
    }
}

TEST_F(StencilMaskTest, AFrameWhoseMaskAloneChangesIsShown) {
    for (const float x : {1.0f, 2.0f}) {
        // Both frames have the same red fill and differ only in the masked pixel, 1 and then 2, so
        // EndFrame must take the mask into account when it reports a change.
        FillMasked(BeginFrame(), true, Red, [&] { screen.FillRect(x, 0, 1, 1); });
        EXPECT_TRUE(renderer.EndFrame());
    }
    EXPECT_EQ(ReadRow(), "..R.....");
}

TEST(StencilMask, NeedsNoNewMemoryInTheSecondFrame) {
    engine::RecordingRenderer renderer;
    Graphics2D g(renderer);
    const auto drawFrame = [&] {
        renderer.BeginFrame({400, 300});
        g.ResetState();
        for (int i = 0; i < 3; ++i) FillMasked(g, true, Red, [&] { g.FillArc(0, 0, 9, 9, 0, 360); });
    };
    drawFrame();
    // Counting starts after the first frame, which may allocate what it needs; the second draws
    // the same three masks and has to manage with that.
    const AllocationCounter allocations;
    drawFrame();
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
