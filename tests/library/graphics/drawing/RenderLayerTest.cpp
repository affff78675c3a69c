/*
 * Checks RenderLayer: when it redraws its picture, what it keeps from earlier frames, and what
 * remains whole after an error. Layers are made with callbacks for drawing, sub-layers and size,
 * and Frame begins a frame and renders all layers. RecordedLayer tests look at the calls a
 * recording renderer has noted, PaintedLayer tests at real pixels. In the drawing callback, true
 * means that there is a new picture and false that the old one stays.
 */
#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "engine/drawing/RecordingRenderer.h"
#include "engine/program/Application.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/RenderLayer.h"
#include "library/host/AppHost.h"
#include "tests/AllocationCounter.h"
#include "tests/SourceFile.h"

using namespace vorel;

namespace engine {
// The test library finds this by the namespace of the colour, so it has to stand in engine.
// Without int() the bytes would be printed as characters.
static void PrintTo(const Colour& colour, std::ostream* out) {
    *out << int(colour.red) << ' ' << int(colour.green) << ' ' << int(colour.blue) << ' '
         << int(colour.alpha);
}
}  // namespace engine

namespace {

constexpr ColorArgb Red(255, 0, 0), Green(0, 255, 0), Blue(0, 0, 255);
constexpr engine::Colour RedPixel = {255, 0, 0, 255}, GreenPixel = {0, 255, 0, 255},
                         BluePixel = {0, 0, 255, 255};

/// A device whose layers are drawn as the host does it.
class LayerTest : public testing::Test {
protected:
    // An invisible window comes with a recording renderer, on which RecordedLayer relies. The
    // frame is begun here so that a test can draw at once.
    explicit LayerTest(bool recordsOnly) : application({.size = {640, 480}, .visible = !recordsOnly}) {
        BeginFrame();
    }
    // The layers are kept in one list for the whole program. They are released while the window
    // and its renderer still exist, as members are destroyed after this.
    ~LayerTest() override { RenderLayer::ReleaseAll(); }

    void BeginFrame() { renderer.BeginFrame(application.GetWindow().GetSize()); }
    void Frame() {
        BeginFrame();
        RenderLayer::RenderAll();
    }
    Ref<RenderLayer> MakeLayer(int32_t width, int32_t height, LayerDrawCallback draw,
                               LayerSubLayerCallback drawSubLayers = nullptr) {
        // Width and height are copied into the callback, because the layer calls it long after
        // this method has returned.
        return RenderLayer::Create(std::move(draw), std::move(drawSubLayers), [=] {
            return LayerSize{width, height};
        });
    }

    // The order counts: the renderer is taken from the window of the application.
    engine::Application application;
    engine::Renderer& renderer = application.GetWindow().GetRenderer();
    DeviceCanvas device;
};

class RecordedLayer : public LayerTest {
protected:
    RecordedLayer() : LayerTest(true) {}

    std::span<const engine::RecordingRenderer::Call> Calls() {
        // The cast holds because the constructor asks for a window that records only.
        return static_cast<engine::RecordingRenderer&>(renderer).Calls();
    }
    /// Where the shapes of this frame lie, by the first letter of their colour.
    std::string GetShapes() {
        std::string shapes;
        for (const auto& call : Calls()) {
            // Changes of target, clearing and labels are left out, so the string tells the order
            // of shapes alone.
            if (call.action != engine::RecordingRenderer::Action::Draw) continue;
            const engine::Vertex& corner = call.vertices[0];
            if (!shapes.empty()) shapes += ' ';
            shapes += corner.colour.red ? 'R' : corner.colour.green ? 'G' : 'B';
            // Takes the first corner of each shape, rounded, after all transforms and scaling.
            shapes += std::to_string(std::lround(corner.x));
        }
        return shapes;
    }
};

class PaintedLayer : public LayerTest {
protected:
    PaintedLayer() : LayerTest(false) {}

