#pragma once

#include <cstdint>

#include "game/data/ids/MenuEntry.h"

namespace vorel {
class Graphics2D;
}

namespace game {

class GameContext;

/// What takes too long to work out for every frame.
struct StationFigures {
    static StationFigures Of(GameContext& context);

    int32_t crowd = 0;
    int32_t wealth = 0;  // of all passengers that were met
    int32_t appeal = 0;  // the mean of the facilities
    int64_t income = 0;  // of this month
};

/// At the menu's foot, by its tab: the level, the crew, the mission, or the station's figures.
void DrawPlayMenuPanel(vorel::Graphics2D& g, MenuEntry tab, const StationFigures& figures, int x, int y,
                       int frames);
/// The staff in two rows of five, with the hours that their projects still take.
void DrawProjectSlotStrip(vorel::Graphics2D& g, int x, int y);

}  // namespace game
