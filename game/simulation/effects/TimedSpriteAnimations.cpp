/*
 * Plays clips once at fixed places of the map. Add copies size and period from the clip, Update
 * moves the clocks on and removes what has ended, and BuildVisible gathers pointers for drawing.
 * These point into `sprites`, so an Add or Update can make them stale.
 */
#include "game/simulation/effects/TimedSpriteAnimations.h"

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/map/cells/ShownFloors.h"
#include "game/simulation/effects/InView.h"
#include "library/foundation/program/DebugLog.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {

void TimedSpriteAnimations::Add(TimedSprite sprite, int delaySteps) {
    const vorel::KeyframeSpriteAnimation& clip = context.sheets.GetAnimation(sprite.sheet, sprite.clip);
    sprite.width = clip.GetBounds().width;
    sprite.height = clip.GetBounds().height;
    sprite.time = -delaySteps;
    sprite.period = clip.GetPeriod();
    sprite.trackCount = clip.GetTrackCount();
    sprites.push_back(sprite);
}

void TimedSpriteAnimations::Update() {
    for (TimedSprite& sprite : sprites) ++sprite.time;
    // The step at which the time equals the period still counts: a clip with a period of 12 and no
    // delay is removed at the 13th update.
    std::erase_if(sprites, [](const TimedSprite& sprite) { return sprite.time > sprite.period; });
}

const std::vector<const TimedSprite*>& TimedSpriteAnimations::BuildVisible(vorel::IntPair origin,
                                                                           vorel::IntPair viewSize) {
    visible.clear();
    for (const TimedSprite& sprite : sprites) {
        if (visible.size() >= MaxVisible) {
            vorel::DebugLog::Write(u"Too many clips in view: the newest aren't drawn");
            break;
        }
        if (sprite.time >= 0 && context.shownFloors.IsFloorShown(sprite.floor) &&
            IsInView({origin.x + sprite.x, origin.y + sprite.y, sprite.width, sprite.height}, viewSize))
            visible.push_back(&sprite);
    }
    return visible;
}

}  // namespace game
