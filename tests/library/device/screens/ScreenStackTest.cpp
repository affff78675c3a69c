/*
 * Plays a stack of screens frame by frame and compares what it calls and draws as short texts. A
 * TestScreen notes its letter and a sign for each hook, then returns what the test has put there:
 * for enter, step, resume and leave, true means done and false means ask again. Frame moves a
 * hand-driven clock, runs one pass, paints, and returns the calls, so "A+ B+ B." reads as A
 * entered, B entered, B stepped. Requests to open or close wait in the stack until a pass carries
 * them out, on the main thread or on a worker.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

#include "engine/drawing/RecordingRenderer.h"
#include "engine/program/Application.h"
#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/SceneNode.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "tests/MainThreadGuard.h"

namespace vorel {
namespace {

/// Notes its hooks behind its name: + enter, . step, > resume, - leave. What it draws is noted apart.
class TestScreen : public LibraryScreen {
public:
    struct Notes {
        std::string calls, drawn;
        // Being static, it also leaves Notes assignable, which tests use to clear both texts at
        // once.
        static inline std::mutex callsMutex;  // some hooks run on a worker
    };
    // The letter serves as the screen's id, and the notes turn the id back into the letter.
    TestScreen(Notes& notes, char name) : LibraryScreen(name), notes(notes) {}

    bool OnEnter() override { return Note('+', onEnter); }
    bool OnStep() override { return Note('.', onStep); }
    bool OnResume() override { return Note('>', onResume); }
    bool OnLeave() override { return Note('-', onLeave); }
    void OnDraw(Graphics2D& /*g*/) override {
        notes.drawn += static_cast<char>(GetId());
        onDraw();
    }
    // Events and the back key answer false unless told otherwise, which hands them on to the
    // screen below.
    bool OnAppEvent(const AppEvent& /*event*/) override { return Note('e', onEvent); }
    bool OnBackKey() override { return Note('b', onBackKey); }
    bool DrawWhenCovered() const override { return drawnWhenCovered; }
    bool IsSeeThrough() const override { return seeThrough; }

    using Hook = std::function<bool()>;
    static bool Yes() { return true; }
    static bool No() { return false; }
    Hook onEnter = Yes, onStep = Yes, onResume = Yes, onLeave = Yes, onEvent = No, onBackKey = No;
    std::function<void()> onDraw = [] {};
    bool drawnWhenCovered = true, seeThrough = false;

private:
    bool Note(char call, const Hook& hook) {
        {
            // Held for the note alone. A hook may cause further notes or wait for another thread,
            // and would block itself if the lock were kept while it runs.
            const std::lock_guard lock(notes.callsMutex);
            notes.calls += {static_cast<char>(GetId()), call, ' '};
        }
        const Hook running = hook;  // it may replace itself
        return running();
    }

    Notes& notes;
};

class TestStack : public ScreenStack {
public:
    using ScreenStack::Unlist;
    int reads = 0, passEnds = 0, paintEnds = 0, unfreezes = 0;
    bool exitsAtOnce = false;

private:
    void OnPreUpdate() override {
        ++reads;
        // Counts and then lets the base do its part, so that the stack behaves as it would without
        // the test.
        ScreenStack::OnPreUpdate();
    }
    void OnPassEnd() override { ++passEnds; }
    void OnPaintEnd() override { ++paintEnds; }
    void OnUnfreeze() override { ++unfreezes; }
    bool ShouldExitOnBack() override { return exitsAtOnce || ScreenStack::ShouldExitOnBack(); }
};

/// A stack on a device without a window, whose frames are played by hand.
class ScreenStackTest : public testing::Test {
protected:
    ScreenStackTest() {
        layer.AddView(view);
        // Connects painting with the stack: the view in this layer draws by calling DrawAll, which
        // leads to OnDraw of the screens.
        device.SetInputLayer(&layer);
    }

    Ref<TestScreen> Make(char name) { return MakeRef<TestScreen>(notes, name); }
    Ref<TestScreen> Open(char name) {
        const Ref<TestScreen> screen = Make(name);
        stack.PostOpen(screen);
        return screen;
    }
    /// The calls of one frame.
    std::string Frame(int64_t milliseconds = 50) {
        // The default of 50 ms fits 20 frames a second. Notes made since the last frame are
        // dropped below, so a test that wants them has to take them before it calls this.
        clock.Advance(milliseconds);
        TakeCalls();
        notes.drawn.clear();
        stack.RunFrame();
        stack.Paint();
        return TakeCalls();
    }
    std::string TakeCalls() {
        const std::lock_guard lock(notes.callsMutex);
        std::string calls = std::exchange(notes.calls, {});
        // Takes off the space behind the last note, so that expected texts end without one.
        if (!calls.empty()) calls.pop_back();
        return calls;
    }
    int CountSteps(int frames) {
        int steps = 0;
        for (int i = 0; i < frames; ++i) steps += static_cast<int>(std::ranges::count(Frame(), '.'));
        return steps;
    }
    std::string Order() const {
        std::string order;
        // Index 0 is the bottom screen, so the text reads from the bottom to the top.
        for (int32_t i = 0; i < stack.GetCount(); ++i) order += static_cast<char>(stack.GetAt(i)->GetId());
        return order;
    }
    bool PlayUntil(const std::function<bool()>& condition) {
        return Eventually([&] {
            if (condition()) return true;
            Frame();
            return false;
        });
    }

