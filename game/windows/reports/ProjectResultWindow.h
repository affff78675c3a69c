#pragma once

#include <array>

#include "game/windows/GameWindow.h"

namespace game {

/// What a campaign has brought.
struct CampaignGains {
    int32_t wealth;  // of each passenger
    int32_t points;
    int32_t reputation;
};

/// Shows points and reputation before and after a campaign.
class ProjectResultWindow : public GameWindow {
public:
    ProjectResultWindow(const CampaignGains& gains, int32_t pointsBefore);

private:
    using Figures = std::array<int32_t, 2>;  // points, reputation

    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void DrawResults(vorel::Graphics2D& g) const;

    const CampaignGains gains;
    const int32_t pointsBefore;
    Figures before{}, after{};
    int unrollSteps = 0;
};

/// The gains must be booked by the time it starts.
vorel::Ref<ProjectResultWindow> CreateProjectResult(const CampaignGains& gains, int32_t pointsBefore);

}  // namespace game
