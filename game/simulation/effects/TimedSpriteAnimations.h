#pragma once

#include <cstdint>
#include <vector>

#include "game/context/packs/Sheet.h"
#include "library/foundation/maths/Vectors.h"

namespace game {

class GameContext;

/// A clip that plays once at a fixed place of the map.
struct TimedSprite {
    Sheet sheet{};
    int32_t clip = 0;
    int32_t floor = 0;
    int32_t x = 0, y = 0;  // map pixels
    int32_t layer = 0;     // of its first track

    // The list fills these in
    int32_t width = 0, height = 0;
    int32_t time = 0;  // below 0 while it waits
    int32_t period = 0;
    int32_t trackCount = 0;
};

/// The clips that play on the map, such as the dust over finished works.
class TimedSpriteAnimations {
public:
    static constexpr int MaxVisible = 256;

    explicit TimedSpriteAnimations(GameContext& context) : context(context) {}
    void Reset() { sprites.clear(); }

    void Add(TimedSprite sprite, int delaySteps);
    void Update();

    const std::vector<TimedSprite>& GetSprites() const { return sprites; }
    /// The sprites to draw, the oldest first. The answer holds until the next call of any kind.
    const std::vector<const TimedSprite*>& BuildVisible(vorel::IntPair origin, vorel::IntPair viewSize);

private:
    GameContext& context;
    std::vector<TimedSprite> sprites;
    std::vector<const TimedSprite*> visible;
};

}  // namespace game