    struct View : InputEvents {
        explicit View(ScreenStack& stack) : stack(stack) {}
        void DrawContent(Graphics2D& g) override { stack.DrawAll(g); }
        void HandleEvent(const InputEvent&) override {}
        ScreenStack& stack;
    };

    // Declared before the stack and the application, so that time is already under the test's
    // control when they are made.
    engine::ManualClock clock{1'000'000};
    const MainThreadGuard mainThread;
    engine::Application application{{.visible = false}};
    TestScreen::Notes notes;
    DeviceCanvas device;
    TestStack stack;
    InputLayer layer;
    const Ref<View> view = MakeRef<View>(stack);
};

TEST_F(ScreenStackTest, StepsTheTopScreenOnceForEachPaintedFrame) {
    Open('A');
    const Ref<TestScreen> top = Open('B');
    EXPECT_EQ(Frame(), "A+ B+ B.");
    EXPECT_EQ(notes.drawn, "AB");
    EXPECT_EQ(Frame(), "B.");
    EXPECT_EQ(stack.reads, 2);

    // Two passes without a painting between them: the first steps, the second finds its last frame
    // not yet shown and does nothing.
    stack.RunFrame();
    stack.RunFrame();
    EXPECT_EQ(TakeCalls(), "B.") << "the second of these has nothing new to show";

    top->onDraw = [] { throw Error("meant"); };
    // The error reaches the caller, yet the painting counts as done, or the next frame would not
    // step.
    EXPECT_THROW(stack.Paint(), Error);
    top->onDraw = [] {};
    EXPECT_EQ(Frame(), "B.");
    EXPECT_EQ(notes.drawn, "AB");
    stack.SkipNextPaint();
    EXPECT_EQ(Frame(), "B.");
    EXPECT_EQ(notes.drawn, "");
    EXPECT_EQ(Frame(), "B.");
    // Five frames and the single failed Paint make six, so the skipped painting has its end as
    // well.
    EXPECT_EQ(stack.paintEnds, 6) << "also after the failed one";

    top->onStep = TestScreen::No;  // not done yet
    EXPECT_EQ(Frame(), "B.");
    EXPECT_EQ(Frame(), "B.");
}

