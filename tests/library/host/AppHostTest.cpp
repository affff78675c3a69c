/*
 * Checks how a host lives inside an engine application: its start, frames, nested frames, errors,
 * pauses and end. TestApp writes each phase into road and then calls onPhase, so a test can throw,
 * measure or ask for the end at an exact point, while TestScreen and CornerView count steps, draws
 * and clicks. A test either lets Application::Run play everything or calls Start, StepFrame and
 * End itself, in that order; RunningHost does the latter for its tests. Player and system are
 * played by simulated SDL events. Much of the state is static, so the fixture restores it after
 * each test, and tests with several applications restore it between them.
 */
#include <SDL.h>
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/files/Preferences.h"
#include "engine/pictures/ImageFile.h"
#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/HostBridge.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/host/AppHost.h"
#include "library/services/client/WebClientState.h"
#include "library/sound/SoundChannelManager.h"
#include "library/storage/files/PrefsStore.h"
#include "tests/EnvironmentGuard.h"
#include "tests/MainThreadGuard.h"
#include "tests/ScriptedWeb.h"
#include "tests/SystemEvents.h"
#include "tests/TemporaryFolder.h"

namespace vorel {
namespace {

using namespace std::chrono_literals;
using engine::Application;
using engine::Window;

// A screen steered from outside: a test puts functions into enter and step, and sets flags for
// what the host asks about it.
class TestScreen : public LibraryScreen {
public:
    TestScreen() : LibraryScreen(1) {}
    bool OnEnter() override {
        if (enter) enter();
        return true;
    }
    bool OnStep() override {
        // Counted before the function runs, so a step that throws counts too, and a function that
        // reads steps finds its own step included.
        ++steps;
        // The function is taken out before it is called. Nested frames started from inside it
        // can't run it a second time, and an empty step afterwards proves that it was called.
        if (step) std::exchange(step, nullptr)();
        return true;
    }
    bool OutlivesCloseAll() const override { return staysOpen; }
    bool IsTitle() const override { return isTitle; }

    std::function<void()> enter;
    std::function<void()> step;  // once
    int steps = 0;
    bool staysOpen = false, isTitle = false;
};

/// Has a button in its lower right corner.
class CornerView : public InputEvents {
public:
    static constexpr int32_t Side = 20;

    void DrawContent(Graphics2D& g) override {
        ++draws;
        ScreenStack::GetInstance()->DrawAll(g);
        // The region is set anew in each draw from the current size, so the button stays in the
        // corner when the window changes.
        AddTouchRegion(2, GetWidth() - Side, GetHeight() - Side, Side, Side, 7);
    }
    void HandleEvent(const InputEvent& event) override {
        if (event.kind == InputEvent::Kind::Click) ++clicks;
    }

    int clicks = 0, draws = 0;
};

class TestLayer : public InputLayer {
    void PlaceViews() override {
        // Views fill the whole canvas, which puts the corner button at the last pixels of the
        // window.
        for (const Ref<InputEvents>& view : GetViews())
            view->SetSize(Display::GetCanvasWidth(), Display::GetCanvasHeight());
    }
};

class TestApp : public AppHost {
public:
    void OnPrepare() override { Note("prepare"); }
    // The phase is noted last, so a test that throws at "start" finds the screen already pushed.
    void OnAppStart() override {
        layer.AddView(view);
        DeviceCanvas::GetInstance()->SetInputLayer(&layer);
        stack.Push(screen);
        Note("start");
    }
    void OnFocusGained() override { Note("focus"); }
    void OnFrame() override {
        // Noted before the base class does its work: if onPhase throws here, the screens aren't
        // stepped in this frame.
        Note("frame");
        AppHost::OnFrame();
    }
    bool OnGuiDraw() override {
        Note("draw");
        return AppHost::OnGuiDraw();
    }
    void OnAppQuit() override {
        Note("quit");
        engine::Preferences::Shared().SetInt("test.quits", ++quits);
    }
    void OnTitleShortcut() override { ++shortcuts; }
    void ShowMessage(const std::string& message) override { messages.push_back(message); }

    std::function<void(std::string_view phase)> onPhase;
    std::string road;  // the phases that came
    std::vector<std::string> messages;
    int shortcuts = 0;
    const Ref<TestScreen> screen = MakeRef<TestScreen>();
    const Ref<CornerView> view = MakeRef<CornerView>();
    ScreenStack stack;

private:
    // road gets the phase before onPhase may throw, so the phase that failed is still found in it.
    void Note(std::string_view phase) {
        road += road.empty() ? phase : " " + std::string(phase);
        if (onPhase) onPhase(phase);
    }

