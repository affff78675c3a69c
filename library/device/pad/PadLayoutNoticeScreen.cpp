/*
 * Shows a panel in the middle of the darkened view that tells how to use the pointer, with a
 * blinking picture of the pad or of the keys. `OnStep` advances the blinking and decides when to
 * close, and `OnDraw` turns `blinkFrame` into the pictures' two states. Whether a pad is connected
 * is asked at each drawing, so text and picture change together when one is plugged in or out.
 */
#include "library/device/pad/PadLayoutNoticeScreen.h"

#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pad/PadInput.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/TextBox.h"

namespace vorel {
namespace {

constexpr AnimationTrack Panel{0}, Pointer{1}, Pad{2};
constexpr int32_t NoticeWidth = 310, NoticeHeight = 170;
constexpr int32_t BlinkFrames = 12;  // up, then as many pressed

constexpr Text PadText =
    u"The pad moves a pointer now, and its lower button clicks.<br>To choose with the cursor again, press "
    u"the pad's menu button or the key P.";
constexpr Text KeyText =
    u"The arrow keys move a pointer now, and Enter clicks.<br>To choose with the cursor again, press the key "
    u"P.";

/// The arrow keys, and Enter beside them.
void DrawKeys(Graphics2D& g, float x, float y, int32_t pressed) {
    // The codes count on from `Left`, so `Up` is 33, `Right` 34 and `Down` 35.
    enum : int32_t { Enter = 27, Left = 32, Up, Right, Down };
    constexpr float Pitch = 19;
    const KeyframeSpriteAnimation& keys = *AnchoredImageDrawing::GetPattern(CommonPattern::Keys);
    const DrawingGuard small = g.PushTransform(Matrix3x3::ScalingAbout(0.3f, 0.3f));
    const auto draw = [&](int32_t code, float column, float row) {
        keys.DrawAtTime(g, x + Pitch * column, y + Pitch * row, code, AnimationTrack(0));
    };
    draw(Left, 0, 1);
    draw(Up, 1, 0);
    draw(Right, 2, 1);
    draw(Down, 1, 1);
    // While pressed, Enter sits a tenth of the pitch lower, 1.9 units.
    draw(Enter, 3.5f, 1 + 0.1f * static_cast<float>(pressed));
}

}  // namespace

// The base class handles the event, but its answer is dropped: the result is false in either case.
bool PadLayoutNoticeScreen::OnWidgetEvent(const InputEvent& event) {
    WidgetScreen::OnWidgetEvent(event);
    return false;
}

bool PadLayoutNoticeScreen::OnStep() {
    WidgetScreen::OnStep();
    // Runs from 0 to 23; `OnDraw` divides by 12, so 0 to 11 show the button up and 12 to 23
    // pressed.
    blinkFrame = (blinkFrame + 1) % (2 * BlinkFrames);
    // The text no longer holds once the pointer is hidden, so the notice closes then too, however
    // it was switched off.
    const bool isOver = !GetDevice().cursor.IsCursorPointer();
    if (isOver || GetDevice().keys.KeyPressed(VirtualKey::Confirm) || IsCommandKeyPressed(BackLabel)) Close();
    return true;
}

void PadLayoutNoticeScreen::OnDraw(Graphics2D& g) {
    WidgetScreen::OnDraw(g);
    const DrawingGuard origin = g.PushOrigin(0, 0);
    Darken(g, 128);
    // A view of 640 by 360 puts the panel's corner at 165, 95.
    const IntPair view = GetViewSize(g);
    const auto x = static_cast<float>((view.x - NoticeWidth) / 2),
               y = static_cast<float>((view.y - NoticeHeight) / 2);

    const KeyframeSpriteAnimation& notice = *AnchoredImageDrawing::GetPattern(CommonPattern::PadNotice);
    const int32_t pressed = blinkFrame / BlinkFrames;
    notice.DrawAtTime(g, x, y, 0, Panel);
    const bool hasPad = PadInput::IsControllerConnected();
    TextBox::DrawTextInBox(
        g, hasPad ? PadText : KeyText, x + 24, y + 16, 263, 80, ColorArgb(30, 30, 30), 6, Anchor::LeftTop);
    {
        // The block ends the half scale here, before the pad or the keys are drawn.
        const DrawingGuard half = g.PushTransform(Matrix3x3::ScalingAbout(0.5f, 0.5f));
        notice.DrawAtTime(g, x + 100, y + 120, pressed, Pointer);
    }
    if (hasPad)
        notice.DrawAtTime(g, x + 171, y + 102, pressed, Pad);
    else
        DrawKeys(g, x + 171, y + 112, pressed);
    AddFullScreenRegion(g);
}

}  // namespace vorel
