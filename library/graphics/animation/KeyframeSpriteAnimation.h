#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <ranges>
#include <span>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/animation/AnimationDepthGroup.h"
#include "library/graphics/animation/AnimationPart.h"
#include "library/graphics/animation/KeyframeData.h"
#include "library/graphics/images/ImageSet.h"

namespace vorel {

class Graphics2D;

/// How the picture of a track fills a length that isn't its own.
enum class Fit {
    Tile,     // repeated, the last one cut
    Single,   // cut when the length is smaller, stretched when it is greater
    Stretch,  // always whole
    Percent,  // as `Single`; the length is given in percent of the picture's
    Extend,   // as it is; its last pixels are drawn out
};

/// A cut-out figure: pictures and shapes that move along the keyframes of a file. Several animations can show
/// the same figure, each at its own time and mirrored or not.
///
/// A time is the number of a frame. From 10000 on it is the frame without the ten thousands, mirrored across.
/// Main thread only, except for loading and sampling.
class KeyframeSpriteAnimation {
public:
    KeyframeSpriteAnimation() = default;  // shows nothing until it is loaded
    ~KeyframeSpriteAnimation();
    KeyframeSpriteAnimation(const KeyframeSpriteAnimation&) = delete;
    KeyframeSpriteAnimation& operator=(const KeyframeSpriteAnimation&) = delete;

    static Ref<KeyframeSpriteAnimation> CreateFromBytes(const Bytes& bytes);
    /// Shows the same figure from its first frame, not mirrored.
    static Ref<KeyframeSpriteAnimation> CreateCopy(const KeyframeSpriteAnimation& other);

    /// A damaged file raises an error and leaves the animation empty.
    void LoadFromBytes(const Bytes& bytes);
    void Load(InputStream& stream);
    void Clear();

    void SetName(const Text& newName) { name = newName; }

    // Time

    static int32_t FrameOf(int32_t time) { return time % KeyframeData::MaxFrames; }
    static bool IsMirrorTime(int32_t time) { return time >= KeyframeData::MaxFrames; }
    /// Brings the frame into the cycle.
    int32_t WrapTime(int32_t time) const;

    int32_t GetPeriod() const { return data->GetPeriod(); }  // frames of one cycle
    int32_t GetCurrentTime() const { return currentTime; }
    /// Goes on by one frame. True when the cycle begins anew.
    bool Tick();

    // Instead of by `Tick`, all animations can go on by themselves: once for each frame of the screen in
    // which they are drawn at their current time. One that wasn't drawn in the frame before starts anew.

    /// True when this is the first time in this frame.
    bool RegisterForAutoAdvance();
    // For the host, at the end of a frame
    static void AdvanceRegistered();
    static void ClearRegistrations();

    // Poses

    int32_t GetTrackCount() const { return data->GetTrackCount(); }
    /// Empty while the track shows nothing.
    std::optional<AnimationPart> SampleTrack(int32_t time, AnimationTrack track) const {
        return data->Sample(FrameOf(time), track, GetMirroring(time));
    }
    /// One for each track, sampled as it is read.
    auto SampleAllTracks(int32_t time) const {
        return std::views::iota(0, GetTrackCount()) | std::views::transform([this, time](int32_t track) {
                   return SampleTrack(time, AnimationTrack(track));
               });
    }

    void SetMirror(bool x, bool y);

    // Boxes, from the origin

    IntRect GetBounds() const { return mirroring.Apply(data->GetBounds()); }
    IntRect GetFrameBounds(int32_t time) const {
        return GetMirroring(time).Apply(data->GetFrameBounds(FrameOf(time)));
    }
    // The bounds that the file gives, where it does
    IntRect GetFrameBoundsPreferExplicit(int32_t time) const;
    /// Where the part lies when nothing is mirrored. Without a part it is empty.
    IntRect GetPartBox(int32_t time, AnimationTrack track) const;

    // Pictures. A pack gives its own to its animations; they show these unless they are drawn with others.