    TestLayer layer;
    static inline int quits = 0;  // another number each time, so that there is something to save
};

class AppHostTest : public testing::Test {
protected:
    AppHostTest() {
        GameConfig::BuildKind = 0;  // no logo
        // The hook for file faults serves as a counter here: it lets each call pass and counts the
        // renames that put a file called "preferences" in place.
        engine::SetFileFault([this](std::string_view call, const std::filesystem::path& file) {
            if (call == "rename" && file.filename() == "preferences") ++saves;
        });
    }
    ~AppHostTest() override {
        // The hook holds a pointer to this fixture and must be gone before the fixture is.
        engine::SetFileFault(nullptr);
        Restore();
    }

    static void Restore() {
        MainThreadInvoker::Restore();
        engine::Thread::Restore();
    }

    int saves = 0;
};

/// A host that has started, whose frames are played by hand.
class RunningHost : public AppHostTest, protected SystemEvents {
protected:
    RunningHost() {
        application.Start(app);
        // The first frames are over before a test begins, so it finds a screen that has been
        // entered and stepped, and a road that is already filled; tests that compare road clear it
        // first.
        Frames(3);
    }
    // Runs before the members are destroyed, so the application ends while app still exists.
    ~RunningHost() override { application.End(); }

    void Frames(int count) {  // of 50 ms
        while (count-- > 0) application.StepFrame();
    }

