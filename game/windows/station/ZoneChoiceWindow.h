#pragma once

#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

class StationZone;

/// The platforms, first those without a line. Answers the key of the one that is picked.
class ZoneChoiceWindow : public GameWindow {
public:
    ZoneChoiceWindow();

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    std::vector<vorel::Ref<StationZone>> platforms;
};

}  // namespace game