TEST_F(ScreenStackTest, HooksOpenAndCloseScreens) {
    const struct {
        const char* name;
        // Runs after both screens have been opened and have had a frame. It either sets hooks for
        // the next pass or asks for a change directly.
        std::function<void(TestScreen& a, TestScreen& b, const Ref<TestScreen>& c)> set;  // b lies over a
        const char* firstFrame;
        const char* secondFrame;
        const char* order;
    } cases[] = {
        {"a step opens a window",
         [](auto&, auto& b, auto& c) { b.onStep = [&b, c] { return b.OpenChild(c), true; }; },
         "B. C+ C.",
         "C.",
         "ABC"},
        {"a step closes its screen",
         [](auto&, auto& b, auto&) { b.onStep = [&b] { return b.Close(), true; }; },
         "B. B- A.",
         "A.",
         "A"},
        {"a step closes its screen and opens the next",
         [](auto&, auto& b, auto& c) { b.onStep = [&b, c] { return b.Close(), b.OpenChild(c), true; }; },
         "B. B- C+ C.",
         "C.",
         "AC"},
        {"a step makes another screen the only one",
         [](auto&, auto& b, auto& c) { b.onStep = [&b, c] { return b.GetOwner()->Push(c), true; }; },
         "B. B- A- C+ C.",
         "C.",
         "C"},
        {"a step starts its own screen anew",
         [](auto&, auto& b, auto&) {
             // Pushing the screen that is already on top leaves the others and enters it once
             // more, without an OnLeave of its own.
             b.onStep = [&b] {
                 // Replaced during its own call, or the new start would ask for another one at its
                 // first step.
                 b.onStep = TestScreen::Yes;
                 return b.GetOwner()->Push(b.GetOwner()->GetTop()), true;
             };
         },
         "B. A- B+ B.",
         "B.",
         "B"},
        {"the last word of a screen opens another",
         [](auto&, auto& b, auto& c) {
             // The request arises while B is being left, and the same pass still carries it out: C
             // is entered and stepped before the frame ends.
             b.onLeave = [&b, c] { return b.GetOwner()->PostOpen(c), true; };
             b.Close();
         },
         "B- C+ C.",
         "C.",
         "AC"},
        {"a window closes itself and its parent as it opens",
         [](auto&, auto& b, auto& c) {
             // Holds a plain pointer to its own screen, since a Ref inside the screen's own hook
             // would keep it alive for good. Both close requests come during OnEnter, and the
             // upper screen is left first.
             c->onEnter = [&b, window = c.get()] { return b.Close(), window->Close(), true; };
             b.OpenChild(c);
         },
         "C+ C- B- A.",
         "A.",
         "A"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // Empties the stack and plays a frame, so that no screen or note of one case reaches the
        // next.
        stack.CloseAll();
        Frame();
        {
            const Ref<TestScreen> a = Open('A'), b = Open('B');
            Frame();
            c.set(*a, *b, Make('C'));
        }  // from here on only the stack holds them
        EXPECT_EQ(Frame(), c.firstFrame);
        EXPECT_EQ(Frame(), c.secondFrame);
        EXPECT_EQ(Order(), c.order);
    }
}

TEST_F(ScreenStackTest, PlacesScreensAsAsked) {
    const Ref<TestScreen> a = Open('A'), b = Open('B'), c = Open('C');
    stack.PostOpenChild(a.get(), Make('D'));
    // A is still only a request at this point, so its child goes on top of all and not right above
    // A.
    EXPECT_EQ(Order(), "ABCD") << "the parent isn't there yet";
    Frame();
    stack.PostOpenChild(a.get(), Make('E'));
    stack.PostOpenRelative(b.get(), Make('F'), true);
    stack.PostOpenRelative(nullptr, Make('G'), true);
    // From ABCD, E goes right above its parent A, F right below B, and G, with no screen to refer
    // to, to the very bottom.
    EXPECT_EQ(Order(), "GAEFBCD");

    stack.BringToTop(a);
    stack.SendToBottom(c);
    // A moves to the end and then C to the front: GAEFBCD becomes GEFBCDA and then CGEFBDA.
    EXPECT_EQ(Order(), "CGEFBDA");
    stack.Push(b);
    // The others are left from the top down. B was listed below the top, so it is neither left nor
    // entered again and simply steps.
    EXPECT_EQ(Frame(), "A- D- F- E- G- C- B.") << "it is the same screen, on top";
    EXPECT_EQ(Order(), "B");

    // Both requests are about the same screen and come before one frame. The later one decides, so
    // B isn't left.
    stack.PostClose(b);
    stack.PostOpen(b);
    EXPECT_EQ(Frame(), "B+ B.") << "opening it later counts";
}

TEST_F(ScreenStackTest, ScreensComeAndGoWhenTheyAreReady) {
    const Ref<TestScreen> a = Open('A'), b = Open('B');
    b->onEnter = TestScreen::No;
    // Looks for a call anywhere in the text, because the test leaves open how often one frame asks
    // a screen that isn't ready.
    const auto count = [](const std::string& calls, const char* call) {
        return calls.find(call) != std::string::npos;
    };
    const std::string waiting = Frame();
    EXPECT_TRUE(count(waiting, "B+") && !count(waiting, ".")) << waiting;
    // Until it is ready, the new screen is not drawn, and the one below is drawn but gets no step.
    EXPECT_EQ(notes.drawn, "A");
    b->onEnter = TestScreen::Yes;
    EXPECT_EQ(Frame(), "B+ B.");

    b->onLeave = TestScreen::No;
    b->Close();
    EXPECT_FALSE(count(Frame(), "."));
    // A screen that isn't ready to leave stays in the list, and the screen below has to wait for
    // its step.
    EXPECT_EQ(Order(), "AB");
    b->onLeave = TestScreen::Yes;
    EXPECT_EQ(Frame(), "B- A.");

    a->onResume = TestScreen::No;
    stack.RestartTop();
    // RestartTop calls OnResume in place of a step until it returns true; the pass in which it
    // does goes on to the step.
    EXPECT_TRUE(count(Frame(), "A>"));
    a->onResume = TestScreen::Yes;
    EXPECT_EQ(Frame(), "A> A.");
    EXPECT_EQ(Frame(), "A.");
}

TEST_F(ScreenStackTest, AScreenThatFailsToStartOrEndDoesNotStopTheOthers) {
    const auto fail = []() -> bool { throw Error("meant"); };
    const Ref<TestScreen> a = Open('A'), b = Open('B');
    // B fails on entering and would fail again on leaving. With A below it, the error is only
    // logged and B drops out of the list.
    b->onEnter = b->onLeave = fail;
    testing::internal::CaptureStderr();
    Frame();
    EXPECT_NE(testing::internal::GetCapturedStderr().find("TestScreen failed: meant"), std::string::npos);
    EXPECT_EQ(Frame(), "A.");
    EXPECT_EQ(Order(), "A");

    a->onStep = fail;
    // Unlike a failed start, an error in a step comes out of RunFrame, and the screen stays where
    // it is.
    EXPECT_THROW(stack.RunFrame(), Error);
    // Paints by hand to complete the broken frame, since the next step waits for a painting.
    stack.Paint();
    a->onStep = TestScreen::Yes;
    notes = {};
    EXPECT_EQ(Frame(), "A.");
    EXPECT_EQ(stack.GetCurrent(), a);

    const Ref<TestScreen> c = Make('C');
    c->onEnter = fail;
    // Push makes C the only screen, so no other is left to go on with when its start fails.
    stack.Push(c);
    EXPECT_THROW(stack.RunFrame(), Error) << "the player would look at nothing";
}

TEST_F(ScreenStackTest, ShowsTheLabelsOfTheTopScreenOnly) {
    const Ref<TestScreen> a = Make('A'), b = Make('B');
    stack.PostOpen(a);
    Frame();
    a->OpenChild(b);
    Frame();
    b->SetCommandLabels(u"", u"Back", nullptr, nullptr);
    // Set after those of B on purpose: if the last writer won, "Menu" would show. A's labels are
    // kept while it is covered and appear once B has closed.
    a->SetCommandLabels(u"Save", u"Menu", nullptr, nullptr);
    Frame();
    EXPECT_EQ(device.labels.GetCommandLabel(1), u"Back");
    b->Close();
    Frame();
    EXPECT_EQ(device.labels.GetCommandLabel(1), u"Menu");
}

TEST_F(ScreenStackTest, ChangesOnAWorkerWhileAnIndicatorIsShown) {
    struct Leaving : TestScreen {
        using TestScreen::TestScreen;
        // The worker makes the change and the stack is the last holder of this screen, but the
        // destruction has to take place on the main thread.
        ~Leaving() override { EXPECT_TRUE(MainThreadInvoker::IsMainThread()); }
    };
    stack.PostOpen(MakeRef<Leaving>(notes, 'A'));
    Frame();
    const Ref<TestScreen> b = Make('B'), c = Make('C');
    std::atomic<bool> mayGoOn = false;
    // Runs on the worker and stays there until mayGoOn is set, which lets the main thread play
    // frames in the middle of the change.
    b->onEnter = [&] {
        EXPECT_FALSE(MainThreadInvoker::IsMainThread());
        b->OpenChild(c);
        c->SetCommandLabels(u"Build", nullptr, nullptr, nullptr);
        while (!mayGoOn) std::this_thread::yield();
        return true;
    };
    std::vector<int64_t> shown;
    stack.SetLoadingDrawer([&](Graphics2D&, int64_t elapsed) { shown.push_back(elapsed); });
    stack.Push(b, ScreenStack::ChangeOn::Worker);
    EXPECT_TRUE(stack.IsBusy());
    EXPECT_EQ(stack.GetFrameRate(), 120);

    // B and the child that it opened are both listed by now, although B's OnEnter has not
    // returned.
    EXPECT_TRUE(PlayUntil([&] { return stack.GetCount() == 2; }));
    shown.clear();
    // During the change neither hooks nor drawings of screens come through, only the loading
    // drawer. Its time follows the clock, so two frames lie 50 ms apart.
    EXPECT_EQ(Frame(), "");
    EXPECT_EQ(Frame(), "");
    // C has already set its label, but the device must not show it before the change is complete.
    EXPECT_EQ(device.labels.GetCommandLabel(0), u"");
    ASSERT_EQ(shown.size(), 2u);
    EXPECT_EQ(shown[1] - shown[0], 50);
    EXPECT_EQ(notes.drawn, "");

    mayGoOn = true;
    EXPECT_TRUE(PlayUntil([&] { return !stack.IsBusy(); }));
    // C was entered during the frames that PlayUntil played, so just its step is left for this
    // one.
    EXPECT_EQ(Frame(), "C.");
    EXPECT_EQ(Order(), "BC");
    EXPECT_EQ(device.labels.GetCommandLabel(0), u"Build");

    const Ref<TestScreen> failing = Make('F');
    failing->onEnter = []() -> bool { throw FormatError("meant"); };
    stack.Push(failing, ScreenStack::ChangeOn::Worker);
    // The condition can't come true, so only the error that the worker passes on to a frame of the
    // main thread ends the wait.
    EXPECT_THROW(PlayUntil([] { return false; }), FormatError);
}

TEST_F(ScreenStackTest, EndsWhileAWorkerStillChangesScreens) {
    TestStack another;
    const Ref<TestScreen> sleeping = Make('S');
    // The worker still sits in this hook when the test ends, and the destructor of the other stack
    // has to deal with it.
    sleeping->onEnter = [] { return engine::Thread::Sleep(-1), true; };
    another.Push(sleeping, ScreenStack::ChangeOn::Worker);
    another.RunFrame();
    EXPECT_TRUE(another.IsBusy());
}

TEST_F(ScreenStackTest, TakesChangesFromManyThreadsWhileItRuns) {
    constexpr int Threads = 4, Rounds = 50;
    const Ref<TestScreen> base = Open('A');
    std::vector<engine::Thread> threads;
    for (int i = 0; i < Threads; ++i) {
        threads.emplace_back([&] {
            for (int round = 0; round < Rounds; ++round) {
                const Ref<TestScreen> window = MakeRef<TestScreen>(notes, 'W');
                // Each thread asks for 50 windows and closes each one right away, 200 in all.
                // Opening and closing come from one thread in order, so no window may be left
                // over, however the threads mix.
                base->OpenChild(window);
                window->Close();
            }
        });
        threads.back().Start();
    }
    EXPECT_TRUE(PlayUntil([&] {
        return std::ranges::none_of(threads, [](const engine::Thread& thread) { return thread.IsRunning(); });
    }));
    // Carries out requests that came in after the last frame that PlayUntil played.
    Frame();
    EXPECT_EQ(Order(), "A");
}

TEST_F(ScreenStackTest, WaitsForBackgroundWorkThatNeedsTheMainThread) {
    Open('A');
    // Announced before the thread starts, so that the pass can't go by before the worker has asked
    // for B. That B is entered in the very first frame shows that the pass waited.
    stack.BeginBackgroundWork();
    engine::Thread worker([&] {
        stack.PostOpen(Make('B'));
        EXPECT_GE(stack.EndBackgroundWork(), 0);
    });
    worker.Start();
    EXPECT_EQ(Frame(), "A+ B+ B.");
}

TEST_F(ScreenStackTest, StepsAtTheScreensOwnRateWithoutDrift) {
    const struct {
        int frameRate, stepRate;
        int steps;  // in three seconds
    } cases[] = {
        {20, -1, 60},
        {20, 20, 60},
        {20, 30, 90},
        {20, 60, 180},
        {20, 700, 2100},
        {20, 1000, 3000},
        {20, 5000, 3000},
        {20, 7, 60},  // a step for each frame at least
        {20, 0, 60},
        {60, 100, 300},
        {0, 2, 6},
    };
    const Ref<TestScreen> screen = Open('A');
    for (const auto& [frameRate, stepRate, steps] : cases) {
        SCOPED_TRACE(std::to_string(stepRate) + " at " + std::to_string(frameRate));
        // One frame with equal rates parts the cases and isn't counted.
        screen->SetRates(frameRate, frameRate, false);
        Frame();
        screen->SetRates(frameRate, stepRate == -1 ? frameRate : stepRate, false);
        const int frames = std::max(frameRate, 1) * 3;
        EXPECT_EQ(stack.GetFrameRate(), std::max(frameRate, 1));
        // Frames count here, not the clock, and fractions carry over: 30 steps at 20 frames are
        // 1.5 a frame, 90 in 60 frames. The rate is capped at 1000, so 5000 gives 50 a frame and
        // 3000 in all. A rate of 7 is raised to one step a frame, which makes 60.
        EXPECT_EQ(CountSteps(frames), steps);
    }
    // Back to the default rates. Measured by the clock, frames 50 ms apart make 1000 / 50 = 20 a
    // second.
    screen->SetRates(-1, -1, false);
    CountSteps(60);
    EXPECT_EQ(stack.GetMeasuredFps(), 20);
}

TEST_F(ScreenStackTest, CatchesUpOnlyAfterAShortDelayAndWhenAsked) {
    // A frame of 50 ms is in time. From 100 to 999 ms two frames' worth is stepped, from 1000 ms
    // on the delay is ignored. With 40 steps at 20 frames a frame has two steps, so catching up
    // makes four.
    const struct {
        const char* name;
        int stepRate;
        bool catchUp;
        int64_t elapsed;
        const char* calls;
    } cases[] = {
        {"in time", -1, true, 50, "A."},
        {"a frame late", -1, true, 100, "A. A."},
        {"never more than two frames", -1, true, 999, "A. A."},
        {"too late", -1, true, 1000, "A."},
        {"not asked to", -1, false, 100, "A."},
        {"with a rate of its own", 40, true, 100, "A. A. A. A."},
    };
    const Ref<TestScreen> screen = Open('A');
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        screen->SetRates(-1, c.stepRate, c.catchUp);
        // A frame in time comes first, so that the delay under test is measured from a regular
        // one.
        Frame();
        EXPECT_EQ(Frame(c.elapsed), c.calls);
    }
    // Forgets the time of the last frame: the 100 ms that made two steps above now make one.
    stack.ClearCatchUp();
    screen->SetRates(-1, -1, true);
    EXPECT_EQ(Frame(100), "A.");
}