    // The clock is declared first because it must stand before the application starts and stay
    // until that is gone.
    engine::ManualClock clock{1'000'000};
    Application application{{.size = {1920, 1080}, .visible = false}};
    TestApp app;
};

}  // namespace

TEST_F(AppHostTest, CallsTheApplicationInOrder) {
    Application application({.visible = false});
    TestApp app;
    application.Run(app, 2);
    EXPECT_EQ(app.road, "prepare start focus frame draw frame draw quit");
    EXPECT_EQ(app.screen->steps, 2);
    EXPECT_FALSE(app.HasFailed());
    // 20 frames a second are the 50 ms that the tests with a manual clock count with.
    EXPECT_EQ(application.GetFrameRate(), 20);
}

TEST_F(RunningHost, AScreenWaitsForAWindowInNestedFrames) {
    // The function runs inside the screen's step and waits there for the window, as a game script
    // would. Each nested frame has to draw, take input and step the window above, but must not
    // step the waiting screen again nor come back to OnFrame.
    app.screen->step = [&] {
        const int stepsBefore = app.screen->steps, drawsBefore = app.view->draws;
        const auto window =
            LibraryMessageWindow::Show(LibraryMessageWindow::Notice, u"Lift", u"It is stuck.");
        app.road.clear();
        int frames = 0;
        // The window closes by the key that is pressed in frame 10 and let go in frame 11. The
        // limit of 50 keeps a window that stays open from hanging the test.
        for (; app.stack.GetCount() > 1 && frames < 50; ++frames) {
            if (frames == 10) Key(SDLK_RETURN, true);
            if (frames == 11) Key(SDLK_RETURN, false);
            ASSERT_TRUE(app.RunNestedFrame());
        }
        EXPECT_EQ(window->GetResult(), LibraryMessageWindow::Confirmed);
        EXPECT_GT(frames, 10);
        EXPECT_EQ(app.view->draws - drawsBefore, frames);
        EXPECT_EQ(app.screen->steps, stepsBefore) << "stepped within its own step";
        EXPECT_EQ(app.road.find("frame"), std::string::npos) << app.road;
    };
    Frames(1);
    // The ASSERT inside the function leaves just that function, so this line makes sure that it
    // was called at all.
    ASSERT_FALSE(app.screen->step);
    EXPECT_EQ(app.stack.GetTop(), app.screen);

    // Once the wait is over, the screen is back to one step for each frame.
    const int steps = app.screen->steps;
    Frames(2);
    EXPECT_EQ(app.screen->steps, steps + 2);
    EXPECT_FALSE(app.HasFailed());
}

TEST_F(RunningHost, TheErrorOfANestedStepGoesToWhoeverWaits) {
    app.screen->step = [&] {
        const auto above = MakeRef<TestScreen>();
        above->step = [] { throw IoError("the lift is stuck"); };
        app.stack.PostOpen(above);
        // The error comes out of the nested frame to its caller, who may catch it and go on. It
        // doesn't reach the host, so HasFailed stays false.
        EXPECT_THROW((void)app.RunNestedFrame(), IoError);
        EXPECT_TRUE(app.RunNestedFrame());
        // The step that threw was counted as well, so the two nested frames make 2.
        EXPECT_EQ(above->steps, 2);
    };
    Frames(1);
    EXPECT_FALSE(app.HasFailed());
}

TEST_F(RunningHost, NestedFramesEndWithTheProgram) {
    app.screen->step = [&] {
        EXPECT_TRUE(app.RunNestedFrame());
        Push({.type = SDL_QUIT});
        // False tells a waiting loop that the program is ending. A loop that ignored it would go
        // on waiting for an answer that no longer comes.
        EXPECT_FALSE(app.RunNestedFrame());
    };
    Frames(1);
    EXPECT_TRUE(application.IsQuitting());
}

TEST_F(AppHostTest, TellsAnErrorOnceAndEndsInGoodOrder) {
    for (const std::string_view failing : {"prepare", "start", "frame", "draw"}) {
        SCOPED_TRACE(failing);
        saves = 0;
        Application application({.visible = false});
        TestApp app;
        // Throws each time the phase comes, not just once, so a host that went on after the first
        // error would show more than one message.
        app.onPhase = [&](std::string_view phase) {
            if (phase == failing) throw Error("the lift is stuck");
        };
        application.Run(app, 100);
        ASSERT_EQ(app.messages.size(), 1u);
        EXPECT_NE(app.messages[0].find("the lift is stuck"), std::string::npos);
        EXPECT_TRUE(app.HasFailed());
        EXPECT_TRUE(app.road.ends_with("quit")) << app.road;
        // The road of two good frames has 46 characters and each further frame adds 11, so this
        // leaves room for one frame more (57) but not for two (68).
        EXPECT_LT(app.road.size(), 60u) << "it went on for too long: " << app.road;
        // Preferences are written even after an error, so the player loses no settings by it.
        EXPECT_GT(saves, 0);
        EXPECT_EQ(engine::Thread::RunningCount(), 0);
        Restore();
    }
}

TEST_F(AppHostTest, SaysWhatIsMissing) {
    const TemporaryFolder folder;
    // A plain file stands where a folder is needed, so nothing can be created below it.
    engine::Files::Write(folder / "file", {});
    // Without its content the host can't reach the first frame; without a place for its data it
    // warns and plays on. Both messages must name the folder and say what to do.
    const struct {
        const char* variable;
        std::string value;
        const char* remedy;
        bool starts;
    } cases[] = {
        {"CONCOURSE_CONTENT", folder / "none", "install the game again", false},
        {"XDG_DATA_HOME", folder / "file", "can't be written", true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.variable);
        const EnvironmentGuard guard(c.variable, c.value.c_str());
        Application application({.visible = false});
        TestApp app;
        application.Run(app, 1);
        ASSERT_EQ(app.messages.size(), 1u);
        EXPECT_NE(app.messages[0].find(c.remedy), std::string::npos) << app.messages[0];
        EXPECT_NE(app.messages[0].find(c.value), std::string::npos) << app.messages[0];
        EXPECT_EQ(app.road.find("frame") != std::string::npos, c.starts);
        Restore();
    }
}

TEST_F(AppHostTest, SaysWhatToDoWithoutOpenGl) {
    // SDL's dummy driver offers no OpenGL, so creating the window must fail with an error that
    // helps the player.
    const EnvironmentGuard driver("SDL_VIDEODRIVER", "dummy");
    try {
        const Application application({});
        ADD_FAILURE() << "it has a window";
    } catch (const Error& error) {
        EXPECT_NE(std::string_view(error.what()).find("install the newest driver"), std::string::npos);
    }
}

TEST_F(AppHostTest, DoesNotRunUnseenUnlessAskedTo) {
    // An unset WAYLAND_DISPLAY isn't enough, since the Wayland library then tries its default
    // name; a name that no server has shuts that way too.
    const EnvironmentGuard driver("SDL_VIDEODRIVER", nullptr), x11("DISPLAY", nullptr),
        wayland("WAYLAND_DISPLAY", "none");
    EXPECT_THROW(Application({}), Error);
}

TEST_F(AppHostTest, EndsSoonInEverySituation) {
    const ScopedValue patience(AppHost::threadsPatience, 100ms);  // with the worker that never stops asking
    const auto start = [](std::function<void()> work) { engine::Thread(std::move(work)).Start(); };
    // Each case leaves something behind that would go on by itself for ever. The end must
    // interrupt it or stop waiting for it, and still save the preferences.
    const struct {
        const char* name;
        std::function<void(TestApp&)> arrange;  // in the third frame, when the system asks for the end
    } cases[] = {
        {"nothing else happens", [](TestApp&) {}},
        {"a worker sleeps", [&](TestApp&) { start([] { engine::Thread::Sleep(-1); }); }},
        {"a worker waits for the main thread",
         [&](TestApp&) {
             start([] {
                 for (;;) MainThreadInvoker::Run([] {});
             });
         }},
        {"the main thread waits for a worker",
         [&](TestApp& app) {
             app.stack.BeginBackgroundWork();
             start([&] {
                 // The destructor takes back the background work however the endless sleep is
                 // left; otherwise the stack would go on counting work whose thread is gone.
                 struct Work {
                     ScreenStack& stack;
                     ~Work() { stack.EndBackgroundWork(); }
                 } const work{app.stack};
                 engine::Thread::Sleep(-1);
             });
         }},
        {"a window asks", [](TestApp& app) { app.screen->staysOpen = true; }},
        {"a sound plays",
         [](TestApp&) {
             const auto clip = std::make_shared<engine::SoundClip>();
             SoundChannelManager::Instance().Play(SoundPlayer::Create(clip, 0, SoundPlayer::Endless));
         }},
        {"a screen is just opening",
         [](TestApp& app) {
             const auto next = MakeRef<TestScreen>();
             // The screen is entered on a worker and its opening doesn't finish by itself, so the
             // end comes in the middle of a change of screens.
             next->enter = [] { engine::Thread::Sleep(-1); };
             app.stack.Push(next, ScreenStack::ChangeOn::Worker);
         }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        saves = 0;
        Application application({.visible = false});
        TestApp app;
        std::chrono::steady_clock::time_point asked;
        // The counter lives in the function itself and starts at 0 for each case. The third frame
        // is used so that the host is well past its start.
        app.onPhase = [&, frames = 0](std::string_view phase) mutable {
            if (phase != "frame" || ++frames != 3) return;
            c.arrange(app);
            asked = std::chrono::steady_clock::now();
            // SDL turns this signal into its quit event, so the program ends the way it does when
            // the system shuts down.
            std::raise(SIGTERM);
        };
        application.Run(app);
        // Real time is measured here, as no manual clock is set and threads really have to end.
        EXPECT_LT(std::chrono::steady_clock::now() - asked, 30s) << "a player waits for two";
        EXPECT_GT(saves, 0);
        EXPECT_EQ(engine::Thread::RunningCount(), 0);
        // The text after << is read only when the check fails, and then there is a first message.
        EXPECT_TRUE(app.messages.empty()) << app.messages[0];
        Restore();
    }
}

TEST_F(AppHostTest, DoesNotWaitForAThreadThatNeverEnds) {
    // This style starts the test program anew for the child process, which suits code that starts
    // threads better than a bare fork.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto run = [] {
        // Set in the child process alone, so the values need not be put back.
        AppHost::threadsPatience = AppHost::lastPatience = 100ms;
        Application application({.visible = false});
        TestApp app;
        engine::Thread([] {
            // A standard sleep, which the engine can't interrupt, unlike engine::Thread::Sleep.
            // The host has to give up on this thread, say so on the error stream and still leave
            // with code 0.
            for (;;) std::this_thread::sleep_for(1ms);
        }).Start();
        application.Run(app, 1);
    };
    EXPECT_EXIT(run(), testing::ExitedWithCode(0), "did not end in time");
}

TEST_F(AppHostTest, KeepsTheOutermostPointClickable) {
    engine::Preferences::Shared().DeleteKey("window.placement");
    engine::ManualClock clock(1'000'000);
    Application application({.visible = false});
    Window& window = application.GetWindow();
    TestApp app;
    application.Start(app);
    const auto frames = [&](int count) {
        while (count-- > 0) application.StepFrame();
    };
    const auto pressAltReturn = [&] {
        const bool wasFull = window.IsFullScreen();
        // The second time round, the check runs while both keys are still down: the window may
        // change only after they are let go.
        for (const bool down : {true, false}) {
            EXPECT_EQ(window.IsFullScreen(), wasFull) << "not before the keys are let go";
            SystemEvents::Key(SDLK_LALT, down);
            SystemEvents::Key(SDLK_RETURN, down);
            frames(2);
        }
    };

    // The steps build on each other: each one starts from the window that the one before has left.
    // At half scale 910 x 677 becomes 455 x 338, rounded down, and the full screen 960 x 540. A
    // scale of 0 is refused and leaves the size as it was.
    const struct {
        const char* name;
        std::function<void()> change;
        engine::Size expected;  // pixels
    } steps[] = {
        {"first start", [] {}, {1920, 1080}},
        {"made smaller",
         [] { SystemEvents::ChangeWindow(SDL_WINDOWEVENT_SIZE_CHANGED, 910, 677); },
         {910, 677}},
        {"full screen", pressAltReturn, {1920, 1080}},
        {"and back", pressAltReturn, {910, 677}},
        {"fewer pixels", [&] { app.SetRenderScale(50); }, {455, 338}},
        {"fewer pixels in full screen", pressAltReturn, {960, 540}},
        {"all pixels", [&] { app.SetRenderScale(100); }, {1920, 1080}},
        {"no such scale", [&] { app.SetRenderScale(0); }, {1920, 1080}},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.name);
        step.change();
        frames(20);  // the keys are let go, and their lock ends
        ASSERT_EQ(window.GetSize(), step.expected);

        app.view->clicks = 0;
        // Pixels are turned back into the window's own points, in which the mouse is reported. At
        // a scale of 0.5, 455 pixels give 910, so the last point is 909.
        const auto last = [&](int pixels) {
            return static_cast<int>(static_cast<float>(pixels) / window.GetScale()) - 1;
        };
        for (const bool down : {true, false}) {
            SystemEvents::Mouse(
                SDL_BUTTON_LEFT, down, last(window.GetSize().width), last(window.GetSize().height));
            frames(2);
        }
        EXPECT_EQ(app.view->clicks, 1);
    }
    application.End();
}

