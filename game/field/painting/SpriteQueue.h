#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "game/context/packs/Sheet.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/graphics/animation/AnimationPart.h"

namespace vorel {
class Graphics2D;
}

namespace game {

/// Added to the order of signs: whatever is there to be read lies over all that is painted on the map.
constexpr int32_t SignLayer = 1 << 30;

/// How a sprite is mixed with what lies beneath it.
struct SpriteBlend {
    enum class Mode : uint8_t { Dim, Mix, Subtract };  // as the drawing context numbers them

    /// Darker, but it still covers: 255 is the picture as it is.
    static constexpr SpriteBlend Dimmed(int brightness) { return {Mode::Dim, brightness}; }
    static constexpr SpriteBlend Translucent(int opacity) { return {Mode::Mix, opacity}; }
    /// As one number: 1000 times the mode, plus the amount.
    static constexpr SpriteBlend FromCode(int code) {
        return code >= 0 && code < 3000 ? SpriteBlend{static_cast<Mode>(code / 1000), code % 1000}
                                        : SpriteBlend();
    }

    constexpr int ToCode() const { return static_cast<int>(mode) * 1000 + amount; }

    friend constexpr bool operator==(SpriteBlend, SpriteBlend) = default;

    Mode mode = Mode::Dim;
    int amount = 255;
};

/// Draws sprites smaller, each moved towards the point.
struct SpriteShrinking {
    vorel::IntPair point = {};
    float scale = 1;
};

/// One track of an animation, somewhere on the map's picture. Of `Sheet::Labels`: the remark `entry`.
struct SpriteCommand {
    Sheet sheet;
    int32_t entry;
    int32_t order;  // the greater, the nearer
    int x, y;
    int time = 0;
    int track = 0;
    SpriteBlend blend = {};
    std::optional<vorel::ColorArgb> tint = {};    // the picture is multiplied with it
    int32_t subject = 0;                          // the character, or the car type, whose image is shown
    bool isLit = false;                           // the car type's lights in place of its body
    bool isTileTop = false;                       // a tile whose neighbours cover all but its top
    vorel::IntRect piece = vorel::IntRect::Null;  // only this much of the picture, from its corner
    SpriteShrinking shrinking = {};               // the queue's, as the command is added
};

/// What the command shows. Nothing when it names no picture.
std::optional<vorel::AnimationPart> SampleSprite(const SpriteCommand& command);

/// Gathers the sprites of a frame from all who paint the map, and draws them from the back to the front.
class SpriteQueue {
public:
    void ClearSpriteCommands();
    void AddSpriteCommand(const SpriteCommand& command) {
        commands.push_back(command);
        commands.back().shrinking = shrinking;
    }
    std::span<const SpriteCommand> GetCommands() const { return commands; }
    /// Sprites of equal order stay as they were added.
    void SortSpriteCommands();

    /// `ByOrder` tells the mesh batch how near each sprite is, so that those of several passes can be mixed.
    enum class Depth { None, ByOrder };
    /// What was sorted last. A command that names no picture is passed over.
    void DrawSpriteCommands(vorel::Graphics2D& g, Depth depth = Depth::None) const;
    /// What is drawn from now on covers all sprites that were drawn `ByOrder`.
    static void StepInFront(vorel::Graphics2D& g);

    SpriteShrinking shrinking;  // of what is added now
    int depthPercent = 100;     // developers can spread the depths

    // Nothing asks for these now

    /// For developers: writes its order on each car.
    void DrawSpriteCommandOrders(vorel::Graphics2D& g) const;

private:
    struct Place {
        int32_t order;
        uint32_t index;

        friend auto operator<=>(const Place&, const Place&) = default;
    };

    void SetDepth(vorel::Graphics2D& g, int32_t order) const;

    std::vector<SpriteCommand> commands;
    std::vector<Place> sorted;
};

}  // namespace game
