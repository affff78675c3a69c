/*
 * Draws one fixed pose of an animation, then an optional callback over it. Time, filter and box
 * are set at construction, and Draw only adds the position. Without an animation, the given box
 * alone tells the callback where to draw.
 */
#include "library/graphics/animation/AnimationSprite.h"

#include <utility>

#include "library/foundation/program/DebugLog.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

// Needs an animation, and a time whose frame lies in the cycle: measuring the box raises an
// IndexError otherwise, although drawing would wrap the time.
AnimationSprite::AnimationSprite(const Ref<KeyframeSpriteAnimation>& animation, int32_t time,
                                 int32_t filterType, ColorArgb filterColor, Overlay overlay)
    : animation(animation),
      time(time),
      filterType(filterType),
      filterColor(filterColor),
      box(animation->GetFrameBounds(time)),
      overlay(std::move(overlay)) {}

AnimationSprite::AnimationSprite(Overlay overlay, const IntRect& box, int32_t filterType,
                                 ColorArgb filterColor)
    : filterType(filterType), filterColor(filterColor), box(box), overlay(std::move(overlay)) {}

void AnimationSprite::Draw(Graphics2D& g, float x, float y) const {
    // Held until Draw returns, so the filter covers the overlay as well.
    const DrawingGuard filter = filterType != 0 ? g.PushColorFilter(filterType, filterColor) : DrawingGuard();
    if (animation) animation->DrawAtTime(g, x, y, time);
    if (!overlay) return;
    const DrawingGuard place = g.PushLocalTransform(x, y);
    FloatRect area = box.ToFloatRect();
    area.x += x;
    area.y += y;
    overlay(g, area);
}

Text AnimationSprite::ToString() const {
    return animation ? animation->GetName() : DebugLog::GetShortTypeName(typeid(*this));
}

}  // namespace vorel
