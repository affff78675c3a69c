#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <variant>
#include <vector>

#include "game/context/packs/Sheet.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class KeyframeSpriteAnimation;
}

namespace game {

class Agent;
class GameContext;
class RatedMapObject;
struct FloatingSprite;

/// A place on the picture of the map.
struct FloatingPlace {
    int32_t x = 0, y = 0;  // map pixels
    int32_t floor = -1;
    int32_t depth = 0;  // higher is drawn later
};

/// What a sprite floats over. When that is gone, the sprite ends where it is.
using FloatingTarget =
    std::variant<std::monostate, vorel::Weak<Agent>, vorel::Weak<RatedMapObject>, FloatingPlace>;

/// What is to float: `SpawnSprite({.sheet = ..., .clip = ..., .target = weak_from_this()})`.
struct FloatingClip {
    Sheet sheet{};
    int32_t clip = 0;
    FloatingTarget target = {};
    int32_t frame = -1;  // the one time to show; -1: it plays
    int32_t offsetX = 0, offsetY = 0;
    const FloatingSprite* parent = nullptr;  // just spawned; over an object, its clip carries this one
    int32_t delay = 0;                       // steps
    int32_t lifetime = 0;                    // steps; 0: as long as the clip. A parent's own holds over it
};

/// A remark, a clip or one glyph of a number, over a passenger or a facility.
struct FloatingSprite : FloatingClip {
    bool IsLabel() const { return label >= 0; }
    int GetTime() const { return frame == -1 ? age : frame; }

    int32_t label = -1;  // a `Remark`; -1: it is a clip
    FloatingPlace place;
    int32_t age = 0;  // below 0 while it waits
    int32_t trackCount = 0;
    uint32_t serial = 0;        // 0 while its slot is free
    uint32_t parentSerial = 0;  // tells whether `parent` is still the same sprite
};

enum class NumberAlignment { Left, Center, Right };

/// All that floats over passengers and facilities. What doesn't fit into the pool is dropped.
class FloatingSpritePool {
public:
    static constexpr int Capacity = 256;

    explicit FloatingSpritePool(GameContext& context);
    FloatingSpritePool(const FloatingSpritePool&) = delete;
    FloatingSpritePool& operator=(const FloatingSpritePool&) = delete;
    void Reset();

    // Null when the pool is full
    const FloatingSprite* SpawnLabel(int label, FloatingTarget target, int lifetime, int delay = 0);
    const FloatingSprite* SpawnSprite(const FloatingClip& clip);
    /// One sprite for each glyph of the text. The clip is a digit font; its offset is where the text aligns.
    void SpawnNumber(FloatingClip font, const vorel::Text& text, NumberAlignment alignment);

    void Update();

    std::span<const FloatingSprite* const> GetSprites() const { return {order.data(), count}; }
    /// The sprites to draw: begun, in view, on a shown floor and not turned off in the settings. The answer
    /// holds until the next call of any kind.
    const std::vector<const FloatingSprite*>& BuildVisible(vorel::IntPair origin, vorel::IntPair viewSize);

private:
    const vorel::KeyframeSpriteAnimation* FindAnimation(const FloatingClip& clip) const;
    FloatingSprite* Activate(const FloatingClip& clip);
    void Release(size_t index);
    void Follow(FloatingSprite& sprite) const;
    void FollowParent(FloatingSprite& sprite) const;
    bool IsTurnedOff(const FloatingSprite& sprite) const;

    GameContext& context;
    std::array<FloatingSprite, Capacity> slots;
    std::array<FloatingSprite*, Capacity> order;  // the first `count` are in use
    size_t count = 0;
    uint32_t lastSerial = 0;
    std::vector<const FloatingSprite*> visible;
};

}  // namespace game
