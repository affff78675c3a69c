/*
 * Plays the library's windows, lists and text dialogs as a player would, with made-up key, mouse,
 * finger and controller events, and checks the answers and the screens left open. An application
 * without a visible window is stepped frame by frame on a manual clock. Its callbacks poll the
 * input, run the screen stack over a counting game and paint it. Windows refuse input shortly
 * after a change, so the tests let frames pass before they act. The later tests add the host's own
 * dialog, which holds the game still while it is open.
 */
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "engine/drawing/RecordingRenderer.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/files/Resources.h"
#include "engine/program/Application.h"
#include "engine/program/Clock.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/HostDialog.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/device/dialogs/SelectionListScreen.h"
#include "library/device/dialogs/TextEntryValidation.h"
#include "library/device/dialogs/WebPageView.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pad/AchievementTestScreen.h"
#include "library/device/pad/PadInput.h"
#include "library/device/pad/PadLayoutNoticeScreen.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/HostBridge.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/letters/TextListener.h"
#include "library/host/AppHost.h"
#include "library/host/PlatformServiceTestScreen.h"
#include "library/host/PlatformStartScreen.h"
#include "library/host/ServiceLists.h"
#include "library/services/notices/AchievementManager.h"
#include "library/storage/files/PrefsStore.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/text/languages/TextResources.h"
#include "tests/EnvironmentGuard.h"
#include "tests/MainThreadGuard.h"
#include "tests/SystemEvents.h"
#include "tests/TemporaryFolder.h"
#include "tests/TextBytes.h"

namespace vorel {
namespace {

// The screen at the bottom of the stack. Its count of steps shows whether the game runs on or is
// held up by what lies over it.
class Game : public LibraryScreen {
public:
    Game() : LibraryScreen(1) {}
    bool OnStep() override {
        ++steps;
        return true;
    }
    int steps = 0;
};

/// The library's windows over a game, worked by a player.
class LibraryWindows : public testing::Test, protected SystemEvents, private engine::Host {
protected:
    LibraryWindows() {
        AnchoredImageDrawing::LoadPack();
        layer.AddView(view);
        device.SetInputLayer(&layer);
        stack.Push(game);
        application.SetFrameRate(0);
        application.Start(*this);
        Frame(3);
    }
    // The application calls this object as its host, so it is ended first, while the fixture is
    // still whole.
    ~LibraryWindows() override {
        application.End();
        AnchoredImageDrawing::SetPack(nullptr);
    }

    void Frame(int count = 1) {
        while (count-- > 0) {
            // Time passes before the step, so a frame finds 50 milliseconds gone. Settle thus
            // stands for 200 milliseconds.
            clock.Advance(50);
            application.StepFrame();
        }
    }
    /// Until windows take input again after a change.
    void Settle() { Frame(4); }

    // Press and release reach the same frame, so a key has to count even when it is never held
    // over a frame.
    void Tap(SDL_Keycode key) {
        Key(key, true);
        Key(key, false);
        Frame(3);
    }
    // Unlike a key, the button is held over a whole frame, so that the pad's update in OnUpdate
    // meets it pressed.
    void TapPad(uint8_t button) {
        Pad(button, true);
        Frame();
        Pad(button, false);
        Frame(3);
    }
    // Gives the middle of a button's touch region in pixels of the window. The region's number is
    // the button's index joined with the cursor group. Without such a region the answer is the
    // corner {5, 5}, where the tests also click to miss every button, so a missing button shows as
    // a wrong answer and not as a crash.
    IntPair PlaceOf(int32_t button) const {
        const auto region = view->FindActiveRegion(2, WidgetScreen::CursorGroup | button);
        if (!region) return {5, 5};
        return view->LayoutToScreen(region->x + region->w / 2, region->y + region->h / 2);
    }
    void Click(IntPair place) {
        Mouse(SDL_BUTTON_LEFT, true, place.x, place.y);
        Frame();
        Mouse(SDL_BUTTON_LEFT, false, place.x, place.y);
        Frame(3);
    }
    void Touch(IntPair place) {
        // SDL gives finger positions as fractions of the window: the pixel {640, 360} becomes 0.5
        // and 0.5.
        const float x = static_cast<float>(place.x) / 1280, y = static_cast<float>(place.y) / 720;
        Finger(SDL_FINGERDOWN, 1, x, y);
        Frame(2);
        Finger(SDL_FINGERUP, 1, x, y);
        Frame(4);
    }

    // Returns when the window takes input, so the caller can answer at once.
    Ref<LibraryMessageWindow> Ask(int32_t kind, const Text& labels = nullptr) {
        const auto window = LibraryMessageWindow::Show(kind, u"Station", u"Shall it open?", labels);
        Settle();
        return window;
    }
    int32_t GetTopId() const { return stack.GetTop() ? stack.GetTop()->GetId() : -1; }

