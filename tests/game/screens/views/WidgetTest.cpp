/*
 * Puts a bare screen over the title, lets each test draw widgets on it, and checks what pointer
 * and keys do to them. Show installs a drawing function and runs a frame, which leaves the drawn
 * regions to be looked up or clicked. Their effects come back through the screen: settings land in
 * its map, Confirm raises its counter, and drags on a list go to the list that it holds. Tests
 * give places in layout units and turn them into pixels, and many expected numbers follow from the
 * drawn areas.
 */
#include <gtest/gtest.h>

#include <bit>
#include <map>

#include "game/context/saving/Records.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "game/screens/views/ScrollGridMenu.h"
#include "game/screens/views/Setting.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "tests/game/PlayedGame.h"

using vorel::Graphics2D;
using vorel::IntPair;
using vorel::LayoutOptionPool;
namespace VirtualKey = vorel::VirtualKey;

namespace game {
namespace {

/// Draws what the test says, keeps every value that it is given, and counts Confirm.
struct WidgetScreen : ScreenBase {
    WidgetScreen() : ScreenBase(ScreenId::DebugMenu) {}

    bool Update() override {
        if (list) list->Update(listKeys);
        // Confirm is counted from the key state, so a click or touch on a widget counts once it
        // has been turned into that key.
        if (device.keys.KeyPressed(VirtualKey::Confirm)) ++confirms;
        return true;
    }
    void Draw(Graphics2D& g) override {
        // There is nothing to draw until the first Show, yet the screen is already open by then.
        if (draw) draw(g);
    }
    bool HandleWidgetEvent(const vorel::InputEvent& event) override {
        if (list && event.GetType() == RegionType::DragArea) list->OnDragAreaEvent(event);
        if (list && event.GetType() == RegionType::ScrollBar) list->OnScrollbarEvent(event);
        return true;
    }
    // Reading an id that was not set before stores and returns 0, so every setting starts at 0.
    int32_t GetSettingById(int32_t id) override { return values[id]; }
    void SetSettingById(int32_t id, int32_t value) override { values[id] = value; }

    std::function<void(Graphics2D&)> draw;
    std::map<int32_t, int32_t> values;
    int confirms = 0;
    std::optional<ScrollGridMenu> list;
    ScrollGridMenu::Keys listKeys = ScrollGridMenu::Keys::Move;
};

/// A unit is three pixels here.
class Widgets : public testing::Test, protected PlayedGame {
protected:
    Widgets() {
        // The title has to be there first, so that the screen opens over it and can be tested for
        // covering its regions.
        GoToTitle();
        Open(screen);
    }
    void Show(std::function<void(Graphics2D&)> draw) {
        screen->draw = std::move(draw);
        Frame();
    }
    // The added 1 aims at the middle of the unit's three pixels: unit (100, 30) becomes pixel
    // (301, 91).
    static IntPair At(int32_t x, int32_t y) { return {3 * x + 1, 3 * y + 1}; }
    // Gives an empty vector when there is no such region, so a comparison fails with both values
    // shown instead of reading through null.
    static std::vector<int32_t> AreaOf(int32_t type, int32_t value) {
        const auto region = FindRegion(type, value);
        return region ? std::vector{region->x, region->y, region->w, region->h} : std::vector<int32_t>();
    }

    /// Three rows of 30 are seen from (50, 50) on, with the bar at x = 160.
    ScrollGridMenu& ShowList(int32_t columns, int32_t count) {
        // Replaces any list from before, which makes an earlier reference invalid. The drawing
        // function below keeps a reference to this one, so it must be replaced too before the list
        // goes.
        ScrollGridMenu& list = screen->list.emplace(ScrollGridMenu::Shape{.columns = columns,
                                                                          .visibleRows = 3,
                                                                          .count = count,
                                                                          .cellWidth = 100 / columns,
                                                                          .cellHeight = 30});
        Show([&list, columns, count](Graphics2D& g) {
            list.DrawScrollbar(g, 160, 50);
            list.DrawTouchArea(g, 50, 50, 100);
            for (int32_t i = 0; i < count; ++i) {
                // Whole division gives the row and the remainder gives the column. Entry 5 of two
                // columns lies in row 2 at x = 100, and at a scroll offset of -30 its y is 50 + 60
                // - 30 = 80.
                const int32_t y = 50 + i / columns * 30 + list.GetScrollOffset();
                list.DrawRowWidget(
                    g, {50 + i % columns * list.GetCellWidth(), y, list.GetCellWidth(), 30}, 50, i);
            }
        });
        return list;
    }

