#pragma once

#include <cstdint>
#include <vector>

#include "game/context/packs/Sheet.h"
#include "game/simulation/effects/InView.h"
#include "library/foundation/maths/Vectors.h"

namespace game {

class GameContext;

/// A sprite that flies in a straight line and spins while its animation plays once.
struct FlyingSprite {
    bool IsInView(vorel::IntPair viewSize) const { return game::IsInView({x, y, width, height}, viewSize); }

    Sheet sheet{};
    int32_t sprite = 0;
    int32_t x = 0, y = 0;    // view pixels
    int32_t dx = 0, dy = 0;  // a step
    int32_t angle = 0;       // degrees
    int32_t spin = 0;        // a step

    // The list fills these in
    int32_t width = 0, height = 0;
    int32_t age = 0, lifetime = 0;  // steps
};

/// The sprites that fly over the view, such as the sparks of a rush.
class DrawList {
public:
    static constexpr int Capacity = 128;

    explicit DrawList(GameContext& context) : context(context) {}
    void Reset() { sprites.clear(); }

    /// A full list drops it.
    void Add(FlyingSprite sprite);
    void Update();

    const std::vector<FlyingSprite>& GetSprites() const { return sprites; }
    int CountVisible(vorel::IntPair viewSize) const;

private:
    GameContext& context;
    std::vector<FlyingSprite> sprites;
};

}  // namespace game
