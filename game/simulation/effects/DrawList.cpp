/*
 * Keeps sprites in flight in a vector. Add sizes each one from its animation and starts its clock;
 * Update moves, turns and ages them and removes those whose animation has run through. Positions
 * are in view pixels, so CountVisible needs the size of the view but no map origin.
 */
#include "game/simulation/effects/DrawList.h"

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/context/values/CollectionUtil.h"
#include "library/foundation/program/DebugLog.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {

void DrawList::Add(FlyingSprite sprite) {
    if (sprites.size() >= Capacity) {
        vorel::DebugLog::Write(u"A flying sprite is dropped: the list is full");
        return;
    }
    const vorel::KeyframeSpriteAnimation& animation =
        context.sheets.GetAnimation(sprite.sheet, sprite.sprite);
    sprite.width = animation.GetBounds().width;
    sprite.height = animation.GetBounds().height;
    sprite.age = 0;
    sprite.lifetime = animation.GetPeriod();
    sprites.push_back(sprite);
}

void DrawList::Update() {
    for (FlyingSprite& sprite : sprites) {
        sprite.x += sprite.dx;
        sprite.y += sprite.dy;
        // The remainder keeps its sign, so a negative spin gives negative angles: 10 with a spin
        // of -30 becomes -20.
        sprite.angle = (sprite.angle + sprite.spin) % 360;
        ++sprite.age;
    }
    std::erase_if(sprites, [](const FlyingSprite& sprite) { return sprite.age >= sprite.lifetime; });
}

int DrawList::CountVisible(vorel::IntPair viewSize) const {
    return CountWhere(sprites, [&](const FlyingSprite& sprite) { return sprite.IsInView(viewSize); });
}

}  // namespace game