    void SetPackImages(const Ref<const ImageSet>& images) { packImages = images; }
    const Ref<const ImageSet>& GetPackImages() const { return packImages; }
    /// Null when there is none; one beyond the end is logged.
    Ref<ImageTexture> GetCellImage(const ImageSet& images, int32_t index) const;
    Ref<ImageTexture> GetPackImage(int32_t index) const;
    /// The colour of the track's picture, counted from the corner of its piece.
    ColorArgb PixelAt(int32_t time, AnimationTrack track, int32_t dx, int32_t dy) const;

    // Drawing, the first track at the bottom. `anchor` (see `Anchor`) says which point of the frame's box
    // lies at (x, y); without it that is the origin.

    void Draw(Graphics2D& g, float x, float y);
    void DrawAtTime(Graphics2D& g, float x, float y, int32_t time,
                    AnimationTrack track = AnimationTrack::All) const;
    void DrawAnchoredAtTime(Graphics2D& g, float x, float y, int32_t time, int32_t anchor,
                            AnimationTrack track = AnimationTrack::All) const;
    /// Does not bring the time into the cycle.
    void DrawWithImages(Graphics2D& g, float x, float y, const ImageSet& images, int32_t time,
                        AnimationTrack track = AnimationTrack::All) const;
    void DrawWithImagesNow(Graphics2D& g, float x, float y, const ImageSet& images,
                           AnimationTrack track = AnimationTrack::All);
    void DrawPart(Graphics2D& g, float x, float y, const ImageSet& images, const AnimationPart& part) const;
    /// Where the origin lies when the frame's box is anchored at (x, y).
    FloatVector2 AnchorOffset(float x, float y, int32_t time, int32_t anchor) const;

    // Depth groups: parts of the figure that stand before and behind others in the drawing's batch

    static constexpr int32_t NoDepth = std::numeric_limits<int32_t>::max();
    static constexpr float DepthOfPosition = std::numeric_limits<float>::quiet_NaN();

    // One part, a picture or a box, over any area. A size of -1 is the part's own.

    void DrawPartInRect(Graphics2D& g, float x, float y, int32_t width, int32_t height, int32_t time,
                        AnimationTrack track, Fit fitX, Fit fitY) const;

    // Bars and window frames of any size. A bar is made of three pieces: cap, middle, cap. A box is made of
    // nine, row by row. They are neighbouring tracks, or with `DrawFrame...` whole frames. Caps whose
    // position is below 0 stand outside the given size. A thickness of -1 is that of the middle.

    void DrawBarX(Graphics2D& g, float x, float y, int32_t width, int32_t time, AnimationTrack first) const;
    void DrawBox(Graphics2D& g, float x, float y, int32_t width, int32_t height, int32_t time,
                 AnimationTrack first) const;
    void DrawFrameBox(Graphics2D& g, float x, float y, int32_t width, int32_t height,
                      int32_t firstFrame) const;

    // Nothing asks for these now

    static Ref<KeyframeSpriteAnimation> CreateFromStream(InputStream& stream);
    const Text& GetName() const { return name; }
    Text ToString() const;

    // Time
    static int32_t MakeTime(int32_t time, bool mirrored) {
        return FrameOf(time) + (mirrored ? KeyframeData::MaxFrames : 0);
    }
    void Rewind() { currentTime = 0; }

    // Instead of by `Tick`, all animations can go on by themselves
    static void SetAutoAdvance(bool on) { autoAdvance = on; }
    static bool GetAutoAdvance() { return autoAdvance; }

    // Poses
    bool IsBlankAt(int32_t time) const;
    bool IsMirroredX() const { return mirroring.x; }
    bool IsMirroredY() const { return mirroring.y; }

    // The bounds that the file gives, where it does
    IntRect GetCachedBounds() const { return mirroring.Apply(data->GetExplicitBounds()); }

    // Drawing, the first track at the bottom
    void DrawAnchored(Graphics2D& g, float x, float y, int32_t anchor);
    /// Shifts all parts that are drawn without an anchor; it turns and grows with the figure.
    void SetDrawOffset(float x, float y) { drawOffset = {x, y}; }
    void ResetDrawOffset() { drawOffset = {}; }

