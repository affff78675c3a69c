/*
 * Draws the bar with the two corner keys, the transfer sign and the developer tools, and turns
 * touches on them into key presses or requests to the screen manager. Drawing also lays out the
 * touch regions, so an element that is not drawn usually cannot be touched. HandleEvent receives
 * the events of these regions and finds the key to press in the value that drawing gave them. On
 * the title, HoldKey may stand in for LeftKey: it carries the same label and key, but opens the
 * transfer when held long enough. Places are in the bar's own units, which the scale, a
 * percentage, turns into pixels.
 */
#include "game/screens/views/ButtonBarOverlay.h"

#include <algorithm>

#include "game/drawing/Palette.h"
#include "game/online/transfer/SaveTransferScreen.h"
#include "game/screens/Device.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/ScreenBase.h"
#include "game/screens/views/CommandLabel.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "game/screens/views/UiRootLayer.h"
#include "game/screens/views/ViewGuard.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pad/PadInput.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/storage/files/TextTools.h"

using vorel::ColorArgb;
using vorel::Display;
using vorel::DrawingGuard;
using vorel::GameConfig;
using vorel::Graphics2D;
using vorel::InputEvent;
using vorel::IntPair;
using vorel::IntRect;
using vorel::Text;
using vorel::TextTools;
namespace VirtualKey = vorel::VirtualKey;

