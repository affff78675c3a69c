/*
 * Turns an animation file into flat lists of keyframes and works out what a track shows at a given
 * frame. The constructor reads the header and the tracks, measures a box for each frame, and only
 * then reads the trailing blocks, whose boxes may replace the measured ones. The lists `keys` and
 * `keyTimes` run in parallel over all tracks, and a Track is a range of indices into both. Sample
 * searches such a range by halves, so ReadTrack must refuse times that go backwards.
 */
#include "library/graphics/animation/KeyframeData.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <string>

#include "library/foundation/maths/Geometry2D.h"
#include "library/foundation/values/Error.h"

namespace vorel {

namespace {

// Refuses negative counts, so that callers can loop up to the result and multiply by it without
// checking again.
int32_t ReadCount(DataInputStream& input, const char* what) {
    const int32_t count = input.ReadShort();
    if (count < 0) throw FormatError("animation: " + std::to_string(count) + " " + what);
    return count;
}

IntRect ReadBox(DataInputStream& input) {
    IntRect box;
    for (int32_t* value : {&box.x, &box.y, &box.width, &box.height}) *value = input.ReadShort();
    return box;
}

/// Version 0: ten numbers for every kind. For shapes the last two are a colour and how it is blended.
void ReadPlainPart(DataInputStream& input, AnimationPart& part) {
    part.kind = input.ReadShort();
    part.sourceX = input.ReadShort();
    part.sourceY = input.ReadShort();
    part.width = input.ReadShort();
    part.height = input.ReadShort();
    part.x = input.ReadShort();
    part.y = input.ReadShort();
    // For pictures these two are the flips. For shapes they are packed bytes: blending and red in
    // the first, green and blue in the second.
    const int32_t first = input.ReadShort(), second = input.ReadShort();
    part.flipX = part.kind >= 0 && first != 0;
    part.flipY = part.kind >= 0 && second != 0;
    part.blend = 0;
    part.color = ColorArgb(255, 255, 255);
    if (part.kind >= 0) return;

    // With 0x20FF and 0x8040 the blending is 1 and the colour is red 255, green 128, blue 64, at
    // alpha 0x80. A high byte that isn't listed leaves the blending at 0, and the colour is then
    // opaque.
    switch (first >> 8 & 0xFF) {
        case 0x20:
            part.blend = 1;
            break;
        case 0x40:
            part.blend = 2;
            break;
        case 0x80:
            part.blend = 3;
            break;
    }
    part.color = ColorArgb(first & 0xFF, second >> 8 & 0xFF, second & 0xFF, part.blend == 0 ? 0xFF : 0x80);
}

/// Version 1: each kind has the fields that it needs. The others stay as the keyframe before left them.
void ReadPart(DataInputStream& input, AnimationPart& part) {
    part.kind = input.ReadShort();
    part.x = input.ReadShort();
    part.y = input.ReadShort();
    part.blend = input.ReadUnsignedByte();
    const bool isPicture = part.kind >= 0;
    // A picture carries a colour only when it is blended, while the kinds from -6 to -2 carry one
    // whatever their blending.
    if (isPicture ? part.blend != 0 : part.kind <= -2 && part.kind >= -6) {
        // Read into variables first, because C++ doesn't fix the order in which the arguments of a
        // call are evaluated. The file has alpha first, the constructor takes it last.
        const int32_t alpha = input.ReadUnsignedByte(), red = input.ReadUnsignedByte(),
                      green = input.ReadUnsignedByte(), blue = input.ReadUnsignedByte();
        part.color = ColorArgb(red, green, blue, alpha);
    }
    if (isPicture || part.kind == AnimationPart::Edge) {
        part.sourceX = input.ReadShort();
        part.sourceY = input.ReadShort();
    }
    part.width = input.ReadShort();
    part.height = input.ReadShort();
    // Shapes have no byte for flips, so theirs are cleared instead of being kept from an earlier
    // picture.
    const uint8_t flips = isPicture ? input.ReadUnsignedByte() : 0;
    part.flipX = flips & 1;
    part.flipY = flips & 2;
}

// An empty list gives IntRect::Null, the value that the sum starts from.
IntRect EncloseAll(const std::vector<IntRect>& boxes) {
    return std::accumulate(boxes.begin(), boxes.end(), IntRect::Null, Geometry2D::Enclose<int32_t>);
}

// Sample and the getters of single boxes look up their index here, so a wrong track or frame
// raises an IndexError instead of reading outside the list.
template <typename T>
const T& At(const std::vector<T>& all, int32_t index, const char* what) {
    if (index < 0 || static_cast<size_t>(index) >= all.size())
        throw IndexError("animation: " + std::string(what) + " " + std::to_string(index) + " of " +
                         std::to_string(all.size()));
    return all[static_cast<size_t>(index)];
}

}  // namespace

KeyframeData::KeyframeData(InputStream& stream) {
    DataInputStream input(stream);
    // A first byte below 0 is the version; otherwise the track count begins with it, as in the oldest files.
    const int32_t first = input.ReadByte();
    const int32_t version = first < 0 ? -first : 0;
    if (version > 1) throw FormatError("animation: unknown version " + std::to_string(version));
    // In version 0 the byte already read is the high half of the count: 1 followed by 4 makes 260
    // tracks.
    const int32_t trackCount =
        version > 0 ? ReadCount(input, "tracks") : first << 8 | input.ReadUnsignedByte();
    const int32_t period = input.ReadShort();
    if (period < 1 || period > MaxFrames)
        throw FormatError("animation: " + std::to_string(period) + " frames");

    // One part serves all tracks in turn. What a version 1 keyframe leaves out is therefore kept
    // even from the last keyframe of the track before, and a new part for each track would change
    // how such files are read.
    AnimationPart part;
    for (int32_t i = 0; i < trackCount; ++i) ReadTrack(input, version, part);
    // GetPeriod is the size of this list, so it must have its length before MeasureFrames and
    // ReadBlock ask for the period.
    frameBounds.resize(static_cast<size_t>(period), IntRect::Null);
    MeasureFrames();
    while (input.Available() > 0) ReadBlock(input);
}

void KeyframeData::ReadTrack(DataInputStream& input, int32_t version, AnimationPart& part) {
    const int32_t count = ReadCount(input, "keyframes");
    if (version == 0) input.ReadShort();
    const size_t begin = keys.size();
    int32_t previousTime = 0;
    for (int32_t i = 0; i < count; ++i) {
        part.time = input.ReadShort();
        // Equal times pass, and Sample then uses the last of them. The upper limit also makes the
        // time fit into the int16_t below. A keyframe may lie beyond the period.
        if (part.time < previousTime || part.time >= MaxFrames)
            throw FormatError("animation: a keyframe at " + std::to_string(part.time) + " after one at " +
                              std::to_string(previousTime));
        previousTime = part.time;
        version == 0 ? ReadPlainPart(input, part) : ReadPart(input, part);
        if (part.blend > 3) throw FormatError("animation: unknown blending " + std::to_string(part.blend));
        // Blending 1 is plain opacity, which at alpha 255 changes nothing, so the part is drawn as
        // an unblended one.
        if (part.blend == 1 && part.color.A() == 255) part.blend = 0;
        keyTimes.push_back(static_cast<int16_t>(part.time));
        keys.push_back(part);
    }
    tracks.push_back({begin, keys.size()});
}

/// Blocks of unknown content are skipped.
void KeyframeData::ReadBlock(DataInputStream& input) {
    const int32_t length = input.ReadInt();
    std::array<char, sizeof(BoundsTag)> tag;
    if (length < static_cast<int32_t>(tag.size()))
        throw FormatError("animation: a block of " + std::to_string(length) + " bytes");
    input.ReadExactly({reinterpret_cast<uint8_t*>(tag.data()), tag.size()});
    // The length counts the tag too. A block with two boxes has 4 + 2 + 16 = 22 bytes, which
    // leaves 18 here and 0 once the count and the boxes are taken off.
    int64_t left = length - static_cast<int32_t>(tag.size());

    if (std::ranges::equal(tag, BoundsTag)) {
        constexpr int32_t CountBytes = 2, BoxBytes = 8;
        const int32_t count = ReadCount(input, "boxes");
        // Taken off before the boxes are read, so that a count too large for the block raises an
        // error before any box is read from the bytes behind it.
        left -= CountBytes + int64_t{count} * BoxBytes;
        if (left < 0)
            throw FormatError("animation: a block too short for " + std::to_string(count) + " boxes");
        // Starts from the measured boxes, so frames for which the block has no box keep theirs.
        explicitFrameBounds = frameBounds;
        for (int32_t i = 0; i < count; ++i) {
            const IntRect box = ReadBox(input);
            // Boxes beyond the period are still read, to keep the stream in step, and then
            // dropped.
            if (i < GetPeriod()) explicitFrameBounds[static_cast<size_t>(i)] = box;
        }
        explicitBounds = EncloseAll(explicitFrameBounds);
    }
    if (const int64_t skipped = input.Skip(left); skipped < left) ThrowEndOfStream(left, skipped);
}

void KeyframeData::MeasureFrames() {
    for (size_t i = 0; i < tracks.size(); ++i) {
        if (tracks[i].begin == tracks[i].end) continue;
        // Keyframes may lie beyond the period: with 10 frames and a last keyframe at 12, measuring
        // stops at frame 9.
        const int32_t last = std::min<int32_t>(keyTimes[tracks[i].end - 1], GetPeriod() - 1);
        for (int32_t frame = keyTimes[tracks[i].begin]; frame <= last; ++frame) {
            // From its first keyframe to its last a track has a sample at each frame, so the
            // optional is never empty here.
            const AnimationPart part = *Sample(frame, AnimationTrack(static_cast<int32_t>(i)));
            if (part.kind == AnimationPart::Nothing || part.kind == AnimationPart::Edge ||
                part.kind == AnimationPart::Depth)
                continue;
            IntRect& box = frameBounds[static_cast<size_t>(frame)];
            box = Geometry2D::Enclose(box, part.GetBox());
        }
    }
    for (IntRect& box : frameBounds) box.isNull = false;
    bounds = EncloseAll(frameBounds);
    // These stand in for the file's own boxes until a block replaces them, so the explicit getters
    // also answer for files without one.
    explicitFrameBounds = frameBounds;
    explicitBounds = bounds;
}

std::optional<AnimationPart> KeyframeData::Sample(int32_t frame, AnimationTrack track,
                                                  Mirroring mirroring) const {
    const Track& sampled = At(tracks, track.index, "track");
    const auto begin = keyTimes.begin() + static_cast<ptrdiff_t>(sampled.begin);
    const auto end = keyTimes.begin() + static_cast<ptrdiff_t>(sampled.end);
    // Finds the first keyframe after the frame; the one before it applies. With keyframes at 0,
    // 10, 10 and 20, frame 10 gets the second of the two at 10.
    const auto next = std::upper_bound(begin, end, frame);
    if (next == begin) return std::nullopt;

    const size_t key = static_cast<size_t>(next - keyTimes.begin()) - 1;
    AnimationPart part = keys[key].Mirrored(mirroring);
    if (part.time == frame) return part;
    if (next == end) return std::nullopt;

    // Both ends are mirrored before the movement is worked out, so it runs between the mirrored
    // places.
    const AnimationPart target = keys[key + 1].Mirrored(mirroring);
    // The length can't be 0: the target lies after the frame, and the frame after the part.
    const int32_t length = target.time - part.time, elapsed = frame - part.time;
    const auto move = [&](int32_t from, int32_t to) {
        constexpr int32_t Precision = 4096;
        // Whole numbers with 12 bits of fraction, cut towards zero. From 0 to 10 over 3 frames,
        // after 2 of them: 40960 / 3 = 13653, times 2 = 27306, / 4096 = 6.
        return from + (to - from) * Precision / length * elapsed / Precision;
    };
    part.x = move(part.x, target.x);
    part.y = move(part.y, target.y);
    part.time = frame;
    return part;
}

const IntRect& KeyframeData::GetFrameBounds(int32_t frame) const {
    return At(frameBounds, frame, "frame");
}

const IntRect& KeyframeData::GetExplicitFrameBounds(int32_t frame) const {
    return At(explicitFrameBounds, frame, "frame");
}

}  // namespace vorel
