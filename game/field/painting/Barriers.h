#pragma once

#include <vector>

namespace game {

class GameContext;
class MapCell;

/// The barriers where the footpath crosses the tracks.
class Barriers {
public:
    /// Moves them on by a step: down before a train comes, up behind it.
    void Update(const GameContext& context);
    /// The time of the barrier's picture.
    int GetTime(const MapCell& barrier) const;

private:
    std::vector<int> stepsDown;  // for each row of the ground floor
};

}  // namespace game
