#pragma once

#include "game/windows/GameWindow.h"

namespace game {

/// Tells of the station's new level, and gives its bonus when the player confirms.
class LevelUpWindow : public GameWindow {
public:
    LevelUpWindow(int stage, int levelIndex, int unlockedCount);

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void DrawCard(vorel::Graphics2D& g) const;

    const int stage;
    const int levelIndex;     // of the level that is complete
    const int unlockedCount;  // kinds of objects that were restocked
};

vorel::Ref<LevelUpWindow> CreateLevelUpWindow(int stage, int levelIndex, int unlockedCount);

}  // namespace game