TEST_F(ScreenStackTest, StandsStillButGoesOnDrawing) {
    const Ref<TestScreen> screen = Open('A');
    Frame();

    stack.SetSuspended(true);
    EXPECT_EQ(CountSteps(3), 0);
    EXPECT_EQ(notes.drawn, "A");
    // One reading from the first frame and three from those that stood still.
    EXPECT_EQ(stack.reads, 4) << "keys are still read";
    stack.WakeForOnePass();
    EXPECT_EQ(CountSteps(3), 1);
    // The single pass is still pending when the standstill ends. It must not bring the standstill
    // back afterwards, so all three frames step.
    stack.WakeForOnePass();
    stack.SetSuspended(false);
    EXPECT_EQ(CountSteps(3), 3) << "it goes on for good";

    stack.StartFreeze(3);
    EXPECT_EQ(stack.GetFrozenScreen(), screen);
    // A freeze of three holds back two frames, and the third ends it and steps.
    EXPECT_EQ(CountSteps(2), 0);
    EXPECT_EQ(CountSteps(1), 1);
    EXPECT_EQ(stack.unfreezes, 1);

    stack.SetThrottled(true);
    // When throttled, one frame in twenty steps: nineteen without, then one.
    EXPECT_EQ(CountSteps(19), 0);
    EXPECT_EQ(CountSteps(1), 1);
}

