/*
 * Draws button icons, waiting wheels, touch pulses and link buttons, mainly from one shared pack
 * of pictures. The pack must be installed first, by `LoadPack` or `SetPack`; until then
 * `GetPattern` throws. An icon takes the platform's picture if there is one, else a frame of the
 * pack's key pattern. A link button draws itself and registers its touch region in the same call,
 * so it has to be drawn within a view to react. The wheels keep their steps in static fields,
 * which all callers share.
 */
#include "library/device/canvas/AnchoredImageDrawing.h"

#include <algorithm>
#include <iterator>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pad/PadInput.h"
#include "library/device/pointer/InputLayer.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr int32_t RightBumper = 7, LeftStickLeft = 16, LeftStickDown = 19, ArrowKeyLeft = 32;
constexpr int32_t WheelSteps = 12, DegreesAStep = 360 / WheelSteps;

/// The icon with what is printed on the player's own pad.
int32_t FindSign(int32_t code) {
    // Codes 0 to 9 are translated; others, and pads with letters, keep the code as the frame. Code
    // 7 gives frame 41 for shapes and 45 for crossed letters, where codes 0 and 1 also change
    // places, as do 2 and 3.
    constexpr int32_t Shapes[] = {36, 37, 38, 39, 4, 5, 40, 41, 42, 43};
    constexpr int32_t CrossedLetters[] = {1, 0, 3, 2, 4, 5, 44, 45, 46, 47};
    const engine::Pad::Signs signs = KeyPoll::GetInput().GetPad().signs;
    if (signs == engine::Pad::Signs::Letters || code < 0 || code >= std::ssize(Shapes)) return code;
    return (signs == engine::Pad::Signs::Shapes ? Shapes : CrossedLetters)[code];
}

/// The platform's own picture of a button; null: it has none.
Ref<ImageTexture> FindGlyph(int32_t code) {
    // Indexed by icon code, so the order matters: code 7 must stay the right bumper, and 29 and 30
    // land on entries 4 and 5, the two sticks.
    constexpr PadInput::Action Actions[] = {PadInput::A,
                                            PadInput::B,
                                            PadInput::X,
                                            PadInput::Y,
                                            PadInput::LeftStick,
                                            PadInput::RightStick,
                                            PadInput::LeftBumper,
                                            PadInput::RightBumper,
                                            PadInput::LeftTrigger,
                                            PadInput::RightTrigger,
                                            PadInput::Menu,
                                            PadInput::View};
    if (!GameConfig::SteamEnabled) return nullptr;
    if (code == RightBumper && !PadInput::IsControllerConnected()) return PadInput::GetPadIconImage();
    if (code == LeftStickLeft) return PadInput::GetControllerIcon();
    if (code == 29 || code == 30) code -= 25;  // the sticks, as when they are pressed
    if (code < 0 || static_cast<size_t>(code) >= std::size(Actions)) return nullptr;
    return PadInput::GetAction(Actions[code]).GetGlyph();
}

/// A button that can be touched a little beyond its edges. `size` is that of its picture.
void DrawPageButton(Graphics2D& g, IntPair corner, IntPair size, int32_t pattern, int32_t firstTime,
                    int32_t regionType, int32_t value, const Text& page) {
    constexpr int32_t Margin = 10;
    InputEvents* const view = InputLayer::GetDrawingView();
    const bool pressed = view && view->WasRegionHitWithValue(regionType, value);
    // The pressed look is the frame after the normal one: a `firstTime` of 2 shows frame 2 or 3.
    // `value` tells apart buttons that share a region type.
    AnchoredImageDrawing::GetPattern(pattern)->DrawAtTime(
        g, static_cast<float>(corner.x), static_cast<float>(corner.y), firstTime + (pressed ? 1 : 0));
    if (!view) return;

    const Ref<LayoutOptions> options = LayoutOptionPool::GetOfKind(LayoutOptions::OwnPressesOnly);
    // The page is captured by copy, since the event comes after this call has returned and the
    // caller's text may be gone. Only a release opens the page; other events pass without effect.
    options->SetCallback([page](const InputEvent& event) {
        if (event.kind != InputEvent::Kind::Release) return;
        DeviceCanvas::GetInstance()->webPages.OpenUrl(GameConfig::WebPageAddress + u"/" +
                                                      BoxedInt::ToText(GameConfig::TitleNumber) + page);
    });
    // The region includes the context's origin, because the picture is drawn relative to it, and
    // grows by the margin on each side. With an origin of 0, a picture of 100 by 30 at 50, 40
    // takes touches from 40, 30 over 120 by 50.
    const FloatVector2 origin = g.GetOrigin();
    view->AddTouchRegion(regionType,
                         corner.x + TruncateToInt(origin.x) - Margin,
                         corner.y + TruncateToInt(origin.y) - Margin,
                         size.x + 2 * Margin,
                         size.y + 2 * Margin,
                         value,
                         options);
}

}  // namespace

