/*
 * Offers a menu for trying out the platform's value and progress lists by hand. `view` says
 * whether the menu, a wait or a list is on; `OnStep` and `OnDraw` both go by it, and `SetView`
 * changes it along with the command labels. In the menu `cursor` picks the item, left and right
 * pick the entry it works on, and `Run` carries it out. Fetching values is the one item that takes
 * time: it switches to the wait, where `AwaitValues` polls until there is a result.
 */
#include "library/host/PlatformServiceTestScreen.h"

#include <algorithm>

#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/foundation/maths/RandomSource.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/host/ServiceLists.h"

namespace vorel {
namespace {

constexpr int32_t MenuWidth = 200, MenuTitleHeight = 24, MenuItemHeight = 24, ArrowWidth = 24;
constexpr Text Title = u"Services", CancelLabel = u"Cancel";
constexpr int32_t LeftIcon = 12, RightIcon = 14;
constexpr int32_t LeftKeyBit = 16, RightKeyBit = 18;

}  // namespace

// Items before `ShowProgress` go with the value list, the others with the progress list.
// `ChangeEntry`, `GetLabel` and `OnDraw`'s lists rely on the items' order or names, so a new item
// has to stand on its own side of that line.
int32_t PlatformServiceTestScreen::GetEntryCount(int32_t item) {
    return static_cast<int32_t>(item < ShowProgress ? ValueList::GetEntries().size()
                                                    : ProgressList::GetEntries().size());
}

// Items that are of no use without an entry: with an empty list `Run` ignores them and `DrawItem`
// greys them.
bool PlatformServiceTestScreen::NeedsEntry(int32_t item) {
    return item == FetchValues || item == SubmitValue || item == ReportProgress;
}

void PlatformServiceTestScreen::ChangeEntry(int32_t step) {
    const int32_t count = GetEntryCount(cursor);
    if (count == 0) return;
    int32_t& index = cursor < ShowProgress ? valueIndex : progressIndex;
    // Wraps round at both ends. With 5 entries, a step of -1 from 0 gives (0 - 1 + 5) % 5 = 4;
    // without the added count the remainder would be negative. An empty list has returned above,
    // as it would divide by zero.
    index = (index + step + count) % count;
}

bool PlatformServiceTestScreen::OnStep() {
    WidgetScreen::OnStep();
    if (view == View::Menu)
        StepMenu();
    else if (view == View::Waiting)
        AwaitValues();
    else if (IsCommandKeyPressed(BackLabel))
        SetView(View::Menu);
    return true;
}

void PlatformServiceTestScreen::StepMenu() {
    MoveCursor(VirtualKey::Up, VirtualKey::Down, ItemCount);
    if (GetDevice().keys.KeyRepeated(VirtualKey::Left)) ChangeEntry(-1);
    if (GetDevice().keys.KeyRepeated(VirtualKey::Right)) ChangeEntry(1);
    if (GetDevice().keys.KeyPressed(VirtualKey::Confirm))
        Run(cursor);
    else if (IsCommandKeyPressed(BackLabel))
        Close();
}

void PlatformServiceTestScreen::Run(int32_t item) {
    // Asked before all else, so without the service each item answers with the notice, even one
    // that is grey.
    if (!ValueList::IsAvailable()) {
        const Text text = u"This platform has no such service.";
        OpenChild(MakeRef<LibraryMessageWindow>(LibraryMessageWindow::Notice, Title, text));
        return;
    }
    if (NeedsEntry(item) && GetEntryCount(item) == 0) return;
    switch (item) {
        case ShowValues:
            return ValueList::RequestShow();
        case FetchValues:
            // If the request can't be sent, the menu stays, as there would be no result to wait
            // for.
            return SetView(ValueList::SendEnabledNames() ? View::Waiting : View::Menu);
        case SubmitValue:
            return ValueList::SubmitValue(valueIndex, RandomSource().NextIntBelow(100));
        case ShowProgress:
            return ProgressList::RequestShow();
        case SyncProgress:
            return ProgressList::RequestSync();
        case ReportProgress:
            return ProgressList::ReportProgress(progressIndex, 100, ProgressList::Completed::Skip);
        case ResetProgress:
            return ProgressList::ResetProgress();
    }
}

void PlatformServiceTestScreen::SetView(View newView) {
    view = newView;
    // The label has to be the one that the view's step asks for: `AwaitValues` listens for
    // `CancelLabel`, the menu and the lists for `BackLabel`.
    SetCommandLabels(u"", view == View::Waiting ? CancelLabel : BackLabel, nullptr, nullptr);
}

void PlatformServiceTestScreen::AwaitValues() {
    const int32_t result = ValueList::PollResult();
    if (result == ValueList::NoResult) {
        if (IsCommandKeyPressed(CancelLabel)) SetView(View::Menu);
        return;
    }
    // Back to the menu before the message opens, so that the result isn't polled for again and the
    // menu is there when the message closes.
    SetView(View::Menu);
    // A positive result comes with a text; zero or a negative one is shown as the bare number.
    const Text text = result > 0 ? ValueList::GetResultText() : u"Result: " + BoxedInt::ToText(result);
    const auto window = MakeRef<LibraryMessageWindow>(LibraryMessageWindow::Notice, Title, text);
    window->SetDimBackground(false);
    OpenChild(window);
}

Text PlatformServiceTestScreen::GetLabel(int32_t item) const {
    // Indexed by the item's number, so the order must be that of the items.
    constexpr Text Labels[ItemCount] = {u"Show values",
                                        u"Fetch values",
                                        u"Submit a value",
                                        u"Show goals",
                                        u"Bring goals up to date",
                                        u"Reach a goal",
                                        u"Reset all goals"};
    if (!NeedsEntry(item) || GetEntryCount(item) == 0) return Labels[item];
    const Text name =
        item < ShowProgress ? ValueList::GetName(valueIndex) : ProgressList::GetName(progressIndex);
    // An entry without a name leaves the plain label, with no colon after it.
    return name.IsEmpty() ? Labels[item] : Labels[item] + u": " + name;
}

void PlatformServiceTestScreen::OnDraw(Graphics2D& g) {
    WidgetScreen::OnDraw(g);
    const DrawingGuard origin = g.PushOrigin(0, 0);
    Darken(g, 128);
    if (view == View::Menu) return DrawMenu(g);
    if (view != View::Waiting) return DrawList(g, view == View::FetchedValues ? FetchValues : SubmitValue);

    const FloatVector2 size = GetViewSize(g).ToFloatVector2();
    const DrawingGuard half = g.PushTransform(Matrix3x3::ScalingAbout(0.5f, 0.5f));
    AnchoredImageDrawing::DrawWaitIndicator(g, size.x / 2, size.y / 2, true);
}

/// Empty rows under the item's label.
void PlatformServiceTestScreen::DrawList(Graphics2D& g, Item item) const {
    constexpr int32_t Width = 224, RowHeight = 32;
    const IntPair size = GetViewSize(g);
    // Leaves 8 pixels above and below in a view up to 320 high; a higher one gets a panel of 304.
    // A view of 240 by 320 puts the panel at 8, 8.
    const int32_t height = std::min(size.y, 320) - 16;
    const IntRect panel = {(size.x - Width) / 2, (size.y - height) / 2, Width, height};
    DrawPanel(g, panel, GetLabel(item));

    const auto left = static_cast<float>(panel.x), top = static_cast<float>(panel.y + MenuTitleHeight);
    const auto listHeight = static_cast<float>(height - MenuTitleHeight);
    // The rows needn't fit: a list 280 high has its ninth row from 256 to 288, and the clip cuts
    // off what hangs over.
    const DrawingGuard clip = g.ClipRect(left, top, Width, listHeight);
    g.FillRectColored(left, top, Width, listHeight, TitleColor);
    for (float y = 0; y < listHeight; y += RowHeight)
        g.StrokeRectColored(left, top + y, Width - 1, RowHeight - 1, TextColor);
}

void PlatformServiceTestScreen::DrawMenu(Graphics2D& g) const {
    const IntPair size = GetViewSize(g);
    // Seven items make 24 + 7 * 24 = 192, so a view of 240 by 320 has the menu at 20, 64.
    const int32_t height = MenuTitleHeight + ItemCount * MenuItemHeight;
    const int32_t x = (size.x - MenuWidth) / 2, y = (size.y - height) / 2;
    DrawPanel(g,
              {x, y, MenuWidth, height},
              ValueList::IsAvailable() ? Text(u"Services: on") : Text(u"Services: off"));
    for (int32_t item = 0; item < ItemCount; ++item)
        DrawItem(g, item, x, y + MenuTitleHeight + item * MenuItemHeight);
}

void PlatformServiceTestScreen::DrawItem(Graphics2D& g, int32_t item, int32_t x, int32_t top) const {
    {
        // The inner block ends the grey filter with the button, before the regions and arrows
        // follow.
        const bool isEnabled = !NeedsEntry(item) || GetEntryCount(item) > 0;
        const DrawingGuard grey =
            isEnabled ? DrawingGuard() : g.PushColorFilter(1, ColorArgb(128, 128, 128, 128));
        const Look look = item == cursor ? Look::Chosen : Look::Plain;
        // Leaves a strip of `ArrowWidth` free on both sides, so the button is 200 - 48 = 152 wide.
        DrawButton(g, GetLabel(item), x + ArrowWidth, top + 4, MenuWidth - 2 * ArrowWidth, look);
    }
    AddRegion(g, ButtonRegion, {x, top, MenuWidth, MenuItemHeight}, CursorGroup | item);
    // With a single entry the arrows would lead back to the same one, so they are left out.
    if (!NeedsEntry(item) || GetEntryCount(item) < 2) return;

    const DrawingGuard small = g.PushTransform(Matrix3x3::ScalingAbout(0.25f, 0.25f));
    for (const bool isLeft : {true, false}) {
        // The left arrow starts at `x`, the right one 176 further on, each in the strip beside the
        // button.
        const int32_t left = isLeft ? x : x + MenuWidth - ArrowWidth;
        AnchoredImageDrawing::DrawIconForced(g,
                                             static_cast<float>(left + ArrowWidth / 2),
                                             static_cast<float>(top + MenuItemHeight / 2),
                                             isLeft ? LeftIcon : RightIcon,
                                             0,
                                             false,
                                             true);
        // Chooses the item, then presses the key
        const auto options =
            LayoutOptionPool::Get()->SetExtraValue(KeyGroup | (isLeft ? LeftKeyBit : RightKeyBit));
        AddRegion(g, KeyAreaRegion, {left, top, ArrowWidth, MenuItemHeight}, CursorGroup | item, options);
    }
}

}  // namespace vorel
