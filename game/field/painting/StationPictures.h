#pragma once

#include <optional>

#include "library/graphics/images/ImagePreload.h"

namespace game {

class GameContext;

/// Has the pictures of the station decoded before they are drawn, so that no frame must wait for many.
class StationPictures {
public:
    explicit StationPictures(GameContext& context) : context(context) {}

    /// Before there is a station: the town's card, what every station shows, and whoever may be there. Once a
    /// second, since pictures that aren't drawn don't stay for long.
    void PrepareEntry(int town);
    /// What stands and walks on the floors that are shown, and the trains. Returns when they are there.
    void LoadForFirstFrame();
    /// Once a frame: the trains and people who may come, the floors that may be shown, and the next season.
    void LookAhead();

private:
    void PrepareNextSeason();

    GameContext& context;
    int hourOfCheck = -1;  // the last one
    std::optional<vorel::ImagePreload> expected, nextSeason;
};

}  // namespace game