TEST_F(AppHostTest, OpensTheWindowWhereItWasLeft) {
    using Placement = Window::Placement;
    // Closes a host with the given placement, then opens a window with the options that the host
    // now reads from the preferences. The inner block makes sure that the first application is
    // gone before the second begins.
    const auto leave = [](const Placement& placement) {
        {
            Application application({.placement = placement, .visible = false});
            TestApp app;
            application.Run(app, 1);
        }
        Restore();
        Window::Options options = AppHost::GetWindowOptions();
        options.visible = false;
        return Application(options).GetWindow().GetPlacement();
    };
    // The screen is 1920 x 1080. An area of 800 x 600 on a screen that is gone is centred: (1920 -
    // 800) / 2 = 560 and (1080 - 600) / 2 = 240. An area without size becomes 480 x 360, also
    // centred, at 720 and 360. The flags after the area are full screen and maximised.
    const struct {
        const char* name;
        Placement left, expected;
    } cases[] = {
        {"as it was", {{100, 50, 900, 650}}, {{100, 50, 900, 650}}},
        {"maximised", {{100, 50, 900, 650}, false, true}, {{100, 50, 900, 650}, false, true}},
        {"full screen", {{100, 50, 900, 650}, true, false}, {{100, 50, 900, 650}, true, false}},
        {"its screen is gone", {{2500, 50, 3300, 650}}, {{560, 240, 1360, 840}}},
        {"larger than the screen", {{0, 0, 5000, 4000}}, {{0, 0, 1920, 1080}}},
        {"no size", {{10, 10, 10, 10}}, {{720, 360, 1200, 720}}},
    };
    engine::Preferences::Shared().DeleteKey("window.placement");
    // The same placement comes back unchanged in the first case below; the difference is that no
    // placement is stored yet.
    EXPECT_TRUE(leave(cases[0].left).isMaximised) << "the very first start";
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const Placement found = leave(c.left);
        EXPECT_EQ(found, c.expected) << found.area.left << ' ' << found.area.top << ' ' << found.area.right
                                     << ' ' << found.area.bottom;
    }

    // One part that isn't a number makes the whole text invalid, so no placement is given at all
    // instead of one with gaps.
    engine::Preferences::Shared().SetString("window.placement", "1280,x,0,0,0,0");
    EXPECT_FALSE(AppHost::GetWindowOptions().placement) << "edited by hand";
}

