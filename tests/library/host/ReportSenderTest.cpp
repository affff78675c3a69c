#include <gtest/gtest.h>

#include "engine/drawing/Renderer.h"
#include "engine/files/Files.h"
#include "engine/program/Application.h"
#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/InputEvents.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/HostBridge.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/host/AppHost.h"
#include "library/host/ReportSender.h"
#include "tests/EnvironmentGuard.h"
#include "tests/MainThreadGuard.h"
#include "tests/TemporaryFolder.h"

namespace vorel {
namespace {

class ReportSenderTest : public testing::Test, private HostBridge {
protected:
    ReportSenderTest() { HostBridge::Set(this); }
    ~ReportSenderTest() override { HostBridge::Set(nullptr); }

    int reports = 0;
    Text text, url, image;

private:
    void OnReportSent(const Text& sentText, const Text& sentUrl, const Text& sentImage) override {
        ++reports;
        text = sentText;
        url = sentUrl;
        image = sentImage;
    }
};

TEST_F(ReportSenderTest, HandsTextsOverAtOnce) {
    ReportSender::SendText(nullptr, nullptr);
    EXPECT_EQ(reports, 1);
    EXPECT_TRUE(!text.IsNull() && text.IsEmpty() && !url.IsNull() && url.IsEmpty() && image.IsNull());

    ReportSender::SendText(u"two\\nlines", u"https://example.org/a\\n");
    EXPECT_EQ(text, u"two\nlines");
    EXPECT_EQ(url, u"https://example.org/a\\n");
}

TEST_F(ReportSenderTest, WaitsForThePicture) {
    const MainThreadGuard mainThread;
    const TemporaryFolder folder;
    const auto file = folder.Path() / "picture.png";
    ReportSender::StartSend(u"text", u"", Text::FromUtf8(file.string()));
    EXPECT_FALSE(MainThreadInvoker::WaitUntil([&] { return reports > 0; }, 1, 60));

    engine::Files::Write(file, {});
    EXPECT_TRUE(Eventually([&] { return reports > 0; }));
    EXPECT_EQ(image, Text::FromUtf8(file.string()));
    AwaitThreads();
}

TEST_F(ReportSenderTest, SendsNothingWithoutThePicture) {
    const TemporaryFolder folder;
    const EnvironmentGuard data("XDG_DATA_HOME", folder.Path().c_str());
    int calls = 0;
    ReportSender::SendWithCapture(u"text", u"", [&] { ++calls; });  // there is no screen
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(reports, 0);
}

TEST_F(ReportSenderTest, SendsAPictureOfTheScreen) {
    struct View : InputEvents {
        void DrawContent(Graphics2D&) override {}
        void HandleEvent(const InputEvent&) override {}
    };
    struct Program : engine::Host {
        void OnUpdate() override {
            MainThreadInvoker::Drain();
            stack.RunFrame();
        }
        bool OnRepaint() override {
            engine::Application::Get()->GetWindow().GetRenderer().Clear({9, 8, 7, 255});
            return true;
        }
        ScreenStack stack;
    };
    const TemporaryFolder folder;
    const EnvironmentGuard data("XDG_DATA_HOME", folder.Path().c_str());
    const EnvironmentGuard cache("XDG_CACHE_HOME", folder.Path().c_str());
    const MainThreadGuard mainThread;
    engine::Application application({.size = {640, 480}, .visible = false});
    DeviceCanvas device;
    InputLayer layer;
    layer.AddView(MakeRef<View>());
    device.SetInputLayer(&layer);
    Program program;
    application.SetFrameRate(0);
    application.Start(program);

    int calls = 0;
    ReportSender::SendWithCapture(u"text", u"", [&] { ++calls; });
    for (int i = 0; i < 1000 && calls == 0; ++i) application.StepFrame();
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(Eventually([&] { return reports == 1; }));
    EXPECT_TRUE(!image.IsNull() && engine::Files::IsFile(image.ToUtf8()));
    application.End();
}

TEST_F(ReportSenderTest, RunsAnActionTwoSecondsLater) {
    const MainThreadGuard mainThread;
    engine::ManualClock clock{1'000'000};
    AppHost host;
    int64_t ranAt = 0;
    ReportSender::RunLaterOnMainThread(nullptr);
    ReportSender::RunLaterOnMainThread([&] { ranAt = SystemUtil::CurrentTimeMillis(); });
    EXPECT_TRUE(Eventually([&] {
        clock.Advance(10);
        return ranAt > 0;
    }));
    EXPECT_GE(ranAt, 1'002'000);
}

}  // namespace
}  // namespace vorel