TEST_F(ScreenStackTest, DrawsWhatCanBeSeen) {
    const struct {
        const char* name;
        bool onlyVisible;
        const char* opaque;  // these want to be drawn when covered
        const char* seeThrough;
        const char* drawn;
    } cases[] = {
        {"all want to be drawn", false, "ABC", "", "ABC"},
        {"only the top", false, "", "", "C"},
        {"a window that can be seen through", false, "", "C", "BC"},
        {"what lies below the highest opaque one is hidden", true, "AB", "C", "BC"},
    };
    const Ref<TestScreen> screens[] = {Open('A'), Open('B'), Open('C')};
    Frame();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // In the last case B wants to be drawn when covered and isn't see-through, so it hides A.
        // In the case before it, the see-through C shows the one screen right below it and not A.
        GameConfig::DrawOnlyVisibleScreens = c.onlyVisible;
        const auto has = [](const char* names, const Ref<TestScreen>& screen) {
            return std::string_view(names).find(static_cast<char>(screen->GetId())) != std::string::npos;
        };
        for (const Ref<TestScreen>& screen : screens) {
            screen->drawnWhenCovered = has(c.opaque, screen);
            screen->seeThrough = has(c.seeThrough, screen);
        }
        Frame();
        EXPECT_EQ(notes.drawn, c.drawn);
    }

    screens[2]->Close();
    Frame();
    stack.StartFreeze(3);
    Open('D');
    Frame();
    // D lies above the frozen B and stays out. A is hidden too, because the switch from the last
    // case is still on and B is opaque.
    EXPECT_EQ(notes.drawn, "B") << "nothing above the frozen screen";
}