TEST_F(AppHostTest, GoesOnWithoutTheFocusAndQuietlyWhenMinimised) {
    engine::ManualClock clock(1'000'000);
    Application application({.visible = false});
    TestApp app;
    application.Start(app);
    application.StepFrame();
    // The key isn't let go in this test. Losing the focus must release it, since the program
    // wouldn't hear of it when the player lets go elsewhere.
    SystemEvents::Key(SDLK_a, true);
    application.StepFrame();
    ASSERT_TRUE(application.GetInput().IsHeld(engine::Key::A));

    SystemEvents::ChangeWindow(SDL_WINDOWEVENT_FOCUS_LOST);
    SystemEvents::ChangeWindow(SDL_WINDOWEVENT_MINIMIZED);
    const int before = app.screen->steps, drawsBefore = app.view->draws;
    application.StepFrame();
    application.StepFrame();
    EXPECT_EQ(app.view->draws, drawsBefore) << "nobody would see it";
    EXPECT_FALSE(Display::HasFocus());
    EXPECT_FALSE(application.GetInput().IsHeld(engine::Key::A));
    // The game goes on unseen: both frames step the screen, though neither draws it.
    EXPECT_EQ(app.screen->steps, before + 2);

    app.road.clear();
    SystemEvents::ChangeWindow(SDL_WINDOWEVENT_FOCUS_GAINED);
    application.StepFrame();
    // Getting the focus back is enough to draw again, and the host hears of it before the frame.
    EXPECT_EQ(app.road, "focus frame draw");
    application.End();
}

TEST_F(AppHostTest, PausesWhileTheBrowserHoldsTheFocus) {
    engine::ManualClock clock(1'000'000);
    Application application({.visible = false});
    TestApp app;
    application.Start(app);
    application.StepFrame();

    RunningProgram::PauseWithFocus();
    SystemEvents::ChangeWindow(SDL_WINDOWEVENT_FOCUS_LOST);
    // This frame takes in the loss of the focus; steps are compared only from here on.
    application.StepFrame();
    const int paused = app.screen->steps;
    application.StepFrame();
    EXPECT_EQ(app.screen->steps, paused);

    SystemEvents::ChangeWindow(SDL_WINDOWEVENT_FOCUS_GAINED);
    application.StepFrame();
    EXPECT_EQ(app.screen->steps, paused + 1);
    application.End();
}