    engine::Colour Pixel(const std::shared_ptr<engine::Target>& target, int x, int y) {
        uint8_t pixel[4];
        // The box is left, top, right, bottom, so this reads a single pixel. A null target stands
        // for the window.
        renderer.ReadPixels(target, {x, y, x + 1, y + 1}, pixel);
        return {pixel[0], pixel[1], pixel[2], pixel[3]};
    }
    engine::Colour Pixel(const RenderLayer& layer, int x, int y) {
        return Pixel(layer.GetImage()->GetTarget(), x, y);
    }
};

TEST_F(RecordedLayer, AFrameWithoutChangeDrawsNothing) {
    AppHost host;
    // At 300 percent the layer has three pixels for each unit, so the shape at 1 is found at 3.
    Display::SetScaleOverride(300);
    enum { New, DrawnInVain, Unchanged } content = New;
    const auto layer = MakeLayer(100, 100, [&](Graphics2D& g, RenderLayer&) {
        if (content == Unchanged) return false;
        g.ClearTarget(Blue);
        g.FillRectColored(1, 1, 5, 5, Red);
        g.DrawLetters(content == New ? u"new" : u"not shown", 30, 20);
        // In the second frame the callback draws and then returns false. The shapes and the label
        // "not shown" must both be thrown away.
        return content == New;
    });
    Frame();
    EXPECT_EQ(GetShapes(), "R3");
    content = DrawnInVain;
    Frame();
    EXPECT_EQ(GetShapes(), "");
    content = Unchanged;
    const AllocationCounter allocations;
    Frame();
    // With nothing changed, a frame must not allocate. The loop below allows just changes of
    // target, and in the end the window has to be the target again.
    EXPECT_EQ(allocations.Count(), 0);

    for (const auto& call : Calls()) EXPECT_EQ(call.action, engine::RecordingRenderer::Action::SetTarget);
    EXPECT_EQ(renderer.GetTarget(), nullptr);
    ASSERT_EQ(layer->GetImage()->queuedLabels.size(), 1u);
    const QueuedLabel& label = layer->GetImage()->queuedLabels[0];
    EXPECT_EQ(label.text, u"new");
    // The label from the first frame is still there and lies in the layer's units, not multiplied
    // by 3.
    EXPECT_EQ(std::pair(label.x, label.y), std::pair(30.0f, 20.0f));
    EXPECT_EQ(label.style.GetPixelSize(), TextStyle().GetPixelSize());
}

TEST_F(RecordedLayer, SubLayersKeepTheirContentAndShareOneOrder) {
    int redrawn = 0;
    const auto layer = MakeLayer(
        100,
        100,
        [](Graphics2D& g, RenderLayer&) {
            // Shapes of the layer and of its sub-layers are sorted together: first by group, then
            // by depth. Green has 1, red 2 and blue 3, and the second red shape comes last because
            // of its group.
            g.SetDepthOffset(2);
            g.FillRectColored(1, 0, 5, 5, Red);
            g.GetCurrentMeshBatch().depthGroup = 1;
            g.FillRectColored(2, 0, 5, 5, Red);
            return true;
        },
        [&](Graphics2D& g, RenderLayer&) {
            ++redrawn;
            for (const int32_t slot : {0, 1}) {
                g.SelectMeshBatch(slot);
                g.SetDepthOffset(slot == 0 ? 1.0f : 3.0f);
                g.FillRectColored(10, 0, 5, 5, slot == 0 ? Green : Blue);
            }
        });
    Frame();
    EXPECT_EQ(GetShapes(), "G10 R1 B10 R2");

    // Moves slot 1 by 30 across, so blue goes from 10 to 40 without its content being drawn again.
    layer->SetSubLayerTransform(1, 30, 0, 0, 1, 1);
    Frame();
    EXPECT_EQ(GetShapes(), "G10 R1 B40 R2");

    // Replaces what slot 0 held. At depth 4 the new green shape comes after blue, but still before
    // the higher group.
    layer->DrawSlot(0, [](Graphics2D& g, RenderLayer&, int32_t) {
        g.SetDepthOffset(4);
        g.FillRectColored(20, 0, 5, 5, Green);
    });
    Frame();
    EXPECT_EQ(GetShapes(), "R1 B40 G20 R2");
    // The third number shifts the depth. It brings the green shape from behind blue to before the
    // first red one.
    layer->SetSubLayerTransform(0, 0, 0, -300, 1, 1);
    Frame();
    EXPECT_EQ(GetShapes(), "G20 R1 B40 R2");
    EXPECT_EQ(redrawn, 1);

    // A slot that fails must not stay half drawn
    EXPECT_THROW(layer->DrawSlot(0, [](Graphics2D&, RenderLayer&, int32_t) { throw std::runtime_error(""); }),
                 std::runtime_error);
    Frame();
    // After the failure the slot's content can't be relied on, so the sub-layers are drawn afresh
    // with the next frame.
    EXPECT_EQ(redrawn, 2);
}

TEST_F(RecordedLayer, KeepsThePicturesOfItsSubLayers) {
    // A picture may be dropped after 10 frames without use. The sub-layers are drawn once and then
    // kept for 29 frames, so keeping them has to count as use of the picture, or its texture would
    // be gone.
    ImageTexture::SetDefaultKeepFrames(10);
    const auto image =
        ImageTexture::FromEncodedBytes(Bytes::Of(ReadSourceFile("tests/fuzz/seeds/ImageFile/alpha.png")));
    int redrawn = 0;
    const auto layer = MakeLayer(100, 100, nullptr, [&](Graphics2D& g, RenderLayer&) {
        ++redrawn;
        g.DrawImage(image, 0, 0);
    });
    for (GameConfig::FrameCounter = 1; GameConfig::FrameCounter < 30; ++GameConfig::FrameCounter) {
        Frame();
        ImageTexture::SweepExpired();
    }
    EXPECT_TRUE(image->GetTexture());
    EXPECT_EQ(redrawn, 1);
    // The setting is shared by the whole program and has to be put back for later tests.
    ImageTexture::SetDefaultKeepFrames(0);
}

TEST_F(RecordedLayer, WhatIsTakenOutOfASubLayerDisappears) {
    Ref<GeometryLog> log;
    bool wasDirty = false;
    const auto layer = MakeLayer(
        100,
        100,
        [&](Graphics2D&, RenderLayer& drawn) { return wasDirty = drawn.IsDirty(); },
        [&](Graphics2D& g, RenderLayer&) {
            g.FillRectColored(1, 0, 5, 5, Red);
            g.GetCurrentMeshBatch().BeginLog();
            g.FillRectColored(2, 0, 5, 5, Green);
            log = g.GetCurrentMeshBatch().EndLog();
        });
    Frame();
    EXPECT_EQ(GetShapes(), "R1 G2");
    Frame();
    EXPECT_FALSE(wasDirty);
    // Taking shapes out has to make the layer dirty by itself; otherwise the next frame would draw
    // nothing and "R1" would not appear.
    log->RemoveAll();
    Frame();
    EXPECT_EQ(GetShapes(), "R1");
}

TEST_F(RecordedLayer, TellsDevelopersWhatLiesWhere) {
    const auto sign = ImageTexture::Create(4, 4);
    sign->SetName(u"sign");
    const auto layer = MakeLayer(100, 100, nullptr, [&](Graphics2D& g, RenderLayer&) {
        g.GetCurrentMeshBatch().SetDepth(1000, true);
        g.DrawImage(sign, 10, 20);
    });
    Frame();  // what was kept from before the question is told too
    // Moves the kept content 5 across, so the picture drawn at 10 is reported at 15.
    layer->SetAllSubLayerTransforms(5, 0, 200, 1, 1);
    DebugLog::BeginDrawRecords();
    Frame();
    const std::vector<DebugLog::DrawRecord> records = DebugLog::EndDrawRecords();
    ASSERT_EQ(records.size(), 4u);
    EXPECT_EQ(records[0].name, u"sign");
    EXPECT_NEAR(records[0].x, 15, 0.2);
    EXPECT_NEAR(records[0].y, 20, 0.2);
    EXPECT_EQ(records[0].depth, 1'498'800);
}

TEST_F(RecordedLayer, ItsTouchRegionsLastAsLongAsItsPicture) {
    bool draws = true;
    const auto layer = MakeLayer(100, 100, [&](Graphics2D&, RenderLayer& own) {
        // Added anew with each drawing. One must remain after two frames, so the regions of the
        // old picture go when a new one is drawn.
        if (draws) own.GetImage()->touchRegions.emplace_back();
        return draws;
    });
    Frame();
    Frame();
    draws = false;
    // No new picture is made in this frame, so the region of the last one has to stay.
    Frame();
    EXPECT_EQ(layer->GetImage()->touchRegions.size(), 1u);
    // Changing the blur gives up the present picture, and its regions with it.
    layer->SetBlur(true);
    EXPECT_TRUE(layer->GetImage()->touchRegions.empty());
}

TEST_F(RecordedLayer, WhatIsFlushedLiesBeneathAllThatFollows) {
    const auto layer = MakeLayer(100, 100, [](Graphics2D& g, RenderLayer& own) {
        g.ClearTarget(Blue);
        g.SetDepthOffset(9);
        g.FillRectColored(1, 0, 5, 5, Red);
        // Sends red out at once. It then lies beneath green whatever the depths are, since the two
        // are no longer sorted together.
        own.FlushNow();
        g.FillRectColored(2, 0, 5, 5, Green);
        return true;
    });
    // Applies to both parts, before and after the flush: 1 becomes 11 and 2 becomes 12.
    layer->SetLayerTransform(10, 0, 0, 1, 1);
    Frame();
    EXPECT_EQ(GetShapes(), "R11 G12");
    EXPECT_EQ(Calls()[1].action, engine::RecordingRenderer::Action::Clear);
}

TEST_F(RecordedLayer, GetsANewImageWhenItNeedsOne) {
    const auto layer = MakeLayer(100, 100, nullptr);
    // The return value tells whether a new image was made. The size is already right here; then
    // true forces one, and after that another size needs one.
    EXPECT_FALSE(layer->EnsureTarget({100, 100}));
    EXPECT_TRUE(layer->EnsureTarget({100, 100}, true));
    EXPECT_TRUE(layer->EnsureTarget({10, 10}));
    // A width of 10 is raised to 32.
    EXPECT_EQ(layer->GetTargetWidth(), 32);

    Frame();
    // A disposed image is replaced in the next frame, with the size the callback gives and not the
    // one asked for above.
    layer->GetImage()->Dispose();
    Frame();
    EXPECT_EQ(layer->GetTargetWidth(), 100);
    layer->Release();
    EXPECT_FALSE(layer->EnsureTarget({10, 10}));
}

TEST_F(PaintedLayer, AnImageHandsOutAContextThatDrawsOverIt) {
    const auto image = ImageTexture::Create(8, 8);
    image->Fill(Red);
    Ref<Graphics2D> g = image->CreateGraphics();
    // A frame of the layers in between must not disturb the open context.
    Frame();
    g->FillRectColored(4, 0, 4, 8, Blue);
    // Letting go of the context finishes the drawing, after which the pixels can be read and the
    // window is the target again.
    g = nullptr;
    EXPECT_EQ(image->GetPixelColor(3, 3), Red);
    EXPECT_EQ(image->GetPixelColor(4, 3), Blue);
    EXPECT_EQ(renderer.GetTarget(), nullptr);
    EXPECT_FALSE(ImageTexture::CreateEmpty()->CreateGraphics());
}

TEST_F(RecordedLayer, TellsTheHostOfAnErrorOnceUntilItIsDrawnAgain) {
    struct : AppHost {
        void OnLayerError(std::exception_ptr) override { ++errors; }
        int errors = 0;
    } host;
    bool fails = true;
    const auto layer = MakeLayer(10, 10, [&](Graphics2D&, RenderLayer&) {
        if (fails) throw std::runtime_error("a test of errors");
        return true;
    });
    // The first failure is told and the second is not. The success in between arms the report
    // again, so the fourth frame makes it two.
    for (const bool failing : {true, true, false, true}) {
        fails = failing;
        Frame();
    }
    EXPECT_EQ(host.errors, 2);
}

TEST_F(RecordedLayer, CanBeReleasedWhileItIsDrawn) {
    Ref<RenderLayer> layer;
    layer = MakeLayer(100, 100, [&](Graphics2D& g, RenderLayer& drawn) {
        drawn.Release();
        // Drops the test's own reference in the middle of the callback. RenderAll has to hold the
        // layer until the callback has returned, as the callback itself belongs to the layer.
        layer = nullptr;
        g.FillRectColored(1, 0, 5, 5, Red);
        return true;
    });
    // Held here because the layer is gone by the time the image is checked.
    const Ref<ImageTexture> image = layer->GetImage();
    Frame();
    EXPECT_TRUE(image->IsDisposed());
    Frame();
    EXPECT_EQ(GetShapes(), "");
}

TEST_F(PaintedLayer, AnErrorLeavesThePictureAndTheTargetWhole) {
    bool fails = false;
    ColorArgb color = Red;
    const auto layer = MakeLayer(100, 100, [&](Graphics2D& g, RenderLayer& drawn) {
        if (!drawn.IsDirty()) return false;
        g.ClearTarget(color);
        g.FillRectColored(0, 0, 50, 50, Green);
        // Still in force when the error is thrown, so the way out has to undo a clip as well.
        const DrawingGuard clip = g.ClipRect(0, 0, 1, 1);
        if (fails) throw std::runtime_error("in the middle of drawing");
        return true;
    });
    Frame();
    color = Blue;
    fails = true;
    layer->RedrawSubLayers();  // asks for a new picture
    // The error doesn't leave RenderAll, while RenderNow passes it on to its caller.
    Frame();
    EXPECT_THROW(layer->RenderNow(), std::runtime_error);
    // The failed drawing had already cleared to blue. The picture still shows red, so nothing of a
    // drawing may reach it before the callback has succeeded.
    EXPECT_EQ(Pixel(*layer, 60, 60), RedPixel);
    EXPECT_EQ(Pixel(*layer, 10, 10), GreenPixel);
    EXPECT_EQ(renderer.GetTarget(), nullptr);
    EXPECT_EQ(Graphics2D::GetCurrent(), nullptr);
    EXPECT_FALSE(RenderLayer::IsRenderingNow());

    fails = false;
    // Nobody asks for a new picture here: after an error the layer stays dirty and tries again.
    Frame();
    EXPECT_EQ(Pixel(*layer, 60, 60), BluePixel);
    EXPECT_EQ(Pixel(*layer, 10, 10), GreenPixel);
}

TEST_F(PaintedLayer, AnImageCanBePaintedInTheMiddleOfDrawing) {
    AppHost host;
    Display::SetScaleOverride(150);
    const auto image = ImageTexture::Create(20, 10);
    const auto paint = [&](const LayerDrawCallback& draw) { RenderLayer::PostImageTask(draw, image); };
    const auto paintHalf = [](Graphics2D& g, RenderLayer&) {
        EXPECT_TRUE(RenderLayer::IsRenderingNow());
        g.FillRectColored(10, 0, 10, 10, ColorArgb(255, 0, 0, 128));
        return true;
    };
    for (const bool batched : {false, true}) {
        BeginFrame();
        renderer.Clear({255, 255, 255, 255});
        const DeviceDrawing drawing = device.BeginScreenDraw();
        // Painting an image interrupts the drawing on the window, whose shapes may still wait in a
        // batch.
        if (batched) drawing->BeginBatch();
        const DrawingGuard clip = drawing->SetClip(0, 0, 30, 30);
        const DrawingGuard markup = drawing->PushMarkupFlag(true);
        drawing->FillRectColored(0, 0, 100, 100, Green);
        paint(paintHalf);
        // Neither the failed drawing nor the blue one that returns false may leave a trace in the
        // image.
        EXPECT_THROW(paint([](Graphics2D&, RenderLayer&) -> bool { throw std::runtime_error(""); }),
                     std::runtime_error);
        paint([](Graphics2D& g, RenderLayer&) {
            g.ClearTarget(Blue);
            return false;
        });

        // The interrupted context is current again with its markup flag and its clip: blue reaches
        // column 29, while column 30 keeps the white of the window.
        EXPECT_EQ(Graphics2D::GetCurrent(), &*drawing);
        EXPECT_TRUE(Graphics2D::PeekMarkupFlag());
        drawing->FillRectColored(20, 0, 100, 100, Blue);
        drawing->EndBatch();
        EXPECT_EQ(Pixel(nullptr, 19, 29), GreenPixel);
        EXPECT_EQ(Pixel(nullptr, 29, 29), BluePixel);
        EXPECT_EQ(Pixel(nullptr, 30, 29), (engine::Colour{255, 255, 255, 255}));
    }

    // Painted twice, it has as many pixels as after the first time
    EXPECT_EQ(std::pair(image->GetWidth(), image->GetHeight()), std::pair(40, 20));
    EXPECT_EQ(std::pair(image->GetDisplayWidth(), image->GetDisplayHeight()), std::pair(20, 10));
    EXPECT_EQ(image->GetPixelColor(19, 19).A(), 0);
    // Column 20 is the first of the right half. Its alpha is 128 although it was painted in both
    // rounds; painted over itself it would be about 192, so each painting starts from an empty
    // picture.
    const ColorArgb glass = image->GetPixelColor(20, 0);
    EXPECT_EQ(std::tuple(glass.R(), glass.G(), glass.A()), std::tuple(255, 0, 128));
}

TEST_F(PaintedLayer, HasAtLeastThePixelsOfTheWindow) {
    AppHost host;
    Display::SetScaleOverride(300);
    const auto layer = MakeLayer(40, 30, [](Graphics2D& g, RenderLayer&) {
        g.ClearTarget(Blue);
        g.FillRectColored(10, 10, 10, 10, Red);
        return true;
    });
    for (const int32_t scale : {3, 5}) {
        // Gives 300 and 450 percent. 4.5 pixels for each unit are rounded up to 5, so the layer
        // has no fewer pixels than the window.
        Display::SetScaleOverride(static_cast<float>(scale * 100 - (scale == 5 ? 50 : 0)));
        Frame();
        EXPECT_EQ(layer->GetTargetWidth(), 40 * scale);
        EXPECT_EQ(layer->GetImage()->GetDisplayHeight(), 30);
        EXPECT_EQ(Pixel(*layer, 10 * scale, 10 * scale), RedPixel);
        // The shape ends at 20 units. With a scale of 3, pixel 59 is its last and 60 belongs to
        // the ground again.
        EXPECT_EQ(Pixel(*layer, 20 * scale - 1, 20 * scale - 1), RedPixel);
        EXPECT_EQ(Pixel(*layer, 20 * scale, 20 * scale), BluePixel);
    }
}

TEST(RenderLayer, ChoosesAScaleThatTheCardCanTake) {
    // The limit is 2048 pixels on each side. 1000 * 3 is too wide, so 2 is taken; 1024 * 2 reaches
    // the limit exactly and is allowed. The scale doesn't go below 1, even where 5000 is too large
    // already.
    const struct {
        const char* name;
        int32_t width, height, wanted, expected;
    } cases[] = {
        {"fits", 400, 300, 3, 3},
        {"too wide for three", 1000, 600, 3, 2},
        {"just fits", 512, 1024, 2, 2},
        {"too large for any", 5000, 600, 3, 1},
        {"nothing", 0, 0, 2, 2},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(RenderLayer::ChooseScale(c.width, c.height, c.wanted, 2048), c.expected);
    }
}

TEST_F(PaintedLayer, BlursItsPicture) {
    bool hasChanged = true;
    const auto layer = MakeLayer(64, 64, [&](Graphics2D& g, RenderLayer&) {
        g.ClearTarget(Blue);
        g.FillRectColored(32, 0, 32, 64, Red);
        return hasChanged;
    });
    layer->SetBlur(true);
    Frame();
    // The blur may move colour across the border at column 32 but not lose any, so red and blue
    // must still add up to about 255.
    const auto isMixed = [&](int x) {
        const engine::Colour pixel = Pixel(*layer, x, 30);
        EXPECT_NEAR(pixel.red + pixel.blue, 255, 4);
        EXPECT_EQ(pixel.alpha, 255);
        return pixel.red > 20 && pixel.blue > 20;
    };
    EXPECT_TRUE(isMixed(31));
    EXPECT_TRUE(isMixed(32));
    EXPECT_FALSE(isMixed(10));
    EXPECT_FALSE(isMixed(60));

    hasChanged = false;
    // Without a new picture the blur must not be applied to its own result again. Column 28 lies
    // near the border, where each further blur would show.
    for (int i = 0; i < 3; ++i) Frame();
    const engine::Colour still = Pixel(*layer, 28, 30);
    Frame();
    EXPECT_EQ(Pixel(*layer, 28, 30), still);

    hasChanged = true;
    layer->SetBlur(false);
    Frame();
    EXPECT_EQ(Pixel(*layer, 31, 30), BluePixel);
}

TEST_F(RecordedLayer, ItsTextsAreDrawnWhereItsImageIs) {
    AppHost host;
    Display::SetScaleOverride(200);
    const auto layer = MakeLayer(100, 100, [](Graphics2D& g, RenderLayer&) {
        g.DrawLetters(u"Platform", 30, 20);
        return true;
    });
    Frame();
    const DeviceDrawing drawing = device.BeginScreenDraw();
    drawing->SetZoom(200);
    // The zoom doubles, and 50 units spread over 100 double again, so x = (30 - 25) * 4 = 20, y =
    // (20 - 10) * 4 = 40 and the size is four times as large. The display scale of 200 percent
    // adds nothing to that.
    drawing->DrawRegionScaled(layer->GetImage(), {0, 0, 100, 100}, {25, 10, 50, 50});

    const auto& call = Calls().back();
    ASSERT_EQ(call.action, engine::RecordingRenderer::Action::DrawLabel);
    EXPECT_EQ(std::pair(call.label.x, call.label.y), std::pair(20.0f, 40.0f));
    EXPECT_EQ(call.label.size, 4 * TextStyle().GetPixelSize());
}

}  // namespace