    struct View : InputEvents {
        explicit View(ScreenStack& stack) : stack(stack) {}
        void DrawContent(Graphics2D& g) override {
            // The scale is set before it is read back as the zoom, so that the drawing and the
            // touch regions of this view agree and LayoutToScreen finds the buttons where they are
            // drawn.
            SetScale(Display::GetLayoutScale());
            g.SetZoom(GetScale());
            stack.DrawAll(g);
        }
        void HandleEvent(const InputEvent&) override {}
        ScreenStack& stack;
    };

    // Comes first so that the members below are built and destroyed under manual time. The stack
    // likewise stands before the view, which keeps a reference to it.
    engine::ManualClock clock{1'000'000};
    const MainThreadGuard mainThread;
    engine::Application application{{.size = {1280, 720}, .visible = false}};
    DeviceCanvas device;
    ScreenStack stack;
    InputLayer layer;
    const Ref<View> view = MakeRef<View>(stack);
    const Ref<Game> game = MakeRef<Game>();

private:
    void OnUpdate() override {
        // Pad and keys are read before the stack runs, so the screens act on a press in the same
        // frame.
        PadInput::Update();
        KeyPoll::Poll();
        stack.RunFrame();
    }
    void OnTouch() override { device.touches.HandleTouches(); }
    bool OnRepaint() override { return stack.Paint(); }
};

TEST_F(LibraryWindows, AMessageIsAnsweredWithAnyDevice) {
    constexpr int32_t Yes = LibraryMessageWindow::Yes, No = LibraryMessageWindow::No,
                      Cancelled = LibraryMessageWindow::Cancelled;
    // Two buttons, with Yes marked at first. Steps wrap around: Left goes to No, Left again to
    // Yes, and the A key, which counts as Left, to No. Each case gets a new window, so no mark is
    // carried over.
    const struct {
        const char* name;
        std::function<void()> answer;
        int32_t expected;
    } cases[] = {
        {"Return", [&] { Tap(SDLK_RETURN); }, Yes},
        {"to the right", [&] { Tap(SDLK_RIGHT), Tap(SDLK_SPACE); }, No},
        {"around the end", [&] { Tap(SDLK_LEFT), Tap(SDLK_LEFT), Tap(SDLK_a), Tap(SDLK_RETURN); }, No},
        {"Escape", [&] { Tap(SDLK_ESCAPE); }, Cancelled},
        {"Backspace", [&] { Tap(SDLK_BACKSPACE); }, Cancelled},
        {"click", [&] { Click(PlaceOf(1)); }, No},
        {"click beside them",
         [&] {
             // A click that misses the buttons neither closes the window nor moves the mark, so
             // Return still answers Yes.
             Click({5, 5}), Tap(SDLK_RETURN);
         },
         Yes},
        {"touch", [&] { Touch(PlaceOf(1)); }, No},
        {"pad", [&] { TapPad(SDL_CONTROLLER_BUTTON_A); }, Yes},
        {"pad to the right",
         [&] { TapPad(SDL_CONTROLLER_BUTTON_DPAD_RIGHT), TapPad(SDL_CONTROLLER_BUTTON_A); },
         No},
        {"pad back", [&] { TapPad(SDL_CONTROLLER_BUTTON_B); }, Cancelled},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const auto window = Ask(3);
        EXPECT_EQ(window->GetResult(), LibraryMessageWindow::Open);
        c.answer();
        EXPECT_EQ(window->GetResult(), c.expected);
        // An answered window has to be gone at once, without another Settle.
        EXPECT_EQ(stack.GetTop(), game);
    }

    const auto notice = Ask(0);
    Touch({5, 5});
    EXPECT_EQ(notice->GetResult(), LibraryMessageWindow::Confirmed) << "a single button is everywhere";
}

TEST_F(LibraryWindows, EveryButtonHasAnAnswer) {
    // The answers stand in the order of the buttons, whose labels are split at tabs. A third label
    // on kind 3 repeats the answer 8, both buttons of kind 1 give 1, and kind 5 with its own
    // labels gives the plain index 0, 1 or 2.
    const struct {
        int32_t kind;
        Text labels;
        std::vector<int32_t> answers;
    } cases[] = {
        {0, nullptr, {1}},
        {2, u"", {1}},
        {3, nullptr, {4, 8}},
        {3, u"Buy\tSell\tLater", {4, 8, 8}},
        {4, nullptr, {4, 8, 16}},
        {1, u"Now\tLater", {1, 1}},
        {5, nullptr, {1}},
        {5, u"A\tB\tC", {0, 1, 2}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.kind << " " << c.labels);
        for (size_t button = 0; button < c.answers.size(); ++button) {
            const auto window = Ask(c.kind, c.labels);
            // The first button is marked at the start, so the button with index 2 is two steps to
            // the right.
            for (size_t i = 0; i < button; ++i) Tap(SDLK_RIGHT);
            Tap(SDLK_RETURN);
            EXPECT_EQ(window->GetResult(), c.answers[button]);
        }
    }
}

TEST_F(LibraryWindows, LongLabelsStandBelowEachOther) {
    const auto window = Ask(3, u"Mit der Sicherung weiterspielen\tAbbrechen");
    // The labels are too wide for one row, so the buttons share their x and the second lies lower.
    // The mark then has to move with Down.
    EXPECT_EQ(PlaceOf(0).x, PlaceOf(1).x);
    EXPECT_LT(PlaceOf(0).y, PlaceOf(1).y);
    Tap(SDLK_DOWN);
    Tap(SDLK_RETURN);
    EXPECT_EQ(window->GetResult(), LibraryMessageWindow::No);
}

TEST_F(LibraryWindows, ADialogTellsTheAnswerWhenItsWindowHasClosed) {
    std::string answers;
    const auto show = [&](int32_t kind, MessageDialog::Listener then = nullptr) {
        const auto dialog = MessageDialog::Create(kind, u"Station");
        dialog->SetMessage(u"Shall it open?");
        dialog->ShowWithListener([&answers, then](int32_t result) {
            answers += std::to_string(result) + " ";
            if (then) then(result);
        });
    };

    // The listener opens the next dialog from inside the first one's answer, which must not
    // disturb the closing of the first window. Yes gives 4, and the single button of the second
    // dialog gives 1.
    show(3, [&](int32_t) { show(0); });
    Settle();
    const auto cover = MakeRef<Game>();
    stack.PostOpen(cover);
    Settle();
    EXPECT_EQ(answers, "") << "another screen on top is no answer";
    cover->Close();
    Settle();
    Tap(SDLK_RETURN);
    EXPECT_EQ(answers, "4 ");
    // The second dialog was opened just now by the listener and needs its own time before it takes
    // input.
    Settle();
    EXPECT_EQ(GetTopId(), LibraryMessageWindow::Id);
    Tap(SDLK_RETURN);
    EXPECT_EQ(answers, "4 1 ");
    EXPECT_FALSE(MessageDialog::GetCurrent());

    show(3);
    stack.GetTop()->Close();  // before it could be answered
    Settle();
    // A window closed without an answer still calls the listener, with -1, so whoever waits for it
    // is not left hanging.
    EXPECT_EQ(answers, "4 1 -1 ");

    const int steps = game->steps;
    // With no dialog left, the game gets one step for each frame again.
    Frame(5);
    EXPECT_EQ(game->steps, steps + 5);
}

TEST_F(LibraryWindows, ADialogShowsItsOwnButtonsAndLinesButNotItsLink) {
    const auto dialog = MessageDialog::Create(LibraryMessageWindow::YesOrNo, u"Station");
    // The backslash and the n are two characters here, which the dialog itself turns into a line
    // break. What follows the separator is the link and must not be drawn.
    dialog->SetMessage(u"One\\nTwo" + MessageDialog::LinkSeparator + u"https://example.org/");
    dialog->buttons = {u"Open", u"Wait"};
    // ShowModal doesn't wait here: it returns -1 while the window stays open, and the texts are
    // read from the frames after it.
    EXPECT_EQ(dialog->ShowModal(), -1);
    Settle();

    std::set<Text> shown;
    // The cast relies on this application drawing into a RecordingRenderer. A set is enough,
    // because only the texts matter and not how often they are drawn.
    for (const auto& call :
         static_cast<engine::RecordingRenderer&>(application.GetWindow().GetRenderer()).Calls())
        if (!call.letters.empty()) shown.emplace(call.label.text);
    EXPECT_EQ(shown, (std::set<Text>{u"Station", u"One", u"Two", u"Open", u"Wait"}));
}

TEST_F(LibraryWindows, TheExitQuestionLeadsToTheEndOrBack) {
    const auto askToQuit = [&] {
        // Going back from the last screen opens the question instead of closing the game. The cast
        // gives null if something else is on top.
        stack.RequestBack();
        Settle();
        return std::dynamic_pointer_cast<LibraryMessageWindow>(stack.GetTop());
    };
    ASSERT_TRUE(askToQuit());
    Tap(SDLK_RIGHT);
    Tap(SDLK_RETURN);
    EXPECT_EQ(stack.GetTop(), game);

    // AnswerClosing on a plain notice closes just that notice. On the question about the end, as
    // below, it empties the whole stack.
    Ask(0)->AnswerClosing();
    Settle();
    EXPECT_EQ(stack.GetTop(), game) << "that was no question about the end";

    askToQuit()->AnswerClosing();
    Settle();
    EXPECT_EQ(stack.GetCount(), 0);
}

TEST_F(LibraryWindows, TenPressesOfZeroDeleteDamagedSaves) {
    SaveDataFile::InitDefaultStorage();
    SaveDataFile::SaveData(0, 0, Bytes(3));
    const auto window = Ask(0);
    // The zero of the main keys and that of the keypad add to the same count. After nine mixed
    // presses the save must still exist, and the tenth deletes it.
    for (int i = 0; i < 9; ++i) Tap(i % 2 == 0 ? SDLK_0 : SDLK_KP_0);
    EXPECT_TRUE(SaveDataFile(0).Exists(0));
    Tap(SDLK_0);
    EXPECT_FALSE(SaveDataFile(0).Exists(0));
    // The zeros are no answer, so the message stays.
    EXPECT_TRUE(window->IsOpen());
}

TEST_F(LibraryWindows, ThePadDeletesNoSaves) {
    SaveDataFile::InitDefaultStorage();
    SaveDataFile::SaveData(0, 0, Bytes(3));
    Ask(0);
    // Twelve pulls are more than the ten presses that delete the saves from the keyboard, so a
    // trigger that counted as a zero would be noticed.
    for (int i = 0; i < 12; ++i) {
        Trigger(SDL_CONTROLLER_AXIS_TRIGGERLEFT, true);
        Frame(2);
        Trigger(SDL_CONTROLLER_AXIS_TRIGGERLEFT, false);
        Frame(3);
    }
    EXPECT_TRUE(SaveDataFile(0).Exists(0));
}

TEST_F(LibraryWindows, ThePlatformsListHandsItsAnswerOverOnce) {
    for (const SDL_Keycode key : {SDLK_RETURN, SDLK_ESCAPE}) {
        SelectionListScreen::ShowListDialog({u"English", u"Deutsch"}, 1);
        Settle();
        EXPECT_EQ(GetTopId(), SelectionListScreen::Id);
        Tap(key);
        // Return hands over the marked index 1, and Escape hands over nothing. Reading the result
        // also takes it away, which is why the same call is empty the second time.
        EXPECT_EQ(SelectionListScreen::GetListDialogResult(),
                  key == SDLK_RETURN ? std::optional(1) : std::nullopt);
        EXPECT_FALSE(SelectionListScreen::GetListDialogResult());
    }
}

TEST_F(LibraryWindows, AListIsChosenFrom) {
    using Keys = std::vector<SDL_Keycode>;
    // Three items stand in one column, so Up from 0 wraps to 2. Seven stand in two columns, so
    // Down adds two and leads from 1 to 3, and Right from the last, 6, wraps to 0. With nothing
    // marked the first item is taken. An empty list has nothing to choose, so Return leaves it
    // open and Escape gives -1.
    const struct {
        const char* name;
        size_t items;
        int32_t marked;
        Keys keys;
        int32_t expected;
    } cases[] = {
        {"the present one", 3, 1, {SDLK_RETURN}, 1},
        {"up around the end", 3, 0, {SDLK_UP, SDLK_RETURN}, 2},
        {"two columns, a row down", 7, 1, {SDLK_DOWN, SDLK_RETURN}, 3},
        {"right of the last", 7, 6, {SDLK_RIGHT, SDLK_RETURN}, 0},
        {"back", 3, 1, {SDLK_DOWN, SDLK_ESCAPE}, -1},
        {"none is present", 3, -1, {SDLK_RETURN}, 0},
        {"no items", 0, 0, {SDLK_UP, SDLK_RETURN, SDLK_ESCAPE}, -1},
    };
    const auto open = [&](size_t items, int32_t marked) {
        // The items are equal copies of one label, since the answer is an index.
        const auto list = MakeRef<SelectionListScreen>(std::vector<Text>(items, Text(u"Deutsch")), marked);
        stack.PostOpen(list);
        Settle();
        return list;
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const auto list = open(c.items, c.marked);
        for (const SDL_Keycode key : c.keys) Tap(key);
        EXPECT_EQ(list->GetAnswer(), c.expected);
        EXPECT_EQ(stack.GetTop(), game);
    }

    const auto list = open(9, 0);
    Click(PlaceOf(5));
    EXPECT_EQ(list->GetAnswer(), 5);
}

// Gathers the letters drawn while it exists. It is not handed to anyone, so being constructed is
// enough for it to be told.
struct ShownLetters : TextListener {
    void OnLetters(std::u16string_view letters, const FloatRect&) override { all += letters; }
    void OnCut(const Text&) override {}
    void OnShrunk(const Text&, int32_t) override {}