    // Depth groups
    static void SetDefaultDepth(int32_t depth) { defaultDepth = depth; }
    /// How near a place is to the viewer. Without it (null) that is its y.
    static void SetDepthFunction(std::function<float(float x, float y)> function);
    /// None outside the cycle. `missingDepth` in the file stands for the default depth, whose own default is
    /// that of the class. Valid until the frame's groups are next asked for.
    std::span<const AnimationDepthGroup> GetDepthGroups(int32_t time, int32_t scale, int32_t depth = NoDepth,
                                                        int32_t missingDepth = NoDepth) const;
    /// Draws all groups, or one track, as high above the position as its z.
    void DrawDepthSorted(Graphics2D& g, const FloatVector3& position, int32_t time,
                         AnimationTrack track = AnimationTrack::All, float depth = DepthOfPosition) const;
    void DrawDepthGroup(Graphics2D& g, const FloatVector3& position, int32_t time,
                        const AnimationDepthGroup& group, float depth = DepthOfPosition) const;
    void DrawDepthSortedAnchored(Graphics2D& g, const FloatVector3& position, int32_t time, int32_t anchor,
                                 AnimationTrack track = AnimationTrack::All,
                                 float depth = DepthOfPosition) const;
    void DrawDepthSortedAnchoredNow(Graphics2D& g, const FloatVector3& position, int32_t anchor,
                                    float depth = DepthOfPosition);

    // One part, a picture or a box, over any area
    void TileTrack(Graphics2D& g, float x, float y, int32_t width, int32_t height, int32_t time,
                   AnimationTrack track) const;
    void TileScaled(Graphics2D& g, float x, float y, int32_t widthPercent, int32_t heightPercent,
                    int32_t time, AnimationTrack track) const;
    void TileAllTracks(Graphics2D& g, float x, float y, int32_t widthPercent, int32_t heightPercent,
                       int32_t time) const;

    // Bars and window frames of any size
    void DrawBarY(Graphics2D& g, float x, float y, int32_t height, int32_t time, AnimationTrack first) const;
    void DrawBarXScaled(Graphics2D& g, float x, float y, int32_t width, int32_t height, int32_t time,
                        AnimationTrack first) const;
    void DrawBarYScaled(Graphics2D& g, float x, float y, int32_t width, int32_t height, int32_t time,
                        AnimationTrack first) const;
    void DrawFrameBarX(Graphics2D& g, float x, float y, int32_t width, int32_t firstFrame) const;
    void DrawFrameBarY(Graphics2D& g, float x, float y, int32_t height, int32_t firstFrame) const;
    void DrawFrameBarXScaled(Graphics2D& g, float x, float y, int32_t width, int32_t height,
                             int32_t firstFrame) const;
    void DrawFrameBarYScaled(Graphics2D& g, float x, float y, int32_t width, int32_t height,
                             int32_t firstFrame) const;

private:
    struct FrameGroups {
        int32_t scale, depth, missingDepth;  // what they were made for
        std::vector<AnimationDepthGroup> groups;
    };

    Mirroring GetMirroring(int32_t time) const { return {mirroring.x != IsMirrorTime(time), mirroring.y}; }
    std::vector<AnimationDepthGroup> MakeDepthGroups(int32_t frame, int32_t scale, int32_t depth,
                                                     int32_t missingDepth) const;
    static float GetGroupDepth(const AnimationDepthGroup& group, FloatVector2 position);
    void DrawGroup(Graphics2D& g, const FloatVector3& position, int32_t time, int32_t anchor,
                   const AnimationDepthGroup& group, float depth) const;

    static inline bool autoAdvance = false;
    static inline std::vector<KeyframeSpriteAnimation*> registered;  // drawn in this frame
    static inline int32_t defaultDepth = 0;
    static inline std::function<float(float, float)> depthFunction;

    Text name = u"";
    Ref<const KeyframeData> data = MakeRef<const KeyframeData>();
    Ref<const ImageSet> packImages = MakeRef<const ImageSet>();
    int32_t currentTime = 0;
    Mirroring mirroring;
    FloatVector2 drawOffset;
    bool registeredThisFrame = false;
    int32_t lastRegisteredFrame = 0;
    mutable std::vector<std::optional<FrameGroups>> depthGroups;  // by frame, made when first asked for
};

}  // namespace vorel