TEST_F(AppHostTest, EndsOnceThePlayerHasReadThatTheNetworkIsMissing) {
    engine::ManualClock clock(1'000'000);
    ScriptedWeb web([](const engine::WebMessage&) { return ScriptedReply(); });
    web.isReachable = false;
    Application application({.visible = false});
    TestApp app;
    application.Start(app);
    application.StepFrame();

    EXPECT_FALSE(WebClientState::CheckNetwork());
    for (int i = 0; i < 10; ++i, clock.Advance(50)) application.StepFrame();
    // The message about the network has opened as a second screen, and the host doesn't exit while
    // it stands there.
    EXPECT_EQ(app.stack.GetCount(), 2);
    EXPECT_FALSE(app.IsExiting());
    SystemEvents::Key(SDLK_RETURN, true);
    for (int i = 0; i < 10; ++i, clock.Advance(50)) application.StepFrame();
    EXPECT_TRUE(app.IsExiting());
    application.End();
}

TEST_F(AppHostTest, ShowsTheLogoAndGivesTheOldPaceBack) {
    GameConfig::BuildKind = 4;
    engine::ManualClock clock(1'000'000);
    Application application({.visible = false});
    TestApp app;
    application.SetFrameRate(25);
    application.Start(app);
    // The logo runs at its own pace of 60 and must give back the 25 set before Start.
    EXPECT_EQ(application.GetFrameRate(), 60);

    int rate = 0;
    // Keeps the rate at the first phase that comes after the start, which is the first sign that
    // the logo is over. The loop ends there, or after 200 frames if it never comes.
    app.onPhase = [&](std::string_view) { rate = rate ? rate : application.GetFrameRate(); };
    for (int frame = 0; rate == 0 && frame < 200; ++frame) application.StepFrame();
    EXPECT_EQ(rate, 25);
    application.End();
}

TEST_F(AppHostTest, DoesWithoutALogoThatFails) {
    GameConfig::BuildKind = 4;
    Application application({.visible = false});
    TestApp app;
    application.Start(app);
    // Taken away after the start, so that drawing the logo fails. The first frame is lost to that,
    // the second steps the screen, and the host doesn't count it as an error.
    AnchoredImageDrawing::SetPack(nullptr);
    application.StepFrame();
    application.StepFrame();
    EXPECT_FALSE(app.HasFailed());
    EXPECT_EQ(app.screen->steps, 1);
    application.End();
}

TEST_F(AppHostTest, SendsTheStoredRequestsAtTheStartAndAfterAPause) {
    // Each answer is a failure, so the request stays stored and can be sent a second time after
    // the pause.
    const ScriptedWeb web([](const engine::WebMessage&) { return ScriptedReply{"", "broken"}; });
    const ScopedValue phone(GameConfig::DesktopMode, false);
    PrefsStore::SetString(u"requests.waiting", u"1http://server/a\t0\t5");
    const auto countRequests = [&] {
        // Requests go out on worker threads; they are counted once all threads have ended, or the
        // number could still grow.
        Eventually([] { return engine::Thread::RunningCount() == 0; });
        return web.GetMessages().size();
    };
    Application application({.visible = false});
    TestApp app;
    application.Start(app);
    EXPECT_EQ(countRequests(), 1u);
    app.SetPaused(true);
    app.SetPaused(false);
    EXPECT_EQ(countRequests(), 2u);
    application.End();
    // The store outlasts this test, so the request must not wait there for the next host.
    PrefsStore::DeleteKey(u"requests.waiting");
}

TEST_F(RunningHost, AButtonHeldOnTheTitleOpensTheShortcutOnce) {
    // Holds the button for that many frames and tells whether letting go counted as a click. The
    // click is read one frame after the release, and three more frames let the input settle before
    // the next hold.
    const auto hold = [&](int frames) {
        Pad(SDL_CONTROLLER_BUTTON_LEFTSHOULDER, true);
        Frames(frames);
        Pad(SDL_CONTROLLER_BUTTON_LEFTSHOULDER, false);
        Frames(1);
        const bool isClick = DeviceCanvas::GetInstance()->pad.PadButtonClicked(6);
        Frames(3);
        return isClick;
    };
    hold(100);
    EXPECT_EQ(app.shortcuts, 0) << "no title";
    app.screen->isTitle = true;
    // Two holds of 80 frames, 4 seconds each, must not add up: the time starts anew with each
    // press. The hold of 200 frames is long enough, and since it opened the shortcut, its release
    // is no click.
    hold(80);
    EXPECT_TRUE(hold(80));
    EXPECT_EQ(app.shortcuts, 0) << "twice too short";
    EXPECT_FALSE(hold(200));
    EXPECT_EQ(app.shortcuts, 1);
}

