/*
 * Keeps an animation's data, time and mirroring. Time moves by Tick or, with `autoAdvance` on,
 * through a shared list: drawing registers the animation, then the host calls AdvanceRegistered
 * and after it ClearRegistrations, which empties the list.
 */
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

#include <algorithm>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/RunningProgram.h"
#include "library/foundation/streams/ByteArrayInputStream.h"

namespace vorel {

KeyframeSpriteAnimation::~KeyframeSpriteAnimation() {
    // The list holds plain pointers, so one left behind would be followed after the object is
    // gone.
    if (registeredThisFrame) std::erase(registered, this);
}

Ref<KeyframeSpriteAnimation> KeyframeSpriteAnimation::CreateFromBytes(const Bytes& bytes) {
    const auto animation = MakeRef<KeyframeSpriteAnimation>();
    animation->LoadFromBytes(bytes);
    return animation;
}

Ref<KeyframeSpriteAnimation> KeyframeSpriteAnimation::CreateFromStream(InputStream& stream) {
    const auto animation = MakeRef<KeyframeSpriteAnimation>();
    animation->Load(stream);
    return animation;
}

// The keyframes are shared, not copied, as they never change. Time, mirroring and draw offset
// start at their defaults.
Ref<KeyframeSpriteAnimation> KeyframeSpriteAnimation::CreateCopy(const KeyframeSpriteAnimation& other) {
    const auto animation = MakeRef<KeyframeSpriteAnimation>();
    animation->name = other.name;
    animation->data = other.data;
    animation->packImages = other.packImages;
    return animation;
}

void KeyframeSpriteAnimation::LoadFromBytes(const Bytes& bytes) {
    ByteArrayInputStream stream(bytes);
    Load(stream);
}

void KeyframeSpriteAnimation::Load(InputStream& stream) {
    // Comes first, so that an error while reading leaves no old figure behind.
    Clear();
    data = MakeRef<const KeyframeData>(stream);
}

void KeyframeSpriteAnimation::Clear() {
    data = MakeRef<const KeyframeData>();
    currentTime = 0;
    depthGroups.clear();
}

Text KeyframeSpriteAnimation::ToString() const {
    return u"\"" + name + u"\", " + DebugLog::GetShortTypeName(typeid(*this));
}

int32_t KeyframeSpriteAnimation::WrapTime(int32_t time) const {
    const int32_t frame = FrameOf(time);
    // Keeps the mirroring: with a period of 10, time 10012 has frame 12 and becomes 10012 - 12 + 2
    // = 10002.
    return GetPeriod() > 0 ? time - frame + frame % GetPeriod() : time;
}

bool KeyframeSpriteAnimation::Tick() {
    if (autoAdvance || GetPeriod() == 0) return false;
    currentTime = (currentTime + 1) % GetPeriod();
    return currentTime == 0;
}

bool KeyframeSpriteAnimation::RegisterForAutoAdvance() {
    if (!autoAdvance || registeredThisFrame) return false;
    const int32_t frame = RunningProgram::GetFrameCount();
    // Last drawn in frame 5, it goes on in frame 6 but starts anew in frame 7.
    if (frame - lastRegisteredFrame > 1) currentTime = 0;
    lastRegisteredFrame = frame;
    registered.push_back(this);
    registeredThisFrame = true;
    return true;
}

void KeyframeSpriteAnimation::AdvanceRegistered() {
    if (!autoAdvance) return;
    for (KeyframeSpriteAnimation* animation : registered)
        if (animation->GetPeriod() > 0)
            animation->currentTime = (animation->currentTime + 1) % animation->GetPeriod();
}

void KeyframeSpriteAnimation::ClearRegistrations() {
    for (KeyframeSpriteAnimation* animation : registered) animation->registeredThisFrame = false;
    registered.clear();
}

bool KeyframeSpriteAnimation::IsBlankAt(int32_t time) const {
    // A part counts if either side isn't 0, since a level or upright line has one side of 0.
    return std::ranges::none_of(SampleAllTracks(FrameOf(time)), [](const std::optional<AnimationPart>& part) {
        return part && part->IsVisible() && (part->width != 0 || part->height != 0);
    });
}

void KeyframeSpriteAnimation::SetMirror(bool x, bool y) {
    mirroring = {x, y};
    // The groups hold mirrored boxes and anchors, so they must be made anew.
    depthGroups.clear();
}

IntRect KeyframeSpriteAnimation::GetFrameBoundsPreferExplicit(int32_t time) const {
    return GetMirroring(time).Apply(data->GetExplicitFrameBounds(FrameOf(time)));
}

IntRect KeyframeSpriteAnimation::GetPartBox(int32_t time, AnimationTrack track) const {
    const auto part = SampleTrack(time, track);
    // The sampled part is already mirrored; applying the same mirroring again undoes it.
    return part ? GetMirroring(time).Apply(part->GetBox()) : IntRect();
}

}  // namespace vorel