namespace game {

using Kind = vorel::InputEvent::Kind;
using Sprite = SpriteSheet::Sprite;

namespace {

// These number the entries of BarImages and must keep the same order.
enum : int32_t { KeysImage, BandImage, MarksImage };
const SpriteSheet::Image BarImages[] = {{u"bar-keys.png", 240}, {u"bar-band.png", 8}, {u"bar-marks.png", 96}};

// A sprite names its image, an offset that DrawSpriteAt adds to the place, and the part of the
// image to show.
constexpr Sprite Backdrop = {KeysImage, {}, {0, 0, 80, 56}};
constexpr Sprite TopBand = {BandImage, {}, {0, 0, 8, 8}};
constexpr Sprite FingerUp = {MarksImage, {}, {56, 0, 16, 20}}, FingerDown = {MarksImage, {}, {76, 0, 16, 20}};
constexpr Sprite TransferMark = {MarksImage, {}, {0, 22, 64, 18}};

// The pressed sprite is drawn over the plain one. Labels are centred by the plain size and regions
// take the pressed size, so the two must be equally large.
struct Look {
    Sprite plain, pressed;
    int32_t fontSize;
};
constexpr Look LeftLook = {{KeysImage, {}, {80, 0, 80, 56}}, {KeysImage, {}, {160, 0, 80, 56}}, 10};
constexpr Look RightLook = {{KeysImage, {}, {0, 56, 80, 56}}, {KeysImage, {}, {80, 56, 80, 56}}, 10};
constexpr Look ToolLook = {{MarksImage, {}, {0, 0, 54, 20}}, {MarksImage, {}, {0, 0, 54, 20}}, 8};

constexpr int32_t FullHeight = 82;
// The hold must last more than five seconds. The finger changes its picture every 400
// milliseconds, so a full blink takes 800.
constexpr int64_t TransferHoldMs = 5000, BlinkMs = 400;

// Returns a reference to one of the constants, never a copy, because DrawElement compares
// addresses to recognise the tools. Whatever is not a corner key gets ToolLook.
const Look& GetLook(int32_t element) {
    if (element == ButtonBarOverlay::RightKey) return RightLook;
    return element == ButtonBarOverlay::LeftKey || element == ButtonBarOverlay::HoldKey ? LeftLook : ToolLook;
}

// Any number of parts other than three or four gives nothing, and DrawLabel then falls back on
// white text or leaves out the ground.
std::optional<ColorArgb> ParseColor(const Text& text) {
    const vorel::Array<int32_t> parts = TextTools::SplitInts(text, u",");
    if (parts.Length() == 3) return ColorArgb(parts[0], parts[1], parts[2]);
    if (parts.Length() == 4) return ColorArgb(parts[0], parts[1], parts[2], parts[3]);
    return std::nullopt;
}

}  // namespace

// The form is text, text colour, ground colour, parted by bars. From "Back|255,240,0|60,40,20"
// comes the text Back, in 255,240,0 on a ground of 60,40,20. The colours may be missing, and parts
// after the third are ignored.
ButtonBarOverlay::Label ButtonBarOverlay::Label::Parse(const Text& text) {
    const vorel::Array<Text> parts = TextTools::SplitText(text, u"|");
    Label label = {parts[0]};
    if (parts.Length() > 1) label.color = ParseColor(parts[1]);
    if (parts.Length() > 2) label.ground = ParseColor(parts[2]);
    return label;
}

ButtonBarOverlay::ButtonBarOverlay(GameScreenManager& manager, MotionOverlayPool& overlays,
                                   const vorel::Ref<MainView>& mainView)
    : manager(manager), overlays(overlays), mainView(mainView), sprites(BarImages) {
    textStyle.SetFontSize(14);
    FitScale();
}

ButtonBarOverlay& ButtonBarOverlay::GetInstance() {
    return UiRootLayer::GetInstance().GetButtonBar();
}

// Size

void ButtonBarOverlay::FitScale() {
    constexpr float DesignWidth = 320;
    // Makes the base width 320 units wide: a base width of 640 with a layout scale of 100 gives a
    // scale of 200.
    SetScale(static_cast<float>(Display::GetBaseSize().x) * Display::GetLayoutScale(true) / DesignWidth);
}

float ButtonBarOverlay::GetShrinkFactor() const {
    // A main view 320 wide gives 156 / 240 = 0.65, and the bar becomes 53 units high instead of
    // 82. A view 400 wide gives about 0.98, which is not below 0.9, so the answer is 0. That 0
    // means no shrinking, not a size of nothing.
    const float factor = static_cast<float>(mainView->GetLogicalWidth() - 164) / 240;
    return factor < 0.9f ? factor : 0;
}

int32_t ButtonBarOverlay::GetBarHeight() const {
    return IsShrunk() ? static_cast<int32_t>(GetShrinkFactor() * FullHeight) : FullHeight;
}

// Drawing

void ButtonBarOverlay::DrawContent(Graphics2D& g) {
    const ViewGuard view(g, *this);
    const vorel::TextStateGuard fullSize(false);
    const DrawingGuard font = g.PushTextStyle(textStyle);
    DrawTopBand(g);
    DrawCornerButtons(g);
    DrawTools(g);
}

/// Fills the room above the main view.
void ButtonBarOverlay::DrawTopBand(Graphics2D& g) const {
    // The distance from the top of the bar's area to the main view, turned from pixels into units:
    // 60 pixels at a scale of 200 are 30 units. With no room above there is nothing to fill.
    const float bottom = static_cast<float>(mainView->GetOriginY() - GetOriginY()) * 100 / GetScale();
    if (bottom <= 0) return;
    // The band is never squeezed below its picture's 8 units. In a gap of 5 it starts at -3, so
    // the surplus lies above the edge and the lower end still meets the main view.
    const float height = std::max(bottom, static_cast<float>(TopBand.source.height));
    sprites.Draw(g, TopBand, {0, bottom - height, static_cast<float>(GetLogicalWidth() + 1), height});
}

void ButtonBarOverlay::DrawCornerButtons(Graphics2D& g) {
    const Text &leftLabel = GetDevice().labels.GetFirstCommandLabel(),
               &rightLabel = GetDevice().labels.GetSecondCommandLabel();
    const int32_t bottom = GetLogicalHeight();
    // Both keys are 80 by 56 and reach 11 units past their side and 8 past the lower edge.
    const IntPair left = {-11, bottom - 48}, right = {GetLogicalWidth() - 69, bottom - 48};
    // The backdrop asks only for a label that is not null. An empty one shows the bare backdrop,
    // as DrawElement then draws no key.
    if (!IsShrunk() && !leftLabel.IsNull()) DrawSpriteAt(g, left, Backdrop);
    if (!IsShrunk() && !rightLabel.IsNull()) DrawSpriteAt(g, right, Backdrop);

    const bool offersTransfer = OffersTransfer();
    // HoldKey passes on the same key code, so a plain click does the same as on LeftKey.
    DrawElement(g, left, offersTransfer ? HoldKey : LeftKey, leftLabel, VirtualKey::Soft1);
    DrawElement(g, right, RightKey, rightLabel, VirtualKey::Soft2);
    // After the keys, so that the sign lies over them.
    if (offersTransfer) DrawTransferSign(g);
}

void ButtonBarOverlay::DrawTransferSign(Graphics2D& g) {
    const IntPair place = {3, GetLogicalHeight() - (IsShrunk() ? 54 : 68)};
    const IntPair size = {TransferMark.source.width, TransferMark.source.height};
    // Both branches give a guard, so the filter, if there is one, lasts until the sign is drawn.
    const DrawingGuard light =
        WasRegionHit(TransferSign) ? g.PushColorFilter(1, {255, 255, 255, 128}) : DrawingGuard();
    DrawSpriteAt(g, place, TransferMark);
    AddTouchRegion(TransferSign, place.x, place.y, size.x, size.y, 0);
}

/// Without a server the title has no left key, and nobody to transfer to.
bool ButtonBarOverlay::OffersTransfer() const {
    return manager.IsCurrentScreenId(ScreenId::Title) &&
           !GetDevice().labels.GetFirstCommandLabel().IsNullOrEmpty();
}

void ButtonBarOverlay::OpenTransfer() const {
    // Asked again here, since the screen or its labels may have changed after the sign was drawn.
    if (OffersTransfer()) manager.PostOpen(vorel::MakeRef<SaveTransferScreen>());
}

void ButtonBarOverlay::DrawTools(Graphics2D& g) {
    const int32_t right = GetLogicalWidth(), y = GetLogicalHeight() - 63;
    const IntPair hidePlace = {right - 54, y - 20};
    if (areToolsHidden) {
        // While the tools are hidden, an unseen region stays where the Hide button was, so that a
        // touch there brings them back.
        if (!GameConfig::SuppressDebugDisplay)
            AddTouchRegion(HideTool, hidePlace.x, hidePlace.y, GetWidth(), 35, 0);
        return;
    }
    if (!GameConfig::DevelopmentMode || manager.IsScreenshotRunning()) return;
    // A click on Debug sends its key, while Slow and Fast hold theirs down for as long as they are
    // touched. Regions, Pictures and Hide are handled in OnClick without a key.
    DrawElement(g, {3, y}, MenuTool, u"Debug", VirtualKey::Num1);
    DrawElement(g, {63, y}, RegionTool, u"Regions");
    DrawElement(g, {123, y}, PictureTool, u"Pictures");
    DrawElement(g, {right - 114, y}, SlowTool, u"Slow", VirtualKey::Star);
    DrawElement(g, {right - 54, y}, FastTool, u"Fast", VirtualKey::Num4);
    DrawElement(g, hidePlace, HideTool, u"Hide");
}

void ButtonBarOverlay::DrawElement(Graphics2D& g, IntPair place, Element element, const Text& label,
                                   uint32_t key) {
    // An element without a label gets no region either, so it cannot be pressed.
    if (label.IsNullOrEmpty()) return;
    const Look& look = GetLook(element);
    DrawSpriteAt(g, place, look.plain);
    if (WasRegionHit(element)) DrawSpriteAt(g, place, look.pressed);
    DrawLabel(g, place, element, label);
    if (&look != &ToolLook) PlacePrompt(place, element);
    AddRegion(place, element, label, key);
}

void ButtonBarOverlay::DrawLabel(Graphics2D& g, IntPair place, Element element, const Text& text) {
    // Each text is parsed once and kept under its full form, colours included; the same words in
    // another colour are a separate entry.
    auto known = labelCache.find(text);
    if (known == labelCache.end()) known = labelCache.emplace(text, Label::Parse(text)).first;
    const Label& label = known->second;

    const Look& look = GetLook(element);
    const vorel::FloatRect box =
        IntRect{place.x, place.y, look.plain.source.width, look.plain.source.height}.ToFloatRect();
    // The ground would cover the pressed look, so it is left out while the element is touched. It
    // keeps 1 unit free at the left and top and 2 at the right and bottom.
    if (label.ground && !WasRegionHit(element))
        g.FillRectColored(box.x + 1, box.y + 1, box.width - 3, box.height - 3, *label.ground);

    IntPair middle = {place.x + look.plain.source.width / 2 - 1, place.y + look.plain.source.height / 2 - 1};
    int32_t room = 60;
    // The finger takes the room from 22 to 6 units left of the middle. The label, moved by 12 and
    // narrowed to 34, runs from 5 left of it to 29 right, and so clears the finger. Other labels
    // get 30 on either side.
    if (element == HoldKey) {
        const bool isDown = vorel::SystemUtil::CurrentTimeMillis() / BlinkMs % 2 == 1;
        DrawSpriteAt(g, middle - IntPair{22, 10}, isDown ? FingerDown : FingerUp);
        middle.x += 12;
        room = 34;
    }
    const DrawingGuard font = g.PushFontSize(look.fontSize);
    g.SetColor(label.color.value_or(Palette::White));
    g.DrawStringInBox(label.text,
                      static_cast<float>(middle.x - room / 2),
                      static_cast<float>(middle.y),
                      static_cast<float>(room),
                      vorel::Anchor::Center);
}

void ButtonBarOverlay::DrawSpriteAt(Graphics2D& g, IntPair place, const Sprite& sprite) const {
    place = place + sprite.offset;
    sprites.Draw(
        g, sprite, IntRect{place.x, place.y, sprite.source.width, sprite.source.height}.ToFloatRect());
}

/// The sign of the pad's button that presses it. Only the platform's client has one for the mouse.
void ButtonBarOverlay::PlacePrompt(IntPair place, Element element) const {
    constexpr int32_t Inset = 23;
    if (!vorel::PadInput::IsControllerConnected() && !GameConfig::SteamEnabled) return;
    const bool isRight = element == RightKey;
    // The inset is mirrored: 23 units from the left edge of the left key, and 80 - 23 = 57 from
    // the left edge of the right one.
    const int32_t x = place.x + (isRight ? RightLook.plain.source.width - Inset : Inset);
    GetDevice().prompts.PlaceButtonPrompt(isRight ? PadButton::RightBumper : PadButton::LeftBumper,
                                          static_cast<float>(x) * GetScale() / 100,
                                          static_cast<float>(place.y + 5) * GetScale() / 100);
}

void ButtonBarOverlay::AddRegion(IntPair place, Element element, const Text& label, uint32_t key) {
    const IntRect& source = GetLook(element).pressed.source;
    const IntRect seen = {place.x, place.y, source.width, source.height};
    IntRect area = seen;
    const bool leavesWindow =
        element == RightKey && label == GetLabelText(CommandLabel::Back) &&
        (manager.IsCurrentScreenId(ScreenId::Window) || manager.IsCurrentScreenId(ScreenId::SaveTransfer));
    // Back on a window can be touched beyond its picture: the region of 80 by 56 grows to 90 by
    // 86. Only the left and top edges move, and the seen rectangle stays as drawn.
    if (leavesWindow) area = {area.x - 10, area.y - 30, area.width + 10, area.height + 30};
    // The region may be missing, and then there is nothing to mark. The widget place is where
    // OnClick lets the flash appear.
    if (const auto region =
            AddTouchRegion(element, area.x, area.y, area.width, area.height, static_cast<int32_t>(key))) {
        region->SetWidgetPlace(place.x, place.y);
        region->seen = seen;
    }
}

// Pointer

void ButtonBarOverlay::HandleEvent(const InputEvent& event) {
    // These checks do not shut each other out: an event of HoldKey is first timed here and, if it
    // is a click, also goes to OnClick.
    if (event.GetType() == HoldKey) OnHoldKeyEvent(event);
    if (event.GetType() == FastTool || event.GetType() == SlowTool) OnHeldToolEvent(event);
    if (event.kind == Kind::Click) OnClick(*event.region);
}

void ButtonBarOverlay::OnClick(const vorel::InputEventRecord& region) {
    switch (region.type) {
        case LeftKey:
        case RightKey:
        case HoldKey:
        case MenuTool:
            // The value is the key code that AddRegion stored with the region.
            GetDevice().keys.InjectKey(static_cast<uint32_t>(region.value));
            break;
        case RegionTool:
            isRegionViewOn = !isRegionViewOn;
            break;
        case PictureTool:
            manager.RequestScreenshots(mainView);
            break;
        case HideTool:
            areToolsHidden = !areToolsHidden;
            break;
        case TransferSign:
            OpenTransfer();
            break;
    }

    // Only AddRegion gives a region its place. The transfer sign and the unseen Hide region are
    // added without one, and so get no flash.
    const bool isSeen = region.widgetX != INT_MAX;
    if (!isSeen) return;
    const Sprite& pressed = GetLook(region.type).pressed;
    const OverlayItem::Flash flash = {
        .image = sprites.GetImage(pressed),
        .size = IntPair{pressed.source.width, pressed.source.height}.ToFloatVector2(),
        .source = sprites.GetSource(pressed)};
    overlays.Spawn(*this, IntPair{region.widgetX, region.widgetY}.ToFloatVector2(), flash, &region);
}

void ButtonBarOverlay::OnHoldKeyEvent(const InputEvent& event) {
    const int64_t now = vorel::SystemUtil::CurrentTimeMillis();
    // An empty holdStart means that no hold is being timed.
    if (event.kind == Kind::Press) holdStart = now;
    if (event.kind == Kind::PressLeave || event.kind == Kind::Cancel) holdStart.reset();

    const bool isLongEnough = holdStart && now - *holdStart > TransferHoldMs && WasRegionHit(HoldKey);
    // Decided on an Over event, so the transfer opens while the key is still held, not on letting
    // go.
    if (event.kind != Kind::Over || !isLongEnough) return;
    // Cleared before opening, so that one hold opens the transfer once; the next needs a new
    // press.
    holdStart.reset();
    OpenTransfer();
}

void ButtonBarOverlay::OnHeldToolEvent(const InputEvent& event) const {
    const auto key = static_cast<uint32_t>(event.GetValue());
    // A change of screens lets go of all keys.
    const bool wasDropped =
        event.kind == Kind::Over && WasRegionHit(event.GetType()) && !GetDevice().keys.KeyHeld(key);
    // If the key has come up while the touch still rests on the tool, it is pressed again, so the
    // speed carries over to the next screen until the touch leaves or is cancelled.
    if (event.kind == Kind::Press || wasDropped) GetDevice().keys.PressKeys(key);
    if (event.kind == Kind::PressLeave || event.kind == Kind::Cancel) GetDevice().keys.ReleaseKeys(key);
}

}  // namespace game
