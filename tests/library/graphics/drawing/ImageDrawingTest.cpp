/*
 * Checks what reaches the screen when pictures are drawn through Graphics2D: place, cutting,
 * mirroring, materials, meshes, sectors, labels and touch regions. The tests of the fixture paint
 * on a hidden canvas of 32 x 32 pixels and read colours back, often as a string of letters for one
 * row. The plain tests after them hand Graphics2D a recording renderer and look at the calls it
 * has noted or at the state left behind. The texture atlas and the draw statistics are shared by
 * the whole program, so they are emptied or set anew around the tests that use them.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <limits>
#include <map>
#include <vector>

#include "engine/drawing/RecordingRenderer.h"
#include "library/device/pointer/InputEvents.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/images/TextureAtlas.h"
#include "tests/AllocationCounter.h"
#include "tests/engine/drawing/HiddenCanvas.h"

namespace vorel {
namespace {

// Each channel is either 0 or 255, which lets ReadRow tell the colours apart by a simple
// threshold.
constexpr ColorArgb Red(255, 0, 0), Green(0, 255, 0), Blue(0, 0, 255), White(255, 255, 255);

/// Four pixels beside each other, each of its own colour.
Ref<ImageTexture> MakeStripes() {
    // Point filtering keeps the borders between the stripes hard when they are enlarged; blended
    // columns could fall below the threshold of ReadRow and show as dots.
    const auto image = ImageTexture::Create(4, 1, {.filter = Filter::Point});
    image->SetPixels({0, 0, 4, 1}, {Red, Green, Blue, White});
    return image;
}

class ImageDrawingTest : public testing::Test {
protected:
    // The atlas is one for the whole program, so its pages are emptied lest pictures of one test
    // stay around in the next.
    ~ImageDrawingTest() override { TextureAtlas::Instance().Clear(); }

    /// The colours in a row of the canvas by their first letters; '.' where nothing was drawn.
    std::string ReadRow(int y, int count) {
        std::string row;
        for (int x = 0; x < count; ++x) {
            const auto [red, green, blue, alpha] = canvas.Pixel(x, y);
            const bool isWhite = red > 250 && green > 250 && blue > 250;
            // White has to be asked for first, because it passes the test for red as well. The
            // limit of 250 forgives small rounding; a colour whose channels are all at 250 or
            // less, such as a grey of 128, reads as '.'.
            row += isWhite ? 'W' : red > 250 ? 'R' : green > 250 ? 'G' : blue > 250 ? 'B' : '.';
        }
        return row;
    }

    // Declared before the context, which draws with this canvas's renderer and therefore has to be
    // destroyed first.
    HiddenCanvas canvas{{32, 32}};
    Graphics2D g{canvas.Renderer()};
};

}  // namespace

TEST_F(ImageDrawingTest, ShowsEachPixelWhereItBelongs) {
    const Ref<ImageTexture> stripes = MakeStripes();
    const auto logical = MakeStripes();
    // The four pixels now count as 8 x 2 units, so each covers two units across. The cases "in
    // units" show that both the size on the screen and the source area follow these units.
    logical->SetDisplaySize(8, 2);
    const struct {
        const char* name;
        std::function<void(Graphics2D&)> draw;
        const char* expected;
    } cases[] = {
        {"whole", [&](auto& g) { g.DrawImage(stripes, 2, 0); }, "..RGBW......"},
        {"region",
         [&](auto& g) {
             // The area is x, y, width and height within the picture: two pixels from column 1 on
             // are G and B, and they land at columns 2 and 3.
             g.DrawRegion(stripes, 2, 0, {1, 0, 2, 1});
         },
         "..GB........"},
        {"scaled",
         [&](auto& g) {
             // The target comes first, the source second. Two pixels spread over six columns are
             // three wide each, so G covers 1 to 3 and B covers 4 to 6.
             g.DrawRegionScaled(stripes, {1, 0, 6, 1}, {1, 0, 2, 1});
         },
         ".GGGBBB....."},
        {"in units", [&](auto& g) { g.DrawImage(logical, 1, 0); }, ".RRGGBBWW..."},
        {"region in units",
         [&](auto& g) {
             // Units 4 to 7 are the pixels 2 and 3, so B and W appear, each two columns wide.
             g.DrawRegion(logical, 0, 0, {4, 0, 4, 2});
         },
         "BBWW........"},
        {"stretched where the source is cut",
         [&](auto& g) {
             // Four pixels are asked for from column 2 on, but two exist. The target keeps its
             // width of 4, so B and W are stretched to two columns each.
             g.DrawRegion(stripes, 0, 0, {2, 0, 4, 1});
         },
         "BBWW........"},
        {"beyond the picture",
         [&](auto& g) {
             // The source begins just behind the last pixel, so nothing is left to stretch and
             // nothing is drawn.
             g.DrawRegion(stripes, 0, 0, {4, 0, 4, 1});
         },
         "............"},
        {"mirrored", [&](auto& g) { g.imageTransform = 1, g.DrawImage(stripes, 2, 0); }, "..WBGR......"},
        {"both ways", [&](auto& g) { g.imageTransform = 3, g.DrawImage(stripes, 2, 0); }, "..WBGR......"},
        {"mirrored and scaled",
         [&](auto& g) {
             // With 1 the picture is turned left to right inside its target: W comes first, at
             // column 1, and each pixel is 8 / 4 = 2 columns wide. The 3 in the case before gives
             // the same row as 1, since a turn upside down can't show in a picture one pixel high.
             g.imageTransform = 1, g.DrawRegionScaled(stripes, {1, 0, 8, 1}, {0, 0, 4, 1});
         },
         ".WWBBGGRR..."},
        {"draw area",
         [&](auto& g) {
             // The picture covers columns 2 to 5 and the area columns 3 and 4, so R and W are cut
             // off while G and B stay where they were.
             const DrawingGuard area = g.PushDrawArea({3, 0, 2, 5});
             g.DrawImage(stripes, 2, 0);
         },
         "...GB......."},
        {"draw area that is endless down",
         [&](auto& g) {
             // A height that is not a number takes away the limits up and down. The area starts at
             // y = 7, yet row 0 is still painted; the limits across, columns 3 and 4, hold as
             // before.
             const DrawingGuard area = g.PushDrawArea({3, 7, 2, std::nanf("")});
             g.DrawImage(stripes, 2, 0);
         },
         "...GB......."},
        {"draw area and mirrored",
         [&](auto& g) {
             // Mirrored, the picture reads WBGR from column 2 on, and the area ends before column
             // 5. It is R that gets lost, so the cut follows the place on the screen and not the
             // order of the pixels in the picture.
             const DrawingGuard area = g.PushDrawArea({0, 0, 5, 5});
             g.imageTransform = 1, g.DrawImage(stripes, 2, 0);
         },
         "..WBG......."},
        {"draw area under a mirroring transform",
         [&](auto& g) {
             // The area cuts before the transform mirrors. The picture covers columns 5 to 8 and
             // loses W at 8; what is left is turned about its left edge at 5, so R lands in column
             // 4, G in 3 and B in 2.
             const DrawingGuard area = g.PushDrawArea({0, 0, 8, 5});
             const DrawingGuard mirror = g.PushTransform(Matrix3x3::ScalingAbout(-1, 1));
             g.DrawImage(stripes, 5, 0);
         },
         "..BGR......."},
        {"beside the draw area",
         [&](auto& g) {
             // The picture ends where the area begins, at x = 6. A cut that leaves no width must
             // draw nothing.
             const DrawingGuard area = g.PushDrawArea({6, 0, 5, 5});
             g.DrawImage(stripes, 2, 0);
         },
         "............"},
        {"draw area in a mirror",
         [&](auto& g) {
             // Here the area is pushed inside the transform and still counts in the coordinates
             // before it. Columns 7 and 8 hold G and B; turned about 7 and doubled, G covers
             // columns 5 and 6 and B covers 3 and 4.
             const DrawingGuard mirror = g.PushTransform(Matrix3x3::ScalingAbout(-2, 1));
             const DrawingGuard area = g.PushDrawArea({7, 0, 2, 5});
             g.DrawImage(stripes, 6, 0);
         },
         "...BBGG....."},
        {"touches the region",
         [&](auto& g) {
             // A region cuts nothing but sorts out whole pictures. The first one spans 2 to 6 and
             // touches the region's edge at 6, so all of it is drawn; the second ends at 5 and is
             // skipped, or else there would be an R in column 1.
             const DrawingGuard region = g.PushRegion({6, 0, 9, 9});
             g.DrawImage(stripes, 2, 0);
             g.DrawImage(stripes, 1, 0);
         },
         "..RGBW......"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // Each case starts from a fresh frame and state. Without the reset, the imageTransform
        // that one case leaves behind would mirror the pictures of the next.
        canvas.BeginFrame();
        g.ResetState();
        g.ClearTarget(ColorArgb(0, 0, 0));
        c.draw(g);
        EXPECT_EQ(ReadRow(0, 12), c.expected);
    }
}

TEST_F(ImageDrawingTest, NothingShinesInFromTheNeighboursOnAPage) {
    const auto neighbour = ImageTexture::Create(8, 8), image = ImageTexture::Create(8, 8);
    neighbour->Fill(Green);
    image->Fill(Red);
    // All of them go onto page 0, so that the red picture shares its texture with green ones.
    // Putting the neighbour there a second time has to report success too.
    for (const auto& each : {neighbour, image, neighbour})
        ASSERT_EQ(each->SetAtlasPage(0), ImageTexture::Placement::Done);

    g.ClearTarget(Blue);
    const DrawingGuard turned = g.PushTransform(Matrix3x3::Rotation(10));
    // Everything here tempts the sampling to reach beyond the picture: a place between pixels, a
    // turn of 10 degrees, an enlargement, and a source 80 wide where the picture has 8.
    g.DrawRegionScaled(image, {4.3f, 2.7f, 20, 20}, {0, 0, 80, 8});
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x) ASSERT_EQ(canvas.Pixel(x, y).green, 0) << x << ' ' << y;
    // Without this, a picture that was not drawn at all would pass the search for green.
    EXPECT_EQ(canvas.Pixel(10, 12).red, 255);
}

TEST_F(ImageDrawingTest, PutsCellsTogether) {
    const Ref<ImageTexture> stripes = MakeStripes();
    // Two cells of 2 x 1: white and red; blue with green before it, which hangs over the left edge
    stripes->LoadCells({2,   1,   2,   1,                                     //
                        2,   255, 255, 0,   0, 0, 0, 0, 3, 0, 0, 0, 1, 0, 1,  //
                        255, 255, 0,   1,   0, 0, 0, 0, 0, 0, 0, 1, 0, 1,     //
                        2,   255, 255, 0,   1, 0, 0, 0, 2, 0, 0, 0, 1, 0, 1,  //
                        255, 255, 255, 255, 0, 0, 0, 0, 0, 0, 0, 2, 0, 1});
    g.ClearTarget(ColorArgb(0, 0, 0));
    g.DrawImage(stripes, 1, 0);
    // Source areas count in the picture as put together, not in the stored strip. Columns 2 and 3
    // are the second cell, so G and B appear, though the strip itself has B and W there.
    g.DrawRegion(stripes, 6, 0, {2, 0, 2, 1});
    EXPECT_EQ(ReadRow(0, 10), ".WRGB.GB..");

    g.imageTransform = 1;
    // Row 1 is used because row 0 still holds the first result. Mirroring reverses the whole
    // picture, both the order of the cells and the pixels within each.
    g.DrawImage(stripes, 1, 1);
    EXPECT_EQ(ReadRow(1, 10), ".BGRW.....");
}

TEST_F(ImageDrawingTest, GreyFollowsThePicture) {
    const auto image = ImageTexture::Create(4, 4);
    // The grey has to come out alike whether the picture is drawn at once or collected in a batch,
    // and has to follow new pixels in the same picture: 90 gives 90 / 3 = 30 in each channel, 240
    // gives 80.
    for (const bool batched : {false, true}) {
        for (const int32_t level : {90, 240}) {
            image->Fill(ColorArgb(level, 0, 0));
            if (batched) g.BeginBatch();
            {
                const DrawingGuard grey = g.PushColorFilter(3, ColorArgb());
                g.DrawImage(image, 0, 0);
            }
            // The guard has ended, so this one must stay red, even when both wait in the same
            // batch.
            g.DrawImage(image, 8, 0);
            // Called without BeginBatch in the first round, where it must do no harm.
            g.EndBatch();
            EXPECT_EQ(canvas.Pixel(1, 1),
                      (engine::Colour{uint8_t(level / 3), uint8_t(level / 3), uint8_t(level / 3), 255}));
            EXPECT_EQ(canvas.Pixel(9, 1).red, level);
        }
    }
}

TEST_F(ImageDrawingTest, DrawsWithAMaterialOfOnesOwn) {
    const Ref<ImageTexture> stripes = MakeStripes();
    const auto white = ImageTexture::Create(4, 1), mask = MakeStripes();
    white->Fill(White);
    const auto layer = ImageTexture::FromTarget(canvas.Renderer().CreateTarget({2, 2}, Filter::Linear));
    // Paints the 2 x 2 target blue directly. Going back to nullptr matters: later drawing would
    // otherwise end up in this target instead of on the canvas.
    canvas.Renderer().SetTarget(layer->GetTarget());
    canvas.Renderer().Clear({0, 0, 255, 255});
    canvas.Renderer().SetTarget(nullptr);

    // Listed column by column: the first four numbers are what red turns into, (0, 1, 0, 0), which
    // is green. Green becomes blue and blue becomes red, so RGBW reads GBRW.
    constexpr std::array<float, 16> RedToGreenToBlue = {0, 1, 0, 0, 0, 0, 1, 0, 1, 0, 0, 0, 0, 0, 0, 1};
    const struct {
        const char* result;
        std::vector<MaterialProperty> properties;
        Ref<ImageTexture> image;
        const char* expected;  // the image and a red shape with the material, then the stripes without
    } cases[] = {
        {"colour.bgra", {}, stripes, "BGRWBRGBW"},
        {"turn * colour", {{"turn", RedToGreenToBlue}}, stripes, "GBRWGRGBW"},
        {"colour * filtered", {{"filtered", FloatColor{0, 1, 0, 1}}}, stripes, ".G.G.RGBW"},
        {"colour * float(on) * part", {{"on", 2}, {"part", 0.5f}}, stripes, "RGBWRRGBW"},
        {"colour * float(on) * part", {{"on", 2}, {"part", 0.0f}}, stripes, ".....RGBW"},
        {"Read(mask, vec2(1.0 - place.x, 0.5))", {{"mask", mask}}, white, "WBGRWRGBW"},
        {"Read(mask, place)", {{"mask", layer}}, white, "BBBBBRGBW"},
        {"Read(mask, place)", {{"mask", Ref<ImageTexture>()}}, stripes, "WWWWWRGBW"},
    };
    for (const auto& c : cases) {
        const std::string source =
            std::string("vec4 Shade(vec4 colour, vec2 place) { return ") + c.result + "; }";
        // In a batch, each shape must remember the material that was set when it was added, as the
        // effect is taken away again before the batch is drawn.
        for (const bool batched : {false, true}) {
            SCOPED_TRACE(source + (batched ? " batched" : ""));
            g.ClearTarget(ColorArgb(0, 0, 0));
            if (batched) g.BeginBatch();
            g.SetEffect(MaterialCache::GetInstance().GetForShader({"test", source}, nullptr, c.properties));
            g.SetBlendMode(2, 100);  // doesn't count
            g.DrawImage(c.image, 0, 0);
            g.FillRectColored(4, 0, 1, 1, Red);
            g.SetEffect(nullptr);
            g.ResetBlend();
            g.DrawImage(stripes, 5, 0);
            g.EndBatch();
            EXPECT_EQ(ReadRow(0, 9), c.expected);
        }
    }
}

TEST_F(ImageDrawingTest, AMaterialReadsItsPictureAsItWasWhenDrawn) {
    const auto mask = ImageTexture::Create(2, 2);
    const Shader shader = {"mask", "vec4 Shade(vec4 colour, vec2 place) { return Read(mask, place); }"};
    // The material is made while the mask still has no colour. Each rectangle must show the mask
    // as it is at that moment: red for the first, blue for the second, with the later fill leaving
    // the first alone.
    g.SetEffect(MaterialCache::GetInstance().GetForShader(shader, nullptr, {{"mask", mask}}));
    mask->Fill(Red);
    g.FillRect(0, 0, 1, 1);
    mask->Fill(Blue);
    g.FillRect(1, 0, 1, 1);
    EXPECT_EQ(ReadRow(0, 2), "RB");
}

TEST_F(ImageDrawingTest, AFaultyShaderSpoilsNoLaterFrame) {
    // The source breaks off in the middle, so it can't compile. Setting it must not throw; the
    // error comes with the first drawing that needs the shader, and ResetState has to drop the
    // effect so that the next picture is drawn normally.
    g.SetEffect(MaterialCache::GetInstance().GetForShader({"faulty", "vec4 Shade("}, nullptr, {}));
    EXPECT_THROW(g.DrawImage(MakeStripes(), 0, 0), Error);
    g.ResetState();
    g.DrawImage(MakeStripes(), 0, 0);
    EXPECT_EQ(ReadRow(0, 4), "RGBW");
}

TEST_F(ImageDrawingTest, AMeshChecksItsCornersAndTakesTheCurrentColour) {
    const Graphics2D::MeshCorner corners[] = {{{0, 0}, {}}, {{30, 0}, {}}, {{0, 30}, {}}};
    // There are three corners, so 3 is the first index out of range. It has to raise an IndexError
    // before anything reads past the corners.
    constexpr uint32_t Whole[] = {0, 1, 2}, Beyond[] = {0, 1, 3};
    g.SetColor(Green);
    g.DrawTexturedMesh(nullptr, 0, 0, corners, Whole);
    EXPECT_EQ(ReadRow(1, 2), "GG");
    EXPECT_THROW(g.DrawTexturedMesh(nullptr, 0, 0, corners, Beyond), IndexError);
}

TEST_F(ImageDrawingTest, SectorsCoverTheirShare) {
    const auto image = ImageTexture::Create(20, 20);
    image->Fill(Red);
    constexpr float Infinity = std::numeric_limits<float>::infinity();
    // The picture has 400 pixels, so an arc of 90 should cover 400 * 90 / 360 = 100. The sign of
    // the arc doesn't change the amount, and a start of -3690 is ten full turns and a quarter
    // back. An endless start draws nothing, an endless arc the whole picture.
    const struct {
        float start, arc;
        int expected;
    } cases[] = {{0, 90, 100},
                 {45, 90, 100},
                 {10, 360, 400},
                 {30, -90, 100},
                 {-3690, 180, 200},
                 {0, 0.05f, 0},
                 {200, 315, 350},
                 {Infinity, 90, 0},
                 {0, Infinity, 400}};
    for (const auto& [start, arc, expected] : cases) {
        SCOPED_TRACE(testing::Message() << start << ' ' << arc);
        g.ClearTarget(ColorArgb(0, 0, 0));
        g.DrawImageSector(image, 0, 0, start, arc);
        int count = 0;
        const std::vector<uint8_t> pixels = canvas.Read();
        // Four bytes make a pixel, red first, and a pixel counts when it is fully red. Slanted
        // edges run through pixels, and in a square equal angles don't cover exactly equal areas,
        // hence the tolerance of 12.
        for (size_t i = 0; i < pixels.size(); i += 4) count += pixels[i] == 255;
        EXPECT_NEAR(count, expected, 12);
    }
}

TEST(ImageDrawing, LabelsGrowWithThePictureTheyRideOn) {
    engine::RecordingRenderer renderer({400, 300});
    Graphics2D g(renderer);
    const auto image = ImageTexture::Create(100, 50);
    TextStyle style;
    style.SetPixelSize(10);
    image->queuedLabels.push_back({u"Label", 20, 10, Anchor::LeftTop, Red, style});

    const FittedText fitted;
    // The source of 90 x 40 is doubled. The label at (20, 10) therefore moves to 100 + (20 - 10) *
    // 2 = 120 across and 100 + 10 * 2 = 120 down, and its size grows from 10 to 20.
    g.DrawRegionScaled(image, {100, 100, 180, 80}, {10, 0, 90, 40});
    g.FillRect(0, 0, 9, 9);
    ASSERT_EQ(renderer.Calls().size(), 3u);
    const engine::Label& label = renderer.Calls()[1].label;
    EXPECT_EQ(label.size, 20);
    EXPECT_EQ(std::pair(label.x, label.y), std::pair(120.0f, 120.0f));
    EXPECT_EQ(label.clip, (engine::Box{100, 100, 280, 180}));
    // The clip that kept the label inside the picture's target must not stay in force for the next
    // shape.
    EXPECT_EQ(renderer.Calls()[2].paint.clip, (engine::Box{0, 0, 400, 300}));
}

TEST(ImageDrawing, TouchRegionsComeAlongWithThePictureTheyRideOn) {
    struct View : InputEvents {
        void DrawContent(Graphics2D& /*g*/) override {}
        void HandleEvent(const InputEvent& /*event*/) override {}
    };
    engine::RecordingRenderer renderer;
    Graphics2D g(renderer);
    auto view = MakeRef<View>();
    // The button's numbers are scaled by the view's 150 percent before the picture is placed: x =
    // 10 * 1.5 - 5 + 200 = 210, y = 20 * 1.5 + 100 = 130, and 30 x 40 becomes 45 x 60.
    view->SetScale(150);
    const auto image = ImageTexture::Create(100, 100);
    InputEventRecord button;
    button.type = 7, button.x = 10, button.y = 20, button.w = 30, button.h = 40;
    image->AddHeldRef(view, button);

    view->BeginDraw();
    g.DrawRegion(image, 200, 100, {5, 0, 90, 90});
    g.DrawImage(image, 0, 0);  // the view has the region already
    ASSERT_EQ(view->GetActiveRegionCount(), 1);
    const InputEventRecord& region = *view->GetActiveRegion(0);
    EXPECT_EQ((std::vector{region.type, region.x, region.y, region.w, region.h}),
              (std::vector{7, 210, 130, 45, 60}));

    // The picture may be drawn after the test has let go of the view its button belongs to.
    view = nullptr;
    EXPECT_NO_THROW(g.DrawImage(image, 0, 0));
}

