#pragma once

#include "game/screens/ScreenBase.h"

namespace game {

/// Shows a plain colour for three seconds, and then has the game boot.
class WaitScreen : public ScreenBase {
public:
    WaitScreen() : ScreenBase(ScreenId::Wait) {}

private:
    bool Start() override;
    bool Update() override;
    void Draw(vorel::Graphics2D& g) override;

    int32_t waitedUpdates = 0;
};

}  // namespace game