TEST_F(RunningHost, DevelopersHoldATriggerForTheDigitZero) {
    DeviceCanvas& device = *DeviceCanvas::GetInstance();
    device.pad.SetPadButtonKeyCodes(0, 0);
    for (const bool isDeveloper : {true, false}) {
        GameConfig::DevelopmentMode = isDeveloper;
        int presses = 0;
        Trigger(SDL_CONTROLLER_AXIS_TRIGGERLEFT, true);
        // The trigger stays down for all 30 frames, but the digit counts as pressed in one of
        // them: holding isn't repeated pressing.
        for (int frame = 0; frame < 30; ++frame) {
            Frames(1);
            presses += device.keys.KeyPressed(VirtualKey::Num0);
        }
        Trigger(SDL_CONTROLLER_AXIS_TRIGGERLEFT, false);
        Frames(4);
        EXPECT_EQ(presses, isDeveloper ? 1 : 0);
    }
    // The setting is static and would otherwise stay false for the tests that follow.
    GameConfig::DevelopmentMode = true;
}

TEST_F(RunningHost, CallsListenersAndLateWorkInsideTheFrame) {
    app.road.clear();
    // Added twice under the same owner, the listener still runs once, and it may remove itself
    // while it is being called.
    for (int twice = 0; twice < 2; ++twice)
        app.AddFrameListener(this, [&] {
            EXPECT_TRUE(app.RunInFrame([&] { app.road += " listener"; }));
            EXPECT_FALSE(app.IsInGuiPass());
            app.RemoveFrameListener(this);
        });
    // Between frames the work can't run at once: false says that it was put off, and it runs at
    // the start of the next frame, before "frame". Inside a frame, as in the listener above, it
    // runs immediately and the answer is true.
    EXPECT_FALSE(app.RunInFrame([&] { app.road += "late"; }));
    app.onPhase = [&](std::string_view phase) { EXPECT_EQ(app.IsInGuiPass(), phase == "draw"); };
    Frames(2);
    EXPECT_EQ(app.road, "late frame listener draw frame draw");

    const int32_t frames = RunningProgram::GetFrameCount();
    // A paused host counts no frames, even though the application goes on stepping.
    app.SetPaused(true);
    Frames(2);
    EXPECT_EQ(RunningProgram::GetFrameCount(), frames);
}

TEST_F(RunningHost, StaysWithoutScreensOnlyWhenAsked) {
    AppHost::SetExitWhenEmpty(false);
    app.screen->Close();
    Frames(5);
    EXPECT_EQ(app.stack.GetCount(), 0);
    EXPECT_FALSE(app.IsExiting());
    // Puts the static setting back, and now the same empty stack makes the host exit.
    AppHost::SetExitWhenEmpty(true);
    Frames(1);
    EXPECT_TRUE(app.IsExiting());
}

TEST_F(RunningHost, ClosingTheWindowAsksAndClosingItAgainEnds) {
    // The first attempt opens a question as a second screen. Closing the window while the question
    // stands there counts as the answer.
    ChangeWindow(SDL_WINDOWEVENT_CLOSE);
    Frames(5);
    EXPECT_EQ(app.stack.GetCount(), 2);
    EXPECT_FALSE(app.IsExiting());
    ChangeWindow(SDL_WINDOWEVENT_CLOSE);
    Frames(5);
    EXPECT_TRUE(app.IsExiting());
}

TEST_F(RunningHost, ClosingTheWindowAsksWhileThePlayerIsElsewhere) {
    // The game is paused and its window minimised, so nobody could see the question. Closing has
    // to bring the window back and wake the game to ask it.
    RunningProgram::PauseWithFocus();
    TurnToAnotherWindow();
    ChangeWindow(SDL_WINDOWEVENT_MINIMIZED);
    Frames(2);
    ChangeWindow(SDL_WINDOWEVENT_CLOSE);
    Frames(5);
    EXPECT_EQ(app.stack.GetCount(), 2);
    EXPECT_EQ(application.GetWindow().GetState(), engine::Window::State::Normal);
}

TEST_F(RunningHost, KnowsTheCanvasWithoutTheRenderScale) {
    app.SetRenderScale(50);
    // The canvas really shrinks to half, 1080 to 540, while the logical size stays, so layouts
    // that go by the logical size don't move.
    EXPECT_EQ(Display::GetCanvasHeight(), 540);
    EXPECT_EQ(std::pair(app.GetLogicalCanvasWidth(), app.GetLogicalCanvasHeight()), std::pair(1920, 1080));
    EXPECT_NEAR(app.GetPixelPerfectScale(), 66.67, 0.01);
}

TEST_F(RunningHost, ShowsAnOverlayInPlaceOfTheScreens) {
    const std::filesystem::path file = engine::Folders::Cache() / "overlay.png";
    app.SetOverlay(true);
    app.ExpectOverlayFile();
    // No file is there yet. The host has to go on looking for it and take it in a later frame,
    // when it has been written.
    Frames(1);
    const int draws = app.view->draws;
    engine::Files::Write(file, engine::EncodePng({{1, 1}, {9, 8, 7, 255}}));
    Frames(2);
    EXPECT_EQ(app.view->draws, draws);
    // The file is deleted once it has been taken, so an old picture can't pass for the next one.
    EXPECT_FALSE(engine::Files::IsFile(file));
    app.SetOverlay(false);
    Frames(1);
    EXPECT_EQ(app.view->draws, draws + 1);
}