TEST_F(ScreenStackTest, TheFocusedScreenIsDrawnOverTheOthers) {
    Open('A');
    const Ref<TestScreen> focused = Make('F');
    focused->onDraw = [] { throw Error("meant"); };
    stack.SetFocus(focused);
    // The focused screen is entered at once, without a frame, and left just as directly below.
    EXPECT_EQ(TakeCalls(), "F+");
    EXPECT_EQ(Frame(), "A+ A.");
    // The letter is noted before onDraw throws. An error of the focused screen doesn't come out of
    // the frame, unlike one of a listed screen.
    EXPECT_EQ(notes.drawn, "AF");
    stack.SetFocus(nullptr);
    EXPECT_EQ(TakeCalls(), "F-");
}

TEST_F(ScreenStackTest, TheLoadingIndicatorDarkensTheView) {
    using Action = engine::RecordingRenderer::Action;
    engine::RecordingRenderer renderer;
    Graphics2D g(renderer);
    // The darkening rectangle gets its extent from the view, so its far corner is expected at 640.
    view->SetSize(640, 480);
    stack.DrawLoadingIndicator(g, 128, ColorArgb(0, 0, 0), u"Wait");
    ASSERT_EQ(renderer.Calls().size(), 2u);
    EXPECT_EQ(renderer.Calls()[0].action, Action::Draw);
    EXPECT_EQ(renderer.Calls()[0].vertices[2].x, 640);
    EXPECT_EQ(renderer.Calls()[1].action, Action::DrawLabel);

    // Starts the recording anew. With an alpha of 0 the rectangle is left out and the label is the
    // one call.
    renderer.BeginFrame({640, 480});
    stack.DrawLoadingIndicator(g, 0, ColorArgb(0, 0, 0), u"Wait");
    EXPECT_EQ(renderer.Calls().size(), 1u) << "only the message";
}