void AnchoredImageDrawing::LoadPack() {
    constexpr int32_t KeepFrames = 40;
    // The file is read on the calling thread; the marking of images and the change of `pack` go to
    // the main thread, which reads that field without a lock. `SetPack` comes last, so drawing
    // never meets a pack whose images are still being marked. Empty image slots are skipped.
    const Ref<ImagePack> common = ImagePack::Create();
    common->LoadFromFile(u"common.pack");
    MainThreadInvoker::Run([&] {
        for (const Ref<ImageTexture>& image : common->GetImages())
            if (image) image->SetEvictable(true, KeepFrames);
        SetPack(common);
    });
}

const Ref<KeyframeSpriteAnimation>& AnchoredImageDrawing::GetPattern(int32_t number) {
    if (!pack) throw NullError("the common pictures are not loaded");
    return pack->GetAnimation(number);
}

void AnchoredImageDrawing::DrawIconForced(Graphics2D& g, float x, float y, int32_t code, int32_t variant,
                                          bool resolveLogical, bool forced) {
    const bool hasPad = PadInput::IsControllerConnected();
    if (GameConfig::BuildKind == GameConfig::DesktopBuildKind && !hasPad && !forced && code != RightBumper)
        return;

    const DeviceCanvas* const device = DeviceCanvas::GetInstance();
    // Resolved before the picture is looked up, so that both the platform's glyph and the printed
    // sign follow the buttons now used for confirming and cancelling. Without a device the codes
    // stay as they are.
    if (resolveLogical && device && (code == 0 || code == 1))
        code = code == 0 ? device->pad.GetConfirmPadButton() : device->pad.GetCancelPadButton();
    // Moves 16 to 19 onto 32 to 35, so 18 becomes 34. `FindGlyph` has no picture for these, so
    // they come from the key pattern.
    if (variant == 1 && code >= LeftStickLeft && code <= LeftStickDown) code += ArrowKeyLeft - LeftStickLeft;

    const Ref<ImageTexture> glyph = FindGlyph(code);
    const int32_t width = glyph ? glyph->GetDisplayWidth() : 0;
    const int32_t height = glyph ? glyph->GetDisplayHeight() : 0;
    // A picture without a size counts as none, which also keeps the division by the longer side
    // below from dividing by zero.
    if (width <= 0 || height <= 0) {
        GetPattern(CommonPattern::Keys)->DrawAtTime(g, x, y, FindSign(code), AnimationTrack(0));
        return;
    }
    const float side = code == RightBumper && !hasPad ? 75 : 60;
    // The longer side is fitted and the proportions are kept: at a side of 60, a picture of 120 by
    // 60 gets the scale 0.5 and is drawn 60 by 30.
    const float scale = side / static_cast<float>(std::max(width, height));
    const FloatVector2 size = {static_cast<float>(width) * scale, static_cast<float>(height) * scale};
    const DrawingGuard icon = g.PushLocalTransform(x, y);
    g.DrawRegionScaled(glyph, {x - size.x / 2, y - size.y / 2, size.x, size.y}, {0, 0, width, height});
}

void AnchoredImageDrawing::DrawBusySpinner(Graphics2D& g, bool dim, bool followLayoutScale) {
    constexpr float WheelBelowHub = 37;
    const float scale = followLayoutScale ? Display::GetLayoutScale() / 100 : 1;
    const float x = static_cast<float>(spinnerPosition.x), y = static_cast<float>(spinnerPosition.y);
    // Each step is 30 degrees and step 11 is followed by 0. The speed depends on how often this is
    // called, so two calls in a frame turn the wheel twice as fast.
    spinnerStep = (spinnerStep + 1) % WheelSteps;

    const DrawingGuard all = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));
    if (dim) g.FillRectColored(0, 0, 61, 61, ColorArgb(0, 0, 0, 128));
    {
        // Both transforms end with this block, so the hub drawn after it is neither halved nor
        // turned.
        const DrawingGuard half = g.PushTransform(Matrix3x3::ScalingAbout(0.5f, 0.5f));
        const DrawingGuard turn =
            g.PushTransform(Matrix3x3::Rotation(static_cast<float>(spinnerStep * DegreesAStep)));
        GetPattern(CommonPattern::Wheel)->DrawAtTime(g, x * scale, (y + WheelBelowHub) * scale, 0);
    }
    GetPattern(CommonPattern::Hub)->DrawAtTime(g, x * scale, y * scale, 0);
}

