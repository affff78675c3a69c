#include "library/device/pad/PadLayoutNoticeScreen.h"

#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/letters/TextBox.h"

namespace vorel {
namespace {

constexpr AnimationTrack Panel{0}, Pointer{1}, Pad{2};
constexpr int32_t NoticeWidth = 310, NoticeHeight = 170;
constexpr int32_t BlinkFrames = 12;  // up, then as many pressed

}  // namespace

bool PadLayoutNoticeScreen::OnWidgetEvent(const InputEvent& event) {
    WidgetScreen::OnWidgetEvent(event);
    return false;
}

bool PadLayoutNoticeScreen::OnStep() {
    WidgetScreen::OnStep();
    blinkFrame = (blinkFrame + 1) % (2 * BlinkFrames);
    const bool isOver = !GetDevice().cursor.IsCursorPointer();
    if (isOver || GetDevice().keys.KeyPressed(VirtualKey::Confirm) || IsCommandKeyPressed(BackLabel)) Close();
    return true;
}

void PadLayoutNoticeScreen::OnDraw(Graphics2D& g) {
    WidgetScreen::OnDraw(g);
    const DrawingGuard origin = g.PushOrigin(0, 0);
    Darken(g, 128);
    const IntPair view = GetViewSize(g);
    const auto x = static_cast<float>((view.x - NoticeWidth) / 2),
               y = static_cast<float>((view.y - NoticeHeight) / 2);

    const KeyframeSpriteAnimation& notice = *AnchoredImageDrawing::GetPattern(CommonPattern::PadNotice);
    const int32_t pressed = blinkFrame / BlinkFrames;
    notice.DrawAtTime(g, x, y, 0, Panel);
    TextBox::DrawTextInBox(g,
                           u"The pad moves a pointer now, and its lower button clicks.<br>To choose with the "
                           u"cursor again, press the pad's menu button or the key P.",
                           x + 24,
                           y + 16,
                           263,
                           80,
                           ColorArgb(30, 30, 30),
                           6,
                           Anchor::LeftTop);
    {
        const DrawingGuard half = g.PushTransform(Matrix3x3::ScalingAbout(0.5f, 0.5f));
        notice.DrawAtTime(g, x + 100, y + 120, pressed, Pointer);
    }
    notice.DrawAtTime(g, x + 171, y + 102, pressed, Pad);
    AddFullScreenRegion(g);
}

}  // namespace vorel
