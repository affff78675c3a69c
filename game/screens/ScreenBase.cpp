/*
 * Gives the game's screens what they share. The library's enter, step, draw and leave hooks lead
 * to Start, Update, Draw and Release, whose base versions reset the result code and advance the
 * counters. A screen opens a child either with a callback, which gets the child's result code as
 * it closes, or keeps it and fetches it later with TakeChild. The drawing part turns areas into
 * widgets of the main view and works out where a caption box lies, moving it up where the view is
 * too low.
 */
#include "game/screens/ScreenBase.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/packs/Sounds.h"
#include "game/context/values/Formatting.h"
#include "game/drawing/Panels.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/views/MainView.h"
#include "game/windows/messages/MessageWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/KeyPoll.h"
#include "library/graphics/drawing/Graphics2D.h"

using vorel::Graphics2D;
using vorel::IntRect;
using vorel::LayoutOptionPool;
using vorel::Ref;
using vorel::Text;

namespace game {
namespace {

Text FindLabelText(std::optional<CommandLabel> label) {
    return label ? GetLabelText(*label) : nullptr;
}

}  // namespace

// The services are looked up once and held by reference, so a screen must not outlive them.
ScreenBase::ScreenBase(ScreenId id)
    : LibraryScreen(static_cast<int32_t>(id)),
      context(GameContext::Instance()),
      device(*vorel::DeviceCanvas::GetInstance()),
      manager(GameScreenManager::GetInstance()),
      mainView(MainView::GetInstance()) {}

bool ScreenBase::Start() {
    // A screen can be opened again, and the answer from last time must not pass for a new one.
    resultCode = Cancelled;
    device.PollPadButtons();  // a button that is held already answers nothing here
    return true;
}

bool ScreenBase::Update() {
    // After 2147483646 comes 0, so the addition can't overflow and the count doesn't turn
    // negative.
    updateCount = NextCount(updateCount);
    return true;
}

void ScreenBase::Draw(Graphics2D& /*g*/) {
    drawCount = NextCount(drawCount);
}

bool ScreenBase::IsTopScreen() const {
    return manager.IsCurrentScreen(*this);
}

void ScreenBase::SetCommandLabels(CommandLabel left, CommandLabel right, std::optional<CommandLabel> third,
                                  std::optional<CommandLabel> fourth) {
    SetCommandLabels(GetLabelText(left), GetLabelText(right), FindLabelText(third), FindLabelText(fourth));
}

bool ScreenBase::ConfirmOnBackKey() {
    // The key for the menu comes by the same way, and X of the pad presses it too
    const bool asksForMenu = vorel::KeyPoll::IsHeld('m') || device.pad.PadButtonClicked(vorel::PadButton::X);
    // Without the check, a press meant for the menu would confirm as well. The answer is true in
    // both cases.
    if (!asksForMenu) device.keys.InjectKey(vorel::VirtualKey::Confirm);
    return true;
}

bool ScreenBase::BackPressed() const {
    const bool isPressed = InputPressed(CommandLabel::Back);
    // Requested at every call that finds the press, so ask once in a step.
    if (isPressed) context.sounds.RequestSound(Sound::Back);
    return isPressed;
}

// Children

void ScreenBase::OpenChildWithCallback(const Ref<ScreenBase>& child, CloseCallback callback) {
    // Set before the child opens; a callback that it had from earlier is replaced.
    child->onClose = std::move(callback);
    OpenChild(child);
}

void ScreenBase::OpenChildKept(const Ref<ScreenBase>& child) {
    // This reference keeps the child alive after it has closed, until TakeChild. A second kept
    // child takes the place of the first.
    pendingChild = child;
    OpenChild(child);
}

void ScreenBase::OpenMessageWindow(const Text& text) {
    OpenChild(CreateSimpleMessageWindow(text));
}

Ref<GameWindow> ScreenBase::OpenMessageWindowKept(const Text& text, const Text& labels, int32_t cursor) {
    const Ref<GameWindow> window = CreateSimpleMessageWindow(text, labels, cursor);
    OpenChildKept(window);
    return window;
}

void ScreenBase::CloseChildWindow() {
    const Ref<LibraryScreen> self = shared_from_this();  // the callback may let go of it
    // The callback is taken out before it runs, so closing again from inside it can't call it
    // twice. It runs before Close, with the result code already set.
    if (const CloseCallback callback = std::exchange(onClose, nullptr)) callback(resultCode);
    Close();
}

void ScreenBase::CloseWithResult(int32_t result) {
    resultCode = result;
    CloseChildWindow();
}

// Drawing

bool ScreenBase::ArePanelsOff() const {
    const Ref<ScreenBase> other = panelOwner.lock();
    // An owner that no longer exists counts as having its panels on. Its own flag is what counts,
    // not that of a further owner behind it.
    return panelsOff || (other && other->panelsOff);
}

IntRect ScreenBase::DrawPanel(Graphics2D& g, const IntRect& area, const PanelStyle& style) const {
    const auto draw = [&](int32_t value, int32_t flags) {
        const MainView::Options options = LayoutOptionPool::GetOfKind(flags);
        if (style.type == RegionType::Button || style.type == RegionType::Choice)
            options->SetPadding(20, 20, 10, 10);
        MainView::DrawWidget(g, style.type, area, value, options);
    };
    // Being plain takes SelectFirst from ListRow and Cover and the pulse from Choice; Button and
    // Panel ignore it. Button also passes 0 in place of the style's value.
    const int32_t selects = style.isPlain ? 0 : RegionOption::SelectFirst;
    switch (style.type) {
        case RegionType::Button:
            draw(0, RegionOption::Pulse);
            break;
        case RegionType::Choice:
            draw(style.value, style.isPlain ? 0 : RegionOption::Pulse);
            break;
        case RegionType::ListRow:
            draw(style.value, selects);
            break;
        case RegionType::Panel:
            draw(style.value, 0);
            break;
        case RegionType::Cover:
            if (!ArePanelsOff()) draw(style.value, selects | vorel::LayoutOptions::PassThrough);
            break;
        default:
            break;
    }
    return area;
}

CaptionLayout ScreenBase::DrawCaptionBox(Graphics2D& g, const CaptionBox& box) {
    constexpr int32_t Middle = 120, TitleHeight = 16, BottomMargin = 6;
    Text title = box.title;
    // Pages count from 0, so page 0 of 3 reads 1/3.
    if (box.pageCount > 1)
        title = Localize(title) + u" " + FormatNumber(box.page + 1) + u"/" + FormatNumber(box.pageCount);
    const int32_t reach = g.GetOriginY() + TitleHeight + box.size.y + BottomMargin;
    // Zero or negative, so a box moves up but not down. With origin 0 and a box 150 high, reach is
    // 16 + 150 + 6 = 172; a view 160 high gives -12.
    const int32_t shift = std::min(mainView.GetLogicalHeight() - reach, 0);
    // The qualifier is needed, as this method's own name hides the free function.
    game::DrawCaptionBox(g, box.size, shift, title);
    if (IsTopScreen()) topDrawCount = NextCount(topDrawCount);

    // For a box of 200 by 150 without a shift, left is 120 - 100 = 20 and top is 120 - 75 + 16 =
    // 61. The body then reaches to 220 and 195, with those edges included.
    const int32_t left = Middle - box.size.x / 2, top = Middle - box.size.y / 2 + TitleHeight + shift;
    const CaptionLayout::Area body = {left, top, left + box.size.x, top + box.size.y - TitleHeight};
    const auto [sides, above, below] = box.margins;
    const CaptionLayout::Area inner = {left + sides, top + above, body.right - sides, body.bottom - below};
    if (box.innerArea == InnerArea::Sunk)
        DrawBevelPanel(g, {inner.left, inner.top, inner.GetWidth(), inner.GetHeight()});
    return {body, inner};
}

}  // namespace game