TEST(ImageDrawing, TellsDevelopersWhatIsDrawn) {
    engine::RecordingRenderer renderer;
    Graphics2D g(renderer);
    const auto sign = ImageTexture::Create(20, 10), unnamed = ImageTexture::Create(2, 2);
    sign->SetName(u"sign");
    sign->drawTagOffset = 3;
    const bool wasCounting = std::exchange(GameConfig::CountDrawStatistics, true);
    GameConfig::PicturesDrawn = GameConfig::PicturePixelsDrawn = 0;
    DebugLog::BeginEventCount();

    g.DrawImage(unnamed, 0, 0);
    g.BeginBatch();
    g.DrawImage(sign, 0, 0);
    // This joins the picture before it in one call, while the rectangle after it separates them
    // from the last one. That is why three drawings of the sign count as two events.
    g.DrawImageSector(sign, 0, 0, 0, 90);
    g.FillRect(0, 0, 1, 1);
    g.DrawImage(sign, 0, 0);
    g.EndBatch();

    const std::map<Text, int32_t> expected = {
        {Text(u"(unnamed)"), 1}, {Text(u"3 picture: sign"), 2}, {Text(u"0 plain: (unnamed)"), 1}};
    EXPECT_EQ(DebugLog::EndEventCount(), expected);
    EXPECT_EQ(GameConfig::PicturesDrawn, 4);
    // The pixels are those covered: 4 for the unnamed picture, 200 for each whole sign and a
    // quarter of that, 50, for the sector. The rectangle counts neither here nor among the four
    // pictures.
    EXPECT_NEAR(GameConfig::PicturePixelsDrawn, 4 + 200 + 50 + 200, 2);
    GameConfig::CountDrawStatistics = wasCounting;
}

