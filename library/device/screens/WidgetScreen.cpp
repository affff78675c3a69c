/*
 * Gives screens a common set of widgets: panels, bars and buttons to draw, regions to touch, and a
 * cursor. While a screen draws, it adds touch regions that carry a value. The filter that
 * `OnEnter` puts on the view gets the events of these regions and turns them into widget values
 * and key presses, so that a touch can be handled like a key. `OnLeave` takes the filter off
 * again. The cursor is moved by keys in `MoveCursor` or set through `SetWidgetValue`.
 */
#include "library/device/screens/WidgetScreen.h"

#include <algorithm>
#include <limits>

#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/TextBox.h"

namespace vorel {
namespace {

constexpr AnimationTrack FrameTracks{0}, TitleTracks{9};
constexpr int32_t FrameWidth = 8, TitleBarHeight = 21, BarHeight = 16;

KeyframeSpriteAnimation& GetSkin() {
    return *AnchoredImageDrawing::GetPattern(CommonPattern::Skin);
}

// A widget's value holds its group in the upper 16 bits and an index in the lower ones: 0x30002 is
// index 2 of group 0x30000. The group is not shifted down, so group constants are compared in this
// form.
int32_t GroupOf(int32_t value) {
    return value & ~0xFFFF;
}
int32_t IndexOf(int32_t value) {
    return value & 0xFFFF;
}

/// The value of a widget, then those that its options set along with it.
void ApplyWidgetValues(const InputEventRecord& widget) {
    const int32_t value = widget.value;
    // A value up to 0xFFFF names no group and sets nothing. The extra values are applied even
    // then, and without this test.
    if (value > 0xFFFF) WidgetValueTarget::SetTopValue(GroupOf(value), IndexOf(value));
    if (!widget.options) return;
    for (const int32_t extra : widget.options->extra)
        WidgetValueTarget::SetTopValue(GroupOf(extra), IndexOf(extra));
}

}  // namespace

bool WidgetScreen::OnEnter() {
    stepCount = drawCount = 0;
    GetDevice().PollPadButtons();  // a button that is held already opens or answers nothing here
    SetCommandLabels(
        u"", BackLabel, nullptr, nullptr);  // a screen with other commands sets its own after this
    InputEvents* const view = InputLayer::GetScreenView();
    // Without a view the screen still opens, only without touches.
    if (!view) return true;
    // The view gets no share in the screen's ownership, or its filter would keep the screen alive.
    // Locking it for the call also keeps it from being destroyed while it handles the event. Once
    // it is gone, the filter answers as for an event that is no widget's.
    const Weak<LibraryScreen> weak = weak_from_this();
    view->AddScreenFilter(*this, [this, weak](const InputEvent& event) {
        const Ref<LibraryScreen> self = weak.lock();
        return !self || OnWidgetEvent(event);
    });
    return true;
}

bool WidgetScreen::OnStep() {
    // Starts again at 0 before the largest integer is reached, as counting past that would be
    // undefined.
    stepCount = (stepCount + 1) % std::numeric_limits<int32_t>::max();
    return true;
}

void WidgetScreen::OnDraw(Graphics2D& /*g*/) {
    drawCount = (drawCount + 1) % std::numeric_limits<int32_t>::max();
}

bool WidgetScreen::OnLeave() {
    if (InputEvents* const view = InputLayer::GetScreenView()) view->RemoveScreenFilters(*this);
    return true;
}

int32_t WidgetScreen::GetWidgetValue(int32_t group) {
    // The index in `group` is ignored here, while `SetWidgetValue` compares the whole number and
    // needs the bare group.
    return GroupOf(group) == CursorGroup ? cursor : 0;
}
void WidgetScreen::SetWidgetValue(int32_t group, int32_t index) {
    // The index is the number of the key's bit: 5 injects 32. The mask keeps the shift within the
    // 32 bits of the word.
    if (group == KeyGroup) GetDevice().keys.InjectKey(1u << (index & 31));
    if (group == CursorGroup) cursor = index;
}

// A button sets its values as soon as the pointer enters it, but injects its key only on release.
// The values are set once more before that, so they are in place when the key is seen. A key area
// sets its values on a click and injects no key here.
bool WidgetScreen::OnWidgetEvent(const InputEvent& event) {
    using Kind = InputEvent::Kind;
    switch (event.GetType()) {
        case ButtonRegion: {
            const bool isLetGo = event.kind == Kind::Release;
            if (isLetGo || event.kind == Kind::Enter) ApplyWidgetValues(*event.region);
            if (!isLetGo) return false;
            const LayoutOptions* options = event.region->options.get();
            // The first character of the option's value serves as the key's bits; without one the
            // button confirms.
            const bool hasKey = options && !options->value.empty();
            GetDevice().keys.InjectKey(hasKey ? static_cast<uint32_t>(options->value[0])
                                              : VirtualKey::Confirm);
            return false;
        }
        case KeyAreaRegion:
            if (event.kind == Kind::Click) ApplyWidgetValues(*event.region);
            return false;
        default:
            return true;
    }
}

// Keys

DeviceCanvas& WidgetScreen::GetDevice() {
    return *DeviceCanvas::GetInstance();
}

// Goes by the label and not by the side, so the caller needn't know which of the two soft keys
// carries the command.
bool WidgetScreen::IsCommandKeyPressed(const Text& label) {
    DeviceCanvas& device = GetDevice();
    return (device.labels.GetCommandLabel(0) == label && device.keys.KeyPressed(VirtualKey::Soft1)) ||
           (device.labels.GetCommandLabel(1) == label && device.keys.KeyPressed(VirtualKey::Soft2));
}

void WidgetScreen::MoveCursor(uint32_t backKey, uint32_t forwardKey, int32_t count) {
    // With fewer than two entries there is nowhere to go, and a count of 0 would divide by zero
    // below.
    if (count < 2) return;
    // Adding `count - 1` steps back without going negative: of 5 entries, 0 leads to 4. Forward, 4
    // leads to 0. Both keys in one step cancel each other out.
    if (GetDevice().keys.KeyRepeated(backKey)) cursor = (cursor + count - 1) % count;
    if (GetDevice().keys.KeyRepeated(forwardKey)) cursor = (cursor + 1) % count;
}

// Touch regions

void WidgetScreen::AddRegion(const Graphics2D& g, RegionType type, const IntRect& area, int32_t value,
                             const Ref<LayoutOptions>& options) {
    InputEvents* const view = InputLayer::GetDrawingView();
    const ScreenStack* const stack = ScreenStack::GetInstance();
    // Covered screens can be drawn too, but only the top one may be touched. While another screen
    // is being called, its regions are dropped.
    if (!view || !stack || stack->GetCurrent() != stack->GetTop()) return;
    const FloatVector2 origin = g.GetOrigin();
    const FloatRect rect = area.ToFloatRect();
    const FloatRect moved = {rect.x + origin.x, rect.y + origin.y, rect.width, rect.height};
    // From the drawing's units to those of the view, with the origin added first: at twice the
    // view's scale, x 10 with an origin of 5 ends up at 30, and a width of 8 becomes 16.
    const IntRect place = (moved * (g.GetZoom() / view->GetScale())).ToIntRect();
    view->AddTouchRegion(type, place.x, place.y, place.width, place.height, value, options);
}

void WidgetScreen::AddFullScreenRegion(const Graphics2D& g) {
    const IntPair size = GetViewSize(g);
    const FloatVector2 origin = g.GetOrigin();
    // `AddRegion` adds the origin, so it is taken off here: with an origin of 20, the area starts
    // at -20 and lands on the view's edge.
    AddRegion(g, ButtonRegion, {-TruncateToInt(origin.x), -TruncateToInt(origin.y), size.x, size.y});
}

// Drawing

IntPair WidgetScreen::GetViewSize(const Graphics2D& g) {
    // The zoom is in percent: a clip 640 wide at zoom 200 measures 320 units. A narrower clip
    // makes the view smaller for everything that is laid out by it.
    const FloatRect view = g.GetClipRect() * (100 / g.GetZoom());
    return {TruncateToInt(view.width), TruncateToInt(view.height)};
}

// Shrinks the drawing until the given size fits, for as long as the object lives, and never
// enlarges it. In a view of 320 by 240, a size of 400 by 240 gives 0.8, so a zoom of 100 becomes
// 80.
WidgetScreen::FittedZoom::FittedZoom(Graphics2D& g, int32_t width, int32_t height)
    : g(g), zoomBefore(g.GetZoom()) {
    const FloatVector2 view = GetViewSize(g).ToFloatVector2();
    const float scale =
        std::min({view.x / static_cast<float>(width), view.y / static_cast<float>(height), 1.0f});
    if (scale < 1) g.SetZoom(zoomBefore * scale);
}
WidgetScreen::FittedZoom::~FittedZoom() {
    g.SetZoom(zoomBefore);
}

void WidgetScreen::Darken(Graphics2D& g, int32_t alpha) {
    const IntPair size = GetViewSize(g);
    // The view's size is cut to whole units; the extra one covers the strip that would stay bright
    // at the right and lower edges.
    g.FillRectColored(
        0, 0, static_cast<float>(size.x + 1), static_cast<float>(size.y + 1), ColorArgb(0, 0, 0, alpha));
}

// `area` is the inside of the frame, which lies 8 units further out: an area 100 wide gets a box
// of 116. The title bar takes up the top of the area itself, so contents have to start below it.
void WidgetScreen::DrawPanel(Graphics2D& g, const IntRect& area, const Text& title) {
    const FloatRect place = area.ToFloatRect();
    GetSkin().DrawBox(g,
                      place.x - FrameWidth,
                      place.y - FrameWidth,
                      area.width + 2 * FrameWidth,
                      area.height + 2 * FrameWidth,
                      0,
                      FrameTracks);
    GetSkin().DrawBarX(g, place.x, place.y, area.width, 0, TitleTracks);
    TextBox::DrawTextInBox(
        g, title, place.x + 6, place.y, place.width - 12, TitleBarHeight - 1, TitleColor, 0, Anchor::Center);
}

void WidgetScreen::DrawBar(Graphics2D& g, int32_t x, int32_t y, int32_t width, Look look) {
    // The look's number goes to the skin as it is, so the enumerators must keep values that suit
    // the skin.
    GetSkin().DrawBarX(
        g, static_cast<float>(x), static_cast<float>(y), width, static_cast<int32_t>(look), FrameTracks);
}

// Only draws. The region that makes the button react to touches has to be added separately.
void WidgetScreen::DrawButton(Graphics2D& g, const Text& label, int32_t x, int32_t y, int32_t width,
                              Look look) {
    DrawBar(g, x, y, width, look);
    TextBox::DrawTextInBox(g,
                           label,
                           static_cast<float>(x + 4),
                           static_cast<float>(y),
                           static_cast<float>(width - 8),
                           BarHeight - 1,
                           look == Look::Chosen ? ChosenColor : TextColor,
                           0,
                           Anchor::Center);
}

}  // namespace vorel
