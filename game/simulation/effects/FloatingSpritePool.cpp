/*
 * Runs the short-lived sprites that hang over passengers, facilities or fixed places of the map.
 * The Spawn methods take a free slot and record the target, but Update is what finds its place; it
 * also ages the sprites and frees the slots whose time is up, and BuildVisible then picks what to
 * draw. The slots stay put and only the pointers in `order` change places, so a child can point to
 * its parent and tell by the serial whether the slot has a new owner.
 */
#include "game/simulation/effects/FloatingSpritePool.h"

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/context/saving/Records.h"
#include "game/context/values/CollectionUtil.h"
#include "game/map/cells/Facing.h"
#include "game/map/cells/MapCell.h"
#include "game/map/cells/ShownFloors.h"
#include "game/simulation/effects/InView.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "library/foundation/program/DebugLog.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {

using vorel::Text;

namespace {

using vorel::AnimationTrack;

constexpr int HeadHeight = 30;
constexpr int AboveObject = 4;
constexpr int AboveUsers = 990;
constexpr int WidestSprite = 72, TallestSprite = 21;
constexpr int CommaShift = 2;

/// The time at which a digit font shows it.
int GlyphOf(char16_t letter) {
    switch (letter) {
        case u',':
            return 11;
        case u'K':
        case u'\u4E07':
            return 12;
        case u'+':
            return 14;
        case u'G':
        case u'\u5186':
            return 17;
        case u'%':
            return 23;
        default:
            return letter - u'0';
    }
}

// A character below '0', such as a space, gives a negative glyph (32 - 48 = -16) and is measured
// as glyph 0. It leaves a gap, although SpawnNumber draws nothing for it.
int AdvanceOf(const vorel::KeyframeSpriteAnimation& font, char16_t letter) {
    if (letter == u',') return 0;
    const std::optional<vorel::AnimationPart> glyph =
        font.SampleTrack(std::max(GlyphOf(letter), 0), AnimationTrack(0));
    return glyph ? glyph->width : 0;
}

FloatingPlace PlaceOver(const Agent& agent) {
    const vorel::IntPair feet = agent.GetFeet();
    return {.x = feet.x, .y = feet.y - HeadHeight, .floor = agent.GetFloor(), .depth = agent.GetDepth() + 1};
}

// With a draw key of 200 the sprite gets depth 204, or 1194 if the object faces away, and so
// covers whatever is drawn between the two.
FloatingPlace PlaceOver(const MapCell& anchor) {
    return {.x = anchor.GetScreenX() + HalfCellWidth,
            .y = anchor.GetScreenY(),
            .floor = anchor.GetFloor(),
            .depth = anchor.GetDrawKey() + AboveObject + (FacesAway(anchor.GetRotation()) ? AboveUsers : 0)};
}

}  // namespace

FloatingSpritePool::FloatingSpritePool(GameContext& context) : context(context) {
    for (size_t i = 0; i < Capacity; ++i) order[i] = &slots[i];
}

void FloatingSpritePool::Reset() {
    while (count > 0) Release(count - 1);
}

FloatingSprite* FloatingSpritePool::Activate(const FloatingClip& clip) {
    if (count == Capacity) {
        vorel::DebugLog::Write(u"A floating sprite is dropped: the pool is full");
        return nullptr;
    }
    FloatingSprite& sprite = *order[count++];
    static_cast<FloatingClip&>(sprite) = clip;
    // With a delay of 5 and a lifetime of 10 the age starts at -5, the sprite may show from the
    // fifth update and its slot is freed at the fifteenth.
    sprite.age = -clip.delay;
    sprite.serial = ++lastSerial;
    return &sprite;
}

// Fills the gap with the last sprite in use, so those in use stay together at the front. The reset
// also sets the serial to 0, by which children notice that their parent has ended.
void FloatingSpritePool::Release(size_t index) {
    *order[index] = FloatingSprite();
    std::swap(order[index], order[--count]);
}

const FloatingSprite* FloatingSpritePool::SpawnLabel(int label, FloatingTarget target, int lifetime,
                                                     int delay) {
    FloatingSprite* sprite =
        Activate({.sheet = Sheet::Labels, .target = std::move(target), .delay = delay, .lifetime = lifetime});
    if (sprite) sprite->label = label;
    return sprite;
}

const FloatingSprite* FloatingSpritePool::SpawnSprite(const FloatingClip& clip) {
    const vorel::KeyframeSpriteAnimation* animation = FindAnimation(clip);
    FloatingSprite* sprite = animation ? Activate(clip) : nullptr;
    if (!sprite) return nullptr;

    sprite->trackCount = animation->GetTrackCount();
    if (clip.lifetime == 0) sprite->lifetime = animation->GetPeriod();
    if (clip.parent) {
        sprite->lifetime = clip.parent->lifetime;
        sprite->parentSerial = clip.parent->serial;
    }
    return sprite;
}

