#pragma once

#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

struct MapSpotDefinition;
class StationZone;

/// The lines of the stage. The one that is chosen is given to a platform.
class ZoneKindWindow : public GameWindow {
public:
    explicit ZoneKindWindow(StationZone* platform);

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnClosed() override;

    void Choose();
    void AskToAssign(StationZone* platform);
    void Assign();

    StationZone* const givenPlatform;  // null: the player picks one each time
    StationZone* askedPlatform = nullptr;
    std::vector<MapSpotDefinition*> lines;
};

/// Null: for any platform that has a line already.
vorel::Ref<ZoneKindWindow> CreateZoneKindWindow(StationZone* platform);

}  // namespace game