    std::u16string all;
};

TEST_F(LibraryWindows, ThePointerIsExplainedByWhatMovesIt) {
    Tap(SDLK_p);
    Settle();
    // Created after the window has settled, so it holds the letters of the one frame below.
    ShownLetters shown;
    Frame();
    EXPECT_NE(shown.all.find(u"arrow keys"), std::u16string::npos);
    EXPECT_EQ(shown.all.find(u"pad"), std::u16string::npos);
}

TEST_F(LibraryWindows, ThePointerOfThePadIsExplainedOnce) {
    // The notice has to be on top in the first round and must not come up again in the second.
    for (const bool isFirst : {true, false}) {
        Tap(SDLK_p);
        Settle();
        EXPECT_EQ(GetTopId() == PadLayoutNoticeScreen::Id, isFirst);
        Tap(SDLK_p);  // back to the keys, which also ends the notice
        Settle();
        EXPECT_EQ(stack.GetTop(), game);
    }
}

TEST_F(LibraryWindows, TheStartAsksWhoeverIsNotSignedIn) {
    const auto start = MakeRef<PlatformStartScreen>(game);
    stack.Push(start);
    Settle();
    // The stage is set directly, so no platform has to lead the screen there. No opens the
    // explanation, closing that asks again, and Yes uncovers the game.
    start->SetStage(PlatformStartScreen::Stage::AskingToGoOn);
    Settle();
    Tap(SDLK_RIGHT);
    Tap(SDLK_RETURN);
    EXPECT_EQ(start->GetStage(), PlatformStartScreen::Stage::ExplainingSignIn);
    Settle();
    Tap(SDLK_RETURN);  // understood
    Settle();
    EXPECT_EQ(start->GetStage(), PlatformStartScreen::Stage::AskingToGoOn);
    Tap(SDLK_RETURN);
    Settle();
    EXPECT_EQ(stack.GetTop(), game);
}

TEST_F(LibraryWindows, TheStartWaitsForThePlatformAndOffersItsUpdate) {
    // Registers itself as the host for this test and takes itself back at the end of the scope.
    // The tests change its fields to play the platform's progress.
    struct Platform : HostBridge {
        Platform() { Set(this); }
        ~Platform() override { Set(nullptr); }
        bool IsReady() override { return isReady; }
        std::optional<bool> HasNewerVersion() override { return hasNewer; }
        bool IsListServiceAvailable() override { return true; }
        void SyncProgress() override { ++syncs; }

        bool isReady = false;
        std::optional<bool> hasNewer;
        int syncs = 0;
    } platform;
    using Stage = PlatformStartScreen::Stage;
    const auto startAt = [&](Stage stage) {
        const auto start = MakeRef<PlatformStartScreen>(game);
        stack.Push(start);
        Settle();
        // The stage is set after the screen has settled, so that its own first steps don't move it
        // on.
        start->SetStage(stage);
        return start;
    };

    startAt(Stage::AwaitingPlatform);
    // Twenty frames, a second of manual time, must not make the screen give up on a platform that
    // isn't ready.
    Frame(20);
    EXPECT_EQ(GetTopId(), PlatformStartScreen::Id);
    platform.isReady = true;
    Frame(8);
    EXPECT_EQ(stack.GetTop(), game);

    // The counter is not reset between the rounds: the result 0 syncs once, and the failed -1 adds
    // no sync, so it is 1 both times. The game is reached either way.
    for (const int32_t statistics : {0, -1}) {  // the second has failed
        startAt(Stage::FadingIn)->OnPlatformResult(statistics);
        Frame(16);
        EXPECT_EQ(stack.GetTop(), game);
        EXPECT_EQ(platform.syncs, 1);
    }

    const auto refused = startAt(Stage::OfferingSignIn);
    refused->Ask(LibraryMessageWindow::YesOrNo, u"Sign in?");
    Settle();
    // The second button is No, which leads to the question whether to go on without signing in.
    Click(PlaceOf(1));
    Settle();
    EXPECT_EQ(refused->GetStage(), Stage::AskingToGoOn);
    Tap(SDLK_RETURN);
    Frame(8);

    // The version is still unknown as long as the optional is empty, so the screen waits. Once
    // there is a newer one it asks, and accepting the update closes the game too.
    startAt(Stage::CheckingVersion);
    Frame(8);
    EXPECT_EQ(GetTopId(), PlatformStartScreen::Id);
    platform.hasNewer = true;
    Frame(8);
    Tap(SDLK_RETURN);
    Settle();
    EXPECT_EQ(stack.GetCount(), 0);
}

TEST_F(LibraryWindows, TheServiceMenuComesBackFromAList) {
    const auto menu = MakeRef<PlatformServiceTestScreen>();
    stack.PostOpen(menu);
    Settle();
    menu->SetView(PlatformServiceTestScreen::View::FetchedValues);
    // Counts are taken after the view has changed, so that the five frames are compared from a
    // known point.
    const int32_t steps = menu->GetStepCount(), draws = menu->GetDrawCount();
    Frame(5);
    EXPECT_EQ(menu->GetStepCount(), steps + 5);
    EXPECT_EQ(menu->GetDrawCount(), draws + 5);
    // Type 2 is the type of region that PlaceOf looks for, so no button of the hidden menu can be
    // hit.
    EXPECT_FALSE(view->FindActiveRegionOfType(2)) << "the menu is not to be touched";
    // Escape leaves the list of values but not the screen, so the menu is still on top.
    Tap(SDLK_ESCAPE);
    EXPECT_EQ(menu->GetView(), PlatformServiceTestScreen::View::Menu);
    EXPECT_EQ(stack.GetTop(), menu);
}

TEST_F(LibraryWindows, AnActiveComponentHasTheBackKeyFirst) {
    WebPageView usual, component(nullptr, WebPageView::Kind::Component);
    component.Open(u"no address");
    usual.Open(u"no address");
    stack.HandleBackKey(false);
    EXPECT_FALSE(component.IsEnded());
    // Being active decides, not the order of opening: the back key passes the component over
    // before this call and ends it afterwards, while the other page stays.
    component.SetActive(true);
    stack.HandleBackKey(false);
    EXPECT_TRUE(component.IsEnded());
    EXPECT_FALSE(usual.IsEnded());
}

TEST_F(LibraryWindows, AMessageHasRoomForEachLineOfSmallerLetters) {
    GameConfig::LanguageIndex = 1;
    TextResources::Reset();
    // The test means nothing unless this language uses the reduced font, so it stops here
    // otherwise.
    ASSERT_TRUE(TextStyle().ShouldReduceFont());
    const auto window = LibraryMessageWindow::Show(LibraryMessageWindow::YesOrNo, u"", u"a\nb\nc\nd\ne");
    Settle();
    const IntPair button = PlaceOf(0);
    // The size asked for is 58 + 5 * 16 = 138 high. If the window had chosen another height by
    // itself, the button would move.
    window->SetSize(200, 58 + 5 * 16);  // the frame, and five lines with their spacing
    Settle();
    EXPECT_EQ(PlaceOf(0).y, button.y);
    // Both the settings and the loaded texts are static, so both are put back.
    GameConfig::SetDefaults();
    TextResources::Reset();
}

TEST_F(LibraryWindows, DevelopersReachAchievementsAndServices) {
    const Text ids[] = {u"first", u"second"};
    AchievementManager::Init(ids);
    stack.PostOpen(MakeRef<AchievementTestScreen>());
    Settle();
    // Down moves to the second achievement, so index 1 is reached and index 0 is not.
    Tap(SDLK_DOWN);
    Tap(SDLK_RETURN);
    EXPECT_TRUE(AchievementManager::IsAchieved(1) && !AchievementManager::IsAchieved(0));
    Click(PlaceOf(0));
    EXPECT_TRUE(AchievementManager::IsAchieved(0));
    PrefsStore::SetInt(u"link.used", 1);
    Tap(SDLK_UP);  // around to the last row
    Tap(SDLK_RETURN);
    EXPECT_EQ(PrefsStore::GetInt(u"link.used"), 0);
    // One row further up lies the entry that takes back the achievements.
    Tap(SDLK_UP);
    Tap(SDLK_RETURN);
    EXPECT_FALSE(AchievementManager::IsAchieved(0) || AchievementManager::IsAchieved(1));
    Tap(SDLK_ESCAPE);
    // The manager is static, so it is emptied for the tests that follow.
    AchievementManager::Init({});

    stack.PostOpen(MakeRef<PlatformServiceTestScreen>());
    Settle();
    Tap(SDLK_RIGHT);  // there is no entry to change to
    Tap(SDLK_RETURN);
    Settle();
    EXPECT_EQ(GetTopId(), LibraryMessageWindow::Id);
    Tap(SDLK_RETURN);
    Tap(SDLK_ESCAPE);
    EXPECT_EQ(stack.GetTop(), game);
}

TEST_F(LibraryWindows, TheServiceMenuWorksAPlatformThatHasTheServices) {
    struct Platform : HostBridge {
        Platform() { Set(this); }
        ~Platform() override { Set(nullptr); }
        bool IsListServiceAvailable() override { return true; }
        // What the menu asks of the platform is written down in the order of the calls, so a
        // single string checks both the calls and their sequence.
        void ShowListService(ListService service) override {
            heard += service == ListService::Values ? "values " : "goals ";
        }
        void SyncProgress() override { heard += "sync "; }
        void SubmitToListService(ListService, const Text& name, int64_t) override {
            heard += name.ToUtf8() + ' ';
        }
        void RequestValues(const Text& names) override { heard += names.ToUtf8() + "? "; }
        int32_t GetValuesResult() override { return result; }

        std::string heard;
        int32_t result = -1;
    } platform;
    ValueList::Load({u"1\tcoins", u"2\tfloors"});
    ProgressList::Load({u"1\tlift"});
    stack.PostOpen(MakeRef<PlatformServiceTestScreen>());
    Settle();

    Click(PlaceOf(0));
    Tap(SDLK_RIGHT);
    // Entry 0 has opened the values, and Right has changed the chosen value from coins to floors.
    // Entry 2 submits floors, 3 opens the goals, 4 syncs and 5 reports lift. The second click on 5
    // adds nothing, and 1 asks for both values.
    for (const int32_t item : {2, 3, 4, 5, 5, 1}) Click(PlaceOf(item));
    EXPECT_EQ(platform.heard, "values floors goals sync lift coins,floors? ") << "a goal is reached once";
    EXPECT_EQ(GetTopId(), PlatformServiceTestScreen::Id);
    // As long as the result is -1 the request is pending and the menu stays on top. With 0 the
    // answer is shown in a message.
    platform.result = 0;
    Settle();
    EXPECT_EQ(GetTopId(), LibraryMessageWindow::Id);

    ValueList::Load(Array<Text>(0));
    ProgressList::Load(Array<Text>(0));
}

TEST_F(LibraryWindows, DevelopersExportTheTextsFromAList) {
    const TemporaryFolder folder;
    // Sends the exported file into the temporary folder and not into the data of the user who runs
    // the tests.
    const EnvironmentGuard data("XDG_DATA_HOME", folder.Path().c_str());
    const auto list = MakeRef<SelectionListScreen>(std::vector<Text>{u"English"}, 0);
    stack.PostOpen(list);
    Settle();
    {
        const TemporaryFolder content;
        // The shipped content is copied first, so that replacing the folder changes the texts and
        // leaves its other files in reach.
        std::filesystem::copy(engine::Folders::Shipped(), content.Path());
        engine::Files::Write(content / "texts.csv", ToBytes("1,t,0-0,Mind the gap").Span());
        const EnvironmentGuard shipped("CONCOURSE_CONTENT", content.Path().c_str());
        // The resources have to be told that the folder has changed. The same call after the block
        // leads them back, once the guard has restored the environment.
        engine::Resources::Refresh();
        device.keys.InjectKey(VirtualKey::Soft1);
        Settle();
    }
    engine::Resources::Refresh();
    EXPECT_EQ(GetTopId(), LibraryMessageWindow::Id) << "tells where";
    EXPECT_TRUE(list->IsOpen());
    const auto file = engine::Files::Read(engine::Folders::Data() / "exports/translations.csv");
    ASSERT_TRUE(file);
    EXPECT_NE(ToString(Bytes::Of(*file)).find("Mind the gap"), std::string::npos);
}

TEST_F(LibraryWindows, AMessageCanBeGivenItsSize) {
    const auto window = Ask(LibraryMessageWindow::YesOrNo);
    const IntPair before = PlaceOf(1);
    window->SetSize(300, 200);
    Settle();
    EXPECT_EQ(PlaceOf(1).x, before.x) << "the buttons stay around the middle";
    // The extra height pushes the row of buttons down, while its middle stays put.
    EXPECT_GT(PlaceOf(1).y, before.y + 50);
}

/// The player types a name, in the host's dialog.
class TextEntry : public LibraryWindows {
protected:
    void Begin(const Text& name, int32_t maxLength = 10) {
        // Forgets the answer of an earlier round, so a case can't pass on an old one.
        result.reset();
        const auto entry = MakeRef<TextEntryValidation>(Text(u"Name"), name, maxLength);
        entry->Begin(device, [this](const Text& entered) { result = entered; });
        Frame(3);
        EXPECT_NE(HostDialog::GetOpenMode(), 0);
    }
    void Enter(const char* typed) {
        Type(typed);
        Frame();
    }
    Text GetText() { return host.GetDialog().GetDialogText(); }
    /// In units of the dialog, from its corner.
    static IntPair PlaceInDialog(int32_t x, int32_t y) { return {640 - 324 + 3 * x, 360 - 126 + 3 * y}; }

