/*
 * Feeds pointer samples into an InputLayer and compares the events that one pass delivers with a
 * text. A test sets what its view draws and calls Redraw, since a pass can only hit regions of the
 * picture drawn last. Mouse and Touches queue samples; Frame then polls the layer, draws the next
 * picture and returns the view's notes. Later tests add a second view, screens on a stack or the
 * pool of region options to the same path.
 */
#include <gtest/gtest.h>

#include <stdexcept>
#include <string>
#include <vector>

#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/device/screens/WidgetValueTarget.h"

namespace vorel {
namespace {

using Options = LayoutOptions;
using Pool = LayoutOptionPool;
constexpr int32_t Down = PointerSample::Press, Up = PointerSample::Release, Drag = PointerSample::Drag;

/// Draws what it is told to, and notes its events by the region's value: "7 press, 7 click".
class TestView : public InputEvents {
public:
    std::function<void(TestView&)> draw = [](TestView&) {};
    std::function<void(const InputEvent&)> onEvent;
    std::string events;
    // Over events come with each pass while the pointer rests on a region. They would clutter the
    // expected texts, so they are noted only on demand.
    bool noteOver = false;

    void DrawContent(Graphics2D& /*g*/) override {}
    void HandleEvent(const InputEvent& event) override {
        // Indexed by the event's kind, so the order must be the same as in InputEvent::Kind.
        static const char* const names[] = {"press",
                                            "release",
                                            "enter",
                                            "leave",
                                            "drag over",
                                            "click",
                                            "unpress",
                                            "drag",
                                            "steps",
                                            "cell",
                                            "cancel",
                                            "pinch start",
                                            "pinch",
                                            "over"};
        if (event.kind != Kind::Over || noteOver) {
            if (!events.empty()) events += ", ";
            events += std::to_string(event.GetValue()) + " " + names[static_cast<int32_t>(event.kind)];
            if (event.dx != 0 || event.dy != 0)
                events += " " + std::to_string(event.dx) + ":" + std::to_string(event.dy);
            if (event.pinchChange != 0) events += " " + std::to_string(event.pinchChange);
        }
        // Called for over events too, even when they aren't noted, and after the note is written.
        // A handler that throws therefore leaves its event in the notes.
        if (onEvent) onEvent(event);
    }

    // The type is 2 unless a test needs to tell regions apart by it. Type and value together make
    // the key by which a region is recognised in the next picture.
    void Button(int32_t value, IntRect place, const Ref<Options>& options = nullptr, int32_t type = 2) {
        AddTouchRegion(type, place.x, place.y, place.width, place.height, value, options);
    }
};

class PointerPass : public testing::Test {
protected:
    // The view is declared further down, but all members are built before this body runs.
    PointerPass() { layer.AddView(view); }

    // Stands for drawing one picture: the old regions are dropped and each view adds its own
    // again. After changing what a view draws, a test has to call this before the next pass can
    // see the change.
    void Redraw() {
        layer.ClearAllRegions();
        layer.BeginDraw();
        for (const Ref<InputEvents>& each : layer.GetViews()) {
            auto& drawn = static_cast<TestView&>(*each);
            drawn.draw(drawn);
            drawn.SetAcceptingRegions(false);
        }
    }

    void Mouse(int32_t kind, float x, float y) {
        layer.ReceivePointerSample({.kind = kind, .touches = {{.x = x, .y = y}}, .mouse = true});
    }
    void Touches(int32_t kind, std::vector<PointerTouch> touches) {
        layer.ReceivePointerSample({.kind = kind, .touches = std::move(touches)});
    }

    /// The events of a pass over what was drawn last; then the next picture is drawn.
    std::string Frame() {
        layer.Poll();
        Redraw();
        // Empties the notes, so each call returns only the events of its own pass. Notes of other
        // views stay and must be cleared by the test.
        return std::exchange(view->events, "");
    }
    std::string Frame(int32_t kind, float x, float y) {
        Mouse(kind, x, y);
        return Frame();
    }

