#pragma once

#include "game/windows/GameWindow.h"

namespace vorel {
class ImagePack;
}

namespace game {

/// Ranks the player's stations among their rivals. The prizes of the running one follow.
class RankTableWindow : public GameWindow {
public:
    RankTableWindow() : GameWindow(WindowKind::RankTable) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    bool Settle() override;

    void DrawRankingRow(vorel::Graphics2D& g, int index, int x, int y) const;
    void DrawOwnRank(vorel::Graphics2D& g) const;

    int32_t rank = 0;
    bool hasRisen = false;
    vorel::Ref<vorel::ImagePack> scenes;
};

}  // namespace game