TEST_F(ScreenStackTest, CountsTheFramesOnTopAndLetsItsSubclassTakeAScreenOff) {
    const Ref<TestScreen> a = Open('A');
    EXPECT_FALSE(a->HasStepped());
    CountSteps(3);
    EXPECT_TRUE(a->HasStepped());
    EXPECT_EQ(a->GetTopPassCount(), 3);
    const Ref<TestScreen> b = Open('B');
    Frame();
    // The count is about frames on top without a break, so being covered sets it back to 0.
    EXPECT_EQ(a->GetTopPassCount(), 0);

    stack.Unlist(b);
    EXPECT_FALSE(b->IsOpen());
    // B is gone from the list without an OnLeave in this frame, and A steps again.
    EXPECT_EQ(Frame(), "A.");
    EXPECT_THROW(a->OpenChild(nullptr), NullError);
}

TEST_F(ScreenStackTest, APulseLastsForItsTime) {
    Open('A');
    stack.StartPulse(200);
    CountSteps(3);
    // Three frames make 150 ms of the 200; the fourth reaches the end, and the pulse is over.
    EXPECT_TRUE(stack.IsPulsing());
    Frame();
    EXPECT_FALSE(stack.IsPulsing());
    stack.StartPulse(200);
    stack.StopPulse();
    EXPECT_FALSE(stack.IsPulsing());
}

TEST_F(ScreenStackTest, ScreensFindAndDrawTheirNodes) {
    struct Node : SceneNode {
        Node(TestScreen::Notes& notes, Text name) : SceneNode(std::move(name)), notes(notes) {}
        void OnBeforeUpdate() override { notes.calls += GetName().ToUtf8(); }
        void OnDraw(Graphics2D&, const FloatRect&) override { notes.drawn += GetName().ToUtf8(); }
        TestScreen::Notes& notes;
    };
    const auto make = [&](const Text& name) { return MakeRef<Node>(notes, name); };
    using Mode = NodeMode;
    const Ref<TestScreen> lower = Open('A'), upper = Open('B');
    lower->AddChild(make(u"own"));
    // A shared node is found from any screen of the stack, while "own" can be found only through
    // the lower one.
    const Ref<Node> shared = lower->AddChild(make(u"shared"), Mode::Shared);
    const Ref<Node> first = upper->AddChild(make(u"1"), Mode::Drawn, 5);
    upper->AddChild(make(u"2"), Mode::Drawn, 6);
    upper->AddChild(make(u"3"), Mode::UpdatedOnly, 5);

    EXPECT_EQ(upper->FindChild<Node>(), first);
    EXPECT_EQ(upper->FindChild(u"shared"), shared);
    EXPECT_EQ(upper->FindChild(u"own"), nullptr);
    EXPECT_EQ(upper->FindAllChildren<Node>().size(), 4u);
    // All nodes here are of the derived Node, so a search that wants the exact class finds none.
    EXPECT_EQ(upper->FindChild(nullptr, NodeHolder::Match::ExactClass), nullptr);

    Frame();
    // OnDraw of TestScreen doesn't draw the screen's own nodes, so the shared node is the only one
    // to appear, over both screens.
    EXPECT_EQ(notes.drawn, "ABshared");
    notes = {};
    upper->UpdateChildren();
    // Steps go from the node added last to the first. The UpdatedOnly node takes part, the shared
    // one doesn't.
    EXPECT_EQ(notes.calls, "321");
    Graphics2D g(application.GetWindow().GetRenderer());
    upper->DrawChildrenWithKey(g, 5);
    upper->RemoveChild(*first);
    upper->DrawChildren(g);
    // Key 5 draws "1" but not "3", which has the same key and is only updated. With "1" removed,
    // drawing all adds just "2".
    EXPECT_EQ(notes.drawn, "12");
}