const vorel::KeyframeSpriteAnimation* FloatingSpritePool::FindAnimation(const FloatingClip& clip) const {
    if (clip.sheet != Sheet::Interface && clip.sheet != Sheet::Marks) return nullptr;
    return context.sheets.FindAnimation(clip.sheet, clip.clip);
}

void FloatingSpritePool::SpawnNumber(FloatingClip font, const Text& text, NumberAlignment alignment) {
    const vorel::KeyframeSpriteAnimation* glyphs = FindAnimation(font);
    if (!glyphs) return;

    // Commas add 0 here. A width of 25 moves a centred number 12 to the left, since the division
    // drops the half, and a right-aligned one 25.
    const int width = Sum(text.View(), [&](char16_t letter) { return AdvanceOf(*glyphs, letter); });
    int left = font.offsetX;
    if (alignment == NumberAlignment::Center) left -= width / 2;
    if (alignment == NumberAlignment::Right) left -= width;

    // Commas take no room and come last, to lie over the digits
    for (const bool commas : {false, true}) {
        int pen = commas ? left - CommaShift : left;
        for (const char16_t letter : text.View()) {
            font.frame = GlyphOf(letter);
            font.offsetX = pen;
            if ((letter == u',') == commas && font.frame >= 0) SpawnSprite(font);
            pen += AdvanceOf(*glyphs, letter);
        }
    }
}

void FloatingSpritePool::Update() {
    const std::span<FloatingSprite* const> active(order.data(), count);
    for (FloatingSprite* sprite : active) {
        ++sprite->age;
        if (!sprite->parent) Follow(*sprite);
    }
    // Children go second, since they are placed from their parent's place, which the first loop
    // has just brought up to date.
    for (FloatingSprite* sprite : active) {
        if (sprite->parent) Follow(*sprite);
    }

    // Release moves the last sprite to `index`, so the index stays where it is to have that one
    // checked too.
    for (size_t index = 0; index < count;) {
        if (order[index]->age >= order[index]->lifetime)
            Release(index);
        else
            ++index;
    }
}

// Where the target is gone, or its object has no anchor cell, the place is left as it was. A
// parent matters only over an object; over a passenger or at a fixed place the sprite goes by its
// target alone.
void FloatingSpritePool::Follow(FloatingSprite& sprite) const {
    if (const auto* passenger = std::get_if<vorel::Weak<Agent>>(&sprite.target)) {
        if (const vorel::Ref<Agent> agent = passenger->lock()) sprite.place = PlaceOver(*agent);
    } else if (const auto* facility = std::get_if<vorel::Weak<RatedMapObject>>(&sprite.target)) {
        const vorel::Ref<RatedMapObject> object = facility->lock();
        if (!object || !object->GetAnchorCell()) return;
        if (sprite.parent)
            FollowParent(sprite);
        else
            sprite.place = PlaceOver(*object->GetAnchorCell());
    } else if (const auto* place = std::get_if<FloatingPlace>(&sprite.target)) {
        sprite.place = *place;
    }
}

void FloatingSpritePool::FollowParent(FloatingSprite& sprite) const {
    const FloatingSprite& parent = *sprite.parent;
    const vorel::KeyframeSpriteAnimation* carrier = FindAnimation(parent);
    // An ended parent has serial 0 and a reused slot has another number; either way the child
    // stays where it last was. While the parent waits, its negative age is no time of the clip.
    if (!carrier || parent.serial != sprite.parentSerial || parent.age < 0) return;

    if (const auto part = carrier->SampleTrack(parent.age, AnimationTrack(0)))
        sprite.place = {
            parent.place.x + part->x, parent.place.y + part->y, parent.place.floor, parent.place.depth + 1};
}

bool FloatingSpritePool::IsTurnedOff(const FloatingSprite& sprite) const {
    if (std::holds_alternative<vorel::Weak<Agent>>(sprite.target))
        return context.game[GameInt::RemarksHidden] == 1;
    return std::holds_alternative<vorel::Weak<RatedMapObject>>(sprite.target) &&
           context.game[GameInt::EarningsHidden] == 1;
}

const std::vector<const FloatingSprite*>& FloatingSpritePool::BuildVisible(vorel::IntPair origin,
                                                                           vorel::IntPair viewSize) {
    visible.clear();
    for (const FloatingSprite* sprite : GetSprites()) {
        const FloatingPlace& place = sprite->place;
        // Sprites don't record a size of their own, so each is tested with the same box of 72 by
        // 21.
        if (sprite->age >= 0 && !IsTurnedOff(*sprite) && context.shownFloors.IsFloorShown(place.floor) &&
            IsInView({origin.x + place.x, origin.y + place.y, WidestSprite, TallestSprite}, viewSize))
            visible.push_back(sprite);
    }
    return visible;
}

}  // namespace game