TEST_F(RunningHost, WaitsForWorkersAfterAFrameWhenItSetsThePace) {
    const ScopedValue pacing(GameConfig::HostPacesFrames, true);
    int64_t drawn = 0;
    // Overwritten in each phase, so after the frame it holds the time of the last one, the draw.
    // What the clock shows beyond it was spent waiting: half of 50 ms.
    app.onPhase = [&](std::string_view) { drawn = engine::Clock::SteadyMilliseconds(); };
    Frames(1);
    EXPECT_EQ(engine::Clock::SteadyMilliseconds() - drawn, 25) << "half a frame, since none came";
    app.onPhase = nullptr;

    const int64_t before = engine::Clock::SteadyMilliseconds();
    AppHost::SleepWithInput(120);
    // The wait is made of whole frames of 50 ms: two would give 100, less than the 120 asked for,
    // so it takes three.
    EXPECT_EQ(engine::Clock::SteadyMilliseconds() - before, 150);
}

TEST(AppHost, CopiesAFolderButReplacesNoFile) {
    const TemporaryFolder folder;
    const std::vector<uint8_t> bytes = {1, 2};
    engine::Files::Write(folder / "old/saves/0000", bytes);
    // A source that doesn't exist is no error, and it leaves no empty folder behind.
    AppHost::CopyDirectory(folder / "missing", folder / "new");
    EXPECT_FALSE(engine::Files::IsFolder(folder / "new"));
    AppHost::CopyDirectory(folder / "old", folder / "new/game");
    EXPECT_EQ(engine::Files::Read(folder / "new/game/saves/0000"), bytes);
    // The file from the first copy is in the way. The copy fails instead of replacing it, so saves
    // in the new place can't be lost.
    EXPECT_THROW(AppHost::CopyDirectory(folder / "old", folder / "new/game"), IoError);
}

TEST(AppHost, SplitsItsLaunchArguments) {
    struct Platform : HostBridge {
        Text GetCommandLineText() override { return line; }
        Text line;
    } platform;
    // A quote begins or ends an argument even without a space beside it, and the wide space U+3000
    // separates like the plain one. A closed empty pair gives an empty argument, but a lone quote
    // at the end gives none.
    const struct {
        Text line;
        std::vector<Text> expected;
    } cases[] = {
        {nullptr, {}},
        {u"a  \"b c\" \"\"", {u"a", u"b c", u""}},
        {u"a\"b\"c\u3000d", {u"a", u"b", u"c", u"d"}},
        {u"\"open end", {u"open end"}},
        {u"a \"", {u"a"}},
    };
    HostBridge::Set(&platform);
    for (const auto& c : cases) {
        platform.line = c.line;
        EXPECT_EQ(AppHost::GetLaunchArguments(), c.expected);
    }
    // The bridge is a local object, so the pointer to it must go before the test returns.
    HostBridge::Set(nullptr);
}

TEST(HostTimer, RunsEachActionOnceWhenItIsDue) {
    const MainThreadGuard mainThread;
    std::string order;
    HostTimer timer;
    timer.ScheduleAt([&] { order += 'a'; }, 0);
    timer.ScheduleAfter([&] { order += 'b'; }, 20);
    timer.ScheduleAfter([&] { order += 'c'; }, 60);
    // Even the action that was due at once hasn't run: this test holds the main thread, and
    // actions run when it takes up waiting work inside Eventually.
    EXPECT_EQ(order, "") << "only the main thread runs them";
    EXPECT_TRUE(Eventually([&] { return order.size() == 3; }));
    EXPECT_EQ(order, "abc");
    // With nothing left to do the timer's thread ends, so an idle timer costs none.
    EXPECT_TRUE(Eventually([] { return engine::Thread::RunningCount() == 0; }));

    timer.ScheduleAfter([] {}, 1'000'000);  // must keep neither the next one nor the timer from going
    timer.ScheduleAfter([&] { order += 'd'; }, 0);
    EXPECT_TRUE(Eventually([&] { return order == "abcd"; })) << "it starts again";
}

TEST(HostTimer, AnActionMayScheduleTheNextOne) {
    // Atomic because the timer's thread counts while this one reads.
    std::atomic<int> runs = 0;
    std::function<void()> tick;  // outlives the timer, which may still run it
    HostTimer timer;
    tick = [&] {  // without a main thread it runs on the timer's own
        ++runs;
        timer.ScheduleAfter(tick, 0);
    };
    timer.ScheduleAfter(tick, 0);
    // More than two runs show that an action scheduled from within another is itself able to
    // schedule the next. The timer is then destroyed while the chain still goes on.
    EXPECT_TRUE(Eventually([&] { return runs > 2; }));
}

}  // namespace vorel
