/*
 * Works out which views have to make room for the notch and by how much, and paints and flips a
 * pretend one. The answers for a view build on each other: the margins at the sides depend on the
 * side of the notch, which counts only for a view that reaches the bottom of the device. A click
 * in the preview writes `Display::cutoutSide`, while the rest asks `Display::GetCutoutSide`.
 */
#include <algorithm>

#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pointer/InputLayer.h"
#include "library/foundation/maths/Anchor.h"
#include "library/foundation/program/Display.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

// The notch in the screen of a phone: what views keep free for it, and its picture in a window that plays
// one.

namespace vorel {

bool InputEvents::ReachesCutoutEdge() const {
    const DeviceCanvas* device = DeviceCanvas::GetInstance();
    return device && Display::HasCutout() && originY + height >= device->GetHeight();
}

int32_t InputEvents::GetCutoutSide() const {
    return ReachesCutoutEdge() ? Display::GetCutoutSide() : Display::NoCutout;
}

InputEvents::SafeMargins InputEvents::GetSafeMargins() const {
    constexpr int32_t Spare = 14;  // of the insets at the sides, which reach further than the notch
    const Array<int32_t> insets = Display::GetSafeAreaInsets();
    if (insets.IsNull()) return {};

    // The phone counts three pixels as one.
    const auto units = [this](int32_t inset) {
        // Units are pixels times 100 / scale, hence the 300: an inset of 44 less 14 leaves 30,
        // which makes 60 units at a scale of 150. An inset smaller than the spare turns negative
        // and counts as 0.
        return TruncateToInt(static_cast<float>(std::max(inset, 0)) * 300 / scale);
    };
    const int32_t side = GetCutoutSide();
    const IntPair screen = Display::GetScreenSize();
    // The bottom depends on the shape of the screen alone, not on the notch; the top stays 0.
    return {.left = side == Display::CutoutLeft ? units(insets[0] - Spare) : 0,
            .right = side == Display::CutoutRight ? units(insets[2] - Spare) : 0,
            .bottom = screen.x > screen.y ? units(insets[3]) : 0};
}

/// A click on the notch turns the phone round.
void InputLayer::UpdateCutoutPreview() {
    constexpr int32_t Depth = 70, HalfLength = 310;  // pixels
    const engine::Input& input = KeyPoll::GetInput();
    if (!input.WentDown(engine::Input::Button::Left)) return;

    const IntPair screen = Display::GetScreenSize();
    const int32_t x = TruncateToInt(input.GetPointer().x), y = TruncateToInt(input.GetPointer().y);
    if (std::abs(y - screen.y / 2) > HalfLength) return;
    // Read once, so that the second test doesn't see what the first has just set. On a screen 2400
    // wide, the left notch takes clicks at x below 70, the right one from 2330 on.
    const int32_t side = Display::GetCutoutSide();
    if (side == Display::CutoutLeft && x < Depth) Display::cutoutSide = Display::CutoutRight;
    if (side == Display::CutoutRight && x >= screen.x - Depth) Display::cutoutSide = Display::CutoutLeft;
}

void InputLayer::DrawCutoutPreview(Graphics2D& g) {
    // The number of a piece goes to the pattern as the time, so this order picks the picture.
    enum Piece : int32_t { TopLeft, BottomLeft, TopRight, BottomRight, LeftNotch, RightNotch, BottomStrip };
    constexpr float Zoom = 8, StripAboveEdge = 41;
    const int32_t side = Display::GetCutoutSide();
    if (side == Display::NoCutout) return;

    const FloatVector2 screen = Display::GetScreenSize().ToFloatVector2();
    const float width = screen.x, height = screen.y;
    const auto draw = [&](Piece piece, float x, float y, int32_t anchor) {
        AnchoredImageDrawing::GetPattern(CommonPattern::Cutout)->DrawAnchoredAtTime(g, x, y, piece, anchor);
    };
    g.ResetState();
    const DrawingGuard zoom = g.PushTransform(Matrix3x3::ScalingAbout(Zoom, Zoom));
    const bool lies = height < width;
    if (lies) draw(TopLeft, 0, 0, Anchor::LeftTop);
    if (lies) draw(TopRight, width, 0, Anchor::Right | Anchor::Top);
    draw(BottomLeft, 0, height, Anchor::Left | Anchor::Bottom);
    draw(BottomRight, width, height, Anchor::Right | Anchor::Bottom);
    if (side == Display::CutoutLeft) draw(LeftNotch, 0, height / 2, Anchor::Left | Anchor::VCenter);
    if (side == Display::CutoutRight) draw(RightNotch, width, height / 2, Anchor::Right | Anchor::VCenter);
    // Pushed after the other pieces are drawn, as it holds until the function ends and must narrow
    // the strip alone.
    const DrawingGuard shorter = g.PushTransform(Matrix3x3::ScalingAbout(lies ? 1 : 0.7f, 1));
    draw(BottomStrip, width / 2, height - StripAboveEdge, Anchor::HCenter | Anchor::Top);
}

}  // namespace vorel
