#pragma once

namespace game {

/// Somebody at the controls, who makes the same calls into the rules as the windows do.
class Player {
public:
    virtual ~Player() = default;

    /// Before each step, while no window is open.
    virtual void Act() = 0;
};

}  // namespace game