void AnchoredImageDrawing::DrawWaitIndicator(Graphics2D& g, float x, float y, bool withBackground) {
    constexpr int64_t TickMilliseconds = 100, LongestPause = 10'000;
    const int64_t now = SystemUtil::CurrentTimeMillis();
    const int64_t ticks = (now - tickTime) / TickMilliseconds;
    // Only whole ticks are taken off, so no remainder is lost: 250 milliseconds give two steps,
    // move `tickTime` on by 200 and leave 50 for the next call. A second wheel drawn at the same
    // moment finds no new ticks and shows the same step. After more than ten seconds without a
    // call the wheel starts again at 0 instead of catching up.
    if (now - tickTime <= LongestPause) {
        tickCount = static_cast<int32_t>((tickCount + ticks) % WheelSteps);
        tickTime += ticks * TickMilliseconds;
    } else {
        tickCount = 0;
        tickTime = now;
    }
    if (withBackground) GetPattern(CommonPattern::Ring)->Draw(g, x, y);
    // Pushed after the ring is drawn, so that only the wheel turns.
    const DrawingGuard turn =
        g.PushTransform(Matrix3x3::Rotation(static_cast<float>(tickCount * DegreesAStep)));
    GetPattern(CommonPattern::Wheel)->DrawAtTime(g, x, y, 0);
}

void AnchoredImageDrawing::DrawWaitIndicatorCentred(Graphics2D& g, bool withBackground) {
    // The device must exist before this is called, since the height comes from it.
    const DeviceCanvas& device = *DeviceCanvas::GetInstance();
    DrawWaitIndicator(g,
                      static_cast<float>(DeviceCanvas::GetWidth() / 2),
                      static_cast<float>(device.GetHeight() / 2),
                      withBackground);
}

void AnchoredImageDrawing::DrawLinkButton(Graphics2D& g, int32_t x, int32_t y, int32_t anchor,
                                          int32_t regionType) {
    const IntRect box = GetPattern(CommonPattern::LinkButton)->GetBounds();
    const IntPair corner = Graphics2D::AnchorOffsetInt(x, y, box.width, box.height, anchor);
    DrawPageButton(g, corner, {box.width, box.height}, CommonPattern::LinkButton, 0, regionType, 310, u"");
}

void AnchoredImageDrawing::DrawLabelledLinkButton(Graphics2D& g, int32_t x, int32_t y, bool small,
                                                  int32_t anchor, int32_t regionType) {
    const bool hasPage = GameConfig::DesktopMode || GameConfig::DevelopmentMode ||
                         (GameConfig::BuildKind == 3 && TextResources::IsBaseLanguage());
    if (!hasPage) return;
    // Frames 0 and 1 are the large button, 2 and 3 the small one, each normal and then pressed.
    // The box is measured on the normal frame, so a press doesn't shift the label.
    const int32_t time = small ? 2 : 0;
    const IntRect box = GetPattern(CommonPattern::LabelledButton)->GetFrameBounds(time);
    const IntPair corner = Graphics2D::AnchorOffsetInt(x, y, box.width, box.height, anchor);
    DrawPageButton(
        g, corner, {box.width, box.height}, CommonPattern::LabelledButton, time, regionType, 561, u"/news");

    const auto left = static_cast<float>(corner.x);
    const auto middle = static_cast<float>(corner.y + box.height / 2);
    g.SetColor(ColorArgb(0, 0, 0));
    const DrawingGuard font = g.PushFontSize(small ? 5 : 8);
    // The small button splits its label into two lines around the middle: with `middle` at 120
    // they stand at 117 and 125.
    if (small) {
        g.DrawString(u"News from", left + 4, middle - 3, Anchor::VCenter);
        g.DrawString(u"the station", left + 4, middle + 5, Anchor::VCenter);
    } else {
        g.DrawString(
            u"News from the station", left + static_cast<float>(box.width / 2), middle + 1, Anchor::Center);
    }
}

void AnchoredImageDrawing::DrawIndicatorFrame(Graphics2D& g, float x, float y, int32_t frame, float scale) {
    constexpr int32_t Frames = 16;
    const DrawingGuard grown = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));
    // The frame wraps round, so a caller may pass a growing counter: 35 shows frame 3. It must not
    // be negative, as the remainder would be negative too.
    GetPattern(CommonPattern::News)->DrawAtTime(g, x, y, frame % Frames);
}

void AnchoredImageDrawing::DrawTouchPulse(Graphics2D& g, float x, float y, int32_t elapsed,
                                          int32_t duration) {
    constexpr int32_t Side = 80;
    // A duration of zero or less counts as 1, so that the easing has a span to work over.
    duration = std::max(duration, 1);
    const int32_t alpha = IntCurveMath::EaseValue(255, 0, duration, elapsed, 0);
    // A pulse that has faded out returns before the pack is needed, so it doesn't throw even
    // without one.
    if (alpha < 1) return;
    if (!pack) throw NullError("the common pictures are not loaded");
    const float growth =
        IntCurveMath::EaseValueFloat(1, 1.5f, static_cast<float>(duration), static_cast<float>(elapsed), 0);
    // At a layout scale of 150 and the full growth of 1.5 the ring is 180 wide, while the source
    // stays the 80 by 80 picture.
    const float size = Display::GetLayoutScale() / 100 * growth * Side;
    const DrawingGuard fade = g.PushOpacity(alpha);
    g.DrawRegionScaled(
        pack->GetImage(CommonImage::Touch), {x - size / 2, y - size / 2, size, size}, {0, 0, Side, Side});
}

}  // namespace vorel
