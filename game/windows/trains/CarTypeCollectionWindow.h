#pragma once

#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

struct CarTypeDefinition;

/// The types of cars that the player knows, a page for each `CarKind`.
class CarTypeCollectionWindow : public GameWindow {
public:
    CarTypeCollectionWindow() : GameWindow(WindowKind::CarTypeCollection) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnClosed() override;

    void FillPage();

    std::vector<CarTypeDefinition*> cars;  // of the page
    int knownCount = 0, runningCount = 0;
};

}  // namespace game
