#pragma once

#include <memory>
#include <string>

#include "library/foundation/maths/Vectors.h"
#include "tests/game/PlayedGame.h"

namespace game {

/// For the message of a failure.
std::string DescribeTopScreen();

enum class InputDevice { Mouse, Touch, Pad, Keys };

/// Somebody who has one device and no other. What can't be done with it raises an error.
class Player {
public:
    static std::unique_ptr<Player> With(InputDevice device, PlayedGame& game);
    virtual ~Player() = default;

    /// The command of a corner button.
    virtual void Give(CommandLabel label) = 0;
    /// Goes to an item of the top screen, a `RegionGroup` with an index.
    virtual void PointAt(int32_t item) = 0;
    /// Goes to an item and takes it.
    virtual void Choose(int32_t item) = 0;
    /// Presses the window's button for `VirtualKey::Confirm` or `ButtonKey::Primary`.
    virtual void Press(uint32_t key) = 0;
    /// Past a text that asks nothing.
    virtual void GoOn() = 0;
    /// Takes what is being built to that point of the map, and puts it down.
    virtual void PlaceAt(vorel::IntPair mapPoint) = 0;

protected:
    explicit Player(PlayedGame& game) : game(game) {}

    PlayedGame& game;
};

}  // namespace game
