#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "library/foundation/maths/Rect.h"
#include "library/graphics/animation/AnimationPart.h"
#include "library/storage/records/DataInputStream.h"

namespace vorel {

/// What an animation file holds: tracks of keyframes, and the boxes around what they show. It never changes
/// once it is read, and all animations that show it share it.
class KeyframeData {
public:
    /// Frames are numbered up to here, exclusively.
    static constexpr int32_t MaxFrames = 10000;
    /// Marks the block of a file that holds a box for each frame.
    static constexpr char BoundsTag[] = {'B', 'N', 'D', 'S'};

    KeyframeData() = default;  // no tracks, no frames
    /// Reads to the end of the stream. A damaged file raises an error.
    explicit KeyframeData(InputStream& stream);

    int32_t GetPeriod() const { return static_cast<int32_t>(frameBounds.size()); }
    int32_t GetTrackCount() const { return static_cast<int32_t>(tracks.size()); }

    /// Empty before the first keyframe of the track and after its last. Between two keyframes the position
    /// moves in a straight line; all else changes at the keyframe.
    std::optional<AnimationPart> Sample(int32_t frame, AnimationTrack track, Mirroring mirroring = {}) const;

    /// Around all that the frames show, and the origin when a frame shows nothing.
    const IntRect& GetBounds() const { return bounds; }
    const IntRect& GetFrameBounds(int32_t frame) const;
    // The bounds that the file gives, if it does
    const IntRect& GetExplicitFrameBounds(int32_t frame) const;

    // Nothing asks for these now

    // The bounds that the file gives, if it does
    const IntRect& GetExplicitBounds() const { return explicitBounds; }

private:
    struct Track {
        size_t begin, end;  // of its keyframes
    };

    void ReadTrack(DataInputStream& input, int32_t version, AnimationPart& part);
    void ReadBlock(DataInputStream& input);
    void MeasureFrames();

    std::vector<Track> tracks;
    std::vector<int16_t> keyTimes;  // ascending in each track
    std::vector<AnimationPart> keys;

    std::vector<IntRect> frameBounds, explicitFrameBounds;  // one for each frame
    IntRect bounds, explicitBounds;
};

}  // namespace vorel
