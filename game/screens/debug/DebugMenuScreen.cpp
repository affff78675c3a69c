/*
 * Runs a menu that shows either a list of items or, while `viewer` is set, the pages of one
 * viewer. Update reads the keys and changes `cursor`, `listTop` and the page, and Draw then shows
 * that state without changing it. An item acts through its own functions, one of which may call
 * ShowViewer and so replace the list from the next update on. The arrows, rows and confirm button
 * that are drawn also register widgets, whose values name either a key or one of the settings that
 * GetSettingById and SetSettingById handle.
 */
#include "game/screens/debug/DebugMenuScreen.h"

#include <algorithm>

#include "game/data/ids/InterfacePicture.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace VirtualKey = vorel::VirtualKey;
using vorel::Graphics2D;
using vorel::IntPair;
using vorel::IntRect;
using vorel::LayoutOptionPool;
using vorel::Text;

namespace {

constexpr Text CursorMark = u">", ConfirmLabel = u"OK";

constexpr int ShownRows = 12, RowHeight = 14;

// Frames of `InterfacePicture::StepArrows`, by which the main view knows where an arrow points
constexpr int RightFrame = 1, LeftFrame = 3;

// The frame and the key are passed separately, so the caller must pair them: LeftFrame with Left,
// RightFrame with Right.
void DrawSideArrow(Graphics2D& g, IntPair place, int frame, uint32_t key) {
    MainView::DrawWidgetAtFrame(g,
                                RegionType::Arrow,
                                place,
                                GetPackEntry(Sheet::Interface, InterfacePicture::StepArrows),
                                frame,
                                KeyWidgetValue(key),
                                LayoutOptionPool::Get()->SetPadding(10, 10, 10, 10));
}

void DrawUprightArrow(Graphics2D& g, IntPair place, uint32_t key) {
    const bool pointsUp = key == VirtualKey::Up;
    // The picture is moved 5 down for up and 5 up for down, while the widget below stays centred
    // on `place`.
    const IntPair foot = {place.x, place.y + (pointsUp ? 5 : -5)};
    DrawPackEntryAtTime(g,
                        foot.x,
                        foot.y,
                        Sheet::Interface,
                        InterfacePicture::PageArrowsUpDown,
                        0,
                        vorel::AnimationTrack(pointsUp ? 0 : 1));
    // 36 wide around `place`: the arrows at x 60 and 100 cover 42 to 78 and 82 to 118, so they
    // don't overlap.
    MainView::DrawWidget(
        g, RegionType::SilentHold, {place.x - 18, place.y - 15, 36, 30}, KeyWidgetValue(key));
}

}  // namespace

// BuildItems gets the menu before `items`, `cursor` and `viewer` are initialised. It may keep the
// reference for the items' functions, but must not use the menu's state yet.
DebugMenuScreen::DebugMenuScreen() : ScreenBase(ScreenId::DebugMenu), items(BuildItems(*this)) {}

bool DebugMenuScreen::Start() {
    ScreenBase::Start();
    // Starts with the list. `cursor` and `listTop` are left as they are.
    viewer.reset();
    SetCommandLabels(CommandLabel::None, CommandLabel::Back);
    return true;
}

void DebugMenuScreen::ShowViewer(const DebugViewer& shown) {
    viewer = shown;
    // The page of an earlier viewer might lie beyond the last one of this viewer.
    page = pageFrames = 0;
}

// The low part of a row's id holds its index, so ids are compared by their group. DrawList gives
// the rows ids of the Cursor group, and the scroll thumb that of FirstVisible.
int32_t DebugMenuScreen::GetSettingById(int32_t id) {
    if (RegionGroup::Of(id) == RegionGroup::Cursor) return cursor;
    if (RegionGroup::Of(id) == RegionGroup::FirstVisible) return listTop;
    return ScreenBase::GetSettingById(id);
}

// Values are clamped, because both are used as indexes without another check. DrawList reads
// `ShownRows` items from `listTop` on: with 40 items, `listTop` may be 28 at most, which shows 28
// to 39.
void DebugMenuScreen::SetSettingById(int32_t id, int32_t value) {
    const int count = static_cast<int>(items.size());
    if (RegionGroup::Of(id) == RegionGroup::Cursor)
        cursor = std::clamp(value, 0, count - 1);
    else if (RegionGroup::Of(id) == RegionGroup::FirstVisible)
        listTop = std::clamp(value, 0, count - ShownRows);
    else
        ScreenBase::SetSettingById(id, value);
}

// Keys

bool DebugMenuScreen::Update() {
    ScreenBase::Update();
    // The choice is made once in each update. So the press of Back that closes a viewer doesn't
    // reach UpdateList as well, where it would close the menu.
    viewer ? UpdateViewer() : UpdateList();
    return true;
}

// 1, -1 or 0 for no step. Right wins when both keys repeat in the same update.
int DebugMenuScreen::ReadSideStep() const {
    if (device.keys.KeyRepeated(VirtualKey::Right)) return 1;
    return device.keys.KeyRepeated(VirtualKey::Left) ? -1 : 0;
}

