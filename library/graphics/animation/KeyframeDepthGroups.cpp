/*
 * Splits the tracks of a frame into runs that each have a depth, and draws each run with that
 * depth set on the Graphics2D. MakeDepthGroups walks the tracks in order; a part of kind Depth or
 * Edge isn't drawn but ends the run before it and sets the depth of the next. GetDepthGroups keeps
 * the result for each frame, and DrawDepthSortedAnchored draws from it. The depth function and the
 * default depth are shared by all animations.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "library/foundation/maths/Geometry2D.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

// Groups already made stay valid, since the function is asked only when a group is drawn.
void KeyframeSpriteAnimation::SetDepthFunction(std::function<float(float x, float y)> function) {
    depthFunction = std::move(function);
}

std::span<const AnimationDepthGroup> KeyframeSpriteAnimation::GetDepthGroups(int32_t time, int32_t scale,
                                                                             int32_t depth,
                                                                             int32_t missingDepth) const {
    const int32_t frame = FrameOf(time);
    // The time isn't wrapped here: in a cycle of 10 frames, time 12 has no groups, while
    // DrawAtTime would show frame 2.
    if (frame < 0 || frame >= GetPeriod()) return {};
    // Filled in before the comparison below, so that groups made with an earlier default are made
    // anew.
    if (depth == NoDepth) depth = defaultDepth;
    scale = std::max(scale, 1);

    depthGroups.resize(static_cast<size_t>(GetPeriod()));
    auto& made = depthGroups[static_cast<size_t>(frame)];
    // A frame keeps only its latest groups, so asking in turn for two scales makes them each time.
    if (!made || made->scale != scale || made->depth != depth || made->missingDepth != missingDepth)
        made = {scale, depth, missingDepth, MakeDepthGroups(frame, scale, depth, missingDepth)};
    return made->groups;
}

std::vector<AnimationDepthGroup> KeyframeSpriteAnimation::MakeDepthGroups(int32_t frame, int32_t scale,
                                                                          int32_t depth,
                                                                          int32_t missingDepth) const {
    std::vector<AnimationDepthGroup> groups;
    AnimationDepthGroup group;
    // Stores the current group only if it has tracks, so two markers in a row leave no empty one.
    // The assignment then replaces every field of the group that was moved from.
    const auto begin = [&](int32_t track) {
        if (group.trackCount > 0) groups.push_back(std::move(group));
        group = {.depth = depth * scale, .scale = scale, .firstTrack = track, .usesDefaultDepth = true};
    };
    begin(0);
    for (int32_t track = 0; track < GetTrackCount(); ++track) {
        const AnimationPart part =
            SampleTrack(frame, AnimationTrack(track)).value_or(AnimationPart{.kind = AnimationPart::Nothing});
        if (part.kind == AnimationPart::Depth) {
            begin(track + 1);
            // A marker of height 1 gives its depth by its y, any other by its height: y 30 with
            // height 1 is 30, y 30 with height 12 is 12.
            const int32_t ownDepth = part.height == 1 ? part.y : part.height;
            group.usesDefaultDepth = ownDepth == missingDepth;
            if (!group.usesDefaultDepth) group.depth = ownDepth * scale;
            // The middle of the marker's bottom row: x 10, y 5, width 20 and height 8 give (20,
            // 12).
            group.anchorX = part.x + part.width / 2;
            group.anchorY = part.y + part.height - 1;
        } else if (part.kind == AnimationPart::Edge) {
            begin(track + 1);
            group.SetEdgePoints(part, scale);
            // The smallest of the entries at even places becomes the depth: 5, 9, 3, 7 give 3.
            for (size_t i = 0; i < group.edgePoints.size(); i += 2)
                group.depth = i == 0 ? group.edgePoints[i] : std::min(group.depth, group.edgePoints[i]);
        } else if (part.IsVisible()) {
            ++group.trackCount;
            group.box = Geometry2D::Enclose(group.box, part.GetBox());
        } else if (group.trackCount > 0) {
            // A hidden track inside a run is counted, because a group is drawn as an unbroken
            // range. With tracks 1 and 3 visible out of four, the group starts at 1 and counts 3.
            ++group.trackCount;
        } else {
            group.firstTrack = track + 1;
        }
    }
    // Stores the last group; the new one that this begins is thrown away.
    begin(GetTrackCount());

    for (AnimationDepthGroup& made : groups) {
        if (made.box.isNull) continue;
        ++made.box.width;
        ++made.box.height;
    }
    return groups;
}

float KeyframeSpriteAnimation::GetGroupDepth(const AnimationDepthGroup& group, FloatVector2 position) {
    // The stored depth leaves out the position, which the callers add. The function already takes
    // it in.
    if (!depthFunction) return static_cast<float>(group.depth);
    return depthFunction(static_cast<float>(group.anchorX) + position.x,
                         static_cast<float>(group.anchorY) + position.y);
}

void KeyframeSpriteAnimation::DrawGroup(Graphics2D& g, const FloatVector3& position, int32_t time,
                                        int32_t anchor, const AnimationDepthGroup& group, float depth) const {
    // The height z only lifts the drawing and doesn't enter the depth.
    g.SetExtraDepth(depth);
    for (int32_t track = group.firstTrack; track <= group.GetLastTrack(); ++track)
        DrawAnchoredAtTime(g, position.x, position.y - position.z, time, anchor, AnimationTrack(track));
}

void KeyframeSpriteAnimation::DrawDepthGroup(Graphics2D& g, const FloatVector3& position, int32_t time,
                                             const AnimationDepthGroup& group, float depth) const {
    // With a depth function the given depth is ignored, as the function already covers the
    // position. Otherwise a group of depth 12 at y 100 gets 112.
    const float base = depthFunction ? 0 : std::isnan(depth) ? position.y : depth;
    DrawGroup(g, position, time, 0, group, GetGroupDepth(group, position) + base);
}

void KeyframeSpriteAnimation::DrawDepthSorted(Graphics2D& g, const FloatVector3& position, int32_t time,
                                              AnimationTrack track, float depth) const {
    DrawDepthSortedAnchored(g, position, time, 0, track, depth);
}

void KeyframeSpriteAnimation::DrawDepthSortedAnchored(Graphics2D& g, const FloatVector3& position,
                                                      int32_t time, int32_t anchor, AnimationTrack track,
                                                      float depth) const {
    if (std::isnan(depth)) depth = position.y;
    if (track != AnimationTrack::All) {
        g.SetExtraDepth(depth);
        DrawAnchoredAtTime(g, position.x, position.y - position.z, time, anchor, track);
        return;
    }
    // Leaves only each group's distance from the position to be added to the depth. If the
    // function returns y, then at y 100 the depth becomes 100 - 100 = 0, and a group anchored at
    // 12 ends at 112.
    if (depthFunction) depth -= depthFunction(position.x, position.y);
    for (const AnimationDepthGroup& group : GetDepthGroups(time, 1))
        DrawGroup(g, position, time, anchor, group, GetGroupDepth(group, position) + depth);
}

void KeyframeSpriteAnimation::DrawDepthSortedAnchoredNow(Graphics2D& g, const FloatVector3& position,
                                                         int32_t anchor, float depth) {
    RegisterForAutoAdvance();
    DrawDepthSortedAnchored(g, position, currentTime, anchor, AnimationTrack::All, depth);
}

}  // namespace vorel
