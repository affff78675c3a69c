/*
 * Checks the pool of floating labels and numbers, the draw list and the timed sprites, each with
 * clips of the digit font. Nothing runs by itself: a test adds sprites, calls Update step by step
 * and looks at which are left, where and at what time.
 */
#include <gtest/gtest.h>

#include "game/context/packs/DataFile.h"
#include "game/context/packs/Sheets.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/DigitFont.h"
#include "game/simulation/effects/DrawList.h"
#include "game/simulation/effects/FloatingSpritePool.h"
#include "game/simulation/effects/TimedSpriteAnimations.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "tests/game/data/BareRules.h"

namespace game {
namespace {

struct EffectsTest : testing::Test, BareRules {
    static constexpr Sheet FontSheet = Sheet::Interface;
    static constexpr int Font = DigitFont::Normal;

    EffectsTest() {
        // The data files are named before the pack is loaded from them. Animations are enough, as
        // nothing is drawn.
        NameDataFiles();
        context.sheets.SetPackSlot(FontSheet, Sheets::LoadPack(FontSheet, SheetContents::AnimationsOnly));
    }

    const vorel::KeyframeSpriteAnimation& Glyphs() const {
        return context.sheets.GetAnimation(FontSheet, Font);
    }

    FloatingSpritePool& pool = context.floatingSprites;
};

TEST_F(EffectsTest, ANumberIsSetGlyphByGlyphAndItsCommaTakesNoRoom) {
    pool.SpawnNumber({.sheet = FontSheet, .clip = Font, .offsetX = 100}, u"1,234", NumberAlignment::Right);

    const int width = Glyphs().SampleTrack(0, vorel::AnimationTrack(0))->width;
    // Four digits count towards the width, the comma doesn't. With a width of 8, the digits stand
    // at 68, 76, 84 and 92, and the comma, last in the list, at 74.
    const int left = 100 - 4 * width;
    EXPECT_EQ(Map(pool.GetSprites(), &FloatingSprite::GetTime), (std::vector{1, 2, 3, 4, 11}));
    EXPECT_EQ(Map(pool.GetSprites(), &FloatingSprite::offsetX),
              (std::vector{left, left + width, left + 2 * width, left + 3 * width, left + width - 2}));
}

TEST_F(EffectsTest, AFullPoolRefusesUntilSpritesEnd) {
    const FloatingSprite* parent = pool.SpawnLabel(1, FloatingPlace{5, 6, 0, 0}, 30);
    // Its own lifetime of 2 yields to the parent's: it is still there after 20 steps and goes with
    // the parent after 30.
    pool.SpawnSprite({.sheet = FontSheet, .clip = Font, .parent = parent, .lifetime = 2});
    while (pool.SpawnLabel(2, {}, 20)) continue;
    const auto countAfter = [&](int steps) {
        for (; steps > 0; --steps) pool.Update();
        return std::ssize(pool.GetSprites());
    };

    // The steps add up over the calls: 19, then 20, then 30.
    EXPECT_EQ(countAfter(19), FloatingSpritePool::Capacity);
    EXPECT_EQ(countAfter(1), 2);
    EXPECT_EQ(parent->place.y, 6);
    EXPECT_EQ(countAfter(10), 0);
    // A slot that held a label before must come back as a plain sprite.
    EXPECT_FALSE(pool.SpawnSprite({.sheet = FontSheet, .clip = Font})->IsLabel());
}

TEST_F(EffectsTest, ClipsPlayOnce) {
    context.drawList.Add({.sheet = FontSheet, .sprite = Font, .dx = -1000});
    context.timedSprites.Add({.sheet = FontSheet, .clip = Font}, 1);
    EXPECT_EQ(context.drawList.CountVisible({240, 280}), 1);

    // Stops one update short of the period: the sprite has left the view but is still listed until
    // the next update.
    for (int step = 1; step < Glyphs().GetPeriod(); ++step) context.drawList.Update();
    EXPECT_EQ(context.drawList.GetSprites().size(), 1u);
    EXPECT_EQ(context.drawList.CountVisible({240, 280}), 0);
    context.drawList.Update();
    EXPECT_TRUE(context.drawList.GetSprites().empty());

    // Runs one update more than the period, which makes up for the delay of 1.
    for (int step = 0; step <= Glyphs().GetPeriod(); ++step) context.timedSprites.Update();
    EXPECT_EQ(context.timedSprites.GetSprites().at(0).time, Glyphs().GetPeriod());
    context.timedSprites.Update();
    EXPECT_TRUE(context.timedSprites.GetSprites().empty());
}

}  // namespace
}  // namespace game