/// True: it has acted on Confirm.
bool DebugMenuScreen::WorkItem(const DebugItem& item) const {
    // Calling an empty std::function throws, so each one is tested first.
    if (item.onRest) item.onRest();
    // A side step takes precedence over Confirm in the same update. Without `onStep`, the side
    // keys are ignored and Confirm is still read.
    if (const int step = ReadSideStep(); step != 0 && item.onStep) {
        item.onStep(step);
        return false;
    }
    if (!item.onConfirm || !device.keys.KeyPressed(VirtualKey::Confirm)) return false;
    item.onConfirm();
    return true;
}

void DebugMenuScreen::UpdateList() {
    // The confirmed item may have opened a viewer, so the cursor doesn't move and Back isn't read
    // in this update.
    if (WorkItem(items[cursor])) return;

    const int step = device.keys.KeyRepeated(VirtualKey::Up)     ? -1
                     : device.keys.KeyRepeated(VirtualKey::Down) ? 1
                                                                 : 0;
    if (step != 0) {
        // Goes round at both ends: with 40 items, up from 0 gives 39, and down from 39 gives 0.
        cursor = Wrap(cursor + step, static_cast<int>(items.size()));
        // Scrolls just far enough to show the cursor. When it goes round from 0 to 39, `listTop`
        // is clamped to 28 to 39 and becomes 28; back at 0, the range is -11 to 0 and it becomes
        // 0.
        listTop = std::clamp(listTop, cursor - ShownRows + 1, cursor);
    }
    if (InputPressed(CommandLabel::Back)) CloseChildWindow();
}

// The count advances first, so that a page just turned to is drawn with 0 frames. The viewer is
// dropped last, since its page count is needed above.
void DebugMenuScreen::UpdateViewer() {
    pageFrames = NextCount(pageFrames);
    if (const int step = ReadSideStep()) {
        page = Wrap(page + step, viewer->pageCount);
        pageFrames = 0;
    }
    if (InputPressed(CommandLabel::Back)) viewer.reset();
}

// Drawing

void DebugMenuScreen::Draw(Graphics2D& g) {
    ScreenBase::Draw(g);
    const vorel::FitScaleGuard fit(mainView, g);
    FillView(g, viewer ? Palette::Disabled : Palette::Black);
    g.SetColor(Palette::White);
    if (viewer) {
        viewer->draw(g, page, pageFrames);
    } else {
        DrawList(g);
        // Drawn after the list, so a preview covers whatever it overlaps.
        if (items[cursor].drawPreview) items[cursor].drawPreview(g);
        DrawConfirmButton(g);
    }
    DrawArrowButtons(g);
}

void DebugMenuScreen::DrawList(Graphics2D& g) const {
    const vorel::DrawingGuard font = g.PushFontSize(10);
    for (int row = 0; row < ShownRows; ++row) {
        // The rows stand at y 20 to 174. A label with a value ends at x 128, before the value at
        // 130; without one it may reach 228.
        const int index = listTop + row, y = 20 + RowHeight * row;
        const DebugItem& item = items[index];
        g.DrawStringInBox(item.label, 20, y, item.describe ? 108 : 208, vorel::Anchor::LeftTop);
        if (item.describe) g.DrawStringInBox(item.describe(), 130, y, 100, vorel::Anchor::LeftTop);
        if (index == cursor) g.DrawString(CursorMark, 5, y - Bob(updateCount));
        MainView::DrawWidget(g,
                             RegionType::ListRow,
                             {5, y, 220, 11},
                             RegionGroup::Cursor | index,
                             LayoutOptionPool::GetOfKind(RegionOption::SelectFirst));
    }
    // The thumb needs the number of items and of visible rows, besides the group of the rows it
    // scrolls.
    const auto list =
        LayoutOptionPool::GetForObject({static_cast<int32_t>(items.size()), ShownRows, RegionGroup::Cursor});
    MainView::DrawWidget(g,
                         RegionType::ScrollThumb,
                         {232, 21, 5, 170},
                         RegionGroup::FirstVisible,
                         list->SetFlags(RegionOption::ListDrag));
}

void DebugMenuScreen::DrawArrowButtons(Graphics2D& g) const {
    // Each arrow sways in the direction in which it points.
    const int y = GetViewSize().y - 20, bob = Bob(updateCount);
    DrawSideArrow(g, {20 - bob, y}, LeftFrame, VirtualKey::Left);
    DrawSideArrow(g, {132 + bob, y}, RightFrame, VirtualKey::Right);
    // A viewer turns its pages with left and right only.
    if (viewer) return;
    DrawUprightArrow(g, {60, y - bob}, VirtualKey::Up);
    DrawUprightArrow(g, {100, y + bob}, VirtualKey::Down);
}

void DebugMenuScreen::DrawConfirmButton(Graphics2D& g) const {
    const IntRect button = {180, GetViewSize().y - 35, 50, 30};  // the corner is the key Back's
    // Filled first, so that the outline and the label stay visible on top while the key is held.
    if (device.keys.KeyHeld(VirtualKey::Confirm)) FillRectColor(g, button, {0, 255, 255});
    DrawRectColor(g, button, {163, 255, 63});
    DrawTextInBox(g, ConfirmLabel, button, vorel::Anchor::Center);
    MainView::DrawWidget(g, RegionType::Button, button, KeyWidgetValue(VirtualKey::Confirm));
}

}  // namespace game
