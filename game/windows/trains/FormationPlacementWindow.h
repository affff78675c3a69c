#pragma once

#include "game/windows/GameWindow.h"

namespace game {

class StationZone;
class TrainFormation;

/// Puts a train on a platform. It asks before that takes the place of another.
class FormationPlacementWindow : public GameWindow {
public:
    explicit FormationPlacementWindow(vorel::Ref<TrainFormation> formation);

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    const StationZone& GetPlatform(int index) const;
    void ChoosePlatform();
    void PlaceOn(const StationZone& platform);

    const vorel::Ref<TrainFormation> formation;
};

vorel::Ref<FormationPlacementWindow> CreateFormationPlacement(vorel::Ref<TrainFormation> formation);

}  // namespace game
