/*
 * Draws a round button, offers its area to touches and tells whether an event was meant for it;
 * the value ties these together, so a caller must pass the same one to both functions and no other
 * Choice widget may share it.
 */
#include "game/online/RoundButton.h"

#include "game/screens/views/MainView.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

using vorel::DrawingGuard;
using vorel::Graphics2D;

namespace game {
namespace {

void DrawFace(Graphics2D& g, const vorel::KeyframeSpriteAnimation& face, vorel::IntPair middle,
              bool isPressed) {
    const float scale = isPressed ? 0.55f : 0.5f;
    const DrawingGuard light = isPressed ? g.PushColorFilter(1, {255, 255, 255, 128}) : DrawingGuard();
    const DrawingGuard size = g.PushTransform(vorel::Matrix3x3::ScalingAbout(scale, scale));
    face.DrawAtTime(g, middle.x, middle.y, 0);
}

}  // namespace

bool DrawRoundButton(Graphics2D& g, int32_t pattern, vorel::IntPair middle, int32_t value) {
    const DrawingGuard origin = g.PushOrigin(0, 0);
    const auto& face = *vorel::AnchoredImageDrawing::GetPattern(pattern);
    DrawFace(g, face, middle, MainView::GetInstance().WasRegionHitWithValue(RegionType::Choice, value));

    // Halved to match the scale of 0.5, so bounds 80 wide from -40 give 40 from -20. The area
    // keeps this size while the pressed face is drawn at 0.55.
    const vorel::IntRect box = face.GetFrameBounds(0) / 2;
    const vorel::IntRect area = {middle.x + box.x, middle.y + box.y, box.width, box.height};
    return MainView::DrawWidget(g, RegionType::Choice, area, value) != nullptr;
}

bool IsOnRoundButton(const vorel::InputEvent& event, int32_t value) {
    return event.GetType() == RegionType::Choice && event.GetValue() == value;
}

}  // namespace game
