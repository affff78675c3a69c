#include <gtest/gtest.h>

#include <optional>

#include "engine/drawing/Renderer.h"
#include "engine/files/Files.h"
#include "engine/pictures/ImageFile.h"
#include "engine/program/Application.h"
#include "engine/program/Clock.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/InputEvents.h"
#include "library/device/screens/ScreenStack.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"

namespace vorel {
namespace {

class ScreenshotJobTest : public testing::Test, private engine::Host {
protected:
    struct View : InputEvents {
        void DrawContent(Graphics2D&) override {}
        void HandleEvent(const InputEvent&) override {}
    };

    ScreenshotJobTest() {
        view->SetOrigin(20, 10);
        view->SetSize(300, 200);
        application.SetFrameRate(0);
        application.Start(*this);
    }
    ~ScreenshotJobTest() override { application.End(); }

    /// The files, once there is a report.
    std::optional<Array<Text>> Take(const Array<Text>& steps) {
        std::optional<Array<Text>> reported;
        stack.RequestScreenshots(view, steps, [&](const Array<Text>& files) {
            EXPECT_FALSE(stack.IsScreenshotRunning());
            reported = files;
        });
        EXPECT_TRUE(stack.IsSuspended() && stack.IsScreenshotRunning() && device.IsFullScreen());
        for (int i = 0; i < 100 && !reported; ++i) {
            clock.Advance(200);
            application.StepFrame();
        }
        EXPECT_FALSE(stack.IsSuspended() || stack.IsScreenshotRunning() || device.IsFullScreen());
        EXPECT_EQ(device.GetHeight(), heightBefore);
        return reported;
    }

    bool draws = true;
    const TemporaryFolder folder;
    const EnvironmentGuard data{"XDG_DATA_HOME", folder.Path().c_str()};
    const EnvironmentGuard cache{"XDG_CACHE_HOME", folder.Path().c_str()};
    engine::ManualClock clock{1'000'000};
    engine::Application application{{.size = {640, 480}, .visible = false}};
    DeviceCanvas device;
    ScreenStack stack;
    const Ref<View> view = MakeRef<View>();
    const int32_t heightBefore = device.GetHeight();

private:
    void OnUpdate() override { stack.RunFrame(); }
    bool OnRepaint() override {
        if (draws) application.GetWindow().GetRenderer().Clear({9, 8, 7, 255});
        return draws;
    }
};

TEST_F(ScreenshotJobTest, KeepsOnePictureForEachStep) {
    const auto files = Take({u"90:180, title", u""});
    ASSERT_TRUE(files && files->Length() == 2);
    EXPECT_TRUE((*files)[0].Contains(u"title"));

    const auto read = [&](int32_t index) {
        return engine::DecodeImage(engine::Files::Read((*files)[index].ToUtf8()).value());
    };
    const engine::Image tall = read(0);
    EXPECT_EQ(tall.size, (engine::Size{90, 180}));
    EXPECT_EQ(std::vector(tall.pixels.begin(), tall.pixels.begin() + 4),
              (std::vector<uint8_t>{9, 8, 7, 255}));
    EXPECT_EQ(std::vector(tall.pixels.end() - 4, tall.pixels.end()), (std::vector<uint8_t>{0, 0, 0, 255}))
        << "beneath the window";
    EXPECT_EQ(read(1).size, (engine::Size{300, 200})) << "the view";
}

TEST_F(ScreenshotJobTest, LeavesTheWindowAloneWhenAsked) {
    stack.RequestScreenshots(view, nullptr, nullptr, {.fullScreen = false});
    EXPECT_TRUE(stack.IsScreenshotRunning());
    EXPECT_FALSE(device.IsFullScreen());
}

TEST_F(ScreenshotJobTest, GivesUpAndLetsTheScreensGoOn) {
    EXPECT_EQ(Take({u"90:90", u"90:0", u""})->Length(), 1) << "no such size";
    draws = false;
    EXPECT_EQ(Take(nullptr)->Length(), 0) << "nothing to be seen";
}

}  // namespace
}  // namespace vorel