TEST(ImageDrawing, SkipsWhatIsNotThere) {
    engine::RecordingRenderer renderer({400, 300});
    Graphics2D g(renderer);
    const auto gone = ImageTexture::Create(4, 4);
    gone->Dispose();
    // Three ways of having no picture: a null reference, a disposed one and an empty one. Each
    // drawing method has to pass over them without an error and without a call.
    for (const Ref<ImageTexture>& image : {Ref<ImageTexture>(), gone, ImageTexture::CreateEmpty()}) {
        g.DrawImage(image, 0, 0);
        g.DrawRegionScaled(image, {0, 0, 9, 9}, {0, 0, 4, 4});
        g.DrawRegionMesh(image, 0, 0, {0, 0, 9, 9});
        g.DrawImageSector(image, 0, 0, 0, 90);
    }
    EXPECT_TRUE(renderer.Calls().empty());
}

TEST(ImageDrawing, NeedsNoNewMemoryInTheSecondFrame) {
    engine::RecordingRenderer renderer({400, 300});
    Graphics2D g(renderer);
    const auto image = ImageTexture::Create(64, 64);
    const auto drawFrame = [&] {
        renderer.BeginFrame({400, 300});
        g.ResetState();
        for (int i = 0; i < 500; ++i) {
            const DrawingGuard turned = g.PushTransform(Matrix3x3::Rotation(static_cast<float>(i)));
            g.imageTransform = i % 4;
            g.DrawImage(image, 5, 5);
            g.DrawRegionScaled(image, {9, 9, 20, 20}, {4, 4, 16, 16});
        }
    };
    drawFrame();
    // Counting starts after the first frame, in which the buffers may grow to their size. The
    // second does exactly the same work, so it has to manage with what is already there.
    const AllocationCounter allocations;
    drawFrame();
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace vorel