    AppHost host;
    // Empty until the dialog has been answered. A null text inside it means that the player
    // cancelled.
    std::optional<Text> result;
};

TEST_F(TextEntry, TakesWhatIsTypedAndComposed) {
    Begin(u"Ost");
    const int steps = game->steps;
    Tap(SDLK_END);
    Enter("bahn");
    Compose("ho");
    Frame();
    // While something is being composed, Return doesn't answer the dialog, and the unfinished
    // letters are not part of the text.
    Tap(SDLK_RETURN);  // belongs to the system's input method
    EXPECT_EQ(GetText(), u"Ostbahn");
    Compose("");
    Enter("😀");
    // The cursor steps over the emoji as one sign, although it takes two UTF-16 units. Backspace
    // then removes the n before it and Delete the whole emoji, which leaves Ostbah.
    Tap(SDLK_LEFT);
    Tap(SDLK_BACKSPACE);
    Tap(SDLK_DELETE);
    EXPECT_EQ(GetText(), u"Ostbah");
    Tap(SDLK_HOME);
    Enter("w");  // no step of any cursor
    EXPECT_EQ(GetText(), u"wOstbah");
    EXPECT_EQ(game->steps, steps);
    EXPECT_FALSE(result);

    Tap(SDLK_RETURN);
    // A changed name comes back with a \b behind it, while an untouched one, as in the test with
    // any device, comes back bare.
    EXPECT_EQ(result, Text(u"wOstbah\b"));
    Settle();
    EXPECT_GT(game->steps, steps);
}

TEST_F(TextEntry, TheFirstLetterReplacesTheOldName) {
    // The old name is marked as a whole at first. A letter, a composition, Backspace or Delete
    // replaces all of it, while End, Left or a click just drops the mark and sets the place for
    // the new letters. The click falls on {640 - 324 + 3 * 190, 360 - 126 + 3 * 42} = {886, 360}.
    const struct {
        const char* name;
        std::function<void()> first;
        Text expected;
    } cases[] = {
        {"a letter", [] {}, u"Süd"},
        {"an input method",
         [&] {
             Compose("s");
             Frame();
             Compose("");
         },
         u"Süd"},
        {"Backspace", [&] { Tap(SDLK_BACKSPACE); }, u"Süd"},
        {"Delete", [&] { Tap(SDLK_DELETE); }, u"Süd"},
        {"End", [&] { Tap(SDLK_END); }, u"OstSüd"},
        {"Left", [&] { Tap(SDLK_LEFT); }, u"SüdOst"},
        {"a click behind it", [&] { Click(PlaceInDialog(190, 42)); }, u"OstSüd"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Begin(u"Ost");
        c.first();
        Enter("Süd");
        EXPECT_EQ(GetText(), c.expected);
        Tap(SDLK_ESCAPE);
        Settle();
    }
}

TEST_F(TextEntry, LeavesTheKeysToAnInputMethod) {
    Begin(u"Ann");
    // While the switch is on, Return is left to the input method, so the dialog stays unanswered.
    HostDialog::SetNavigationSwitch(true);
    Tap(SDLK_RETURN);
    EXPECT_FALSE(result);
    HostDialog::SetNavigationSwitch(false);
    Tap(SDLK_RETURN);
    EXPECT_TRUE(result);
}

TEST_F(TextEntry, IsAnsweredWithAnyDevice) {
    // Down leads from the text to Cancel, and Right from there to OK. The click on OK falls on
    // {796, 450} and the touch on Cancel on {496, 450}.
    const struct {
        const char* name;
        std::function<void()> answer;
        Text expected;
    } cases[] = {
        {"Return", [&] { Tap(SDLK_RETURN); }, u"Ost"},
        {"Escape", [&] { Tap(SDLK_ESCAPE); }, nullptr},
        {"over Cancel to OK", [&] { Tap(SDLK_DOWN), Tap(SDLK_RIGHT), Tap(SDLK_RETURN); }, u"Ost"},
        {"Cancel", [&] { Tap(SDLK_DOWN), Tap(SDLK_RETURN); }, nullptr},
        {"click on OK", [&] { Click(PlaceInDialog(160, 72)); }, u"Ost"},
        {"touch on Cancel", [&] { Touch(PlaceInDialog(60, 72)); }, nullptr},
        {"pad", [&] { TapPad(SDL_CONTROLLER_BUTTON_A); }, u"Ost"},
        {"pad back", [&] { TapPad(SDL_CONTROLLER_BUTTON_B); }, nullptr},
    };
    for (const bool padMovesPointer : {false, true}) {
        for (const auto& c : cases) {
            SCOPED_TRACE(testing::Message() << c.name << (padMovesPointer ? ", with the pad's pointer" : ""));
            Begin(u"Ost");
            c.answer();
            EXPECT_EQ(result, c.expected);
            EXPECT_EQ(stack.GetTop(), game) << "the answer reached the game, too";
            Settle();
        }
        device.cursor.CycleCursorMode();
        Settle();
        // Changing the cursor's mode can open a notice over the game, which would spoil the checks
        // of the next round.
        while (stack.GetTop() != game) {
            stack.CloseTop();
            Settle();
        }
    }
    device.cursor.CycleCursorMode();
}

TEST_F(TextEntry, TellsWhatIsWrongAndAsksAgain) {
    Begin(u"", 5);
    // Eight letters can be typed although five are allowed: the length is checked when the name is
    // confirmed, not while typing.
    Enter("WWWWWWWW");
    Tap(SDLK_RETURN);
    Settle();
    EXPECT_EQ(GetTopId(), LibraryMessageWindow::Id);
    Tap(SDLK_RETURN);
    Settle();
    ASSERT_EQ(HostDialog::GetOpenMode(), HostDialog::TypingText);
    // The dialog opens again with the refused text and without marking it, so four Backspaces
    // leave 8 - 4 = 4 letters and not an empty line.
    for (int i = 0; i < 4; ++i) Tap(SDLK_BACKSPACE);
    Tap(SDLK_RETURN);
    EXPECT_EQ(result, Text(u"WWWW\b"));
}

TEST_F(TextEntry, TheHostAlsoLetsThePlayerChoose) {
    HostDialog& dialog = host.GetDialog();
    // The choice has three buttons with the answers 4, 8 and 16. Unlike the library's message
    // window, the mark stops at the last one, and Escape takes the marked button instead of
    // cancelling. The click falls on the middle button, at y 360 - 174 + 3 * 104 = 498.
    const struct {
        const char* name;
        std::function<void()> answer;
        int32_t expected;
    } cases[] = {
        {"the first", [&] { Tap(SDLK_RETURN); }, 4},
        {"no further than the last",
         [&] { Tap(SDLK_RIGHT), Tap(SDLK_RIGHT), Tap(SDLK_RIGHT), Tap(SDLK_RETURN); },
         16},
        {"click",
         [&] {
             Click({640, 360 - 174 + 3 * 104});
         },
         8},
        {"Escape takes the present one", [&] { Tap(SDLK_RIGHT), Tap(SDLK_ESCAPE); }, 8},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        dialog.OpenChoiceDialog(4, u"Station", u"Shall it open?", nullptr);
        const int steps = game->steps;
        Frame(2);
        // The host's dialog holds the game still, though it is not a screen on the stack.
        EXPECT_EQ(game->steps, steps);
        c.answer();
        EXPECT_EQ(dialog.GetMode(), HostDialog::Closed);
        EXPECT_EQ(dialog.GetDialogResult(), c.expected);
        Settle();
    }
}

}  // namespace
}  // namespace vorel
