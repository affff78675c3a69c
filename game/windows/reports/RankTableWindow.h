#pragma once

#include "game/windows/GameWindow.h"

namespace vorel {
class ImagePack;
}

namespace game {

/// Ranks the player's stations among their rivals. The prizes of the running one follow.
class RankTableWindow : public GameWindow {
public:
    explicit RankTableWindow(int32_t rankBefore)
        : GameWindow(WindowKind::RankTable), rankBefore(rankBefore) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void DrawRankingRow(vorel::Graphics2D& g, int index, int x, int y) const;
    void GoOn();
    void DrawOwnRank(vorel::Graphics2D& g) const;

    const int32_t rankBefore;
    int32_t rank = 0;
    vorel::Ref<vorel::ImagePack> scenes;
};

}  // namespace game