TEST_F(ScreenStackTest, NodesTakePartWhileTheyCanBeSeen) {
    struct Node : SceneNode {
        Node() : SceneNode(u"node") { interactive = true; }
        void OnUpdate() override {
            ++steps;
            // During its step a node that took the keys finds its own history in place on the
            // device; after the step the device has a different one again.
            hadKeys = &DeviceCanvas::GetInstance()->keys.GetKeyHistory() == GetNodeKeys();
        }
        void OnDraw(Graphics2D&, const FloatRect&) override {
            EXPECT_EQ(GetCurrent(), this);
            // The region is refused with null when the node may not take touches, which tells a
            // covered node from one on top.
            takesTouches = InputLayer::GetDrawingView()->AddTouchRegion(1, 0, 0, 9, 9, 0) != nullptr;
        }
        int steps = 0;
        bool hadKeys = false, takesTouches = false;
    };
    const Ref<TestScreen> screen = Open('A');
    const auto node = screen->AddChild(MakeRef<Node>()), child = node->AddChild(MakeRef<Node>());
    screen->onDraw = [&] { screen->DrawChildren(*Graphics2D::GetCurrent()); };
    node->TakeKeys(true);

    screen->UpdateChildren();
    EXPECT_EQ(node->steps + child->steps, 0) << "nobody has seen them yet";
    Frame();
    EXPECT_EQ(std::pair(node->steps, child->steps), std::pair(1, 1)) << "before the first drawing";
    screen->UpdateChildren();
    EXPECT_EQ(std::pair(node->steps, child->steps), std::pair(2, 2));
    EXPECT_TRUE(node->hadKeys && node->takesTouches && child->takesTouches);
    EXPECT_EQ(SceneNode::GetCurrent(), nullptr);
    EXPECT_NE(&device.keys.GetKeyHistory(), node->GetNodeKeys());

    EXPECT_EQ(screen->FindKeyTaker(true).history, node->GetNodeKeys());
    // With false only shared nodes are considered, so the screen's own node isn't found. With true
    // both kinds are, and the shared one added below goes before the own one.
    EXPECT_EQ(screen->FindKeyTaker(false).history, nullptr);
    const auto shared = node->AddChild(MakeRef<Node>(), NodeMode::Shared, 5);
    shared->TakeKeys(true);
    EXPECT_EQ(shared->GetParent(), nullptr) << "it belongs to the screen";
    EXPECT_EQ(screen->FindKeyTaker(false).history, shared->GetNodeKeys());
    EXPECT_EQ(screen->FindKeyTaker(true).history, shared->GetNodeKeys());

    Open('B');
    Frame();
    EXPECT_FALSE(node->takesTouches || child->takesTouches) << "covered";
    EXPECT_TRUE(node->interactive && child->interactive) << "but only while they are drawn";
    EXPECT_TRUE(shared->takesTouches);
    node->alpha = 0;
    // Set by hand as a probe: drawing the covered node would turn it back to false, so a value
    // that stays true proves that OnDraw wasn't called.
    node->takesTouches = true;
    Frame();
    EXPECT_TRUE(node->takesTouches) << "not drawn";
    screen->UpdateChildren();
    // It had 2 steps before it was covered. The frames since then added none, and this direct
    // update makes the third.
    EXPECT_EQ(node->steps, 3) << "but alive";
}

TEST_F(ScreenStackTest, EventsAndTheBackKeyGoDownUntilOneTakesThem) {
    const Ref<TestScreen> a = Open('A'), b = Open('B');
    // Opened and closed before any frame. It takes part in nothing, so neither the key nor the
    // event asks it.
    Open('C')->Close();
    Frame();
    stack.HandleBackKey(false);
    ScreenStack::PostAppEvent({AppEvent::Code::Pause, nullptr});
    // Asked from the top down. As the argument is false, a key that nobody takes doesn't become a
    // request to leave.
    EXPECT_EQ(TakeCalls(), "Bb Ab Be Ae");
    EXPECT_FALSE(stack.IsBackRequested());

    b->onBackKey = b->onEvent = TestScreen::Yes;
    stack.HandleBackKey(true);
    ScreenStack::PostAppEvent({AppEvent::Code::Pause, nullptr});
    EXPECT_EQ(TakeCalls(), "Bb Be");
    EXPECT_FALSE(stack.IsBackRequested());
}

TEST_F(ScreenStackTest, EndsWhenThePlayerWantsTo) {
    GameConfig::PostHostActions = false;
    Open('A');
    Frame();
    stack.HandleBackKey(true);
    // With true, a key that no screen has taken turns into a request, which the next pass answers
    // with a dialog on top of A.
    EXPECT_TRUE(stack.IsBackRequested());
    stack.RunFrame();
    EXPECT_TRUE(MessageDialog::GetCurrent());
    EXPECT_EQ(stack.GetCount(), 2) << "it only asks";
    stack.CloseTop();

    // From here on ShouldExitOnBack says yes, so the request doesn't open the dialog again.
    stack.exitsAtOnce = true;
    stack.RequestBack();
    Frame();
    ScreenStack::PostAppEvent({AppEvent::Code::Exit, nullptr});
    Open('B');
    // B was asked for after the exit event and is not entered any more; A is left and the stack
    // ends empty.
    EXPECT_EQ(Frame(), "A-");
    EXPECT_EQ(stack.GetCount(), 0);
}

}  // namespace
}  // namespace vorel