    const vorel::Ref<WidgetScreen> screen = vorel::MakeRef<WidgetScreen>();
};

TEST_F(Widgets, ShareWhatTwoWouldBothCoverAndKeepWithinTheView) {
    Show([](Graphics2D& g) {
        const auto choice = [&](int32_t value, const vorel::IntRect& area, int32_t flags = 0) {
            MainView::DrawWidget(g,
                                 RegionType::Choice,
                                 area,
                                 value,
                                 LayoutOptionPool::GetOfKind(flags)->SetPadding(5, 5, 5, 5));
        };
        choice(1, {20, 20, 50, 20});
        choice(2, {20, 41, 50, 20});
        choice(3, {20, 30, 50, 20}, vorel::LayoutOptions::Topmost);
        choice(4, {0, 230, 20, 20});
    });
    // With its padding the first widget spans y 15 to 45 and the second 36 to 66. They meet at 41,
    // which leaves heights of 26 and 25.
    EXPECT_EQ(AreaOf(RegionType::Choice, 1), (std::vector{15, 15, 60, 26}));
    EXPECT_EQ(AreaOf(RegionType::Choice, 2), (std::vector{15, 41, 60, 25}));
    // The topmost one gives nothing away and keeps its full padded area, although it lies over
    // both others.
    EXPECT_EQ(AreaOf(RegionType::Choice, 3), (std::vector{15, 25, 60, 30}));
    // Padding would make this {-5, 225, 30, 30}; cut at the left edge and at the view's height of
    // 240 it becomes {0, 225, 25, 15}.
    EXPECT_EQ(AreaOf(RegionType::Choice, 4), (std::vector{0, 225, 25, 15}));
    EXPECT_FALSE(FindRegion(RegionType::Confirm, RegionGroup::Choice)) << "the title is covered";
}

TEST_F(Widgets, LeaveAloneWhatLiesInTheRoomAroundThem) {
    ShowList(1, 3);
    // The capture copies the list's drawing before Show replaces it, so the new function can draw
    // the widget first and then the same list.
    Show([drawList = screen->draw](Graphics2D& g) {
        MainView::DrawWidget(g,
                             RegionType::SilentHold,
                             {50, 20, 100, 20},
                             std::countr_zero(VirtualKey::Left),
                             LayoutOptionPool::Get()->SetPadding(10, 10, 10, 30));
        drawList(g);
    });
    vorel::DeviceKeys& keys = vorel::DeviceCanvas::GetInstance()->keys;
    const auto holdsKeyAt = [&](IntPair place) {
        Mouse(SDL_BUTTON_LEFT, true, place.x, place.y);
        Frame(4);
        // Has to be read before the button is let go, as the key is held just as long as the
        // pointer is down.
        const bool isHeld = keys.KeyHeld(VirtualKey::Left);
        Mouse(SDL_BUTTON_LEFT, false, place.x, place.y);
        Frame(2);
        return isHeld;
    };
    EXPECT_TRUE(holdsKeyAt(At(100, 30))) << "on it";
    EXPECT_EQ(screen->confirms, 0);
    // This point is 15 units below the widget's own area and 5 units into the first row, so the
    // row has to win it: no key is held, and Confirm comes instead.
    EXPECT_FALSE(holdsKeyAt(At(100, 55))) << "on the first row";
    EXPECT_EQ(screen->confirms, 1);
}

TEST_F(Widgets, LieWhereTheyAreSeenAtAnyZoomOriginAndSize) {
    Show([](Graphics2D& g) {
        // Fitting a height of 480 into 240 halves everything. The button starts at (100 + 20, 200
        // + 40) before scaling, so it is seen at (60, 120) with sides of 5, and (62, 122) lies
        // inside.
        const vorel::FitScaleGuard fit(MainView::GetInstance(), g, 240, 480);
        const vorel::DrawingGuard origin = g.PushOrigin(100, 200);
        MainView::DrawWidget(g, RegionType::Button, {20, 40, 10, 10});
    });
    Click(At(62, 122));
    EXPECT_EQ(screen->confirms, 1);
    Resize({480, 360});
    // A unit is now 360 / 240 = 1.5 pixels, so pixel (93, 183) is the same unit (62, 122) as
    // before.
    Click({93, 183});
    EXPECT_EQ(screen->confirms, 2);
}

TEST_F(Widgets, ARowThatSelectsFirstNeedsTwoTapsWithNoneBetween) {
    Show([](Graphics2D& g) {
        for (int32_t row = 0; row < 2; ++row) {
            const auto options = LayoutOptionPool::GetOfKind(RegionOption::SelectFirst);
            MainView::DrawWidget(
                g, RegionType::Choice, {50, 50 + 40 * row, 100, 30}, RegionGroup::Cursor | row, options);
        }
    });
    const IntPair first = At(60, 60), second = At(60, 100), nowhere = At(300, 60);
    // The second row is tapped twice, but the tap on nothing in between undoes the first of them,
    // so the last tap selects again and confirms nothing.
    for (const IntPair place : {first, second, nowhere, second}) Click(place);
    EXPECT_EQ(screen->values[RegionGroup::Cursor], 1);
    EXPECT_EQ(screen->confirms, 0);
    // Follows directly on a tap at the same row and so confirms, even though it comes by touch and
    // the one before by mouse.
    Touch(second);
    EXPECT_EQ(screen->confirms, 1);
}

TEST_F(Widgets, ASliderFollowsThePointerAnywhere) {
    Show([](Graphics2D& g) {
        const auto steps = LayoutOptionPool::GetWithGrid(50, 50, 120, 20, 6, 1);
        MainView::DrawWidget(g, RegionType::Slider, {50, 50, 120, 20}, Setting::MusicVolume, steps);
    });
    // Six steps share 120 units, 20 each. The drag ends 65 units from the left edge, and 65 / 20
    // gives step 3; that it ends far below the slider changes nothing.
    Drag(At(50, 60), At(115, 200));
    EXPECT_EQ(screen->values[Setting::MusicVolume], 3);
}

TEST_F(Widgets, AThumbMovesItsListAndTheCursorNoFurtherThanTheEnd) {
    Show([](Graphics2D& g) {
        const auto list = LayoutOptionPool::GetForObject({20, 5, RegionGroup::Cursor});
        MainView::DrawWidget(g, RegionType::ScrollThumb, {200, 20, 6, 100}, RegionGroup::FirstVisible, list);
    });
    // The drag goes on 100 units below the track. Of 20 entries 5 are seen, so the first visible
    // one can be 15 at most, and the cursor is pulled along from 0 to stay in sight.
    Drag(At(202, 30), At(202, 220), 10);
    EXPECT_EQ(screen->values[RegionGroup::FirstVisible], 15);
    EXPECT_EQ(screen->values[RegionGroup::Cursor], 15);
}

TEST_F(Widgets, AHeldButtonHoldsItsKeyAndItsFlashFades) {
    Show([](Graphics2D& g) { MainView::DrawWidget(g, RegionType::ArrowKey, {50, 50, 30, 30}, 16); });
    vorel::DeviceCanvas& device = *vorel::DeviceCanvas::GetInstance();
    // A reference to the pool's own list, so the checks below see it fill and empty again.
    const std::vector<OverlayItem>& overlays = MotionOverlayPool::GetInstance().GetItems();
    // Pixel 180 is unit 60, inside the button's 50 to 80.
    Mouse(SDL_BUTTON_LEFT, true, 180, 180);
    Frame(4);
    EXPECT_TRUE(device.keys.KeyHeld(VirtualKey::Left));
    ASSERT_EQ(overlays.size(), 1u);
    EXPECT_LT(overlays[0].velocity.x, 0);

    Mouse(SDL_BUTTON_LEFT, false, 180, 180);
    Frame(8);
    EXPECT_FALSE(device.keys.KeyHeld(VirtualKey::Left));
    EXPECT_TRUE(overlays.empty());
}

TEST_F(Widgets, TheCursorOfAListWrapsAndStaysInSight) {
    // Nine entries in two columns make five rows, the last with entry 8 alone. Three rows are
    // seen, so the offset ends at -(5 - 3) * 30 = -60.
    const ScrollGridMenu& list = ShowList(2, 9);
    const struct {
        const char* name;
        SDL_Keycode key;
        int32_t index, offset;
    } moves[] = {
        {"right", SDLK_RIGHT, 1, 0},
        {"up into the short last row", SDLK_UP, 8, -60},
        {"right in a row of one", SDLK_RIGHT, 8, -60},
        {"up", SDLK_UP, 6, -60},
        {"left wraps", SDLK_LEFT, 7, -60},
        {"up to the first row in sight", SDLK_UP, 5, -60},
        {"up out of sight", SDLK_UP, 3, -30},
        {"down", SDLK_DOWN, 5, -30},
        {"down", SDLK_DOWN, 7, -30},
        {"down out of sight", SDLK_DOWN, 8, -60},
        {"down wraps", SDLK_DOWN, 0, 0},
    };
    for (const auto& move : moves) {
        SCOPED_TRACE(move.name);
        Tap(move.key);
        EXPECT_EQ(list.GetSelectedIndex(), move.index);
        EXPECT_EQ(list.GetScrollOffset(), move.offset);
    }
}

// With no entries there is no last row or column to wrap to, so each direction has to leave the
// index at 0.
TEST_F(Widgets, AnEmptyListKeepsItsCursor) {
    const ScrollGridMenu& list = ShowList(2, 0);
    for (const SDL_Keycode key : {SDLK_LEFT, SDLK_UP, SDLK_RIGHT, SDLK_DOWN}) {
        Tap(key);
        EXPECT_EQ(list.GetSelectedIndex(), 0);
    }
}

TEST_F(Widgets, ADraggedListGlidesOnAndChoosesNothing) {
    const ScrollGridMenu& list = ShowList(1, 20);
    Drag(At(100, 130), At(100, 70));
    Frame(30);
    // The pointer moved the list by 60 units, so anything beyond -60 is the glide after it was let
    // go.
    EXPECT_LT(list.GetScrollOffset(), -60);
    EXPECT_EQ(screen->confirms, 0);

    Drag(At(162, 55), At(162, 200));  // by its bar
    // Of 20 rows 3 are seen, which leaves 17 to scroll by, and a drag past the bar's end stops
    // there.
    EXPECT_EQ(list.GetScrollOffset(), -17 * 30);
    Click(At(100, 125));
    // At that offset row 19 starts at 50 + 570 - 510 = 110 and reaches to 140, so y = 125 hits the
    // last row.
    EXPECT_EQ(screen->values[RegionGroup::Cursor], 19);
    EXPECT_EQ(screen->confirms, 1);
}

TEST_F(Widgets, AreLaidOutForTheShapeOfThePictureThatIsTaken) {
    vorel::DeviceCanvas& device = *vorel::DeviceCanvas::GetInstance();
    const int32_t before = MainView::GetInstance().GetHeight();
    device.SetHeightScale(4, 1);
    // The new shape is looked for after a frame has run with it, and likewise after it is cleared,
    // when the height must return to the one noted at the start.
    Frame();
    EXPECT_EQ(MainView::GetInstance().GetHeight(), device.GetWidth() / 4);
    device.ClearHeightScale();
    Frame();
    EXPECT_EQ(MainView::GetInstance().GetHeight(), before);
}

}  // namespace
}  // namespace game
