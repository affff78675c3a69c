#include "tools/pictures/AnimationWriter.h"

#include <utility>

#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/graphics/animation/KeyframeData.h"
#include "library/storage/records/DataOutputStream.h"

using vorel::AnimationPart;
using vorel::DataOutputStream;

namespace {

void WriteBox(DataOutputStream& output, const vorel::IntRect& box) {
    for (const int32_t value : {box.x, box.y, box.width, box.height}) output.WriteShort(value);
}

bool HasSource(const AnimationPart& part) {
    return part.kind >= 0 || part.kind == AnimationPart::Edge;
}

void WritePart(DataOutputStream& output, const AnimationPart& part) {
    for (const int32_t value : {part.time, part.kind, part.x, part.y}) output.WriteShort(value);
    output.WriteByte(part.blend);
    const bool isPicture = part.kind >= 0;
    if (isPicture ? part.blend != 0 : part.kind <= -2 && part.kind >= -6)
        for (const int32_t value : {part.color.A(), part.color.R(), part.color.G(), part.color.B()})
            output.WriteByte(value);
    if (HasSource(part)) {
        output.WriteShort(part.sourceX);
        output.WriteShort(part.sourceY);
    }
    output.WriteShort(part.width);
    output.WriteShort(part.height);
    if (isPicture) output.WriteByte((part.flipX ? 1 : 0) | (part.flipY ? 2 : 0));
}

}  // namespace

vorel::Bytes AnimationWriter::ToBytes() const {
    vorel::ByteArrayOutputStream bytes;
    DataOutputStream output(bytes);
    output.WriteByte(-1);  // version 1
    output.WriteShort(static_cast<int32_t>(tracks.size()));
    output.WriteShort(period);

    std::pair<int32_t, int32_t> lastSource;
    for (const auto& track : tracks) {
        std::vector<AnimationPart> keys;
        for (const AnimationPart& part : track) {
            const std::pair source(part.sourceX, part.sourceY);
            // The points that the game looks up have a source, but take it from the keyframe written before
            // them. If that has another, an edge goes ahead at the same time, which is never shown.
            if (part.IsPoint() && source != lastSource) {
                keys.push_back(part);
                keys.back().kind = AnimationPart::Edge;
            }
            if (part.IsPoint() || HasSource(part)) lastSource = source;
            keys.push_back(part);
        }
        output.WriteShort(static_cast<int32_t>(keys.size()));
        for (const AnimationPart& key : keys) WritePart(output, key);
    }

    if (!frameBounds.empty()) {
        constexpr size_t BoxBytes = 8;
        output.WriteInt(static_cast<int32_t>(sizeof(vorel::KeyframeData::BoundsTag) + sizeof(int16_t) +
                                             frameBounds.size() * BoxBytes));
        for (const char letter : vorel::KeyframeData::BoundsTag) output.WriteByte(letter);
        output.WriteShort(static_cast<int32_t>(frameBounds.size()));
        for (const vorel::IntRect& box : frameBounds) WriteBox(output, box);
    }
    return bytes.ToByteArray();
}