    InputLayer layer;
    const Ref<TestView> view = MakeRef<TestView>();
};

// A region covers its first unit but not the one after its last: 10 to 49 for a start of 10 and a
// size of 40. Moving from 20 to 34 is still a click, to 35 it is a drag of 15. Leaving the region
// ends the press for good, so coming back brings an enter but no click.
TEST_F(PointerPass, TellsClicksFromDrags) {
    view->draw = [](TestView& v) { v.Button(7, {10, 10, 40, 40}); };
    const struct {
        const char* name;
        std::vector<std::pair<int32_t, IntPair>> samples;  // one a frame
        std::vector<std::string> expected;
    } cases[] = {
        {"click, the pointer a little unsteady",
         {{Down, {20, 20}}, {Up, {34, 25}}},
         {"7 enter, 7 press", "7 click, 7 release, 7 leave, 7 unpress"}},
        {"15 units are a drag",
         {{Down, {20, 20}}, {Up, {35, 20}}},
         {"7 enter, 7 press", "7 drag 15:0, 7 release, 7 leave, 7 unpress"}},
        {"off and back: no click",
         {{Down, {20, 20}}, {Drag, {5, 20}}, {Drag, {20, 21}}, {Drag, {20, 22}}, {Up, {20, 22}}},
         {"7 enter, 7 press", "7 leave, 7 unpress", "7 enter", "7 drag over", "7 release, 7 leave"}},
        {"the edges: the first unit belongs to the region, the one after the last doesn't",
         {{Down, {10, 49}}, {Up, {50, 49}}},
         {"7 enter, 7 press", "7 leave, 7 unpress"}},
        {"begun elsewhere",
         {{Down, {5, 5}}, {Drag, {20, 20}}, {Up, {20, 20}}},
         {"", "7 enter", "7 release, 7 leave"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Redraw();
        for (size_t i = 0; i < c.samples.size(); ++i) {
            const auto& [kind, place] = c.samples[i];
            EXPECT_EQ(Frame(kind, static_cast<float>(place.x), static_cast<float>(place.y)), c.expected[i]);
        }
        // A pass without a sample has to be silent once the pointer is up. An event here would
        // carry over into the next case.
        EXPECT_EQ(Frame(), "") << "something is still pressed";
    }
}

TEST_F(PointerPass, LosesNoSampleOfAFrame) {
    view->draw = [](TestView& v) { v.Button(7, {0, 0, 100, 100}); };
    Redraw();
    Mouse(Down, 20, 20);
    // Press and release fall into one pass and still make a full click, though without an enter.
    EXPECT_EQ(Frame(Up, 20, 20), "7 press, 7 click, 7 release, 7 leave, 7 unpress");

    Mouse(Down, 20, 20);
    EXPECT_EQ(Frame(Drag, 30, 20), "7 enter, 7 press, 7 drag 10:0");
    // The drag is 35 - 20 = 15, not the 5 units since the last sample.
    EXPECT_EQ(Frame(Drag, 35, 20), "7 drag 15:0") << "counts from where the pointer went down";
    Frame(Up, 35, 20);

    // A sample that comes while events are delivered belongs to the next pass.
    view->onEvent = [&](const InputEvent& event) {
        // The handler adds a sample while the layer is working through its own. The release shows
        // up only in the pass after this one.
        if (event.kind == InputEvent::Kind::Press) Mouse(Up, 20, 20);
    };
    EXPECT_EQ(Frame(Down, 20, 20), "7 enter, 7 press");
    EXPECT_EQ(Frame(), "7 click, 7 release, 7 leave, 7 unpress");
}

TEST_F(PointerPass, GivesThePointerToWhatLiesOnTop) {
    const auto above = MakeRef<TestView>();
    layer.AddView(above);
    // The draw functions read these at each picture, so a case takes effect with the Redraw that
    // follows the copy.
    int32_t flags[3];
    view->draw = [&](TestView& v) {
        v.Button(1, {0, 0, 50, 50}, Pool::GetOfKind(flags[0]));
        v.Button(2, {0, 0, 50, 50}, Pool::GetOfKind(flags[1]));
    };
    above->draw = [&](TestView& v) { v.Button(3, {0, 0, 50, 50}, Pool::GetOfKind(flags[2])); };

    // Without flags the upper view wins, and within a view the region added later. Beneath yields
    // to a region of the lower view, and Topmost beats Above. PassThrough lets the press go on to
    // what lies below, so all three regions receive it.
    const struct {
        const char* name;
        int32_t flags[3];
        const char* expected;  // the lower view's events, then the upper one's
    } cases[] = {
        {"the upper view first", {0, 0, 0}, "|3 enter, 3 press"},
        {"then the later region", {0, 0, Options::Beneath}, "2 enter, 2 press|"},
        {"priorities reach across views", {Options::Topmost, Options::Above, 0}, "1 enter, 1 press|"},
        {"all get it",
         {0, Options::PassThrough, Options::PassThrough},
         "2 enter, 2 press, 1 enter, 1 press|3 enter, 3 press"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        std::copy(std::begin(c.flags), std::end(c.flags), flags);
        Redraw();
        const std::string lower = Frame(Down, 5, 5);
        EXPECT_EQ(lower + "|" + above->events, c.expected);
        Frame(Up, 5, 5);
        // Frame empties only the notes of the lower view.
        above->events.clear();
    }
}

// An ordinary region is entered by a pointer that was pressed elsewhere, as the case "begun
// elsewhere" shows. The second region here takes no notice of it, neither of the move nor of the
// release, but handles its own press as usual.
TEST_F(PointerPass, KeepsADragFromRegionsThatTakeOnlyTheirOwnPresses) {
    view->draw = [](TestView& v) {
        v.Button(1, {0, 0, 50, 50}, nullptr, 19);
        v.Button(2, {50, 0, 50, 50}, Pool::GetOfKind(Options::OwnPressesOnly), 2);
    };
    Redraw();
    Frame(Down, 10, 10);
    EXPECT_EQ(Frame(Drag, 60, 10), "1 leave, 1 unpress");
    EXPECT_EQ(Frame(Up, 60, 10), "");
    EXPECT_EQ(Frame(Down, 60, 10), "2 enter, 2 press");
    EXPECT_EQ(Frame(Up, 60, 10), "2 click, 2 release, 2 leave, 2 unpress");
}

TEST_F(PointerPass, SurvivesAWindowThatClosesInItsEvent) {
    struct Window {
        std::string title = "open ";
    };
    Ref<Window> window = MakeRef<Window>();
    std::string heard;
    view->draw = [&](TestView& v) {
        if (!window) return v.Button(2, {0, 0, 50, 50});
        // Holds the window weakly, or the options of the region would keep it alive after it has
        // closed.
        const auto close = [&, weak = Weak<Window>(window)](const InputEvent& event) {
            if (const Ref<Window> open = weak.lock()) heard += open->title;
            // Drops the last reference to the window from within the callback of its own region.
            if (event.kind == InputEvent::Kind::Press) window = nullptr;
        };
        v.Button(1, {0, 0, 50, 50}, Pool::Get()->SetCallback(close));
    };
    Redraw();
    // Removes the regions while their events are being delivered. The pass has to finish with what
    // it has already found.
    view->onEvent = [&](const InputEvent&) { layer.ClearAllRegions(); };

    Frame(Down, 5, 5);
    EXPECT_EQ(heard, "open open open ") << "enter, over and press";
    // The window is gone, so the next picture has the region that lay beneath. It sees the pointer
    // come and go up, but gets no click for a press it never had.
    EXPECT_EQ(Frame(Up, 5, 5), "2 enter, 2 release, 2 leave") << "the region beneath was not pressed";
}

TEST_F(PointerPass, CancelsWhatIsNoLongerDrawnAndFollowsWhatMoves) {
    int32_t x = 0;
    view->draw = [&](TestView& v) {
        if (x >= 0) v.Button(1, {x, 0, 50, 50});
    };
    Redraw();
    Frame(Down, 45, 5);
    x = 40;
    // The last Frame drew the region at its old place, so the new x needs another picture before
    // the next pass.
    Redraw();
    // Now the region covers 40 to 89, and the drag is measured from the press: 60 - 45 = 15.
    EXPECT_EQ(Frame(Drag, 60, 5), "1 drag 15:0") << "the same region at another place";
    x = -1;
    Redraw();
    EXPECT_EQ(Frame(), "1 cancel, 1 cancel") << "as a pressed region and as one under the pointer";
    // Both cancels have released the region, so the lifted pointer finds nothing to end.
    EXPECT_EQ(Frame(Up, 60, 5), "");
}

TEST_F(PointerPass, RepeatsOverWhileThePointerRests) {
    view->draw = [](TestView& v) { v.Button(1, {0, 0, 50, 50}); };
    view->noteOver = true;
    Redraw();
    EXPECT_EQ(Frame(Down, 5, 5), "1 enter, 1 over, 1 press");
    EXPECT_EQ(Frame(), "1 over");

    // The release is lost along with everything else, and must not leave the region pressed.
    layer.SuppressPointer();
    EXPECT_EQ(Frame(Up, 5, 5), "");
    EXPECT_EQ(Frame(), "");
    EXPECT_EQ(Frame(), "");
    // The 2 is the type that Button gives by default, not the region's value.
    EXPECT_FALSE(view->WasRegionHit(2));
}

TEST_F(PointerPass, ShowsAHandlerTheEventsThatAreStillToCome) {
    view->draw = [](TestView& v) {
        v.Button(-7, {0, 0, 50, 50}, Pool::GetOfKind(Options::Beneath));
        // Lies on top and lets the press pass, so its own press is handled while the events of the
        // region below are still waiting. The value -7 of that region checks that a key keeps its
        // sign.
        v.Button(0, {0, 0, 50, 50}, Pool::GetOfKind(Options::PassThrough), 18);
    };
    Redraw();
    std::vector<Text> found;
    view->onEvent = [&](const InputEvent& event) {
        if (event.kind != InputEvent::Kind::Press) return;
        for (const InputEvent* later : {view->FindEventOfRegionTypeAndKind(2, InputEvent::Kind::Press),
                                        view->FindEventOfKeyValue(InputEventRecord::MakeKey(2, -7)),
                                        view->FindEventWithOption(Options::Beneath)})
            if (later) found.push_back(later->ToString());
    };
    Frame(Down, 5, 5);
    // The first search names the kind and finds the press. The other two take the first event that
    // fits, and a region's enter comes before its press. When the press of the lower region is
    // handled itself, nothing is left to find.
    EXPECT_EQ(found, (std::vector<Text>{u"press on 2:-7", u"enter on 2:-7", u"enter on 2:-7"}));
}

TEST_F(PointerPass, GoesOnAfterAFailedEvent) {
    view->draw = [](TestView& v) { v.Button(1, {0, 0, 50, 50}); };
    Redraw();
    view->onEvent = [](const InputEvent&) { throw std::runtime_error("handler"); };
    Mouse(Down, 5, 5);
    // Polls directly, as the exception would leave Frame before it draws. The regions of the first
    // Redraw stay in use for the next pass.
    EXPECT_THROW(layer.Poll(), std::runtime_error);
    view->onEvent = nullptr;
    view->events.clear();
    // The failed pass was cut short, yet the region counts as pressed and gets its click. The
    // samples of that pass aren't delivered again.
    EXPECT_EQ(Frame(Up, 5, 5), "1 click, 1 release, 1 leave, 1 unpress");
}

TEST_F(PointerPass, MeasuresPinches) {
    // At 200 percent, two pixels make one unit. Touches come in pixels, while pinches are told in
    // units.
    view->SetScale(200);
    view->draw = [](TestView& v) {
        v.Button(1, {0, 0, 200, 200}, Pool::GetOfKind(Options::PassThrough));
        v.Button(2, {0, 0, 20, 20});
    };
    Redraw();

    // The wheel: all in one frame
    Touches(Down, {{0, 100, 100}});
    Touches(PointerSample::TouchesAdded | PointerSample::FingerBit(0), {{0, 100, 100}, {1, 200, 100}});
    Touches(Drag, {{0, 100, 100}, {1, 240, 100}});
    // The distance of the fingers grows from 100 to 140 pixels, which is 40 pixels or 20 units.
    EXPECT_EQ(Frame(), "1 enter, 1 press, 1 drag, 1 pinch start, 1 pinch 20");
    Touches(Drag, {{0, 100, 100}, {1, 230, 100}});
    // Counts from the last pinch, not from the start: 130 - 140 is -10 pixels or -5 units.
    EXPECT_EQ(Frame(), "1 drag, 1 pinch -5, 1 leave, 1 unpress");
    Touches(PointerSample::TouchesRemoved | PointerSample::FingerBit(0), {{0, 100, 100}, {1, 230, 100}});
    EXPECT_EQ(Frame(), "1 leave, 1 unpress");

    // Two fingers, of which one rests
    Touches(Down, {{0, 100, 100}});
    Frame();
    Touches(Down, {{1, 200, 100}});
    Frame();
    Touches(Drag, {{1, 210, 100}});
    // The sample has only the finger that moved. The resting one must be remembered from its own
    // sample to get from 100 to 110 pixels, which is 5 units.
    EXPECT_EQ(Frame(), "1 enter, 1 pinch 5");
    Touches(PointerSample::Cancel, {{0, 100, 100}, {1, 210, 100}});
    Frame();
    Touches(Drag, {{1, 220, 100}});
    // The cancel has dropped both fingers, so the one that moves on has no partner and makes no
    // pinch.
    EXPECT_EQ(Frame(), "1 enter");
}

/// A screen with a list: its values are the first row in sight and the cursor.
class ListScreen : public LibraryScreen, public WidgetValueTarget {
public:
    // FirstRow is also the value of the list's region in the tests below, and so appears in their
    // events as 65536.
    static constexpr int32_t FirstRow = 0x10000, Cursor = 0x20000;

    ListScreen() : LibraryScreen(1) {}
    int32_t GetWidgetValue(int32_t group) override { return group == Cursor ? cursor : first; }
    void SetWidgetValue(int32_t group, int32_t index) override { (group == Cursor ? cursor : first) = index; }

    int32_t first = 0, cursor = 0;
};

TEST_F(PointerPass, CountsDragsInStepsAndCells) {
    ScreenStack stack;
    const auto screen = MakeRef<ListScreen>();
    // The layer is never handed the screen. It has to get the list's values from the one on top of
    // the stack.
    stack.Push(screen);

    // Steps are 10 units high and there are none sideways. The object has the number of rows and
    // how many of them fit in sight.
    const auto list = [](int32_t total, int32_t visible) {
        return Pool::GetWithPair(0, 10)->SetObject(std::array{total, visible});
    };
    const auto window = [](int32_t first, int32_t count) {
        const Ref<Options> options = Pool::GetWithGrid(0, 0, 90, 10, 3, 1);
        options->grid.insert(options->grid.end(), {first, count});
        return options;
    };
    // Each drag starts at 50, 50. At 61 the 11 units make one step, and at 70 only the second step
    // is new. The list stops at row 0 and at 20 - 15 = 5, while one without room to move gives
    // plain drags. Cells of 30 units put 29, 59 at 0:1, and 99 is held at the last column. The
    // window shows cells 0 and 1, so reaching cell 2 moves it by one.
    const struct {
        const char* name;
        std::function<Ref<Options>()> options;
        int32_t first;  // row in sight
        std::vector<IntPair> drags;
        const char* expected;
    } cases[] = {
        {"parts of steps add up",
         [&] { return Pool::GetWithPair(10, 10); },
         0,
         {{58, 50}, {61, 50}, {70, 31}},
         "drag 8:0, steps 1:0, steps 1:-1"},
        {"a list ends", [&] { return list(20, 15); }, 3, {{50, 5}, {50, 99}}, "steps 0:-3, steps 0:5"},
        {"a list shorter than its window stays",
         [&] { return list(3, 15); },
         0,
         {{50, 5}, {50, 99}},
         "drag 0:-45, drag 0:49"},
        {"cells, also beyond the grid",
         [] { return Pool::GetWithGrid(0, 0, 90, 90, 3, 3); },
         0,
         {{29, 59}, {99, 60}},
         "cell 0:1, cell 2:2"},
        {"the window moves no further than it must",
         [&] { return window(0, 2); },
         0,
         {{31, 1}, {61, 1}},
         "cell, cell 1:0"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        screen->first = c.first;
        view->draw = [&](TestView& v) { v.Button(ListScreen::FirstRow, {0, 0, 100, 100}, c.options()); };
        view->onEvent = [&](const InputEvent& event) {
            // The event only tells the steps. The handler must move the list itself, or the limits
            // of the next drag would be reckoned from the old row.
            if (event.kind == InputEvent::Kind::DragSteps) screen->first += event.dy;
        };
        Redraw();
        Frame(Down, 50, 50);
        std::string events;
        for (const IntPair& drag : c.drags) {
            if (!events.empty()) events += ", ";
            // Cuts off the region's value and the blank after it, "65536 ".
            events += Frame(Drag, static_cast<float>(drag.x), static_cast<float>(drag.y)).substr(6);
        }
        EXPECT_EQ(events, c.expected);
        // Ends the drag, so that the next case counts its steps from a new press.
        Frame(Up, 0, 0);
    }
}

TEST_F(PointerPass, MovesAListByItsScrollbar) {
    constexpr int32_t List = 12, Bar = 13;
    ScreenStack stack;
    const auto screen = MakeRef<ListScreen>();
    stack.Push(screen);
    view->SetScrollbarTypes(Bar, {List});

    // The first row lies between 0 and total - visible. Halfway down the bar, 15 possible rows
    // give 7.5, and the list goes to row 8. A cursor outside rows 8 to 12 follows to the nearest,
    // so 3 becomes 8, while 10 stays.
    const struct {
        const char* name;
        int32_t total, visible, cursor;
        float y;
        int32_t first, cursorAfter;
    } cases[] = {
        {"the middle", 20, 5, 3, 150, 8, 8},
        {"the cursor is in sight", 20, 5, 10, 150, 8, 10},
        {"the top", 20, 5, 0, 100, 0, 0},
        {"the end", 20, 5, 0, 199, 15, 15},
        {"a list shorter than its window", 3, 5, 2, 199, 0, 2},
        {"an empty list", 0, 5, 0, 150, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // The first row isn't reset, so the short list has to overwrite the 15 that the case
        // before it leaves behind.
        screen->cursor = c.cursor;
        view->draw = [&](TestView& v) {
            v.Button(ListScreen::FirstRow,
                     {0, 0, 100, 100},
                     Pool::GetForObject({c.total, c.visible, ListScreen::Cursor}),
                     List);
            v.Button(0, {0, 100, 5, 100}, nullptr, Bar);
        };
        Redraw();
        EXPECT_EQ(Frame(Down, 50, c.y), "") << "the bar is as wide as its list, and keeps its events";
        EXPECT_EQ(screen->first, c.first);
        EXPECT_EQ(screen->cursor, c.cursorAfter);

        EXPECT_TRUE(view->WasRegionHit(List)) << "the list holds the pointer from now on";
        // Comes without a new sample: the press on the bar is passed on to the list, though the
        // pointer lies below its region.
        EXPECT_EQ(Frame(), "65536 enter, 65536 press");
        Frame(Up, 50, c.y);
    }
}

TEST_F(PointerPass, AsksTheFilterOfTheTopScreen) {
    view->draw = [](TestView& v) { v.Button(1, {0, 0, 50, 50}); };
    Redraw();
    ScreenStack stack;
    const auto lower = MakeRef<ListScreen>(), upper = MakeRef<ListScreen>();
    view->AddScreenFilter(*lower, [](const InputEvent&) { return false; });
    view->AddScreenFilter(*upper, [&](const InputEvent& event) {
        // The filter removes itself while it is running. What follows uses only the argument and
        // nothing that was captured.
        view->RemoveScreenFilters(*upper);  // as a screen does that closes in its event
        return event.kind == InputEvent::Kind::Press;
    });
    stack.Push(upper);
    // The filter holds back the enter and lets the press through. The lower screen's filter would
    // refuse both, but isn't asked as that screen isn't on top.
    EXPECT_EQ(Frame(Down, 5, 5), "1 press");
    EXPECT_EQ(Frame(Up, 5, 5), "1 click, 1 release, 1 leave, 1 unpress");
    stack.Push(lower);
    EXPECT_EQ(Frame(Down, 5, 5), "");
}

TEST_F(PointerPass, LendsOptionsForAsLongAsTheyAreHeld) {
    const Ref<Options> held = Pool::GetOfKind(Options::Above)->SetPadding(1, 2, 3, 4);
    // The reference ends with this statement. The pointer is kept only to compare addresses and is
    // never followed.
    const Options* released = Pool::GetOfKind(Options::Blocking)->SetSingleValue(5).get();
    EXPECT_NE(Pool::Get().get(), released) << "not before the next draw";
    Pool::Reclaim();

    bool lentAgain = false;
    // Each round drops its options again, but they don't return to the pool before the next
    // Reclaim. The loop therefore moves on to others until the released ones turn up.
    for (int i = 0; i < 100; ++i) {
        const Ref<Options> options = Pool::Get();
        ASSERT_NE(options, held);
        if (options.get() != released) continue;
        lentAgain = true;
        // Options that are lent again must come back empty, or a region would inherit the flags
        // and values of an earlier one.
        EXPECT_EQ(options->flags, 0);
        EXPECT_TRUE(options->value.empty());
    }
    EXPECT_TRUE(lentAgain);
    EXPECT_EQ(held->margins, (Options::Margins{1, 2, 3, 4}));
}

// At 300 percent and an origin of 100, the blocking region covers the pixels 130 to 159 across and
// 30 to 59 down, so 129 and 60 are just outside. The larger region drawn over it must not hide it.
TEST_F(PointerPass, FindsBlockingRegionsWhateverTheirMask) {
    view->SetOrigin(100, 0);
    view->SetScale(300);
    view->draw = [](TestView& v) {
        v.Button(1, {10, 10, 10, 10}, Pool::GetOfKind(Options::Blocking)->SetMask(Options::Blocking));
        v.Button(2, {0, 0, 50, 50});
    };
    Redraw();
    EXPECT_TRUE(layer.IsOverBlockingRegion(130, 59));
    EXPECT_FALSE(layer.IsOverBlockingRegion(129, 59));
    EXPECT_FALSE(layer.IsOverBlockingRegion(130, 60));
}

}  // namespace
}  // namespace vorel
