#pragma once

#include "game/windows/GameWindow.h"

namespace game {

class StationZone;
class TrainFormation;

/// Puts a train on a platform, in place of the one that is there.
class FormationPlacementWindow : public GameWindow {
public:
    explicit FormationPlacementWindow(vorel::Ref<TrainFormation> formation);

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    const StationZone& GetPlatform(int index) const;
    void PlaceOn(const StationZone& platform);

    const vorel::Ref<TrainFormation> formation;
};

vorel::Ref<FormationPlacementWindow> CreateFormationPlacement(vorel::Ref<TrainFormation> formation);

}  // namespace game
