/*
 * Draws a pack's numbered animations at their own current time or at one that the caller gives,
 * whole, by track or by depth group. Each number is looked up through FindDrawable, so one without
 * a playable animation draws nothing. The methods that take a time end in DrawAnimationTrack,
 * which wraps it into the period. Anchored methods first work out a shifted origin, and layered
 * ones set the extra depth on the Graphics2D before the tracks that it applies to.
 */
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"

namespace vorel {
namespace {

// Walks the depth groups of one moment and leaves the drawing of each track to the callback, so
// plain and anchored drawing share the loop. Time is wrapped here only to choose the groups; the
// callbacks pass on the unwrapped time, which is wrapped again further down.
template <typename DrawTrack>
void DrawLayers(Graphics2D& g, float depth, const KeyframeSpriteAnimation* animation, int32_t time,
                const DrawTrack& drawTrack) {
    // FindDrawable gives null for a missing animation and for one with no period, so the modulo
    // below cannot divide by zero.
    if (!animation) return;
    for (const AnimationDepthGroup& group : animation->GetDepthGroups(time % animation->GetPeriod(), 1, 0)) {
        // The group's depth counts from the caller's: group depth 2 with depth 10.5 gives 12.5.
        g.SetExtraDepth(static_cast<float>(group.depth) + depth);
        for (int32_t track = group.firstTrack; track <= group.GetLastTrack(); ++track)
            drawTrack(AnimationTrack(track));
    }
}

}  // namespace

KeyframeSpriteAnimation* ImagePack::FindDrawable(int32_t number) const {
    KeyframeSpriteAnimation* animation = GetAnimation(number).get();
    // An animation without a positive period counts as missing, because callers divide by the
    // period.
    if (animation && animation->GetPeriod() > 0) return animation;
    // The insertion succeeds only for a number not yet in the set, so a bad number drawn in every
    // frame does not fill the log.
    if (logged.insert(number).second)
        DebugLog::LogAndNotify(u"there is no animation " + BoxedInt::ToText(number) + u" in " +
                          (atlasPrefix.IsNull() ? Text(u"the pack") : atlasPrefix),
                      *this);
    return nullptr;
}

void ImagePack::DrawAnimation(Graphics2D& g, float x, float y, int32_t number) const {
    if (KeyframeSpriteAnimation* animation = FindDrawable(number)) animation->Draw(g, x, y);
}

void ImagePack::DrawAnimationAtTime(Graphics2D& g, float x, float y, int32_t number, int32_t time) const {
    DrawAnimationTrack(g, x, y, number, time, AnimationTrack::All);
}

void ImagePack::DrawAnimationTrack(Graphics2D& g, float x, float y, int32_t number, int32_t time,
                                   AnimationTrack track) const {
    // The animation itself would take times from 10000 on for mirrored ones; here they are counters.
    if (const KeyframeSpriteAnimation* animation = FindDrawable(number))
        animation->DrawAtTime(g, x, y, time % animation->GetPeriod(), track);
}

void ImagePack::DrawAnimationAnchored(Graphics2D& g, float x, float y, int32_t number, int32_t anchor) const {
    KeyframeSpriteAnimation* animation = FindDrawable(number);
    if (!animation) return;
    // The guard needs a name to live until the method ends; a temporary would be gone before the
    // drawing.
    const DrawingGuard figure = g.PushLocalTransform(x, y);
    const FloatVector2 origin = GetAnchorOffset(x, y, number, animation->GetCurrentTime(), anchor);
    animation->Draw(g, origin.x, origin.y);
}

void ImagePack::DrawAnimationAtTimeAnchored(Graphics2D& g, float x, float y, int32_t number, int32_t time,
                                            int32_t anchor) const {
    DrawAnimationTrackAnchored(g, x, y, number, time, AnimationTrack::All, anchor);
}

void ImagePack::DrawAnimationTrackAnchored(Graphics2D& g, float x, float y, int32_t number, int32_t time,
                                           AnimationTrack track, int32_t anchor) const {
    if (!FindDrawable(number)) return;
    const DrawingGuard figure = g.PushLocalTransform(x, y);
    const FloatVector2 origin = GetAnchorOffset(x, y, number, time, anchor);
    DrawAnimationTrack(g, origin.x, origin.y, number, time, track);
}

// Turns the wanted point into the origin to draw at, from the bounds of the frame shown at that
// time. For x = 100 and a box that begins at -20, 120 is passed on, which makes up for the box's
// own offset. Without an animation the point comes back unchanged.
FloatVector2 ImagePack::GetAnchorOffset(float x, float y, int32_t number, int32_t time,
                                        int32_t anchor) const {
    const KeyframeSpriteAnimation* animation = FindDrawable(number);
    if (!animation) return {x, y};
    const FloatRect box = animation->GetFrameBounds(time % animation->GetPeriod()).ToFloatRect();
    return Graphics2D::AnchorOffset(x - box.x, y - box.y, box.width, box.height, anchor);
}

void ImagePack::DrawAnimationLayered(Graphics2D& g, float x, float y, float depth, int32_t number) const {
    // The time is read once, so the choice of groups and all their tracks belong to the same
    // moment.
    if (const KeyframeSpriteAnimation* animation = FindDrawable(number))
        DrawAnimationLayeredAtTime(g, x, y, depth, number, animation->GetCurrentTime());
}

void ImagePack::DrawAnimationLayeredAtTime(Graphics2D& g, float x, float y, float depth, int32_t number,
                                           int32_t time) const {
    DrawLayers(g, depth, FindDrawable(number), time, [&](AnimationTrack track) {
        DrawAnimationTrack(g, x, y, number, time, track);
    });
}

void ImagePack::DrawAnimationTrackAtDepth(Graphics2D& g, float x, float y, float depth, int32_t number,
                                          int32_t time, AnimationTrack track) const {
    // This depth is final: no depth of a group is added, unlike in the layered methods.
    g.SetExtraDepth(depth);
    DrawAnimationTrack(g, x, y, number, time, track);
}

void ImagePack::DrawAnimationLayeredAnchored(Graphics2D& g, float x, float y, float depth, int32_t number,
                                             int32_t anchor) const {
    if (const KeyframeSpriteAnimation* animation = FindDrawable(number))
        DrawAnimationLayeredAtTimeAnchored(g, x, y, depth, number, animation->GetCurrentTime(), anchor);
}

void ImagePack::DrawAnimationLayeredAtTimeAnchored(Graphics2D& g, float x, float y, float depth,
                                                   int32_t number, int32_t time, int32_t anchor) const {
    // The anchor offset does not depend on the track, so all tracks of a frame get the same origin
    // and stay together.
    DrawLayers(g, depth, FindDrawable(number), time, [&](AnimationTrack track) {
        DrawAnimationTrackAnchored(g, x, y, number, time, track, anchor);
    });
}

void ImagePack::DrawAnimationTrackAtDepthAnchored(Graphics2D& g, float x, float y, float depth,
                                                  int32_t number, int32_t time, AnimationTrack track,
                                                  int32_t anchor) const {
    g.SetExtraDepth(depth);
    DrawAnimationTrackAnchored(g, x, y, number, time, track, anchor);
}

}  // namespace vorel
