/*
 * Checks what the program learns from its surroundings and what it leaves there: canvas and scale
 * from the window, screenshots in the data folder, language and user from the platform client,
 * insets from the screen size, and images from packed bytes. The tests steer this through static
 * fields and registered objects, so order matters: set up, ask, then put back. The windows stay
 * hidden throughout.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/files/Files.h"
#include "engine/program/Application.h"
#include "engine/program/Clock.h"
#include "engine/program/PlatformClient.h"
#include "library/device/screens/ScreenshotJob.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/letters/TextRasterizer.h"
#include "library/text/languages/TextResources.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"

namespace vorel {
namespace {

TEST(PlatformFacade, FitsTheCanvasIntoTheWindow) {
    engine::Application application({.smallest = {100, 100}, .visible = false});
    // The scale is a percentage of the smaller ratio: 1280 x 720 against 240 x 240 gives 720 / 240
    // = 3, so 300. An upright window gets a canvas of three quarters of its width, 540 x 0.75 =
    // 405, hence 168.75. The limit holds the width to 2.5 times the height, 500 x 2.5 = 1250,
    // which leaves the scale as it was.
    const struct {
        const char* name;
        engine::Size window;
        bool limited;
        IntPair canvas;
        float scale;
    } cases[] = {
        {"usual", {1280, 720}, true, {1280, 720}, 300},
        {"as narrow as it gets", {400, 300}, true, {400, 300}, 125},
        {"upright", {540, 960}, true, {540, 405}, 168.75f},
        {"wide, limited", {1720, 500}, true, {1250, 500}, 208.33333f},
        {"wide", {1720, 500}, false, {1720, 500}, 208.33333f},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        application.GetWindow().SetSize(c.window);
        Display::SetCapCanvasWidth(c.limited);
        const IntPair canvas = Display::GetCanvasSize();
        EXPECT_EQ(canvas.x, c.canvas.x);
        EXPECT_EQ(canvas.y, c.canvas.y);
        EXPECT_FLOAT_EQ(Display::GetScaleFor(240, 240), c.scale);
    }
    Display::SetCapCanvasWidth(false);
}

TEST(PlatformFacade, KeepsScreenshotsForThePlayer) {
    GameConfig::LoggingEnabled = false;
    const TemporaryFolder data;
    // Sends the data folder to a temporary one, so that the listing at the end sees just what this
    // test wrote.
    const EnvironmentGuard folder("XDG_DATA_HOME", data.Path().c_str());
    const engine::ManualClock clock(0);  // 9 o'clock in the zone of the program

    // The slash becomes a dash, so the name can't lead out of the screenshot folder.
    const Text path = ScreenshotJob::SavePlain(u"../map.png", {1, 2});
    EXPECT_EQ(engine::Files::Read(path.ToUtf8()), (std::vector<uint8_t>{1, 2}));
    GameConfig::LanguageIndex = 1;
    // Follows each change of the language index; with index 1 the picture goes into the folder
    // "en".
    TextResources::Reset();
    ScreenshotJob::Save(u"map - {time}.png", {3});
    GameConfig::LanguageIndex = -1;
    TextResources::Reset();
    // Gives DeleteReportFolder something to delete; the file must be missing from the final
    // listing.
    engine::Files::Write(data / "concourse/reports/1.png", {});
    PlatformFacade::DeleteReportFolder();
    GameConfig::DesktopMode = false;
    // Outside desktop mode nothing is written and the path is null.
    EXPECT_TRUE(ScreenshotJob::Save(u"phone.png", {4}).IsNull());
    GameConfig::DesktopMode = true;

    const std::vector<engine::Files::Path> expected = {
        "concourse/screenshots/1970-01-01 09.00.00 - ..-map.png",
        "concourse/screenshots/en/map - 1970-01-01 09.00.00.png",
    };
    // Compares the complete listing, so a stray file fails the test as surely as a missing one.
    EXPECT_EQ(engine::Files::List(data.Path()), expected);
}

TEST(PlatformFacade, AsksTheClientForItsUser) {
    // With no client registered, the language is null and the user 0.
    EXPECT_TRUE(PlatformFacade::GetClientLanguage().IsNull());
    EXPECT_EQ(PlatformFacade::GetUserId(), 0u);

    struct : engine::PlatformClient {
        uint64_t GetUserId() const override { return 5; }
        std::string GetLanguage() const override { return "german"; }
    } client;
    engine::PlatformClient::Set(&client);
    EXPECT_EQ(PlatformFacade::GetClientLanguage(), u"german");
    EXPECT_EQ(PlatformFacade::GetUserId(), 5u);
    // The client is a local object and must be unregistered before it goes out of scope.
    engine::PlatformClient::Set(nullptr);
}

TEST(PlatformFacade, PlaysAPhoneWithACutoutAtItsSize) {
    // Only the exact size counts: at 1124 instead of 1125 there's no cutout. The insets run left,
    // top, right, bottom. Lying on its side, the phone keeps 44 free at both ends; held upright,
    // it has the cutout at the top whatever side was chosen.
    const struct {
        engine::Size window;
        int32_t chosenSide, side;
        std::vector<int32_t> insets;
    } cases[] = {
        {{2436, 1125}, Display::CutoutRight, Display::CutoutRight, {44, 0, 44, 21}},
        {{1125, 2436}, Display::CutoutRight, Display::CutoutTop, {0, 44, 0, 34}},
        {{2436, 1124}, Display::CutoutLeft, Display::NoCutout, {}},
        {{1280, 720}, Display::CutoutLeft, Display::NoCutout, {}},
    };
    for (const auto& c : cases) {
        const engine::Application application({.size = c.window, .visible = false});
        Display::cutoutSide = c.chosenSide;
        EXPECT_EQ(Display::GetCutoutSide(), c.side);
        const Array<int32_t> insets = Display::GetSafeAreaInsets();
        // A null array means no insets and is compared as an empty list.
        EXPECT_EQ(insets.IsNull() ? std::vector<int32_t>() : std::vector(insets.begin(), insets.end()),
                  c.insets);
    }
}

TEST(PlatformFacade, ReadsAPaintedTextFromTheTop) {
    const engine::Application application({.visible = false});
    // Width 1 and height 2 as big-endian integers, then one pixel of four bytes per row, alpha
    // first: red above blue.
    const Bytes bytes = {0, 0, 0, 1, 0, 0, 0, 2, 255, 255, 0, 0, 255, 0, 0, 255};
    const Ref<ImageTexture> image = TextRasterizer::Decode(bytes);
    EXPECT_EQ(image->GetPixelColor(0, 0), ColorArgb(255, 0, 0));
    EXPECT_EQ(image->GetPixelColor(0, 1), ColorArgb(0, 0, 255));
    // Makes the width 0x7F000001, far more pixels than the bytes that follow can fill.
    bytes[0] = 0x7F;
    EXPECT_THROW(TextRasterizer::Decode(bytes), EndOfStreamError);
}

}  // namespace
}  // namespace vorel
