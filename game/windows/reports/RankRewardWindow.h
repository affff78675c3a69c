#pragma once

#include "game/windows/GameWindow.h"

namespace game {

struct RankDefinition;

/// Lines up the prizes of a rank, and gives them when the player confirms.
class RankRewardWindow : public GameWindow {
public:
    RankRewardWindow(int32_t rank, const RankDefinition& prizes);

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    bool HaveAllArrived() const;
    void DrawPrizes(vorel::Graphics2D& g) const;
    void DrawHosts(vorel::Graphics2D& g) const;

    const int32_t rank;
    const RankDefinition& prizes;
};

vorel::Ref<RankRewardWindow> CreateRankRewardWindow(int32_t rank, const RankDefinition& prizes);

}  // namespace game
